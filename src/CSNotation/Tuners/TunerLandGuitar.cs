namespace com.quorble.Tuner;

/// <summary>The lesson's tuner as it is laid out for a guitar: the cursor goes from side to side.</summary>
public sealed class TunerLandGuitar() : TunerLand(new(1, 0))
{
    public static new TunerLandGuitar Create() => MakeTuner<TunerLandGuitar>("DUVOraveDOvuvaz");

    protected override float DeadBand => SteadyWithin;
    protected override float MatchedWay => 4;

    /// <summary>Its switch only changes the mode and starts no guide.</summary>
    protected override void OnSwitched(bool isOn) { }
}
