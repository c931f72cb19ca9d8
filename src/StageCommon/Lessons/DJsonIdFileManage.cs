using CSUtils;
using StageEngine;

namespace StgComm;

/// <summary>Keeps for each lesson document which file came from which address: a line "path▅address" each.</summary>
public static class DJsonIdFileManage
{
    /// <summary>Paths are those below the data folder.</summary>
    public static OrderedDictionary<string, string> FilesOf(string jsonId)
    {
        OrderedDictionary<string, string> files = [];
        foreach (string line in (CFile.ReadAllText(CLessonUtil.GetlessonListPath(jsonId), null) ?? "").Split('\n'))
            if (line.Split('▅') is [string path, string url, ..]) files[path] = url;
        return files;
    }

    /// <summary>Adds the files that are queued now.</summary>
    public static void SaveFileArr(string jsonId)
    {
        if (string.IsNullOrEmpty(jsonId)) return;
        OrderedDictionary<string, string> files = FilesOf(jsonId);
        foreach (DFile file in DFile.url_dFileDic.Values) files["/" + CFile.GetRelativePath(Platform.DataFolder, file.savePath)] = file.url;
        CFile.WriteAllText(CLessonUtil.GetlessonListPath(jsonId), string.Concat(files.Select(file => $"{file.Key}▅{file.Value}\n")));
    }
}
