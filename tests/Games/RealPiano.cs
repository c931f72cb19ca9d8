using CSAppScripts;
using MusicEngine.Audio;
using StageEngine;
using Xunit;

namespace Games;

/// <summary>A child at the piano games: at the keys of the screen, or at an instrument whose notes ring on into the next.</summary>
static class RealPiano
{
    public static ManualAudioDevice Device => (ManualAudioDevice)AudioSystem.Device;

    /// <summary>Joins what the microphone hears already, and dies away over some seconds.</summary>
    public static void Strike(this Child child, int pitch, double fading = 1)
    {
        double start = Device.Seconds, turn = 2 * Math.PI * Bells.HertzOf(pitch);
        Func<double, float> before = Device.Microphone;
        double Tone(double since) => 0.25 * Math.Exp(-fading * since) * (Math.Sin(turn * since) + 0.4 * Math.Sin(2 * turn * since));
        Device.Microphone = time => (before?.Invoke(time) ?? 0) + (time < start ? 0 : (float)Tone(time - start));
    }

    public static void PressKey(this Child child, int pitch) => child.Tap(Key(child, pitch));
    public static bool IsLit(this Child child, int pitch) => Key(child, pitch).getChildByName("keycorrectTips").Active;
    static SceneObject Key(Child child, int pitch) => child.Find("Keyboard").Get<KeyboardManager>().GetKeyForPitch(pitch).Object;

    /// <summary>
    /// Answers each note when it waits, and compares the stars of each. They have to come long before a time-out would bring them.
    /// </summary>
    public static void AnswerNotes(this Child child, Func<bool> isWaiting, Action<int> answer, params int[] stars)
    {
        List<int> given = [];
        SceneObject.FindComponent<CSGames.LittleGameBase>().onResultCallback_2021 += result => given.Add(result.getStar);
        for (int note = 0; note < stars.Length; note++)
        {
            child.WaitUntil(isWaiting, "note");
            if (note == 1) child.Pose("waits");
            answer(note);
            child.WaitUntil(() => given.Count > note, $"stars of note {note}", 4.5f);
            if (note < stars.Length - 1) child.GoOn();
        }
        child.Hush();
        Assert.Equal(stars, given);
    }
}
