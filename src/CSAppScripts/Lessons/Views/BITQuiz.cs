using System.Text.Json.Nodes;
using CSUtils;
using StageEngine;
using StgComm;

namespace CSAppScripts;

/// <summary>Hands a quiz to the scripts that draw it, and its result to the service.</summary>
public sealed class BITQuiz : ResourceView
{
    readonly DailyCoins coins = new();
    SceneObject showParent;
    /// <summary>
    /// The result whose panel belongs on the screen: none any more when the learner has gone on while the service was asked.
    /// </summary>
    GameResultInfo shown;

    /// <summary>Gets the answers as text when the scripts hand them out.</summary>
    public DelegateModel.StringCallback resultCallback;
    /// <summary>The learner is through with the quiz.</summary>
    public Action endCallback;

    public static BITQuiz Create() => Make<BITQuiz>("Prefabs/Event/BITQuiz");

    public void registerAnswerCallback(DelegateModel.StringCallback cak) => resultCallback = cak;
    public void registerEndCallback(Action cak) => endCallback = cak;

    string MaterialId => PracticeResults.Text(_curBITResource.id);

    // The scripts draw the questions below the parent; the view itself stays where it is.
    public override void Show(SceneObject parent, BITResource bitResource, BITShowMode mode)
    {
        (showParent, _curBITResource, showMode, shown) = (parent, bitResource, mode, null);
        AnswerModule module = AnswerModule.Instance;
        module.onAnswerOverCall = answers => resultCallback?.Invoke(answers);
        module.onEndCallback = () => endCallback?.Invoke();
        module.onResultCallBack = OnResult;
        module.Init(parent, UrlOf(bitResource));
        coins.BeginVisit(MaterialId);
    }

    public void replay() => Show(showParent, _curBITResource, showMode);

    public override void Hidden()
    {
        shown = null;
        AnswerModule.Instance.Close();
        base.Hidden();
    }

    public override void onClose() { }
    public override void registerRemoveCallback(SceneObject closeObj, onResRemoveCallBack callback) { }
    public override void registerOpreateCallback(
        SceneObject oprateObj, ItemOperate itemOperate, onResRemoveCallBack callback, onRecognizeClickCallback callback1)
    { }

    void OnResult(GameResultInfo info)
    {
        shown = info;
        if (!UserHelper.Instance.isLogin)
        {
            // A guest's result is kept nowhere, but the lesson goes on.
            PanelManager.ShowToast(1, UserHelper.SignInFirst, showParent);
            ShowPanel(info);
            return;
        }
        Action<JsonNode> settle = null;
        PracticeResults.Post(MaterialId, ResultPost.OfQuestion(info).Fields(ResultPost.LessonFields, new()
        {
            ["lesson_id"] = LessonData.Instance.getCurrentLessonId(),
            ["score_type"] = "game",
        }), answer => settle(answer));
        settle = coins.Settle(info.getStar, CoinClaim.InLesson(MaterialId) with { ToastPlace = showParent }, _ => ShowPanel(info));
    }

    void BeginAgain()
    {
        CLog.i("BITQuiz", "重新再来一次");
        replay();
    }

    void ShowPanel(GameResultInfo info)
    {
        if (this == null || shown != info) return;
        ResultPanel panel = ResultPanel.Of(info, () => endCallback?.Invoke(), BeginAgain, coins.Won) with { Screen = "BITPlayer" };
        panel.Show(place: showParent.Transform);
    }
}
