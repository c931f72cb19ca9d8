/*
 * Sets up the recorder for a run and takes its film on to a finished work. MakeRecorder builds the
 * recorder once, and PrepareEnding gives it new options and callbacks whenever material is loaded.
 * On a stage whose material has clips, the recorder calls UploadComposeVideo, which has the native
 * bridge join film and clips and passes the joined path on, and later UploadScreenshot, which
 * saves the work. onComposed is set while a join runs, and composeVideoPath holds the joined file
 * until DeleteComposeVideoPath removes it.
 */
using System.Globalization;
using MultiScore;

namespace CSGames;

// The film of a run. On the stage it is joined with the material's clips and kept as a work, with a picture of its score.
public sealed partial class SingFruitGameLayer
{
    [TemplateField] SceneObject myProductionScrollView, productBtn;

    PerformanceRecorder recorder;
    MyProduct myProduct;
    Action<string> onComposed;
    string composeVideoPath = "";

    /// <summary>
    /// Read from the material anew at each use, so it follows a change of moreTimesJsonNode without
    /// being reset.
    /// </summary>
    JsonNode[] Clips => [.. moreTimesJsonNode.At("videoUrlArr").Items()];
    bool HasClips => Clips.Length > 0;

    static string FileOfClip(JsonNode clip) => LessonUtil.URLtoLessonPath(clip.Text("video_url"), true);

    void MakeRecorder()
    {
        // These options only serve until PrepareEnding replaces them; the material is not known
        // yet.
        recorder = PerformanceRecorder.On(this, new RecordingOptions(StartOrResume));
        myProduct = new MyProduct(myProductionScrollView);
    }

    /// <summary>
    /// _InitData calls this after CloseResultStaff, which clears ResultData; the callbacks are set
    /// here after that.
    /// </summary>
    void PrepareEnding()
    {
        playGameCallBack = StartOrResume;
        ResultData data = ResultData.Instance;
        (data.shareButtonCallBack, data.playBackMusicButtonCallBack) = (Share, PlayBackRecording);
        (data.playAgainButtonCallback, data.playNextButtonCallback) = (Replay, PlayNext);
        // A joined film left from the run before would otherwise be taken by UploadComposeVideo as
        // the film of the new one.
        DeleteComposeVideoPath();

        bool skipsPreview = ApplicationData.Instance.isChallenge || isAIRecital;
        // Both pairs of LookEvery and Looks come to ten seconds: 20 looks at 0.5 and 5 looks at 2.
        // Compose and Uploaded are null unless there are a stage and clips, so a plain film is
        // neither joined nor saved as a work.
        recorder.Options = new RecordingOptions(StartOrResume)
        {
            Asking = new() { WithoutFilm = true, ShowsCameraFirst = true },
            Filming = new()
            {
                Of = isPictureRecording ? FilmOf.Camera : FilmOf.Screen,
                PicturePlace = isPerform ? performRecord : recordPlace,
                WaitingToast = "请稍等...",
                // A film of the screen is shown after two seconds, one of the camera as soon as it is there.
                LookEvery = isPictureRecording || skipsPreview ? 0.5f : 2,
                Looks = isPictureRecording || skipsPreview ? 20 : 5,
                FailureToast = message => "录屏失败," + message,
                NothingFilmed = () => UploadChain.Toast(UploadChain.NoFile),
            },
            Ending = new()
            {
                SkipsPreview = skipsPreview,
                PreviewLayout = isPerform ? 1 : 0,
                PreparePreview = PreparePreview,
                Compose = isPerform && HasClips ? UploadComposeVideo : null,
                IsCreate = HasClips ? "1" : "0",
                IsProduct = isPerform,
                CountsAskedHomework = !isPerform,
                Uploaded = isPerform && HasClips ? UploadScreenshot : null,
                Unsent = UnsentTake.Goes,
                FollowsSharing = false,
            },
        };
        // The callback opens the result without a run, so no score has set the stars and they are
        // given here.
        recorder.Reset(moreTimesJsonNode.Flag("is_have_record") && !isFollowSing, () =>
        {
            getStarNum = integral = 3;
            ShowPianoResultPanel();
        });
        // Comes after Reset, which can open the result that IsResultOpen tells of.
        SetIsHidePauseButton(isShowAnimation || isPerform || recorder.IsResultOpen);
        if (recorder.IsResultOpen) mnPractice.Object.Active = performStartRecord.Active = false;
    }

    void PreparePreview(PlayPreviewVideo preview)
    {
        // The paths and start times below are parallel lists, both in the order of Clips.
        preview.playPreviewVideoInfo = preview.playPreviewVideoInfo with
        {
            completeAction = recorder.KeepAndDeliver,
            isShowShareBtn = !baseData.isJob,
            isShowBackBtn = isPerform,
        };
        preview.ms = msData;
        preview.mediaPlayer2VideoInfo = new MediaPlayer2VideoInfo
        {
            isUseMediaPlayer2 = HasClips,
            videoPathList = [.. Clips.Select(FileOfClip)],
            videoStartTimeArr = [.. Clips.Select(clip => clip.Int("start_time"))],
        };
    }

    // Buttons

    public void OnStartRecord()
    {
        (performStartRecord.Active, tipType) = (false, 0);
        Choose(true);
        // The start button had to be hidden first: _BranchPlay requests no play while it is
        // active.
        _BranchPlay();
    }

    public void OnMyProduct()
    {
        recorder.PauseVdieo();
        myProduct.Open();
    }

    public void Replay()
    {
        onReplayCallback?.Invoke();
        AudioManager.Instance.StopMp3();
    }

    void Share()
    {
        AudioManager.Instance.StopMp3();
        recorder.OnShareBtnClick();
    }

    void PlayNext()
    {
        _onResultCallback(0, 0, 0, 0, 0, ResultMode.Leave, "", "", -1, 3);
        AudioManager.Instance.StopMp3();
    }

    // The work

    void UploadComposeVideo(string recorded, Action<string> done)
    {
        // One join at a time: a second request is dropped, and its done is not called.
        if (onComposed != null) return;
        // An upload tried again takes the film that is already joined.
        if (File.Exists(composeVideoPath))
        {
            done(composeVideoPath);
            return;
        }
        onComposed = done;
        NativeBridgeHelper bridge = NativeBridgeHelper.Instance;
        bridge.onComposSuccessCallback += OnComposeSuccessCallBack;
        bridge.onComposeProgressCallback += OnComposeProgressCallBack;
        bridge.onComposeFailedCallback += OnComposeFailedCallBack;
        PlanUpload(null).Starting?.Invoke();
        // The arrow stops an upload; there is none yet.
        uploadingObj.Get<UploadingProgress>().backObj.Active = false;
        // Shows the bar at nothing before the bridge reports its first progress.
        OnComposeProgressCallBack("0");
        // The child's film comes first, with 0 for both times; the clips follow in the material's
        // order with their own times.
        JsonNode[] films = [Film(recorded, 0, 0),
            .. Clips.Select(clip => Film(FileOfClip(clip), clip.Int("start_time"), clip.Int("end_time")))];
        bridge.ComposeVideo(new JsonObject { ["videoPathArr"] = new JsonArray(films) }.ToJsonString());

        static JsonObject Film(string path, int start, int end) => new() { ["videoPath"] = path, ["startTime"] = start, ["endTime"] = end };
    }

    void OnComposeProgressCallBack(string progress)
    {
        uploadingTipStr = "视频合成中...";
        // Read with the invariant culture, so "0.5" means a half also where a comma is the decimal
        // sign. Text that is no number leaves the bar where it was.
        if (float.TryParse(progress, CultureInfo.InvariantCulture, out float share)) ShowUploadProgress(share);
    }

    void OnComposeSuccessCallBack(string path)
    {
        // Taken out first, because StopComposing sets onComposed to null. By the time done runs
        // the handlers are gone, and a new join could start. The path is stored only if somebody
        // waits: with done null, the argument is not evaluated.
        Action<string> done = onComposed;
        StopComposing();
        done?.Invoke(composeVideoPath = path);
    }

    void OnComposeFailedCallBack(string reason)
    {
        // done is not called, but with onComposed null again the child can try once more.
        StopComposing();
        SetUploadObjState(false);
        UploadChain.Toast("视频合成失败");
    }

    /// <summary>
    /// May be called when nothing is being joined, since removing a handler that is not there does
    /// nothing. The bridge is shared and would otherwise go on calling this layer.
    /// </summary>
    void StopComposing()
    {
        (onComposed, uploadingTipStr) = (null, UploadChain.Uploading);
        NativeBridgeHelper bridge = NativeBridgeHelper.Instance;
        bridge.onComposSuccessCallback -= OnComposeSuccessCallBack;
        bridge.onComposeProgressCallback -= OnComposeProgressCallBack;
        bridge.onComposeFailedCallback -= OnComposeFailedCallBack;
    }

    void DeleteComposeVideoPath()
    {
        // The handlers go first, so a join that ends late cannot store a new path after the
        // deletion.
        StopComposing();
        new Take(composeVideoPath).Delete();
        composeVideoPath = "";
    }

    /// <summary>Keeps the uploaded film as a work of the child, with its score as the cover. A film without clips is no work.</summary>
    void UploadScreenshot(Take film)
    {
        Dictionary<string, string> fields = new()
        {
            ["video"] = film.Ticket.Key,
            ["lesson_id"] = UploadChain.Text(baseData.lesson_id),
            ["score_id"] = UploadChain.Text(baseData.material_id),
            ["creation_id"] = moreTimesJsonNode.Text("creation_id"),
            ["type"] = "0",
        };
        // Without score text there is nothing to draw, and the work is sent without a picture.
        // Otherwise UploadToken waits for the capture and gets its path.
        if (msData == "") UploadToken(null);
        else MNCaptureTools.Capture(msData, moreTimesJsonNode.Text("title"), WithName("subTitle"), WithName("info"), UploadToken);

        // Somebody else may have signed in since. A film that is handed in on a later visit is the same work.
        void UploadToken(string imagePath) => Outbox.SendFor(film.Owner, () => Outbox.Send(
            APIRequest.kHttpMethodPOST, "product/save", fields, id: CString.GetMD5("product/save " + film.Ticket.Key), picture: imagePath));

        string WithName(string key)
        {
            string name = UserHelper.Instance.getUserName;
            // Both marks become the child's name. Plain replacement leaves other braces in the
            // text alone, where string.Format could throw on them.
            return moreTimesJsonNode.Text(key).Replace("{0}", name, StringComparison.Ordinal)
                .Replace("{1}", name, StringComparison.Ordinal);
        }
    }
}
