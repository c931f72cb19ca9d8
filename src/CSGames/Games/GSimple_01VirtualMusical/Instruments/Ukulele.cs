namespace DravikMusical;

public sealed class Ukulele() : ScoreClockMusical(EMusicalType.Ukulele, 1, 24);
