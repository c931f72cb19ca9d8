namespace CSGames;

/// <summary>Something to strike in time: with any finger, the mouse or a key. It answers when it goes down, not when it comes up.</summary>
public sealed class StrokePad : Component, IPointerDown, IPointerUp
{
    const float Give = 0.92f;

    /// <summary>On the keyboard, such as "F"; none without.</summary>
    public string key = "";
    [NotCopied] public Action<StrokePad> Down, Up;
    /// <summary>Until the last finger and the key have gone.</summary>
    public bool IsDown => fingers.Count > 0 || byKey;
    readonly HashSet<int> fingers = [];
    bool byKey;
    Vector3 atRest;

    protected override void OnCreated()
    {
        atRest = Transform.LocalScale;
        if (key.Length == 1 && Transform.Find("Key/Text") is { } label) label.Get<Text>().Value = Keys.LetterOn(key);
    }

    public void OnPointerDown(PointerEvent e)
    {
        GiveWay();
        fingers.Add(e.Id);
        Strike();
    }

    public void OnPointerUp(PointerEvent e)
    {
        if (fingers.Remove(e.Id)) Rise();
    }

    protected override void OnFrame()
    {
        if (key == "") return;
        if (Keys.WentDown(key))
        {
            GiveWay();
            byKey = true;
            Strike();
        }
        else if (byKey && !Keys.IsHeld(key))
        {
            byKey = false;
            Rise();
        }
    }

    protected override void OnDisabled()
    {
        if (!IsDown) return;
        fingers.Clear();
        byKey = false;
        Rise();
    }

    /// <summary>Hands take turns: the second may come down before the first is up, whose stroke ends then.</summary>
    void GiveWay()
    {
        if (IsDown) Up?.Invoke(this);
    }

    void Strike()
    {
        Tween.Kill(Transform);
        Transform.LocalScale = atRest * Give;
        Down?.Invoke(this);
    }

    void Rise()
    {
        if (IsDown) return;
        Tween.Kill(Transform);
        Tween.Scale(Transform, atRest, 0.15f).SetEase(Ease.OutBack);
        Up?.Invoke(this);
    }
}
