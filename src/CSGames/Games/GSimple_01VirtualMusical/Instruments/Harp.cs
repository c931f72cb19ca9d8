namespace DravikMusical;

/// <summary>It sounds while a finger sweeps over the strings, wherever it came down.</summary>
public sealed class Harp() : ScoreClockMusical(EMusicalType.Harp, 0, 91)
{
    const float RingSeconds = 0.1f;
    bool isPlay;

    protected override void StartUp()
    {
        base.StartUp();
        isPlay = false;
    }

    protected override void Press(Transform part, TouchFinger finger) { }

    protected override void Drag(Transform[] parts, TouchFinger[] fingers)
    {
        if (parts.Length == 0 || isPlay) return;
        isPlay = true;
        SetHightLighting(highLightArea, false);
        PlayOn();
    }

    protected override void Lift(Transform part, TouchFinger finger) => After(RingSeconds, Damp);

    void Damp()
    {
        isPlay = false;
        Hold();
    }
}
