namespace CSGames;

/// <summary>Its material brings a background picture, and its notes lie one level deeper.</summary>
public sealed class BalanceLoadDash_new : BalanceGame
{
    public Image BGimage;
    /// <summary>They draw its upper and lower edge out on a tall screen.</summary>
    [TemplateField] Image[] edges;

    public static BalanceLoadDash_new instance { get; private set; }

    public static BalanceLoadDash_new Create() => CreateHidden<BalanceLoadDash_new>(103);

    protected override void OnCreated()
    {
        base.OnCreated();
        instance = this;
    }

    protected override void _InitData(JsonNode node) => Take(Material);
    public void setData(string text, string label) => Take(GameMaterial.Read(text));

    void Take(GameMaterial material)
    {
        LoadAllmusical(material.Settings);
        string bgUrl = material.Content.At("game_data").Items().LastOrDefault().At("material_data").At(0).Text("bg");
        if (bgUrl == "") return;
        foreach (Image part in (Image[])[BGimage, .. edges]) ImageLoader.Instance.LoadImage(LessonUtil.SourceOf(bgUrl), part);
    }

    public void setMiniGameData(string text, string label)
    {
        log(text);
        LoadMiniGameData(JsonReading.Parse(text));
    }

    public static void gameResult(int status, int score, int level, int passCut, int allCut, Action onceagainCallback)
    {
        if (instance != null) instance.SubmitResult(status, score, level, passCut, allCut, onceagainCallback);
    }

    protected override Round ReadRound(JsonNode round)
    {
        JsonNode content = round.At("material_data").At(0);
        return new(content.Int("count"), NotesOf(content.At("materials")));
    }
}
