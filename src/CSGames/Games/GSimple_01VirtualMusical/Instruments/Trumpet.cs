namespace DravikMusical;

public sealed class Trumpet() : ScoreClockMusical(EMusicalType.Trumpet, 0, 56)
{
    const float ValveTravel = 0.02f;

    /// <summary>Where the valves rest.</summary>
    Vector3[] listCurKeyVec;

    protected override void StartUp()
    {
        base.StartUp();
        listCurKeyVec ??= [.. Keys.Select(valve => valve.LocalPosition)];
        RaiseValves();
    }

    protected override void Press(Transform part, TouchFinger finger)
    {
        PushValves(finger);
        PlayOn();
    }

    protected override void Lift(Transform part, TouchFinger finger)
    {
        RaiseValves();
        HoldingFingers.ForEach(PushValves);
        base.Lift(part, finger);
    }

    void PushValves(TouchFinger finger)
    {
        foreach (RayHit hit in RayOf(finger).CastAll(Reach, layerMask))
            if (Keys.IndexOf(hit.Transform) is >= 0 and int valve)
                hit.Transform.LocalPosition = listCurKeyVec[valve] - Vector3.up * ValveTravel;
    }

    void RaiseValves()
    {
        for (int i = 0; i < Keys.Count; i++) Keys[i].LocalPosition = listCurKeyVec[i];
    }
}
