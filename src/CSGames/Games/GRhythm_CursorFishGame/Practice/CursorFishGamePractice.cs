using com.quorble.BGT;
using CSNotation;

namespace CSGames;

/// <summary>The child plays guitar or ukulele along the tab strip, is graded, and may be recorded.</summary>
public sealed partial class CursorFishGamePractice : FishPractice
{
    public CourseFishGameLayer courseFishGameLayer;

    /// <summary>It stands in <see cref="CursorFishGameScene"/>, which evaluates the run itself.</summary>
    [NotCopied] public bool isGameScene;
    [NotCopied] public string lessonName = "";
    /// <summary>The material's plays and grade. It never locks the way on.</summary>
    [NotCopied] int[] ruleArr = new int[3];
    MusicalBasisGameResultCallback branchResultCallback;

    public override FishStrip Strip => courseFishGameLayer;

    protected override void OnCreated()
    {
        base.OnCreated();
        courseFishGameLayer.SetPlayOrPauseState = isPlaying =>
        {
            Choose(isPlaying);
            OnClassBtnPlayOrPause?.Invoke(isPlaying);
        };
        courseFishGameLayer.playWhole = AskToRecordAndPlay;
        courseFishGameLayer.playAfterCountdownCallback = onStavePlayAfterCountdownCallBack;
        PrepareRecorder();
    }

    protected override void _initData(GameMaterial material)
    {
        JsonNode game = material.Content.At("game_data").At(0);
        initVideo(LocalVideo(material.Entry.Text("video")));
        lessonName = isHomeWork ? material.Settings.Text("name") : LessonData.Instance.lessonName;
        ruleArr = [0, game.Int("clear_times"), game.Int("clear_level")];
        courseFishGameLayer.bgMusicPath = "";
        courseFishGameLayer.setData(jsonData);
        ending = null;
        ResetRecorder();
    }

    /// <summary>Files in place of a material.</summary>
    public void SetData(string bgtPath, string musicPath, string videoPath)
    {
        initVideo(LocalVideo(videoPath));
        courseFishGameLayer.SetData(bgtPath, musicPath);
        resetShowStyle(hasVideo ? NSShowStyle.MusicScoreVideo : NSShowStyle.MusicScore);
    }

    public override void setCallbackDone()
    {
        OfferRecordButton();
        registerGameResultCallback(_onResultCallback);
        InitCallBack();
        ShowAsPassPractice(curBitResource, _onResultCallback, 1);
        coins.Ask(CoinClaim.InPractice(MaterialId, lessonId));
    }

    public void registerGameResultCallback(MusicalBasisGameResultCallback callback) => courseFishGameLayer.gameResultCallback = callback;
    public void initAudioWarp() => courseFishGameLayer.initAudioWarp();

    public void InitCallBack()
    {
        InitGameScoreChangedCallBack();
        InitStaveGameOverEventCallBack();
    }

    public void InitGameScoreChangedCallBack()
    {
        courseFishGameLayer.onGameScoreChanged.RemoveAll();
        courseFishGameLayer.onGameScoreChanged.Add(OnGameScoreChanged);
        scoreText.Value = UploadChain.Text(courseFishGameLayer.totalScore);
    }

    public void InitStaveGameOverEventCallBack()
    {
        courseFishGameLayer.onStaveGameOverEvent.RemoveAll();
        courseFishGameLayer.onStaveGameOverEvent.Add(OnGameOverEvent);
    }

    void OnGameScoreChanged(GameScore score)
    {
        scoreText.Value = UploadChain.Text((int)score.curTotalScore);
        if (score.involveCount > 0) courseFishGameLayer.ShowFish(score.curStatus > 0 ? 1 : 0);
    }

    public void ShowAsPassPractice(BITResource resource, MusicalBasisGameResultCallback callback, int mode) =>
        ShowAsBranchTimeline(resource, NotationResourceView.PlainPractice, callback, mode, 0);

    /// <summary>The rule is the material's, whatever the event says. The host places and shows the view.</summary>
    public void ShowAsBranchTimeline(BITResource resource, BITEvent bitEvent,
        MusicalBasisGameResultCallback callback, int mode, int historyPassedTime)
    {
        (practiceMode, branchResultCallback) = (mode, callback);
        inBranchTimeline = courseFishGameLayer.isBranchTimeLine = true;
        OpenBranch(resource, bitEvent, ruleArr, historyPassedTime);
    }

    protected override void _BranchPlay()
    {
        // The result is on its way, or the child decides about the recording.
        if (ending != null) return;
        RestartIfOver();
        AskToRecordAndPlay();
    }

    protected override void _BranchPause()
    {
        base._BranchPause();
        camera.Pause();
        StopDot();
    }

    public override void Reset()
    {
        base.Reset();
        BLEHelper.instance.TurnOffAllLight();
        DropCapture();
    }

    protected override void OnGameOverEvent()
    {
        base.OnGameOverEvent();
        courseFishGameLayer.isRecording = false;
        camera.End();
        StopDot();
    }

    /// <summary>The child is through; the host goes on.</summary>
    public void Back()
    {
        Pause();
        if (IsEnterStageShow() && startCaptureCallBack != null)
        {
            // The stage keeps its film only for a result record; after the ten values it would ask whether to give up.
            GameResultInfo result = ResultOf(0, null);
            (result.mode, result.isPostToServer) = (ResultMode.Leave, false);
            (result.score, result.getStar, result.integral) = (courseFishGameLayer.totalScore, getStarNum, 0);
            GameEnd(result);
            return;
        }
        // Hidden, the practice forgets it.
        PracticeGrade grade = ending?.Grade ?? default;
        Object.Active = false;
        branchResultCallback?.Invoke(0, grade.Score, grade.Index, 0, 0, ResultMode.Leave, "", "", -1, 0);
    }

    public void close()
    {
        OnLeft();
        if (inBranchTimeline) Object.Active = false;
    }

    protected override void OnLeft()
    {
        BLEHelper.instance.TurnOffAllLight();
        stopVideoProcess();
        DropWaits();
        if (ending != null) Tipsmanager.HideTips();
        ending = null;
    }
}
