using com.quorble.BGT.structs;
using CSAppScripts;
using StageEngine;

namespace CSNotation;

/// <summary>Shows one chord large, with its fingers, and with a hand that holds it where one can be posed.</summary>
public sealed class ChordAlertPanel : Component
{
    [TemplateField] ChordNodeItem chordNodeItem;
    [TemplateField] NeckHandView handView;
    /// <summary>All of the pop-up, which stands in the middle with or without the hand.</summary>
    [TemplateField] SceneObject card;

    public LeftHandGestureMgr leftHandGestureMgr => handView.Hand;

    protected override void OnCreated()
    {
        ChordNodeStyleData style = ChordNodeStyleData.GenerateStyleData(ChordNodeItem.ChordNodeStyle.Normal);
        style.SHOW_CHORD_NAME = style.SHOW_FINGER_NUM = true;
        style.SHOW_TONE_NAME = style.SHOW_CHORD_NAME_ONLY = false;
        style.CHORD_SIZE = new Vector2(300, 400);
        (style.BORDER_MARGIN_LEFT, style.BORDER_MARGIN_RIGHT, style.BORDER_MARGIN_TOP, style.BORDER_MARGIN_BOTTOM) = (30, 30, 80, 20);
        (style.OOXX_WIDTH, style.FINGER_DOT_WIDTH) = (20, 25);
        chordNodeItem.FINGER_NUM_COLOR = Color.black;
        chordNodeItem.setStyleData(style);
    }

    public static ChordNodeInfor InforOf(in ChordRender chord, int strings = int.MaxValue) => new()
    {
        name = chord.markName,
        baseFret = chord.baseFret,
        fretArr = intArrFromByteArr(chord.fretArr, strings),
        fingerArr = intArrFromByteArr(chord.fingerArr, strings),
    };

    static int[] intArrFromByteArr(sbyte[] values, int count) => values?.Take(count).Select(value => (int)value).ToArray();

    public void ShowChord(ChordRender chord) => ShowChord(InforOf(chord));

    public void ShowChord(ChordNodeInfor info)
    {
        Object.Active = true;
        chordNodeItem.setChordData(info);
        SetFinger(info);
    }

    public void SetFinger(ChordNodeInfor info) => ShowHand(handView.Pose(info.fretArr, info.fingerArr));

    public void ShowHand() => ShowHand(true);
    public void HideHand() => ShowHand(false);

    void ShowHand(bool isShown)
    {
        handView.Object.Active = isShown;
        card.setPositionX(isShown ? handView.Rect.Size.x / 2 : 0);
    }

    public void OnClickClose()
    {
        HideHand();
        Object.Active = false;
    }
}
