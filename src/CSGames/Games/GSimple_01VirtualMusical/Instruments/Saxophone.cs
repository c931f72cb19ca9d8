namespace DravikMusical;

public sealed class Saxophone() : ScoreClockMusical(EMusicalType.Saxophone, 0, 64)
{
    protected override Transform OutlineEndedBy(Transform touched) => Keys.FirstOrDefault();
}
