namespace CSGames;

// What the service hears of a quiz and of a chord practice, and the chord's coins and panel.
public sealed partial class BITBranchTimelineLayer
{
    const string ResultPanel = "LessonCompleteNewPanel2";

    readonly PracticeResults results = new();
    string materialId = "";
    SceneObject resultPanel;

    void PushAnswers(string answers) =>
        GameDataUnUploadManager.Get("students/play_score/" + PracticeResults.Text(_curBITResource.id), new()
        {
            ["pass_cut"] = "1",
            ["lesson_id"] = LessonData.Instance.getCurrentLessonId(),
            ["result_data"] = answers,
        });

    void OnChordResult(GameResultInfo info)
    {
        if (UserHelper.Instance.isLogin && info is { isPostToServer: true }) postToServer(info);
    }

    void postToServer(GameResultInfo info)
    {
        var fields = new Dictionary<string, string>
        {
            ["score"] = PracticeResults.Text(info.score),
            ["getStar"] = PracticeResults.Text(info.getStar),
            ["score_level"] = PracticeResults.Text(info.level),
            ["lesson_id"] = CSceneManager.GetStrParams("lessonId"),
            ["completed"] = PracticeResults.Text(info.status),
            ["home_work"] = "1",
            ["result_data"] = info.jsonData ?? "",
            ["integral"] = PracticeResults.Text(info.integral),
            ["show_integral_time"] = PracticeResults.Text(info.showIntegralTime),
            ["pass_cut"] = PracticeResults.Text(info.passCut),
            ["game_model"] = "-1",
            ["isCanNextQuestion"] = info.isCanNextQuestion.ToString(),
        };
        BITResource practised = _curBITResource;
        void ShowPanel()
        {
            // The learner may have gone on meanwhile.
            if (this != null && Object.Active && _curBITResource == practised) ShowResultPanel(info);
        }
        PracticeResults.Post(materialId ?? "", fields, !info.isCanNextQuestion, answer =>
        {
            if (answer == null)
            {
                PanelManager.ShowToast(1, "由于网络问题，提交数据失败，可以重新练习");
                // Where no panel follows, the row would stand at its end for good.
                if (!PracticeResults.CountsCoins && this != null && Object.Active && _curBITResource == practised) Restart();
            }
            else if (ApplicationData.Instance.appType == Appersion.InstitutionEdition) results.TakeAward(answer.At("data"));
            if (answer != null && !PracticeResults.CountsCoins) ShowPanel();
        }, APIRequest.kHttpMethodGET, 5);
        results.AwardCoins(info.getStar, materialId, Transform.Parent.Object, ShowPanel, countFirst: true);
    }

    void ShowResultPanel(GameResultInfo info)
    {
        // Whoever waits for the success shows what comes next.
        if (passed && successCallback != null) return;
        void Again()
        {
            CLog.i(tag, "重新再来一次");
            Restart();
        }
        Dictionary<object, object> data = results.PanelData(info.getStar, info.status, button =>
        {
            CloseResultPanel();
            if (button == 2) Again();
            else TakeResult(info.status, info.mode);
        });
        (data[7], data[10], data[15]) = (1, results.totalIntegralCount, "ChordParctice");
        (data[20], data[21]) = (info.isCanNextQuestion, info.nextQusetion ?? Again);
        resultPanel = PanelManager.ShowPanel(ResultPanel, null, data);
    }

    void CloseResultPanel()
    {
        if (resultPanel != null) PanelManager.ClosePanel(ResultPanel);
        resultPanel = null;
    }
}
