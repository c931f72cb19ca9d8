/*
 * Base of the screen tests: it brings the app to a known state before each test, opens a screen
 * and gives access to its layer, practice object and audio device. xUnit builds a new object for
 * each test, while the Classroom is shared by the tests of a class.
 */
using CSAppScripts;
using Games;
using MultiScore;
using MusicEngine.Audio;
using StageEngine;
using StgComm;
using Xunit;

namespace Tests.MultiScore;

/// <summary>The signed-in app, from which the screens of scores with several tracks are opened.</summary>
public abstract class ScreenRoom : IClassFixture<Classroom>, IDisposable
{
    protected readonly Classroom room;

    protected ScreenRoom(Classroom room)
    {
        this.room = room;
        room.Enter();
        room.SignIn();
        // Forgets the requests of signing in, so that tests can count their own.
        room.Journal.Clear();
    }

    public virtual void Dispose() => (Device.HearsItself, Device.Microphone) = (false, null);

    protected Child Child => room.Child;
    /// <summary>
    /// Looked up anew at each use, so it follows the screen now open; without one the index throws.
    /// </summary>
    protected static MultiScoreLayer Layer => SceneObject.FindComponents<MultiScoreLayer>()[0];
    protected static MultiScorePractice Practice => MultiScorePractice.msPractice;
    protected static ManualAudioDevice Device => (ManualAudioDevice)AudioSystem.Device;

    protected static string Write(string name, string score)
    {
        string path = $"{Platform.DataFolder}/{name}.bgt";
        File.WriteAllText(path, score);
        return path;
    }

    protected void Open(string screen, string parameters)
    {
        CSceneManager.Open("LoadResourceScene", $"redirect={screen}&{parameters}");
        Child.WaitUntil(() => Child.Sees("Top/backButton"), screen);
        Child.Wait(0.5f);
    }

    protected float LoudestWithin(float seconds)
    {
        // An empty list starts the recording afresh. The wait must yield at least one sample, as
        // Max throws on none.
        Device.Heard = [];
        Child.Wait(seconds);
        return Device.Heard.Max(MathF.Abs);
    }

    protected void WaitForResult() => Child.WaitUntil(() => Child.Sees("ResultPanel/content"), "result", 60);

    protected static Color HeadColor(int track, int beat, int line) =>
        Layer.FindBeatNode(track, 0, beat, 0, line).getChildByName("skimageNode-doColor").Get<Image>().Color;
}
