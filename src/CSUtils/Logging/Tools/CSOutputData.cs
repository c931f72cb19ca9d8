using System.ComponentModel;
using System.Diagnostics;
using System.Net;
using System.Text;
using CSUtils;

namespace CLogCatTools;

/// <summary>The report of the error statistics: the groups that stand on the most pages come first.</summary>
public static class CSOutputData
{
    const string tag = "CLogCatTools.CSOutputData";
    const int GroupsPerPage = 3000, MostLinks = 10;

    /// <summary>Shows the first page; the system's browser does, unless somebody else wants to.</summary>
    public static Action<string> OpenPage { get; set; } = path =>
    {
        try { Process.Start(new ProcessStartInfo(Path.GetFullPath(path)) { UseShellExecute = true })?.Dispose(); }
        catch (Win32Exception) { CLog.W(tag, "No browser could be started. Please open " + path); }
    };

    public static void OutputData(string logListDir, string urlReplaceLocal, string urlReplaceRemote, string matchingTime, int fileCount)
    {
        List<CExLog> groups = [.. CExLog.ex_CExDic.Values.OrderByDescending(group => group.filePathDic.Count)];
        OpenPage(ResultDataPath22(logListDir, urlReplaceLocal, urlReplaceRemote, matchingTime, fileCount, groups, 0, 0));
    }

    /// <summary>Writes the pages from this group and page number on; the path of the first.</summary>
    public static string ResultDataPath22(
        string logListDir, string urlReplaceLocal, string urlReplaceRemote, string matchingTime, int fileCount,
        List<CExLog> groups, int startIndex, int pageNumber)
    {
        var page = new StringBuilder("<html lang='en'>\r\n<title>log异常统计</title>\r\n")
            .Append(LogPage.Head)
            .Append("\t\t<font size = '5' color = '#00bb88' > 异常统计表 </font><br/>\r\n")
            .Append($"\t\t<font size = '3' color = '#00bb88' > 统计的目录={logListDir} </font><br/>\r\n")
            .Append($"\t\t<font size = '3' color = '#00bb88' > 统计的时间范围={matchingTime} ----统计的文件数量={fileCount}</font><br/>\r\n")
            .Append("\t\t<font class='st'> 0> <br/></font>\r\n\r\n");
        int end = Math.Min(groups.Count, startIndex + GroupsPerPage);
        for (int i = startIndex; i < end; i++) AppendGroup(page, groups[i], i, urlReplaceLocal, urlReplaceRemote);

        string path = $"{logListDir}_({pageNumber})_log异常统计.htm";
        CLog.i(tag, "保存路径....." + path);
        CFile.WriteAllText(path, page.ToString(), null);
        if (end < groups.Count)
            ResultDataPath22(logListDir, urlReplaceLocal, urlReplaceRemote, matchingTime, fileCount, groups, end, pageNumber + 1);
        return path;
    }

    // Texts and file names come from other people's devices.
    static void AppendGroup(StringBuilder page, CExLog group, int index, string local, string remote)
    {
        string text = $"报错数量={group.exCount}__涉及文件数量={group.filePathDic.Count}____{group.ex.Replace("<", "&lt;")}";
        CLogTxtSave._ToLogStr(TLogType.ExceptionError, "0", text, (uint)index, group.stackTrace?.Replace("<br>", "\n"), null, page);
        foreach ((string file, int number) in group.filePathDic.Take(MostLinks))
        {
            string address = WebUtility.HtmlEncode(remote + file[Math.Min(local.Length, file.Length)..]);
            page.Append($"\t\t<a class='st' href=\"{address}\" target='_blank'> {address} ______log编号={number}<br/></a>\r\n");
        }
        int unshown = group.filePathDic.Count - MostLinks;
        if (unshown > 0) page.Append($"\t\t<a class='st' href=\"#\"> 文件太多了....还有{unshown}文件不在显示 <br/></a>\r\n");
    }

    public static string UrlEncode(string text, Encoding encoding = null) =>
        string.Concat((encoding ?? Encoding.UTF8)
            .GetBytes(text)
            .Select(b =>
                IsUrlSafeChar((char)b) ? ((char)b).ToString()
                : b == ' ' ? "+"
                : $"%{IntToHex(b >> 4)}{IntToHex(b & 15)}"));

    public static bool IsUrlSafeChar(char c) => char.IsAsciiLetterOrDigit(c) || "!()*-._".Contains(c);
    public static char IntToHex(int digit) => "0123456789ABCDEF"[digit];
}
