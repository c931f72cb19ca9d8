namespace CSGames;

/// <summary>A grid of recorded works, fetched page by page as the child scrolls.</summary>
class WorksList
{
    const string Looking = "正在找作品", Failed = "网络不太好，等一下再找找";
    const float SecondsBetweenTries = 5;

    readonly SceneObject view;
    readonly Text empty;
    /// <summary>Said only when the service says so.</summary>
    readonly string nothingHere;
    readonly UIWarpContent grid;
    readonly string call;
    readonly List<JsonNode> productionJsonList = [];
    int curProductionPage, productionTotal;
    /// <summary>Counts the questions. Only the last one is followed up, or a page could stand in the list twice.</summary>
    int asked;

    public WorksList(SceneObject view, string call)
    {
        (this.view, this.call, grid) = (view, call, view.GetInChildren<UIWarpContent>(true));
        grid.onInitializeItem = OnInitializeItem;
        empty = view.Transform.Find("Empty").Get<Text>();
        nothingHere = empty.Value;
        ClickListener.Get(view.Transform.Find("Back").Object).onClick = _ => view.Active = false;
    }

    public void Open()
    {
        Ask();
        view.Active = true;
    }

    /// <summary>The current page again: another total tells that there are new works.</summary>
    public void Ask() => Ask(curProductionPage);

    void Ask(int page)
    {
        int question = ++asked;
        empty.Value = Looking;
        Dictionary<string, string> fields = new() { ["page"] = PracticeResults.Text(page), ["uid"] = UserHelper.Instance.UID };
        APIRequest.Create().Quiet().Send(APIRequest.kHttpMethodPOST, call, fields, (_, isSuccess, text) =>
        {
            JsonNode answer = APIRequest.AnswerOf(isSuccess, text);
            bool isAnswered = APIRequest.IsAgreed(answer);
            if (view == null || question != asked) return;
            empty.Value = isAnswered ? nothingHere : Failed;
            if (isAnswered) OnAnswer(page, answer.At("paging").Int("total"), [.. answer.At("data").Items()]);
            else grid.After(SecondsBetweenTries, () =>
            {
                if (question == asked) Ask(page);
            });
        });
    }

    void OnAnswer(int page, int total, JsonNode[] works)
    {
        bool isNext = page > curProductionPage;
        curProductionPage = page;
        if (total == productionTotal && (!isNext || productionJsonList.Count >= total))
        {
            // The list was closed before its next page had come.
            if (productionJsonList.Count < total) Ask(page + 1);
            return;
        }
        if (!isNext && page > 0)
        {
            // New works stand first, so the list starts over.
            (curProductionPage, productionTotal) = (0, 0);
            Ask();
            return;
        }
        productionTotal = total;
        if (works.Length == 0) return;
        if (!isNext)
        {
            productionJsonList.Clear();
            grid.content.Object.setPositionY(0);
        }
        productionJsonList.AddRange(works);
        empty.Object.Active = false;
        grid.Init(productionJsonList.Count);
    }

    public void OnInitializeItem(SceneObject item, int index)
    {
        JsonNode work = productionJsonList[index];
        item.Active = true;
        // The item may have shown another work's cover before.
        Image cover = item.Transform.Find("Cover").Get<Image>();
        cover.Sprite = grid.goItemPrefab.Transform.Find("Cover").Get<Image>().Sprite;
        ImageLoader.Instance.LoadImage(work.Text("cover_url"), cover);
        item.Transform.Find("Name").Get<Text>().Value = work.Text("source_name");
        foreach (string part in (string[])["Cover", "Cover/PlayObj"])
            ClickListener.Get(item.Transform.Find(part).Object).onClick = _ => MoreVideoRecordLayer.PlayListVideo(work.Text("video_url"));
        if (index + 1 == productionJsonList.Count) Ask(curProductionPage + 1);
    }
}
