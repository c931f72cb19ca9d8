using com.quorble.BGT;
using com.quorble.common;
using CSAppScripts;
using StageEngine;

namespace CSNotation;

/// <summary>
/// One line of a tablature page. A line wider than the page follows a finger sideways; every other move goes to the page.
/// </summary>
public sealed class CCStaveCell : Component, IBeginDrag, IDrag, IEndDrag
{
    /// <summary>So long after its last move a line leaves every drag to the page again.</summary>
    const float RestSeconds = 0.135f;

    [NotCopied] public LineRender lineRender;
    [NotCopied] public StaveVerticalLayer page;

    [TemplateField] public SceneObject stringContentNode, contentNode, chordNode, lyricsNode, scrollContent;
    [TemplateField] ScrollView thisScrollRect;

    bool isWide;

    /// <summary>How far the line is pushed to the left, as a negative number.</summary>
    public float ScrollX => scrollContent.getPosition().x;

    ScrollView parentScrollRect => page.ScrollView;

    protected override void OnCreated() => thisScrollRect.Changed.Add(OnThisScrollValueChanged);

    public void setScrollMode(bool isWide, float margin)
    {
        this.isWide = isWide;
        disableThisScrollRect();
        scrollContent.setContentSizeX(lineRender.lineWidth + 2 * margin);
        scrollContent.setPositionX(0);
    }

    public void dealStringContentNode(int strNum, float spaceHeight) =>
        TabDrawers.DrawStrings(stringContentNode, strNum, spaceHeight, lineRender.lineWidth, CCPieceNode.Gray);

    /// <summary>Gives back what was drawn on it.</summary>
    public void recycelCell()
    {
        Tween.Kill(scrollContent.Rect);
        contentNode.removeAllChildren();
        chordNode.removeAllChildren();
        lyricsNode.removeAllChildren();
        ObjectPool pools = ObjectPool.getInstance();
        Transform.SetParent(pools.getPoolRootObject().Transform, false);
        pools[StaveVerticalLayer.CellPool] = Object;
    }

    public void OnBeginDrag(PointerEvent e) => page.BeginDrag(e);

    public void OnDrag(PointerEvent e)
    {
        if (!isWide || MathF.Abs(e.Delta.x) <= MathF.Abs(e.Delta.y))
        {
            parentScrollRect.OnDrag(e);
            return;
        }
        if (!thisScrollRect.Enabled)
        {
            // From where the finger is now: the way so far was the page's.
            thisScrollRect.Enabled = true;
            thisScrollRect.OnBeginDrag(e);
        }
        thisScrollRect.OnDrag(e);
    }

    public void OnEndDrag(PointerEvent e)
    {
        parentScrollRect.OnEndDrag(e);
        if (thisScrollRect.Enabled) thisScrollRect.OnEndDrag(e);
    }

    void OnThisScrollValueChanged(Vector2 position)
    {
        Tween.Kill(this);
        Tween.Delay(RestSeconds, disableThisScrollRect, this);
    }

    void disableThisScrollRect() => thisScrollRect.Enabled = false;
}
