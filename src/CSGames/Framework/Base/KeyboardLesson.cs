/*
 * Keeps the score, the clock and the input lock for games that derive from it. OnCreated finds the
 * widgets, and BeginRound then starts a fresh result and clock. During play, AnswerRight and
 * AnswerWrong update resultCall and level. PostGameResultToServer closes each question through
 * EndQuestion and adds the totals only with the last.
 */
using System.Globalization;

namespace CSGames;

/// <summary>
/// What the games about keys and fingers share: ten points for each right answer, a
/// cheer or an "uh-oh", a result with the points and the time.
/// </summary>
public abstract class KeyboardLesson : LittleGameBase
{
    const int PointsForRight = 10;
    protected const string RightSound = "/mp3/Game/PianoGame/ohYeah.mp3", WrongSound = "/mp3/Game/PianoGame/uhOh.mp3";

    public sealed class ResultCall
    {
        public int status, score, total_time, percentage, game_type, dragNum, wrongNum;
    }

    protected ResultCall resultCall = new();
    protected SceneObject background;
    /// <summary>Wrong answers in this question.</summary>
    protected int level;
    double _timeFlag;
    CanvasGroup inputGate;
    Text scoreText;

    /// <summary>
    /// An override must call this before using the gate, the background or the score, which are
    /// null until then.
    /// </summary>
    protected override void OnCreated()
    {
        inputGate = Object.GetOrAdd<CanvasGroup>();
        background = Object.getChildByName("Background");
        scoreText = background.getChildByName("PanelWidget/PanelScore").GetInChildren<Text>();
    }

    protected bool IsInputOpen => inputGate.BlocksHits;
    /// <summary>
    /// Sets both switches together, so IsInputOpen can judge by BlocksHits alone.
    /// </summary>
    protected void OpenInput(bool isOpen) => inputGate.BlocksHits = inputGate.Interactable = isOpen;

    protected void BeginRound(JsonNode node)
    {
        log(node?.ToJsonString() ?? "");
        // PostGameResultToServer reads level without resetting it, so a subclass that counts per
        // question must clear it between questions.
        level = 0;
        // A new object clears the points and counters of the last round. The percentage starts at
        // 100, and no method here changes it.
        resultCall = new() { game_type = baseData.game_Type, percentage = 100 };
        ShowScore();
        _timeFlag = Time.Now;
        MaterialPicture.ShowBackdrop(node.At("game_data").At(0).Text("bgImg"), background.Get<Image>());
    }

    protected void AddPoints()
    {
        resultCall.score += PointsForRight;
        // Must come before the new tween: ShowScore kills tweens on this text, so calling it
        // afterwards would stop the pulse just begun.
        ShowScore();
        Tween.Scale(scoreText.Transform, 2, 0.2f).Loops(2, LoopKind.ThereAndBack).OnEnd(() => scoreText.Transform.LocalScale = Vector3.one);
    }

    void ShowScore()
    {
        scoreText.Value = resultCall.score.ToString(CultureInfo.InvariantCulture);
        // An interrupted pulse would leave the text enlarged, so the scale is put back by hand.
        Tween.Kill(scoreText.Transform);
        scoreText.Transform.LocalScale = Vector3.one;
    }

    protected void AnswerRight()
    {
        AddPoints();
        AudioManager.Instance.PlayOneShot(Platform.PackagedFolder + RightSound);
    }

    protected void AnswerWrong()
    {
        // Wrong answers cost no points; they only raise the count handed to EndQuestion.
        level++;
        AudioManager.Instance.PlayOneShot(Platform.PackagedFolder + WrongSound);
    }

    /// <summary>Ends a question, or with the last one the round.</summary>
    /// <param name="next">Shows the next question.</param>
    protected void PostGameResultToServer(bool isLast, Action next)
    {
        if (!isLast)
        {
            // Between questions only the count of wrong answers and the next step are passed on,
            // without score or details.
            EndQuestion(level, next);
            return;
        }
        // Whole seconds since BeginRound, rounded to the nearest: 12.6 gives 13.
        resultCall.total_time = (int)Math.Round(Time.Now - _timeFlag);
        var details = new JsonObject
        {
            ["score"] = resultCall.score,
            ["percentage"] = resultCall.percentage,
            ["total_time"] = resultCall.total_time,
        };
        EndQuestion(level, null, resultCall.score, details.ToJsonString());
    }
}
