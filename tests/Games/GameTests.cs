using CSAppScripts;
using Desktop;
using SampleService;
using StageEngine;
using StgComm;
using Xunit;

namespace Games;

/// <summary>The program, started as a child starts it, with the menu in front. It stays open for all games, as on a long afternoon.</summary>
public sealed class Classroom : IDisposable
{
    readonly string folder = Directory.CreateTempSubdirectory("classroom").FullName;
    Player player;

    public Child Child { get; private set; }
    public Journal Journal => player.Service.Journal;
    public List<string> Faults { get; } = [];

    public Classroom() => Platform.Logged += Listen;

    void Listen(string text, Func<string> stack, LogKind kind)
    {
        if (kind == LogKind.Exception) lock (Faults) Faults.Add(text + "\n" + stack());
    }

    public static bool MenuIsInFront => CSceneManager.GetCurrentScene().Name == "MainUIScene";

    /// <summary>After a play that failed the program starts again.</summary>
    public void Enter()
    {
        if (player != null && MenuIsInFront && Faults.Count == 0) return;
        player?.Dispose();
        Faults.Clear();
        player = new Player(Options.Read(["--fast", "--seconds", "1", "--data", folder]));
        Child = new Child(player);
        player.Open();
        Child.WaitUntil(() => MenuIsInFront, "menu");
        bool isSignedIn = false;
        SignIn.Send("13800000000", "1234", (isIn, _) => isSignedIn = isIn);
        Child.WaitUntil(() => isSignedIn, "answer to the sign-in");
    }

    // With PICTURES=FOLDER in the environment every play leaves pictures there: of the start, of later and later touches and of the last one, of the result.

    static readonly string pictures = Environment.GetEnvironmentVariable("PICTURES");
    string play;

    public void TakePictures(GamePlay played)
    {
        if (string.IsNullOrEmpty(pictures)) return;
        play = $"{played.Type} {played.Story} ";
        int start = Child.Touched, next = 2;
        TakePicture("0");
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
        Directory.CreateDirectory(pictures);
        File.WriteAllBytes(Path.Combine(pictures, play + moment + ".png"), Drawing.TakePicture().ToPng());
    }

    public void Dispose()
    {
        player?.Dispose();
        Platform.Logged -= Listen;
        Directory.Delete(folder, true);
    }
}

[Collection("stage")]
public sealed class GameTests(Classroom room) : IClassFixture<Classroom>
{
    const string Panel = "LessonCompleteNewPanel2";

    static readonly GamePlay[] all =
    [
        .. typeof(GameTests).Assembly.GetTypes().Where(type => type.IsClass && type.IsAssignableTo(typeof(IGamePlays))).SelectMany(type => ((IGamePlays)Activator.CreateInstance(type)).Plays).OrderBy(play => play.Type),
    ];

    public static TheoryData<string> Plays => [.. all.Select(play => play.ToString())];

    [Theory, MemberData(nameof(Plays))]
    public void A_game_is_played_to_its_end_and_left(string name)
    {
        GamePlay play = all.First(p => p.ToString() == name);
        room.Enter();
        Child child = room.Child;
        RandomSource.Seed(1);
        room.Journal.Clear();

        Assert.True(GameCatalog.Open(play.Type), $"No sample.json plays type {play.Type}.");
        child.WaitUntil(() => LittleGame != null && LittleGame.IsRunning, "game");
        child.Wait(0.5f);
        room.TakePictures(play);
        play.Play(child);

        child.Touching = null;
        child.Find(Panel + "/View/Continue");
        child.WaitUntil(() => room.Journal.For("play_score").Length > 0, "result at the service");
        JournalEntry post = room.Journal.For("play_score")[^1];
        Assert.Equal(play.Result, string.Join(' ', play.Result.Split(' ').Select(field => field.Split('=')[0]).Select(field => $"{field}={post[field]}")));

        child.Wait(1.5f);
        room.TakePicture("result");
        child.Tap(Panel + "/View/Again");
        child.Wait(1);
        Assert.False(child.Sees(Panel));
        Assert.True(LittleGame.IsRunning);

        child.Tap("Canvas/Back");
        child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        child.Wait(0.2f);
        Assert.True(LittleGame == null, "The game is still there.");
        Assert.True(room.Faults.Count == 0, string.Join('\n', room.Faults));
    }

    static CSGames.LittleGameBase LittleGame => SceneObject.FindComponent<CSGames.LittleGameBase>();
}
