using com.quorble.BGT;
using CSNotation;

namespace CSGames;

// The grade, the pass rule, the coins, the post and the panel.
public sealed partial class CursorFishGamePractice
{
    /// <summary>Takes points, grade, lesson and resource; may answer the fields to post in place of the usual ones.</summary>
    public delegate Dictionary<string, string> PracticeResultCallback(int score, string level, string lessonId, int resourceId);

    /// <summary>Called when a demonstration has ended.</summary>
    [NotCopied] public Action _playNextCallback;
    [NotCopied] public int getStarNum;

    [NotCopied] readonly DailyCoins coins = new();
    [NotCopied] CoinsWon won;
    /// <summary>From the end of a play until the child goes on.</summary>
    [NotCopied] PracticeEnding ending;
    Action retryAction, goNextAction, resultPanelShownAction;
    PracticeResultCallback practiceResultCallback;
    Action<JsonNode, bool, string> apiDataCallback;

    static ResultData Result => ResultData.Instance;
    string MaterialId => UploadChain.Text(baseData.material_id);

    public void registerActionCallback(Action retry, Action goNext, Action resultPanelShown) =>
        (retryAction, goNextAction, resultPanelShownAction) = (retry, goNext, resultPanelShown);

    public void registerResultCallback(PracticeResultCallback result, Action<JsonNode, bool, string> apiData) =>
        (practiceResultCallback, apiDataCallback) = (result, apiData);

    public void OnGameOverEvent(GameScore gameScore)
    {
        OnGameOverEvent();
        if (isTeacherPlayMode)
        {
            Held.practicePassed = true;
            _playNextCallback?.Invoke();
            return;
        }
        ending = new PracticeEnding(this, gameScore, OnGameResultPlayAgainClick, Back, waitingTip: "请稍等！") { Panel = ResultPanel.Usual };
        (getStarNum, won) = (ending.Grade.Stars, default);
        Result.onClosePanelCallback -= OnGameResultCloseClick;
        Result.onClosePanelCallback += OnGameResultCloseClick;
        Result.getHelpButtonCallback = OnGetHelpClick;
        Held.CountPlay(ending.Grade);
        recorder.EndFilm();
        Post(ending.Grade);
        if (!UserHelper.Instance.isLoggedIn) return;
        PlayData play = ending.FillPlayData();
        (play.game_music_on, play.game_speed, play.game_repeat_on, play.game_mode) = (courseFishGameLayer.enableBackAudioPlay, 1, false, 2);
    }

    void Post(PracticeGrade grade)
    {
        if (lessonId != null && resourceId != -1)
        {
            bool isHandedOn = practiceMode is 1 or 2;
            Dictionary<string, string> replaced = isHandedOn
                ? practiceResultCallback?.Invoke(grade.Score, grade.Level, lessonId, resourceId)
                : null;
            PostToServer(replaced ?? Fields(lessonId, Held.practicePassed), isHandedOn);
            return;
        }
        string lesson = CSceneManager.GetStrParams("lessonId"), practice = CSceneManager.GetStrParams("practiceId");
        (Result.resultTypeInt, Result.scoreId) = (2, practice);
        if (resourceId == -1) PlayData.Instance.id = practice;
        if (string.IsNullOrEmpty(lesson) || string.IsNullOrEmpty(practice) || resourceId == -1) After(2, showResultPanle);
        else PostToServer(Fields(lesson, grade.PassesInClass), false);
    }

    Dictionary<string, string> Fields(string lesson, bool isPass)
    {
        Dictionary<string, string> fields = ending.LessonFields(lesson, isPass);
        fields["integral"] = fields["getStar"] = UploadChain.Text(getStarNum);
        return fields;
    }

    /// <param name="isHandedOn">The host is told the answer.</param>
    void PostToServer(Dictionary<string, string> fields, bool isHandedOn)
    {
        PracticeEnding posted = ending;
        string path = PracticeEnding.LessonPath(MaterialId);
        if (isGameScene || ApplicationData.Instance.appType == Appersion.InstitutionEdition)
        {
            GameDataUnUploadManager.Get(path, fields, (_, isSuccess, text) => Settle(default, isSuccess, text));
            return;
        }
        CoinClaim claim = CoinClaim.InPractice(MaterialId, LessonData.Instance.getCurrentLessonId());
        coins.PostAndAward(path, fields, getStarNum, claim, Settle);

        void Settle(CoinsWon award, bool isSuccess, string text)
        {
            if (this == null || ending != posted) return;
            won = award;
            postGameScoreCallback(isSuccess, text, isHandedOn);
        }
    }

    void postGameScoreCallback(bool isSuccess, string text, bool isHandedOn)
    {
        JsonNode answer = PracticeEnding.TakeAnswer(isSuccess, text);
        showResultPanle();
        if (answer != null && isHandedOn) apiDataCallback?.Invoke(answer, true, text);
        if (bInTransfer) resultPanelShownAction?.Invoke();
    }

    /// <summary>A recorded play is looked at first.</summary>
    void showResultPanle()
    {
        stopVideoProcess();
        Tipsmanager.HideTips();
        recorder.Finish(() => ShowWhenRead(baseData.game_Type, ShowLessonCompleteNewPanel));
    }

    void ShowLessonCompleteNewPanel() => WhenInFront(() =>
        new ResultPanel(getStarNum, () => Result.playNextButtonCallback?.Invoke(),
            () => Result.playAgainButtonCallback?.Invoke(), NextStep.None, won)
        { Tip = Result.microphoneTip }.Show());

    public void OnGameResultPlayAgainClick()
    {
        ending = null;
        camera.Take.Delete();
        ResetRecorder();
        if (bInTransfer) retryAction?.Invoke();
        OnClassBtnPlayOrPause?.Invoke(true);
        BranchPlay();
    }

    void OnGameResultCloseClick()
    {
        if (bInTransfer) goNextAction?.Invoke();
    }

    static void OnGetHelpClick()
    {
        AudioManager.Instance.PlaySoundEffect(SoundEffect.Open);
        GA.Event("course-409");
    }
}
