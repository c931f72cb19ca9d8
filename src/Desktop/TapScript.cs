using System.Globalization;
using StageEngine;

namespace Desktop;

/// <summary>Pointer input from a file, played at its times.</summary>
public sealed class TapScript
{
    readonly record struct Tap(double At, int Finger, float X, float Y, TouchPhase Phase);
    readonly List<Tap> taps = [];
    int next;

    public static TapScript Read(string file) => new(File.ReadAllLines(file), file);

    /// <summary>
    /// "1.5 600 300 down", then "move" or "up"; a fifth word names another finger. Empty lines and lines with # are left out.
    /// </summary>
    public TapScript(IEnumerable<string> lines, string file = "taps")
    {
        Dictionary<string, int> fingers = new() { [""] = 0 };
        int number = 0;
        foreach (string line in lines)
        {
            number++;
            string[] words = line.Split((char[])null, StringSplitOptions.RemoveEmptyEntries);
            if (words.Length == 0 || words[0][0] == '#') continue;
            if (words.Length is < 4 or > 5
                || !Number(words[0], out float at)
                || !Number(words[1], out float x)
                || !Number(words[2], out float y)
                || Phase(words[3]) is not { } phase)
                throw new FormatException($"{file}, line {number}: expected 'SECONDS X Y down|move|up [FINGER]', found '{line}'.");
            string finger = words.Length > 4 ? words[4] : "";
            if (!fingers.TryGetValue(finger, out int id)) fingers[finger] = id = fingers.Count;
            taps.Add(new(at, id, x, y, phase));
        }
        taps = [.. taps.OrderBy(t => t.At)];
    }

    static bool Number(string word, out float value) => float.TryParse(word, NumberStyles.Float, CultureInfo.InvariantCulture, out value);
    static TouchPhase? Phase(string word) =>
        word switch
        {
            "down" => TouchPhase.Began,
            "move" => TouchPhase.Moved,
            "up" => TouchPhase.Ended,
            _ => null,
        };

    /// <summary>Hands over what is due by now; call it before each frame.</summary>
    public void Feed(double now)
    {
        for (; next < taps.Count && taps[next].At <= now + 1e-4; next++)
        {
            Tap t = taps[next];
            Touches.Feed(t.Finger, new Vector2(t.X, Platform.ScreenHeight - t.Y), t.Phase);
        }
    }
}
