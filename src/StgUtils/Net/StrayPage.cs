using System.Text;
using System.Text.RegularExpressions;

namespace StgUtils;

/// <summary>
/// What comes in place of a file as if all were well: the page of a network that wants a login, which answers every address so, or
/// the words of a service that refuses.
/// </summary>
static partial class StrayPage
{
    const int HeadLength = 1000;

    [GeneratedRegex(@"^(?>(?>\s+|<\?.*?\?>|<!--.*?-->)*)<(!doctype\s+html|html|head|title|body|script|iframe|meta|h1|div)\b",
        RegexOptions.IgnoreCase | RegexOptions.Singleline | RegexOptions.CultureInvariant)]
    private static partial Regex Page();

    /// <summary>In place of a sound, film, picture or score. Scores may be JSON too, but name their format.</summary>
    [GeneratedRegex(@"^\s*\{(?!.*""format""\s*:)\s*""[^""]*""\s*:", RegexOptions.Singleline | RegexOptions.CultureInvariant)]
    private static partial Regex Answer();

    [GeneratedRegex(@"^\s*\{\s*""(error|errcode)""\s*:\s*""?-?[1-9]", RegexOptions.CultureInvariant)]
    private static partial Regex Refusal();

    /// <summary>Reads no more than the beginning.</summary>
    /// <param name="wanted">Names the file that should have come; some may be a page.</param>
    public static bool IsIn(string file, string wanted)
    {
        using FileStream content = File.OpenRead(file);
        Span<byte> head = stackalloc byte[HeadLength];
        return Is(head[..content.ReadAtLeast(head, HeadLength, false)], wanted);
    }

    public static bool Is(ReadOnlySpan<byte> content, string wanted)
    {
        string start = Encoding.UTF8.GetString(content[..Math.Min(content.Length, HeadLength)]).TrimStart('\uFEFF');
        return Path.GetExtension(wanted).ToLowerInvariant() switch
        {
            ".html" or ".htm" => false,
            // These may be kept answers.
            ".json" or ".txt" or "" => Page().IsMatch(start) || Refusal().IsMatch(start),
            _ => Page().IsMatch(start) || Answer().IsMatch(start),
        };
    }
}

/// <summary>The server has answered, but not with the file.</summary>
public sealed class StrayPageException(string wanted) : IOException("A page came in place of " + Path.GetFileName(wanted));
