/*
 * Parses the texts that arrive from the host into whole numbers and passes them to whichever
 * delegate is set, dropping a text that is no number.
 */
using System.Globalization;
using StageEngine;

namespace com.quorble.Audio;

public delegate void OnVolumeChange(int volume);
public delegate void OnHeadStatusCallback(int status);

/// <summary>Receives the system's volume and the headset's state, which the host sends to the object of this name.</summary>
public sealed class AndroidCallbackHelper : Component
{
    static AndroidCallbackHelper _instance;

    /// <summary>
    /// The first read creates the receiver, so it must come before the host sends anything; later
    /// reads return the same one, which outlives scene changes.
    /// </summary>
    public static AndroidCallbackHelper instance
    {
        get
        {
            if (_instance != null) return _instance;
            var receiver = new SceneObject("AndroidCallbackHelper");
            KeepAcrossScenes(receiver);
            return _instance = receiver.Add<AndroidCallbackHelper>();
        }
    }

    /// <summary>
    /// A plain field, not an event: assigning with = replaces handlers set earlier, += keeps them.
    /// </summary>
    public OnVolumeChange onVolumeChange;
    public OnHeadStatusCallback onHeadStatusCallback;

    public void init() => Platform.Log(LogKind.Log, "AndroidCallbackHelper____________Init");

    public void volumeChangeFromJava(string text) { if (IsNumber(text, out int volume)) onVolumeChange?.Invoke(volume); }
    public void headsetStatusCallFromJava(string text) { if (IsNumber(text, out int status)) onHeadStatusCallback?.Invoke(status); }

    /// <summary>
    /// "-1" and " 7 " pass; null, "", "7.5" and numbers beyond int give false, so no handler is
    /// called.
    /// </summary>
    static bool IsNumber(string text, out int value) => int.TryParse(text, NumberStyles.Integer, CultureInfo.InvariantCulture, out value);
}
