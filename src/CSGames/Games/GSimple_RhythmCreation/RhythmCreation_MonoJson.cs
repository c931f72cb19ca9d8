namespace CSGames;

/// <summary>The material of the rhythm grid.</summary>
public sealed class RhythmCreation_MonoJson
{
    public sealed record InstrumentList(int note, string instrument);

    public readonly string timeSign;
    public readonly float speedMin, speedMax, speedDefault;
    public readonly double countdown;
    public readonly InstrumentList[] instrumentList;

    public RhythmCreation_MonoJson(JsonNode material)
    {
        timeSign = material.Text("timeSign");
        speedMin = (float)material.Number("speedMin", 60);
        speedMax = Math.Max((float)material.Number("speedMax", 240), speedMin + 1);
        speedDefault = Math.Clamp((float)material.Number("speedDefault", speedMin), speedMin, speedMax);
        countdown = material.Number("countdown");
        instrumentList = [.. material.At("instrumentList").Items().Select(entry => new InstrumentList(entry.Int("note"), entry.Text("instrument")))];
    }
}
