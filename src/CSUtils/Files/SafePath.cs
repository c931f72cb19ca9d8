using System.Text;

namespace CSUtils;

/// <summary>
/// A file path that lies inside a given folder, made from text that came from outside: an address, a list from a server,
/// an entry of an archive. Signs that some file systems refuse are replaced in the same way for everybody who asks.
/// </summary>
public readonly record struct SafePath
{
    /// <summary>Full, with forward slashes.</summary>
    public string Path { get; }

    SafePath(string path) => Path = path;

    public static implicit operator string(SafePath path) => path.Path;
    public override string ToString() => Path;

    /// <summary>False when the relative path leads out of the folder.</summary>
    public static bool TryIn(string folder, string relative, out SafePath path)
    {
        var full = new StringBuilder(Full(folder).TrimEnd('/'));
        foreach (string piece in (relative ?? "").Split('/', '\\'))
        {
            if (piece is "" or ".") continue;
            if (piece == "..") { path = default; return false; }
            full.Append('/').Append(Name(piece));
        }
        path = new SafePath(full.ToString());
        return true;
    }

    public static SafePath In(string folder, string relative) =>
        TryIn(folder, relative, out SafePath path)
            ? path
            : throw new IOException($"The path '{relative}' leads out of the folder '{folder}'");

    /// <summary>One name of a file or folder: signs like ? : * " become their wide forms.</summary>
    public static string Name(string text)
    {
        if (text.AsSpan().IndexOfAny("<>:\"|?*/\\") < 0 && !text.Any(char.IsControl)) return text;
        return string.Concat(text.Select(c => char.IsControl(c) ? '_' : "<>:\"|?*/\\".Contains(c) ? (char)(c + 0xFEE0) : c));
    }

    public static string Full(string path) => System.IO.Path.GetFullPath(path).Replace('\\', '/');

    public static bool Same(string a, string b) => string.Equals(Full(a).TrimEnd('/'), Full(b).TrimEnd('/'), Comparison);

    /// <summary>Whether the path is the folder itself or lies anywhere below it.</summary>
    public static bool IsInside(string folder, string path) =>
        (Full(path).TrimEnd('/') + "/").StartsWith(Full(folder).TrimEnd('/') + "/", Comparison);

    static StringComparison Comparison =>
        OperatingSystem.IsWindows() || OperatingSystem.IsMacOS() ? StringComparison.OrdinalIgnoreCase : StringComparison.Ordinal;
}
