using System.Buffers;
using System.Text;
using System.Text.RegularExpressions;

namespace StgUtils;

/// <summary>
/// What comes in place of a file as if all were well: the page of a network that wants a login, which answers every address so, or
/// the words of a service that refuses. Only an address that names a medium, its captions, an archive or a score tells them from what
/// was asked for, and where it has no ending, the file's place.
/// </summary>
static partial class StrayPage
{
    const int HeadLength = 1000;

    static readonly HashSet<string> wholeFiles =
    [
        ".mp3", ".wav", ".ogg", ".m4a", ".aac", ".wma", ".mid", ".midi", ".sf2", ".sf3",
        ".mp4", ".mov", ".avi", ".mpg", ".mpeg", ".webm",
        ".png", ".jpg", ".jpeg", ".gif", ".bmp", ".tif", ".webp", ".svg",
        ".zip", ".ab", ".bgt", ".srt",
    ];

    static readonly SearchValues<byte> blanks = SearchValues.Create(" \t\r\n\uFEFF"u8);

    [GeneratedRegex(@"^(?>(?>\s+|<\?.*?\?>|<!--.*?-->)*)<(!doctype\s+html|html|head|title|body|script|iframe|meta|h1|div)\b",
        RegexOptions.IgnoreCase | RegexOptions.Singleline | RegexOptions.CultureInvariant)]
    private static partial Regex Page();

    /// <param name="url">Where the file came from.</param>
    /// <param name="place">Where it is to lie, if not there yet. That tells of what an address without an ending gives, but not of JSON.</param>
    public static bool IsIn(string file, string url, string place = null)
    {
        bool isNamed = IsWholeFile(url);
        if (!isNamed && (EndingOf(url) != "" || !IsWholeFile(place ?? file))) return false;
        using FileStream content = File.OpenRead(file);
        Span<byte> head = stackalloc byte[HeadLength];
        head = head[..content.ReadAtLeast(head, HeadLength, false)];
        return IsObject(head) ? isNamed && !IsScore(File.ReadAllBytes(file)) : IsPage(head);
    }

    public static bool Is(ReadOnlySpan<byte> content, string url) =>
        IsWholeFile(url) && (IsObject(content) ? !IsScore(content) : IsPage(content));

    static string EndingOf(string url) => Path.GetExtension(url.Split('?')[0]).ToLowerInvariant();
    static bool IsWholeFile(string url) => wholeFiles.Contains(EndingOf(url));

    static bool IsPage(ReadOnlySpan<byte> content) =>
        Page().IsMatch(Encoding.UTF8.GetString(content[..Math.Min(content.Length, HeadLength)]).TrimStart('\uFEFF'));

    static bool IsObject(ReadOnlySpan<byte> content) => content.IndexOfAnyExcept(blanks) is >= 0 and var first && content[first] == '{';

    /// <summary>Scores may be JSON too, but name their format, wherever.</summary>
    static bool IsScore(ReadOnlySpan<byte> content) => content.IndexOf("\"format\""u8) >= 0;
}

/// <summary>The server has answered, but not with the file.</summary>
public sealed class StrayPageException(string wanted) : IOException("A page came in place of " + Path.GetFileName(wanted));
