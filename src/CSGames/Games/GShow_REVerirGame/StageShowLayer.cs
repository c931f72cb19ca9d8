namespace CSGames;

/// <summary>What both stage shows do: an intro, a countdown, a take to the accompaniment, its preview, the result.</summary>
public abstract partial class StageShowLayer : Component
{
    public enum State { None = 0, CountDown = 1, PlayVideo = 2, Recording = 3, Showing = 4, Result = 5 }

    protected const string Processing = "处理中。。。";
    protected const int WaitingToast = 5;

    /// <summary>1 for the front camera, 0 for the back one.</summary>
    public static int curr_dir = 1;

    [TemplateField] protected Image bgImage, biankuangImg;
    [TemplateField] protected RawImage rawImage;
    [TemplateField] protected VideoDisplay display;
    [TemplateField] protected Toggle volumeTg, playTg;
    [TemplateField] protected UiRect centerContent, leftContent;
    [TemplateField] protected SceneObject userState, timeText, xuanzhuanObj, re2BtnObj, ok2BtnObj, share2BtnObj;
    [TemplateField] protected SceneObject resultPanel, continueBtnObj, backBtnObj, saveBtnObj, shareBtnObj;
    [TemplateField] Image _videoRecordDot;

    protected readonly CameraTake camera = new();
    protected MediaPlayer player;
    protected StageShowGame game;
    protected StageShowMaterial material;
    protected Director director;
    protected CountDownPanel _countDownPanel;
    protected Take take = new("");
    protected State currentState;
    /// <summary>The host lets the game run.</summary>
    protected bool isPlay;
    protected bool isIntroOver;
    /// <summary>Seconds of the take, without its pauses.</summary>
    protected float currentAudioTime;
    /// <summary>Those after which it ends by itself; 0 when the child stops it.</summary>
    float takeLength;
    AudioSource audioSource;

    protected bool isJob => game.baseData.isJob;
    protected string DoneLabel => isJob ? "提交" : "完成";
    /// <summary>What the banner says after the child's name.</summary>
    protected abstract string Performs { get; }
    /// <summary>Where the camera's picture is large.</summary>
    protected abstract UiRect Stage { get; }
    protected abstract int ShowIntegralTime { get; }

    /// <summary>For the material that has just been set.</summary>
    protected virtual Director NewDirector() => new(this);
    protected abstract void LayOutForTablet();
    protected abstract void OnOk2Click();
    /// <summary>The take has ended; the host says in a later frame whether its file is there.</summary>
    protected abstract void EndCapture();

    protected static void OnTap(SceneObject button, Action action) => ClickListener.Get(button).onClick = _ => action();
    protected static void Label(SceneObject node, string text) => node.GetInChildren<Text>(true).Value = text;

    protected static void Show(bool isShown, params SceneObject[] nodes)
    {
        foreach (SceneObject node in nodes) node.Active = isShown;
    }

    // Setting up

    public virtual void Init()
    {
        (player, audioSource) = (Get<MediaPlayer>(), Get<AudioSource>());
        MVideoPlayer.GetObj(ref player, ref display, true);
        player.Events.RemoveAll();
        player.Events.Add(OnMediaEventCall);
        _countDownPanel = CountDownPanel.Create(Object, new(3, 1, () => director.Begin()));
        audioSource.Mute = !volumeTg.IsOn;
        volumeTg.Changed.Add(isOn => audioSource.Mute = !isOn);

        OnTap(playTg.Object, OnPlayToggleClick);
        OnTap(xuanzhuanObj, RotateCamera);
        OnTap(re2BtnObj, OnRecordAgainClick);
        OnTap(ok2BtnObj, OnOk2Click);
        OnTap(share2BtnObj, OnShareBtnClick);
        OnTap(shareBtnObj, OnShareBtnClick);
        OnTap(saveBtnObj, OnSaveBtnClick);
        OnTap(continueBtnObj, () => Submit(ResultMode.Leave));
        OnTap(backBtnObj, OnBackClick);
        if (PlatformUtil._isIpad) LayOutForTablet();
    }

    public virtual void SetData(StageShowMaterial material, StageShowGame game)
    {
        (this.material, this.game) = (material, game);
        director = NewDirector();
        StopEverything();
        LeaveTake();
        (take, currentState, currentAudioTime, curr_dir) = (new Take(""), State.None, 0, 1);
        isPlay = isIntroOver = false;
        MaterialPicture.ShowBackdrop(Background, bgImage);
        MaterialPicture.ShowBackdrop(material.biankuangPath, biankuangImg);
        LoadAccompaniment();

        player.Loop = false;
        if (material.avPath != "") player.OpenMedia(material.avPath, false);
        Show(false, playTg.Object, timeText, userState, resultPanel, re2BtnObj, ok2BtnObj, share2BtnObj);
        ShowCameraControls(true);
        Label(ok2BtnObj, DoneLabel);
        game.SetBack(false);
        rawImage.Object.Active = true;
        SetRawImageToCenter(false);
        camera.Close();
        camera.Open(curr_dir, rawImage);
        CameraTake.MirrorFront(rawImage, curr_dir);
    }

    protected virtual string Background => material.Background(isDemo: false);

    void LoadAccompaniment()
    {
        if (audioSource.Clip != null) Destroy(audioSource.Clip);
        audioSource.Clip = null;
        if (material.musicPath == "") return;
        SoundClips.Load(LessonUtil.URLtoLessonPath(material.musicPath, false), (clip, error) =>
        {
            if (this == null) return;
            if (clip == null) game.logError(error);
            audioSource.Clip = clip;
        });
    }

    // The screen

    protected virtual void ShowHostBack() => game.SetBack(false);
    protected virtual void ShowPreviewButtons(bool isShown) => Show(isShown, director.PreviewButtons);

    protected void ShowCameraControls(bool isShown)
    {
        isShown &= director.HasCameraControls;
        volumeTg.Object.Active = isShown;
        xuanzhuanObj.Active = isShown && !PlatformUtil.isRaviVuraziRaro();
    }

    protected void SetRawImageToCenter(bool isCenter)
    {
        display.Object.Active = !isCenter;
        rawImage.Transform.SetParent(isCenter ? Stage : leftContent, false);
        rawImage.Rect.OffsetMin = rawImage.Rect.OffsetMax = Vector2.zero;
    }

    protected void RotateCamera()
    {
        curr_dir = 1 - curr_dir;
        camera.Turn(curr_dir);
        CameraTake.MirrorFront(rawImage, curr_dir);
    }

    void ShowTime() => Label(timeText, ClockText.Of(currentAudioTime));

    void BlinkDot(bool isBlinking)
    {
        Tween.Kill(_videoRecordDot);
        _videoRecordDot.Object.Active = camera.IsCapturing;
        _videoRecordDot.Color = Color.red;
        if (isBlinking) Tween.Fade(_videoRecordDot, 0, 1).Loops(-1, LoopKind.ThereAndBack);
    }

    // The intro

    public void StartVideo()
    {
        currentState = State.PlayVideo;
        if (isIntroOver) return;
        if (material.avPath == "" || player.Video.Error != null)
        {
            EndIntro();
            return;
        }
        player.SeekMs(0);
        VideoPlay();
    }

    protected virtual void VideoPlay() => player.Play();

    void OnMediaEventCall(MediaPlayer source, MediaPlayerEvent what, ErrorCode error)
    {
        if (director == null) return;
        director.OnMedia(what);
        if (what == MediaPlayerEvent.Error) game.logError("The video can't be played: " + error);
        // An intro that can't be played must not keep the child from the stage.
        bool isOver = what is MediaPlayerEvent.FinishedPlaying or MediaPlayerEvent.Error;
        if (isOver && !isIntroOver) EndIntro();
    }

    void EndIntro()
    {
        isIntroOver = true;
        director.Invite();
    }

    // The host

    public void Play()
    {
        isPlay = true;
        switch (currentState)
        {
            case State.None: StartVideo(); break;
            case State.CountDown when !_countDownPanel.isRuning(): director.CountAgain(); break;
            case State.PlayVideo or State.Showing when HasVideoToShow: VideoPlay(); break;
            case State.Recording when camera.IsPaused: SetRecordingPaused(false); break;
        }
    }

    public virtual void Pause()
    {
        isPlay = false;
        switch (currentState)
        {
            case State.CountDown: _countDownPanel.Stop(); break;
            case State.PlayVideo or State.Showing: player.Pause(); break;
            case State.Recording when camera.IsCapturing: SetRecordingPaused(true); break;
        }
    }

    public void Back() => takeLength = 0;

    protected virtual bool HasVideoToShow => currentState == State.Showing ? take.Exists : !isIntroOver;

    /// <summary>A take that is broken off can't be reached again, so it goes.</summary>
    protected virtual void StopEverything()
    {
        Back();
        _countDownPanel.Stop();
        audioSource.Stop();
        camera.Drop();
        BlinkDot(false);
    }

    protected abstract bool MayDeleteTake { get; }

    protected override void OnLeft()
    {
        if (material == null) return;
        if (currentState == State.Recording) PanelManager.HideToast();
        StopEverything();
        camera.Close();
        game.SetBack(false);
        LeaveTake();
    }

    void LeaveTake()
    {
        take.Leave();
        if (MayDeleteTake) take.Delete();
    }

    protected override void OnDestroyed()
    {
        if (audioSource.Clip != null) Destroy(audioSource.Clip);
    }
}
