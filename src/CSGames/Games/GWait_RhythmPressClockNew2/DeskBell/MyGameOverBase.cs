using System.Collections;
using CSAdapter;

namespace CSGames;

/// <summary>What the end panel of a game needs: a picture of the screen to share, and a film to upload and to share.</summary>
public abstract class MyGameOverBase
{
    const string uploadingProgressTemplatePath = "GWait_RhythmPressClockNew2/Prefabs/UploadingProgress", ShareEvent = "share_courseEnd";

    public Action OnClickShareBackAct;

    protected readonly LittleGameBase gameMgr;
    protected Dictionary<object, object> shareVideoTable;
    protected string jobVideoKey, materialId = "";
    protected bool isJob;
    protected int lessonId, gameType;
    protected float videoDuration;
    protected Take take { get; private set; } = new("");
    string shareVideoBaseUrl = AppConfig.GetStr("share_base_url", CommParameterAdapter.WebHost);
    bool isInitInfo;

    protected MyGameOverBase(LittleGameBase game)
    {
        gameMgr = game;
        if (game == null) Platform.Log(LogKind.Error, "【 LittleGameBase没有赋值，禁止继续操作MyGameOverBase 】");
        else InitInfo();
    }

    protected bool IsUploading => take.IsBusy;
    /// <summary>What the child is told when the film does not get through.</summary>
    protected virtual string UploadFailure => "分享失败！！！";

    public abstract void Init(object[] objs);
    protected abstract void InitPanel();
    protected abstract void InitEvent();

    public void InitInfo()
    {
        if (isInitInfo)
        {
            Platform.Note("【 MyGameOverBase：初始化已完成 】");
            return;
        }
        isInitInfo = true;
        InitPanel();
        InitEvent();
    }

    public void SetShareVideoBaseUrl(string url)
    {
        if (string.IsNullOrEmpty(url)) Platform.Log(LogKind.Error, "【 SetShareVideoBaseUrl url 不能为null或者空字符 】");
        else shareVideoBaseUrl = url;
    }

    // The film

    /// <summary>It belongs to who was filmed, whoever may be signed in when it is handed in.</summary>
    protected void Use(string path)
    {
        if (take.Path != path) take = new Take(path);
    }

    /// <param name="urlDataDict">What else the share page is told.</param>
    /// <param name="firstUrl">The page below the base address.</param>
    /// <param name="lastUrl">Its route.</param>
    public void UpLoadVideoToWX(string videoPath, Dictionary<string, string> urlDataDict, string firstUrl, string lastUrl)
    {
        Use(videoPath);
        var plan = new UploadPlan(gameMgr)
        {
            TokenFields = UploadChain.TokenFields(materialId, UploadChain.Text(lessonId), isJob, videoDuration, gameType),
            Starting = ShowProgressPanel,
            Progress = OnQiniuUploadProgress,
            Failure = UploadFailure,
        };
        Take sent = take;
        sent.Upload(plan, outcome =>
        {
            if (outcome == UploadOutcome.NoFile)
            {
                PanelManager.HideToast();
                return;
            }
            if (sent.Ticket is { } ticket)
            {
                string more = string.Concat(urlDataDict.Select(pair => $"&{pair.Key}={Uri.EscapeDataString(pair.Value ?? "")}"));
                TakeTicket(ticket, $"{shareVideoBaseUrl}{firstUrl}?url={Uri.EscapeDataString(ticket.ShareUrl ?? "")}{more}#/{lastUrl}");
            }
            OnVideoUploadCompleteCallback(sent.IsUploaded, videoPath);
        });
    }

    void TakeTicket(UploadTicket ticket, string link)
    {
        jobVideoKey = ticket.Key;
        gameMgr.log($"share_url:{ticket.ShareUrl} cover_url:{ticket.Cover} url:{link}");
        shareVideoTable = new()
        {
            ["is_img"] = false,
            ["content"] = ticket.ShareContent ?? "",
            ["cover_url"] = ticket.Cover ?? "",
            ["cover"] = ticket.Cover ?? "",
            ["link"] = link,
            ["call"] = (Action)(() => UploadChain.Toast("分享成功")),
        };
    }

    void InitUploadingProgressPanel()
    {
        if (gameMgr.uploadingObj != null) return;
        gameMgr.UploadingProgress(gameMgr.Object, LittleGameAssetsTools.Load<SceneObject>(uploadingProgressTemplatePath));
    }

    void ShowProgressPanel()
    {
        OnQiniuUploadProgress(0);
        gameMgr.SetUploadObjState(true);
    }

    public virtual void OnQiniuUploadProgress(float curProgress)
    {
        InitUploadingProgressPanel();
        gameMgr.ShowUploadProgress(curProgress);
    }

    public virtual void OnVideoUploadCompleteCallback(bool isUploadSuccsee, string localFilePath)
    {
        gameMgr.SetUploadObjState(false);
        gameMgr.log("七牛：上传  " + isUploadSuccsee);
        if (isUploadSuccsee) OpenSharePanel();
    }

    protected void OpenSharePanel() => UploadChain.OpenSharePanel(gameMgr, shareVideoTable);

    // A picture

    /// <param name="sharePanel">A card that is shown in the picture only.</param>
    /// <param name="camera">The main one without.</param>
    /// <param name="rect">The whole screen without.</param>
    public virtual void ShareImg(Transform parent, SceneObject sharePanel, Camera camera = null, Rect? rect = null) =>
        gameMgr.StartRoutine(Capture(camera, rect, () => sharePanel.Active = true, () =>
        {
            sharePanel.Active = false;
            SharePanel.shareType = ShareType.ShareImg;
            GA.Event(ShareEvent, "点击分享");
            PanelManager.ShowPanel("SharePanel", parent, new Dictionary<object, object>
            {
                [1] = 2,
                [5] = ShareEvent,
                [6] = OnClickShareBackAct,
            });
        }));

    /// <summary>Takes the picture that is shared, between two steps of the caller.</summary>
    public static IEnumerator Capture(Camera camera, Rect? rect, Action beforeAct, Action endAct) =>
        SharePicture.Take(isPosing => { if (isPosing) beforeAct?.Invoke(); }, endAct, camera, rect);
}
