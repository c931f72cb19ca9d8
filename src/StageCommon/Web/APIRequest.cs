using CSUtils;
using StageEngine;
using StgUtils;

namespace StgComm;

public enum EHttpMethod { Get = 0, Head = 1, Post = 2, Put = 3, Delete = 4, Patch = 5 }

/// <summary>
/// A call to the web service. It ends exactly once, on the main thread, whatever happens on the way; failed attempts are
/// repeated before that. The callback's flag tells how the exchange went, not what the answer says.
/// </summary>
public sealed partial class APIRequest
{
    const string _tag = "APIRequest", Offline = "未连接网络";
    const float QuietStart = 10;

    public delegate void APIResponseCallback(APIRequest request, bool isSuccess, string responseText);
    public delegate void APIDownloadProgressCallback(APIRequest request, float progress);
    public delegate void APIDownloadCompleteCallback(APIRequest request, bool isSuccess, int code, string savePath);

    public const EHttpMethod kHttpMethodDELETE = EHttpMethod.Delete, kHttpMethodPUT = EHttpMethod.Put, kHttpMethodPOST = EHttpMethod.Post,
        kHttpMethodHEAD = EHttpMethod.Head, kHttpMethodGET = EHttpMethod.Get, kHttpMethodPath = EHttpMethod.Patch;

    public APIResponseCallback onResponseCallback;
    /// <summary>The attempt that is under way.</summary>
    public WebCall request;
    public readonly string _baseURL;
    /// <summary>For the caller's own use.</summary>
    public object callbackData;
    public bool isOptimizeRepeatHttpReq;
    public int limitResqStrLen = -1;
    public double _reqStartTime;
    public double requestTimeOut = 15, connectTimeout = 10;
    public bool _isUseHttpDNS;
    public bool failIsReUpload;
    /// <summary>The service takes calls with the same one only once; the repeats of a call share it.</summary>
    public string id;
    /// <summary>Nobody waits for it, so a failure is not told.</summary>
    public bool isQuiet;
    bool isToldByScreen;
    public bool isLocalPath;
    public int useTestUrlIndex;
    public readonly HttpReqFailHandle failLoopReq = new();
    public string _fullUrl, ip, hostName, urlInfo = "", originUrl, urlSuffix;
    public Dictionary<string, string> paramsDict;
    public int respCode = -1;
    public byte[] respBytes;
    public string reqFailTips_title, reqFailTips_msg;
    /// <summary>With it a final failure asks the user; the answer comes here.</summary>
    public Action<bool> reqFailTips_callback;
    /// <summary>The ids of calls that were not answered, by what they are about.</summary>
    static readonly Dictionary<string, string> unanswered = [];
    string matter = "";
    bool isCancelled, isToService;
    /// <summary>Whose login the call carries; null for a guest.</summary>
    UserData sender;
    readonly Scene screen = Scenes.OfNewObjects;
    /// <summary>The copy on the disk of a call marked with <see cref="SetFailReUpload"/>. The next start sends it if this run ends too early.</summary>
    internal KeptCall KeptCopy { get; private set; }

    public APIRequest(string baseURL)
    {
        Start();
        _baseURL = baseURL;
        reqFailTips_title = _httpReqFailTips_title;
        reqFailTips_msg = _httpReqFailTips_msg;
        isUseHttpDNS = bUseHttpDNS && Preferences.GetInt("BUSEHTTPDNS") == 1;
    }

    /// <summary>An empty base means the web service.</summary>
    public static APIRequest Create(string baseURL = "") => new(string.IsNullOrEmpty(baseURL) ? m_baseUrl : baseURL);

    public string url => request?.Url ?? "";
    /// <summary>Another screen is in front than the one that made the call. What became of it is of no interest there.</summary>
    public bool WasLeft => screen != Scenes.OfNewObjects;
    bool IsAwaited => !isQuiet && !WasLeft;
    internal bool IsFailureTold => IsAwaited && !isToldByScreen;
    public bool isUseHttpDNS { get => bUseHttpDNS && _isUseHttpDNS; set => _isUseHttpDNS = value; }

    public APIRequest SetTimeOut(double requestTimeOut, double connectTimeout)
    {
        (this.requestTimeOut, this.connectTimeout) = (requestTimeOut, connectTimeout);
        return this;
    }
    public APIRequest SetFailRepeatReqCount(int repeatCount) { failLoopReq.repeatReqCount = repeatCount; return this; }
    public APIRequest SetBaseUrlIndex(int useTestUrlIndex) { this.useTestUrlIndex = useTestUrlIndex; return this; }
    public APIRequest SetFailReUpload(bool failIsReUpload)
    {
        this.failIsReUpload = failIsReUpload;
        return failIsReUpload ? TakenOnce() : this;
    }

    /// <summary>However often it has to be repeated, it counts once.</summary>
    /// <param name="id">Of a call that may have been made before; without one it is new.</param>
    public APIRequest TakenOnce(string id = null)
    {
        this.id = id ?? Outbox.NewId();
        return this;
    }

    /// <summary>The same for what a child sends again when it failed: the service may have it, and only the answer was lost.</summary>
    /// <param name="matter">What is sent. One call at a time is about it.</param>
    public APIRequest TakenOnceAs(string matter)
    {
        this.matter = $"{UserHelper.Instance.UID} {matter}";
        TakenOnce(unanswered.GetValueOrDefault(this.matter));
        unanswered[this.matter] = id;
        return this;
    }

    public APIRequest Quiet()
    {
        isQuiet = true;
        return this;
    }

    /// <summary>The screen has its own words for a failure. Without any network the user is told here all the same, and can help.</summary>
    public APIRequest ToldByScreen()
    {
        isToldByScreen = true;
        return this;
    }

    public APIRequest SetReqFailTips(string title, string msg, Action<bool> callback = null)
    {
        CLog.E(_tag, $".APIRequest.ReqFailTips...设置请求失败弹窗信息...{GetHashCode()}.....<<<{title}___{msg}>>>....回调事件={callback}");
        if (!string.IsNullOrEmpty(title) || !string.IsNullOrEmpty(msg) || callback != null)
            (reqFailTips_title, reqFailTips_msg, reqFailTips_callback) = (title, msg, callback);
        return this;
    }

    // Sending

    public APIRequest Send(
        EHttpMethod method,
        string url,
        Dictionary<string, string> paramsDict = null,
        APIResponseCallback callback = null,
        string uploadImagePath = null)
    {
        Begin(url, callback);
        this.paramsDict = paramsDict;
        return Try("本地代码报错..", () =>
        {
            string address = _UrlCheckFix(url);
            if (!IsReachable(address)) return;
            bool isPlain = isLocalPath || reqUrlIsNoPara;
            if (isPlain) method = EHttpMethod.Get;
            if (method == EHttpMethod.Get && paramsDict != null) address += ParamsUrlFromDict(paramsDict, isPlain);

            request = MakeCall(method, address);
            _setRequestHeaders(request);
            if (method != EHttpMethod.Get && paramsDict != null) AddForm(paramsDict);
            failLoopReq.Init(this, _fullUrl, () => Send(method, originUrl, paramsDict, callback, uploadImagePath));
            AddPicture(uploadImagePath);
            LogSending(method);
            if (CMutlReq.CheckNoReq(_fullUrl, callback, this)) return;
            if (failIsReUpload && !CountsNow()) return;
            request.Send(_OnResp);
        });
    }

    /// <summary>POST of a text that is no form.</summary>
    public APIRequest SendRawData(string url, string rawData, APIResponseCallback callback)
    {
        Begin(url, callback);
        return Try("SendRawData.发送失败...", () =>
        {
            string address = _UrlCheckFix(url);
            request = MakeCall(EHttpMethod.Post, address);
            _setRequestHeaders(request);
            request.RawText = rawData ?? "";
            failLoopReq.Init(this, _fullUrl, () => SendRawData(originUrl, rawData, callback));
            CLog.i(_tag, $"SendRawData.发送...{Secrets.Hide(address)}...{urlInfo}  {Secrets.Hide(request.Headers)}");
            LogTracker.NSLog($"SendRawData.发送数据.......Post______{Secrets.Hide(address)} \n rawData: {Secrets.Hide(rawData)}");
            request.Send(_OnResp);
        });
    }

    void Begin(string url, APIResponseCallback callback)
    {
        isCancelled = false;
        _reqStartTime = Time.RealNow;
        originUrl = url;
        onResponseCallback = callback;
    }

    APIRequest Try(string failure, Action send)
    {
        try { send(); }
        catch (Exception e)
        {
            CLog.Ex(_tag, failure + Secrets.Hide(_fullUrl) + "...", e);
            EndLater(e.Message);
        }
        return this;
    }

    /// <summary>On the next frame: whoever asks again from the callback must not pile up calls.</summary>
    void EndLater(string text) => FrameLoop.Post(() => CallBack(false, text));

    void CallBack(bool isSuccess, string text)
    {
        if (isCancelled) return;
        try { onResponseCallback?.Invoke(this, isSuccess, text); }
        catch (Exception e)
        {
            CLog.Ex(
                _tag,
                (text == Offline ? "没联网.消息还处理失败了....." : "本地代码报错..")
                    + Secrets.Hide(_fullUrl ?? originUrl)
                    + "...",
                e);
        }
    }

    bool IsReachable(string address)
    {
        if (Platform.Network != NetworkKind.None || isLocalPath || IsLoopback(address)) return true;
        // Right after the installation the system is still asking the user for the network.
        if (IsAwaited && !IsFreshStart(QuietStart))
        {
            CLog.E(_tag, $"没联网 无法发送消息.....{GetHashCode()}......{Secrets.Hide(address)}");
            SystemTipsUI.TipsView_setFilterRepeat();
            const string Title = "请打开网络", Message = "如果网络已经打开,\n请到设置里检查下app我网络访问权限是否打开";
            if (reqFailTips_callback != null) SystemTipsUI.TipsView2(Title, Message, reqFailTips_callback);
            else SystemTipsUI.TipsView(Title, Message);
        }
        EndLater(Offline);
        if (failIsReUpload) APIFailReUpload.Add(this);
        return false;
    }

    /// <summary>False when it has to wait on the disk: sent now, it would count for another account or for nobody.</summary>
    bool CountsNow()
    {
        KeptCopy ??= Outbox.KeepCopy(this);
        if (Outbox.CountsNow(KeptCopy)) return true;
        EndLater("");
        APIFailReUpload.Add(this);
        return false;
    }

    internal static bool IsFreshStart(float seconds) => BuildInfo.appOpenType == EAppOpenType.e02_newInstall && Time.RealNow < seconds;
    static bool IsLoopback(string address) => Uri.TryCreate(address, UriKind.Absolute, out Uri uri) && uri.IsLoopback;

    /// <summary>Completes a relative address and notes what to call it in messages.</summary>
    string _UrlCheckFix(string url)
    {
        originUrl = url ??= "";
        string testUrl = useTestUrlIndex == 1 && WebCall.IsWebAddress(testUrl1 ?? "") ? testUrl1 : "";
        if (!WebCall.IsWebAddress(url)) url = (useTestUrlIndex == 0 ? _baseURL : testUrl) + url;
        if (!WebCall.IsWebAddress(url)) isLocalPath = true;

        urlSuffix = url.StartsWith('/') && Platform.DataFolder != null && url.StartsWith(Platform.DataFolder, StringComparison.Ordinal)
            ? url[Platform.DataFolder.Length..]
            : url;
        int slash = urlSuffix.Length > 11 ? urlSuffix.IndexOf('/', 11) : -1;
        if (slash >= 1) urlSuffix = urlSuffix[slash..];
        int query = urlSuffix.IndexOf('?');
        if (query >= 1) urlSuffix = urlSuffix[..query];
        return url;
    }

    public static string ParamsUrlFromDict(Dictionary<string, string> dict, bool isNoPara = false) => isNoPara || dict is not { Count: > 0 }
        ? "" : "?" + string.Join('&', dict.Select(p => Uri.EscapeDataString(p.Key) + "=" + Uri.EscapeDataString(p.Value ?? "")));

    WebCall MakeCall(EHttpMethod method, string address)
    {
        var call = new WebCall(method.ToString().ToUpperInvariant(), address) { Timeout = requestTimeOut, ConnectTimeout = connectTimeout };
        if (isUseHttpDNS && HttpDNSTool.Instance.hasCachedDoaminIP(address))
        {
            hostName = HttpDNSTool.Instance.getHostName(address);
            ip = call.DialAddress = HttpDNSTool.Instance.getIp(hostName);
        }
        urlInfo = $"isUseHttpDNS={isUseHttpDNS}___Host={hostName}__{ip}.....call.{GetHashCode()}";
        _fullUrl = address;
        return call;
    }

    void AddForm(Dictionary<string, string> fields)
    {
        _fullUrl += "?";
        foreach ((string key, string value) in fields)
        {
            request.Form.Add(KeyValuePair.Create(key, value ?? ""));
            _fullUrl += key + "=" + value + "&";
        }
    }

    void AddPicture(string path)
    {
        if (string.IsNullOrEmpty(path) || !File.Exists(path)) return;
        byte[] bytes = File.ReadAllBytes(path);
        request.Files.Add(new WebFile("avatar_file", "avatar.jpg", "image/jpeg", bytes));
        if (CommParameter.onNativeBridgeHelper_requestPermission?.Invoke(1) == true)
            request.Files.Add(new WebFile("material", "avatar.jpg", "image/jpeg", bytes));
    }

    void LogSending(EHttpMethod method)
    {
        if (AppConfig.isDebug)
            CSCommParameter.onLuaManager_StackLog?.Invoke(_tag,
                $"APIRequest_发送______{method}_______{Secrets.Hide(url)}____{urlInfo}...", true);
        if (!CLog.IsHeard) return;
        CLog.E(_tag, $"CLog:APIRequest_发送______{method}_______{Identity}  {Secrets.Hide(request.Headers)}");
    }

    /// <summary>Which call and which attempt a log line tells of.</summary>
    string Identity => $"{Secrets.Hide(_fullUrl)}____{urlInfo}......{GetHashCode()}...loopCount={failLoopReq.depth}";

    /// <summary>No callback follows.</summary>
    public void Cancel()
    {
        isCancelled = true;
        KeptCopy?.Delete();
        if (request == null) return;
        request.Abort();
        CLog.i(_tag, $"停止http请求____{request.State}______{Identity}");
        request = null;
    }

    // Headers

    void _setRequestHeaders(WebCall call)
    {
        sender = UserHelper.Instance.isLogin ? UserHelper.Instance.myUserData : null;
        if (nativeHeadersDict is { Count: > 0 })
        {
            foreach ((string name, string value) in nativeHeadersDict)
                if (name != "User-Agent") call.Headers[name] = value;
        }
        else SetDefaultHeaders(call.Headers);
        CommParameter.onSetRequestHeaders?.Invoke(call);
        if (id != null) call.Headers["Idempotency-Key"] = id;
        if (CommParameter.ownService is ({ } own, { } key) && call.Url.StartsWith(own + "/", StringComparison.Ordinal))
            call.Headers["service_key"] = key;

        // Other hosts have no business with the login.
        isToService = IsService(call.Url);
        if (isToService) return;
        foreach (string name in WebCall.LoginHeaders) call.Headers.Remove(name);
    }

    static void SetDefaultHeaders(Dictionary<string, string> headers)
    {
        headers["platform"] = "1";
        headers["build"] = "1";
        headers["version"] = Platform.AppVersion;
        headers["bundle-id"] = Platform.AppId;
        headers["device-id"] = Platform.DeviceId;
        headers["device-model"] = Platform.DeviceModel;
        headers["device-os"] = headers["os"] = Platform.SystemText;
        headers["lang"] = SystemLanguage.Name;
        headers["locale"] = "CN";
    }

    static bool IsService(string address)
    {
        if (!Uri.TryCreate(address, UriKind.Absolute, out Uri uri)) return false;
        // Scripts may set the test addresses; the login follows them only over https or on this machine.
        IEnumerable<string> tests = new[] { testUrl0, testUrl1 }.Where(test =>
            WebCall.IsWebAddress(test ?? "") && WebCall.IsSafeSource(test));
        return CommParameter.serviceUrls.Append(CommParameter.baseURL).Concat(tests)
            .Any(own =>
                Uri.TryCreate(own, UriKind.Absolute, out Uri service)
                && service.Authority == uri.Authority
                && service.Scheme == uri.Scheme);
    }
}
