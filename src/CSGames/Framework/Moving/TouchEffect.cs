/*
 * Moves itself to the touched point within its parent, then starts the ring, glow and sparkles
 * afresh, so one object serves touch after touch and a new one cuts the last short.
 */
namespace CSGames;

/// <summary>Shows where a finger went down: a ring that opens, and sparkles around it.</summary>
public sealed class TouchEffect : Component
{
    const float FadeTime = 0.8f;

    /// <summary>Each row is a place for each of the small sparkles.</summary>
    static readonly Vector2[][] places =
    [
        [new(-51, -10), new(15, 35), new(30, -36)],
        [new(-35, 17), new(-5, 22), new(3, -47)],
        [new(32, -2), new(-19, 40), new(-27, -37)],
    ];

    [TemplateField] Image ring, glow;
    /// <summary>
    /// At most three, since each row of places has three entries and every star takes one.
    /// </summary>
    [TemplateField] Image[] stars = [];

    public void Show(PointerEvent e)
    {
        if (!UiSpace.ScreenToLocal((UiRect)Transform.Parent, e.Position, e.PressCamera, out Vector2 place)) return;
        Transform.LocalPosition = place;
        Vector2[] chosen = places[RandomSource.Range(0, places.Length)];
        for (int i = 0; i < stars.Length; i++)
        {
            stars[i].Transform.LocalPosition = chosen[i];
            Flare(stars[i], 0);
        }
        Flare(ring, 0.5f);
        Flare(glow, 0.3f);
    }

    static void Flare(Image image, float growTime)
    {
        // The fade runs on the image and the growth on its transform, so each is stopped
        // separately before its start value is set.
        Tween.Kill(image);
        Tween.Kill(image.Transform);
        image.Color = image.Color.WithAlpha(1);
        Tween.Fade(image, 0, FadeTime);
        if (growTime == 0) return;
        image.Transform.LocalScale = Vector3.one;
        Tween.Scale(image.Transform, 1.5f, growTime);
    }
}
