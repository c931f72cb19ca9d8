using DravikMusical;

namespace CSGames;

/// <summary>The child plays one 3D instrument until the time is up.</summary>
public sealed class VirtualMusicalGame : LittleGameBase
{
    [TemplateField] SolidView view;
    int curShowIntegralTime;

    public string gameId { get; private set; } = "";
    public int mode { get; private set; }
    public int curIntegral { get; private set; }

    public static VirtualMusicalGame Create()
    {
        var game = Copy(LittleGameAssetsTools.Load<SceneObject>(VirtualMusical.Templates + "VirtualMusicalGame")).Get<VirtualMusicalGame>();
        VirtualMusical.Instance.Object.Active = false;
        game.Object.Active = false;
        return game;
    }

    public void SetField(int integral, int showIntegralTime) => (curIntegral, curShowIntegralTime) = (integral, showIntegralTime);

    protected override void OnCreated()
    {
        HomeWorkScene host = SceneObject.FindComponent<HomeWorkScene>();
        if (host != null && host.Get<Image>() is { } backdrop) backdrop.Enabled = false;
    }

    protected override void _InitData(JsonNode node) => SetData(node);

    public void SetData(JsonNode node)
    {
        mode = baseData.inMiniGame ? 1 : 0;
        gameId = baseData.inMiniGame ? "" : $"{baseData.game_id}";
        JsonNode games = node is JsonArray ? node : node.At("game_data");
        if (games.At(0).At("material_data").At(0) is not JsonObject entry)
            throw new InvalidDataException("The material names no instrument.");

        string bundle = LocalPath(entry.Text("assetsBundleAndroid")), score = LocalPath(entry.Text("bgtPath"));
        if (!File.Exists(score)) throw new InvalidDataException("The instrument has no score: " + score);

        VirtualMusical stage = VirtualMusical.Instance;
        stage.Object.Active = true;
        view.Camera = stage.curCamera;
        stage.SetMusical(ModelNamed(entry.Text("modelType")), bundle, score, SoundFonts.Default);
        stage.SetCountDownInfo(entry.Int("duration"), OnTimeIsUp);
    }

    static string LocalPath(string url) => url == "" ? "" : LessonUtil.URLtoLessonPath(url, false);

    /// <summary>An instrument that has no model is shown as a piano, like an unknown one.</summary>
    static EMusicalType ModelNamed(string name) =>
        VirtualMusical.Models.FirstOrDefault(type => type.ToString().Equals(name.Trim(), StringComparison.OrdinalIgnoreCase),
            EMusicalType.Piano);

    void OnTimeIsUp(int status, int score, int level, int passCut, int allCut, int mode, string jsonData)
    {
        VirtualMusical.Instance.Pause();
        VirtualMusical.Instance.Stop();
        GameEnd(new GameResultInfo
        {
            status = status,
            score = score,
            level = level,
            passCut = passCut,
            allCut = allCut,
            jsonData = jsonData,
            getStar = 3,
            integral = 3,
            isShowDefaultPanel = true,
            isCanNext = false,
            resultCallType = EGameResultCallType.onResultCallback_2021,
            showIntegralTime = curShowIntegralTime,
        });
    }

    protected override void _BranchPlay() => VirtualMusical.Instance.Play();
    protected override void _BranchPause() => VirtualMusical.Instance.Pause();
    protected override void _BranchBack() => VirtualMusical.Instance.Object.Active = false;

    protected override void OnEnabled()
    {
        // A host may hide the game between handing it the material and starting it.
        if (view.Camera != null) VirtualMusical.Instance.Object.Active = true;
    }

    protected override void OnLeft()
    {
        if (VirtualMusical.instance == null) return;
        VirtualMusical.instance.Stop();
        VirtualMusical.instance.Object.Active = false;
    }
}
