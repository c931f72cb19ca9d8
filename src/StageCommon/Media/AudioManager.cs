using CSUtils;
using StageEngine;
using StgUtils;

namespace StgComm;

public enum SoundEffect { Open, Close, Right, Wrong }

/// <param name="totalTime">Seconds.</param>
public delegate void OnMp3PlayLoaded(float totalTime);

/// <summary>
/// The one sound player of screens and games: one current sound, a few effects beside it. A sound that is stopped or replaced
/// reports its end exactly as one that was heard out; one that was still loading does too, and is never heard. So does one that can't
/// be had: whoever waits for it goes on.
/// </summary>
public sealed class AudioManager : StgSingleton<AudioManager>
{
    const string tag = "AudioManager";

    /// <summary>What the floors above bring along.</summary>
    public static class CParameter
    {
        /// <summary>Address to file name.</summary>
        public static Func<string, string> UtilTools_getLastPath;
        /// <summary>Address, file, and whom to tell whether it worked.</summary>
        public static Action<string, string, Action<bool, string>> onDownloadAudioFile = (url, path, done) =>
            WebStore.Fetch(url, path, done);
    }

    /// <summary>A sound on its way to the source.</summary>
    sealed class Loading
    {
        public bool AutoPlay;
        public Action<float, float> Process;
        public OnMp3PlayLoaded Loaded;
        public Action<AudioClip> Called;
        public Action Failed, End;
    }

    readonly Dictionary<SoundEffect, AudioClip> cachedAudioClip = [];
    readonly Dictionary<string, Action> onMp3PlayEndCallbackMap = [];
    string soundEffectPath;
    AudioSource _audioSource, overlay;
    Loading loading;
    bool lastAudioCanUnLoad;

    /// <summary>Set just before a play call, for that sound only: gets the clip when it has loaded.</summary>
    public Action<AudioClip> OnMp3PlayCall;
    /// <summary>Set just before a play call, for that sound only: called when it can't be had.</summary>
    public Action onMp3PlayErr;
    /// <summary>Called once by an ended clip that has no end of its own.</summary>
    public Action onMp3PlayEndCallback;
    /// <summary>Seconds played, length.</summary>
    public Action<float, float> onMp3PlayProcessCallback;

    public bool isPlaying => _audioSource.IsPlaying;
    public float GetAudioTime() => isPlaying ? _audioSource.Time : 0;

    protected override void OnCreated()
    {
        _audioSource = Object.Add<AudioSource>();
        // Effects ring out when the next sound begins.
        overlay = Object.Add<AudioSource>();
        soundEffectPath = Platform.PackagedFolder + "/mp3/";
    }

    public void PlayMp3(string mp3Path, Action<float, float> process = null, Action end = null, float volume = 1)
    {
        var hooks = StopForNext();
        if (string.IsNullOrEmpty(mp3Path))
        {
            CLog.E(tag, "播放音频..PlayMp3......mp3路径==null......无法播放");
            end?.Invoke();
            return;
        }
        CLog.i(tag, "播放音频...PlayMp3....." + mp3Path);
        _audioSource.Volume = overlay.Volume = volume;
        Start(mp3Path, true, process, end, null, hooks, useCache: true);
    }

    public void PlayUrl(string mp3Url, Action<float, float> process = null, Action end = null)
    {
        CLog.i(tag, ".........PlayUrl....." + mp3Url);
        var hooks = StopForNext();
        Start(mp3Url, true, process, end, null, hooks, useCache: true);
    }

    /// <summary>Fetches an address anew each time.</summary>
    public void PlayAnswerMdMp3(string mp3Url, bool autoPlay, Action<float, float> process = null, Action end = null,
        OnMp3PlayLoaded playLoad = null)
    {
        CLog.i(tag, $"PlayAnswerMdMp3________{autoPlay}...{mp3Url}");
        var hooks = StopForNext();
        Start(mp3Url, autoPlay, process, end, playLoad, hooks, useCache: false);
    }

    /// <summary>A clip of the caller's, who goes on owning it. The one that plays already starts again.</summary>
    public void Play(AudioClip clip, Action end = null, float startTime = 0)
    {
        CLog.i(tag, ".AudioManager...........Play.....");
        if (clip == null || clip != _audioSource.Clip) UnloadAudioData();
        if (clip == null) return;
        lastAudioCanUnLoad = false;
        PutOn(clip, true);
        _audioSource.Time = startTime;
        onMp3PlayEndCallbackMap[clip.Name] = end;
    }

    public void PlaySoundEffect(SoundEffect effectType)
    {
        CLog.i(tag, "播放............PlaySoundEffect...." + effectType);
        UnloadAudioData();
        if (cachedAudioClip.TryGetValue(effectType, out AudioClip clip))
        {
            overlay.PlayOnce(clip);
            return;
        }
        string path = soundEffectPath + effectType + ".mp3";
        var mine = loading = new Loading();
        SoundClips.Load(path, (loaded, error) =>
        {
            if (loaded == null)
            {
                CLog.E(tag, $"播放失败.....playAndCacheSoundEffect_______{path}......{error}");
                if (loading == mine) loading = null;
                return;
            }
            cachedAudioClip[effectType] = loaded;
            if (loading != mine) return;
            loading = null;
            lastAudioCanUnLoad = true;
            PutOn(loaded, true);
        });
    }

    public void PlayOpenSound() => PlaySoundEffect(SoundEffect.Open);

    /// <summary>Silence: the sound of a right answer comes from the games themselves.</summary>
    public void PlayRightSound() => UnloadAudioData();

    /// <summary>Lays a file or address over whatever plays.</summary>
    public void PlayOneShot(string path) => SoundClips.LoadOnce(path, (clip, error) =>
    {
        if (clip != null) overlay.PlayOnce(clip);
        else Platform.Log(LogKind.Error, error);
    });

    public Action StopMp3() => UnloadAudioData();

    public Action UnloadAudioData()
    {
        onMp3PlayErr = null;
        StopCurrent();
        return null;
    }

    /// <summary>A game that leaves is not told about the ends of its sounds any more.</summary>
    public void ClearData()
    {
        CLog.i(tag, "AudioManager............ClearData");
        onMp3PlayEndCallbackMap.Clear();
        if (loading != null) loading.End = null;
    }

    // The end is told last: who hears of it may start the next sound.
    void StopCurrent()
    {
        Action end = loading?.End;
        loading = null;
        onMp3PlayProcessCallback = null;
        onMp3PlayEndCallback = null;
        AudioClip clip = _audioSource.Clip;
        if (clip != null)
        {
            CLog.i(tag, "UnloadAudioData......上一个音频被迫停止播放.。。。。。。。" + clip.Name);
            if (onMp3PlayEndCallbackMap.Remove(clip.Name, out Action own)) end = own + end;
            _audioSource.Clip = null;
            if (lastAudioCanUnLoad && !cachedAudioClip.ContainsValue(clip)) DestroyNow(clip);
        }
        end?.Invoke();
    }

    void PutOn(AudioClip clip, bool autoPlay)
    {
        _audioSource.Clip = clip;
        _audioSource.Loop = false;
        if (autoPlay) _audioSource.Play();
    }

    /// <summary>Takes the hooks of the sound to come first: who hears of the end of this one may play or stop something too.</summary>
    (Action<AudioClip> Called, Action Failed) StopForNext()
    {
        var hooks = (OnMp3PlayCall, onMp3PlayErr);
        (OnMp3PlayCall, onMp3PlayErr) = (null, null);
        StopCurrent();
        return hooks;
    }

    void Start(string path, bool autoPlay, Action<float, float> process, Action end, OnMp3PlayLoaded loaded,
        (Action<AudioClip> Called, Action Failed) hooks, bool useCache)
    {
        bool isWeb = WebCall.IsWebAddress(path);
        string file = isWeb ? CachePath(path) : path;
        var mine = loading = new Loading
        {
            AutoPlay = autoPlay,
            Process = process,
            Loaded = loaded,
            Called = hooks.Called,
            Failed = hooks.Failed,
            End = end,
        };
        if (isWeb) AudioFiles.Load(path, file, (clip, error) => Take(clip, $"播放失败......{error}  url={path}", mine), isAnew: !useCache);
        else SoundClips.Load(file ?? "", (clip, error) =>
            Take(clip, "播放失败........playLocalAudio________playLocalAudio failed" + error, mine));
    }

    static string CachePath(string url) => AudioFiles.CachePath(url, (CParameter.UtilTools_getLastPath ?? WebStore.FileNameOf)(url));

    void Take(AudioClip clip, string failure, Loading mine)
    {
        if (loading != mine) return;
        loading = null;
        if (clip == null)
        {
            CLog.E(tag, failure);
            mine.Failed?.Invoke();
            mine.End?.Invoke();
            return;
        }
        lastAudioCanUnLoad = true;
        PutOn(clip, mine.AutoPlay);
        onMp3PlayEndCallbackMap[clip.Name] = mine.End;
        onMp3PlayProcessCallback = mine.Process;
        CLog.i(tag, "playLocalAudio Play");
        mine.Loaded?.Invoke(clip.Length);
        mine.Called?.Invoke(clip);
    }

    protected override void OnFrame()
    {
        AudioClip clip = _audioSource.Clip;
        if (clip == null) return;
        if (_audioSource.IsPlaying)
        {
            onMp3PlayProcessCallback?.Invoke(_audioSource.Time, clip.Length);
            return;
        }
        if (onMp3PlayEndCallbackMap.Remove(clip.Name, out Action end))
        {
            end?.Invoke();
            return;
        }
        end = onMp3PlayEndCallback;
        (onMp3PlayEndCallback, onMp3PlayProcessCallback) = (null, null);
        end?.Invoke();
    }
}
