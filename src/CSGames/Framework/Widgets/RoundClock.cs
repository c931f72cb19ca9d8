namespace CSGames;

/// <summary>
/// The time that a material gives a round. It runs while its game plays, and rests while that is paused, covered or hidden: a lesson may
/// go on without a word, and must not get a result later.
/// </summary>
public sealed class RoundClock : Component
{
    public const float UsualTime = 180;

    Action<float> shown;
    Action ended;
    bool isSet, isGoing;

    /// <summary>Seconds.</summary>
    [NotCopied] public float Length { get; private set; }
    [NotCopied] public float Left { get; private set; }

    /// <summary>What the material gives in seconds. A usual time takes the place of none, since a round without time can't be played.</summary>
    public static float TimeIn(JsonNode material, string key = "countdown", float usual = UsualTime) =>
        material.Number(key) is > 0 and double given ? (float)given : usual;

    public static RoundClock Of(LittleGameBase game) => game.Object.GetOrAdd<RoundClock>();

    /// <summary>Stands until <see cref="Go"/>.</summary>
    /// <param name="show">Gets the seconds left: now, and in each frame in which they change.</param>
    public void Set(float seconds, Action<float> show, Action end)
    {
        (Length, shown, ended, isSet, isGoing) = (seconds, show, end, true, false);
        Show(seconds);
    }

    public void Go() => isGoing = isSet;
    public void Rest() => isGoing = false;
    /// <summary>There is no end to come any more.</summary>
    public void Drop() => isSet = isGoing = false;

    void Show(float left)
    {
        Left = left;
        shown(left);
    }

    protected override void OnFrame()
    {
        if (!isGoing) return;
        Show(Math.Max(0, Left - Time.Delta));
        if (Left > 0) return;
        Drop();
        ended();
    }
}
