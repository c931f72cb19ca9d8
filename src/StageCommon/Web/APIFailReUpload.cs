using CSUtils;
using StageEngine;

namespace StgComm;

/// <summary>
/// Keeps calls that must not be lost and finally failed, a file each in the user's folder, and sends them again: once at once,
/// then once in every run until the service has taken them.
/// </summary>
public static class APIFailReUpload
{
    const string _tag = "APIFailReUpload";
    const char Separator = '〓';

    static readonly HashSet<string> sentInThisRun = [];
    static string saveDir = "";

    static APIFailReUpload() => FrameLoop.Beginning += () =>
    {
        sentInThisRun.Clear();
        saveDir = "";
    };

    /// <summary>One saved call. The file's first line is the address, each other line a parameter.</summary>
    public sealed class UpData
    {
        /// <summary>Behind a value that the file could not hold as it is.</summary>
        const string Escaped = "%";

        public readonly string localDataPath, url;
        public readonly Dictionary<string, string> paramsDict;
        /// <summary>How often this object has sent it again.</summary>
        public int reUploadCount;

        /// <summary>Writes the call down.</summary>
        public UpData(APIRequest request)
        {
            (localDataPath, url, paramsDict) = ($"{saveDir}/{Guid.NewGuid():N}_data.txt", request.originUrl, request.paramsDict);
            CFile.WriteAllText(localDataPath, url + "\n" + string.Concat((paramsDict ?? []).Select(p => Line(p.Key, p.Value ?? ""))), null);
        }

        /// <summary>Reads one that was written before.</summary>
        public UpData(string localDataPath)
        {
            string[] lines = CFile.ReadAllText(localDataPath, null).Split('\n', StringSplitOptions.RemoveEmptyEntries);
            (this.localDataPath, url, paramsDict) = (localDataPath, lines[0], []);
            foreach (string[] pieces in lines.Skip(1).Select(line => line.Split(Separator)))
                paramsDict[pieces[0]] = pieces is [_, _, Escaped, ..] ? Uri.UnescapeDataString(pieces[1]) : pieces[1];
        }

        static string Line(string key, string value)
        {
            bool isPlain = value.AsSpan().IndexOfAny('\r', '\n', Separator) < 0;
            return key + Separator + (isPlain ? value : Uri.EscapeDataString(value) + Separator + Escaped) + "\n";
        }
    }

    public static void Add(APIRequest request)
    {
        if (request == null || UserHelper.Instance.TELPHONE == "" || saveDir == "") return;
        StartReq(new UpData(request));
    }

    public static void CheckUpload()
    {
        string phone = UserHelper.Instance.TELPHONE;
        saveDir = phone == "" || Platform.DataFolder == null ? "" : SafePath.In(Platform.DataFolder + "/_CourseFailReUpload", phone);
        if (!Directory.Exists(saveDir)) return;
        foreach (string path in Directory.GetFiles(saveDir))
        {
            try { StartReq(new UpData(path)); }
            catch (Exception e) { CLog.Ee(_tag, "上传出错", e); }
        }
    }

    /// <summary>As a GET, whatever the call was: the service takes results either way. Does nothing for a record that was sent in this run.</summary>
    public static void StartReq(UpData record)
    {
        if (!sentInThisRun.Add(record.localDataPath)) return;
        CLog.i(_tag, $"重新上传之前上传失败的数据.......{Secrets.Hide(record.url)}....{record.reUploadCount++}");
        APIRequest.Create().Send(APIRequest.kHttpMethodGET, record.url, record.paramsDict, (_, isSuccess, text) =>
        {
            // A refusal, for example after a lost login, leaves it for another time.
            if (isSuccess && JsonReading.Parse(text).Int("error") == 0) CFile.DeleteFile(record.localDataPath, null);
        });
    }
}
