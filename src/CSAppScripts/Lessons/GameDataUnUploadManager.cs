using System.Text;
using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;

namespace CSAppScripts;

/// <summary>Keeps results on this device until the service has them, so that no child's work is lost.</summary>
public sealed class GameDataUnUploadManager : Singleton<GameDataUnUploadManager>
{
    const string tag = "GameDataUnUploadManager";
    const char Split = '▅';
    public const string TipTitle = "提示", TipText = "你有数据未上传，是否重新上传?";

    public string LocalGameDataPath => Platform.DataFolder + "/LocalGameData/";

    static bool IsOn => ApplicationData.Instance.isOpenUploadGameData;
    string PathOf(string materialId, string lessonId) => SafePath.In(LocalGameDataPath, SafePath.Name($"GameData_{materialId}_{lessonId}.txt"));

    static void Try(string name, Action work)
    {
        try { work(); }
        catch (Exception e) { CLog.Ee(tag, name + e.Message, e); }
    }

    /// <summary>A line for each field, then the address.</summary>
    public void AddLocalGameData(string materialId, string lessonId, string url, Dictionary<string, string> fields) => Try("AddLocalGameData：", () =>
    {
        if (!IsOn) return;
        var text = new StringBuilder();
        foreach ((string name, string value) in fields) text.Append(name).Append(Split).Append(InOneLine(value)).Append('\n');
        text.Append(url);
        CFile.WriteAllText(PathOf(materialId, lessonId), text.ToString(), null);
        CLog.i(tag, "添加数据成功,url:" + url + "，数据：" + text);
    });

    /// <summary>Games may write their results as readable JSON, but here every line is a field.</summary>
    static string InOneLine(string value) => value != null && value.Contains('\n') && JsonReading.Parse(value) is { } json ? json.ToJsonString() : value;

    public void DelGameData(string materialId, string lessonId) => RemoveLocalGameData(PathOf(materialId, lessonId));

    public void RemoveLocalGameData(string fileName) => Try("RemoveLocalGameData：", () =>
    {
        if (!File.Exists(fileName)) return;
        File.Delete(fileName);
        CLog.i(tag, "移除数据成功," + fileName);
    });

    public void UploadGameData(string fileName) => Try("UploadGameData:", () =>
    {
        if (!File.Exists(fileName))
        {
            CLog.i(tag, "上传数据，文件没有啦！" + fileName);
            return;
        }
        string[] lines = File.ReadAllText(fileName).Split('\n');
        var fields = new Dictionary<string, string>();
        foreach (string line in lines[..^1])
        {
            string[] parts = line.Split(Split);
            fields.Add(parts[0], parts[1]);
        }
        APIRequest.Create().SetTimeOut(10, 10)
            .SetReqFailTips(TipTitle, TipText, isAgain => { if (isAgain) UploadGameData(fileName); else RemoveLocalGameData(fileName); })
            .Send(APIRequest.kHttpMethodPOST, lines[^1], fields, (_, isSuccess, text) =>
            {
                CLog.i(tag, "重新上传游戏数据：" + isSuccess);
                if (isSuccess && !IsRefused(text)) RemoveLocalGameData(fileName);
            });
    });

    /// <summary>The account was signed in elsewhere: the service has not taken the result.</summary>
    public static bool IsRefused(string answer) => JsonReading.Parse(answer).Int("error") == 40001;

    public bool isHaveNeedUploadData()
    {
        if (!IsOn) return false;
        bool has = Directory.Exists(LocalGameDataPath) && Directory.EnumerateFiles(LocalGameDataPath, "*.txt").Any();
        CLog.i(tag, has ? "有需要上传的数据" : "没有需要上传的数据");
        return has;
    }

    public void UploadAllGameData(bool isShowSystemTip)
    {
        if (!IsOn) return;
        if (!isShowSystemTip) UploadAll();
        else SystemTipsUI.TipsView2(TipTitle, TipText, "上传", "取消", isYes =>
        {
            if (isYes) UploadAll();
            else CFile.DeleteDir(LocalGameDataPath);
        });
    }

    void UploadAll() => Try("UploadAllGameData:", () =>
    {
        if (!Directory.Exists(LocalGameDataPath))
        {
            CLog.i(tag, "没有文件夹:" + LocalGameDataPath);
            return;
        }
        string[] files = Directory.GetFiles(LocalGameDataPath, "*.txt");
        if (files.Length == 0) CLog.i(tag, "没有需要上传的数据");
        foreach (string file in files) UploadGameData(file);
    });
}
