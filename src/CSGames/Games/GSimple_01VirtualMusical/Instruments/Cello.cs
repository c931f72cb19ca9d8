namespace DravikMusical;

public sealed class Cello() : SlidingMusical(EMusicalType.Cello, 57, 0.3f)
{
    protected override string NoCamera => "主相机或者当前物体相机不存在 !!!";

    protected override Transform OutlineEndedBy(Transform touched) => Keys.FirstOrDefault();
}
