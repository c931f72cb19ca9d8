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
        view.Active = true;
        ApiRequestProductionData(0);
    }

    void ApiRequestProductionData(int wanted)
    {
        Dictionary<string, string> fields = new() { ["page"] = PracticeResults.Text(wanted), ["uid"] = UserHelper.Instance.UID };
        APIRequest.Create().Send(APIRequest.kHttpMethodPOST, call, fields, (_, isSuccess, text) =>
        {
            JsonNode answer = JsonReading.Parse(text);
            if (view == null || !isSuccess || answer.Int("error") != 0) return;
            (curProductionPage, productionTotal) = (wanted, answer.At("paging").Int("total"));
            JsonNode[] fresh = [.. answer.At("data").Items().ExceptBy(productionJsonList.Select(AddressOf), AddressOf)];
            if (fresh.Length == 0) return;
            productionJsonList.InsertRange(wanted == 0 ? 0 : productionJsonList.Count, fresh);
            view.Transform.Find("Empty").Object.Active = false;
            grid.Init(productionJsonList.Count);
        });
    }

    static string AddressOf(JsonNode work) => work.Text("video_url");

    void OnInitializeItem(SceneObject item, int index)
    {
        JsonNode work = productionJsonList[index];
        item.Active = true;
        if (work.Text("cover_url") != "") ImageLoader.Instance.LoadImage(work.Text("cover_url"), item.Transform.Find("Cover").Get<Image>());
        item.Transform.Find("Name").Get<Text>().Value = work.Text("source_name");
        ClickListener.Get(item.Transform.Find("Cover/PlayObj").Object).onClick = _ => PlayListVideo(AddressOf(work));
        if (index + 1 == productionJsonList.Count && productionJsonList.Count < productionTotal) ApiRequestProductionData(curProductionPage + 1);
    }

    static void PlayListVideo(string url) => PanelManager.ShowPanel("PlayVideoPanel", null, new Dictionary<object, object>
    {
        ["video_url"] = url,
        ["is_advertising"] = true,
        ["advertising_type"] = 1,
        ["skipbtn_type"] = 3,
        ["is_set_layer"] = true,
    });
}
