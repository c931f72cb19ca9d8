using System.Globalization;
using System.Net;
using System.Text.Json.Nodes;
using CSAdapter;
using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;

namespace CSAppScripts;

/// <summary>The calls and texts that every way of a recording to the service shares. <see cref="Take"/> puts them in order.</summary>
public static class UploadChain
{
    public const string TokenCall = "students/play_score_upload_token";
    public const string NoToken = "上传视频出错，请检查网络或者重试", UploadFailed = "视频上传失败了。。。", NoFile = "视频文件不存在";
    public const string AlreadyUploaded = "你已经上传成功";
    public const string HandedIn = "提交成功！！！", NotHandedIn = "提交失败，请再试一次";
    public const string Saved = "已保存到相册", SaveFailed = "保存失败", PleaseWait = "请稍等~", Uploading = "视频上传中...";
    public const string ScreenRefused = "录屏失败,请确认是否授权", FilmFailed = "视频处理失败了。。。";
    /// <summary>The share page's view of a camera film.</summary>
    public const string CameraRoute = "piano_vebo_share";
    /// <summary>What the statistics are told.</summary>
    public const int Asked = 0, Stored = 1, NotStored = 2, Answered = 4;

    /// <summary>The setting "share_page_url" carries its scheme; without it the page is the service's own.</summary>
    public static string SharePage => AppConfig.GetStr("share_page_url", CommParameterAdapter.WebHost + "vez5/normal.html");

    /// <summary>A stage's work has a page of its own.</summary>
    public static string StagePage => AppConfig.GetStr("stage_share_page_url", CommParameterAdapter.WebHost + "ac/normal.html");

    public static void Toast(string text) => PanelManager.ShowToast(1, text);
    /// <summary>Until the recording is stored. The arrow stops the upload.</summary>
    public static void ShowWaiting(int toastKind = 2) => PanelManager.ShowLongWait(PleaseWait, null, Stop, toastKind);

    /// <summary>Says so when a picture can't be written.</summary>
    public static bool SavePicture(Texture picture, string path)
    {
        try
        {
            Directory.CreateDirectory(Path.GetDirectoryName(path));
            UtilTools.SavePNG(picture, path);
            return true;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            CLog.E(nameof(UploadChain), $"The picture can't be written to {path}: {e.Message}");
            Toast(SaveFailed);
            return false;
        }
    }

    public static string Text(IFormattable number) => number.ToString(null, CultureInfo.InvariantCulture);

    /// <summary>The usual query for a token, in the order that the service knows.</summary>
    /// <param name="isCreate">Null leaves the field out.</param>
    /// <param name="isProduct">The film becomes a work of the child.</param>
    public static Dictionary<string, string> TokenFields(
        string materialId, string lessonId, bool isJob, float duration, int gameType, string scoreType = "3", string isCreate = null,
        bool isProduct = false)
    {
        Dictionary<string, string> fields = new() { ["score_id"] = materialId, ["lesson_id"] = lessonId, ["score_type"] = scoreType };
        if (isCreate != null) fields["is_create"] = isCreate;
        if (isProduct) (fields["is_product"], fields["product_type"]) = ("1", "1");
        fields["is_homework"] = isJob ? "1" : "0";
        fields["duration"] = Text(duration);
        fields["video_type"] = Text(gameType);
        return fields;
    }

    /// <summary>Ends the question for a ticket that a child waits for.</summary>
    static Action stopAsking;

    static UploadChain() => FrameLoop.Beginning += () => stopAsking = null;

    /// <summary>How often a child has waited no longer.</summary>
    internal static int Stops { get; private set; }

    /// <summary>
    /// A child waits no longer. Its screen hears of a failure, and can send the recording again; the child itself is told of none.
    /// </summary>
    public static void Stop()
    {
        Stops++;
        stopAsking?.Invoke();
        NativeBridgeHelper.StopWatchedUploads();
    }

    /// <param name="done">Gets null when there is no ticket.</param>
    /// <param name="failure">What the child is told then in place of the usual words; empty for nothing, when no child waits.</param>
    public static void RequestTicket(string call, Dictionary<string, string> fields, Action<UploadTicket> done, string failure = null)
    {
        APIRequest question = APIRequest.Create().Quiet();
        // For each new ticket the service may list a work.
        TicketQuestion film = Take.Asking;
        if (film != null) question.TakenOnceAs($"{call} {film.Id}");
        else question.TakenOnce();
        Action stop = () =>
        {
            stopAsking = null;
            question.Cancel();
            done(null);
        };
        if (failure != "") stopAsking = stop;
        question.Send(APIRequest.kHttpMethodGET, call, fields, (_, isSuccess, text) =>
        {
            if (stopAsking == stop) stopAsking = null;
            JsonNode answer = APIRequest.AnswerOf(isSuccess, text), data = answer.At("data");
            string Of(string name) => data.Text(name, null);
            if (APIRequest.IsAgreed(answer) && Of("key") != null)
            {
                done(new UploadTicket(Of("key"), Of("token"), Of("share_content"), Of("share_cover_url"), Of("share_url"), Of("title")));
                return;
            }
            // Whoever has signed in since it was asked can just try again.
            bool needsLogin = answer.Int("error") == APIRequest.LoginLost && !UserHelper.Instance.isLogin;
            if (needsLogin && film != null) film.Refusal = UploadOutcome.NeedsLogin;
            bool isSilent = failure == "" || question.WasLeft || needsLogin && film is { SignsGuestsIn: true };
            if (!isSilent) Toast(needsLogin ? UserHelper.SignInFirst : failure ?? NoToken);
            Platform.Log(LogKind.Error, $"{NoToken}：{(isSuccess ? Secrets.Hide(text) : "")}");
            done(null);
        });
    }

    /// <summary>For those who fetch tokens by six texts.</summary>
    public static UploadTokenCallback Hand(Action<UploadTicket> done) =>
        (key, token, content, cover, url, title) => done(key == null ? null : new UploadTicket(key, token, content, cover, url, title));

    public static void Hand(UploadTicket ticket, UploadTokenCallback done) =>
        done?.Invoke(ticket?.Key, ticket?.Token, ticket?.ShareContent, ticket?.Cover, ticket?.ShareUrl, ticket?.Title);

    /// <summary>The id of a film's hand-in. After a lost answer the child hands the same film in again.</summary>
    /// <param name="key">Under which the film is stored.</param>
    public static string HandInOf(string key) => CString.GetMD5("job_submit " + key);

    /// <param name="done">Whether the service took the homework, its words, and whether it answered at all.</param>
    /// <param name="isOffered">Off for a film that no later visit offers again: its hand-in goes on without the child.</param>
    /// <param name="report">Sends what counts with such a film, under an id of its own.</param>
    public static void SubmitJob(
        string key, string materialId, string lessonId, Action<bool, string, bool> done, bool isOffered = true, Action report = null)
    {
        const string Call = "students/job_submit";
        Dictionary<string, string> fields = new() { ["video_url"] = key, ["material_id"] = materialId, ["lesson_id"] = lessonId };
        string id = HandInOf(key);
        if (!isOffered) Outbox.Secure(id, APIRequest.kHttpMethodPOST, Call, fields, report);
        APIRequest.Create().Quiet().TakenOnce(id).Send(APIRequest.kHttpMethodPOST, Call, fields, (_, isSuccess, text) =>
        {
            JsonNode answer = APIRequest.AnswerOf(isSuccess, text);
            bool isAnswered = answer != null, isAccepted = APIRequest.IsAgreed(answer);
            bool isDecided = isAnswered && answer.Int("error") != APIRequest.LoginLost;
            if (isDecided) Take.ForgetTicket(key);
            string[] words = isAccepted ? [answer.Text("msg"), HandedIn] : [answer.Text("message"), answer.Text("msg"), NotHandedIn];
            done(isAccepted, words.First(said => said != ""), isAnswered);
            // By now what counts with it is on its own way.
            if (isDecided) Outbox.Forget(id);
        });
    }

    /// <summary>That homework was taken is said only where the child still is at it. A failure it hears anywhere.</summary>
    /// <param name="screen">On which it was handed in.</param>
    public static void TellOfHandIn(object screen, bool isAccepted, string words)
    {
        if (!isAccepted || screen.IsAlive()) Toast(words);
    }

    public static void Report(string materialId, int status, string message = "")
    {
        Dictionary<string, string> fields = new()
        {
            ["uid"] = UserHelper.Instance.UID,
            ["score_id"] = materialId,
            ["status"] = Text(status),
        };
        if (status == Answered) fields["logs"] = message;
        APIRequest.Create(CommParameterAdapter.kAPIStatsUrl).Quiet().Send(APIRequest.kHttpMethodPOST, "app/app_up_log", fields);
    }

    /// <summary>0.456 gives "46%".</summary>
    public static string Percent(float progress) => Text(Math.Round((decimal)progress * 100, MidpointRounding.AwayFromZero)) + "%";

    // Sharing

    /// <summary>As in a form: the pages read a plus as a blank.</summary>
    static string Escape(string value) => WebUtility.UrlEncode(value ?? "");

    /// <summary>The page that plays a performance, with the child's name and that of the song.</summary>
    public static string PerformanceLink(UploadTicket ticket, string songName, string route = "reverir_share", string page = null) =>
        $"{page ?? SharePage}?url={Escape(ticket.ShareUrl)}&userName={Escape(UserHelper.Instance.getUserName)}"
            + $"&songName={Escape(songName)}#/{route}";

    public static string WorkLink(UploadTicket ticket, string route) =>
        $"{SharePage}?url={Escape(ticket.ShareUrl)}&uid={UserHelper.Instance.UID}#/{route}";

    public static string PictureLink(string imageUrl, string workName, string route) =>
        $"{SharePage}?img_url={Escape(imageUrl)}&music_name={Escape(workName)}&uid={UserHelper.Instance.UID}#/{route}";

    /// <param name="screen">That asks.</param>
    /// <param name="coverKey">"cover" or "cover_url": the screens differ in it.</param>
    /// <param name="closed">Whether the child has shared or not.</param>
    public static void OpenSharePanel(
        Component screen, string title, string content, string coverKey, string cover, string link, Action closed = null)
    {
        Dictionary<object, object> data = new()
        {
            ["is_img"] = false,
            ["title"] = title ?? "",
            ["content"] = content ?? "",
            [coverKey] = cover ?? "",
            ["link"] = link ?? "",
            ["call"] = (Action)(() =>
            {
                Toast("分享成功");
                closed?.Invoke();
            }),
        };
        if (closed != null) data["cancle"] = closed;
        OpenSharePanel(screen, data);
    }

    /// <summary>The question waits until its screen is in front: opened over another one, it would go with that, unanswered.</summary>
    public static void OpenSharePanel(Component screen, Dictionary<object, object> data) =>
        screen.WhenInFront(() => PanelManager.ShowPanel("ShareWXPanel", null, data));

    /// <summary>With the screen's own words; without a text, with the ticket's.</summary>
    public static void ShareWork(Component screen, UploadTicket ticket, string title, string content, string link) =>
        OpenSharePanel(screen, title, string.IsNullOrEmpty(content) ? ticket?.ShareContent : content, "cover_url", ticket?.Cover, link);

    /// <summary>With the ticket's own words and the link of a performance.</summary>
    public static void SharePerformance(Component screen, UploadTicket ticket, string songName = "", Action closed = null) =>
        OpenSharePanel(screen, ticket.Title, ticket.ShareContent, "cover", ticket.Cover, PerformanceLink(ticket, songName), closed);
}
