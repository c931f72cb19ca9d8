/*
 * Runs the newer stage show on top of StageShowLayer, from its layout to the handing in of the
 * film. A Director, which is a Demonstration if the material has one, leads up to the recording;
 * OnRecordedFrame ends it at recordDuration, and EndCapture waits for the file before ShowMyVideo
 * previews and saves it. The buttons for being done lead through Finish or straight to OnSubmit,
 * which uploads homework, hands it in and reacts to the answer. One player moves between the
 * demonstration's panel and the stage, and Panel_DemoVideo tells where it is.
 */
namespace CSGames;

/// <summary>
/// The newer stage show. With a demonstration the child performs along with it, for as long as it lasts;
/// without one the material sets a limit. Every take goes into the album by itself.
/// </summary>
public sealed partial class REVerirGameLayerNew : StageShowLayer
{
    public static REVerirGameLayerNew Instance;

    [TemplateField] UiRect centerContent2, videoMaskRect;
    [TemplateField] Image biankuangImg2;
    [TemplateField] VideoDisplay Display_DemoIamge;
    [TemplateField] Slider slider_Progress;
    [TemplateField] SceneObject btn_Submit, Panel_RecordTip, Panel_DemoVideo, Btn_RecordBegin;
    [TemplateField] SceneObject Btn_RotateCamera, Btn_RecordComplete, Btn_Replay, Btn_Complete, Btn_Share;

    /// <summary>
    /// In seconds, first from the material and then from the demonstration once its first picture
    /// is ready. Zero or less means no limit.
    /// </summary>
    float recordDuration;

    REVerirGameNew Game => (REVerirGameNew)game;
    bool IsDemoShown => Panel_DemoVideo.Active;

    protected override string Performs => " 小朋友正在表演";
    protected override UiRect Stage => centerContent2;
    protected override int ShowIntegralTime => -1;
    protected override string Background => material.Background(material.hasDemo);
    /// <summary>Once the album or the service has it.</summary>
    protected override bool MayDeleteTake => take.IsSaved || take.IsSubmitted;
    protected override bool HasVideoToShow => IsDemoShown ? material.demoVideoUrl != "" : base.HasVideoToShow;

    protected override Director NewDirector() => material.hasDemo ? new Demonstration(this) : base.NewDirector();

    public override void Init()
    {
        base.Init();
        Instance = this;
        OnTap(btn_Submit, () =>
        {
            if (isJob) OnSubmit(isReported: false);
            else Submit(ResultMode.Leave);
        });
        // The limit in OnRecordedFrame calls the same method, so a tap and the end of the time
        // finish a take in the same way.
        OnTap(Btn_RecordComplete, OnPlayToggleClick);
        OnTap(Btn_RotateCamera, RotateCamera);
        OnTap(Btn_Replay, OnRecordAgainClick);
        OnTap(Btn_Complete, () => Finish(isReported: true));
        OnTap(Btn_Share, OnShareBtnClick);
    }

    protected override void LayOutForTablet()
    {
        static void Place(UiRect rect, float width, float height, float y) =>
            (rect.SizeDelta, rect.AnchoredPosition) = (new Vector2(width, height), rect.AnchoredPosition with { y = y });

        Place(centerContent, 936.3f, 531.7f, -6);
        Place(videoMaskRect, 928.5f, 551, 0);
        Place(biankuangImg.Rect, 1070, 670, 0);
        Place(biankuangImg2.Rect, 980, 716, 76);
        Place(display.Rect, 922.3f, 522.4f, 0);
        Place(centerContent2, 922.3f, 522.4f, 0);
        timeText.Rect.AnchoredPosition = timeText.Rect.AnchoredPosition with { y = -130 };
    }

    public override void SetData(StageShowMaterial material, StageShowGame game)
    {
        base.SetData(material, game);
        recordDuration = material.recordDuration;
        (biankuangImg.Object.Active, biankuangImg2.Object.Active) = (!material.hasDemo, material.hasDemo);
        // Everything that belongs to a demonstration starts hidden; its director shows what each
        // step needs.
        Show(false, Panel_RecordTip, Btn_RecordComplete, Btn_RotateCamera, slider_Progress.Object, Btn_Replay, Btn_Complete, Btn_Share);
        ShowDemo(false);
        Label(Btn_Complete, DoneLabel);
        Label(btn_Submit, DoneLabel);
    }

    // The screen

    protected override void ShowHostBack() => Game.ShowBackBtn();

    /// <summary>The one player shows in the demonstration's panel or on the stage.</summary>
    void ShowDemo(bool isShown)
    {
        // One display gets the player and the other gets null, so the video is never drawn in
        // both.
        Panel_DemoVideo.Active = isShown;
        (Display_DemoIamge.Player, display.Player) = isShown ? (player, null) : ((MediaPlayer)null, player);
    }

    protected override void VideoPlay()
    {
        ShowCameraControls(false);
        base.VideoPlay();
    }

    // The take

    protected override void OnPlayToggleClick()
    {
        Game.HideBackBtn();
        base.OnPlayToggleClick();
    }

    protected override void OnRecordedFrame()
    {
        // Without a limit there is no progress to show, and the division below would have no
        // sensible divisor.
        if (recordDuration <= 0) return;
        slider_Progress.Value = currentAudioTime / recordDuration;
        // With a limit of 8, the slider stands at 0.5 after 4 seconds; a frame at exactly 8 still
        // goes on, and the first one beyond it ends the take.
        if (currentAudioTime <= recordDuration) return;
        OnPlayToggleClick();
        // A take that has reached the end of its demonstration is complete, so only a limit set by
        // the material is explained.
        if (!material.hasDemo) UploadChain.Toast("录制时间太长了哦 ~");
    }

    protected override void EndCapture()
    {
        slider_Progress.Value = 0;
        Show(false, slider_Progress.Object, Btn_RotateCamera);
        ShowDemo(false);
        // Lets the late answer of the camera be recognised: it is ignored when another take has
        // begun or the child has left.
        Take ended = take;
        camera.End(isThere =>
        {
            if (!IsPresent || take != ended) return;
            if (isThere) ShowMyVideo();
            else if (isJob) OfferAnotherTake(UploadChain.FilmFailed);
            else ShowWithoutFilm();
        });
    }

    /// <summary>The child has performed all the same, and may record again.</summary>
    void ShowWithoutFilm()
    {
        // Goes to the base directly, because the override here would also try to save a film that
        // doesn't exist.
        base.ShowMyVideo();
        UploadChain.Toast(UploadChain.FilmFailed);
    }

    protected override void ShowMyVideo()
    {
        base.ShowMyVideo();
        OnSaveBtnClick();
    }

    // Done and shared

    protected override void OnShareBtnClick() => UploadRecord(isStored =>
    {
        if (isStored) OpenSharePanel();
    });

    protected override void OnOk2Click() => Finish(isReported: false);

    /// <param name="isReported">The service hears that the show was completed; of homework, once it was accepted.</param>
    void Finish(bool isReported)
    {
        if (isJob) OnSubmit(isReported);
        else if (isPlay && !take.IsBusy)
        {
            OnGameOver();
            if (isReported) Completion(null)();
        }
    }

    void OnSubmit(bool isReported)
    {
        // A second tap must not start another upload or hand in the same film twice.
        if (take.IsBusy || take.IsSubmitted) return;
        // Hidden until the answer; Answered brings them back after a refusal, while the preview is
        // still showing.
        Show(false, Btn_Replay, Btn_Complete, Btn_Share);
        // Stays null when no report is wanted, and Report then only leaves.
        Action report = null;
        UploadRecord(isStored =>
        {
            if (!isStored)
            {
                Answered(false);
                return;
            }
            // The key exists only once the upload is done, so the report is prepared here. Its id
            // is derived from that of the hand-in, which makes a repeated report of the same film
            // recognisable.
            if (isReported) report = Completion(UploadChain.HandInOf(take.Ticket.Key) + "-report");
            take.Submit((key, answered) => HandIn(key, report, answered), Answered);
        });

        void Answered(bool isAccepted)
        {
            if (isAccepted)
            {
                game.CountHomework(take, Report, 0);
                return;
            }
            // The layer may be gone when a refusal arrives, and then there are no buttons to bring
            // back.
            if (this == null) return;
            ShowPreviewButtons(currentState == State.Showing);
            ShowHostBack();
        }

        void Report()
        {
            report?.Invoke();
            Submit(ResultMode.Leave);
        }
    }

    void HandIn(string key, Action report, Action<bool> answered)
    {
        // Taken now, so that the answer is noted for the film that was handed in even if the take
        // field has changed by then.
        string film = take.Path;
        Take.NoteHandIn(film, game);
        // Makes the callback for either outcome. Both note the answer and pass it on, but the
        // words of an acceptance appear only while the layer still exists.
        Action<string> Say(bool isAccepted) => words =>
        {
            Take.NoteAnswer(film);
            if (isAccepted && this != null) UploadChain.Toast(words);
            answered(isAccepted);
            // A child who has left is not asked to try again.
            bool isOnItsWay = Outbox.IsOnItsWay(UploadChain.HandInOf(key));
            // While the outbox still holds the hand-in, the child reads that it is on its way
            // instead of the words of the failure.
            if (!isAccepted) UploadChain.Toast(isOnItsWay ? GameDataUnUploadManager.OnItsWay : words);
        };
        Game.OnSubmitJob(key, Say(true), Say(false), report);
    }

    protected override void ShowResult()
    {
        Game.HideBackBtn();
        base.ShowResult();
    }

    /// <summary>
    /// Tells the service that the show with its demonstration was completed. The child may be in another lesson by then.
    /// </summary>
    /// <param name="id">However often it is told under this one, it counts once.</param>
    Action Completion(string id)
    {
        // Address and fields are put together now and not when the returned action runs, so they
        // name the lesson in which the show was performed.
        string url = "students/play_score/" + UploadChain.Text(game.baseData.material_id);
        Dictionary<string, string> fields = new() { ["lesson_id"] = LessonData.Instance.getCurrentLessonId(), ["completed"] = "0" };
        return () => GameDataUnUploadManager.Post(url, fields, method: APIRequest.kHttpMethodGET, id: id);
    }
}
