namespace CSGames;

/// <summary>The material of the newer band has no say in the layout, but tells who has a real instrument.</summary>
public sealed class NewRhythmInstrumentIdentifyGameJsonData : RhythmInstrumentIdentifyGameJsonData
{
    const int RealInstrument = 1;

    int musicalInstrumentsNum;

    public override bool HasDrum => musicalInstrumentsNum != RealInstrument;

    protected override void ReadSetting(JsonNode material) => musicalInstrumentsNum = material.Int("testRealInstrument");
}
