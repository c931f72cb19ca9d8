using com.quorble.BGT.structs;
using StageEngine;

namespace CSNotation;

/// <summary>The hand as a song's chord practice uses it: hidden until it is asked for, and playing behind the guide's capo.</summary>
public sealed class ScorePracticeHandCtr : Component
{
    /// <summary>With its list of views.</summary>
    [TemplateField] NeckHandView view;

    public SceneObject handObj => view.Object;
    public LeftHandGestureMgr leftHandGestureMgr => view.Hand;
    public CameraPointSet cameraPointSet => view.Camera;

    protected override void OnCreated() => HideHand();

    public void HideHand() => handObj.Active = false;
    public void ShowHand() => handObj.Active = true;
    public void ShowCapo(int capo) => leftHandGestureMgr.ShowCapo(capo);

    public void SetFinger(ChordInfor chord)
    {
        static int[] Wide(sbyte[] values) => values?.Select(value => (int)value).ToArray();
        int capo = ScorePracticeData.Instance.practiceData?.capo ?? 0;
        if (!view.Pose(Wide(chord.fretArr), Wide(chord.fingerArr), capo)) HideHand();
    }
}
