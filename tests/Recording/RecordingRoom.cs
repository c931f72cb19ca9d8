using CSAppScripts;
using Games;
using MusicEngine.Recording;
using StageEngine;
using Xunit;

namespace Tests.Recording;

/// <summary>The running program for tests that record; each finds it without films and without faults.</summary>
public abstract class RecordingRoom(Classroom room) : IClassFixture<Classroom>, IDisposable
{
    protected const string ResultPanel = "LessonCompleteNewPanel2", ResultCall = "students/play_score/";

    protected Classroom Room => room;
    protected Child Child => Room.Child;
    protected static string[] Films => Directory.GetFiles(Platform.DataFolder, "*.mp4*", SearchOption.AllDirectories).Where(f => f.Contains("VideoRecord")).ToArray();

    public void Dispose()
    {
        Ffmpeg.Program = Ffmpeg.UsualProgram;
        Room.Service.Faults.Clear();
        foreach (string film in Films) File.Delete(film);
    }

    protected void Open(int type, string card)
    {
        Room.Enter();
        Room.Journal.Clear();
        WebCamTexture.Use(new MadeCamera());
        Assert.True(GameCatalog.Open(type, card));
    }

    protected void Press(string path)
    {
        SceneObject button = Child.Find(path);
        Child.Wait(0.5f);
        Child.Tap(button);
    }

    protected void WaitFor(string path) => Child.WaitUntil(() => Child.Sees(path), path, 60);

    protected void Leave()
    {
        if (Child.Sees(ResultPanel)) Press(ResultPanel + "/View/Continue");
        else Press("Canvas/Back");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(Room.Faults);
    }

    // The system's own dialogs

    static SceneObject Tip(string name) => SceneObject.Find("tipsView/view/" + name);
    protected static bool IsTipOpen => Tip("m_title") != null;

    protected string TipTitle()
    {
        Child.WaitUntil(() => IsTipOpen, "dialog", 60);
        Child.Wait(0.6f);
        return Tip("m_title").Get<Text>().Value;
    }

    protected void Answer(string button)
    {
        TipTitle();
        Child.Tap(Tip(button));
        Child.Wait(0.5f);
    }
}
