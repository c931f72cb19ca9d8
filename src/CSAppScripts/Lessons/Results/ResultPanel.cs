using StageEngine;

namespace CSAppScripts;

/// <summary>What the child may do next within a game.</summary>
public enum NextStep { None, Question, SecondTry }

/// <summary>
/// The panel after a game or practice. The scripts that draw it get a table with small numbers as keys, which stand here alone.
/// </summary>
/// <param name="Stars">-1 for none.</param>
/// <param name="GoOn">To what follows the game.</param>
/// <param name="Again">Begins the game anew.</param>
public sealed record ResultPanel(int Stars, Action GoOn, Action Again, NextStep Next, CoinsWon Coins)
{
    public const string Usual = "LessonCompleteNewPanel2", WithRatings = "LessonCompleteNewPanel3", WithScore = "PianoResultRankPanel";
    /// <summary>The panels report their button by its index.</summary>
    public const int AgainButton = 2;
    const int FullStars = 3;

    /// <summary>The screen that shows it.</summary>
    public string Screen { get; init; }
    /// <summary>On that screen, unless the call that shows the panel names another one.</summary>
    public Transform Place { get; init; }
    /// <summary>Who has not passed is offered to skip.</summary>
    public bool IsPassed { get; init; } = true;
    /// <summary>The lesson goes on only after a pass, so there is nothing to skip either.</summary>
    public bool IsHeld { get; init; }
    public string GoOnText { get; init; }
    public string AgainText { get; init; } = "再来一次";
    /// <summary>A title in place of the usual one; dialogs say the whole result in it.</summary>
    public string Words { get; init; }
    public string Voice { get; init; }
    public string TipVideo { get; init; }
    public string Tip { get; init; }
    /// <summary>To the next question or the second try.</summary>
    public Action NextQuestion { get; init; }
    /// <summary>Leaves the game and what follows it. Else the back arrow leaves the lesson, or goes on when that is the only way.</summary>
    public Action Leave { get; init; }
    /// <summary>One more thing to do. Without a text it is sharing; a text alone names the button that leads to the next question.</summary>
    public (string Text, Action<SceneObject> Do) Extra { get; init; }
    public (string Passed, string Failed) Pictures { get; init; }
    public bool IsKeyboardGame { get; init; }
    /// <summary>At the end of a lesson, what its panel is told besides.</summary>
    public Dictionary<object, object> Lesson { get; init; }
    /// <summary>A run whose recording, ratings and coloured score the panel shows.</summary>
    public GameResultInfo Reviewed { get; init; }
    /// <summary>Hears that the panel is there: then the game shows its coloured notes below it.</summary>
    public Action Shown { get; init; }

    /// <param name="isOnlyHeard">Nothing but the microphone judges the game, which gives one star also for silence.</param>
    public static ResultPanel Of(GameResultInfo info, Action goOn, Action again, CoinsWon coins, bool isOnlyHeard = false) =>
        new(info.getStar, goOn, again, info.Next, coins)
        {
            IsPassed = info.status == 0,
            Tip = info.status != 0 || (isOnlyHeard || info.isOnlyHeard) && info.getStar <= 1 ? VoiceMeter.Help : null,
            NextQuestion = info.nextQusetion ?? again,
            Extra = info.isShowButton > 0 && info.shareBtnCallBack != null
                ? (info.nextBtnContentStr, _ => info.shareBtnCallBack())
                : default,
        };

    /// <summary>With all that a run has to look at and to listen to.</summary>
    public ResultPanel Reviewing(GameResultInfo info) => this with
    {
        Reviewed = info,
        Extra = info.isShowButton > 0 && info.shareBtnAction != null ? (info.nextBtnContentStr, info.shareBtnAction) : Extra,
    };

    public SceneObject Show(string panel = Usual, Transform place = null) => Open(panel, At(place), Table);

    /// <summary>What it offers depends on the lesson around it, which is not found while another screen covers it.</summary>
    /// <returns>Null when the panel waits for that one to go.</returns>
    static SceneObject Open(string panel, Transform place, Func<Dictionary<object, object>> table) =>
        PanelManager.ShowPanelOf(panel, place, () =>
        {
            ILessonScreen.TakeBackQuestion();
            return table();
        });

    /// <summary>A dialog tells the end in words, not in stars.</summary>
    public SceneObject ShowWords(string panel, Transform place = null) =>
        Open(panel, At(place), () => new(Table()) { [1] = IsPassed ? 1 : 2 });

    /// <summary>The panel that leaves room for a game's own score, and whose buttons belong to the game.</summary>
    public SceneObject ShowWithScore(GameResultInfo info, Action<int> pressed, Transform place = null) =>
        Open(WithScore, info.resultPanelParent == null ? At(place) : info.resultPanelParent.Transform, () => TableWithScore(info, pressed));

    Dictionary<object, object> TableWithScore(GameResultInfo info, Action<int> pressed)
    {
        Dictionary<object, object> table = Table();
        table["isShowShare"] = info.isShowShare;
        table["isShowPlayBgMusic"] = info.isShowPlayBgMusic;
        table["resultPanelParent"] = info.resultPanelParent;
        table["BtnOnClickCallBack"] = (Action<int>)(button =>
        {
            if (button == AgainButton) ILessonScreen.Open?.BeginRound();
            pressed?.Invoke(button);
        });
        table["score"] = info.score;
        table["rhythmRightPercent"] = info.rhythmRightPercent;
        table["pitchRightPercent"] = info.pitchRightPercent;
        table["OnShowResultComplete"] = info.OnShowResultComplete;
        return table;
    }

    /// <summary>A medal that was won is shown before what follows.</summary>
    public static void ShowMedal(string url, Action then, Transform place) =>
        PanelManager.ShowPanel("MedalDialogPanel", place, new Dictionary<object, object>
        {
            [2] = (Action)(() => then?.Invoke()),
            [3] = url,
        });

    Transform At(Transform place) => place == null ? Place : place;

    Dictionary<object, object> Table()
    {
        Dictionary<object, object> table = new()
        {
            [1] = Math.Min(Stars, FullStars),
            [2] = Words,
            [3] = GoOnText ?? (IsPassed || IsHeld ? "继续学习" : "跳过学习"),
            [4] = AgainText,
            [5] = (Action<int>)Press,
            [6] = Voice,
            [7] = 1,
            [8] = Pictures.Passed,
            [9] = Pictures.Failed,
            [10] = Coins.Total,
            [11] = Coins.Won,
            [12] = Coins.Instrument,
            [13] = Coins.IsSettled,
            [14] = (Action<SceneObject>)(label => CountUp(label, Coins.Total - Coins.Won, Coins.Total)),
            [15] = Screen,
            [16] = TipVideo,
            [17] = Tip,
            [18] = Lesson == null ? 1 : 0,
            [20] = Next == NextStep.Question,
            [21] = NextQuestion == null ? null : (Action)TakeNextQuestion,
            [22] = Coins.IsLimitReached,
            // On the way to its next question a game reports that it is not yet passed.
            ["passed"] = !IsHeld && (IsPassed || Next == NextStep.Question),
            ["held"] = IsHeld,
            ["second_try"] = Next == NextStep.SecondTry,
            ["OnShowResultComplete"] = Shown,
        };
        if (Leave != null) table["leave"] = Leave;
        else if (Lesson == null) AddWayBack(table);
        if (IsKeyboardGame) table[19] = 0;
        if (Extra.Do != null) (table[23], table[24]) = (1, Extra.Do);
        table[25] = Extra.Text;
        if (Reviewed != null) AddReview(table);
        if (Lesson != null)
        {
            // Its buttons have names of their own.
            table.Remove(3);
            table.Remove(4);
            foreach ((object key, object value) in Lesson) table[key] = value;
        }
        return table.Where(entry => entry.Value is not (null or "")).ToDictionary();
    }

    void AddReview(Dictionary<object, object> table)
    {
        table[26] = Reviewed.recordAudioUrl;
        table[27] = Reviewed.resultDataArr?.Index().ToDictionary(part => (object)(part.Index + 1), part => (object)part.Item);
        table[28] = Reviewed.panelShowAction;
        table[29] = Reviewed.musicLayerObj;
    }

    void AddWayBack(Dictionary<object, object> table)
    {
        bool isOver = Next == NextStep.None, isPass = isOver && IsPassed && !IsHeld;
        if (isPass) ILessonScreen.Open?.KeepPass();
        if (ILessonScreen.Open is not { } lesson) table["leave"] = isOver ? GoOn : null;
        // A practice that was passed counts, also for who leaves the lesson right after it.
        else table["askToLeave"] = (Action<Action>)(stay => lesson.AskToLeave(isPass ? GoOn : null, stay));
    }

    void Press(int button)
    {
        PanelManager.PopPanel();
        if (button != AgainButton)
        {
            GoOn?.Invoke();
            return;
        }
        ILessonScreen.Open?.BeginRound();
        Again?.Invoke();
    }

    void TakeNextQuestion()
    {
        NextQuestion?.Invoke();
        ILessonScreen.Open?.SetPracticeRunning(true);
    }

    /// <summary>Runs a label up to the new total.</summary>
    public static void CountUp(SceneObject label, int from, int to)
    {
        Text text = label == null ? null : label.GetInChildren<Text>(true);
        float shown = from;
        Tween.Value(() => shown, value =>
        {
            shown = value;
            if (text != null) text.Value = PracticeResults.Text((int)MathF.Floor(value));
        }, to, 0.3f, text);
    }
}
