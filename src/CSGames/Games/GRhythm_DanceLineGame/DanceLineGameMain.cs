using CSGames;

namespace DanceLineGame;

/// <summary>A line runs over a path that turns at every beat; the child taps to turn with it.</summary>
public sealed class DanceLineGameMain : LittleGameBase
{
    const int ReportedType = 37;

    /// <summary>0: the material of a lesson or of homework; 1: that of a mini-game.</summary>
    public int mode;
    public string gameId = "";
    public int material_id;

    DanceLineGameController Controller => Get<DanceLineGameController>();

    public void Init() => Controller.Init();
    public void SetInLiveMode(int value) => Controller.SetInLiveMode(value);

    protected override void _InitData(JsonNode node)
    {
        Init();
        // For a fall a show has a panel too, and for the older type every host.
        Controller.isMiniGame = baseData.inMiniGame || !gameInfo.ShowsOwnEnd || Object.GetInParents<GameShowScene>() != null;
        Take(GameMaterial.EntryOf(node));
    }

    void Take(JsonNode level)
    {
        mode = Material.IsGrouped ? 0 : 1;
        (gameId, material_id) = mode == 0 ? (baseData.game_id, baseData.material_id) : ("", -1);
        Controller.SetData(PathOf("bgt"), PathOf("bgMusic"), level.Text("title"),
            (float)level.Number("speed"), (float)level.Number("safeWidth"));
        Controller.registerGameResultCallback(OnResultCallback);

        string PathOf(string key) => level.Text(key) == "" ? "" : LessonUtil.URLtoLessonPath(level.Text(key), false);
    }

    /// <summary>After a fall.</summary>
    public void TryAgain()
    {
        Choose(true);
        Controller.GameReset();
        Controller.GameStart();
    }

    protected override void _BranchPlay() => Controller.GameStart();
    protected override void _BranchPause() => Controller.GamePause();
    protected override void _BranchBack() => Controller.Free();
    protected override void OnEnabled() => Controller.SetEveriment(true);
    protected override void OnLeft() => BranchBack();

    protected override void OnFrame()
    {
        if (IsRoundOver) return;
        if (Keys.WentDown("A"))
        {
            Choose(true);
            Controller.GameStart();
        }
        if (Keys.WentDown("B"))
        {
            Choose(false);
            Controller.GamePause();
        }
    }

    public void OnResultCallback(
        int status, int score, int level, int passCut, int allCut, int mode, string text1, string text2, int showIntegralTime, int integral)
    {
        var data = new JsonObject
        {
            ["total_time"] = Controller.gameTime,
            ["game_type"] = ReportedType,
            ["game_id"] = gameId,
            ["mode"] = this.mode,
            ["uid"] = UserHelper.Instance.UID,
            // Results wait in plain files until they are sent.
            ["token"] = "",
            ["phone"] = UserHelper.Instance.TELPHONE,
            ["percentage"] = score,
        };
        _onResultCallback(status, score, level, passCut, allCut, mode, data.ToJsonString(), null, showIntegralTime, integral);
    }
}
