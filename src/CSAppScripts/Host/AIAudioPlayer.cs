/*
 * Offers the full set of player calls while doing no playback: the controls have empty bodies and
 * the queries return constants. The setters store callbacks in public static fields, but nothing
 * in this class invokes them. Callers therefore must not wait for a completion, an error or a
 * change of state.
 */
using CSUtils;

namespace CSAppScripts;

/// <summary>The host application's playlist player. This host has none: orders go nowhere, and nothing ever plays.</summary>
public static class AIAudioPlayer
{
    public delegate void OnCompletionCallbackDelegate();
    public delegate void OnErrorCallbackDeleate(int code, string des);
    public delegate void OnStateChangedDelegate(int status);
    public delegate void OnIndexChangedCallbackDelegate(int index);

    /// <summary>
    /// One slot per kind of notice, shared by the whole program: a new callback replaces the
    /// previous one, and null clears it.
    /// </summary>
    public static OnCompletionCallbackDelegate onCompletionCallback;
    public static OnErrorCallbackDeleate onErrorCallback;
    public static OnStateChangedDelegate onStateChanged;
    public static OnIndexChangedCallbackDelegate onIndexChangedCallback;

    public static void SetOnCompletionCallback(OnCompletionCallbackDelegate callback) => onCompletionCallback = callback;
    public static void SetOnErrorCallback(OnErrorCallbackDeleate callback) => onErrorCallback = callback;
    public static void SetOnPlayStateChanged(OnStateChangedDelegate callback) => onStateChanged = callback;
    public static void SetIndexChangedCallback(OnIndexChangedCallbackDelegate callback) => onIndexChangedCallback = callback;

    /// <summary>
    /// Ignores the list and only leaves a line in the log.
    /// </summary>
    public static void Create(string listJson = "") => CLog.i("AIAudioPlayer", "The host has no music player.");
    public static void SetPlayType(int type) { }
    public static void SetList(string listJson) { }
    public static void Play() { }
    public static void Pause() { }
    public static void Stop() { }
    public static void Seek(float secend) { }
    public static void PlayWithUrl(string url) { }
    public static void PlayWithIndex(int index) { }
    public static void PlayNext() { }
    public static void PlayPrevious() { }
    public static void Free() { }
    /// <summary>
    /// Zero is also the index of a first entry, so it does not show that something is loaded.
    /// </summary>
    public static int GetCurrentIndex() => 0;
    public static int GetCurrentId() => 0;
    /// <summary>
    /// Stays false even straight after Play, so a loop waiting for true would not end.
    /// </summary>
    public static bool IsPlaying() => false;
    /// <summary>
    /// Guard against zero before dividing by this to work out progress.
    /// </summary>
    public static int GetDuration() => 0;
    public static int GetCurrentTimePlayed() => 0;
    public static int GetCurrentProgress() => 0;
}
