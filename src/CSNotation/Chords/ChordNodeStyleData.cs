/*
 * Keeps one preset for each diagram style and copies it into widgets. GenerateStyleData makes a
 * preset at its first request and hands out the same object afterwards; ChordNodeItem.setStyle
 * passes it on to configUI, which runs CopyTo. Make starts from the field defaults, lets Shape set
 * the geometry and then overrides what differs. The cache is emptied when the frame loop begins,
 * which also drops changes made to presets.
 */
using StageEngine;
using static CSNotation.ChordNodeItem;

namespace CSNotation;

/// <summary>A named set of the settings of a <see cref="ChordNodeItem"/>.</summary>
public sealed class ChordNodeStyleData
{
    public static readonly Dictionary<ChordNodeStyle, ChordNodeStyleData> CachedDatas = [];

    static ChordNodeStyleData() => FrameLoop.Beginning += CachedDatas.Clear;

    public ChordDirection CHORD_DIRECTION;
    public Vector2 CHORD_SIZE;
    /// <summary>
    /// The defaults from here on equal those of ChordNodeItem, so Make names only what departs from
    /// them. Keep the two in step.
    /// </summary>
    public bool SHOW_CHORD_NAME = true, SHOW_FINGER_NUM = true, SHOW_TONE_NAME = true, SHOW_CHORD_NAME_ONLY;
    public float BORDER_MARGIN_LEFT, BORDER_MARGIN_RIGHT, BORDER_MARGIN_TOP, BORDER_MARGIN_BOTTOM;
    public float OOXX_WIDTH = 20, FINGER_DOT_WIDTH = 20;
    public TextAlign CHORD_NAME_ANCHOR = TextAlign.MiddleCenter;
    public int CHORD_NAME_FONT_SIZE = 50, TONE_NAME_SIZE = 20;
    public Color BORDER_COLOR = Color.white, BORDER_BG_COLOR = Color.clear, CHORD_BG_COLOR = Night;
    public Color TEXT_COLOR = Color.white, OOXX_COLOR = Color.white, FINGER_COLOR = Color.white;

    /// <summary>The one preset of a style: who changes it, changes it for everybody.</summary>
    public static ChordNodeStyleData GenerateStyleData(ChordNodeStyle style)
    {
        if (!CachedDatas.TryGetValue(style, out ChordNodeStyleData data)) CachedDatas[style] = data = Make(style);
        return data;
    }

    static ChordNodeStyleData Make(ChordNodeStyle style)
    {
        var data = new ChordNodeStyleData();
        switch (style)
        {
            case ChordNodeStyle.Lite:
                // Leaves 200 - 60 = 140 across and 230 - 70 = 160 along the neck: six strings
                // stand 28 apart, and four rows are 40 high.
                data.Shape(ChordDirection.Vertical, new(200, 230), side: 30, top: 50, bottom: 20, dot: 15, fontSize: 30);
                data.SHOW_CHORD_NAME = data.SHOW_FINGER_NUM = data.SHOW_TONE_NAME = false;
                break;
            case ChordNodeStyle.Normal:
                // The same neck as Lite, 140 by 160; the 30 more in height go to the top margin,
                // where the name stands.
                data.Shape(ChordDirection.Vertical, new(200, 260), side: 30, top: 80, bottom: 20, dot: 15, fontSize: 30);
                data.SHOW_FINGER_NUM = data.SHOW_TONE_NAME = false;
                break;
            case ChordNodeStyle.Game:
                // The neck lies along the width here: 350 - 100 = 250 long and 400 - 200 = 200
                // across, so six strings are 40 apart.
                data.Shape(ChordDirection.Horizontal, new(350, 400), side: 50, top: 150, bottom: 50, dot: 30, fontSize: 50);
                data.SHOW_FINGER_NUM = data.SHOW_TONE_NAME = false;
                data.CHORD_NAME_ANCHOR = TextAlign.MiddleLeft;
                data.CHORD_BG_COLOR = Color.clear;
                break;
            case ChordNodeStyle.BIG:
                // Fingers and tone names stay on. A tone name of size 40 is centred 30 past the
                // neck's end and reaches 50, just the bottom margin, so a larger size needs a
                // larger margin.
                data.Shape(ChordDirection.Vertical, new(600, 700), side: 70, top: 150, bottom: 50, dot: 50, fontSize: 60);
                (data.OOXX_WIDTH, data.TONE_NAME_SIZE) = (30, 40);
                (data.CHORD_BG_COLOR, data.FINGER_COLOR) = (Color.clear, new Color(1, 0, 1, 1));
                break;
        }
        return data;
    }

    void Shape(ChordDirection direction, Vector2 size, float side, float top, float bottom, float dot, int fontSize)
    {
        (CHORD_DIRECTION, CHORD_SIZE, FINGER_DOT_WIDTH, CHORD_NAME_FONT_SIZE) = (direction, size, dot, fontSize);
        (BORDER_MARGIN_LEFT, BORDER_MARGIN_RIGHT, BORDER_MARGIN_TOP, BORDER_MARGIN_BOTTOM) = (side, side, top, bottom);
    }

    /// <summary>
    /// Must list each setting of this class: one left out would keep the value of the widget's
    /// previous style.
    /// </summary>
    internal void CopyTo(ChordNodeItem item)
    {
        (item.CHORD_DIRECTION, item.CHORD_SIZE) = (CHORD_DIRECTION, CHORD_SIZE);
        (item.SHOW_CHORD_NAME, item.SHOW_CHORD_NAME_ONLY) = (SHOW_CHORD_NAME, SHOW_CHORD_NAME_ONLY);
        (item.SHOW_FINGER_NUM, item.SHOW_TONE_NAME) = (SHOW_FINGER_NUM, SHOW_TONE_NAME);
        (item.BORDER_MARGIN_LEFT, item.BORDER_MARGIN_RIGHT) = (BORDER_MARGIN_LEFT, BORDER_MARGIN_RIGHT);
        (item.BORDER_MARGIN_TOP, item.BORDER_MARGIN_BOTTOM) = (BORDER_MARGIN_TOP, BORDER_MARGIN_BOTTOM);
        (item.OOXX_WIDTH, item.FINGER_DOT_WIDTH, item.TONE_NAME_SIZE) = (OOXX_WIDTH, FINGER_DOT_WIDTH, TONE_NAME_SIZE);
        (item.CHORD_NAME_ANCHOR, item.CHORD_NAME_FONT_SIZE) = (CHORD_NAME_ANCHOR, CHORD_NAME_FONT_SIZE);
        (item.BORDER_COLOR, item.BORDER_BG_COLOR, item.CHORD_BG_COLOR) = (BORDER_COLOR, BORDER_BG_COLOR, CHORD_BG_COLOR);
        (item.TEXT_COLOR, item.OOXX_COLOR, item.FINGER_COLOR) = (TEXT_COLOR, OOXX_COLOR, FINGER_COLOR);
    }
}
