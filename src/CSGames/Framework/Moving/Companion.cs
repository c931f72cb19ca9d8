namespace CSGames;

/// <summary>
/// ZAZE beside a game: breathes while the child thinks, jumps for joy about a right
/// answer, and thinks again with the child after a wrong one.
/// </summary>
public sealed class Companion : Component
{
    const float MoodTime = 1.6f;

    [TemplateField] Image picture;
    [TemplateField] Sprite waiting, glad, wondering;

    protected override void OnEnabled() => Wait();
    protected override void OnDisabled() => Tween.Kill(picture.Transform);

    public void Wait()
    {
        Rest(waiting);
        Liveliness.Breathe(picture.Transform);
    }

    public void Cheer()
    {
        Rest(glad);
        Tween.MoveLocal(picture.Transform, new Vector3(0, 34), 0.2f).SetEase(Ease.OutQuad).Loops(4, LoopKind.ThereAndBack);
        WaitSoon();
    }

    public void Wonder()
    {
        Rest(wondering);
        Tween.Rotate(picture.Transform, new Vector3(0, 0, 8), 0.25f).SetEase(Ease.InOutSine).Loops(2, LoopKind.ThereAndBack);
        WaitSoon();
    }

    void WaitSoon() => Tween.Delay(MoodTime, Wait, picture.Transform);

    void Rest(Sprite mood)
    {
        Transform t = picture.Transform;
        Tween.Kill(t);
        (t.LocalPosition, t.LocalEulerAngles, t.LocalScale) = (Vector3.zero, Vector3.zero, Vector3.one);
        picture.Sprite = mood;
    }
}
