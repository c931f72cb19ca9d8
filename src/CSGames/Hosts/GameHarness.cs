namespace CSGames;

/// <summary>
/// Drives one game type by buttons, where a host would call it, and only logs its result. A scene sets the type; without a text of its
/// own the harness plays the type's sample.
/// </summary>
public class GameHarness : Component
{
    public int gameId;
    public TextAsset textJson;
    public SceneObject m_canvas;
    public LittleGameMode mode = LittleGameMode.In_Class;
    /// <summary>A first button makes the game ahead of its material.</summary>
    public bool offersCreate;

    protected override void OnCreated()
    {
        ScreenResolution.setOrientation(false);
        Time.TargetFrameRate = 60;
    }

    protected override void OnEnabled() => DevGui.Pass += Draw;
    protected override void OnDisabled() => DevGui.Pass -= Draw;

    void Draw()
    {
        DevGui.FontSize = 30;
        if (offersCreate && DevGui.Button("测试游戏")) LittleGameBase.CreateGame(gameId, m_canvas);
        if (DevGui.Button("初始数据")) Load();
        if (DevGui.Button("游戏暂停")) LittleGameBase.BranchPause(gameId);
        if (DevGui.Button("游戏开始")) LittleGameBase.BranchPlay(gameId);
        if (!DevGui.Button("游戏结束")) return;
        End();
        GC.Collect();
        GC.WaitForPendingFinalizers();
    }

    protected virtual void End() => LittleGameBase.BranchBack(gameId);

    void Load()
    {
        LittleGameBase.SetData(gameId, textJson != null ? textJson.Text : SampleOf(gameId), m_canvas, mode);
        Listen();
    }

    /// <summary>Registers for the form of result that the game sends.</summary>
    protected virtual void Listen() => LittleGameBase.registerGameResultCallback(gameId, (_, _, _, _, _, _, json, _, _, _) => Log(json));

    protected static void Log(string json) => Platform.Log(LogKind.Log, json);

    public static string SampleOf(int gameType) =>
        WithFiles(JsonReading.Parse(File.ReadAllText(GameCatalog.Find(gameType).File)).At("data").At("materials").At(0));

    /// <summary>The text of a packaged material, whose files are put where a lesson's download would have put them.</summary>
    public static string WithFiles(JsonNode packaged)
    {
        const string service = "http://localhost";
        JsonNode material = JsonReading.Parse(packaged.AsText().Replace("${base}", service));
        LessonData.Instance.lessonId = material.Text("id");
        Dictionary<string, DFileType> files = [];
        DealGameData.DownloadAllHttpFileObj(material, files, "");
        foreach (string url in files.Keys)
        {
            string path = LessonUtil.URLtoLessonPath(url, false);
            Directory.CreateDirectory(Path.GetDirectoryName(path));
            File.Copy(Platform.PackagedFolder + url[service.Length..], path, true);
        }
        return material.AsText();
    }
}
