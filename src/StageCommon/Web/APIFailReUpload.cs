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

    /// <summary>One saved call. The file's first line is the method and the address, each other line a field, escaped.</summary>
    public sealed record UpData(string localDataPath, EHttpMethod method, string url, Dictionary<string, string> paramsDict)
    {
        public void Write()
        {
            IEnumerable<string> fields = (paramsDict ?? []).Select(p => Uri.EscapeDataString(p.Key) + Separator + Uri.EscapeDataString(p.Value ?? ""));
            CFile.WriteAllText(localDataPath, string.Concat(fields.Prepend($"{method}{Separator}{url}").Select(line => line + "\n")), null);
        }

        /// <summary>Earlier versions wrote the address alone, and the fields as they were.</summary>
        public static UpData Read(string path)
        {
            string[] lines = CFile.ReadAllText(path, null).Split('\n', StringSplitOptions.RemoveEmptyEntries);
            string[] head = lines[0].Split(Separator, 2);
            bool isEscaped = head.Length == 2 && Enum.TryParse(head[0], out EHttpMethod _);
            var fields = new Dictionary<string, string>();
            foreach (string[] pair in lines.Skip(1).Select(line => line.Split(Separator)))
                fields[isEscaped ? Uri.UnescapeDataString(pair[0]) : pair[0]] = isEscaped ? Uri.UnescapeDataString(pair[1]) : pair[1];
            return new UpData(path, isEscaped ? Enum.Parse<EHttpMethod>(head[0]) : EHttpMethod.Get, isEscaped ? head[1] : lines[0], fields);
        }
    }

    public static void Add(APIRequest request)
    {
        if (request == null || UserHelper.Instance.TELPHONE == "" || saveDir == "") return;
        EHttpMethod method = Enum.TryParse(request.request?.Method, true, out EHttpMethod known) ? known : EHttpMethod.Get;
        var record = new UpData($"{saveDir}/{Guid.NewGuid():N}_data.txt", method, request.originUrl, request.paramsDict);
        record.Write();
        StartReq(record);
    }

    public static void CheckUpload()
    {
        string phone = UserHelper.Instance.TELPHONE;
        saveDir = phone == "" || Platform.DataFolder == null ? "" : SafePath.In(Platform.DataFolder + "/_CourseFailReUpload", phone);
        if (!Directory.Exists(saveDir)) return;
        foreach (string path in Directory.GetFiles(saveDir))
        {
            try { StartReq(UpData.Read(path)); }
            catch (Exception e) { CLog.Ee(_tag, "上传出错", e); }
        }
    }

    /// <summary>Does nothing for a record that was sent in this run.</summary>
    public static void StartReq(UpData record)
    {
        if (!sentInThisRun.Add(record.localDataPath)) return;
        CLog.i(_tag, $"重新上传之前上传失败的数据.......{Secrets.Hide(record.url)}");
        APIRequest.Create().Send(record.method, record.url, record.paramsDict, (_, isSuccess, text) =>
        {
            // A refusal, for example after a lost login, leaves it for another time.
            if (isSuccess && JsonReading.Parse(text).Int("error") == 0) CFile.DeleteFile(record.localDataPath, null);
        });
    }
}
