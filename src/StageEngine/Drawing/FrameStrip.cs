namespace StageEngine;

/// <summary>Shows one picture after the other on the image or sprite of its object, from the start each time it is switched on.</summary>
public sealed class FrameStrip : Component
{
    FrameClock clock = new() { KeepsSurplus = true };
    int index;

    public List<Sprite> Sprites { get; set; } = [];
    /// <summary>Pictures a second.</summary>
    public float Rate { get; set; } = 12;
    public bool Loop { get; set; } = true;
    public bool IsPlaying { get; set; } = true;

    protected override void OnEnabled()
    {
        clock.Restart();
        Show(0);
    }

    protected override void OnFrame()
    {
        if (!IsPlaying || Rate <= 0 || index + 1 >= Sprites.Count && !Loop) return;
        if (clock.IsDue(Time.Delta, 1 / Rate)) Show(index + 1 < Sprites.Count ? index + 1 : 0);
    }

    void Show(int next)
    {
        index = next;
        if (index < Sprites.Count) SpriteOn.Set(Object, Sprites[index]);
    }
}

/// <summary>The picture of an object, whichever kind of component shows it.</summary>
static class SpriteOn
{
    public static void Set(SceneObject o, Sprite sprite)
    {
        if (o.Get<Image>() is { } image) image.Sprite = sprite;
        else if (o.Get<SpriteRenderer>() is { } renderer) renderer.Sprite = sprite;
    }

    public static Sprite Get(SceneObject o) => o.Get<Image>() is { } image ? image.Sprite : o.Get<SpriteRenderer>()?.Sprite;
}
