using System.Globalization;
using System.Text.Json;
using System.Text.Json.Nodes;
using CSUtils;
using StageEngine;
using StgUtils;

namespace StgComm;

public sealed partial class APIRequest
{
    /// <summary>The service's word for a login that has ended.</summary>
    public const int LoginLost = 40001;
    const int ShownInReleases = 400, LongestDumpName = 150;
    /// <summary>What the user reads of a call that failed for no reason of its own.</summary>
    public const string TryLater = "网络不太好，等一下再试试";

    /// <summary>What was answered in this run, for looking into faults.</summary>
    public static string httpResqDataDir =>
        Platform.DataFolder == null ? null : Platform.DataFolder + "/logList/currLogList/_APIRequest_jsonData";

    /// <summary>One of these says, as a number, how a call went. At "result" 1 is good, at the others 0.</summary>
    static readonly string[] verdicts = ["error", "errorcode", "errcode", "result"];

    /// <summary>What the service has said: null after a failed call, and for what some network says in its place.</summary>
    public static JsonNode AnswerOf(bool isSuccess, string text)
    {
        JsonNode answer = isSuccess ? JsonReading.Parse(text) : null;
        return IsOfService(answer) ? answer : null;
    }

    /// <summary>Some calls agree with their data alone.</summary>
    static bool IsOfService(JsonNode answer) =>
        verdicts.Any(verdict => IsNumber(answer.At(verdict))) || answer.Has("data") && !answer.Has("error");

    static bool IsNumber(JsonNode verdict) =>
        verdict?.GetValueKind() is JsonValueKind.Number or JsonValueKind.String && !double.IsNaN(verdict.AsNumber(double.NaN));

    public static bool IsAgreed(JsonNode answer) =>
        IsOfService(answer) && verdicts.All(verdict => verdict == "result" ? answer.Int(verdict, 1) == 1 : answer.Int(verdict) == 0);

    /// <summary>The service's own words for why it refuses; without an answer or words, <see cref="TryLater"/>.</summary>
    public static string RefusalOf(JsonNode answer)
    {
        string[] words = [answer.Text("message"), answer.Text("msg"), TryLater];
        return words.First(text => text != "");
    }

    /// <summary>The same with its code, which somebody can pass on.</summary>
    /// <param name="verdict">Where the code stands.</param>
    public static string FaultOf(JsonNode answer, string verdict = "error") =>
        answer == null ? "请求报错 " : $"请求报错 error={answer.Text(verdict)},message={answer.Text("message", answer.Text("msg"))}";

    void _OnResp(WebCall call)
    {
        respCode = call.Code;
        respBytes = call.Bytes;
        bool isSuccess = call.IsSuccess && !IsToFail;
        string text = call.State switch
        {
            WebState.Finished => call.Text,
            WebState.Error => call.Error?.Message ?? "Error without Exception",
            WebState.TimedOut or WebState.ConnectionTimedOut => "Timed Out!",
            _ => call.State.ToString(),
        };
        if (!isSuccess && !IsOfAnother && failLoopReq.ConnectFail(respCode)) return;

        JsonNode answer = JsonReading.Parse(text);
        if (answer == null && text.StartsWith('{') && text.EndsWith('}'))
            CLog.Ex(_tag, new JsonException("The answer is no JSON: " + Secrets.Hide(_fullUrl)));
        bool isLoginLost = isSuccess && answer.Int("error") == LoginLost;
        // What a guest or an earlier login asked says nothing about this one.
        if (isLoginLost && UserHelper.Instance.isLogin && sender == UserHelper.Instance.myUserData) EndLogin(answer);
        if (answer == null) text = Unescaped(text);
        _SaveHttpReqData(_fullUrl, text);
        bool isAnswered = isSuccess && IsOfService(answer);
        if (isAnswered || isSuccess && !isToService) CMutlReq.ResqDataAdd(_fullUrl, text, this);
        LogAnswer(isSuccess, answer == null ? "" : text);

        bool isTaken = isSuccess && Outbox.IsSettled(answer);
        if (isTaken) KeptCopy?.Delete();
        if (isAnswered) unanswered.Remove(matter);
        CallBack(isSuccess, text);
        if (!isTaken && failIsReUpload) APIFailReUpload.Add(this);
        else if (isAnswered && isToService) Outbox.ServiceAnswers();
    }

    /// <summary>Some time after the attempt before has failed.</summary>
    internal void Repeat(Action send)
    {
        if (isCancelled) return;
        if (IsOfAnother) _OnResp(request);
        else send();
    }

    /// <summary>Repeated now, it would count for the child who has signed in since, or for nobody.</summary>
    bool IsOfAnother => (sender != null || id != null) && UserHelper.Instance.uid != (sender?.uid ?? 0);

    bool IsToFail =>
        !string.IsNullOrEmpty(httpTestResqFailUrl) && urlSuffix.Contains(httpTestResqFailUrl, StringComparison.OrdinalIgnoreCase);

    static string Unescaped(string text)
    {
        try { return text.Contains('\\') ? CString.Unicode_Unescape(text) : text; }
        catch (ArgumentException) { return text; }
    }

    void EndLogin(JsonNode answer)
    {
        string message = answer.Text("msg");
        CLog.E(_tag, "账号退出....." + Secrets.Hide(_fullUrl));
        CLog.LogUpload(CLogType.Error, LoginLost + " - " + message);
        UserHelper.Instance.LoseLogin();
        CommParameter.onEventManager_Send?.Invoke("RefreshLoginStatus", [message, LoginLost]);
    }

    void LogAnswer(bool isSuccess, string text)
    {
        if (!CLog.IsHeard) return;
        int limit = AppConfig.isDebug ? limitResqStrLen : ShownInReleases;
        text = Secrets.Hide(text);
        if (limit >= 0 && text.Length > limit) text = text[..limit];
        string state = $"{request?.State}___Code={respCode}",
            call = $"{_ReqEndTime(_reqStartTime)}___{Secrets.Hide(_fullUrl)}_______{urlInfo}";
        if (isSuccess) CLog.i(_tag, $"url请求完成__{state}____{call}______{text}");
        else CLog.Ee(_tag, $"url请求失败___{state}__{call}_______{text}");
    }

    static void _SaveHttpReqData(string url, string text)
    {
        if (string.IsNullOrEmpty(url) || httpResqDataDir == null) return;
        string name = Secrets.Hide(url);
        if (name.Length > LongestDumpName) name = name[..LongestDumpName];
        int slash = name.Length < 10 ? -1 : name.IndexOf('/', 10);
        name = Time.RealNow.ToString("0.00000", CultureInfo.InvariantCulture) + "_" + name[(slash + 1)..].Replace('/', ':') + ".json";
        text = Secrets.Hide(text);
        BackgroundWork.Fetch(
            () =>
            {
                CFile.WriteAllText(SafePath.In(httpResqDataDir, name), text, null);
                return name;
            },
            (_, error) => { if (error != null) CLog.Ee(_tag, "本地http数据报错.出错__" + error); });
    }
}
