/*
 * Turns marks into changes of a look, one mark for each call of Read. The caller keeps the look
 * and the stack between calls: an opening mark pushes the look from before it, and its end brings
 * that look back. An answer of 0 leaves both untouched, so the place can be taken as plain text.
 */
namespace StageEngine;

/// <summary>
/// Marks inside a text: &lt;b&gt;, &lt;i&gt;, &lt;size=32&gt; and
/// &lt;color=#FF8030&gt;, each with its end. Anything else in angle brackets is text.
/// </summary>
static class RichText
{
    public record struct Look(FontStyle Style, int Size, Color32? Color);

    static readonly Dictionary<string, Color> names = new(StringComparer.OrdinalIgnoreCase)
    {
        ["red"] = Color.red,
        ["green"] = new(0, 0.5f, 0),
        ["blue"] = Color.blue,
        ["white"] = Color.white,
        ["black"] = Color.black,
        ["yellow"] = new(1, 1, 0),
        ["orange"] = new(1, 0.65f, 0),
        ["grey"] = new(0.5f, 0.5f, 0.5f),
        ["gray"] = new(0.5f, 0.5f, 0.5f),
        ["lime"] = Color.green,
    };

    /// <summary>Reads the mark at this place, if it is one; the look changes and the length is answered, else 0.</summary>
    public static int Read(string text, int at, ref Look look, Stack<(string Tag, Look Before)> open)
    {
        int end = text.IndexOf('>', at);
        // A closing bracket more than 40 characters on does not count, so a lone opening one stays
        // text.
        if (end < 0 || end - at > 40) return 0;
        ReadOnlySpan<char> inner = text.AsSpan(at + 1, end - at - 1).Trim();
        if (inner.StartsWith("/")) return Close(inner[1..].Trim(), ref look, open) ? end + 1 - at : 0;

        int equals = inner.IndexOf('=');
        string tag = (equals < 0 ? inner : inner[..equals]).Trim().ToString().ToLowerInvariant();
        ReadOnlySpan<char> value = equals < 0 ? default : inner[(equals + 1)..].Trim().Trim('"');
        Look before = look;
        switch (tag)
        {
            case "b" when equals < 0: look.Style |= FontStyle.Bold; break;
            case "i" when equals < 0: look.Style |= FontStyle.Italic; break;
            // A size of 2000 becomes 1000; 0 or a word fails the condition and ends in the
            // default, as text.
            case "size" when int.TryParse(value, out int size) && size > 0: look.Size = Math.Min(size, 1000); break;
            // An unknown colour keeps the current one, yet the mark is still pushed, so that its
            // end finds a partner.
            case "color" when equals > 0: look.Color = ColorOf(value) ?? look.Color; break;
            default: return 0;
        }
        open.Push((tag, before));
        return end + 1 - at;
    }

    static bool Close(ReadOnlySpan<char> tag, ref Look look, Stack<(string Tag, Look Before)> open)
    {
        // Only the innermost mark can end: after b and then i, an end of b is refused while i is
        // open.
        if (!open.TryPeek(out var last) || !tag.Equals(last.Tag, StringComparison.OrdinalIgnoreCase)) return false;
        look = open.Pop().Before;
        return true;
    }

    static Color32? ColorOf(ReadOnlySpan<char> value)
    {
        if (names.TryGetValue(value.ToString(), out Color named)) return named;
        try { return (Color32)Color.Parse(value.ToString()); }
        catch (FormatException) { return null; }
    }
}
