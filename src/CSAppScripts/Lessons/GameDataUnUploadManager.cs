using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;

namespace CSAppScripts;

/// <summary>A child's results on their way to the service: no failure, late answer or end of the program loses one.</summary>
public sealed class GameDataUnUploadManager : Singleton<GameDataUnUploadManager>
{
    const string tag = "GameDataUnUploadManager";
    const char Split = '▅';
    /// <summary>Seconds that a screen waits for the answer to its result.</summary>
    public const float Patience = 5;
    /// <summary>Said here, whoever posts, in place of what the answer would have told.</summary>
    public const string OnItsWay = "成绩还在路上，网络好了会自动送到";

    /// <summary>Seconds for which the words can be read; another result that is late meanwhile needs none of its own.</summary>
    const float TellingSeconds = 4;
    static double toldAt = -TellingSeconds;

    static GameDataUnUploadManager() => FrameLoop.Beginning += () => toldAt = -TellingSeconds;

    /// <summary>Where earlier versions kept results, one for each material and for all accounts together.</summary>
    public string LocalGameDataPath => Platform.DataFolder + "/LocalGameData/";

    /// <param name="answered">
    /// With the service's answer, or with a failure when the result is left for later; that is the case after <see cref="Patience"/>.
    /// </param>
    /// <param name="isAwaited">
    /// Off when nobody waits for the answer: then it is told however late it comes, and the child hears of no delay.
    /// </param>
    /// <returns>The result's id, which its recording may follow.</returns>
    public static string Post(
        string url, Dictionary<string, string> fields, APIRequest.APIResponseCallback answered = null,
        EHttpMethod? method = null, int seconds = 10, bool isAwaited = true, string id = null)
    {
        id ??= Outbox.NewId();
        if (isAwaited) answered = WithPatience(id, answered);
        bool isKept = ApplicationData.Instance.isOpenUploadGameData;
        // Not over what follows at once: the next question, the next game of a challenge.
        bool asks = !isKept
            && UserHelper.Instance.isLogin
            && url.StartsWith("students/play_score/", StringComparison.Ordinal)
            && fields.GetValueOrDefault("isCanNextQuestion") == bool.FalseString;
        string account = Outbox.OwnFolder;
        return Outbox.Send(method ?? APIRequest.kHttpMethodPOST, url, fields, asks ? OrAsk : answered, isKept, seconds, id);

        void OrAsk(APIRequest request, bool isSuccess, string text)
        {
            answered?.Invoke(request, isSuccess, text);
            // Another child would send it as its own.
            if (isSuccess || account != Outbox.OwnFolder) return;
            SystemTipsUI.TipsView2("提示", "你有数据未上传，是否重新上传?", isWanted =>
            {
                if (isWanted) Post(url, fields, null, method, seconds, isAwaited: false, id);
            });
        }
    }

    /// <summary>The result is sent all the same.</summary>
    static APIRequest.APIResponseCallback WithPatience(string id, APIRequest.APIResponseCallback answered)
    {
        bool isTold = false;
        void Tell(APIRequest request, bool isSuccess, string text)
        {
            if (isTold) return;
            isTold = true;
            answered?.Invoke(request, isSuccess, text);
            // What the service refuses is tried again in silence: it has said why.
            if (!isSuccess && Outbox.IsOnItsWay(id)) TellDelay();
        }
        CSTimer.AddTimer(Patience).OnCompleted(() => Tell(null, false, ""));
        return Tell;
    }

    static void TellDelay()
    {
        if (Time.RealNow < toldAt + TellingSeconds) return;
        toldAt = Time.RealNow;
        PanelManager.ShowToast(1, OnItsWay);
    }

    /// <summary>The same for results that the service reads from the address.</summary>
    public static void Get(
        string url, Dictionary<string, string> fields, APIRequest.APIResponseCallback answered = null,
        int seconds = 10, bool isAwaited = true) =>
        Post(url, fields, answered, APIRequest.kHttpMethodGET, seconds: seconds, isAwaited: isAwaited);

    /// <summary>Sends what an earlier version has left. Its files hold a line for each field, then the address.</summary>
    public void UploadAllGameData()
    {
        if (!Directory.Exists(LocalGameDataPath)) return;
        foreach (string file in Directory.GetFiles(LocalGameDataPath, "*.txt"))
        {
            try
            {
                string[] lines = File.ReadAllText(file).Split('\n');
                if (lines[^1].Trim() == "") throw new FormatException("It has no address.");
                // A file that can't be deleted is the same result at each start.
                string id = CString.GetMD5($"{file} {File.GetLastWriteTimeUtc(file).Ticks}");
                Post(lines[^1], lines[..^1].Select(line => line.Split(Split)).ToDictionary(parts => parts[0], parts => parts[1]), id: id);
                File.Delete(file);
            }
            catch (Exception e) when (e is FormatException or ArgumentException or IndexOutOfRangeException) { SetAside(file, e); }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException)
            {
                CLog.Ee(tag, "A kept result can't be read: " + file, e);
            }
        }
    }

    static void SetAside(string file, Exception fault)
    {
        CLog.Ee(tag, $"A kept result is damaged and was set aside: {file}.damaged", fault);
        File.Move(file, file + ".damaged", overwrite: true);
    }
}
