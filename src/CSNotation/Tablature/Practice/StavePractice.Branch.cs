/*
 * Lets a lesson borrow the practice screen and drive it. The lesson shows it with
 * ShowAsBranchTimeline, which takes over the lesson's layer, applies the rule and prepares video
 * and backing; BranchPlay and BranchPause then run it. LeaveBranch, Hidden and close all take it
 * down through HideWithLayer, which also removes the screen's callbacks from the layer. Held keeps
 * the rule and whether it has been met, and LeaveBranch reports that to the lesson.
 */
using System.Text.Json.Nodes;
using CSAppScripts;
using StageEngine;
using StgComm;
using static CSAppScripts.BITEventType;
using static CSNotation.GameMode;

namespace CSNotation;

// The screen as a practice that holds a lesson. The lesson lends it the layer, and its own buttons drive it.
public sealed partial class StavePractice
{
    public delegate void OnBranchBackCallBackFlag(bool flag);
    /// <summary>Answers with the fields of a pass practice's post.</summary>
    public delegate Dictionary<string, string> StavePracticeResultCallback(string score, string level, string lessonId, string resId);
    public delegate void StavePracticeApiCallback(JsonNode reply, bool isSuccess, string replyText);

    /// <summary>Tells the lesson whether the practice goes on playing.</summary>
    [NotCopied] public OnBranchBackCallBackFlag onBranchPlayStatesChange;
    /// <summary>
    /// isBranchPlaying follows the lesson's own calls to play and pause, and hiding clears it
    /// together with isPlaying.
    /// </summary>
    [NotCopied] public bool isBranchPlaying, bIsPassPractice;
    [NotCopied] public int inLiveMode;

    BITResource _curBITResource;
    int resourceId;
    OnBranchBackCallBack onBranchBackCallBack;
    StavePracticeResultCallback resultCallback;
    StavePracticeApiCallback apiDataCallback;
    StaveResultDataCallback resultDataCallback;
    Action retryPractice, goNextPractice, onResultPanelShow;

    public HeldPractice Held { get; } = new();

    /// <summary>Hidden, for a lesson.</summary>
    public static StavePractice Create()
    {
        SceneObject copy = Copy(MainAssetsManager.Load<SceneObject>("Prefabs/StavePracticeLayer"));
        copy.Name = "StavePracticeLayer";
        return copy.Get<StavePractice>();
    }

    public BITResource GetBITResource() => _curBITResource;
    public void setInLiveMode(int mode) => inLiveMode = mode;

    /// <summary>
    /// Replaces all three at once, so a null passed here removes the earlier callback.
    /// </summary>
    public void registerActionCallback(Action retry, Action goNext, Action onResultPanle) =>
        (retryPractice, goNextPractice, onResultPanelShow) = (retry, goNext, onResultPanle);

    public void registerResultCallback(StavePracticeResultCallback cak, StavePracticeApiCallback cak1, StaveResultDataCallback dataCbk) =>
        (resultCallback, apiDataCallback, resultDataCallback) = (cak, cak1, dataCbk);

    public void setPassRule(int index, int resId, int[] ruleArr)
    {
        // Takes a rule of at least three numbers, and just for the resource now shown; with no
        // resource the comparison is false. The passes counted so far are kept, so a new rule does
        // not start the child from zero.
        if (ruleArr is { Length: > 2 } && resId == _curBITResource?.id) Held.Take(ruleArr, Held.passedTimes);
    }

    /// <summary>As a pass practice without a rule.</summary>
    public void ShowAsBranchTimeline(
        SceneObject parent, CCStaveLayer staveLayer, BITResource staveResource, OnBranchBackCallBack backCallback, string curLessonId) =>
        ShowAsBranchTimeline(parent, staveLayer, staveResource, NotationResourceView.PlainPractice, backCallback, curLessonId, true);

    public void ShowAsBranchTimeline(
        SceneObject parent, CCStaveLayer staveLayer, BITResource staveResource, BITEvent bitEvent,
        OnBranchBackCallBack backCallback, string curLessonId, bool isPassPractice)
    {
        // Must be worked out before resourceId is overwritten below, or each resource would seem
        // to be shown already. An id of 0 does not count as shown.
        bool isShown = Object.Active && resourceId != 0 && resourceId == staveResource.id;
        (lessonId, _curBITResource, inBranchTimeline, bIsPassPractice) = (curLessonId, staveResource, true, isPassPractice);
        (_staveLayer, onBranchBackCallBack, resourceId) = (staveLayer, backCallback, staveResource.id);
        ScoreMedia media = ScoreMedia.Of(staveResource);
        PlayData.Instance.id = ResultData.Instance.scoreId = PracticeResults.Text(resourceId);
        PlayData.Instance.title = ResultData.Instance.staveName = _titleText.Value = _titleStr = staveResource.name;
        PlayData.Instance.bgt_src = media.BgtName;

        // Works on the layer taken over just above, so _staveLayer must be set first.
        initStaveCallback();
        Object.setParent(parent);
        Object.Active = true;
        staveLayer.Show(_staveContentNode, staveResource, BITShowMode.BITShowMode_Branch);
        staveLayer.setBackAudioEnable(true);
        PanelManager.PopPanel(RankPanel);
        bool isPractice = TakeRule(bitEvent.Branch);
        // When the same resource is shown again, the layer and the rule are renewed, but the
        // video, the game mode and the playing state stay as they were.
        if (isShown) return;

        (videoOffsetTime, isPlaying, isGameOver) = (media.VideoOffset, false, false);
        initVideo(media.Video);
        // The film goes at its own speed, whatever that of the lesson is.
        if (hasVideo) staveLayer.setSpeed(1);
        // The backing is offered if its file is on the disk.
        ShowBacking(File.Exists(media.Backing));
        changeGameMode(isPractice ? GameMode_Score : GameMode_TeacherPlay);
        resetStaveAndVideoUI();
        // The lesson has its own buttons, so those of the screen are put away.
        _playButtonNode.Object.Active = _topContentNode.Active = _verticalModeButton.Active = false;
    }

    /// <summary>False for a demonstration.</summary>
    bool TakeRule(BITEvent_BranchTimeline branch)
    {
        bool isPractice = branch.subType == BITEventType_Play;
        // A demonstration takes null in place of a rule, which also replaces the rule of an
        // earlier practice. MayGoOn is read after this, so that it answers for the new state.
        Held.Take(isPractice ? branch.ruleArr : null);
        Held.practicePassed = Held.MayGoOn;
        if (isPractice) MarkMode(_modeScoreButton);
        else _modeChangeButton.setDisable(true);
        _staveLayer.setRecognizeEnable(isPractice);
        return isPractice;
    }

    public void BranchPlay()
    {
        // Calling it twice does not start the score twice, though the tip is shown again. A
        // teacher's demonstration gets no tip, since the child has nothing to play.
        if (!isPlaying) Play();
        if (_curGameMode != GameMode_TeacherPlay) Tip("现在你开始吧");
        isBranchPlaying = true;
    }

    public void BranchPause()
    {
        Pause(false);
        isBranchPlaying = false;
    }

    public void Hidden()
    {
        BLEHelper.instance.TurnAllLight(false);
        // Outside a lesson just the lights are switched; the layer and the panels are left alone.
        if (!inBranchTimeline) return;
        HideWithLayer();
        PanelManager.PopPanel(RankPanel);
        PanelManager.PopPanel("BluePanel");
    }

    /// <summary>
    /// Stops the video and the score first, then takes the callbacks off the layer, and hides it
    /// last. A callback left behind would call this hidden screen while the lesson uses the layer.
    /// </summary>
    void HideWithLayer()
    {
        ForgetClosing();
        PauseVideo();
        _staveLayer.BITPause(null, true);
        // The lesson may go on to show the same layer by itself.
        _staveLayer.onStaveGameOverEvent.RemoveAll();
        _staveLayer.registerPlayAfterCountdownCallback(null);
        _staveLayer.registerEndCallback(null);
        _staveLayer.Item.scrollCallback -= onStaveScrollCallback;
        _staveLayer.Hidden();
        isPlaying = isBranchPlaying = Object.Active = false;
    }

    void LeaveBranch(bool timelineClick)
    {
        // Done before the lesson is told, so that the layer is free when the callback wants to
        // show it again.
        HideWithLayer();
        // In live mode the lesson hears neither a lock nor a pass, whatever Held says. Otherwise a
        // lockMode above 0 is reported as locked, along with whether the practice was passed.
        if (inLiveMode == 1) onBranchBackCallBack?.Invoke(false, false, false, 0);
        else onBranchBackCallBack?.Invoke(Held.lockMode > 0, Held.practicePassed, timelineClick, 0);
    }

    public void close()
    {
        BLEHelper.instance.TurnOffAllLight();
        CloseCamera();
        // The lights and the camera are shut down in either case, but the layer is hidden here
        // just when a lesson has lent it.
        if (inBranchTimeline) HideWithLayer();
    }
}
