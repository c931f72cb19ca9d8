/*
 * Arranges the teacher, the help and the way on around a tuner, and runs the countdown that leaves
 * it. SetUpTunerNodes wires the buttons when the layer is created; ShowTunerNodes resets the nodes
 * at each change of frame, also for practices that are no tuner, so nothing of an earlier one
 * stays. After a success OfferNext swaps the help for the way on. Both next buttons share one
 * countdown, and a click and its end lead to the same onPlayNextClick.
 */
using System.Collections;
using static CSAppScripts.ResourceType;
using Frame = CSGames.BranchPracticeKind.Frame;

namespace CSGames;

// What stands around a tuner: the teacher to ask, a guiding video, and the way on, which counts down once all strings are in tune.
public sealed partial class BITBranchTimelineLayer
{
    const int NextSeconds = 5;
    const float BesideVideo = -110, BesideKalimba = -1160;
    static readonly Color guitarPink = Color.Parse("#FA95C6");

    /// <summary>The layer stands in a live class.</summary>
    public bool isOnLive;

    [TemplateField] SceneObject leftNode, helpNode, nextNode, rightHelpBtnObj, rightNextBtnObj;
    [TemplateField] Image avatarImage;
    [TemplateField] Text nicknameText, nextButtonText, rightNextButtonText;
    [TemplateField] VideoDisplay tunerVideoDisplayUI;
    [TemplateField] MediaPlayer mediaPlayer;
    Routine nextCountdown;

    public bool isTunerShowing => Object.Active && !hasFailed && subResourceType is ResourceType_Tuner or ResourceType_KalimbaTuner;
    public SceneObject GetTunerLandObj() => practices.GetValueOrDefault(ResourceType_Tuner) is Component tuner ? tuner.Object : null;

    static UserData Teacher => LessonData.Instance.courseData.teacherUserData;

    void SetUpTunerNodes()
    {
        ClickListener.Get(helpNode.getChildByName("Button")).onClick = _ => onHelpButtonClick();
        ClickListener.Get(rightHelpBtnObj).onClick = _ => onHelpButtonClick();
        ClickListener.Get(nextNode.getChildByName("Button")).onClick = _ => onPlayNextClick();
        ClickListener.Get(rightNextBtnObj.getChildByName("Button")).onClick = _ => onPlayNextClick();
        tunerVideoDisplayUI.Player = mediaPlayer;
        mediaPlayer.Events.Add((_, what, _) => CLog.i(tag, "On BITVideoPlayer VideoEvent: " + what));
        nextNode.setPositionY(PlatformUtil._isIpad ? -350 : -260);
    }

    void ShowTunerNodes(Frame frame)
    {
        // Data of another kind, or none, gives a default with type 0 and guideType 0, which is why
        // the checks below also ask for the frame.
        var tuning = _curBITResource.data as TunerData? ?? default;
        bool hasVideo = frame == Frame.Tuner && tuning.guideType == 1;
        leftNode.Active = frame == Frame.Tuner;
        helpNode.Active = !hasVideo;
        nextNode.Active = rightNextBtnObj.Active = false;
        tunerVideoDisplayUI.Object.Active = hasVideo;
        rightHelpBtnObj.Active = hasVideo || frame == Frame.Kalimba;
        rightHelpBtnObj.setPositionX(hasVideo ? BesideVideo : BesideKalimba);
        rightNextBtnObj.setPositionX(hasVideo ? BesideVideo : BesideKalimba);
        bool isGuitar = frame == Frame.Tuner && tuning.type == 0;
        passButton.setColor(isGuitar ? guitarPink : Color.white);
        passButton.getChildByName("Text").setColor(isGuitar ? guitarPink : nicknameText.Color);

        // TunerData is a value, so the changed copy has to be put back into the resource. It
        // happens before the practice is opened, which then finds 17 strings and type 2.
        if (frame == Frame.Kalimba) _curBITResource.data = tuning with { tunerInfo = default, stringNum = 17, type = 2 };
        if (frame != Frame.Tuner) return;
        nicknameText.Value = Teacher.nickname ?? "";
        if (!string.IsNullOrEmpty(Teacher.avatar_url)) ImageLoader.Instance.LoadImage(Teacher.avatar_url, avatarImage, false, null, true);
    }

    /// <summary>The way on takes the place of the help.</summary>
    void OfferNext()
    {
        // Read before the help is hidden, or the side would be lost. The next button counts as
        // well, so a second success stays on the right.
        bool isOnRight = rightHelpBtnObj.Active || rightNextBtnObj.Active;
        rightHelpBtnObj.Active = helpNode.Active = false;
        (isOnRight ? rightNextBtnObj : nextNode).Active = true;
        BeginCountdown();
    }

    void BeginCountdown()
    {
        // Stopping the old routine first keeps two countdowns from running side by side and
        // leaving early.
        StopRoutine(nextCountdown);
        nextCountdown = StartRoutine(CountDown());
    }

    IEnumerator CountDown()
    {
        // Shows 5, 4, 3, 2, 1 for a second each and then leaves by itself.
        for (int left = NextSeconds; left > 0; left--)
        {
            nextButtonText.Value = $"({left})";
            rightNextButtonText.Value = $"往下学 ({left})";
            yield return Wait.Seconds(1);
        }
        onPlayNextClick();
    }

    void onHelpButtonClick() => PanelManager.ShowPanel("GetHelpPanel", Transform.Parent, Teacher);
}
