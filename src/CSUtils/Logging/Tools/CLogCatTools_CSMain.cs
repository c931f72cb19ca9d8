using CSUtils;

namespace CLogCatTools;

/// <summary>Reads a tree of log pages, groups their exceptions and writes a report. On the way it can delete old days.</summary>
public static class CLogCatTools_CSMain
{
    const string tag = "CLogCatTools_CSMain";
    /// <summary>Only the days of this year are ever deleted.</summary>
    const string OldYear = "2022年";
    const int HeadLines = 100, MarkerReach = 30;

    /// <summary>Days as numbers such as 20240131, both ends included.</summary>
    readonly record struct Window(long? First, long? Last)
    {
        public static Window Of(string text)
        {
            string[] parts = (text ?? "").Split('-');
            return new Window(Digits(parts[0]), Digits(parts.ElementAtOrDefault(1)));
        }

        public bool IsGiven => First != null || Last != null;
        public bool Holds(long day) => day >= (First ?? long.MinValue) && day <= (Last ?? long.MaxValue);
    }

    static long? Digits(string text) =>
        long.TryParse(string.Concat((text ?? "").Where(char.IsAsciiDigit)), out long number) ? number : null;

    public static void __Main(Dictionary<string, object> paraDic)
    {
        string Given(string name) => FieldGet_DictionarySO.GetStr(paraDic, name);

        CExLog.Forget();
        string[] roots = Given("logListDir").Split(LogFrames.split01);
        string matchWindow = Given("filePathMatchingTime");
        int total = 0;
        foreach (string root in roots)
        {
            if (Directory.Exists(root)) total += AnalyData(SafePath.Full(root), matchWindow, Given("filePathDeleteTime"));
            else CLog.Ex(tag, "超级错误..log目录不存在........." + (root == "" ? "" : SafePath.Full(root)));
        }
        CSOutputData.OutputData(roots[0], Given("urlReplaceLocal"), Given("urlReplaceRemote"), matchWindow, total);
    }

    /// <summary>How many pages it met. Without a delete window nothing is deleted.</summary>
    public static int AnalyData(string dir, string filePathMatchingTime, string filePathDeleteTime)
    {
        Window match = Window.Of(filePathMatchingTime), delete = Window.Of(filePathDeleteTime);
        var noLinks = new EnumerationOptions { RecurseSubdirectories = true, AttributesToSkip = FileAttributes.ReparsePoint };
        string[] folders = [dir, .. Directory.GetDirectories(dir, "*", noLinks)];
        int pages = 0, deleted = 0;
        foreach (string folder in folders.Where(Directory.Exists))
        {
            string name = Path.GetFileName(folder.TrimEnd('/'));
            long? day = Digits(name);
            if (delete.IsGiven && name.StartsWith(OldYear, StringComparison.Ordinal) && day != null && delete.Holds(day.Value))
            {
                CLog.i(tag, $"删除过时的文件..{++deleted}/{folders.Length}......{folder}");
                CFile.DeleteDir(folder);
                continue;
            }
            foreach ((int index, string page) in Directory.GetFiles(folder, "*.html").Index())
            {
                pages++;
                if (day == null) CLog.Ex(tag, "The folder's name tells no day: " + page);
                else if (match.Holds(day.Value)) ReadPage(index, SafePath.Full(page));
            }
        }
        return pages;
    }

    static void ReadPage(int index, string path)
    {
        CLog.i(tag, $"{index}......{path}");
        try
        {
            string[] lines = File.ReadAllLines(path);
            for (int i = HeadLines; i < lines.Length; i++)
            {
                if (GetLog(lines[i], out int number, "ex", "_ex") is not { } exception) continue;
                string stack = i + 1 < lines.Length ? GetLog(lines[i + 1], out _, "st", "_st") : null;
                CExLog.CheckAddExlog(exception, stack, path, number);
            }
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException) { CLog.Ex(tag, path, e); }
    }

    /// <summary>The text of an entry or a stack line of one of these classes; null for any other line.</summary>
    public static string GetLog(string line, out int logIndex, params string[] classNames)
    {
        logIndex = -1;
        if (line.Split('\'', 3) is not [not "", string lineClass, string rest] || !classNames.Any(lineClass.Contains)) return null;

        // A coloured entry has more attributes before its tag ends.
        rest = rest[(rest.IndexOf('>') + 1)..];
        string start = rest[..Math.Min(rest.Length, MarkerReach)];
        string marker = start.Contains(">--") ? ">--" : "===>";
        int at = start.IndexOf(marker, StringComparison.Ordinal);
        if (at < 0) return null;
        if (int.TryParse(rest[..at], out int number)) logIndex = number;

        string text = rest[(at + marker.Length)..];
        int end = text.LastIndexOf("<br/>", StringComparison.Ordinal);
        return end >= 0 ? text[..end] : text.Replace("</font>", "");
    }
}
