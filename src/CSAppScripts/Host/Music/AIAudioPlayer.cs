/*
 * Gives callers a static front to PlayerControl. Create fetches the player, hands it the list and
 * installs a fresh listener, through which the player's reports reach the callbacks. Orders pass
 * through Tell and questions through Ask, and both check that there is a player. The order of use
 * is therefore Create, then the callbacks, then playback.
 */
using StageEngine;

namespace CSAppScripts;

/// <summary>Plays a list of songs in the background. Before <see cref="Create"/> orders go nowhere and every answer is 0.</summary>
public static class AIAudioPlayer
{
    public delegate void OnCompletionCallbackDelegate();
    public delegate void OnErrorCallbackDeleate(int code, string des);
    public delegate void OnStateChangedDelegate(int status);
    public delegate void OnIndexChangedCallbackDelegate(int index);

    /// <summary>
    /// Stands between the player and the callbacks, so that a callback can be exchanged or removed
    /// without registering with the player again. A missing one is skipped.
    /// </summary>
    sealed class PlayerEventListenerImpl : PlayerEventListener
    {
        public OnCompletionCallbackDelegate Completed;
        public OnErrorCallbackDeleate Failed;
        public OnStateChangedDelegate StateChanged;
        public OnIndexChangedCallbackDelegate IndexChanged;

        public void OnCompletionCallback()
        {
            Completed?.Invoke();
            Platform.Log(LogKind.Log, "OnCompletionCallback");
        }

        public void OnErrorCallback(int code, string des)
        {
            Failed?.Invoke(code, des);
            Platform.Log(LogKind.Log, $"OnErrorCallback{code}==={des}");
        }

        public void OnStateChangedCallback(int status)
        {
            StateChanged?.Invoke(status);
            Platform.Log(LogKind.Log, "OnStateChangedCallback" + status);
        }

        public void OnIndexChangedCallback(int index) => IndexChanged?.Invoke(index);
    }

    static PlayerControl playerControlJavaObject;
    static PlayerEventListenerImpl playerEventListenerImpl;

    /// <summary>
    /// These fields remember what was last set. The player's reports go to the copies in the
    /// listener, so assigning a field directly does not change who is called; use the setters.
    /// </summary>
    public static OnCompletionCallbackDelegate onCompletionCallback;
    public static OnErrorCallbackDeleate onErrorCallback;
    public static OnStateChangedDelegate onStateChanged;
    public static OnIndexChangedCallbackDelegate onIndexChangedCallback;

    /// <summary>
    /// Runs at the first use of the class. From then on, each time FrameLoop.Beginning is raised
    /// the listener reference and the remembered callbacks are dropped, and a setter fills just its
    /// field until Create runs again.
    /// </summary>
    static AIAudioPlayer() => FrameLoop.Beginning += () =>
        (playerEventListenerImpl, onCompletionCallback, onErrorCallback, onStateChanged, onIndexChangedCallback) =
            (null, null, null, null, null);

    /// <summary>Callbacks that were set before are not called until they are set again.</summary>
    /// <param name="listJson">An array of songs, each with "url" and "id".</param>
    public static void Create(string listJson = "")
    {
        playerControlJavaObject = PlayerControl.getInstance();
        playerControlJavaObject.create(listJson);
        // Installed after create, which stops a running song. That Stopped report thus goes to the
        // previous listener, if there was one, and not to the new one.
        playerControlJavaObject.setCallback(playerEventListenerImpl = new());
    }

    /// <summary>
    /// Without a listener the conditional assignment is skipped. Create does not read the field, so
    /// a callback set too early has to be set again. Null takes the callback off; the other setters
    /// work alike.
    /// </summary>
    public static void SetOnCompletionCallback(OnCompletionCallbackDelegate callback)
    {
        onCompletionCallback = callback;
        playerEventListenerImpl?.Completed = callback;
    }

    public static void SetOnErrorCallback(OnErrorCallbackDeleate callback)
    {
        onErrorCallback = callback;
        playerEventListenerImpl?.Failed = callback;
    }

    /// <summary>Hears a <see cref="PlayerControl.Status"/>.</summary>
    public static void SetOnPlayStateChanged(OnStateChangedDelegate callback)
    {
        onStateChanged = callback;
        playerEventListenerImpl?.StateChanged = callback;
    }

    public static void SetIndexChangedCallback(OnIndexChangedCallbackDelegate callback)
    {
        onIndexChangedCallback = callback;
        playerEventListenerImpl?.IndexChanged = callback;
    }

    static void Tell(Action<PlayerControl> order)
    {
        if (playerControlJavaObject != null) order(playerControlJavaObject);
    }

    /// <summary>
    /// Without a player the answer is the type's default, 0 or false. An index of 0 can therefore
    /// mean the first song as well as no player.
    /// </summary>
    static T Ask<T>(Func<PlayerControl, T> question) => playerControlJavaObject == null ? default : question(playerControlJavaObject);

    /// <summary>A <see cref="PlayerControl.PlayType"/>.</summary>
    public static void SetPlayType(int type) => Tell(player => player.setPlayType(type));
    /// <summary>
    /// Replacing the list also stops the song that is playing and puts the index back to 0.
    /// </summary>
    public static void SetList(string listJson) => Tell(player => player.setList(listJson));
    public static void Play() => Tell(player => player.play());
    public static void Pause() => Tell(player => player.pause());
    public static void Stop() => Tell(player => player.stop());
    /// <summary>
    /// The cast drops the fraction, so 12.9 seeks to 12. The player keeps the value within the clip
    /// and ignores the order while no clip is loaded.
    /// </summary>
    public static void Seek(float secend) => Tell(player => player.seek((int)secend));
    public static void PlayWithUrl(string url) => Tell(player => player.playWithUrl(url));
    public static void PlayWithIndex(int index) => Tell(player => player.playWithIndex(index));
    public static void PlayNext() => Tell(player => player.playNext());
    public static void PlayPrevious() => Tell(player => player.playPrevious());
    /// <summary>
    /// Stops the player and empties its list, but keeps the reference, so later orders still reach
    /// the player.
    /// </summary>
    public static void Free() => Tell(player => player.free());
    public static int GetCurrentIndex() => Ask(player => player.getCurrentIndex());
    /// <summary>
    /// Also 0 while a song given by its address alone is current.
    /// </summary>
    public static int GetCurrentId() => Ask(player => player.getCurrentId());
    public static bool IsPlaying() => Ask(player => player.isPlaying());
    /// <summary>
    /// Stays 0 until the clip has been loaded.
    /// </summary>
    public static int GetDuration() => Ask(player => player.getDuration());
    public static int GetCurrentTimePlayed() => Ask(player => player.getCurrentTimePlayed());

    /// <summary>Always 0: the player tells seconds only.</summary>
    public static int GetCurrentProgress() => 0;
}
