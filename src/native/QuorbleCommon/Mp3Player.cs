/*
 * Brings an MP3 from a path or web address onto one audio source and reports its progress and end
 * from the frame loop. Each play call first takes the source, which silences the last piece, drops
 * its callbacks and gives the call a number. The load answers through a callback, and only the
 * call whose number is still the newest may put its clip on. Subclasses share the source and the
 * counter, so raising the counter there also outdates a load that is still running.
 */
using StageEngine;
using StgComm;
using StgUtils;

namespace com.quorble.common;

/// <summary>
/// Plays one MP3 at a time on a source of its own, and keeps what it has fetched. Only a piece that ran out reports its end.
/// </summary>
public abstract class Mp3Player<T> : StageSingleton<T> where T : Mp3Player<T>
{
    public delegate void OnMp3PlayProcess(float time, float totalTime);
    public delegate void OnMp3PlayEnd();
    public delegate void OnMp3PlayDelegate(AudioClip clip);

    /// <summary>Gets the next MP3 that has loaded, once.</summary>
    public OnMp3PlayDelegate OnMp3PlayCall;
    public Action onMp3PlayErr;

    protected AudioSource _audioSource;
    /// <summary>
    /// The clip this player owns: set by Begin and destroyed by PutOn when something else goes on
    /// the source. A clip that a subclass puts on directly is not recorded here, so it outlives its
    /// turn.
    /// </summary>
    AudioClip mp3Clip;
    OnMp3PlayEnd onMp3PlayEndCallback;
    OnMp3PlayProcess onMp3PlayProcessCallback;
    /// <summary>Counts the calls that want the source, so that a load knows whether it is still the newest.</summary>
    protected int newestCall;
    /// <summary>
    /// One field serves all calls, because TakeSource sets it together with the number and Begin
    /// reads it only for the newest call.
    /// </summary>
    bool startsAtOnce = true;

    protected override void OnCreated() => _audioSource = Object.Add<AudioSource>();

    public static string getLastPath(string url) => WebStore.FileNameOf(url);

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
        loadPlayLocalAudio(mp3Url, file, call, playProcess, playEnd, isAnew: false);
    }

    public void StopMp3() => TakeSource();

    public void playLocalAudio(string path, bool autoPlay, OnMp3PlayProcess process, OnMp3PlayEnd end) =>
        playLocalAudio(path, TakeSource(autoPlay), process, end);

    /// <summary>Fetches the address even if it is in the cache.</summary>
    public void loadPlayLocalAudio(string url, bool autoPlay, OnMp3PlayProcess process, OnMp3PlayEnd end) =>
        loadPlayLocalAudio(url, AudioFiles.CachePath(url ?? "", getLastPath(url)), TakeSource(autoPlay), process, end, isAnew: true);

    void playLocalAudio(string file, int call, OnMp3PlayProcess process, OnMp3PlayEnd end) => SoundClips.Load(file, (clip, error) =>
    {
        if (clip == null) Fail(call, LogKind.Log, "playLocalAudio________playLocalAudio failed" + error);
        else if (Begin(call, clip, process, end)) Platform.Log(LogKind.Log, "playLocalAudio Play");
    });

    void loadPlayLocalAudio(string url, string file, int call, OnMp3PlayProcess process, OnMp3PlayEnd end, bool isAnew)
    {
        if (!WebCall.IsWebAddress(url ?? ""))
        {
            Fail(call, LogKind.Error, "loadPlayLocalAudio failed " + url);
            return;
        }
        // Settled before the load, which may itself fill the cache; it decides both whether to
        // fetch and which messages are logged.
        bool isKept = !isAnew && WebStore.Has(url, file);
        AudioFiles.Load(url, file, (clip, error) =>
        {
            if (clip == null) Fail(call, LogKind.Error, "loadPlayLocalAudio failed " + error);
            else if (!Begin(call, clip, process, end)) return;
            else if (isKept) Platform.Log(LogKind.Log, "playLocalAudio Play");
            else
            {
                Platform.Log(LogKind.Log, "loadPlayLocalAudio____toFilepath____" + file);
                Platform.Log(LogKind.Log, "loadPlayLocalAudio Play and save");
            }
        }, isAnew: !isKept);
    }

    bool Begin(int call, AudioClip clip, OnMp3PlayProcess process, OnMp3PlayEnd end)
    {
        // If call 4 finishes loading after call 5 took the source, 4 is not the newest and its
        // clip is not put on.
        if (this == null || call != newestCall) return false;
        PutOn(clip);
        if (!startsAtOnce) _audioSource.Stop();
        // Has to follow PutOn, which empties this field; set earlier, the clip would lose its
        // owner and never be destroyed.
        mp3Clip = clip;
        (onMp3PlayProcessCallback, onMp3PlayEndCallback) = (process, end);
        OnMp3PlayDelegate loaded = OnMp3PlayCall;
        // Emptied before the invocation, so that a handler can register again for the next MP3.
        OnMp3PlayCall = null;
        loaded?.Invoke(clip);
        return true;
    }

    void Fail(int call, LogKind kind, string text)
    {
        Platform.Log(kind, text);
        // A failed load that was superseded is only logged, since the newer call may be doing
        // well.
        if (call == newestCall) onMp3PlayErr?.Invoke();
    }

    int TakeSource(bool autoPlay = true)
    {
        startsAtOnce = autoPlay;
        ForgetCallbacks();
        PutOn(null);
        return ++newestCall;
    }

    protected void PutOn(AudioClip clip)
    {
        _audioSource.Clip = clip;
        // The source already holds the new clip here, so the old one is no longer in use; putting
        // the same clip on again must not destroy it.
        if (mp3Clip != null && mp3Clip != clip) DestroyNow(mp3Clip);
        mp3Clip = null;
        _audioSource.Play();
    }

    protected void ForgetCallbacks() => (onMp3PlayProcessCallback, onMp3PlayEndCallback) = (null, null);

    protected override void OnFrame()
    {
        // Progress, too, is reported only to a caller that gave an end callback.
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
