using StageEngine;

namespace CSAppScripts;

/// <summary>Rests on the cells of the content's grid.</summary>
public sealed class CenterOnChild : SnappingScroller
{
    /// <summary>Replaces the grid's cell size unless it is zero.</summary>
    public Vector2 gridCellSizeVec;

    /// <summary>A glide is under way.</summary>
    [NotCopied] public bool IsCenter { get => _centering; set => _centering = value; }

    protected override float HorizontalPitch => grid.CellSize.x + grid.Spacing.x;
    protected override Vector2 ContentPlace { get => _container.AnchoredPosition; set => _container.AnchoredPosition = value; }
    protected override LogKind FailureKind => LogKind.Error;
    protected override int CountChildren() => _container.ChildCount;

    protected override IEnumerable<float> HorizontalPositions(int count) =>
        Enumerable.Range(0, count + 1).Select(i => -grid.Padding.x - i * HorizontalPitch);

    public override void Reset()
    {
        if (initOk && gridCellSizeVec != Vector2.zero) grid.CellSize = gridCellSizeVec;
        base.Reset();
    }

    public void UpdateCenterChild(int index) => onCenter?.Invoke(index);
}
