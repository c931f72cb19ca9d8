namespace StageEngine;

public enum TouchPhase { Began, Moved, Stationary, Ended, Cancelled }
public record struct Touch(int Id, Vector2 Position, Vector2 Delta, TouchPhase Phase);

/// <summary>
/// The fingers of this frame; the mouse is a finger while its button is down, and in the frame of its release.
/// While one plays, those that came down on nothing don't count: a child rests a hand on the screen's edge.
/// Nor does the second of two fingertips that tap together.
/// </summary>
public static class Touches
{
    static readonly List<(int Id, Vector2 Position, TouchPhase Phase)> fed = [];
    static readonly List<Touch> now = [], playing = [];
    static readonly List<int> resting = [];
    static Vector2 mouse;
    static bool isSecondButtonFed;

    public static int Count => playing.Count;
    public static Touch At(int index) => playing[index];
    public static Vector2 PointerPosition => playing.Count > 0 ? playing[0].Position : mouse;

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
        foreach (Touch touch in now) Feed(touch.Id, touch.Position, TouchPhase.Cancelled);
    }

    internal static void Reset()
    {
        fed.Clear();
        now.Clear();
        playing.Clear();
        resting.Clear();
        isSecondButtonFed = false;
    }

    internal static void BeginFrame()
    {
        (SecondButtonWentDown, isSecondButtonFed) = (isSecondButtonFed, false);
        now.RemoveAll(static t => t.Phase is TouchPhase.Ended or TouchPhase.Cancelled);
        resting.RemoveAll(static id => !now.Exists(touch => touch.Id == id));
        for (int i = 0; i < now.Count; i++) now[i] = now[i] with { Delta = Vector2.zero, Phase = TouchPhase.Stationary };

        int kept = 0;
        for (int i = 0; i < fed.Count; i++) if (!Take(fed[i])) fed[kept++] = fed[i];
        fed.RemoveRange(kept, fed.Count - kept);
        Sort();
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
        while (at >= 0 && now[at].Id != e.Id) at--;
        if (at < 0)
        {
            if (e.Phase == TouchPhase.Began && (Platform.MultiTouch || now.Count == resting.Count))
                now.Add(new Touch(e.Id, e.Position, Vector2.zero, TouchPhase.Began));
            return true;
        }
        Touch touch = now[at];
        if (touch.Phase is TouchPhase.Began or TouchPhase.Ended or TouchPhase.Cancelled) return false;
        TouchPhase phase = e.Phase == TouchPhase.Began ? TouchPhase.Moved : e.Phase;
        now[at] = touch with { Position = e.Position, Delta = touch.Delta + e.Position - touch.Position, Phase = phase };
        return true;
    }
}
