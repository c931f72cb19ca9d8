using com.quorble.BGT;
using CSAppScripts;
using StageEngine;

namespace CSNotation;

/// <summary>One line of a tablature page. A line wider than the page is pushed sideways; every other drag goes to the page.</summary>
public sealed class CCStaveCell : Component, IPointerDown, IPointerClick, IBeginDrag, IDrag, IEndDrag
{
    [NotCopied] public LineRender lineRender;
    [NotCopied] public StaveVerticalLayer page;

    [TemplateField] public SceneObject stringContentNode, contentNode, chordNode, lyricsNode, scrollContent;
    [TemplateField] ScrollView thisScrollRect;

    ScrollView dragged;
    Vector2 pressedAt;

    /// <summary>How far the line is pushed to the left, as a negative number.</summary>
    public float ScrollX => scrollContent.getPosition().x;

    public void setScrollMode(bool isWide, float margin)
    {
        thisScrollRect.Enabled = isWide;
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
        Object.Active = false;
    }

    public void OnPointerDown(PointerEvent e) => (pressedAt, dragged) = (e.Position, null);

    public void OnPointerClick(PointerEvent e)
    {
        if (dragged == null) page.onScrollClick(Object, e);
    }

    public void OnBeginDrag(PointerEvent e)
    {
        Vector2 way = e.Position - pressedAt;
        dragged = thisScrollRect.Enabled && MathF.Abs(way.x) > MathF.Abs(way.y) ? thisScrollRect : page.ScrollView;
        dragged.OnBeginDrag(e);
    }

    public void OnDrag(PointerEvent e) => dragged.OnDrag(e);
    public void OnEndDrag(PointerEvent e) => dragged.OnEndDrag(e);
}
