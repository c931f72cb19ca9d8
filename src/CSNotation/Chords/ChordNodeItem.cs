/*
 * Holds the settings and the chord of one diagram and applies both. configUI applies the settings
 * of the frame, the name and the extend button; setChordData stores a chord and runs the drawing
 * methods, which read the other settings as they draw. After a change of settings on a widget that
 * already shows a chord, refreshChordLayout is therefore needed to redraw it. Taps on the diagram
 * and on its extend button both reach ChordClickCallback, told apart by the type they pass.
 */
using CSAppScripts;
using StageEngine;
using StgUtils;

namespace CSNotation;

/// <summary>A chord diagram for lists and pop-ups: it draws itself with lines, as large and as coloured as its settings say.</summary>
public sealed partial class ChordNodeItem : Component
{
    public enum ChordDirection { Horizontal, Vertical }
    /// <summary>
    /// From Add on, the values index extendSprites, so the order here must match that array: Add is
    /// 0, Lock is 3. Hidden is -1 and must not be used as an index.
    /// </summary>
    public enum ExtendButtonType { Hidden = -1, Add, Close, Expand, Lock }
    public enum ChordNodeStyle { Lite, Normal, Game, BIG }
    public delegate void ConfigDelegate(ChordNodeItem item);
    public delegate void ClickDelegate(ChordNodeItem item, ChordNodeInfor chord, ExtendButtonType type);

    internal static readonly Color Night = new(0.1f, 0.11f, 0.2f, 1);

    public ClickDelegate ChordClickCallback;
    public ChordDirection CHORD_DIRECTION;
    public Vector2 CHORD_SIZE;
    public bool SHOW_CHORD_NAME = true, SHOW_FINGER_NUM = true, SHOW_TONE_NAME = true, SHOW_CHORD_NAME_ONLY, SHOW_FINGER_COLOR;
    public ExtendButtonType EXTEND_BUTTON_TYPE = ExtendButtonType.Hidden;
    public Vector2 EXTEND_BUTTON_SIZE = new(30, 30);
    public float BORDER_MARGIN_LEFT, BORDER_MARGIN_RIGHT, BORDER_MARGIN_TOP, BORDER_MARGIN_BOTTOM;
    /// <summary>Of the marks for open and silent strings, and of a finger's dot.</summary>
    public float OOXX_WIDTH = 20, FINGER_DOT_WIDTH = 20;
    public TextAlign CHORD_NAME_ANCHOR = TextAlign.MiddleCenter;
    public int CHORD_NAME_FONT_SIZE = 50, TONE_NAME_SIZE = 20;
    public Color BORDER_COLOR = Color.white, BORDER_BG_COLOR = Color.clear, CHORD_BG_COLOR = Night;
    public Color TEXT_COLOR = Color.white, OOXX_COLOR = Color.white, FINGER_COLOR = Color.white;
    /// <summary>How far the outline reaches beyond the widget.</summary>
    public float OUTLINE_DISTANCE = 2;
    public Color OUTLINE_COLOR = Color.white, FINGER_NUM_COLOR = Color.white;

    [TemplateField] SceneObject border, lines, bar, dots, marks, toneNames, outline, lockView, extendButton;
    [TemplateField] Text nameText, baseFretText;
    [TemplateField] Image extendSign;
    [TemplateField] Sprite openSprite, mutedSprite;
    [TemplateField] Sprite[] extendSprites;
    [TemplateField] float lineWidth = 1;

    /// <summary>
    /// Set by the first configUI. Until then setChordData calls configUI itself, so a widget nobody
    /// has configured is drawn with the field values it has.
    /// </summary>
    bool isConfigured;

    /// <summary>
    /// The struct is copied but its arrays are shared with whoever passed it, so a later change to
    /// them appears at the next redraw.
    /// </summary>
    public ChordNodeInfor currentChordInfo { get; private set; }
    /// <summary>The fret of the first row.</summary>
    public int baseFret { get; private set; }
    /// <summary>Fret lines, the nut among them.</summary>
    public int lineNum { get; private set; } = 5;
    /// <summary>
    /// -1 without a chord, which setChordData treats like any count below two: no diagram.
    /// </summary>
    public int stringNum => currentChordInfo.fretArr?.Length ?? -1;

    public void setStyle(ChordNodeStyle style) => setStyleData(ChordNodeStyleData.GenerateStyleData(style));
    /// <summary>
    /// CopyTo serves as the callback, so the style's values are in the fields before configUI
    /// applies them. Settings a style does not have, such as the extend button, the outline and
    /// SHOW_FINGER_COLOR, keep their values.
    /// </summary>
    public void setStyleData(ChordNodeStyleData data) => configUI(data.CopyTo);

    /// <summary>Applies the settings, after the callback has changed them.</summary>
    public void configUI(ConfigDelegate config = null)
    {
        config?.Invoke(this);
        isConfigured = true;
        Rect.SizeDelta = CHORD_SIZE;
        Object.setColor(CHORD_BG_COLOR);
        border.setColor(BORDER_BG_COLOR);
        border.setPositionOffset(BORDER_MARGIN_TOP, BORDER_MARGIN_LEFT, BORDER_MARGIN_BOTTOM, BORDER_MARGIN_RIGHT);
        baseFretText.Color = TEXT_COLOR;
        ConfigName();
        extendButton.Active = EXTEND_BUTTON_TYPE != ExtendButtonType.Hidden;
        if (extendButton.Active)
        {
            extendButton.setContentSize(EXTEND_BUTTON_SIZE);
            extendSign.Sprite = extendSprites[(int)EXTEND_BUTTON_TYPE];
        }
        // Without a handler, taps belong to what the widget lies in.
        if (ChordClickCallback != null) ClickListener.Get(Object).onClick = OnChordClick;
    }

    void ConfigName()
    {
        nameText.Object.Active = SHOW_CHORD_NAME;
        (nameText.Size, nameText.Color, nameText.Align) = (CHORD_NAME_FONT_SIZE, TEXT_COLOR, CHORD_NAME_ANCHOR);
        float nameHeight = CHORD_NAME_FONT_SIZE + 10;
        if (SHOW_CHORD_NAME_ONLY)
        {
            nameText.Object.PlaceFromCorner(CHORD_SIZE.x / 2, CHORD_SIZE.y / 2, CHORD_SIZE.x, nameHeight);
            return;
        }
        // Upright, the open and silent marks stand between name and nut and take 1.5 of their
        // widths; otherwise only half a dot on the first string reaches up. The name is centred in
        // what is left: a top margin of 80 with marks of 20 leaves 50, so its centre is at 25. The
        // font size is the least height reckoned with.
        float aboveMarks = BORDER_MARGIN_TOP - (IsUpright ? OOXX_WIDTH * 1.5f : FINGER_DOT_WIDTH / 2);
        nameText.Object.PlaceFromCorner(BORDER_MARGIN_LEFT + width / 2, MathF.Max(aboveMarks, CHORD_NAME_FONT_SIZE) / 2, width, nameHeight);
    }

    public void setChordData(ChordNodeInfor chord)
    {
        currentChordInfo = chord;
        if (!isConfigured) configUI();
        nameText.Value = chord.name ?? "";
        // Leaving here with fewer than two strings also keeps the drawing methods from dividing by
        // a string count less one that is zero or negative.
        border.Active = !SHOW_CHORD_NAME_ONLY && stringNum > 1;
        if (!border.Active) return;

        // The base fret depends on the number of lines, which the first round settles.
        calChordLineNum();
        calChordLineNum();
        DrawBaseFret();
        drawChordLine();
        drawFingerPoints();
        drawOOXX();
        drawToneName();
    }

    public void refreshChordLayout() => setChordData(currentChordInfo);

    public void showOutLine(bool isShown)
    {
        // The corners move in opposite directions, so a distance of 2 makes the outline 4 wider
        // and 4 higher than the widget.
        outline.Rect.OffsetMin = new Vector2(-OUTLINE_DISTANCE, -OUTLINE_DISTANCE);
        outline.Rect.OffsetMax = new Vector2(OUTLINE_DISTANCE, OUTLINE_DISTANCE);
        outline.Active = isShown;
        outline.setColor(OUTLINE_COLOR);
    }

    public void showLock(bool isShown) => lockView.Active = isShown;

    /// <summary>
    /// Hidden here stands for a tap on the diagram itself, Lock for one on a locked diagram; the
    /// handler has to decide what a locked one may do.
    /// </summary>
    public void OnChordClick(SceneObject tapped) =>
        ChordClickCallback?.Invoke(this, currentChordInfo, lockView.Active ? ExtendButtonType.Lock : ExtendButtonType.Hidden);

    public void OnExtendButtonClick() => ChordClickCallback?.Invoke(this, currentChordInfo, EXTEND_BUTTON_TYPE);
}
