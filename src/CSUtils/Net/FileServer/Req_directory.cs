/*
 * Turns a request's parameters into a CFile search below the web root and leaves the result in
 * resp.txt for the dispatcher to send. A folder outside the root or a wrong kind throws, which the
 * message handler answers with its failure page.
 */
using CSUtils;
using static CSUtils.FieldGet_Dictionary;

namespace CSWeb;

/// <summary>What lies in a folder, as an indented tree.</summary>
public static class Req_directory
{
    public static void GetFiles(CReqInfo reqInfo)
    {
        // ".txt|.jpeg" gives two entries; a parameter that was not sent gives an empty array.
        string[] List(string name) => GetStr(reqInfo.dataDic, name).Split('|', StringSplitOptions.RemoveEmptyEntries);

        string named = GetStr(reqInfo.dataDic, "dir");
        string dir = WebAccess.InWebRoot(named);
        // Reached both for a missing folder and for one outside the root, where dir is null.
        if (!Directory.Exists(dir)) dir = WebAccess.NeedInWebRoot(CSConfig.GetStr("localRootDir") + named);
        bool isTop = GetBool(reqInfo.dataDic, "isTop");
        // Without checked, 257 would wrap to 1 and pass the test below.
        byte kinds = checked((byte)GetInt(reqInfo.dataDic, "isGetFileSystemType"));
        if (kinds is < 1 or > 3) throw new ArgumentException("isGetFileSystemType is 1 for folders, 2 for files and 3 for both");

        List<string> found = CFile.GetFiles(dir, List("midDir"), List("ignoreDir"), List("suffixArr"), isTop, kinds);
        // Links may lead anywhere.
        found.RemoveAll(path => WebAccess.InWebRoot(path) == null);
        CFile.RemoveFileListHead(dir, found);
        reqInfo.resp.txt = CFile.FileListToDfStr(found.Order(StringComparer.Ordinal));
    }

    /// <summary>Tries the listing on the web root's text data and logs the tree.</summary>
    public static void Test_002()
    {
        // The null handler does no harm here, because GetFiles fills the response without sending
        // it.
        var request = new CReqInfo(null);
        request.Init("GET /?midDir=/ResourcesAB/txtData&ignoreDir=/.&suffixArr=.txt|.jpeg&isTop=0&isGetFileSystemType=2 HTTP/1.1");
        try { GetFiles(request); }
        catch (IOException) { }
        CLog.i("Req_directory", request.resp.txt);
    }
}
