/*
 * Writes, measures and wraps text for labels and world-space meshes. TextChange runs Count as a
 * routine on CMono, which writes one value per frame. The measuring methods add up the advance the
 * font gives for each character, and GetTextAutoSize turns that sum into the width of a label. The
 * two TextStringLinefeed overloads work in a pair: the mesh one converts world lengths into font
 * units and back, the other places the breaks and counts the lines.
 */
using System.Collections;
using System.Globalization;
using System.Text;
using StageEngine;

namespace StgUtils;

/// <summary>Measures, breaks and counts up texts.</summary>
public static class CText
{
    /// <summary>Counts the text from one number to another in 30 steps.</summary>
    public static void TextChange(Text text, float startValue, float endValue, Action endEvent = null) =>
        CMono.mono.StartRoutine(Count(text, startValue, endValue, endEvent));

    static IEnumerator Count(Text text, float from, float to, Action endEvent)
    {
        const int steps = 30;
        for (int i = 1; i < steps && text != null; i++)
        {
            // From 0 to 60 the steps show 2, 4 and so on up to 58; the last value is left to the
            // line after the loop.
            text.Value = (from + (to - from) / steps * i).ToString("0", CultureInfo.InvariantCulture);
            yield return Wait.NextFrame;
        }
        // The end value is written unrounded, so 2.5 ends as "2.5" although the steps showed whole
        // numbers. If the text goes away the count stops early, but endEvent still runs.
        if (text != null) text.Value = to.ToString(CultureInfo.InvariantCulture);
        endEvent?.Invoke();
    }

    public static float GetTextStringLength(Text text, string message) => GetTextStringLength(text.Font, text.Size, text.Style, message);

    public static float GetTextStringLength(Font font, int size, FontStyle style, string message)
    {
        if (font == null) font = UICconst.BuildInFont;
        float width = 0;
        // A null message has length 0.
        foreach (char c in message ?? "") width += font.Advance(c, size, style);
        return width;
    }

    public static void GetTextAutoSize(Text text, float withAdd = 0)
    {
        if (text != null) text.Rect.SizeDelta = new Vector2(GetTextStringLength(text, text.Value) + withAdd, text.Rect.SizeDelta.y);
    }

    /// <summary>The length counts in the world; a layout item beside the mesh is given the height of the lines.</summary>
    public static string TextStringLinefeed(TextMesh mesh, string message, float linefeedLength)
    {
        // With a local scale of 0.1 this is 100, so a length of 3 in the world allows 300 font
        // units per line.
        float scale = 10 / mesh.Transform.LocalScale.x;
        Font font = mesh.Font != null ? mesh.Font : UICconst.BuildInFont;
        string broken = TextStringLinefeed(font, mesh.Size, mesh.Style, message, linefeedLength * scale, out int lineCount);
        LayoutItem item = mesh.Get<LayoutItem>();
        // Size 40, three lines and a scale of 100 give 40 * 3.25 / 100 = 1.3; the quarter line is
        // added once, not per line.
        if (item != null) item.Preferred = item.Preferred with { y = mesh.Size * (0.25f + lineCount) / scale };
        return broken;
    }

    /// <summary>Breaks lines where they reach the length; marks between &lt; and &gt; take no room.</summary>
    public static string TextStringLinefeed(Font font, int size, FontStyle style, string message, float linefeedLength, out int lineCount)
    {
        var broken = new StringBuilder();
        float width = 0;
        bool inMark = false;
        lineCount = 1;
        foreach (char c in message)
        {
            if (c is '\r' or '\n' or '\t') continue;
            broken.Append(c);
            if (c == '<') inMark = true;
            if (!inMark) width += font.Advance(c, size, style);
            if (c == '>') inMark = false;
            // The break follows the character that reaches the length: with advances of 10 and a
            // length of 25 it comes after the third.
            if (inMark || width < linefeedLength) continue;
            broken.Append("\r\n");
            lineCount++;
            width = 0;
        }
        return broken.ToString();
    }
}
