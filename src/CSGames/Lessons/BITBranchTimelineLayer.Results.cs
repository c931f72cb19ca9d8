/*
 * Sends quiz answers and chord scores to the service and takes a chord practice from its result to
 * its panel. A chord result runs through OnChordResult to postToServer; the service's answer goes
 * to the coin settlement, which then brings up the panel, and the panel's callbacks lead to
 * TakeResult or Restart. Both the post and the coins use materialId, which is set when the
 * practice is opened.
 */
namespace CSGames;

// What the service hears of a quiz and of a chord practice, and the chord's coins and panel.
public sealed partial class BITBranchTimelineLayer
{
    readonly DailyCoins coins = new();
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
        // A null info fails the pattern too. Without a post, neither coins nor panel follow.
        if (UserHelper.Instance.isLogin && info is { isPostToServer: true }) postToServer(info);
    }

    void postToServer(GameResultInfo info)
    {
        Dictionary<string, string> fields = ResultPost.OfQuestion(info).Fields(ResultPost.HomeworkFields, new()
        {
            ["lesson_id"] = CSceneManager.GetStrParams("lessonId"),
            ["home_work"] = "1",
            ["game_model"] = "-1",
        });
        BITResource practised = _curBITResource;
        void ShowPanel() => WhenInFront(() =>
        {
            // The learner may have gone on meanwhile.
            if (_curBITResource == practised) ShowResultPanel(info);
        });
        // The lambda passed to Post reads this variable when the answer comes, so the assignment
        // after Post must have run by then.
        Action<JsonNode> settle = null;
        PracticeResults.Post(materialId ?? "", fields, answer => settle(answer), APIRequest.kHttpMethodGET, 5);
        settle = coins.Settle(info.getStar, CoinClaim.InLesson(materialId) with
        {
            Fields = ["add_type", "currency_count", "material_id", "lesson_id", "scene_sign"],
            ToastPlace = Transform.Parent.Object,
        }, _ => ShowPanel());
    }

    void ShowResultPanel(GameResultInfo info)
    {
        // Whoever waits for the success shows what comes next.
        if (passed && successCallback != null) return;
        ResultPanel panel = ResultPanel.Of(info, () => TakeResult(info.status, info.mode), Again, coins.Won);
        resultPanel = (panel with { Screen = "ChordParctice" }).Show();

        void Again()
        {
            CLog.i(tag, "重新再来一次");
            Restart();
        }
    }

    void CloseResultPanel()
    {
        // Closing goes by name, and the field only tells that this layer put a panel up.
        if (resultPanel != null) PanelManager.ClosePanel(ResultPanel.Usual);
        resultPanel = null;
    }
}
