namespace CSGames;

/// <summary>The same with hand bells. In a live lesson the teacher ends it, not the clock.</summary>
public sealed class MusicSynthesisController_PressClock : MusicSynthesisController
{
    const float Day = 86400;

    int inLiveMode;

    public void setInLiveMode(int mode) => inLiveMode = mode;

    protected override float CountdownOf(JsonNode material)
    {
        timeCountDownObj.Active = inLiveMode != 1;
        return inLiveMode == 1 ? Day : base.CountdownOf(material);
    }

    protected override string TemplateOf(string type, bool isNewLook) => Prefabs + "MusicSynthesis_PressClock/" + type;
    protected override void Report(string json) => _onResultCallback(0, 0, 0, 0, 0, 0, json, "", -1, 0);
}
