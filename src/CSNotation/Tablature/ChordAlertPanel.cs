using com.quorble.BGT.structs;
using CSAppScripts;
using StageEngine;
using StgComm;

namespace CSNotation;

/// <summary>Shows one chord large, with its fingers, and with a hand that holds it where one can be posed.</summary>
public sealed class ChordAlertPanel : Component
{
    const int MostStrings = 6;

    [TemplateField] ChordNodeItem chordNodeItem;
    [TemplateField] SolidView handView;
    /// <summary>Chooses from where the hand is seen; it comes and goes with the picture.</summary>
    [TemplateField] Dropdown DrapDownBtnObj;
    /// <summary>The hand's picture, and all of the pop-up, which stands in the middle with or without it.</summary>
    [TemplateField] SceneObject ImageObj, card;

    /// <summary>Made for the first chord; it stands outside the canvas.</summary>
    [NotCopied] public LeftHandGestureMgr leftHandGestureMgr;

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

    protected override void OnDestroyed()
    {
        if (leftHandGestureMgr != null) Destroy(leftHandGestureMgr.Object);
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

    public void SetFinger(ChordNodeInfor info)
    {
        bool hasFingers = info.fretArr.Length <= MostStrings && info.fingerArr?.Length >= info.fretArr.Length;
        if (hasFingers && Pose(info)) ShowHand();
        else HideHand();
    }

    bool Pose(ChordNodeInfor info)
    {
        var table = new int[MostStrings, 2];
        for (int s = 0; s < info.fretArr.Length; s++) (table[s, 0], table[s, 1]) = (info.fretArr[s], info.fingerArr[s]);
        if (leftHandGestureMgr == null) MakeHand();
        leftHandGestureMgr.Object.Active = true;
        // The score decides, whatever instrument the child has chosen for the lessons.
        leftHandGestureMgr.SetGuitaType(info.fretArr.Length > 4 ? GuitaType.Guita : GuitaType.Ukulele);
        leftHandGestureMgr.Get<CameraPointSet>().ChangeCameraPoint(DrapDownBtnObj.Value);
        return leftHandGestureMgr.SetHandPosition(table, 0);
    }

    void MakeHand()
    {
        leftHandGestureMgr = Copy(MainAssetsManager.Load<SceneObject>("ChordFinger/hands")).Get<LeftHandGestureMgr>();
        handView.Camera = leftHandGestureMgr.Object.GetInChildren<Camera>(true);
        var views = leftHandGestureMgr.Get<CameraPointSet>();
        views.SetFullScreenClick(true);
        DrapDownBtnObj.Options.AddRange(["从上面看", "拖着转", "从正面看", "跟着手指", "从背面看", "从远处看", "从琴头看"]);
        DrapDownBtnObj.Value = CameraPointSet.Front;
        DrapDownBtnObj.Changed.Add(views.ChangeCameraPoint);
        EventTriggerListener finger = EventTriggerListener.Get(handView.Object);
        finger.onPointerDown = (_, pointer) => views.BeginDrag(pointer.Position);
        finger.onDrag = (_, pointer) => views.Drag(pointer.Position);
        finger.onPointerUp = (_, _) => views.EndDrag();
    }

    public void ShowHand() => ShowHand(true);
    public void HideHand() => ShowHand(false);

    void ShowHand(bool isShown)
    {
        ImageObj.Active = isShown;
        if (leftHandGestureMgr != null) leftHandGestureMgr.Object.Active = isShown;
        card.setPositionX(isShown ? ImageObj.Rect.Size.x / 2 : 0);
    }

    public void OnClickClose()
    {
        HideHand();
        Object.Active = false;
    }
}
