namespace DravikMusical;

/// <summary>Two fingers that part or close make the model larger or smaller.</summary>
public sealed class PinchScale : Component
{
    protected override void OnLateFrame()
    {
        if (VirtualMusical.Instance.m_touchInput.Fingers is not [var one, var other, ..]) return;
        Vector2 span = one.ScreenPosition - other.ScreenPosition, before = span - one.ScreenDelta + other.ScreenDelta;
        if (span.Length > 1 && before.Length > 1) Transform.LocalScale *= span.Length / before.Length;
    }
}
