using CSUtils;

namespace CSWeb;

/// <summary>Puts the request's body in place of a file.</summary>
public static class Req_fileSave
{
    public static void WriteAllBytes(CReqInfo reqInfo)
    {
        string path = WebAccess.NeedInWebRoot(reqInfo.Need("filePath"));
        // The new file is written beside the old one, and beside the root is outside it.
        if (Directory.Exists(path)) throw new IOException($"'{path}' is a folder");

        CFile.WriteAllBytes(path, reqInfo.dataBytesList);
        reqInfo.resp.txt = "数据保存完成了";
        CLog.i("Req_fileSave", $"数据..写入完成.......size={reqInfo.dataBytesList.Count}.. ");
    }
}
