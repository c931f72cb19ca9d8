namespace StageEngine;

/// <summary>Physical keys and typed text; silent for games while a text field has the focus.</summary>
public static class Keys
{
    /// <summary>One thing the keyboard did: a key went down (again), text was typed, or the input method shows a draft.</summary>
    internal readonly record struct Stroke(string Key, string Text, string Draft, int DraftCaret);

    static readonly List<(string Key, bool Down)> fedKeys = [];
    static readonly List<Stroke> fedStrokes = [], strokes = [];
    static readonly HashSet<string> held = [], wentDown = [];
    static object focus;

    public static bool WentDown(string key) => focus is null && wentDown.Contains(key);
    public static bool IsHeld(string key) => focus is null && held.Contains(key);

    /// <summary>What stands on the key: the names are those of an English keyboard, the places are the same on all.</summary>
    public static string LetterOn(string key) => LetterReader?.Invoke(key) ?? key;
    public static Func<string, string> LetterReader { get; set; }

    /// <summary>
    /// Names as on the keyboard: "A", "Space", "Return", "Backspace", "Left",
    /// "Left Ctrl". A held key may be fed again and again.
    /// </summary>
    public static void Feed(string key, bool down)
    {
        fedKeys.Add((key, down));
        if (down) fedStrokes.Add(new(key, null, null, 0));
    }
    public static void FeedText(string text) => fedStrokes.Add(new(null, text, null, 0));
    /// <summary>What the system's input method has not settled yet; empty when it is done.</summary>
    public static void FeedComposition(string text, int caret) => fedStrokes.Add(new(null, null, text, caret));

    /// <summary>While set, the window lets the system's input method write.</summary>
    public static bool TextWanted => focus is not null;
    /// <summary>Where text is being written, in device pixels from the lower left; the list of candidates stands beside it.</summary>
    public static Rect TextArea { get; internal set; }

    /// <summary>The text field that is written in.</summary>
    internal static object Focus { get => focus; set => focus = value; }
    internal static IReadOnlyList<Stroke> Strokes => strokes;
    internal static bool ShiftHeld => held.Contains("Left Shift") || held.Contains("Right Shift");
    internal static bool ControlHeld =>
        held.Contains("Left Ctrl") || held.Contains("Right Ctrl") || held.Contains("Left GUI") || held.Contains("Right GUI");

    internal static void Reset()
    {
        fedKeys.Clear();
        fedStrokes.Clear();
        strokes.Clear();
        held.Clear();
        wentDown.Clear();
        focus = null;
    }

    internal static void BeginFrame()
    {
        wentDown.Clear();
        foreach ((string key, bool down) in fedKeys)
            if (!down) held.Remove(key);
            else if (held.Add(key)) wentDown.Add(key);
        fedKeys.Clear();

        strokes.Clear();
        strokes.AddRange(fedStrokes);
        fedStrokes.Clear();
    }
}
