/*
 * Builds the scene nodes of one row: an area for its lines and one for its content, both at the
 * same top and height. The content area has a holder for each kind of element, set to the zero
 * line that the row's drawers expect, so elements can be added with the drawers' own coordinates.
 * The row must therefore have its top, its heights and its Drawers before the constructor runs.
 * Emptying clears the holders but keeps them and the lines for further use.
 */
using CSAppScripts;
using StageEngine;

namespace MultiScore;

/// <summary>The lines of one row and the holders of what is drawn on them.</summary>
public sealed class RowNodes
{
    const float LineThickness = 2;

    public readonly SceneObject stringContentNode, trackContentNode;
    public readonly SceneObject measureContentNode, beatContentNode, chordContentNode, effectContentNode, lyricsContentNode;
    readonly Text handLabel;

    internal RowNodes(TrackInfor row, SceneObject strings, SceneObject content, float space)
    {
        stringContentNode = Area(strings, "stringContentNode-" + row.index, row.top, row.trackContentHeight);
        trackContentNode = Area(content, "trackContentNode-" + row.index, row.top, row.trackContentHeight);
        measureContentNode = Holder("measureContentNode", row.Drawers.BaseY);
        beatContentNode = Holder("beatContentNode", row.Drawers.BaseY);
        chordContentNode = Holder("chordContentNode", row.Drawers.ChordY);
        effectContentNode = Holder("effectContentNode", 0);
        lyricsContentNode = Holder("lyricsContentNode", 0);

        // The area exists for rows without lines too, only switched off, so the field is never
        // null. The hand label is not made for them.
        stringContentNode.Active = row.HasLines;
        if (!row.HasLines) return;
        _dealStringContent(row.Drawers.LineCount, space);
        handLabel = Label(stringContentNode, "textObj", 30);
        (handLabel.Rect.AnchorMin, handLabel.Rect.AnchorMax) = (new Vector2(0, 0.5f), new Vector2(0, 0.5f));
        (handLabel.Rect.Pivot, handLabel.Rect.SizeDelta) = (new Vector2(1, 0.5f), new Vector2(40, 40));
        // With its pivot at the right middle, the label ends where the lines begin and lies to the
        // left of them.
        handLabel.Rect.AnchoredPosition = Vector2.zero;
        handLabel.Object.Active = false;
    }

    /// <summary>
    /// Just for rows with lines; others have no label.
    /// </summary>
    internal void ShowHand(string letter)
    {
        handLabel.Value = letter;
        handLabel.Object.Active = true;
    }

    /// <summary>Gives all that was drawn back to the pools.</summary>
    internal void Empty()
    {
        for (int i = 0; i < trackContentNode.Transform.ChildCount; i++)
        {
            // Removing a child shortens the list, which ends the inner loop; taking the last one
            // leaves the places of the others unchanged.
            Transform holder = trackContentNode.Transform.Child(i);
            while (holder.ChildCount > 0) holder.Child(holder.ChildCount - 1).Object.removeFromParent();
        }
    }

    SceneObject Holder(string name, float y)
    {
        SceneObject holder = Area(trackContentNode, name, 0, 0);
        // Replaces the upper left corner that Area has set: drawers count y upwards from the
        // bottom of the drawing area.
        holder.Rect.AnchorMin = holder.Rect.AnchorMax = holder.Rect.Pivot = Vector2.zero;
        holder.setPosition(0, y);
        return holder;
    }

    void _dealStringContent(int lineCount, float space)
    {
        for (int i = 0; i < lineCount; i++)
        {
            UiRect line = Field(stringContentNode, (i + 1).ToString(), Color.black).Rect;
            // The left anchor stays at 0 and the right one goes to 1, so a line follows the width
            // of its parent.
            line.AnchorMax = Vector2.one;
            line.SizeDelta = new Vector2(0, LineThickness);
            line.AnchoredPosition = new Vector2(0, LineThickness / 2 - space * i);
        }
    }

    /// <summary>An empty node that hangs by its upper left corner from that of its parent.</summary>
    internal static SceneObject Area(SceneObject parent, string name, float top, float height)
    {
        var node = new SceneObject(name, typeof(UiRect));
        parent.addChild(node);
        node.Rect.AnchorMin = node.Rect.AnchorMax = node.Rect.Pivot = new Vector2(0, 1);
        node.Rect.SizeDelta = new Vector2(0, height);
        // top counts downwards, y upwards.
        node.setPosition(0, -top);
        return node;
    }

    internal static Image Field(SceneObject parent, string name, Color color)
    {
        // Has no size yet; the caller must give it one, as _dealStringContent does.
        Image image = Area(parent, name, 0, 0).Add<Image>();
        (image.Color, image.CatchesPointer) = (color, false);
        return image;
    }

    internal static Text Label(SceneObject parent, string name, int size)
    {
        Text text = Area(parent, name, 0, 0).Add<Text>();
        (text.Font, text.Size, text.Style) = (Font.Get("Font/PingFang"), size, FontStyle.Bold);
        (text.Color, text.Align) = (Color.black, TextAlign.MiddleCenter);
        (text.Wrap, text.Truncate, text.RichText, text.CatchesPointer) = (false, false, false, false);
        return text;
    }
}
