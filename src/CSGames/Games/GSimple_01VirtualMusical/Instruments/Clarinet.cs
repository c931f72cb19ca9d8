namespace DravikMusical;

public sealed class Clarinet() : ScoreClockMusical(EMusicalType.Clarinet, 0, 71);
