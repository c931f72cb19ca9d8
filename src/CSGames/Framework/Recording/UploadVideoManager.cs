namespace CSGames;

/// <summary>
/// Uploads videos as the child's works, one after another, behind a panel of its own. It is gone after the last or a failure.
/// Until then it ignores whatever else it is given.
/// </summary>
public sealed class UploadVideoManager : Component
{
    const string _tag = "UploadVideoManager";
    /// <summary>Among alerts. The panels of the scripts, which ask for uploads, have 10.</summary>
    const int OverlayOrder = 11;

    static UploadVideoManager _instance;

    /// <summary>After each video; after the last of a list or the first failure.</summary>
    public Action OnCompleteAct;
    public Action<bool> OnAllCompleteAct;
    /// <summary>Which video, of how many, and how far it is.</summary>
    public Action<int, int, float> OnProgressAct;

    SceneObject uploadingProgressObj;
    int videoCount, curVideoId;
    Take current;
    bool IsBusy => current is { IsBusy: true };

    public static UploadVideoManager instance => Get();

    public static UploadVideoManager Get()
    {
        if (_instance != null) return _instance;
        _instance = new SceneObject(_tag).Add<UploadVideoManager>();
        KeepAcrossScenes(_instance.Object);
        return _instance;
    }

    /// <param name="json">An array of videos.</param>
    public void UpLoadVideoToWX(string json, Action<bool> done) =>
        UpLoadVideoToWX([.. JsonReading.Parse(json).Items().Select(VideoInfo.FromJson)], 0, done);

    /// <summary>Entries that are null are passed over. With nothing to upload the answer is false.</summary>
    public void UpLoadVideoToWX(List<VideoInfo> videos, int index, Action<bool> done)
    {
        if (IsBusy) return;
        int next = index < 0 || index >= videos.Count ? -1 : videos.FindIndex(index, video => video != null);
        if (next < 0)
        {
            (videoCount, curVideoId) = (0, 0);
            done?.Invoke(false);
            return;
        }
        (OnAllCompleteAct, videoCount, curVideoId) = (done, videos.FindLastIndex(video => video != null) + 1, next);
        UpLoadVideoToWX(videos[next], null, next + 1 < videoCount ? () => UpLoadVideoToWX(videos, next + 1, done) : null, 1);
    }

    /// <param name="progress">From 0 to 1.</param>
    /// <param name="mode">0 for a video alone, else it is one of a list.</param>
    public void UpLoadVideoToWX(VideoInfo video, Action<float> progress, Action done, int mode = 0)
    {
        if (IsBusy) return;
        CLog.E(_tag, "请求信息Count:" + video.paramsDict.Count);
        if (mode == 0) (videoCount, curVideoId) = (1, 0);
        OnCompleteAct = done;
        var plan = new UploadPlan(this)
        {
            TokenCall = "product/create",
            TokenFields = video.paramsDict,
            Starting = () => Show(0),
            Progress = progress + ShowProgress,
            Speaks = false,
            Failure = "分享失败！！！",
        };
        current = new Take(video.path);
        current.Upload(plan, outcome =>
        {
            if (outcome == UploadOutcome.NoFile) CLog.E(_tag, $"{video.name}视频路径不存在：{video.path}");
            OnEnd(outcome == UploadOutcome.Uploaded);
        });
    }

    void OnEnd(bool isSuccess)
    {
        Action next = OnCompleteAct;
        if (isSuccess) CLog.E(_tag, $"CUR:{curVideoId} Count:{videoCount}");
        if (isSuccess && uploadingProgressObj != null) Show(1);
        if (!isSuccess || curVideoId >= videoCount - 1)
        {
            // First, so that whoever is told can begin anew with a new manager.
            _instance = null;
            if (uploadingProgressObj != null) Destroy(uploadingProgressObj);
            Destroy(Object);
            OnAllCompleteAct?.Invoke(isSuccess);
        }
        if (isSuccess) next?.Invoke();
    }

    void ShowProgress(float fraction)
    {
        Show(fraction);
        OnProgressAct?.Invoke(curVideoId, videoCount, fraction);
    }

    void Show(float fraction)
    {
        if (uploadingProgressObj == null) MakePanel();
        if (uploadingProgressObj == null) return;
        Transform panel = uploadingProgressObj.Transform;
        panel.Find("NumText").Get<Text>().Value = $"{curVideoId + 1}/{videoCount}";
        panel.Find("Slider").Get<Slider>().Value = fraction;
        panel.Find("ProgressText").Get<Text>().Value = "正在上传..." + UploadChain.Percent(fraction);
    }

    void MakePanel()
    {
        Canvas canvas = Scenes.Active.Roots.Select(root => root.GetInChildren<Canvas>()).FirstOrDefault(found => found != null);
        SceneObject parent = canvas != null ? canvas.Object : UIManager.Instance.GetUIRoot();
        if (parent == null) return;
        uploadingProgressObj = Copy(LittleGameAssetsTools.Load<SceneObject>(LittleGameBase.UploadOverlay), parent.Transform);
        uploadingProgressObj.Active = true;
        UtilTools.ShowOnAlertCanvas(uploadingProgressObj, OverlayOrder);
    }
}
