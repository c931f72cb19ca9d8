using CSUtils;
using StageEngine;
using StgUtils;

namespace CSAppScripts;

/// <summary>Plays a sound of the lesson in step with the lesson's clock.</summary>
public sealed class BITAudioPlayer : MediaView
{
    const string tag = "BITAudioPlayer";

    AudioSource _audioSource;
    AudioClip _audioClip;
    /// <summary>Grows with each file, so that a late one is not taken for the wanted one.</summary>
    int loads;

    protected override bool IsFilePlaying => _audioSource.IsPlaying;
    protected override float PartPlayed =>
        _audioClip != null && _audioClip.Length > 0 ? _audioSource.Time / _audioClip.Length : 0;

    public static BITAudioPlayer Create() => Make<BITAudioPlayer>("Prefabs/BITPlayer/BITAudioPlayer");

    protected override void OnCreated() => _audioSource = Object.Add<AudioSource>();

    public override void Show(SceneObject parent, BITResource bitResource, BITShowMode mode)
    {
        bool isSame = _curBITResource != null && bitResource != null && _curBITResource.id == bitResource.id && _audioClip != null;
        base.Show(parent, bitResource, mode);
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

    public override void Play() => SetMediaPlayState(true);
    public override void Pause() => SetMediaPlayState(false);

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
    public void Seek(float time)
    {
        if (IsRunning) StandAt(time);
    }
}
