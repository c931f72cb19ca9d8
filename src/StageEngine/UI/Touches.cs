namespace StageEngine;

public enum TouchPhase { Began, Moved, Stationary, Ended, Cancelled }
public record struct Touch(int Id, Vector2 Position, Vector2 Delta, TouchPhase Phase)
{
    /// <summary>The screen's own, which is another one after the screen had lost the finger.</summary>
    internal int Number { get; init; }
    internal double? LostAt { get; init; }
}

/// <summary>
/// The fingers of this frame; the mouse is a finger while its button is down, and in the frame of its release.
/// While one plays, those that came down on nothing don't count: a child rests a hand on the screen's edge.
/// Nor does the second of two fingertips that tap together.
/// Wall panels lose a finger for a moment in the middle of a drag, and worn mouse buttons let go, so what carries something is lifted a
/// little late.
/// </summary>
public static class Touches
{
    /// <summary>Seconds for which a finger can be lost, and how far it moves meanwhile.</summary>
    const float LongestLoss = 0.08f, LossDistance = 100;

    static readonly List<(int Id, Vector2 Position, TouchPhase Phase)> fed = [];
    static readonly List<Touch> now = [], playing = [];
    static readonly List<int> resting = [];
    /// <summary>The last finger that was lost and came back.</summary>
    static (Vector2 Place, double Time, int Frame)? found;
    static Vector2 mouse;
    static bool isSecondButtonFed;

    public static int Count => playing.Count;
    public static Touch At(int index) => playing[index];
    public static Vector2 PointerPosition => playing.Count > 0 ? playing[0].Position : mouse;

    /// <summary>It can't hold two things at once.</summary>
    public static bool PointerIsMouse => playing.Count == 1 && playing[0].Number == 0;

    /// <summary>With those that rest.</summary>
    public static IReadOnlyList<Touch> All => now;

    /// <summary>The right mouse button, which is no finger.</summary>
    public static bool SecondButtonWentDown { get; private set; }

    public static void FeedSecondButton() => isSecondButtonFed = true;

    /// <summary>Fed by the window or by a test, from any moment before the frame.</summary>
    public static void Feed(int id, Vector2 position, TouchPhase phase) => fed.Add((id, position, phase));

    /// <summary>Lifts every finger without a click, as when the window loses the focus.</summary>
    public static void CancelAll()
    {
        foreach (Touch touch in now) Feed(touch.Number, touch.Position, TouchPhase.Cancelled);
    }

    internal static void Reset()
    {
        fed.Clear();
        now.Clear();
        playing.Clear();
        resting.Clear();
        isSecondButtonFed = false;
        found = null;
    }

    internal static void BeginFrame()
    {
        (SecondButtonWentDown, isSecondButtonFed) = (isSecondButtonFed, false);
        now.RemoveAll(static t => t.Phase is TouchPhase.Ended or TouchPhase.Cancelled);
        resting.RemoveAll(static id => !now.Exists(touch => touch.Id == id));
        for (int i = 0; i < now.Count; i++) now[i] = now[i] with { Delta = Vector2.zero, Phase = TouchPhase.Stationary };

        int taken = 0, kept = 0;
        for (; taken < fed.Count && !TakesAnother(fed[taken]); taken++) if (!Take(fed[taken])) fed[kept++] = fed[taken];
        fed.RemoveRange(kept, taken - kept);
        if (Lost is >= 0 and int lost && Time.RealNow - now[lost].LostAt >= LongestLoss) Lift(lost);
        Sort();
    }

    /// <summary>Only one is waited for.</summary>
    static int Lost => now.FindIndex(static touch => touch.LostAt != null);

    static void Lift(int lost) => now[lost] = now[lost] with { Phase = TouchPhase.Ended, LostAt = null };

    /// <summary>Then the lost finger has let go of the first thing, and all that follows is heard when that is done.</summary>
    static bool TakesAnother((int Id, Vector2 Position, TouchPhase Phase) e)
    {
        if (e.Phase != TouchPhase.Began || Lost is not (>= 0 and int lost)) return false;
        if ((e.Position - now[lost].Position).LengthSquared < LossDistance * LossDistance) return false;
        Lift(lost);
        return true;
    }

    /// <summary>Nothing under this finger hears of it, or nothing that it could play.</summary>
    public static void Rest(int id)
    {
        if (resting.Contains(id)) return;
        resting.Add(id);
        Sort();
    }

    static void Sort()
    {
        playing.Clear();
        foreach (Touch touch in now)
            if (!resting.Contains(touch.Id)) playing.Add(touch);
        if (playing.Count == 0) playing.AddRange(now);
    }

    /// <summary>False leaves it for the next frame, so a quick tap is still a press and then a release.</summary>
    static bool Take((int Id, Vector2 Position, TouchPhase Phase) e)
    {
        if (e.Id == 0) mouse = e.Position;
        int at = now.Count - 1;
        while (at >= 0 && now[at].Number != e.Id) at--;
        if (e.Phase == TouchPhase.Began && Lost is >= 0 and int lost)
        {
            at = lost;
            found = (e.Position, Time.RealNow, Time.Frame);
        }
        if (at < 0)
        {
            if (e.Phase == TouchPhase.Began && (Platform.MultiTouch || now.Count == resting.Count) && !IsFoundToo(e.Position))
                now.Add(new Touch(FreeId(e.Id), e.Position, Vector2.zero, TouchPhase.Began) { Number = e.Id });
            return true;
        }
        Touch touch = now[at];
        if (touch.Phase is TouchPhase.Began or TouchPhase.Ended or TouchPhase.Cancelled) return false;
        // The mouse moves on without its button.
        if (touch.LostAt != null && e.Phase == TouchPhase.Moved) return true;
        bool isLost = e.Phase == TouchPhase.Ended && Lost < 0 && PointerDispatcher.Current?.IsCarrying(touch.Id) == true;
        now[at] = touch with
        {
            Position = e.Position,
            Delta = touch.Delta + e.Position - touch.Position,
            Phase = isLost || e.Phase == TouchPhase.Began ? TouchPhase.Moved : e.Phase,
            Number = e.Id,
            LostAt = isLost ? Time.RealNow : null,
        };
        return true;
    }

    /// <summary>Two fingertips that carried one thing come back as one.</summary>
    static bool IsFoundToo(Vector2 at) =>
        found is { } first && PointerDispatcher.AreFingertips((float)(Time.RealNow - first.Time), Time.Frame - first.Frame, at - first.Place);

    /// <summary>A finger that was lost keeps its own, while the screen may give the number to another one.</summary>
    static int FreeId(int number)
    {
        while (now.Exists(touch => touch.Id == number)) number++;
        return number;
    }
}
