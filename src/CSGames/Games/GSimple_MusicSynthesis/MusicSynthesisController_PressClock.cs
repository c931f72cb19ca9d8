namespace CSGames;

/// <summary>The same with hand bells. In a live lesson the teacher ends it, not the clock.</summary>
public sealed class MusicSynthesisController_PressClock : MusicSynthesisController
{
    const float Day = 86400;

    int inLiveMode;
    string ownId = "";
    bool hasNoGroup;

    protected override bool HasLooks => false;
    protected override string Folder => Prefabs + "MusicSynthesis_PressClock/";
    protected override bool IsMiniGame => hasNoGroup;
    protected override string gameId => ownId;

    public static new MusicSynthesisController_PressClock Create() => CreateHidden<MusicSynthesisController_PressClock>(72);

    protected override MusicSynthesisAnimDrag AddDrag(SceneObject player) => player.Add<MusicSynthesisAnimDrag_PressClock>();
    protected override MusicSynthesisStageBtn AddButton(SceneObject slot) => slot.Add<MusicSynthesisStageBtn_PressClock>();

    protected override void _InitData(JsonNode node) => Take(Material);

    public void SetData(string material) => Take(GameMaterial.Read(material));

    void Take(GameMaterial material)
    {
        (ownId, hasNoGroup) = (material.Settings.Text("game_id"), !material.IsGrouped);
        if (material.Content == null) log("数据问题");
        SetData(material.Content);
    }

    public void setInLiveMode(int mode) => inLiveMode = mode;

    protected override float CountdownOf(JsonNode material)
    {
        timeCountDownObj.Active = inLiveMode != 1;
        return inLiveMode == 1 ? Day : base.CountdownOf(material);
    }

    protected override void Report(string json) => OrgShowReslut(0, 0, 0, 0, json);
}
