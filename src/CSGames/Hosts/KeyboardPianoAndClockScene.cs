using com.quorble.Audio;

namespace CSGames;

/// <summary>The practice on piano or desk bells, outside a lesson. Its results are kept under the lesson's id.</summary>
public sealed class KeyboardPianoAndClockScene : RewardingHost
{
    public const int FullStars = 3;

    /// <summary>The stars that the child has for this piece; with fewer than three, rhythm mode begins slowly.</summary>
    public static int integral { get; private set; } = FullStars;
    /// <summary>The practice that is open runs in this scene.</summary>
    public static bool isQuPuScene { get; private set; }
    public bool StartsInRhythm => Number(Parameter("gameMode")) != 0;

    KeyboardPianoAndClockPractice keyboardGame => LittleGameBase.GetCurrGame(gameType) as KeyboardPianoAndClockPractice;

    protected override string Tag => "KeyboardPianoAndClockScene";
    protected override LittleGameMode Mode => LittleGameMode.None;
    protected override string PostedUnder => lessonId;
    protected override APMode Hearing =>
        APMode.APMode_Flow | APMode.APMode_Tune | APMode.APMode_Chord | APMode.APMode_RecordVolume | APMode.APMode_RecordStream;
    protected override string PanelScreen => Tag;

    protected override void OnFirstFrame()
    {
        lessonId = Parameter("lessonId");
        isQuPuScene = true;
        integral = int.TryParse(Parameter("integral"), out int stars) ? stars : FullStars;
        JsonNode data = JsonReading.Parse(Parameter("gameData")).At("data"), material = data.At("materials").At(0);
        if (material.At("game_group") is not JsonObject group)
        {
            BadMaterial.Tell(Object, "数据异常");
            return;
        }
        (gameType, materialId, type) = (group.At("game_data").At(0).Int("game_type"), data.Text("id"), "game");
        gameData = material.AsText();
        (LessonData.Instance.type, LessonData.Instance.lessonId) = (0, lessonId);
        initAudio();
        StartGame();
        IntegralDataHandle._GetSceneSign(() => GetCurrencyInfo());
    }

    protected override void OnLeft() => isQuPuScene = false;

    protected override void OnDestroyed()
    {
        integral = FullStars;
        base.OnDestroyed();
    }

    protected override void Lend() => LittleGameBase.registerGameResultCallback_2021(gameType, onResultCallback_2021);
    protected override void GoOn() => Leave();

    public void onResultCallback_2021(GameResultInfo info)
    {
        if (IsLoggedIn(info.isPostToServer) && info.isPostToServer)
            postToServer(ResultPost.OfQuestion(info) with { answer = (_, _) => ShowResultPanel(info) });
    }

    /// <summary>In the mode, with the hand and on the instrument that the child chose.</summary>
    public override void replay() => keyboardGame.PlayAgain();

    void ShowResultPanel(GameResultInfo info)
    {
        ResultPanel panel = PanelOf(info);
        if (info.ResulType == 3) panel.Reviewing(info).Show(ResultPanel.WithRatings, Transform);
        else panel.Show(place: Transform);
    }
}
