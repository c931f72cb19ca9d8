namespace DravikMusical;

/// <summary>A drag turns the model: its direction chooses the axis, the rate is always the same.</summary>
public sealed class TouchRotateByPoint : Component
{
    public bool IgnoreStartedOverGui = true, IgnoreIsOverGui;
    /// <summary>Radians a second.</summary>
    public float speed = 3;
    /// <summary>0 for any number.</summary>
    public int RequiredFingerCount;
    public Selectable RequiredSelectable;

    protected override void OnFirstFrame()
    {
        if (RequiredSelectable == null) RequiredSelectable = Get<Selectable>();
    }

    protected override void OnLateFrame()
    {
        Vector2 movement = default;
        int count = 0;
        foreach (TouchFinger finger in VirtualMusical.Instance.m_touchInput.Fingers)
        {
            if (!Counts(finger)) continue;
            movement += finger.ScreenDelta;
            count++;
        }
        if (count == 0 || RequiredFingerCount > 0 && count != RequiredFingerCount) return;
        movement /= count;
        if (movement.LengthSquared < 1e-10f) return;

        if (Rect != null) Transform.Rotation *= Quaternion.Euler(movement.x, movement.y, 0);
        else Transform.Rotation = Quaternion.AngleAxis(float.RadiansToDegrees(speed * Time.Delta),
            new(movement.y, -movement.x)) * Transform.Rotation;
    }

    bool Counts(TouchFinger finger)
    {
        if (RequiredSelectable != null) return finger.StartedOn == RequiredSelectable;
        return !(IgnoreStartedOverGui && finger.StartedOn != null) && !(IgnoreIsOverGui && finger.IsOverGui);
    }
}
