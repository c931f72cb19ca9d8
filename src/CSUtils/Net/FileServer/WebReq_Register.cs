namespace CSWeb;

/// <summary>The routes of the file API. Every other path is a file or folder of the web root.</summary>
public static class WebReq_Register
{
    static readonly Dictionary<string, Action<CReqInfo>> reading = new()
    {
        ["/Directory.GetFiles"] = Req_directory.GetFiles,
        ["/File.folderBrowser"] = Req_folderBrowser.FileSystem,
        ["/File.ReadAllTxt"] = Req_fileRead.ReadAllTxt,
        ["/File.ReadAllBytes"] = Req_fileRead.ReadAllBytes,
    };

    static readonly Dictionary<string, Action<CReqInfo>> changing = new()
    {
        ["/File.WriteAllText"] = Req_fileUpload.fileUpload,
        ["/FileUpload"] = Req_fileUpload.fileUpload,
        ["/File.WriteAllBytes"] = Req_fileSave.WriteAllBytes,
    };

    public static void Register()
    {
        foreach ((string path, Action<CReqInfo> handler) in reading.Concat(changing)) CWebServer.Register(path, handler);
    }

    internal static bool Changes(string path) => changing.ContainsKey(path);
}
