namespace DravikMusical;

/// <summary>Tells of each finger's tap, coming and going, and then of all fingers together.</summary>
public sealed class TouchInput : Component
{
    /// <summary>One that is lifted in this frame is still among them.</summary>
    [NotCopied] public List<TouchFinger> Fingers { get; } = [];

    public event Action<TouchFinger> FingerTap, FingerDown, FingerUp;
    public event Action<List<TouchFinger>> Gesture;

    protected override void OnDisabled() => Fingers.Clear();

    protected override void OnFrame()
    {
        Fingers.RemoveAll(static finger => finger.IsUp);
        for (int i = 0; i < Touches.All.Count; i++) Report(Touches.All[i]);
        if (Fingers.Count > 0) Gesture?.Invoke(Fingers);
    }

    void Report(Touch touch)
    {
        if (touch.Phase == TouchPhase.Began) Fingers.Add(new TouchFinger(touch.Id, touch.Position));
        if (Fingers.Find(known => known.Id == touch.Id) is not { } finger) return;
        finger.ScreenPosition = touch.Position;
        finger.ScreenDelta = touch.Delta;
        finger.IsUp = touch.Phase is TouchPhase.Ended or TouchPhase.Cancelled;
        if (finger.IsTap) FingerTap?.Invoke(finger);
        if (touch.Phase == TouchPhase.Began) FingerDown?.Invoke(finger);
        if (finger.IsUp) FingerUp?.Invoke(finger);
    }
}
