/*
 * Turns a material into rounds of score and music, and decides after each round what comes next.
 * Read either restarts the current round or lets Begin and Init build the list and a new run. When
 * a round ends, OnGameOver closes its count and hands over to CheckGameNum in a course or
 * EnterGame in a mini-game; these load another round through EnterNextGame or send the result. The
 * counts correctNum and beatCount belong to one round and are cleared by Reset, so they must be
 * read before the next round is loaded.
 */
using System.Globalization;

namespace CSGames;

// From round to round, and the result. In a course a failed round comes again; in a mini-game the child chooses after each.
public sealed partial class PlayDrumGameLayer
{
    /// <summary>
    /// Applies only to materials with several rounds; ResetIndex allows a single round none.
    /// </summary>
    const int MostReplays = 2;
    /// <summary>The setting that names the material for <see cref="Request"/>.</summary>
    const string RequestedMaterial = "drum_material_id";

    [TemplateField] SceneObject overGamePanel;
    [TemplateField] Text overText;

    OpernGameData[] opernGameDatasArr = [];
    (string Score, string Music)[] rounds = [];
    StageRun<GameOverData> run = new(0, 0, 0, "");
    string sourceType = OpernGameData.CourseSource, curJson = "", game_Id = "";
    int round, game_Type1;
    float passPercentage;
    /// <summary>
    /// Set once the result is due. It keeps the host's play from starting a round, and makes Read
    /// begin anew even for the same material.
    /// </summary>
    bool isOver;

    bool IsCourse => sourceType == OpernGameData.CourseSource;
    /// <summary>
    /// With no beats judged the rate is 0 and not 0/0. The cap is needed because a heard note
    /// raises correctNum at once but beatCount only when it has passed the line: 3 right of 2
    /// counted gives 1.
    /// </summary>
    float Rate => beatCount == 0 ? 0 : Math.Min(1, (float)correctNum / beatCount);
    /// <summary>
    /// In a mini-game passPercentage is 0, so even a rate of 0 passes.
    /// </summary>
    bool IsPassed => Rate >= passPercentage;

    // The material

    protected override void _InitData(JsonNode node)
    {
        if (baseData.inMiniGame) setGameData(node);
        else setData(node);
    }

    public void setData(JsonNode node) => Read(node, OpernGameData.CourseSource);

    /// <summary>A mini-game has no pass mark, and may be nothing but its entries.</summary>
    public void setGameData(JsonNode node) => Read(node, OpernGameData.MiniGameSource);

    void Read(JsonNode node, string source)
    {
        string json = node?.ToJsonString() ?? "";
        // Must be worked out before the next line overwrites the values it compares. The same
        // material from the same source, not yet finished, keeps its round and its run, and only
        // the current round starts over.
        bool goesOn = json != "" && json == curJson && source == sourceType && !isOver;
        (curJson, sourceType, isOver) = (json, source, false);
        if (goesOn) Reset();
        else Begin(node);
        // Comes after the strip has been drawn again, so that its beats and measures are shown and
        // the counts in the text are the cleared ones.
        ShowOverPanel(false);
    }

    void Begin(JsonNode node)
    {
        // A passRate of 80 becomes 0.8. IsCourse goes by sourceType, which Read has set before
        // this call.
        passPercentage = IsCourse ? (float)node.Number("passRate") / 100 : 0;
        videoplay.Active = guide_video_url != "";
        Init(node is JsonArray ? node : node.At("game_data"));
    }

    public void Init(JsonNode entries)
    {
        opernGameDatasArr = OpernGameData.ReadAll(entries);
        // Zip stops at the shorter list, so an entry with three scores and two pieces of music
        // gives two rounds. An entry that needs no music must still have an item for each score.
        rounds = [.. opernGameDatasArr.SelectMany(game => game.bgtUrlArr.Select(Local).Zip(game.voiceUrlArr.Select(Local)))];
        JsonNode last = entries.Items().LastOrDefault();
        (game_Id, game_Type1) = (last.Text("game_id"), last.Int("game_type"));
        // Needs rounds, game_Id and game_Type1, which the new run takes over, and must come before
        // GetCurrentData, which reads round. With no rounds at all the score path is empty, and
        // initData falls back on the packaged demo.
        ResetIndex();
        (string score, string music) = GetCurrentData();
        initData(score, music);
    }

    public void ResetIndex()
    {
        run = new(rounds.Length, passPercentage, game_Type1, game_Id, rounds.Length <= 1 ? 0 : MostReplays);
        round = 0;
    }

    (string Score, string Music) GetCurrentData() => round < rounds.Length ? rounds[round] : ("", "");

    /// <summary>For developers: the last score of a material of the service, in place of the one that is shown.</summary>
    public void Request()
    {
        Dictionary<string, string> fields = new() { ["material_id"] = AppConfig.GetStr(RequestedMaterial) };
        APIRequest.Create("").Send(APIRequest.kHttpMethodPOST, "game_material/", fields, (_, isSuccess, text) =>
        {
            // The answer may arrive after the game object has been destroyed.
            if (this == null) return;
            // Only an error of 0 leads on to Fetch; a missing field reads as -1 and counts as a
            // failure.
            JsonNode answer = JsonReading.Parse(text);
            if (!isSuccess) log("连接失败");
            else if (answer.Int("error", -1) != 0) log("error不等于1");
            else Fetch(answer.At("data").At("game_data"));
        });
    }

    void Fetch(JsonNode entries)
    {
        opernGameDatasArr = OpernGameData.ReadAll(entries);
        string[] bgtUrlList = opernGameDatasArr.LastOrDefault()?.bgtUrlArr ?? [];
        // The list gives only the number of rounds; each is set to the packaged score without
        // music. The downloaded score goes to initData directly.
        rounds = [.. bgtUrlList.Select(_ => (Platform.PackagedFolder + "/bgt/test74.bgt", ""))];
        ResetIndex();
        FileUtil_Piano.downloadBgt(bgtUrlList.LastOrDefault() ?? "", (_, isSuccess, _, path) =>
        {
            if (this == null) return;
            log(isSuccess ? "download ok " + path : "download failed");
            if (isSuccess) initData(path, " ");
        });
    }

    // The end of a round

    protected override void OnGameOver()
    {
        // Closes every stroke still open, so that beatCount covers the whole rhythm before the
        // rate is read. With three hits and two strokes still open, of one beat each, the rate
        // would otherwise be 3/3 instead of 3/5.
        PassMissed(float.MaxValue);
        Pause();
        if (IsCourse) CheckGameNum();
        else EnterGame();
    }

    void CheckGameNum()
    {
        // Kept here because EnterNextGame leads to Reset, which clears the counts. Read after
        // that, IsPassed would judge the new round.
        bool isPassed = IsPassed;
        if (run.GoOn(isPassed, Rate))
        {
            // Has to come before the words below, since Reset puts the task text in the same
            // place.
            EnterNextGame(run.Order.Current);
            if (run.Order.IsRetry) run.Order.Announce(Object);
            else Say(isPassed ? "真棒！休息一下，下一段马上开始。" : StageOrder.RestWords);
        }
        else if (rounds.Length > 1) Report();
        else
        {
            End();
            // A material with a single round sends its stars twice, as getStar and as integral.
            PostToServer(run.Stars, null, false, run.Stars, run.Json);
        }
    }

    void EnterNextGame(int index)
    {
        round = index;
        (string score, string music) = GetCurrentData();
        initData(score, music);
        // A course rests before the count; in a mini-game the child has just chosen to go on, so
        // the count starts at once.
        if (IsCourse) ContinueGame();
        else countDownPanel.Start();
    }

    void ContinueGame() => After(StageOrder.Rest, countDownPanel.Start);

    void EnterGame()
    {
        // The mark belongs to the round, while the rate below is noted at each end, so a round
        // played twice has one mark and two rates. The check covers a material without rounds,
        // where round 0 has no place in the record.
        if (round < rounds.Length) run.Record.Mark(round, IsPassed);
        run.Note(Rate);
        // Without a pass mark nobody fails.
        if (round + 1 >= rounds.Length) Report();
        else ShowOverPanel(true);
    }

    void ShowOverPanel(bool isShown)
    {
        overGamePanel.Active = isShown;
        // The strip draws these in front of everything else in the game.
        mnLayer.hiddenBeatNode(isShown);
        mnLayer.hiddenMeasureNode(isShown);
        // Round counts from 0, so the second round has round 1 and is shown as 2. The text must be
        // made before Reset clears correctNum.
        overText.Value = string.Create(CultureInfo.InvariantCulture, $"第 {round + 1} 段，敲对了 {correctNum} 个音符");
        controls.ShowOver(isShown);
        SetIsHidePauseButton(isShown);
    }

    public void BackGame() => log("离开游戏");

    public void OnClick(string button)
    {
        if (button == "BackBtn") BackGame();
        if (button is not ("NextBtn" or "RestartBtn")) return;
        ShowOverPanel(false);
        // The next index is in range, because EnterGame shows the panel only while another round
        // follows.
        if (button == "NextBtn") EnterNextGame(round + 1);
        else
        {
            // Reset brings back the same round with its counts cleared, and Play starts it without
            // a count.
            Reset();
            Play();
        }
    }

    // Results

    void End()
    {
        isOver = true;
        controls.ShowOver(true);
        SetIsHidePauseButton(true);
    }

    void Report()
    {
        End();
        string rate = run.Rate.ToString(CultureInfo.InvariantCulture);
        // The rate comes from the run, but correctNum is that of the last round played, since each
        // Reset clears it.
        _onResultCallback(run.Status, correctNum, 0, run.Order.Passed, rounds.Length, 0, run.Json, rate, -1, 0);
    }

    /// <param name="endAction">Run by the host when the child goes on to the next question.</param>
    public void PostToServer(int starNumber, Action endAction, bool isCanNextQuestion, int integral, string gameoverData)
    {
        // The edition chooses which of the host's callbacks receives the result; the fields are
        // the same for both.
        bool isInstitution = ApplicationData.Instance.appType == Appersion.InstitutionEdition;
        GameEnd(new GameResultInfo
        {
            status = run.Status,
            score = correctNum,
            level = 0,
            mode = ResultMode.Usual,
            integral = integral,
            getStar = starNumber,
            allCut = rounds.Length,
            isCanNextQuestion = isCanNextQuestion,
            nextQusetion = endAction,
            jsonData = gameoverData,
            resultCallType = isInstitution ? EGameResultCallType.onResultCallback : EGameResultCallType.onResultCallback_2021,
        });
    }
}
