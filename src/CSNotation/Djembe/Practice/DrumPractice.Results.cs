/*
 * Grades a finished run, applies a lesson's rule, sends the result where there is somewhere to
 * send it, and opens the result panel. Evaluate stores the grade in ending, then submits at once
 * or, for a recorded run, leaves that to SetVideo and the preview. SumitResultScore chooses
 * between a short wait without a request, SubmitStep for the steps of a sequence and Submit for
 * the rest; the answers meet in TakeAnswer, which leads to ShowResult. ending, won and the shared
 * ResultData carry the outcome to the panel, so TakeGrade has to run before a result is submitted.
 */
using System.Text.Json.Nodes;
using com.quorble.BGT;
using CSAppScripts;
using StageEngine;
using StgComm;

namespace CSNotation;

// From the end of a run to its panel: grade, rule, coins and the one request.
public abstract partial class DrumPractice
{
    const string RankPanel = "NewResultRankPanel", ScoreCall = "students/play_score/";

    /// <summary>
    /// Called in SubmitStep. The dictionary it returns replaces the prepared fields whole, so the
    /// score_level and integral set there go out only if the host puts them in.
    /// </summary>
    public delegate Dictionary<string, string> StavePracticeResultCallback(string score, string level, string lessonId, string resId);
    public delegate void StavePracticeApiCallback(JsonNode answer, bool isSuccess, string responseText);

    /// <summary>A score of the library: no coins, and the rank panel.</summary>
    [NotCopied] public bool isMusic;

    protected Action goNextPractice, retryPractice;
    Action onResultPanelShow;
    StavePracticeResultCallback resultCallback;
    StavePracticeApiCallback apiDataCallback;
    PracticeEnding ending;
    [NotCopied] readonly DailyCoins coins = new();
    /// <summary>
    /// Cleared by TakeGrade and filled by PostToServer, so the panel shows the coins of this run,
    /// or the default when none were posted.
    /// </summary>
    CoinsWon won;
    /// <summary>The film has arrived, and the result is on its way already.</summary>
    [NotCopied] readonly ReadingTime reading = new();
    /// <summary>No run begins that the panel would cover.</summary>
    public bool MayBegin => !reading.IsOn;

    static ResultData Result => ResultData.Instance;
    bool WinsCoins => !isMusic && ApplicationData.Instance.appType == Appersion.StandardEdition;
    /// <summary>The coins that are asked for.</summary>
    int getIntegralNum => ending.Grade.Stars;
    /// <summary>Coming back to hand in a recording is worth all of them.</summary>
    int getStarNum => isShowRecordVideo ? 3 : getIntegralNum;
    protected abstract HandingIn HandingIn { get; }

    public void registerActionCallback(Action retry, Action goNext, Action onResultPanle) =>
        (retryPractice, goNextPractice, onResultPanelShow) = (retry, goNext, onResultPanle);

    public void registerResultCallback(StavePracticeResultCallback cak, StavePracticeApiCallback cak1) =>
        (resultCallback, apiDataCallback) = (cak, cak1);

    void AskForCoins()
    {
        // Both ids are read inside the callback, when the sign is there, and not when AskForCoins
        // is called.
        if (!isMusic) IntegralDataHandle._GetSceneSign(() => coins.Ask(CoinClaim.InPractice(score_id, lessonId)));
    }

    /// <summary>Grades a run and submits it, a recorded one after its preview. Gives the play record, or null for a guest.</summary>
    protected PlayData Evaluate(in GameScore gameScore)
    {
        PracticeGrade grade = PracticeGrade.Of(gameScore);
        grade.Log(_tag, gameScore);
        // Has to come before the branch: SetVideo submits at once when it has no path, and
        // SumitResultScore returns early without an ending.
        TakeGrade(grade);
        if (isHaveRecord) SetVideo();
        else SumitResultScore();

        if (!UserHelper.Instance.isLoggedIn) return null;
        PlayData record = ending.FillPlayData();
        (record.game_repeat_on, record.game_mode) = (false, 2);
        return record;
    }

    void TakeGrade(PracticeGrade grade)
    {
        ending = new PracticeEnding(this, grade, null, null);
        (won, isShowRecordVideo) = (default, false);
        (Result.playAgainButtonCallback, Result.playNextButtonCallback) = (OnGameResultPlayAgainClick, OnGameResultPlayNextClick);
        // ResultData is shared between views and runs; removing before adding keeps this view
        // subscribed once, however many runs it grades.
        Result.onClosePanelCallback -= OnGameResultCloseClick;
        Result.onClosePanelCallback += OnGameResultCloseClick;
    }

    // Submitting

    void SumitResultScore() => SumitResultScore(ending.Grade.Index, ending.Grade.Level, ending.Grade.Right);

    /// <param name="levelIndex">Of the grade, which a lesson's rule may ask for.</param>
    /// <param name="rightPercent">From 0 to 1.</param>
    public void SumitResultScore(int levelIndex, string level, float rightPercent)
    {
        // Nothing was played yet.
        if (ending == null) return;
        ending.ShowWaiting();
        // The rule and getIntegralNum read the grade after this, so they work from the given index
        // and share. The level is not stored in it and goes out as score_level.
        ending.Grade = ending.Grade with { Index = levelIndex, Right = rightPercent };
        if (inBranchTimeline) ApplyRule();
        else (Result.resultTypeInt, Result.scoreId, Result.passed) = (2, score_id, true);

        // Within a lesson an id that is not null is enough; outside, both ids must have text.
        // Otherwise, or with resourceId -1, nothing is sent and the panel comes after 2 seconds,
        // though a lesson's rule has already counted the run.
        bool isKnown = inBranchTimeline ? lessonId != null : !string.IsNullOrEmpty(lessonId) && !string.IsNullOrEmpty(score_id);
        if (!isKnown || resourceId == -1)
        {
            After(2, ShowResult);
            return;
        }
        PlayData.Instance.id = score_id;
        Dictionary<string, string> fields =
            ending.LessonFields(lessonId, inBranchTimeline ? Held.practicePassed : ending.Grade.PassesInClass);
        fields["score_level"] = level;
        fields["integral"] = PracticeResults.Text(getIntegralNum);
        if (practiceMode is 1 or 2) SubmitStep(fields);
        else Submit(fields, postGameScoreCallback);
    }

    void ApplyRule()
    {
        // Counts first, because practicePassed is read on the next line and again for the fields
        // of the request.
        Held.Count(ending.Grade);
        Result.passed = Held.practicePassed;
        if (!Held.HasRule && bInTransfer) Result.resultTypeInt = 3;
    }

    /// <summary>
    /// Without a host's callback, mode 2 ends in the panel with nothing sent, and so does mode 1
    /// unless SendsStepUnasked is set. With fields to send, mode 1 has a call of its own, while
    /// mode 2 goes through the choice in Submit.
    /// </summary>
    void SubmitStep(Dictionary<string, string> fields)
    {
        if (resultCallback != null) fields = resultCallback(fields["score"], ending.Grade.Level, lessonId, score_id);
        else if (practiceMode == 2 || !HandingIn.SendsStepUnasked)
        {
            ShowResult();
            return;
        }
        if (practiceMode == 1) GameDataUnUploadManager.Get("students/practice_score_new", fields, onPracticeScoreCallback);
        else Submit(fields, onPracticeScoreCallback);
    }

    void Submit(Dictionary<string, string> fields, APIRequest.APIResponseCallback answered)
    {
        if (WinsCoins) PostToServer(fields, answered, ScoreCall, score_id);
        else if (HandingIn.IsTakenIn(ApplicationData.Instance.appType))
            GameDataUnUploadManager.Get(PracticeEnding.LessonPath(score_id), fields, answered);
        else ShowResult();
    }

    public void PostToServer(Dictionary<string, string> paramsDict,
        APIRequest.APIResponseCallback apirequestCallBack, string url, string materialId)
    {
        string lesson = string.IsNullOrEmpty(lessonId) ? LessonData.Instance.getCurrentLessonId() : lessonId;
        CoinClaim claim = CoinClaim.InPractice(materialId, lesson);
        coins.PostAndAward(url + Uri.EscapeDataString(materialId), paramsDict, getIntegralNum, claim, (award, isSuccess, text) =>
        {
            // Set before the callback, which leads to the panel that reads won. The request is
            // passed on as null, so a callback given here must not use it.
            won = award;
            apirequestCallBack(null, isSuccess, text);
        });
    }

    void postGameScoreCallback(APIRequest request, bool isSuccess, string responseText) =>
        TakeAnswer(isSuccess, responseText, HandingIn.TakesCoupons, null);
    void onPracticeScoreCallback(APIRequest request, bool isSuccess, string responseText) =>
        TakeAnswer(isSuccess, responseText, true, apiDataCallback);

    /// <summary>
    /// A failed request still leads to the result panel. In a sequence the listener is called only
    /// for an answer that is not null, but onResultPanelShow is called either way.
    /// </summary>
    void TakeAnswer(bool isSuccess, string text, bool takesCoupon, StavePracticeApiCallback listener)
    {
        Tipsmanager.HideTips();
        WhenInFront(() =>
        {
            JsonNode answer = PracticeEnding.TakeAnswer(isSuccess, text, takesCoupon);
            ShowResult();
            if (!bInTransfer) return;
            if (answer != null) listener?.Invoke(answer, true, text);
            onResultPanelShow?.Invoke();
        });
    }

    // The panel

    public void ShowResult() => reading.Show(isMusic ? showOldResultPanle : showResultPanle);

    public void showOldResultPanle() => ending?.ShowPanel();

    public void showResultPanle()
    {
        Tipsmanager.HideTips();
        if (!Object.Active) return;
        Result.hasRecordVideo = false;
        // The buttons look up their callbacks when pressed, so one that is replaced while the
        // panel is open takes effect.
        new ResultPanel(getStarNum, () => Result.playNextButtonCallback?.Invoke(),
            () => Result.playAgainButtonCallback?.Invoke(), NextStep.None, won)
        {
            Tip = Result.microphoneTip ?? Result.tipstr,
            IsHeld = inBranchTimeline && !bInTransfer && !Held.MayGoOn,
        }.Show();
    }

    /// <summary>With the sound of its buttons.</summary>
    protected void ClosePanel()
    {
        AudioManager.Instance.PlaySoundEffect(SoundEffect.Open);
        // Popped by name, so this choice has to match the one in ShowResult.
        PanelManager.PopPanel(isMusic ? RankPanel : ResultPanel.Usual);
    }

    public void OnGameResultPlayAgainClick()
    {
        ClosePanel();
        if (bInTransfer && retryPractice != null) retryPractice();
        else PlayAgain();
    }

    public abstract void OnGameResultPlayNextClick();
    public abstract void OnGameResultCloseClick();
}
