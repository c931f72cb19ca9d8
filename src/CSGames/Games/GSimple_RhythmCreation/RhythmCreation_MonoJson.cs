namespace CSGames;

/// <summary>The material of the rhythm grid.</summary>
public sealed class RhythmCreation_MonoJson
{
    public sealed record InstrumentList(int note, string instrument);

    public readonly string timeSign;
    /// <summary>Beats of a measure, and the note that is one beat.</summary>
    public readonly (int fenzi, int fenmu) timeSignData;
    public readonly float speedMin, speedMax, speedDefault;
    /// <summary>In seconds.</summary>
    public readonly float countdown;
    public readonly InstrumentList[] instrumentList;

    public RhythmCreation_MonoJson(JsonNode material)
    {
        timeSign = material.Text("timeSign");
        string[] metre = timeSign.Split('/');
        bool isMetre = metre.Length == 2 & int.TryParse(metre[0], out int beats) & int.TryParse(metre[^1], out int beatValue);
        timeSignData = isMetre && beatValue > 0 ? (beats, beatValue) : (2, 4);
        speedMin = (float)material.Number("speedMin", 60);
        speedMax = Math.Max((float)material.Number("speedMax", 240), speedMin + 1);
        speedDefault = Math.Clamp((float)material.Number("speedDefault", speedMin), speedMin, speedMax);
        countdown = (float)material.Number("countdown", RoundClock.UsualTime);
        instrumentList = [.. material.At("instrumentList").Items()
            .Select(entry => new InstrumentList(entry.Int("note"), entry.Text("instrument")))];
    }
}
