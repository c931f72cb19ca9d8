namespace DravikMusical;

public sealed class Violin() : SlidingMusical(EMusicalType.Violin, 57, 0.3f);
