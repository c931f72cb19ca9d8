using CSUtils;
using StageEngine;
using StgUtils;

namespace CSAppScripts;

/// <summary>Plays a sound of the lesson in step with the lesson's clock.</summary>
public sealed class BITAudioPlayer : ResourceView, IBITResourcePlayObject
{
    const string tag = "BITAudioPlayer";

    AudioSource _audioSource;
    AudioClip _audioClip;
    onPlayCallBack playCallback;
    onPauseCallBack pauseCallback;
    /// <summary>Grows with each file, so that a late one is not taken for the wanted one.</summary>
    int loads;
    int inLiveMode;

    // It plays, so its bar is that of a video.
    protected override ResourceType BarKind => ResourceType.ResourceType_Video;

    public static BITAudioPlayer Create() => Make<BITAudioPlayer>("Prefabs/BITPlayer/BITAudioPlayer");

    protected override void OnCreated() => _audioSource = Object.Add<AudioSource>();

    public void setInLiveMode(int mode) => inLiveMode = mode;

    public override void Show(SceneObject parent, BITResource bitResource, BITShowMode mode)
    {
        bool isSame = _curBITResource != null && bitResource != null && _curBITResource.id == bitResource.id && _audioClip != null;
        base.Show(parent, bitResource, mode);
        if (mode is BITShowMode.BITShowMode_Record or BITShowMode.BITShowMode_Master)
        {
            Object.setPosition(-20, -100);
            Object.setContentSize(500, 400);
        }
        else if (mode == BITShowMode.BITShowMode_Branch)
        {
            Object.setPosition(0, 0);
            Object.setContentSize(parent.getContentRectSize());
        }
        if (isSame)
        {
            _audioSource.Clip = _audioClip;
            StandAt(0);
            return;
        }
        string path = FileOf(UrlOf(bitResource));
        int load = ++loads;
        // The sound before must not stand in for one that is missing or still loading.
        _audioSource.Stop();
        _audioSource.Clip = _audioClip = null;
        if (!File.Exists(path)) return;
        SoundClips.Load(path, (clip, error) =>
        {
            if (this == null || load != loads) return;
            if (clip == null)
            {
                CLog.E(tag, "playLocalAudio________playLocalAudio failed" + error);
                return;
            }
            _audioSource.Clip = _audioClip = clip;
            StandAt(0);
            CLog.i(tag, "playLocalAudio Play");
            onMediaReady?.Invoke(this);
        });
    }

    public override void Hidden()
    {
        Pause();
        base.Hidden();
    }

    public override void BITPause(BITEvent? bitEvent, bool userPaused) => Pause();

    public override void BITPlay(BITEvent bitEvent, int curTime, bool isPlay, float bitSpeed)
    {
        CLog.E(tag, $"BITPlay  curTime={curTime} isPlay={isPlay} inLiveMode={inLiveMode}");
        if (!IsRunning || _audioClip == null || bitEvent.obj is not BITEvent_Play play) return;
        float position = play.x * _audioClip.Length;
        if (inLiveMode < 1) position += (curTime - bitEvent.absoluteTime) / 1000f;
        StandAt(position);
        // A sound that had ended before the lesson was paused does not begin again.
        if (isPlay && position < _audioClip.Length) Play();
    }

    void StandAt(float seconds)
    {
        _audioSource.Stop();
        _audioSource.Time = MathF.Max(0, seconds);
    }

    public void Play() => SetMediaPlayState(true);
    public void Pause() => SetMediaPlayState(false);

    void SetMediaPlayState(bool isPlay)
    {
        if (!IsRunning) return;
        CLog.i(tag, "_____SetMediaPlayState   :" + isPlay);
        if (!isPlay)
        {
            _audioSource.Pause();
            return;
        }
        _audioSource.Resume();
        if (!_audioSource.IsPlaying) _audioSource.Play();
    }

    /// <summary>In seconds, whatever the others count in. The sound stays paused.</summary>
    public void Seek(float time) { if (IsRunning) StandAt(time); }

    protected override void onPlayClick()
    {
        bool plays = !_audioSource.IsPlaying;
        curItemOperate.setPlayStatus(plays ? 1 : 0);
        onPlay(plays);
    }

    public void onPlay(bool isPlay)
    {
        float part = _audioClip != null && _audioClip.Length > 0 ? _audioSource.Time / _audioClip.Length : 0;
        if (isPlay)
        {
            playCallback?.Invoke(this, 1, -1, part, 0);
            Play();
        }
        else
        {
            Pause();
            pauseCallback?.Invoke(this, part);
        }
    }

    public void registerPlayCallback(onPlayCallBack callback) => playCallback = callback;
    public void registerPauseCallback(onPauseCallBack callback) => pauseCallback = callback;
    public void registerScrollCallback(onScrollCallBack callback) { }
    public void registerEndCallback(onEndCallBack callback) { }
}
