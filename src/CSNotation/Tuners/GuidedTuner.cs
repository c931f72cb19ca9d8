using System.Collections;
using com.quorble.Audio;
using CSAppScripts;
using CSUtils;
using StageEngine;
using StgUtils;

namespace com.quorble.Tuner;

/// <summary>
/// A tuner for which a lesson stops. It may be led by a video, of which it plays a segment for each thing that there is to say.
/// </summary>
public abstract class GuidedTuner(ToneWindow window, Vector2 way, float longestWay) : TunerView(window, way, longestWay), IBranchPractice
{
    public const int GUIDE_DEFLAUT = 0, GUIDE_VEDIO = 1;
    /// <summary>Seconds from a reading to its segment.</summary>
    protected const float SegmentDelay = 0.6f;

    protected int guideMode, currentGuideIndex;
    protected bool isVideoGuiding;
    /// <summary>A segment of the video plays, or waits for the end of a pause.</summary>
    bool isInSegment;
    /// <summary>Success is told once for each showing.</summary>
    protected bool hasSucceeded;
    Routine guide;
    MediaPlayer mediaPlayer;
    Action readyToPlay;

    public int getGuideType() => guideMode;
    protected bool IsLedByVideo => tunerData.guideType == 1 && mediaPlayer != null;
    /// <summary>Seconds by which a segment runs longer than the lesson says.</summary>
    protected abstract float SegmentTail { get; }

    public abstract void OpenBranch(BranchVisit visit);

    public void BranchPlay()
    {
        IsResting = false;
        if (isInSegment) mediaPlayer.Play();
        else if (!hasSucceeded) setRecognizeEnable(true);
    }

    /// <summary>The guide waits too, and goes on where it stood.</summary>
    public void BranchPause()
    {
        IsResting = true;
        setRecognizeEnable(false);
        if (isInSegment) mediaPlayer.Pause();
    }

    public override void Show(SceneObject parent, BITResource bitResource, BITShowMode mode)
    {
        IsResting = isInSegment = false;
        AudioProcess.ask();
        base.Show(parent, bitResource, mode);
        VoiceMeter.Watch(this, () => isListening);
        hasSucceeded = false;
        guideMode = IsLedByVideo ? GUIDE_VEDIO : GUIDE_DEFLAUT;
    }

    public override void Hidden()
    {
        pauseVideo();
        (guideMode, readyToPlay) = (GUIDE_DEFLAUT, null);
        base.Hidden();
    }

    public override void BITPause(BITEvent? bitEvent, bool userPaused)
    {
        base.BITPause(bitEvent, userPaused);
        stopTune();
    }

    public override void setRecognizeEnable(bool enable)
    {
        holdUpClick(!enable);
        base.setRecognizeEnable(enable);
    }

    public override void setAutoMode(bool bAuto, int index)
    {
        StopRoutine(guide);
        guideMode = GUIDE_DEFLAUT;
        base.setAutoMode(bAuto, index);
    }

    protected void Succeed()
    {
        if (hasSucceeded) return;
        hasSucceeded = true;
        if (!isInTunerScene) isListening = false;
        successCallback?.Invoke();
    }

    /// <summary>The guide chooses the strings from now on.</summary>
    protected void BeginGuide(int mode)
    {
        setAutoMode(false, currentGuideIndex = getMaxStringIndex());
        guideMode = mode;
        autoSwitch.Object.Active = false;
    }

    /// <summary>The praise for a string and the way to the next, or what is said there.</summary>
    protected bool IsLeading => guide is { IsDone: false };

    /// <summary>One way at a time: this one ends the one before.</summary>
    protected void Lead(IEnumerator steps)
    {
        StopRoutine(guide);
        guide = StartRoutine(steps);
    }

    protected void GoToGuideString() => checkString(currentIndex = currentGuideIndex, true);

    // The video

    public void setMediaPlayer(MediaPlayer mp)
    {
        if (mediaPlayer != null) mediaPlayer.Events.Remove(OnVideoEvent);
        mediaPlayer = mp;
        mp.Events.Add(OnVideoEvent);
    }

    void OnVideoEvent(MediaPlayer player, MediaPlayerEvent what, ErrorCode error)
    {
        CLog.i(GetType().Name, "OnVideoEvent: " + what);
        // A video that cannot be opened must not keep the tuner deaf.
        if (what is not (MediaPlayerEvent.ReadyToPlay or MediaPlayerEvent.FirstFrameReady or MediaPlayerEvent.Error)) return;
        Action ready = readyToPlay;
        readyToPlay = null;
        ready?.Invoke();
    }

    public void playVideoGuide()
    {
        if (!IsLedByVideo) return;
        BeginGuide(GUIDE_VEDIO);
        (int off, int dur) = SegmentOf(currentGuideIndex, TuneTipsState.BeginTune);
        if (getVideoPath(currentGuideIndex) == "") StartRoutine(playVideo(0, 0));
        else playStringTipVideoWithSwitchVideo(currentGuideIndex, off, dur);
    }

    public void playStringTipVideoWithSwitchVideo(int index, int off, int dur)
    {
        string path = getVideoPath(index);
        if (path == "" || mediaPlayer == null) return;
        if (path == mediaPlayer.Path)
        {
            StartRoutine(playVideo(off, dur));
            return;
        }
        readyToPlay = () => StartRoutine(playVideo(off, dur));
        mediaPlayer.OpenMedia(path, false);
    }

    public void pauseVideo()
    {
        isVideoGuiding = false;
        Rewind();
    }

    void Rewind()
    {
        if (mediaPlayer == null || mediaPlayer.Path == "") return;
        mediaPlayer.Pause();
        mediaPlayer.SeekMs(0);
    }

    /// <summary>A video that did not come with the lesson plays from its address.</summary>
    string getVideoPath(int index) => LessonUtil.SourceOf(tunerData.videoArr?.ElementAtOrDefault(index) ?? "", true);

    /// <summary>Milliseconds; 0 for what the lesson does not name.</summary>
    protected (int Off, int Dur) SegmentOf(int index, TuneTipsState tip)
    {
        int Entry(int[][] table) => table?.ElementAtOrDefault(index)?.ElementAtOrDefault((int)tip) ?? 0;
        return (Entry(tunerData.offArr), Entry(tunerData.durArr));
    }

    /// <summary>Returns the segment's seconds.</summary>
    protected float PlayTip(int index, TuneTipsState tip)
    {
        (int off, int dur) = SegmentOf(index, tip);
        isVideoGuiding = true;
        StartRoutine(playVideo(off, dur));
        return dur / 1000f;
    }

    /// <summary>The tuner does not listen meanwhile.</summary>
    protected IEnumerator playVideo(int off, int dur)
    {
        yield return Wait.Seconds(SegmentDelay);
        setRecognizeEnable(false);
        window.Clear();
        CLog.E(LogName, $"playVideo____{currentGuideIndex}_______off {off}________dur {dur}", false);
        if (dur > 0 && mediaPlayer.Path != "")
        {
            mediaPlayer.SeekMs(off);
            mediaPlayer.Play();
            isInSegment = true;
            yield return Wait.Seconds(MathF.Max(0, dur / 1000f + SegmentTail));
            isInSegment = false;
        }
        Rewind();
        isVideoGuiding = false;
        CLog.i(LogName, $"_____playVideo_____{currentGuideIndex}____________end{TuneTipsState.None}", false);
        if (!hasSucceeded) setRecognizeEnable(true);
    }

    /// <summary>Praises a tuned string, then goes on to the next one that is asked for, or ends the practice.</summary>
    /// <param name="switchAfter">Seconds from the length of the praise to the next string.</param>
    protected IEnumerator updateVideoGuide(int index, float switchAfter, Action introduceNext)
    {
        isListening = false;
        currentGuideIndex = LastOutOfTune;
        float seconds = PlayTip(index, TuneTipsState.Correct);
        yield return Wait.Seconds(MathF.Max(0, seconds + (currentGuideIndex < 0 ? -0.1f : switchAfter)));
        if (currentGuideIndex >= 0)
        {
            GoToGuideString();
            introduceNext();
        }
        else if (checkTunerSuccess())
        {
            stopTune();
            Succeed();
        }
    }
}
