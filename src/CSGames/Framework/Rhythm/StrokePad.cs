namespace CSGames;

/// <summary>Something to strike in time: with any finger, the mouse or a key. It answers when it goes down, not when it comes up.</summary>
public sealed class StrokePad : Component, IPointerDown, IPointerUp
{
    const float Give = 0.92f;

    /// <summary>On the keyboard, such as "F"; none without.</summary>
    public string key = "";
    [NotCopied] public Action<StrokePad> Down, Up;
    public bool IsDown { get; private set; }
    bool byKey;
    Vector3 atRest;

    protected override void OnCreated() => atRest = Transform.LocalScale;

    public void OnPointerDown(PointerEvent e) => Set(true);
    public void OnPointerUp(PointerEvent e) => Set(false);

    protected override void OnFrame()
    {
        if (key == "") return;
        if (Keys.WentDown(key)) Set(byKey = true);
        else if (byKey && !Keys.IsHeld(key)) Set(byKey = false);
    }

    protected override void OnDisabled() => Set(false);

    void Set(bool isDown)
    {
        if (IsDown == isDown) return;
        IsDown = isDown;
        Tween.Kill(Transform);
        if (isDown) Transform.LocalScale = atRest * Give;
        else Tween.Scale(Transform, atRest, 0.15f).SetEase(Ease.OutBack);
        (isDown ? Down : Up)?.Invoke(this);
    }
}
