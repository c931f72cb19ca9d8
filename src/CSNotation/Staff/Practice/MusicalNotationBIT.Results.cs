/*
 * Ends a practice, sends its result and decides what the result buttons do. `OnGameOver` puts the
 * grade into a `PracticeEnding` and takes one of three ways: a post to the lesson, a post of the
 * score, or the panel alone; the play data follow in each case. With a `practiceMode` other than 0
 * a host's callbacks can take over the buttons, and in modes 1 and 2 also the fields and the
 * answer of the post.
 */
using System.Globalization;
using System.Text.Json.Nodes;
using com.quorble.BGT;
using CSAppScripts;
using CSNotation;

// The end of a practice.
public sealed partial class MusicalNotationBIT
{
    /// <summary>Gives the fields of the post.</summary>
    public delegate Dictionary<string, string> StavePracticeResultCallback(string score, string level, string lessonId, string resId);
    public delegate void StavePracticeApiCallback(JsonNode jsonNode, bool isSuccess, string responseText);

    // A host that leads from practice to practice takes over the buttons and the post.
    int practiceMode;
    Action retryPractice, goNextPractice, onResultPanelShow;
    StavePracticeResultCallback resultCallback;
    StavePracticeApiCallback apiDataCallback;

    bool bInTransfer => practiceMode != 0;

    /// <summary>
    /// Replaces all three at once. A null leaves the button to this view, or the notice about the
    /// panel unsent.
    /// </summary>
    public void registerActionCallback(Action retry, Action goNext, Action onResultPanle) =>
        (retryPractice, goNextPractice, onResultPanelShow) = (retry, goNext, onResultPanle);

    public void registerResultCallback(StavePracticeResultCallback cak, StavePracticeApiCallback cak1) =>
        (resultCallback, apiDataCallback) = (cak, cak1);

    /// <summary>
    /// The layer calls this through `onGameOver`. `EndRun` stands first in the test, so the run is
    /// ended even where the score was only shown and nothing is graded.
    /// </summary>
    public void OnGameOver(GameScore gameScore)
    {
        // On the lesson's own timeline nobody has played, so there is nothing to grade.
        if (!EndRun() || mnLayer.IsShown) return;
        var ending = new PracticeEnding(this, gameScore, OnGameResultPlayAgainClick,
            OnGameResultPlayNextClick, MayGoOn)
        { Answered = OnPosted };
        ResultData.Instance.inLiveMode = inLiveMode;
        Held.Count(ending.Grade);
        if (!Held.HasRule && bInTransfer) ResultData.Instance.resultTypeInt = 3;

        // A post to the lesson needs both a lesson and a resource; -1 means there is none.
        if (!string.IsNullOrEmpty(lessonId) && resourceId != -1) PostToLesson(ending);
        else if (PracticeEnding.IsScorePractice)
        {
            PlayData.Instance.id = StavePracticeData.Instance.scoreId;
            ending.PostScore(ending.ScoreFields(mnLayer.totalTime));
        }
        else ending.ShowPanelLater();
        ending.SendPlayData(inBranchTimeline ? 0 : 1);
    }

    void PostToLesson(PracticeEnding ending)
    {
        string resource = resourceId.ToString(CultureInfo.InvariantCulture);
        Dictionary<string, string> fields = ending.LessonFields(lessonId, Held.practicePassed);
        // The host gets the score already worked out, and what it returns replaces the fields
        // entirely. Without a callback the view's own fields are posted.
        if (practiceMode is 1 or 2 && resultCallback != null)
            fields = resultCallback(fields["score"], ending.Grade.Level, lessonId, resource);
        // Only mode 1 has a path of its own; modes 0 and 2 go to the path of the resource.
        ending.PostToLesson(practiceMode == 1 ? "students/practice_score_new" : PracticeEnding.LessonPath(resource), fields);
    }

    void OnPosted(JsonNode answer, string text)
    {
        // The answer is passed on only if there is one, so the host hears of a success or nothing;
        // the notice below comes either way.
        if (answer != null && practiceMode is 1 or 2) apiDataCallback?.Invoke(answer, true, text);
        if (bInTransfer) onResultPanelShow?.Invoke();
    }

    /// <summary>
    /// Under a host the way on is open whatever the grade; otherwise `Held` decides.
    /// </summary>
    bool MayGoOn() => bInTransfer || Held.MayGoOn;

    void OnGameResultPlayAgainClick()
    {
        // A mode without a registered callback falls through to the view's own restart, and "next"
        // below likewise to `Back`.
        if (bInTransfer && retryPractice != null)
        {
            retryPractice();
            return;
        }
        Reset();
        BranchPlay();
    }

    void OnGameResultPlayNextClick()
    {
        if (bInTransfer && goNextPractice != null) goNextPractice();
        else Back();
    }
}
