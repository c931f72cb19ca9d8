namespace CSGames;

/// <summary>
/// A host whose results are kept until the service has them, and earn coins. The coin request doesn't wait for the result's answer.
/// </summary>
public abstract class RewardingHost : GameHost
{
    protected static bool IsStandard => DailyCoins.AreAskedFor;

    protected virtual EHttpMethod PostMethod => APIRequest.kHttpMethodPOST;
    /// <summary>The id in the address of a result.</summary>
    protected virtual string PostedUnder => materialId;
    /// <summary>What coins are won for.</summary>
    protected virtual string AddType => "2";
    /// <summary>The request for them, in the order in which the service gets it.</summary>
    protected virtual string[] CoinFields => ["add_type", "currency_count", "material_id", "lesson_id", "scene_sign"];
    /// <summary>Below it the service is not asked.</summary>
    protected virtual int LeastAward => 1;
    protected virtual void LogPost(string step) { }
    protected virtual void OnPostAnswered(JsonNode data) { }

    protected virtual Dictionary<string, string> FormOf(ResultPost post) => post.Fields(ResultPost.HomeworkFields, HomeworkOwn);

    public void postToServer(ResultPost post)
    {
        if (post.id != null) materialId = post.id;
        LogPost(".postToServer.......2.");
        string url = "students/play_score/" + Uri.EscapeDataString(PostedUnder ?? "");
        JsonNode answer = null;
        string answerText = "";
        Action<JsonNode> settle = null;
        Action<Action> show = EndRound(post.answer != null);
        GameDataUnUploadManager.Post(url, FormOf(post), (_, isSuccess, text) =>
        {
            LogPost("PostScoreToServer_______________________" + isSuccess);
            if (this == null) return;
            if (isSuccess) (answer, answerText) = (JsonReading.Parse(text), text);
            settle(answer);
            if (isSuccess) OnPostAnswered(answer.At("data"));
        }, PostMethod);
        LogPost(".postToServer.......3.");
        settle = coins.Settle(post.getStar, ClaimOf(lessonId == "" ? "0" : lessonId), _ => show(() =>
        {
            if (this != null) post.answer?.Invoke(answer, answerText);
        }));
    }

    /// <summary>A result in the older form. After a game's own end the screen is left, unless that stays open.</summary>
    protected void PostOldForm(int mode, ResultPost post, Action showPanel)
    {
        bool showsOwnEnd = ShowsOwnEnd(mode);
        postToServer(showsOwnEnd ? post : post with { id = materialId, answer = (_, _) => showPanel() });
        if (showsOwnEnd && mode != ResultMode.StaysOpen) onBackClick();
    }

    // Coins

    CoinClaim ClaimOf(string lesson) => new(materialId, AddType, lesson)
    {
        Fields = CoinFields,
        AsksForExcess = true,
        Least = LeastAward,
        ToastPlace = Transform.Parent == null ? null : Transform.Parent.Object,
    };

    public void GetCurrencyInfo(string addType = "2") => coins.Ask(ClaimOf(lessonId) with { AddType = addType });
    public void OnGetCurrencyInfoCallBack(CurrencyInfoData info) => coins.Take(info);
}
