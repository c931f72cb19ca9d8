namespace DravikMusical;

public sealed class Trombone() : SlidingMusical(EMusicalType.Trombone, 57, 1)
{
    protected override Transform OutlineEndedBy(Transform touched) => Keys.FirstOrDefault();
}
