/*
 * Runs one visit to a show. The first frame picks a level from the scene parameters, builds the
 * material of one game or of the whole level, and starts it; each start passes through Lend, which
 * registers the callbacks. Question results gather in onResultRecord until the last goes to
 * onResultCallback, which posts it and opens the dialog. From there GoOn swaps in the next game on
 * this screen, opens the next level through the loading scene, or leaves. The branches hang on
 * data_type; level_index is the place of the game, select_index that of the level, both from 0.
 */
namespace CSGames;

/// <summary>Plays a show: levels of games of one type. The host makes each game's material from the show's document.</summary>
public sealed class GameShowScene : GameHost
{
    /// <summary>What one visit plays: a single game, a level game by game, or a level at once.</summary>
    const string OneGame = "0", GameByGame = "1", WholeLevel = "2";

    /// <summary>Tells the next level that one before it could not be played.</summary>
    const string Gap = "hasGap";

    string game_id, data_type, level_number;
    int level_count, game_count, level_index, select_index;
    JsonNode level;
    /// <summary>A game or level before this one could not be played.</summary>
    bool hasGap;
    /// <summary>The most that a question of this game has earned; -1 without any.</summary>
    int stars;

    protected override string Tag => "GameShowScene";
    protected override string GuideVideoSeen => "MiniGame_GuideVideo_";
    protected override bool Greets => true;
    /// <summary>
    /// Closing the screen then skips BranchBack, so it draws no late result from a game that
    /// answers being left.
    /// </summary>
    protected override bool BacksWhenDestroyed => false;
    protected override HostKind Kind => HostKind.Show;
    protected override bool CountsAllGames => true;

    protected override void OnFirstFrame()
    {
        (jsonData, data_type, game_id) = (Parameter("jsonData"), Parameter("data_type"), Parameter("game_id"));
        hasGap = Parameter(Gap) != "";
        JsonNode show = JsonReading.Parse(jsonData).At("data");
        // A missing or unreadable select_index gives no level, rather than level 0, and ends in
        // the message below.
        level = int.TryParse(Parameter("select_index"), out select_index) ? show.At("data").At(select_index) : null;
        if (level == null)
        {
            BadMaterial.Tell(Object, "The show has no such level.");
            return;
        }
        (gameType, level_count, game_count) = (show.Int("game_type"), show.At("data").Items().Count(), level.Int("count"));
        ReadGuides(level);
        int start = show.Int("index");
        // An index at or past the end begins at 0: with 3 games, 2 starts the last one and 3 the
        // first.
        gameData = genGameData(start < (PlaysSingleGames ? game_count : level_count) ? start : 0);
        CLog.i(Tag, $"game_id={game_id}, gameType={gameType}, data_type={data_type}, index={level_index}, "
            + $"select_index={select_index}, level_number={level_number}, ");
        initAudio();
        StartGame();
    }

    bool PlaysSingleGames => data_type is OneGame or GameByGame;

    public string genGameData(int position)
    {
        level_index = position;
        // A whole level is posted under the level_number of its first game, whatever the position.
        JsonNode games = level.At("game_data"), game = games.At(PlaysSingleGames ? position : 0);
        level_number = game.Text("level_number");
        // Cloned because a JSON node can have only one parent, and level must stay whole for the
        // next game.
        JsonNode played = PlaysSingleGames ? new JsonArray(game?.DeepClone()) : games?.DeepClone();
        return new JsonObject
        {
            ["game_type"] = level.At("game_type")?.DeepClone(),
            ["game_group"] = new JsonObject { ["game_data"] = played },
        }.ToJsonString();
    }

    protected override void Lend()
    {
        // A replay or the next game also comes through here, and so keeps no stars from the one
        // before.
        stars = -1;
        LittleGameBase.SetOnPlayCtrlClick(gameType, onPlayCtrlClick);
        LittleGameBase.NextCallBack(gameType, GoOn);
        LittleGameBase.registerGameResultCallback(gameType, onResultCallback);
        LittleGameBase.registerGameResultCallback2(gameType, onResultRecord);
        LittleGameBase.registerGameResultCallback_2021(gameType, onResultRecord);
        LittleGameBase.registerReplayCallback(gameType, replay);
    }

    protected override void OnFrame()
    {
        if (IsDeveloperKey("A")) onResultCallback(0, 0, 0, 0, 1, 0, "", "", 0, 0);
        if (IsDeveloperKey("B")) onResultCallback(1, 0, 0, 0, 1, 0, "", "", 0, 0);
    }

    public void onResultCallback(
        int status, int score, int level, int passCut, int allCut, int mode, string resultJsonData, string liveResultData,
        int contentType, int integral)
    {
        if (mode == ResultMode.PostOnly || !IsLoggedIn()) return;
        postToServer(status, score, resultJsonData);
        showResultDialog(status);
    }

    /// <summary>A show asks for nothing between the questions of a game, and counts the whole.</summary>
    void onResultRecord(GameResultInfo info)
    {
        info.RunEndAct();
        stars = Math.Max(stars, info.getStar);
        // Questions before the last are not posted; only their best stars live on, for the dialog.
        if (info.isCanNextQuestion) info.nextQusetion?.Invoke();
        else onResultCallback(
            info.status, info.score, info.level, info.passCut, info.allCut, info.mode, info.jsonData, info.liveResultData,
            info.showIntegralTime, info.integral);
    }

    /// <summary>
    /// The index counts from 1 only game by game: the second game sends 2, the second level 1.
    /// </summary>
    public void postToServer(int status, int score, string resultJsonData) =>
        GameDataUnUploadManager.Post("mini/upload_data/", new()
        {
            ["score"] = Text(score),
            ["completed_status"] = Text(status),
            ["game_id"] = game_id,
            ["level_id"] = level_number,
            ["index"] = Text(data_type switch { GameByGame => level_index + 1, WholeLevel => select_index, _ => level_index }),
            ["raw"] = resultJsonData,
        });

    /// <summary>
    /// Judges the position, not the result: with 3 games, level_index 2 gives 3 &gt;= 3.
    /// </summary>
    public bool allGameLevelPassed() => data_type switch
    {
        OneGame => true,
        GameByGame => level_index + 1 >= game_count,
        WholeLevel => select_index + 1 >= level_count,
        _ => false,
    };

    /// <summary>
    /// After a failure or at the end, Leave replaces GoOn, so the child cannot move on past a
    /// failed game.
    /// </summary>
    public void showResultDialog(int status)
    {
        // Stars of -1 mean that none were reported, which is not weak. A weak pass still leads to
        // the next game, but its text must be chosen before the one for status 0.
        bool goesOn = status == 0 && !allGameLevelPassed(), isWeak = status == 0 && stars is 0 or 1;
        string text = status switch
        {
            _ when isWeak => "继续努力呦！",
            0 => goesOn || hasGap ? "恭喜你 已经过关了！" : "恭喜你 已经全部通关了！",
            1 => "啊哦，时间用完了哦",
            _ => "啊哦，挑战失败了！",
        };
        ResultPanel dialog = WordsFor(status) with
        {
            IsPassed = status == 0 && !isWeak,
            Words = "亲爱的同学\n" + text,
            GoOnText = goesOn ? "下一关" : "退出",
            AgainText = "再玩一次",
        };
        (goesOn ? dialog : dialog with { GoOn = Leave }).ShowWords("DialogPanel");
    }

    public override void OnBadMaterial()
    {
        // Set first, because the base may go on at once and hand the flag to the next level.
        hasGap = true;
        base.OnBadMaterial();
    }

    protected override void GoOn()
    {
        // The next game reuses this screen through replay, without the guide; a new level gets a
        // new scene, so hasGap travels as a parameter.
        if (allGameLevelPassed() || data_type is not (GameByGame or WholeLevel)) Leave();
        else if (data_type == GameByGame)
        {
            gameData = genGameData(level_index + 1);
            replay();
        }
        else LoadResourceScene.OpenInstead(new()
        {
            ["redirect"] = "GameShowScene",
            ["jsonData"] = jsonData,
            ["game_id"] = game_id,
            ["select_index"] = Text(select_index + 1),
            ["data_type"] = data_type,
            [Gap] = hasGap ? "1" : "",
        });
    }
}
