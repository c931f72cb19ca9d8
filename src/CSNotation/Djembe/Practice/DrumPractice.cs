using System.Globalization;
using com.quorble.BGT;
using CSAppScripts;
using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;

namespace CSNotation;

/// <summary>
/// What lies around a run on the djembe strip or the drum lane, in a lesson or in a scene of its own: the teaching video,
/// the lesson's rule, the result and the recording.
/// </summary>
public abstract partial class DrumPractice : ResourceView, IRestartablePractice
{
    /// <summary>Of the panels that the view opens.</summary>
    public float objScaleFloat = 1;

    [NotCopied] public bool inBranchTimeline;
    /// <summary>A demonstration: the video sounds, nothing is heard or submitted.</summary>
    [NotCopied] public bool isTeacherPlayMode;
    /// <summary>-1 submits nothing.</summary>
    [NotCopied] public int resourceId;

    [TemplateField] protected BITVideoPlayer _videoPlayer;
    [TemplateField] protected SceneObject _videoPlayerNode;

    /// <summary>Milliseconds of the video at which the score begins.</summary>
    protected float videoOffsetTime;
    protected bool hasVideo;
    protected string lessonId, score_id;
    /// <summary>0 for a lesson's event; 1 and 2 are steps of a sequence, whose host may build the fields.</summary>
    protected int practiceMode;

    /// <summary>A run was asked for and not paused.</summary>
    [NotCopied] public bool IsBranchPlaying { get; set; }

    protected abstract string _tag { get; }
    protected abstract Text ScoreLabel { get; }
    protected bool bInTransfer => practiceMode != 0;
    public HeldPractice Held { get; } = new();

    public abstract void OpenBranch(BranchVisit visit);
    public abstract void BranchPlay();
    public abstract void BranchPause();
    public abstract void Play();
    public abstract void Reset();

    public override void BITPause(BITEvent? bitEvent, bool userPaused) => BranchPause();

    public override void BITPlay(BITEvent bitEvent, int curTime, bool isPlay, float bitSpeed)
    {
        // A lesson that is only sought through must stay silent.
        if (isPlay) BranchPlay();
    }

    protected override void OnFirstFrame()
    {
        ScoreLabel.Value = "0";
        if (inBranchTimeline) return;
        score_id = CSceneManager.GetStrParams("practiceId");
        if (isCanRecord) OfferRecording();
        AskForCoins();
    }

    /// <summary>The result panel of the lesson's next practice is not this one's to close.</summary>
    protected override void OnLeft() => ResultData.Instance.onClosePanelCallback -= OnGameResultCloseClick;

    protected override void OnDestroyed()
    {
        ResultData.Instance.onClosePanelCallback = null;
        ReleaseRecorders();
    }

    public void OnGameScoreChanged(GameScore gameScore) =>
        ScoreLabel.Value = gameScore.curTotalScore.ToString(CultureInfo.InvariantCulture);

    /// <summary>Takes a lesson's resource and its rule; nothing is left of the practice before.</summary>
    protected void BeginBranch(BITResource resource, BITEvent bitEvent, int historyPassedTime)
    {
        (lessonId, resourceId) = (LessonData.Instance.getCurrentLessonId(), resource.id);
        isTeacherPlayMode = bitEvent.Branch.subType != BITEventType.BITEventType_Play;
        Held.Take(isTeacherPlayMode ? null : bitEvent.Branch.ruleArr, historyPassedTime);
        PlayData.Instance.play_beats_status_arr.Clear();
        PlayData.Instance.id = score_id = PracticeResults.Text(resource.id);
        AskForCoins();
    }

    /// <summary>The accompaniment of the score that a scene was opened with.</summary>
    public static string BackingOf(StavePracticeData data) => string.IsNullOrEmpty(data.mp3_url1) ? data.mp3_url2 : data.mp3_url1;

    public virtual void initVideo(string videoUrl)
    {
        hasVideo = _videoPlayer.LoadPracticeFilm(videoUrl, videoOffsetTime, mute: !isTeacherPlayMode);
        if (!hasVideo) return;
        _videoPlayer._mediaPlayer.Events.Remove(OnVideoEvent);
        _videoPlayer._mediaPlayer.Events.Add(OnVideoEvent);
        _videoPlayer.setScaleMode(VideoScale.Crop);
        _videoPlayerNode.Transform.SiblingIndex = 0;
    }

    protected virtual void OnVideoEvent(MediaPlayer player, MediaPlayerEvent what, ErrorCode error) =>
        CLog.i(_tag, "OnVideoEvent: " + what);
}
