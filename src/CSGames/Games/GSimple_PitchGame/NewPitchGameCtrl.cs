/*
 * Adapts the lamp game to a picture that fades by its alpha, and adds live modes with other
 * timing, data handed in as JSON and a second way of reporting. setInLiveMoce and SetField only
 * store values, which the timing properties and Report read later.
 */
namespace CSGames;

public sealed class NewPitchGameResuleDataClass : PitchGameResuleDataClass;

/// <summary>Twenty-two fireflies in a night wood, which grows brighter with the voice.</summary>
public sealed class NewPitchGameCtrl : LampVoiceGame
{
    const int LiveClass = 1;
    int curIntegral, curShowIntegralTime;

    protected override int GameType => 32;
    /// <summary>
    /// With 22 lights they all burn from -91 up: -91 + 113 = 22.
    /// </summary>
    protected override int Darkness => 113;
    protected override float PlayTime => inLiveMode == LiveClass ? 600 : 30;
    protected override bool IsTimeless => baseData.inMiniGame || inLiveMode != 0;
    protected override string IdFrom(JsonNode node) => node.Text("game_id");

    public static NewPitchGameCtrl Create() => CreateHidden<NewPitchGameCtrl>(32);

    protected override void OnCreated()
    {
        resultData = new NewPitchGameResuleDataClass();
        base.OnCreated();
        ear.LevelHeard = level => logError(FormattableString.Invariant($"{level}=============="));
    }

    public void setData(string json)
    {
        if (!string.IsNullOrEmpty(json)) _InitData(JsonReading.Parse(json));
    }

    /// <summary>
    /// Call it before setData, which takes the starting time and the visibility of the clock from
    /// the mode.
    /// </summary>
    public void setInLiveMoce(int mode) => inLiveMode = mode;
    public void SetField(int integral, int showIntegralTime) => (curIntegral, curShowIntegralTime) = (integral, showIntegralTime);

    protected override void Glow(float part, float seconds)
    {
        var light = maskTrans.Object.Get<Image>();
        // An older fade still running would overwrite the new alpha.
        Tween.Kill(light);
        if (seconds == 0) light.Color = light.Color.WithAlpha(part);
        else Tween.Fade(light, part, seconds);
    }

    protected override void Report(string json)
    {
        if (ApplicationData.Instance.appType == Appersion.InstitutionEdition)
            _onResultCallback(0, 0, 0, 0, 0, 0, json, "", curShowIntegralTime, curIntegral);
        else base.Report(json);
    }
}
