using com.quorble.Audio;
using com.quorble.BGT;
using CSAppScripts;
using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;

namespace CSNotation;

/// <summary>A numbered score with its points, countdown and video: in a lesson, as a branch of one, or in a scene of its own.</summary>
public sealed class NumberedScorePractice() : NotationResourceView(ResourceType.ResourceType_NumberedScore)
{
    const string tag = nameof(NumberedScorePractice);
    const float StripHeight = 300;

    public enum NSShowStyle { BranchTimeLine = 0, MasterTimeLine = 1, MusicScore = 2, Editor = 3 }

    public NumberedScoreLayer numberedScoreLayer;
    /// <summary>The result panel only reports.</summary>
    public bool bIsPassPractice;

    public static NumberedScorePractice Create() =>
        Make<NumberedScorePractice>(MainAssetsManager.LittleGame.Load<SceneObject>("GRhythm_ScorePractice/Prefabs/NumberedScorePractice"));

    protected override void OnCreated()
    {
        numberedScoreLayer.onGameScoreChanged.Add(OnGameScoreUpdate);
        numberedScoreLayer.onGameOverEvent.Add(OnGameOverEvent);
        numberedScoreLayer.staveDataCallback = OnStaveDataCallBack;
        numberedScoreLayer.setIndexCallback = OnSetIndexCallback;
        numberedScoreLayer.scrollCallback = OnScrollCallback;
    }

    public void initAudioWarp() => numberedScoreLayer.initAudioWarp();

    /// <summary>A second track is shown below the first, but no drums: they have no notes to sing or play.</summary>
    public void initData(string bgtPath, string backAudioPath, string videoPath)
    {
        Load(bgtPath, backAudioPath);
        initVideo(videoPath);
    }

    void Load(string bgtPath, string backAudioPath)
    {
        numberedScoreLayer.initData(bgtPath, backAudioPath);
        numberedScoreLayer.CombineTrack(numberedScoreLayer.IsPercussion(1) ? -1 : 1);
    }

    public void resetShowStyle(NSShowStyle style)
    {
        bool isPractice = style is NSShowStyle.BranchTimeLine or NSShowStyle.MusicScore;
        bool isShownByTeacher = !isPractice || (style == NSShowStyle.BranchTimeLine && isTeacherPlayMode);
        _videoPlayerNode.Active = style == NSShowStyle.BranchTimeLine && hasVideo;
        scoreNode.Active = isPractice;
        Object.setContentSizeY(isPractice ? ScreenResolution.height : StripHeight);

        numberedScoreLayer.isTeacherPlayMode = isShownByTeacher;
        numberedScoreLayer.setContentHeight(style == NSShowStyle.MusicScore ? ScreenResolution.height : StripHeight);
        numberedScoreLayer.setRecognizeEnable(!isShownByTeacher);
        numberedScoreLayer.SetScrollEnable(style == NSShowStyle.Editor || inLiveMode == 3);
        numberedScoreLayer.enableSelectBeat = style == NSShowStyle.Editor;
    }

    public override void Show(SceneObject parent, BITResource bitResource, BITShowMode mode)
    {
        if (bitResource == null) return;
        Item.isGameOver = false;
        bool wasActive = Object.Active, isSame = _curBITResource?.id == bitResource.id && inLiveMode < 1;
        base.Show(parent, bitResource, mode);
        scoreText.Value = "0";
        if (isSame)
        {
            if (!wasActive)
            {
                Reset();
                // Another view may have put its own recording into the engine since.
                numberedScoreLayer.addAudioTrackName(ScoreMedia.Of(bitResource).Backing);
            }
            if (mode is not (BITShowMode.BITShowMode_Editor or BITShowMode.BITShowMode_Master)) return;
        }
        else
        {
            ScoreMedia media = ScoreMedia.Of(bitResource);
            string file = LessonUtil.findBgtPath(media.Score);
            CLog.i(tag, "BgtFile___________" + file);
            Load(file, media.Backing);
        }
        isTeacherPlayMode = false;
        inBranchTimeline = false;
        resetShowStyle(mode == BITShowMode.BITShowMode_Editor ? NSShowStyle.Editor : NSShowStyle.MasterTimeLine);
        if (!IsLive) return;
        Reset();
        numberedScoreLayer.isTeacherPlayMode = false;
    }

    public void ShowAsBranchTimeline(SceneObject parent, BITResource resource, OnBranchBackCallBack backCallback) =>
        ShowAsBranchTimeline(parent, resource, PlainPractice, backCallback);

    public void ShowAsBranchTimeline(SceneObject parent, BITResource resource, BITEvent bitEvent, OnBranchBackCallBack backCallback)
    {
        if (OpenBranch(parent, resource, bitEvent, backCallback, 0))
        {
            ScoreMedia media = ScoreMedia.Of(resource);
            videoOffsetTime = media.VideoOffset;
            initData(media.Score, media.Backing, media.Video);
            Reset();
        }
        resetShowStyle(NSShowStyle.BranchTimeLine);
    }

    protected override void ShowAsPractice(BranchVisit visit) =>
        ShowAsBranchTimeline(visit.Parent, visit.Resource, visit.Event ?? PlainPractice, visit.Back);

    public void setPassRule(int index, int resId, int[] ruleArr)
    {
        CLog.i(tag, $"ResID_________________{resId} isTeacherPlayMode__________{isTeacherPlayMode}");
        if (isTeacherPlayMode)
        {
            CLog.E(tag, $"isTeacherPlayMode________________________{isTeacherPlayMode}");
            return;
        }
        if (ruleArr is not { Length: > 2 } || resId != _curBITResource?.id) return;
        Held.Take(ruleArr, Held.passedTimes);
    }

    // Playing

    public void Play() => CountdonwStart(COUNTDOWN_TIME);
    public void Pause() => numberedScoreLayer.Pause();

    /// <summary>A second call takes the first one back.</summary>
    public override void CountdonwStart(int countTime)
    {
        if (isCountingDown) CountdownStop();
        else base.CountdonwStart(countTime);
    }

    public override void BranchPlay()
    {
        // From its end a practice would only end again, and count the same result once more.
        if (inBranchTimeline && Item.isGameOver && Progress > NotationItem.Through) Reset();
        if (IsLive) StartWithVideo();
        else if (!IsPlaying) Play();
    }

    public override void BITPlay(BITEvent bitEvent, int curTime, bool isPlay, float bitSpeed)
    {
        // After a pause or a move, too, it stands where the lesson is.
        float played = (curTime < 0 ? 0 : (curTime - bitEvent.absoluteTime) / 1000f) - COUNTDOWN_TIME;
        float from = bitEvent.obj is BITEvent_Play play ? play.x : 0;
        if (!isPlay) setPlayProgress(from + MathF.Max(0, played) / numberedScoreLayer.totalTime);
        else if (IsLive) BranchPlay();
        else if (played < 0) Countdown.Start(-played, StartWithVideo);
        else if (IsRunning && Progress < NotationItem.Through) StartWithVideo();
        Item.onPlayEventCallback?.Invoke(this, bitEvent, curTime, isPlay, bitSpeed);
    }

    public override void BITPause(BITEvent? bitEvent, bool userPaused)
    {
        // After a move to this pause it has not been played up to there.
        if (IsRunning && !IsPlaying && bitEvent?.obj is BITEvent_Pause pause) setPlayProgress(pause.x);
        base.BITPause(bitEvent, userPaused);
    }

    public override void initVideo(string videoUrl)
    {
        base.initVideo(videoUrl);
        if (!hasVideo) return;
        _videoPlayer._mediaPlayer.Events.Remove(OnVideoEvent);
        _videoPlayer._mediaPlayer.Events.Add(OnVideoEvent);
    }

    void OnVideoEvent(MediaPlayer player, MediaPlayerEvent what, ErrorCode error)
    {
        CLog.i(tag, "OnVideoEvent: " + what);
        if (what == MediaPlayerEvent.Started) AudioProcess.resetAudioSession(12);
    }

    public override void PlaybackData(BITEvent bitEvent, int curTime, bool isPlay)
    {
        CLog.E(tag, "PlaybackData");
        base.PlaybackData(bitEvent, curTime, isPlay);
    }

    public override void Reset()
    {
        numberedScoreLayer.Reset();
        scoreText.Value = "0";
        if (hasVideo) _videoPlayer.Seek(videoOffsetTime);
    }

    // The strip

    public override bool IsPlaying => numberedScoreLayer.isRun == 1;
    public override float Progress => numberedScoreLayer.getPlayProgress();
    protected override Slider ScrollSlider => numberedScoreLayer.scrollSlider;

    public override void StartRun() => numberedScoreLayer.Play();
    public override void StopRun() => Pause();
    public override void setPlayProgress(float value) => numberedScoreLayer.SetProgress(value);

    public override void setRecognizeEnable(bool enable)
    {
        Log($"setRecognizeEnable____________________{enable}");
        numberedScoreLayer.setRecognizeEnable(enable);
    }

    public override void addStaveData(int beatIndex, int status, int trackIndex) =>
        numberedScoreLayer.addStaveData(beatIndex, status, trackIndex);
    public override void clearStaveData(bool isClearStave) => numberedScoreLayer.clearStaveData(isClearStave);
    public override void showBeatNodeStatus() => numberedScoreLayer.showBeatNodeStatus();
    public void setBackgroundAlpha(float alpha) => numberedScoreLayer.backgroundNode.setAlpha(alpha);
    protected override void AllowScroll(bool allowed) => numberedScoreLayer.SetScrollEnable(allowed);
    protected override void Paint(int status, int beatIndex, int trackIndex) =>
        numberedScoreLayer.changeBeatNodeColor(status, beatIndex, trackIndex);
    protected override void Select(int trackIndex, int beatIndex) => numberedScoreLayer.setSelectedBeatIndex(0, beatIndex);

    // The end

    [NotCopied] PracticeEnding ending;

    public void OnGameOverEvent(GameScore gameScore)
    {
        // On the lesson's own timeline nobody has played, so there is nothing to grade.
        if (!EndRun() || numberedScoreLayer.isTeacherPlayMode) return;

        bool MayGoOn() => bIsPassPractice || Held.MayGoOn;
        ending = new PracticeEnding(this, gameScore, OnGameResultPlayAgainClick,
            inBranchTimeline ? OnGameResultPlayNextClick : null, MayGoOn);
        ResultData.Instance.inLiveMode = inLiveMode;
        Held.Count(ending.Grade);
        if (!Held.HasRule && bIsPassPractice) ResultData.Instance.resultTypeInt = 3;

        if (!string.IsNullOrEmpty(lessonId) && resourceId != -1)
        {
            ending.PostToLesson(PracticeEnding.LessonPath(PracticeResults.Text(resourceId)), ending.LessonFields(lessonId, null));
            return;
        }
        if (PracticeEnding.IsScorePractice) ending.PostScore(ending.ScoreFields(numberedScoreLayer.totalTime, withInstrument: false));
        else ending.ShowPanelLater();
        collectPlayData();
    }

    /// <summary>Of the run that ended last.</summary>
    public void showResultPanle() => ending?.ShowPanel();

    public void collectPlayData()
    {
        if (ending == null || !UserHelper.Instance.isLogin) return;
        PlayData record = ending.FillPlayData();
        (record.game_music_on, record.game_speed, record.game_repeat_on, record.game_mode) =
            (numberedScoreLayer.enableBackAudioPlay, 1, false, 2);
    }

    public void OnGameResultPlayAgainClick()
    {
        if (bIsPassPractice) return;
        Reset();
        Play();
    }

    public void OnGameResultPlayNextClick()
    {
        if (!bIsPassPractice) Back();
    }
}
