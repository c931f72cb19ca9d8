using System.Text.Json.Nodes;
using com.quorble.BGT;
using CSAppScripts;
using CSUtils;
using StgComm;
using static CSNotation.GameMode;

namespace CSNotation;

// The end of a judged run: its grade, where it is posted, and the panel's buttons.
public sealed partial class StavePractice
{
    const string RankPanel = "NewResultRankPanel";

    PracticeEnding ending;

    static ResultData Result => ResultData.Instance;
    static string Text(int number) => PracticeResults.Text(number);

    /// <summary>By the share of beats that were exactly in time.</summary>
    public static int StarsOf(float exactRate) => exactRate > 0.6f ? 3 : exactRate >= 0.11f ? 2 : 1;

    public void onStaveGameOver(GameScore gameScore)
    {
        CLog.E(tag, "游戏结束");
        isGameOver = true;
        if (_curGameMode == GameMode_TeacherPlay) OnBackButtonClick(false);
        if (!IsJudged) return;

        ending = new PracticeEnding(this, gameScore, null, null, waitingTip: "请稍等 ");
        CLog.E(tag, "数据 gameScore：  " + gameScore);
        ending.Grade.Log(tag, gameScore);
        Result.getStar = Result.integral = StarsOf(ending.Grade.Perfect);
        Result.playAgainButtonCallback = OnGameResultPlayAgainClick;
        Result.playNextButtonCallback = inBranchTimeline ? OnGameResultPlayNextClick : null;
        Result.getHelpButtonCallback = OnGetHelpClick;
        Result.onClosePanelCallback = OnGameResultCloseClick;
        (Result.videoPath, Result.inLiveMode) = (camera.Take.Path, inLiveMode);
        OfferFilm(camera.IsOpen && camera.Take.Exists);
        pauseVideoProcess();
        if (isHaveRecord)
        {
            ShowPreviewVideo();
            RecordVideoController.instance.PauseRecording();
        }

        if (inBranchTimeline) EndBranch();
        else if (inClassPractice) ending.PostToClass(materialId, lessonId, fields => PostGameScore(materialId, fields, 10));
        else AfterFilm(isChallenge ? PostChallenge : PostLibraryScore);
        collectPlayData();
    }

    public void collectPlayData()
    {
        if (!UserHelper.Instance.isLogin) return;
        PlayData record = ending.FillPlayData();
        record.type = inBranchTimeline ? 0 : 1;
        record.game_mode = inBranchTimeline ? 0 : _curGameMode == GameMode_Score ? 2 : 1;
        record.game_music_on = _staveLayer.BgMusicOn();
    }

    public void showResultPanle() => ending.ShowPanel();

    // Lessons and classes

    void EndBranch()
    {
        Held.Count(ending.Grade);
        if (!Held.HasRule && bIsPassPractice) Result.resultTypeInt = 3;
        if (string.IsNullOrEmpty(lessonId) || resourceId == -1)
        {
            ending.ShowPanelLater();
            return;
        }
        PracticeGrade grade = ending.Grade;
        string id = Text(resourceId);
        Dictionary<string, string> passFields = resultCallback?.Invoke(Text(grade.Score), grade.Level, lessonId, id);
        if (bIsPassPractice && resultCallback != null)
            GameDataUnUploadManager.Get("students/practice_score_new", passFields, onPracticeScoreCallback, 5);
        else PostGameScore(id, ending.LessonFields(lessonId, null), 5);

        resultDataCallback?.Invoke(lessonId, id, new ResultStaveData
        {
            pass = Held.practicePassed ? 1 : 0,
            res_type = _curBITResource.type,
            lesson_id = lessonId,
            res_id = id,
            level = grade.Index,
            level_name = grade.Level,
            score = grade.Score,
            early = grade.Early,
            late = grade.Late,
            perfect = grade.Perfect,
            error = 1 - grade.Right,
            data_arr = [.. PlayData.Instance.play_beats_status_arr],
        });
    }

    void PostGameScore(string id, Dictionary<string, string> fields, int seconds)
    {
        fields["integral"] = Text(Result.getStar);
        string path = PracticeEnding.LessonPath(id);
        if (WinsCoins) PostAndAward(path, fields, seconds);
        else GameDataUnUploadManager.Get(path, fields, postGameScoreCallback, seconds);
    }

    public void onPracticeScoreCallback(APIRequest apiRequest, bool isSuccess, string responseText)
    {
        JsonNode answer = PracticeEnding.TakeAnswer(isSuccess, responseText);
        showResultPanle();
        if (answer != null) apiDataCallback?.Invoke(answer, true, responseText);
        onResultPanelShow?.Invoke();
    }

    public void postGameScoreCallback(APIRequest apiRequest, bool isSuccess, string responseText)
    {
        if (!isHaveRecord) Tipsmanager.HideTips();
        JsonNode answer = PracticeEnding.TakeAnswer(isSuccess, responseText);
        if (this == null) return;

        bool isRefused = isSuccess && answer == null;
        if (answer != null && ApplicationData.Instance.appType == Appersion.InstitutionEdition) TakeInstitutionAward(answer.At("data"));
        else if (WinsCoins && !isRefused) ShowCoinsUnlessRecorded();
        else if (WinsCoins) showResultPanle();
        else ShowUnlessRecorded(showResultPanle);
        if (bIsPassPractice) onResultPanelShow?.Invoke();
    }

    // Challenges and the library

    /// <summary>The id of the challenge's result, which its film follows.</summary>
    string postedWork;
    bool isWorkRefused;

    void PostChallenge()
    {
        Result.resultTypeInt = 5;
        StavePracticeData song = StavePracticeData.Instance;
        Dictionary<string, string> run = ending.ScoreFields(staveDuration);
        Dictionary<string, string> fields = new()
        {
            ["mid"] = song.scoreId,
            ["type"] = "2",
            ["cid"] = cid,
            ["title"] = song.jsonNode.Text("name") is { Length: > 0 } name ? name : "挑战赛里取title吧",
        };
        foreach (string key in new[] { "score", "level", "state", "duration" }) fields[key] = run[key];
        postedWork = GameDataUnUploadManager.Post("challenge/work", fields, postChallengeWorkCallback);
    }

    public void postChallengeWorkCallback(APIRequest apiRequest, bool isSuccess, string responseText)
    {
        JsonNode answer = APIRequest.AnswerOf(isSuccess, responseText);
        bool isTaken = answer.Int("result") == 1;
        isWorkRefused = answer != null && !isTaken;
        JsonNode data = isTaken ? answer.At("data") : null;
        (Result.qiniuToken, Result.qiniuKey) = (data.Text("token"), data.Text("key"));
        showResultPanle();
        if (isWorkRefused && this != null) Tip(APIRequest.FaultOf(answer, "result"));
    }

    void PostLibraryScore()
    {
        StavePracticeData song = StavePracticeData.Instance;
        if (string.IsNullOrEmpty(song.scoreId) || song.scoreId != CSceneManager.GetParams("scoreId"))
        {
            ending.ShowPanelLater();
            return;
        }
        Dictionary<string, string> fields = [];
        foreach ((string key, string value) in ending.ScoreFields(staveDuration, withInstrument: false))
        {
            fields[key] = value;
            // A score of a challenge is known by the challenge's id and its own.
            if (key == "type" && value == "2") (fields["_id"], fields["mid"]) = (song.jsonNode.Text("cid"), song.jsonNode.Text("mid"));
        }
        ending.PostScore(fields, "score/play_result");
    }

    // The rank panel's buttons

    static void Click() => AudioManager.Instance.PlaySoundEffect(SoundEffect.Open);

    public void OnGameResultCloseClick()
    {
        Click();
        if (bIsPassPractice)
        {
            CloseCamera();
            goNextPractice?.Invoke();
            return;
        }
        StayPaused();
        GA.Event("stave-121");
    }

    /// <summary>The next practice adds its own handler to those that are there.</summary>
    void ForgetClosing() => Result.onClosePanelCallback -= OnGameResultCloseClick;

    void StayPaused()
    {
        resumeVideoProcess();
        if (inBranchTimeline) onBranchPlayStatesChange?.Invoke(false);
    }

    public void OnGameResultPlayAgainClick()
    {
        PanelManager.PopPanel(RankPanel);
        playPreviewVideo.Object.Active = false;
        resumeVideoProcess();
        if (bIsPassPractice)
        {
            retryPractice?.Invoke();
            return;
        }
        Reset();
        if (isBranchPlaying) Play();
        // Whatever paused the lesson behind the panel, the next run does not stand still.
        else if (inBranchTimeline) onBranchPlayStatesChange?.Invoke(true);
        GA.Event(inBranchTimeline ? "course-407" : "stave-120");
    }

    public void OnGameResultPlayNextClick()
    {
        Click();
        if (bIsPassPractice)
        {
            PanelManager.PopPanel(RankPanel);
            close();
            goNextPractice?.Invoke();
            return;
        }
        if (Held.MayGoOn) OnBackButtonClick(false);
        else Tip("你还没有过关！！");
        GA.Event("course-408");
    }

    public void OnGetHelpClick()
    {
        Click();
        GA.Event("course-409");
    }
}
