namespace CSGames;

/// <summary>The pipe on a note of the rhythm, with an apple on top.</summary>
public sealed class NotePillar : Component
{
    const float Sunk = -6;

    [TemplateField] Text label;
    [TemplateField] ClipPlayer clips;
    [TemplateField] public SceneObject apple;

    [NotCopied]
    public float Height
    {
        get => Rect.SizeDelta.y;
        set => Object.setContentSizeY(value);
    }

    public void Sink()
    {
        Tween.Kill(Rect);
        (Height, label.Value, apple.Active) = (Sunk, "", true);
    }

    public void Lift()
    {
        Tween.Kill(Rect);
        label.Value = "";
        clips.Play("up");
    }

    public void Stand(float height, string name, bool isEased)
    {
        Tween.Kill(Rect);
        if (isEased) Tween.Size(Rect, new Vector2(Rect.SizeDelta.x, height), 0.14f).SetEase(Ease.OutBack);
        else Height = height;
        label.Value = name;
        clips.Play("idle");
    }
}
