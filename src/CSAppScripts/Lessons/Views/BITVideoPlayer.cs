using System.Collections;
using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;

namespace CSAppScripts;

/// <summary>
/// A film beside the lesson's own, and the video of many practices. What is asked before the film is ready (start, play, speed, mute) is
/// kept and applied when it is.
/// </summary>
public sealed class BITVideoPlayer : MediaView
{
    const string _tag = "BITVideoPlayer";
    const int MostSeekFrames = 20;

    public MediaPlayer _mediaPlayer;
    public VideoDisplay _displayStgUI;

    Routine onSeekOverCorou;
    /// <summary>What was asked for last, not what the player does.</summary>
    bool isPlaying;
    bool isLoadEnd, isMuteAudio, isBound;
    float currSeekMS, playSpeed = 1;

    protected override bool IsFilePlaying => _mediaPlayer.IsPlaying;
    protected override float PartPlayed => _mediaPlayer.DurationMs > 0 ? _mediaPlayer.CurrentTimeMs / _mediaPlayer.DurationMs : 0;

    public static BITVideoPlayer Create() =>
        Make<BITVideoPlayer>(MainAssetsManager.LittleGame.Load<SceneObject>("Common/BITPlayer/BITVideoPlayer"));

    protected override void OnCreated()
    {
        MVideoPlayer.GetObj(ref _mediaPlayer, ref _displayStgUI, true);
        _mediaPlayer.Events.Add(OnVideoEvent);
        isBound = true;
    }

    protected override void OnDestroyed()
    {
        if (isBound) _mediaPlayer.Events.Remove(OnVideoEvent);
    }

    // In a lesson

    public override void Show(SceneObject parent, BITResource bitResource, BITShowMode mode)
    {
        bool isSame = _curBITResource != null && _curBITResource.id == bitResource.id;
        string path = LessonUtil.URLtoLessonPath(UrlOf(bitResource), LessonData.Instance.getCurrentLessonId(), true);
        base.Show(parent, bitResource, mode);
        if (isSame)
        {
            _mediaPlayer.SeekMs(0);
            Request(false);
            CLog.E(_tag, "BITVideoPlayer Show Seek 0 return");
        }
        else if (File.Exists(path)) Load(path);
        else
        {
            // The film before must not stand in for a missing one.
            isLoadEnd = false;
            _mediaPlayer.CloseMedia();
        }
    }

    public override void BITPlay(BITEvent bitEvent, int curTime, bool isPlay, float bitSpeed)
    {
        CLog.E(_tag, $"BITPlay  curTime={curTime} isPlay={isPlay} inLiveMode={inLiveMode}");
        if (!IsRunning || !isLoadEnd || bitEvent.obj is not BITEvent_Play play) return;
        _mediaPlayer.SeekMs(play.x * _mediaPlayer.DurationMs + (inLiveMode < 1 ? curTime - bitEvent.absoluteTime : 0));
        if (isPlay) Play();
    }

    // The film

    public void Load(string url)
    {
        isLoadEnd = false;
        _mediaPlayer.CloseMedia();
        _mediaPlayer.OpenMedia(url, false);
    }

    /// <summary>Opens the film that runs along with a practice. Without a file there is none, and the player hides.</summary>
    public bool LoadPracticeFilm(string path, float startMs, bool mute)
    {
        bool isThere = File.Exists(path);
        Enabled = Object.Active = isThere;
        if (!isThere) return false;
        Load(path);
        // Both are kept until the film is ready.
        Seek(startMs);
        setMuteAudio(mute);
        return true;
    }

    public void OnVideoEvent(MediaPlayer mp, MediaPlayerEvent type, ErrorCode errorCode)
    {
        CLog.i(_tag, $"{(int)type}.{type} {errorCode}");
        if (type == MediaPlayerEvent.FirstFrameReady) _mediaPlayer.SeekMs(currSeekMS);
        if (type != MediaPlayerEvent.FinishedSeeking) return;
        bool isFirst = !isLoadEnd;
        isLoadEnd = true;
        setMuteAudio(isMuteAudio);
        setSpeed(playSpeed);
        Request(isPlaying);
        if (isFirst) onMediaReady?.Invoke(this);
    }

    public override void Play()
    {
        if (IsRunning) Request(true);
    }

    public override void Pause()
    {
        if (IsRunning) Request(false);
    }

    /// <summary>A film that is ready stands afterwards.</summary>
    public void Seek(float timeMs)
    {
        if (!isLoadEnd) currSeekMS = timeMs;
        if (!isLoadEnd || !IsRunning) return;
        Pause();
        _mediaPlayer.SeekMs(timeMs);
        Request(isPlaying);
    }

    void Request(bool isPlay)
    {
        isPlaying = isPlay;
        if (!isLoadEnd) return;
        if (onSeekOverCorou != null) StopRoutine(onSeekOverCorou);
        onSeekOverCorou = null;
        if (_mediaPlayer.IsSeeking && IsRunning) onSeekOverCorou = StartRoutine(ApplyAfterSeek());
        else Apply();
    }

    IEnumerator ApplyAfterSeek()
    {
        for (int frame = 0; frame < MostSeekFrames && _mediaPlayer.IsSeeking; frame++) yield return Wait.EndOfFrame;
        onSeekOverCorou = null;
        Apply();
    }

    void Apply()
    {
        if (isPlaying) _mediaPlayer.Play();
        else _mediaPlayer.Pause();
    }

    public void setSpeed(float value)
    {
        playSpeed = value;
        if (!isLoadEnd) return;
        if (_mediaPlayer is MVideoPlayer own) own.setSpeed(value);
        else _mediaPlayer.PlaybackRate = value;
    }

    public void setMuteAudio(bool mute)
    {
        isMuteAudio = mute;
        if (isLoadEnd) _mediaPlayer.MuteAudio(mute);
    }

    /// <summary>Without effect before the film is ready.</summary>
    public void setVolume(float value)
    {
        if (isLoadEnd) _mediaPlayer.AudioVolume = value;
    }

    public void setUVRect(Rect rect) => _displayStgUI.Region = rect;
    public void setScaleMode(VideoScale mode) => _displayStgUI.ScaleMode = mode;
}
