using System.Collections;
using CSAppScripts;
using StageEngine;
using StgComm;

namespace CSNotation;

/// <summary>A left hand on the neck of a guitar or a ukulele, which moves to the grip that a table of frets and fingers names.</summary>
public sealed partial class LeftHandGestureMgr : Component
{
    const int fingerTotalNum = 5, Slide = 1, Pluck = 5;
    const float paddleTime = 0.6f, paddleWaitTime = 0.5f, pizzicatoTime = 0.6f, pizzicatoWaitTime = 0.3f;
    static readonly Vector3 pizzicatoDis = new(0, 0.005f, 0);

    /// <summary>The thumb first.</summary>
    public List<Finger> Fingers { get; set; } = [];
    [NotCopied] public readonly FingerKey[] fingerStateList = [.. Enumerable.Range(0, fingerTotalNum).Select(_ => new FingerKey())];
    [NotCopied] public GuitaType guitaType;
    [NotCopied] public Vector3 artificeTargetPosition;
    [NotCopied] public Quaternion artificeTargetRotation = Quaternion.identity, artificePressureRotation = Quaternion.identity;

    /// <summary>The instrument's place, the wrist's target and the wrist.</summary>
    [TemplateField] Transform qinPoint, artificeTrans, artificHandTrans;
    [TemplateField] SceneObject handSkinObj;
    [TemplateField] Pool markers, lines;

    [NotCopied] readonly SceneObject[] instruments = new SceneObject[2];
    NeckMeasures measures;
    PointCtr neck;
    SceneObject capoObj;
    int capoFret;

    Vector3 startPos;
    Quaternion startRot;
    float currentTime;
    bool beginMoveArtifice, beginMoveHand, isPaddle;

    bool IsGuitar => guitaType == GuitaType.Guita;

    protected override void OnCreated() => SetGuitaType(ApplicationData.isGuitar ? GuitaType.Guita : GuitaType.Ukulele);

    public void SetGuitaType(GuitaType kind)
    {
        guitaType = kind;
        measures = IsGuitar ? NeckMeasures.Guitar : NeckMeasures.Ukulele;
        if (instruments[(int)kind] == null) instruments[(int)kind] = Make(measures.template);
        for (int i = 0; i < instruments.Length; i++)
            if (instruments[i] != null) instruments[i].Active = i == (int)kind;
        for (int k = 0; k < fingerTotalNum; k++) Fingers[k].fingerTip.LocalEulerAngles = measures.fingerTipRotates[k];
        neck = instruments[(int)kind] == null ? null : instruments[(int)kind].GetInChildren<PointCtr>(true);
        PlaceCapo();
    }

    SceneObject Make(string template)
    {
        var pattern = MainAssetsManager.Load<SceneObject>(template, "", true);
        return pattern == null ? null : Copy(pattern, qinPoint);
    }

    public void ShowCapo(int capo)
    {
        if (capoObj == null) capoObj = Make("ChordFinger/capo");
        (capoFret, capoObj.Active) = (capo, true);
        PlaceCapo();
    }

    /// <summary>It is drawn for six strings.</summary>
    void PlaceCapo()
    {
        if (capoObj == null || neck == null) return;
        capoObj.Transform.Position = Grid(capoFret - 1, 0);
        capoObj.setScaleY(IsGuitar ? 1 : 0.68f);
    }

    public void HideCapo()
    {
        if (capoObj != null) capoObj.Active = false;
    }

    public void HideHandOnly(bool hide) => handSkinObj.Active = !hide;

    /// <summary>Idle fingers may be sent off the neck; they stay at its edge.</summary>
    Vector3 Grid(int fret, int stringIndex) =>
        neck.GetPoint(Math.Clamp(fret, -1, PointCtr.Frets - 1), StringOf(stringIndex)).Position;

    int StringOf(int digit) => digit == PointCtr.Strings ? 0 : Math.Clamp(digit, 0, measures.guitaChordTotalNum - 1);

    // Markers

    void ShowMarkers()
    {
        markers.HideAll();
        lines.HideAll();
        foreach (FingerKey finger in fingerStateList.Where(finger => !finger.isNull))
        {
            if (!finger.isPressureFinger) (finger.fingerIconObj, finger.fingerLineRender) = Mark(finger._fret, finger._chord);
            else
                for (int code = finger._chord; code > 0; code /= 10) Mark(finger._fret, code % 10);
        }
    }

    (SceneObject, StringLine) Mark(int fret, int stringIndex)
    {
        SceneObject marker = Spare(markers);
        var line = Spare(lines).Get<StringLine>();
        marker.Transform.Position = Grid(fret, stringIndex);
        line.Show(neck.GetLinePointPoss(stringIndex), marker.Transform.Position);
        return (marker, line);
    }

    static SceneObject Spare(Pool pool)
    {
        SceneObject spare = pool.GetPoolObject();
        spare.Active = true;
        return spare;
    }

    // Moving

    /// <summary>The wrist first, then the fingers.</summary>
    public void StartMoveArtifice()
    {
        (startPos, startRot, currentTime) = (artificeTrans.Position, artificHandTrans.LocalRotation, 0);
        (beginMoveArtifice, beginMoveHand) = (true, false);
        StopRoutines(nameof(SetHandPosition));
    }

    /// <summary>Slowly, and the fingers keep their places in the hand until the wrist is there.</summary>
    public void StartPaddleArtifice()
    {
        (startPos, startRot, currentTime) = (artificeTrans.Position, artificHandTrans.LocalRotation, 0);
        isPaddle = true;
        markers.HideAll();
    }

    protected override void OnFrame()
    {
        if (beginMoveArtifice) MoveWrist(measures.moveAGestureTime);
        if (beginMoveHand) MoveFingers(measures.moveAGestureTime);
        if (isPaddle && !beginMoveArtifice) MoveWrist(paddleTime);
    }

    void MoveWrist(float seconds)
    {
        float share = currentTime / seconds;
        artificHandTrans.LocalRotation = Quaternion.Slerp(startRot, artificeTargetRotation, share);
        artificeTrans.Position = Vector3.Lerp(startPos, artificeTargetPosition, share);
        artificeTrans.LocalRotation = Quaternion.Slerp(artificeTrans.LocalRotation, artificePressureRotation, share);
        currentTime += Time.Delta;
        if (share >= 1) (currentTime, beginMoveArtifice, isPaddle, beginMoveHand) = (0, false, false, true);
    }

    void MoveFingers(float seconds)
    {
        float share = currentTime / seconds;
        for (int k = 0; k < fingerTotalNum; k++)
        {
            (Transform tip, Transform joint, FingerKey target) = (Fingers[k].fingerTip, Fingers[k].fingerMidJoint, fingerStateList[k]);
            tip.Position = Vector3.Lerp(tip.Position, target.fingerPos, share);
            if (k > 0) joint.LocalRotation = Quaternion.Slerp(joint.LocalRotation, target.fingerRot, share);
        }
        currentTime += Time.Delta;
        beginMoveHand = share < 1;
    }

    IEnumerator SlideBy(int[,] table, int frets)
    {
        yield return Wait.Seconds(paddleWaitTime);
        var moved = (int[,])table.Clone();
        for (int s = 0; s < measures.guitaChordTotalNum; s++)
            if (moved[s, 0] > 0) moved[s, 0] += frets;
        SetHandPosition(moved, 0);
    }

    /// <param name="pull">The finger; below 0 it pulls its string downwards.</param>
    IEnumerator PullString(int pull)
    {
        yield return Wait.Seconds(pizzicatoWaitTime);
        int k = Math.Abs(pull);
        if (k >= fingerTotalNum || fingerStateList[k].fingerIconObj == null) yield break;
        Vector3 start = Fingers[k].fingerTip.Position;
        for (float share = 0, seconds = 0; share < 1; seconds += Time.Delta)
        {
            share = seconds / pizzicatoTime;
            Vector3 at = Vector3.Lerp(start, start + pizzicatoDis * pull, share);
            Fingers[k].fingerTip.Position = fingerStateList[k].fingerIconObj.Transform.Position = at;
            fingerStateList[k].fingerLineRender.Bend(at);
            yield return Wait.NextFrame;
        }
    }
}
