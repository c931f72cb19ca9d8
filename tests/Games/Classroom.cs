using CSAppScripts;
using CSUtils;
using Desktop;
using MusicEngine.Audio;
using SampleService;
using StageEngine;
using StgComm;
using StgUtils;
using Xunit;

namespace Games;

/// <summary>
/// The program, started as a child starts it, with the menu in front. It stays open for all games, as on a long afternoon.
/// </summary>
public sealed class Classroom : IDisposable
{
    readonly string folder = Directory.CreateTempSubdirectory("classroom").FullName;
    DesktopApp app;
    /// <summary>The one that opened the window and alone can draw in it. Now and then the tests go on on another.</summary>
    Thread thread;

    /// <summary>With LOUDSPEAKER=1 in the environment the microphone hears all that the program plays.</summary>
    public static readonly bool HearsItself = Environment.GetEnvironmentVariable("LOUDSPEAKER") == "1";

    /// <summary>With SCREEN=1024x768 in the environment the games are played on a tablet.</summary>
    static readonly string[] screen = Environment.GetEnvironmentVariable("SCREEN")?.Split('x');

    public Child Child { get; private set; }
    public LocalService Service => app.Service;
    public Journal Journal => Service.Journal;
    public List<string> Faults { get; } = [];
    /// <summary>Why the last game did not open.</summary>
    public string Refusal { get; private set; }

    /// <summary>A game that was changed is played as it is now.</summary>
    static Classroom() => new ContentBuild.Workshop(ContentBuild.Paths.FindRoot()).Build(false);

    public Classroom()
    {
        Platform.Logged += Listen;
        CLog.onLogEvent += Listen;
    }

    static Classroom entered;

    /// <summary>A field of the result that reached the service last, for plays that check on their way.</summary>
    public static string Posted(string field) => entered.Journal.For("play_score")[^1][field];

    /// <summary>For games that send several results, which may pass each other on their way.</summary>
    public static bool HasPosted(string fields) => entered.Journal.For("play_score")
        .Any(post => fields.Split(' ').Select(field => field.Split('=')).All(field => post[field[0]] == field[1]));

    void Listen(string text, Func<string> stack, LogKind kind)
    {
        if (kind == LogKind.Exception) lock (Faults) Faults.Add(text + "\n" + stack());
    }

    /// <summary>What the app catches itself, in a delay's callback for one, is a fault too.</summary>
    void Listen(byte type, string tag, string time, string text, LogStack stack, string color)
    {
        if (tag == nameof(CSGames.BadMaterial)) Refusal = text;
        if (type == TLogType.Exception && text.Contains("Exception")) lock (Faults) Faults.Add($"{tag}: {text}\n{stack.Text}");
    }

    public static bool MenuIsInFront => CSceneManager.GetCurrentScene().Name == "MainUIScene";

    /// <summary>After a play that failed, and on another thread, the program starts again.</summary>
    public void Enter(Appersion edition = Appersion.StandardEdition)
    {
        if (app == null || !MenuIsInFront || Faults.Count > 0 || thread != Thread.CurrentThread) Start();
        // What the last test has sent arrives before this one reads the journal.
        BackgroundWork.Settle();
        (entered, ApplicationData.Instance.appType, Refusal) = (this, edition, null);
        Preferences.Set(StaveGuide.verticalTipsFlag, 1);
        Preferences.Set(StaveGuide.buttonTipsFlag, 1);
        var device = (ManualAudioDevice)AudioSystem.Device;
        (device.HearsItself, device.EchoDelay) = (HearsItself, HearsItself ? 0.03 : 0);
    }

    void Start()
    {
        // What a failed play left unsent would be sent in the next.
        if (app != null) CFile.DeleteDir(Platform.DataFolder + "/_CourseFailReUpload", null);
        app?.Dispose();
        Faults.Clear();
        app = new DesktopApp(Options.Read(["--fast", "--seconds", "1", "--data", folder]));
        thread = Thread.CurrentThread;
        if (screen != null) Platform.SetScreen(int.Parse(screen[0]), int.Parse(screen[1]));
        Child = new Child(app);
        app.Open();
        StartAdvertPanel.CloseOpenState(false);
        Child.WaitUntil(() => MenuIsInFront, "menu");
        SignIn();
    }

    /// <summary>Makes a homework's game, which has not begun yet, anew and tells it that it is hosted in another way.</summary>
    public void HostAs(CSGames.LittleGameMode mode, int type)
    {
        Child.WaitUntil(() => CSGames.LittleGameBase.GetCurrGame(type) != null, "game");
        var host = SceneObject.FindComponent<CSGames.HomeWorkScene>();
        CSGames.LittleGameBase.Remove(type, true);
        Child.Wait(0.02f);
        host.HostingMode = mode;
        host.showGame(type, host.gameData);
    }

    /// <summary>Ends the program and starts it again with the same files.</summary>
    public void Restart(Action between)
    {
        app.Dispose();
        app = null;
        between();
        Enter();
    }

    public void SignIn(string phone = "13800000000")
    {
        bool isSignedIn = false;
        CSAppScripts.SignIn.Send(phone, "1234", (isIn, _) => isSignedIn = isIn);
        Child.WaitUntil(() => isSignedIn, "answer to the sign-in");
    }

    // With PICTURES=FOLDER in the environment every play leaves pictures there:
    // of the start, of later and later touches and of the last one, of the result.

    static readonly string pictures = Environment.GetEnvironmentVariable("PICTURES");
    string play;

    /// <summary>Watches what is left of a lesson whose practices were passed, and leaves it by its end panel.</summary>
    public void FinishLesson(string id)
    {
        const string Continue = "LessonCompleteNewPanel2/View/Continue";
        MediaPlayer film = SceneObject.FindComponent<CSGames.LessonPlayer>().Object.GetInChildren<MediaPlayer>(true);
        bool IsOver() => film.CurrentTimeMs > film.DurationMs - 100;
        Child.Wait(0.5f);
        Child.WaitUntil(() => !film.IsPlaying, "end of the film", 60);
        // A lesson waits at its last event.
        if (!IsOver())
        {
            if (!Child.Sees("controlContentNode")) Child.Tap("videoContentNode");
            Child.Tap("bottomNode/playButton");
        }
        Child.WaitUntil(() => IsOver() && Child.Sees(Continue), "end panel", 60);
        Child.Wait(0.5f);
        Child.Tap(Continue);
        Child.WaitUntil(() => MenuIsInFront, "menu");
        Assert.Equal(1, CSAppScripts.LessonCatalog.ProgressOf(id));
        Assert.Empty(Faults);
    }

    /// <summary>Scrolls the menu to a tool and opens it.</summary>
    public void TapTool(string name)
    {
        SceneObject tools = Child.Find("ToolRow/Tools");
        SceneObject card = tools.getChildren().Find(tool => tool.GetAllInChildren<Text>().Any(text => text.Value == name));
        float along = card.Transform.SiblingIndex / (tools.Transform.ChildCount - 1f);
        tools.Transform.Parent.Get<ScrollView>().NormalizedPosition = new Vector2(along, 1);
        Child.Wait(0.5f);
        Child.Tap(card);
    }

    public void TakePictures(GamePlay played)
    {
        if (string.IsNullOrEmpty(pictures)) return;
        play = $"{played.Type} {played.Story} ";
        int start = Child.Touched, next = 2;
        TakePicture("0");
        Child.Posing = TakePicture;
        Child.Touching = () =>
        {
            TakePicture("last");
            if (Child.Touched - start < next) return;
            TakePicture($"{next}");
            next *= 2;
        };
    }

    public void TakePicture(string moment)
    {
        if (string.IsNullOrEmpty(pictures)) return;
        play ??= "";
        Directory.CreateDirectory(pictures);
        File.WriteAllBytes(Path.Combine(pictures, play + moment + ".png"), Drawing.TakePicture().ToPng());
    }

    /// <summary>Back to the menu, whatever is open.</summary>
    public void Leave()
    {
        while (!MenuIsInFront) { CSceneManager.BackScene(); Child.Wait(0.3f); }
    }

    /// <summary>Another window comes in front for a moment.</summary>
    /// <param name="after">So long the child looks before it does something.</param>
    public void SwitchWindow(Action meanwhile = null, float after = 0.5f)
    {
        app.Loop.Focus(false);
        Child.Wait(0.5f);
        meanwhile?.Invoke();
        app.Loop.Focus(true);
        Child.Wait(after);
    }

    public void Minimise(float after = 0.5f)
    {
        app.Loop.Pause(true);
        Child.Wait(0.5f);
        app.Loop.Pause(false);
        Child.Wait(after);
    }

    public void Dispose()
    {
        app?.Dispose();
        Platform.Logged -= Listen;
        CLog.onLogEvent -= Listen;
        Directory.Delete(folder, true);
    }
}
