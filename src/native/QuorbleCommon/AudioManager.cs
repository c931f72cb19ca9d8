using StageEngine;
using StgComm;
using StgUtils;

namespace com.quorble.common;

/// <summary>
/// The scripts' player of MP3s and the four effects, all on one source. Unlike <see cref="StgComm.AudioManager"/>,
/// it never reports the end of an MP3 that was stopped or replaced.
/// </summary>
public sealed class AudioManager : StageSingleton<AudioManager>
{
    public delegate void OnMp3PlayProcess(float time, float totalTime);
    public delegate void OnMp3PlayEnd();
    public delegate void OnMp3PlayDelegate(AudioClip clip);

    /// <summary>Gets the next MP3 that has loaded, once.</summary>
    public OnMp3PlayDelegate OnMp3PlayCall;
    public Action onMp3PlayErr;

    readonly Dictionary<SoundEffect, AudioClip> cachedAudioClip = [];
    AudioSource _audioSource;
    AudioClip mp3Clip;
    OnMp3PlayEnd onMp3PlayEndCallback;
    OnMp3PlayProcess onMp3PlayProcessCallback;
    /// <summary>Counts the calls that want the source, so that a load knows whether it is still the newest.</summary>
    int newestCall;

    protected override void OnCreated() => _audioSource = Object.Add<AudioSource>();

    public static string getLastPath(string url) => AudioFiles.LastPath(url);

    public bool isPlaying() => _audioSource.IsPlaying;

    /// <summary>A file, or else an address.</summary>
    public void PlayLocalMp3(string mp3Path, OnMp3PlayProcess playProcess = null, OnMp3PlayEnd playEnd = null)
    {
        if (File.Exists(mp3Path)) playLocalAudio(mp3Path, TakeSource(), playProcess, playEnd);
        else PlayUrl(mp3Path, playProcess, playEnd);
    }

    public void PlayUrl(string mp3Url, OnMp3PlayProcess playProcess = null, OnMp3PlayEnd playEnd = null)
    {
        int call = TakeSource();
        string file = AudioFiles.CachePath(mp3Url ?? "", getLastPath(mp3Url));
        if (File.Exists(file)) playLocalAudio(file, call, playProcess, playEnd);
        else loadPlayLocalAudio(mp3Url, file, call, playProcess, playEnd);
    }

    public void StopMp3() => TakeSource();

    void playLocalAudio(string file, int call, OnMp3PlayProcess process, OnMp3PlayEnd end) => SoundClips.Load(file, (clip, error) =>
    {
        if (clip == null) Fail(call, LogKind.Log, "playLocalAudio________playLocalAudio failed" + error);
        else if (Begin(call, clip, process, end)) Platform.Log(LogKind.Log, "playLocalAudio Play");
    });

    /// <summary>The download gets its lasting name only once it has proved to be a sound.</summary>
    void loadPlayLocalAudio(string url, string file, int call, OnMp3PlayProcess process, OnMp3PlayEnd end)
    {
        string download = $"{AudioFiles.Folder}new-{Guid.NewGuid():N}";
        if (!WebCall.IsWebAddress(url ?? "")) Failed(" " + url);
        else StgComm.AudioManager.CParameter.onDownloadAudioFile(url, download, Downloaded);

        void Failed(string error) => Fail(call, LogKind.Error, "loadPlayLocalAudio failed" + error);

        void Downloaded(bool isSuccess, string error)
        {
            if (isSuccess) SoundClips.Load(download, Decoded);
            else Failed(error);
        }

        void Decoded(AudioClip clip, string error)
        {
            if (clip == null)
            {
                File.Delete(download);
                Failed(error);
                return;
            }
            Begin(call, clip, process, end);
            File.Move(download, file, true);
            Platform.Log(LogKind.Log, "loadPlayLocalAudio____toFilepath____" + file);
            Platform.Log(LogKind.Log, "loadPlayLocalAudio Play and save");
        }
    }

    bool Begin(int call, AudioClip clip, OnMp3PlayProcess process, OnMp3PlayEnd end)
    {
        if (this == null || call != newestCall) return false;
        PutOn(clip);
        mp3Clip = clip;
        (onMp3PlayProcessCallback, onMp3PlayEndCallback) = (process, end);
        OnMp3PlayDelegate loaded = OnMp3PlayCall;
        OnMp3PlayCall = null;
        loaded?.Invoke(clip);
        return true;
    }

    void Fail(int call, LogKind kind, string text)
    {
        Platform.Log(kind, text);
        if (call == newestCall) onMp3PlayErr?.Invoke();
    }

    public void PlayOpenSound() => PlaySoundEffect(SoundEffect.Open);
    public void PlayRightSound() => PlaySoundEffect(SoundEffect.Right);

    /// <summary>The first use of an effect replaces what plays; later ones mix over it.</summary>
    public void PlaySoundEffect(SoundEffect effectType)
    {
        ForgetCallbacks();
        if (cachedAudioClip.TryGetValue(effectType, out AudioClip clip)) _audioSource.PlayOnce(clip);
        else playAndCacheSoundEffect(effectType, ++newestCall);
    }

    void playAndCacheSoundEffect(SoundEffect effect, int call)
    {
        string path = $"{Platform.PackagedFolder}/mp3/{effect}.mp3";
        Platform.Log(LogKind.Log, "playAndCacheSoundEffect________mp3Path" + path);
        SoundClips.Load(path, (clip, error) =>
        {
            if (clip == null)
            {
                Platform.Log(LogKind.Log, "playAndCacheSoundEffect________playLocalAudio failed" + error);
                return;
            }
            cachedAudioClip[effect] = clip;
            if (this != null && call == newestCall) PutOn(clip);
        });
    }

    /// <summary>The caller goes on owning the clip.</summary>
    public void PlayAudioClip(AudioClip clip)
    {
        ForgetCallbacks();
        if (clip == null) return;
        newestCall++;
        PutOn(clip);
    }

    int TakeSource()
    {
        ForgetCallbacks();
        PutOn(null);
        return ++newestCall;
    }

    void PutOn(AudioClip clip)
    {
        _audioSource.Clip = clip;
        if (mp3Clip != null && mp3Clip != clip) DestroyNow(mp3Clip);
        mp3Clip = null;
        _audioSource.Play();
    }

    void ForgetCallbacks() => (onMp3PlayProcessCallback, onMp3PlayEndCallback) = (null, null);

    protected override void OnFrame()
    {
        if (onMp3PlayEndCallback == null || _audioSource.Clip == null) return;
        if (_audioSource.IsPlaying)
        {
            onMp3PlayProcessCallback?.Invoke(_audioSource.Time, _audioSource.Clip.Length);
            return;
        }
        Platform.Log(LogKind.Log, "mp3 play end");
        // Forgotten first: who hears of the end may start the next sound.
        OnMp3PlayEnd end = onMp3PlayEndCallback;
        ForgetCallbacks();
        end();
    }
}
