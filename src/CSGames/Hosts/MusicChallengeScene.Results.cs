namespace CSGames;

// Results, by the form that a game reports them in.
public sealed partial class MusicChallengeScene
{
    public void onResultCallback(
        int status, int score, int level, int passCut, int allCut, int mode, string jsonData, string liveResultData,
        int contentType, int integral)
    {
        if (!IsLoggedIn(IsEnd(mode))) return;
        if (mode != ResultMode.ChallengeGoesOnUnposted) postToServer(PostOf(status, score, level, passCut, jsonData, contentType));
        switch (mode)
        {
            case ResultMode.PostOnly:
                break;
            case ResultMode.PostAndLeave or ResultMode.PostOrGoOn:
            case ResultMode.ChallengeGoesOn or ResultMode.ChallengeGoesOnUnposted:
                GoOn();
                break;
            default:
                if (mode == ResultMode.PanelAtOnce || !ShowsOwnEnd(mode)) showResultDialog(status);
                else if (mode != ResultMode.StaysOpen) GoOn();
                break;
        }
    }

    public void onResultCallback_New(GameResultInfo info)
    {
        if (info == null) return;
        currGameResultInfo = info;
        if (!IsLoggedIn()) return;
        if (info.isPostToServer && !info.isCanNextQuestion)
            postToServer(ResultPost.Of(info) with
            {
                integral = info.showIntegralTime,
                id = info.postToServerId,
                answer = (answer, _) => ShowMedal(answer, () => ResultSwitch(info)),
            });
        else if (info.isPostToServer || info.isDoReMi == false && info.isShowDefaultPanel) ResultSwitch(info);
        else if (info.isDoReMi == false)
        {
            info.RunEndAct();
            if (info.isCanNext) GoOn();
        }
        else if (info.isCanNext) GoOn();
    }

    public void onResultCallback_2021(GameResultInfo info)
    {
        currGameResultInfo = info;
        if (!IsLoggedIn()) return;
        if (info.mode == ResultMode.Leave) info.RunEndAct();
        if (info.isCanNextQuestion) info.nextQusetion?.Invoke();
        else if (info.isPostToServer) postToServer(ResultPost.Of(info) with { id = info.postToServerId, answer = (_, _) => GoOn() });
        else GoOn();
    }

    public void ResultSwitch(GameResultInfo info)
    {
        if (info == null) return;
        currGameResultInfo = info;
        if (info.isDoReMi == false && info.isShowDefaultPanel) showResultDialog(info.status);
        else if (info.isCanNext) GoOn();
        info.RunEndAct();
    }

    public void postToServer(ResultPost post)
    {
        if (post.id != null) materialId = post.id;
        int game = gamesOpened;
        Action<Action> show = EndRound(post.answer != null);
        Send(post, materialId, HomeworkOwn, (_, isSuccess, text) =>
        {
            PanelManager.HideToast();
            // The run may have gone on without this answer; one that does not come holds up nobody.
            show(() =>
            {
                if (this != null && game == gamesOpened) post.answer?.Invoke(APIRequest.AnswerOf(isSuccess, text), text);
            });
        });
    }

    /// <param name="answered">Null when nobody waits for it.</param>
    static void Send(
        ResultPost post, string material, Dictionary<string, string> own, APIRequest.APIResponseCallback answered = null) =>
        GameDataUnUploadManager.Get(
            "students/play_score/" + Uri.EscapeDataString(material), post.Fields(ResultPost.PlainFields, own), answered,
            isAwaited: answered != null);
}
