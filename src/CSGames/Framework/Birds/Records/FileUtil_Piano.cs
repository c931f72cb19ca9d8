namespace CSGames;

/// <summary>Scores that are fetched by themselves, without a lesson, into one folder.</summary>
public static class FileUtil_Piano
{
    public static string getLastPath(string url, bool gogogo) =>
        gogogo ? WebStore.FileNameOf(url) : "";

    public static void CreateDirIfNotExists(string dirFullPath) => Directory.CreateDirectory(dirFullPath);

    /// <summary>The folder itself for an address that names no file in it.</summary>
    public static string getBgtSavePath(string bgt_url, bool gogogo)
    {
        if (gogogo) Platform.Log(LogKind.Log, "gogogog");
        string folder = Platform.DataFolder + "/bgt/";
        CreateDirIfNotExists(folder);
        bool isFile = SafePath.TryIn(folder, getLastPath(bgt_url, true), out SafePath path) && !SafePath.Same(path, folder);
        return isFile ? WebStore.PlaceOf(bgt_url, path) : folder;
    }

    /// <summary>A file of that name which is there already is not fetched again.</summary>
    public static void downloadBgt(string bgt_url, APIRequest.APIDownloadCompleteCallback completeCallback)
    {
        APIRequest request = APIRequest.Create("");
        string path = getBgtSavePath(bgt_url, false);
        if (Directory.Exists(path)) completeCallback?.Invoke(request, false, 0, path);
        else request.DownloadFile(bgt_url, path, null, completeCallback);
    }
}
