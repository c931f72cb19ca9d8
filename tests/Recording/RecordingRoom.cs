using CSAppScripts;
using CSGames;
using Games;
using MusicEngine.Recording;
using StageEngine;
using StgUtils;
using Xunit;

namespace Tests.Recording;

/// <summary>The running program for tests that record; each finds it without films and without faults.</summary>
public abstract class RecordingRoom(Classroom room) : IClassFixture<Classroom>, IDisposable
{
    protected const string ResultPanel = "LessonCompleteNewPanel2", ReviewButtons = "PianoResultRankPanel/View/Buttons/",
        ResultCall = "students/play_score/";

    SceneObject place;

    protected Classroom Room => room;
    protected Child Child => Room.Child;
    protected static string AlbumFolder => Path.Combine(Platform.DataFolder, Platform.ProductName);
    protected static string[] Films =>
        Directory.GetFiles(Platform.DataFolder, "*.mp4*", SearchOption.AllDirectories).Where(f => f.Contains("VideoRecord")).ToArray();

    public void Dispose()
    {
        if (place != null) EngineObject.DestroyNow(place);
        Ffmpeg.Program = Ffmpeg.UsualProgram;
        Room.Service.Faults.Clear();
        foreach (string film in Films) File.Delete(film);
        if (Directory.Exists(AlbumFolder)) Directory.Delete(AlbumFolder, true);
    }

    /// <summary>A picture in an empty place over the menu, which goes with the test.</summary>
    protected RawImage NewView()
    {
        Enter();
        ScreenResolution.setOrientation(portrait: false);
        Child.Wait(0.1f);
        place = StgUI_NewUtils.GetNewUI(SceneObject.Find("Canvas").Transform, "Place").Object;
        UIManager.Instance.SetUIOffset(place, 0, 0, 0, 0);
        return StgUI_NewUtils.GetNewUI<RawImage>(place.Transform, "View");
    }

    protected void Open(int type, string card)
    {
        Enter();
        Assert.True(GameCatalog.Open(type, card));
    }

    /// <summary>A challenge of this one game.</summary>
    protected void OpenChallenge(int type, string card)
    {
        Enter();
        Assert.True(BeginChallenge(type, card));
    }

    protected bool BeginChallenge(int type, string card) =>
        BeginChallenge(File.ReadAllText(GameCatalog.Find(type, card).File).Replace("${base}", Room.Service.Address));

    protected static bool BeginChallenge(string material) => GameCatalog.Open(0, "音乐大挑战", new Dictionary<string, object>
    {
        ["jsonData"] = material,
        ["allCount"] = "1",
    });

    protected void Enter()
    {
        Room.Enter();
        Room.Journal.Clear();
        WebCamTexture.Use(new MadeCamera());
        NativeBridgeHelper.recordingScreenSize = (320, 180);
    }

    /// <summary>While the service keeps the coins back, the child may leave: its result is on the way already.</summary>
    protected void AssertSentBeforeItsCoins()
    {
        bool IsSent() => StgComm.Outbox.Count > 0 || Room.Journal.For(ResultCall).Length > 0;
        Child.WaitUntil(() => IsSent() || Room.Journal.For("add_quillo_currency").Length > 0, "result", 60);
        Child.WaitUntil(IsSent, "result that does not wait for its coins", 1);
        Room.Service.Faults.Clear();
    }

    /// <summary>Ends the program without a word: the next start knows only what lay on the disk at this moment.</summary>
    protected void Kill()
    {
        static string[] Kept() =>
            [.. Directory.GetFiles(Platform.DataFolder), .. Directory.GetFiles(Platform.DataFolder, "*.txt", SearchOption.AllDirectories)];
        Dictionary<string, byte[]> disk = Kept().Distinct().ToDictionary(file => file, File.ReadAllBytes);
        Room.Restart(() =>
        {
            foreach (string file in Kept()) File.Delete(file);
            foreach ((string file, byte[] bytes) in disk) File.WriteAllBytes(file, bytes);
        });
    }

    protected void Press(string path)
    {
        SceneObject button = Child.Find(path);
        Child.Wait(0.5f);
        Child.Tap(button);
    }

    protected void WaitFor(string path) => Child.WaitUntil(() => Child.Sees(path), path, 60);

    /// <summary>Waits for a toast or any other text with these words.</summary>
    protected void WaitForWords(string words) => Child.WaitUntil(() => Shows(words), words);

    protected static bool Shows(string words) => SceneObject.FindComponents<Text>().Exists(text => text.Value == words);

    protected void Leave()
    {
        if (Child.Sees(ResultPanel)) Press(ResultPanel + "/View/Continue");
        else Press(Child.Sees(ReviewButtons + "Next") ? ReviewButtons + "Next" : "Canvas/Back");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(Room.Faults);
    }

    /// <summary>The last part of a game: what comes to it begins the round, or goes on with it.</summary>
    protected sealed class PlayCounter : LittleGamePartBase
    {
        public int Count { get; private set; }

        public static PlayCounter On(LittleGameBase game)
        {
            PlayCounter counter = new();
            game._partArr = [.. game._partArr, counter];
            return counter;
        }

        public override void OnInit(LittleGameBase game, System.Text.Json.Nodes.JsonNode node) { }
        public override void OnDestroy() { }

        public override bool OnPlay()
        {
            Count++;
            return false;
        }
    }

    /// <summary>Stands in for the album and for sharing, so that nothing leaves the test's folder.</summary>
    /// <param name="answer">Null for an album that is still writing.</param>
    internal sealed class Album(IHost real, string answer) : IHost
    {
        public List<string> Calls { get; } = [];

        public object Call(string method, object[] arguments)
        {
            if (!method.StartsWith("save") && !method.StartsWith("Share")) return real.Call(method, arguments);
            Calls.Add(string.Join(' ', arguments));
            if (method.StartsWith("save") && answer != null) NativeBridgeHelper.Receive("onSaveFile", answer);
            return null;
        }
    }

    /// <summary>An encoder for whose film there is no room.</summary>
    internal static string FailingEncoder()
    {
        string script = Platform.DataFolder + "/full.sh";
        File.WriteAllText(script, "#!/bin/sh\necho 'No space left on device' >&2\nexit 1\n");
        if (!OperatingSystem.IsWindows())
            File.SetUnixFileMode(script, UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.UserExecute);
        return script;
    }

    internal static void WithAlbum(string answer, Action<Album> test)
    {
        IHost real = NativeBridgeHelper.Host;
        var album = new Album(real, answer);
        NativeBridgeHelper.Host = album;
        try { test(album); }
        finally { NativeBridgeHelper.Host = real; }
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
