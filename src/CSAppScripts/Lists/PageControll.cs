using StageEngine;

namespace CSAppScripts;

/// <summary>Rests on pages of a given number and width, whatever the content holds.</summary>
public sealed class PageControll : SnappingScroller
{
    public int pageCount;
    public float pageWidth;

    protected override float HorizontalPitch => pageWidth + grid.Spacing.x;
    protected override Vector2 ContentPlace { get => _container.LocalPosition; set => _container.LocalPosition = value; }
    protected override LogKind FailureKind => LogKind.Log;
    protected override int CountChildren() => pageCount;

    protected override IEnumerable<float> HorizontalPositions(int count)
    {
        for (int i = 0; i < count; i++)
        {
            float x = -i * pageWidth;
            Platform.Log(LogKind.Log, $"pageX: {x}PageTotalCount: {count}");
            Platform.Log(LogKind.Log, $"childrenPos.Add: {x}");
            yield return x;
        }
    }

    /// <summary>From here on the owner places the children, not the grid.</summary>
    public override void SetChildCount(int count)
    {
        base.SetChildCount(pageCount = count);
        if (initOk) grid.Enabled = false;
    }
}

/// <summary>Lets a template say how many pages it has.</summary>
public sealed class PageCount : Component
{
    public int pageCount = 1;
}
