/*
 * Reads a file of the web root into the response. Both entry points share Read, which resolves the
 * path, or throws if it lies outside, and lets the callback choose text or bytes.
 */
namespace CSWeb;

/// <summary>A whole file by its "filePath"; "0" for an empty path.</summary>
public static class Req_fileRead
{
    public static void ReadAllTxt(CReqInfo reqInfo) => Read(reqInfo, path => reqInfo.resp.txt = File.ReadAllText(path));
    public static void ReadAllBytes(CReqInfo reqInfo) => Read(reqInfo, path => reqInfo.resp.bytes = File.ReadAllBytes(path));

    static void Read(CReqInfo reqInfo, Action<string> answer)
    {
        string path = reqInfo.Need("filePath");
        if (path == "") reqInfo.resp.txt = "0";
        else answer(WebAccess.NeedInWebRoot(path));
    }
}
