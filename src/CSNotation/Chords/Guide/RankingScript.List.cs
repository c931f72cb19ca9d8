/*
 * Loads a song's ranking page by page into the list shared through ScorePracticeData, and shows it
 * in rows that are reused while scrolling. GetRankingList sends the request, TakePage appends the
 * answer and sets up or enlarges the rows, and OnScrolled asks for the next page. A non-null req
 * means that a request is running, which holds back further pages. The cursor and the limit for
 * the next request come from the last good answer.
 */
using System.Text.Json.Nodes;
using CSAppScripts;
using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;

namespace CSNotation;

// The best players, fetched a page at a time.
public sealed partial class RankingScript
{
    const int PageSize = 20, MostEntries = 100;
    const string Pictures = "UI/RankingImage/";

    [TemplateField] UIWarpContent rankingWarp;
    [TemplateField] Text scoreText;
    [TemplateField] Sprite noAvatar;

    readonly Dictionary<string, Sprite> scoreImgDic = [];
    /// <summary>
    /// scoreid stays null until the first GetRankingList, and the tabs and the heart take that to
    /// mean the song is not known yet.
    /// </summary>
    string scoreid, lastRank;
    bool allOver;
    int limitNumber;
    /// <summary>While one is on its way.</summary>
    APIRequest req;

    /// <summary>
    /// Looked up on each use, because a first page puts a new list in its place.
    /// </summary>
    static List<RankingData> Entries => ScorePracticeData.Instance.rankingList;

    /// <summary>The child comes back from playing, and may have another place now.</summary>
    protected override void OnEnabled()
    {
        if (scoreid != null) GetRankingList(scoreid, true);
    }

    protected override void OnLeft() => CancelRequest();

    /// <summary>For a list that has failed, or of a song that nobody had played yet.</summary>
    void AskAgain()
    {
        if (scoreid != null && req == null && Entries.Count == 0) GetRankingList(scoreid, true);
    }

    void CancelRequest()
    {
        req?.Cancel();
        // Clearing the field also makes a late answer fail the comparison in GetRankingList's
        // callback.
        req = null;
    }

    public void GetRankingList(string scoreId, bool isFirstPage)
    {
        CancelRequest();
        scoreid = scoreId;
        if (isFirstPage)
        {
            rankingWarp.ClearWarpItem();
            (ScorePracticeData.Instance.rankingList, scoreText.Value) = ([], "正在找排行榜");
        }
        // With a limit of 50 and 40 entries loaded, this asks for 10.
        int count = limitNumber > 0 ? Math.Min(PageSize, limitNumber - Entries.Count) : PageSize;
        Dictionary<string, string> fields = new() { ["score_id"] = scoreId, ["count"] = count.ToString() };
        if (!isFirstPage) fields["last_id"] = lastRank;
        if (!UserHelper.Instance.isLogin)
            (fields["uid"], fields["token"]) = (AppConfig.GetStr("guest_uid", "0"), AppConfig.GetStr("guest_token", ""));
        // Stored before sending, so that the callback can tell its own request from a newer one.
        req = APIRequest.Create().Quiet();
        req.Send(APIRequest.kHttpMethodGET, "score/get_rank", fields, (request, isSuccess, text) =>
        {
            if (request != req) return;
            JsonNode answer = APIRequest.AnswerOf(isSuccess, text);
            bool hasCome = TakePage(answer, isFirstPage);
            // A later page that fails leaves text and rows alone, and the next scroll to the end
            // may try again.
            if (!hasCome && isFirstPage) scoreText.Value = APIRequest.RefusalOf(answer);
            // Cleared last, so a scroll event raised while TakePage fills the rows can't start
            // another request.
            req = null;
        });
    }

    /// <summary>False when the answer brings none.</summary>
    bool TakePage(JsonNode answer, bool isFirstPage)
    {
        // A missing desc becomes an empty text and so counts as a failure.
        string desc = answer.At("desc")?.ToJsonString() ?? "";
        if (!desc.Contains("ok"))
        {
            CLog.E(nameof(RankingScript), "数据错误......" + desc);
            return false;
        }
        JsonNode data = answer.At("data");
        string place = data.Int("my_rank") == 0 ? "当前无排名" : "当前排名 第" + data.Int("my_rank") + "名";
        scoreText.Value = UserHelper.Instance.isLogin ? $"我的得分:{data.Text("my_score")} {place}" : "登陆后查看自己的排名";
        (lastRank, limitNumber) = (data.Text("last_id"), data.Int("limit_number"));

        List<RankingData> page = ScorePracticeData.ParseRankingData(data);
        Entries.AddRange(page);
        // A short page means there are no more. With a limit of 50, the third page brings 10
        // entries, and both conditions end the list.
        allOver = page.Count < PageSize || Entries.Count >= Math.Min(limitNumber, MostEntries);
        if (isFirstPage)
        {
            (rankingWarp.onInitializeItem, rankingWarp.onValueChange) = (InitRankItem, OnScrolled);
            rankingWarp.content.Object.setPositionY(0);
            // An empty list needs no rows, as GetRankingList has already cleared the old ones.
            if (Entries.Count > 0) rankingWarp.Init(Entries.Count);
            return true;
        }
        rankingWarp.setDataCount(Entries.Count);
        rankingWarp.refreshCurrentItem();
        return true;
    }

    void OnScrolled(Vector2 position)
    {
        // A y of 0 or less counts as the end of the list.
        if (position.y <= 0 && req == null && !allOver) GetRankingList(scoreid, false);
    }

    void InitRankItem(SceneObject item, int index)
    {
        // The index counts from 0 and decides the place shown, so index 0 gets trophy picture 1
        // and index 3 the number 4. The row may have shown another player before, so each part is
        // set anew.
        RankingData entry = Entries[index];
        SceneObject trophy = item.getChildByName("RankImage"), number = item.getChildByName("rankingNum");
        (trophy.Active, number.Active) = (index < 3, index >= 3);
        if (trophy.Active) trophy.setSpriteWithoutChangeSize(Picture($"icon-jiangbei-{index + 1}@2x"));
        number.Get<Text>().Value = (index + 1).ToString();
        item.getChildByName("UserName").Get<Text>().Value = entry.nickname;
        item.getChildByName("ScoreImage/ScoreNumber").Get<Text>().Value = entry.score.ToString();

        // The grade becomes part of a path, so only a plain name is taken.
        bool isPlain = entry.plevel != "" && entry.plevel.All(c => char.IsAsciiLetterOrDigit(c) || c is '+' or '-' or '_' or '@');
        var grade = item.getChildByName("ScoreImage").Get<Image>();
        grade.Sprite = isPlain ? Picture(entry.plevel) : null;
        // Switched off without a picture, whether the name was refused or nothing was loaded.
        grade.Enabled = grade.Sprite != null;

        var avatar = item.getChildByName("Avatar/Avatar").Get<Image>();
        // Set first, so that a reused row doesn't keep the previous player's face while loading,
        // or when there is no address.
        avatar.Sprite = noAvatar;
        if (entry.avatar == "") return;
        ImageLoader.Instance.LoadImage(entry.avatar, picture =>
        {
            // The row may show somebody else by now.
            if (picture != null && item != null && item.Get<UIWarpContentItem>().Index == index) avatar.Sprite = picture;
        });
    }

    Sprite Picture(string name)
    {
        // A null result is stored too, so a picture that can't be found is not looked for again.
        if (!scoreImgDic.TryGetValue(name, out Sprite picture))
            scoreImgDic[name] = picture = MainAssetsManager.Load<Sprite>(Pictures + name);
        return picture;
    }
}
