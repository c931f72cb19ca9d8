namespace CSGames;

// The finished work goes to the service; earlier works come from it.
public sealed partial class MoreVideoRecordLayer
{
    /// <summary>For the page behind a shared link.</summary>
    public string curSongName = "";

    bool IsJob => stage.Flag("is_job");
    bool HandsIn => IsJob && ScriptGlobals.Table?["isSpecialLessonOrUser"] is not true;

    WorksList ownWorks, hotWorks;

    void BindWorks()
    {
        (ownWorks, hotWorks) = (new(At("MyProductionScrollView"), "product/index"), new(At("HotScrollView"), "product/hot"));
        OnClick("Right/ProductionBtn", () => Open(ownWorks));
        OnClick("Right/HotBtn", () => Open(hotWorks));

        void Open(WorksList list)
        {
            PauseVideo();
            list.Open();
        }
    }

    public void ApiRequestProductionData() => ownWorks.Ask();
    public void ApiRequestHotData() => hotWorks.Ask();
    public void OnInitializeItem(SceneObject item, int index) => ownWorks.OnInitializeItem(item, index);
    public void OnInitializeHotItem(SceneObject item, int index) => hotWorks.OnInitializeItem(item, index);

    public static void PlayListVideo(string url) => PanelManager.ShowPanel("PlayVideoPanel", null, new Dictionary<object, object>
    {
        ["video_url"] = url,
        ["is_advertising"] = true,
        ["advertising_type"] = 1,
        ["skipbtn_type"] = 3,
    });

    /// <summary>Of saving and sharing, which lie in the same place.</summary>
    ClickGuard clicks;

    void BindFinished()
    {
        At(Finished + "/Buttons/submitBtn").GetInChildren<Text>(true).Value = HandsIn ? "提交" : "完成";
        At(Finished + "/Buttons/submitBtn/Image (1)").Active = HandsIn;
        OnClick(Finished + "/Buttons/shareBtn", () => { if (!clicks.IsSecondClick()) OnShareBtnClick(); });
        OnClick(Finished + "/Buttons/submitBtn", () =>
        {
            PauseVideo();
            HandInNext();
        });
    }

    /// <summary>One film after the other, then the result. After a failure the button goes on there.</summary>
    void HandInNext()
    {
        int next = HandsIn ? Array.FindIndex(takes, IsWaiting) : -1;
        if (next < 0) ShowResult();
        else UploadWindow(next, () => Submit(HandInNext));
    }

    static bool IsWaiting(Take film) => film is { IsSubmitted: false };

    /// <param name="window">From 0; its film is the current one again.</param>
    void UploadWindow(int window, Action uploaded)
    {
        if (take.IsBusy) return;
        (take, (material, videoDuration)) = (takes[window], works[window]);
        UploadRecord(uploaded);
    }

    // Finished homework waits for a later visit until its hand-in goes on without the child

    /// <summary>The preference that notes its film, for the child whose it is. Empty when nothing is handed in.</summary>
    string workKey = "";

    static string KeyOf(JsonNode material) => Take.KeyOf("stage-" + material.Text("id"));

    void NoteWork(string film)
    {
        if (workKey != "") Take.Keep(workKey, film);
    }

    /// <returns>Whether an earlier visit has left any.</returns>
    bool OfferLeftWork()
    {
        if (!HandsIn || takes.Length > 1) return false;
        foreach (JsonNode entry in materials.Items())
        {
            Take left = Take.Left(KeyOf(entry));
            if (!left.IsWhole) continue;
            (material, take) = (entry, left);
            KeepTake();
            SetCompoundStatus();
            OfferWayOut(true);
            return true;
        }
        return false;
    }

    public void OnShareBtnClick()
    {
        PauseVideo();
        // The film in view.
        UploadWindow(takes.Length - 1, () =>
        {
            OpenSharePanel();
            if (IsJob) Submit(null);
        });
    }

    public void UploadRecord(Action uploaded = null)
    {
        UploadPlan plan = new(this)
        {
            AskTicket = done => GetUploadToken(UploadChain.Hand(done)),
            Starting = () => UploadChain.ShowWaiting(),
            Progress = onQiniuUploadProgress,
        };
        take.Upload(plan, outcome =>
        {
            PanelManager.HideToast();
            At("UploadingProgress").Get<UploadingProgress>().ShowStoring(false);
            if (outcome == UploadOutcome.Uploaded) uploaded?.Invoke();
            else OfferWayOut(HandsIn);
        });
    }

    /// <summary>Makes a work of the chosen material, and asks where its film may be stored.</summary>
    public void GetUploadToken(UploadTokenCallback done)
    {
        Dictionary<string, string> fields = new()
        {
            ["material_id"] = material.Text("id"),
            ["lesson_id"] = materials.At(0).Text("lesson_id"),
            ["video_type"] = material.Text("game_type", "0"),
            ["score_type"] = "3",
            ["is_product"] = "1",
            ["product_type"] = "0",
            ["is_homework"] = "0",
            ["duration"] = UploadChain.Text(videoDuration),
        };
        UploadChain.RequestTicket("product/create", fields, ticket => UploadChain.Hand(ticket, done));
    }

    /// <param name="progress">From 0 to 1, where the overlay goes.</param>
    public void onQiniuUploadProgress(float progress)
    {
        PanelManager.HideToast();
        SceneObject overlay = At("UploadingProgress");
        overlay.Get<UploadingProgress>().ShowStoring(progress < 1);
        In(overlay, "Slider").Get<Slider>().Value = progress;
        In(overlay, "ProgressText").Get<Text>().Value = "正在上传..." + UploadChain.Percent(progress);
    }

    /// <summary>After a refusal the button hands it in again.</summary>
    void Submit(Action accepted)
    {
        Take film = take;
        film.Submit(OnSubmitJobCallBack, isAccepted =>
        {
            // The service has had it since its upload.
            if (this == null) film.Delete();
            else if (isAccepted) accepted?.Invoke();
        });
    }

    /// <summary>Hands in the film that was uploaded under this key, and says how that went.</summary>
    public void OnSubmitJobCallBack(string videoKey, Action<bool> answered = null)
    {
        if (string.IsNullOrEmpty(videoKey))
        {
            CLog.Ee(tag, "请检查后台配置数据.......video_url==null");
            answered?.Invoke(false);
            return;
        }
        ShowHandingIn(true);
        UploadChain.SubmitJob(videoKey, material.Text("id"), LessonData.Instance.getCurrentLessonId(), (isAccepted, message, isAnswered) =>
        {
            if (this != null)
            {
                ShowHandingIn(false);
                OfferWayOut(!isAccepted && HandsIn);
                // Nobody but the child hands in again what the service has refused.
                if (!isAccepted && isAnswered) NoteWork(take.Path);
            }
            UploadChain.TellOfHandIn(this, isAccepted, message);
            answered?.Invoke(isAccepted);
        }, isOffered: false);
        NoteWork("");
    }

    /// <summary>The service takes the film without the child, who may leave meanwhile if no other window's film waits.</summary>
    void ShowHandingIn(bool isShown)
    {
        At("UploadingProgress").Get<UploadingProgress>().ShowHandingIn(isShown);
        OfferWayOut(isShown && takes.Count(IsWaiting) == 1);
    }

    /// <summary>From finished homework only its result leads on, and that waits for the service.</summary>
    void OfferWayOut(bool isShown) => At("Back").Active = isShown;

    public void OpenSharePanel()
    {
        UploadTicket ticket = take.Ticket;
        string link = UploadChain.PerformanceLink(ticket, curSongName, "stageShare", UploadChain.StagePage);
        UploadChain.OpenSharePanel(this, ticket.Title, ticket.ShareContent, "cover", ticket.Cover, link);
    }

    /// <summary>This view has no back button, so without a panel the screen closes at once.</summary>
    void ShowResult() => WhenInFront(() =>
    {
        GameResultInfo result = gameResultInfo ?? new GameResultInfo { mode = ResultMode.Leave };
        result.isPostToServer = false;
        if (!showResultPanel.onResultCallback(result, OnBackClick)) OnBackClick();
    });
}
