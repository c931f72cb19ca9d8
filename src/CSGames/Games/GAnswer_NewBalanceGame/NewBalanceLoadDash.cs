/*
 * Plays a balance game either for a host or alone. A host passes material as JSON text to setData
 * or setMiniGameData; alone, the first frame builds two sample rounds, sends them through
 * setMiniGameData and starts play. OnCreated stores the game in instance, and the static methods
 * reach the running game through it.
 */
using System.Globalization;

namespace CSGames;

/// <summary>Its material chooses the colour of each ball. Without a host it plays two rounds of its own.</summary>
public sealed class NewBalanceLoadDash : BalanceGame, IPlaysAlone
{
    static readonly (float Beats, string Picture)[][] testRounds =
    [
        [(3.5f, "three-and-a-half"), (3.5f, "three-and-a-half"), (3.5f, "three-and-a-half"),
            (2.5f, "two-and-a-half"), (4.5f, "four-and-a-half")],
        [(2, "half"), (1, "quarter"), (1, "quarter"), (3, "dotted-half"), (2, "half"), (4, "whole"), (1, "quarter")],
    ];

    public static NewBalanceLoadDash instance { get; private set; }

    /// <summary>
    /// Must be set before the first frame, because OnFirstFrame reads it once to decide whether to
    /// load the samples.
    /// </summary>
    public bool isAlone { get; set; }
    public override bool HasNoHost => isAlone;
    protected override string BallName => "NewdashedBG";

    /// <summary>
    /// Also true before a game has been created, when instance is still null.
    /// </summary>
    public static bool isSingleScene() => instance == null || instance.isAlone;
    public static NewBalanceLoadDash Create() => CreateHidden<NewBalanceLoadDash>(34);

    protected override void OnCreated()
    {
        base.OnCreated();
        instance = this;
    }

    protected override void OnFirstFrame()
    {
        if (!isAlone) return;
        setMiniGameData(TestMaterial(), "");
        BranchPlay();
    }

    static string TestMaterial()
    {
        // The invariant culture keeps the point in the number: 3.5f becomes "3.5" even where the
        // system writes "3,5".
        static JsonNode Note((float Beats, string Picture) note) => new JsonObject
        {
            ["url"] = $"{Platform.PackagedFolder}/samples/GAnswer_NewBalanceGame/{note.Picture}.png",
            ["value"] = note.Beats.ToString(CultureInfo.InvariantCulture),
        };
        var rounds = testRounds.Select(notes => new JsonObject
        {
            ["count"] = 2,
            ["material_data"] = new JsonArray([.. notes.Select(Note)]),
        });
        return new JsonObject { ["game_data"] = new JsonArray([.. rounds]) }.ToJsonString();
    }

    public void setData(string text, string label) => _InitData(JsonReading.Parse(text));

    protected override void _InitData(JsonNode node)
    {
        // Empty material only leaves a log entry; LoadAllmusical is not called for it.
        if (new GameMaterial(node).IsEmpty) log("数据问题");
        else LoadAllmusical(node);
    }

    public void setMiniGameData(string text, string label)
    {
        log("minigames.." + text);
        LoadMiniGameData(JsonReading.Parse(text));
    }

    // Without a live game these do nothing.

    static BalanceGame Live => instance;

    /// <summary>
    /// Hides the inherited method of the same name. Live has the base type, so the call inside
    /// binds to the inherited method and not to this one again.
    /// </summary>
    public static new void gameResult(int status, int score, int level, int passCut, int allCut)
    {
        if (Live != null) Live.gameResult(status, score, level, passCut, allCut);
    }

    public static new void SubmitResult(int status, int score, int level, int passCut, int allCut, Action onceagainCallback)
    {
        if (Live != null) Live.SubmitResult(status, score, level, passCut, allCut, onceagainCallback);
    }

    public static new void NextGames()
    {
        if (Live != null) Live.NextGames();
    }

    protected override int ColourOf(MuscialDate note, int next) => note.idx;

    /// <summary>The more candidates, the smaller the balls, and the more the given ones keep of their glow and ring.</summary>
    protected override void Dress(SceneObject home, bool isGiven, int candidates)
    {
        // Relies on the order of the children: the ring first, then the ball.
        SceneObject ring = home.Transform.Child(0).Object, ball = home.Transform.Child(1).Object;
        if (isGiven && candidates <= 4) home.Get<Image>().Color = Color.white.WithAlpha(0);
        // For a given ball, 4 candidates make the home image transparent and hide the ring, 5 only
        // hide the ring, and 6 leave both as they were.
        if (candidates > 5) return;
        ring.Active = !isGiven;
        ball.setSprite(ball.Get<Image>().Sprite);
    }
}
