namespace CLogCatTools;

/// <summary>Exceptions that are the same but for numbers and device paths, and the pages on which they stand.</summary>
public sealed class CExLog
{
    static readonly string[] devicePaths = ["/storage/", "/var/mobile/Containers/"];

    public static readonly Dictionary<string, CExLog> ex_CExDic = [], stackTrace0_CExDic = [], stackTrace1_CExDic = [];

    /// <summary>As first seen.</summary>
    public string ex { get; set; }
    public string exKey { get; set; }
    public string stackTrace { get; set; }
    public string stackTrace0 { get; set; }
    public string stackTrace1 { get; set; }
    public long exCount { get; set; }
    /// <summary>For each page the number of the latest entry there.</summary>
    public readonly Dictionary<string, int> filePathDic = [];

    internal static void Forget()
    {
        ex_CExDic.Clear();
        stackTrace0_CExDic.Clear();
        stackTrace1_CExDic.Clear();
    }

    /// <summary>The same text from another place begins a new group, which takes over the key.</summary>
    public static void CheckAddExlog(string ex, string stackTrace, string filePath, int logIndex)
    {
        string key = KeyOf(ex);
        string[] lines = (stackTrace ?? "").Split("<br>", StringSplitOptions.RemoveEmptyEntries);
        string first = lines.ElementAtOrDefault(0), second = lines.ElementAtOrDefault(1);
        if (!ex_CExDic.TryGetValue(key, out CExLog group) || !group.ComesFrom(first, second))
        {
            ex_CExDic[key] = group = new CExLog
            {
                ex = ex,
                exKey = key,
                stackTrace = stackTrace,
                stackTrace0 = first,
                stackTrace1 = second,
            };
            if (first != null) stackTrace0_CExDic[first] = group;
            if (second != null) stackTrace1_CExDic[second] = group;
        }
        group.filePathDic[filePath] = logIndex;
        group.exCount++;
    }

    // By its own lines and not by the maps: another text from the same place must not cost a group what it has counted.
    bool ComesFrom(string first, string second) => first == stackTrace0 || second != null && second == stackTrace1;

    static string KeyOf(string ex)
    {
        string key = string.Concat(ex.Where(c => !char.IsAsciiDigit(c) && c is not (' ' or '.' or '_')));
        int start = devicePaths.Select(path => key.IndexOf(path, StringComparison.Ordinal)).FirstOrDefault(at => at >= 0);
        return start > 0 ? key[..start] + key[key.LastIndexOf('/')..] : key;
    }
}
