using CSAdapter;
using CSGames;

namespace GamesTools;

/// <summary>Gathers all materials, files them by game type and reports which types are used how often.</summary>
public sealed class GSimple_GameTestTools : DeveloperGame
{
    const int PageCount = 10;
    /// <summary>The game type whose bundle holds the lesson panel.</summary>
    const int FolderType = 131;

    UiRect root;
    CSBITPlayer panel;

    static string LocalFolder => Platform.DataFolder + "/小游戏数据";
    static string PageName(int page) => $"gameData_page{page:000}.txt";

    /// <summary>Without the setting the sample service stands in. Empty where there is neither.</summary>
    static string Server(string setting)
    {
        string address = AppConfig.GetStr(setting, CommParameterAdapter.LocalService ?? "");
        return address == "" ? "" : address.TrimEnd('/') + "/";
    }

    protected override void _InitData(JsonNode node)
    {
        isInitData = true;
        root = (UiRect)Transform;
        LittleGameAssetsTools.LoadAssetBundle(FolderType);
        if (panel == null) panel = CSBITPlayer.GetObj(root);
        GetJinkensAllGameData();
    }

    protected override void OnFrame()
    {
        GameTypeView.Update();
        SingleGameListView.Update();
    }

    // Hosts cannot play it.
    protected override void _BranchPlay() => throw new NotImplementedException();
    protected override void _BranchBack() => throw new NotImplementedException();
    protected override void _BranchPause() => throw new NotImplementedException();

    /// <summary>
    /// Files the pages that are here at once and the others as they come. The list of types is built behind the last page.
    /// </summary>
    public void GetJinkensAllGameData()
    {
        string server = Server("dev_fileServer");
        int awaited = PageCount;
        void Arrived(int page, string path)
        {
            if (this == null) return;
            awaited--;
            if (File.Exists(path)) onDataHande(File.ReadAllText(path), null);
            // Pages that come behind the last one may bring new types.
            if (page == PageCount - 1 || awaited == 0) onDataHande("{}", null);
        }

        for (int i = 0; i < PageCount; i++)
        {
            int page = i;
            string path = $"{Platform.DataFolder}/AllGameData/{PageName(page)}";
            if (File.Exists(path) || server == "")
            {
                Arrived(page, path);
                continue;
            }
            DevLog.LogError($"请求游戏数据..........{page}");
            APIRequest.Create(server + "BaseData/AllGameData/" + PageName(page)).DownloadFile("", path, (_, _) => { }, (_, isHere, _, why) =>
            {
                if (!isHere) DevLog.LogError("A page of materials did not come: " + why);
                Arrived(page, path);
            });
        }
    }

    public void ReadLocalData()
    {
        string[] pages = Directory.Exists(LocalFolder) ? Directory.GetFiles(LocalFolder, "*.txt", SearchOption.AllDirectories) : [];
        foreach (string page in pages) onDataHande(File.ReadAllText(page), null);
        onDataHande("{}", null);
    }

    /// <summary>The whole pass over the materials server, for a button.</summary>
    public void ReadServerData() => GetServerAllGameData(onDataHande, 0);

    public void GetServerAllGameData(Action<string, Action> onDataHande, int page)
    {
        string server = Server("dev_materialsServer");
        if (server == "") return;
        DevLog.LogError($"请求游戏数据..........{page}");
        APIRequest request = APIRequest.Create(server);
        request.limitResqStrLen = 300;
        Dictionary<string, string> query = new() { ["type"] = "21", ["size"] = "1000", ["page"] = page.ToString() };
        request.Send(EHttpMethod.Get, "v1/materials/", query, (_, isSuccess, text) =>
        {
            if (this == null) return;
            if (!isSuccess) GameTypeView.Init(root);
            else onDataHande(text, () =>
            {
                DataSave(page, text);
                GetServerAllGameData(onDataHande, page + 1);
            });
        });
    }

    public void DataSave(int page, string gameDataJson) => CFile.WriteAllText($"{LocalFolder}/{PageName(page)}", gameDataJson);

    /// <summary>A page without materials is the end: the list of types is built.</summary>
    public void onDataHande(string gameDataJson, Action nextGetGameData)
    {
        if (JsonReading.Parse(gameDataJson).At("data") is not JsonArray { Count: > 0 } materials)
        {
            GameTypeView.Init(root);
            return;
        }
        foreach (JsonNode material in materials) GameTypeData.CheckAdd(root, material.Int("game_type"), material);
        nextGetGameData?.Invoke();
    }

    public void _TestUI()
    {
        // Not every number is a game type.
        int[] types = [.. Enumerable.Range(1, 109).Where(LittleGameTypeList.gameType_gameInfoDic.ContainsKey)];
        for (int i = 0; i < 1200; i++) GameTypeData.CheckAdd(root, types[RandomSource.Range(0, types.Length)], "fdfjdfjo");
        GameTypeView.Init(root);
    }
}
