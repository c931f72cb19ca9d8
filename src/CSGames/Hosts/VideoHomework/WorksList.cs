namespace CSGames;

/// <summary>A grid of recorded works, fetched page by page as the child scrolls.</summary>
class WorksList
{
    readonly SceneObject view;
    readonly UIWarpContent grid;
    readonly string call;
    readonly List<JsonNode> productionJsonList = [];
    int curProductionPage, productionTotal;

    public WorksList(SceneObject view, string call)
    {
        (this.view, this.call, grid) = (view, call, view.GetInChildren<UIWarpContent>(true));
        grid.onInitializeItem = OnInitializeItem;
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
        Dictionary<string, string> fields = new() { ["page"] = PracticeResults.Text(page), ["uid"] = UserHelper.Instance.UID };
        APIRequest.Create().Send(APIRequest.kHttpMethodPOST, call, fields, (_, isSuccess, text) =>
        {
            JsonNode answer = JsonReading.Parse(text);
            if (view != null && isSuccess && answer.Int("error") == 0) OnAnswer(page, answer.At("paging").Int("total"), [.. answer.At("data").Items()]);
        });
    }

    void OnAnswer(int page, int total, JsonNode[] works)
    {
        bool isNext = page > curProductionPage;
        curProductionPage = page;
        if (total == productionTotal && (!isNext || productionJsonList.Count >= total)) return;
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
        view.Transform.Find("Empty").Object.Active = false;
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
        ClickListener.Get(item.Transform.Find("Cover/PlayObj").Object).onClick = _ => MoreVideoRecordLayer.PlayListVideo(work.Text("video_url"));
        if (index + 1 == productionJsonList.Count) Ask(curProductionPage + 1);
    }
}
