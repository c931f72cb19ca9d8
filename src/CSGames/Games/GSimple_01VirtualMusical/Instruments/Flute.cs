namespace DravikMusical;

public sealed class Flute() : ScoreClockMusical(EMusicalType.Flute, 0, 73)
{
    protected override Transform OutlineEndedBy(Transform touched) => Keys.FirstOrDefault();
}
