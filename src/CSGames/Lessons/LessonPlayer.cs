/*
 * Holds the common life of a lesson screen: finding its nodes, wiring taps and practice callbacks,
 * following the app to and from the background, and letting go of sound and media at the end.
 * OnCreated drives the setup in a fixed order and calls SetUpVideo, Adaptive and Init, which each
 * concrete player supplies. The event arrays, the next event's index, the clock and the stage are
 * shared state: seeking rewrites them by going through the events again, and the teacher's list
 * follows the same events. What OnCreated and OnEnabled acquire is given back in OnDestroyed and
 * OnDisabled, so a new subscription or platform setting needs its counterpart there.
 */
using com.quorble.Audio;
using CSNotation;

namespace CSGames;

/// <summary>
/// A screen that plays a lesson: a clock fires the lesson's events on views, practices hold the learner until they are passed.
/// Where the clock comes from is each player's own.
/// </summary>
public abstract partial class LessonPlayer : Component, IInterruptible, ILessonScreen
{
    protected const string _tag = "BITPlayer";

    // The screen

    [TemplateField] protected MediaPlayer _mediaPlayer;
    [TemplateField] protected VideoDisplay videoDisplayUI;
    [TemplateField] protected Slider _videoSeekSlider, _speedSlider;
    [TemplateField] protected Text _speedText;
    /// <summary>
    /// Filled by FindNodes through Node, which gives null when the template has no such path, so a
    /// renamed node shows up only where its field is used.
    /// </summary>
    protected SceneObject videoContentNode, objectContentNode, controlContentNode, topControlNode, bottomControlNode, playButtonNode;
    protected Text titleText, playTimeText, allTimeText, videoSubtitlesText;
    protected SceneObject helpButtonObj, reStartButtonObj, expandButtonObj, videoBuutonObj;
    SceneObject titlePlate, lastTimeView, adjustTimeObj, TransitionViewQuad, TransitionViewBG;
    protected Text reStartTipText;
    Text adjustTimeText;
    Sprite bitPlaySprite, bitPauseSprite;
    protected BITBranchTimelineLayer branchTimelineLayer;
    protected StavePractice stavePratice;
    protected TransferPanel transferPanel;
    protected LessonGuide guide;
    /// <summary>Cards that scripts may show in place of their own panel at the end.</summary>
    public LessonResultPanel _lessonResultPanel => Part<LessonResultPanel>("palyResultPanel");
    public LessonSharePanel lessonSharePanel => Part<LessonSharePanel>("lessonSharePanel");

    // The lesson

    /// <summary>In a combined lesson those of the item that plays.</summary>
    protected BITEvent[] _bitEvents = [];
    /// <summary>
    /// Both are keyed by resource id, but they serve different lookups: ResourceOf reads
    /// _bitResources for the events, while the course panel's outline link comes from
    /// _bitMaterials.
    /// </summary>
    protected Dictionary<int, BITResource> _bitResources = [], _bitMaterials = [];
    protected string lessonId = "", materialId = "", courseId = "", playGameType = "", logCoursePath = "";
    protected bool isPreview, isLoud, showGetHelp;
    /// <summary>The player owns the ear, unless it was opened from a screen that does.</summary>
    bool bAlone = true;
    protected MaterialType materialType;

    // Where it stands

    /// <summary>The next event to fire.</summary>
    protected int _curEventIndex;
    /// <summary>The last event has fired.</summary>
    protected bool _eventsEnd;
    /// <summary>Milliseconds on the lesson's clock.</summary>
    protected int _curPlayTime;
    protected float _bitPlaySpeed = 1;
    /// <summary>
    /// Changed by replacing the whole value, as with "stage with { ... }", so a copy taken earlier
    /// doesn't follow later changes.
    /// </summary>
    protected LessonStage stage;
    /// <summary>Off while a panel stands over the lesson.</summary>
    protected bool openTouch = true;
    protected bool isOnDestroy;

    /// <summary>
    /// Gives null for a missing path instead of throwing; Hide and Part both accept that.
    /// </summary>
    protected SceneObject Node(string path) => Transform.Find(path)?.Object;
    T Part<T>(string path) where T : Component => Node(path) is SceneObject node ? node.Get<T>() : null;

    /// <summary>The events that fire now, and what they act on.</summary>
    protected BITResource ResourceOf(in BITEvent e) => _bitResources.GetValueOrDefault(e.resourceId);

    protected static InstrumentType Instrument => ApplicationData.Instance.instrumentType;

    // Life

    protected override void OnCreated()
    {
        Platform.NeverSleep = true;
        ScreenResolution.SetAppropriateResolution();
        BLEHelper.instance.TurnOffAllLight();
        // Has to come before all the wiring below, which uses the layers, the transfer panel and
        // gameCtrl that are assigned in it.
        FindNodes();
        UseSigns();
        WireLayer();
        WireTransferPanel();
        WireTaps();
        Adaptive();
        resetVideoSubtitlesText();
        // Only the presence of the parameter counts: whatever value "notAlone" has, the player
        // then leaves the ear to the screen that opened it.
        bAlone = CSceneManager.GetParams("notAlone") == null;
        isLoud = CSceneManager.GetParams("loud") == "true";
        logCoursePath = CSceneManager.GetStrParams("logCoursePath");
        if (logCoursePath != "") UtilTools.PrintCoursePath("课程路径 -> bitplayer", logCoursePath);
        // By now the nodes are wired and the opening parameters read, so an override may use both.
        // The listener is added before Init, so that video events raised while the lesson loads
        // already reach OnVideoEvent.
        SetUpVideo();
        _mediaPlayer.Events.Add(OnVideoEvent);
        Init();
    }

    protected abstract void SetUpVideo();
    /// <summary>
    /// Runs before the opening parameters are read: bAlone and isLoud still have their defaults
    /// here, true and false.
    /// </summary>
    protected abstract void Adaptive();
    /// <summary>
    /// FindNodes uses it twice, for the button and, with "/Text" added, for its label. An override
    /// must therefore name a node with a child of that name.
    /// </summary>
    protected virtual string RestartButtonPath => "reStartButton";
    /// <summary>Reads what the screen was opened with and loads the lesson.</summary>
    protected abstract void Init();
    protected abstract void OnVideoEvent(MediaPlayer player, MediaPlayerEvent what, ErrorCode error);

    void FindNodes()
    {
        videoContentNode = Node("videoContentNode");
        objectContentNode = Node("objectContentNode");
        controlContentNode = Node("controlContentNode");
        topControlNode = Node("controlContentNode/topNode");
        bottomControlNode = Node("controlContentNode/bottomNode");
        playButtonNode = Node("controlContentNode/bottomNode/playButton");
        titlePlate = Node("controlContentNode/topNode/Title");
        titleText = Part<Text>("controlContentNode/topNode/titleTextNode");
        playTimeText = Part<Text>("controlContentNode/bottomNode/playTime");
        allTimeText = Part<Text>("controlContentNode/bottomNode/allTime");
        videoSubtitlesText = Part<Text>("videoContentNode/VideoDisplayUI/SubtitlesText");
        sliderEventNodeContent = Node("controlContentNode/bottomNode/VideoSeekSlider/EventNodeContent");
        expandButtonObj = Node("controlContentNode/topNode/expandButton");
        videoBuutonObj = Node("controlContentNode/topNode/videoButton");
        tunerButton = Node("controlContentNode/topNode/tunerButton");
        // Kept at creation, as the place the template gives the button.
        tunerPlace = tunerButton.getPosition();
        helpButtonObj = Node("helpButton");
        reStartButtonObj = Node(RestartButtonPath);
        reStartTipText = Part<Text>(RestartButtonPath + "/Text");
        lastTimeView = Node("lastTimeView");
        adjustTimeObj = Node("AdjustTime");
        adjustTimeText = Part<Text>("AdjustTime/Text");
        TransitionViewQuad = Node("TransitionViewQuad");
        TransitionViewBG = Node("TransitionViewBG");
        // WireLayer hands Root and Back on to the practice layer, and the Hide call below needs
        // Back, so this must exist before either.
        gameCtrl = new(Node("BaseGameCtrl"), Node("GameBackButton"), () => OnPlayButtonClick());
        branchTimelineLayer = Part<BITBranchTimelineLayer>("objectContentNode/BranchTimelineLayer");
        stavePratice = Part<StavePractice>("objectContentNode/StavePraticeLayer");
        transferPanel = Part<TransferPanel>("TransferPanel");
        guide = new(Node("guideContentNode"), videoBuutonObj, expandButtonObj, () => Play(false));
        Hide(
            helpButtonObj, reStartButtonObj, lastTimeView, adjustTimeObj, expandButtonObj, videoBuutonObj,
            Node("controlContentNode/topNode/blueButton"), TransitionViewQuad, TransitionViewBG, gameCtrl.Back);
        controlContentNode.Active = false;
    }

    /// <summary>
    /// Skips nulls, so that optional nodes which a template lacks can be listed without a check.
    /// </summary>
    protected static void Hide(params SceneObject[] nodes)
    {
        foreach (SceneObject node in nodes)
            if (node != null) node.Active = false;
    }

    void UseSigns()
    {
        BITSpriteSet signs = BITSpriteSet.Instance;
        signs.setOnParent(Object);
        CCStaveSpriteSet.Instance.setOnParent(Object);
        (bitPlaySprite, bitPauseSprite) = (signs.bit_play, signs.bit_pause);
    }

    /// <summary>Institutions have slimmer bars with their own colour and signs.</summary>
    protected void UseSlimBars(float playX, float sliderLeft, float sliderDrop)
    {
        // The track loses 2 * 3 = 6 units of height, and 240 units at the right end of the slider
        // are kept free for the two times.
        const float TrackInset = 3, TimesWidth = 240;
        (bitPlaySprite, bitPauseSprite) = (BITSpriteSet.Instance.bit_org_play, BITSpriteSet.Instance.bit_org_pause);
        SceneObject track = _videoSeekSlider.Object.getChildByName("Track");
        // Taken off the present size, not set: calling the method a second time would make the
        // track 6 units thinner again.
        track.Rect.SizeDelta -= new Vector2(0, 2 * TrackInset);
        foreach (string part in (string[])["Track/Fill", "Handles/Handle"])
            _videoSeekSlider.Object.getChildByName(part).setColor(Color.Parse("#FFBE3D"));
        // Only the height changes, to 125 on an iPad and 90 elsewhere; the width stays as laid
        // out.
        foreach (SceneObject bar in (SceneObject[])[topControlNode, bottomControlNode])
            bar.Rect.SizeDelta = new(bar.Rect.SizeDelta.x, PlatformUtil._isIpad ? 125 : 90);
        playButtonNode.setPositionX(playX);
        playButtonNode.setContentSize(84, 84);
        playButtonNode.setSpriteWithoutChangeSize(bitPlaySprite);
        gameCtrl.UseSign(bitPlaySprite, playButtonNode);

        // The slider begins where the times stood.
        var slider = _videoSeekSlider.Object.Rect;
        (slider.OffsetMin, slider.OffsetMax) = (new(sliderLeft, slider.OffsetMin.y), new(-TimesWidth, slider.OffsetMax.y));
        // A sliderDrop of 10 puts the slider at 2 - 10 = -8, so larger values move it further
        // down.
        _videoSeekSlider.Object.setPositionY(2 - sliderDrop);
        // The times get x = -240 + 14 = -226 and -240 + 112 = -128. Both lie in the 240 units left
        // free beside the slider, so a change to TimesWidth moves them along with its end.
        foreach ((Text time, float x) in ((Text, float)[])[(playTimeText, -TimesWidth + 14), (allTimeText, -TimesWidth + 112)])
        {
            time.Object.Rect.AnchorMin = time.Object.Rect.AnchorMax = new(1, 0.5f);
            time.Object.setPositionX(x);
        }
    }

    protected virtual void resetVideoSubtitlesText() => videoSubtitlesText.Object.setPositionY(0);

    public void AdjustUI(bool isPortrait)
    {
        if (isPortrait) UtilTools.ShowStatusBar();
        else UtilTools.HideStatusBar();
        // On these devices just the status bar follows the request; orientation and resolution are
        // left as they are.
        if (PlatformUtil.isRaviVuraziRaro()) return;
        ScreenResolution.setOrientation(isPortrait ? 1 : 3);
        ScreenResolution.SetAppropriateResolution();
    }

    void WireLayer()
    {
        branchTimelineLayer.baseGameCtrlObj = gameCtrl.Root;
        branchTimelineLayer.backButtonObj = gameCtrl.Back;
        branchTimelineLayer.controlContentNodeObj = controlContentNode;
        branchTimelineLayer.videoButtonObj = videoBuutonObj;
        // A practice's video coming to its end and a tap on its pause button are answered alike,
        // by doPause.
        branchTimelineLayer.videoEndCallBack = branchTimelineLayer.onGamePauseClickAction = doPause;
        branchTimelineLayer.onBranchPlayStatesChange = onBranchPlayStatesChange;
        // The choice counts only while a practice is running the screen; at any other stage it is
        // dropped, so that it can't start or stop the lesson's own clock.
        branchTimelineLayer.onChosen = plays => { if (stage.IsInPractice) SetRunning(plays, true); };
        stavePratice.onBranchPlayStatesChange = onBranchPlayStatesChange;
    }

    void WireTaps()
    {
        ClickListener.Get(videoContentNode).onClick = OnVideoContentClick;
        // A score covers up to two thirds of the video.
        ClickListener.Get(objectContentNode).onClick = OnVideoContentClick;
        // The stave practice lies over the video with nodes of its own, so it and its video area
        // need the same handler for a tap to act as it does elsewhere.
        ClickListener.Get(stavePratice.Object).onClick = OnVideoContentClick;
        ClickListener.Get(stavePratice.Object.getChildByName("videoContent")).onClick = OnVideoContentClick;
        EventTriggerListener.Get(_videoSeekSlider.Object).onPointerDown = (_, _) => OnSliderPointerDown();
        branchTimelineLayer.setGameObjectClick(onContentClick);
        ClickListener.Get(helpButtonObj).onClick = _ => OnHelpButtonClick();
    }

    protected override void OnFirstFrame()
    {
        GA.Event("home-400");
        inclassTime = TimeUtil.TimeUtil.currentMillisecond();
        org_lessonStarTime = TimeUtil.TimeUtil.getTimeStamp();
    }

    /// <summary>Once while it stands there: a finger on the slider asks with each movement.</summary>
    protected void Tip(string text)
    {
        // Only the latest text is remembered. The same text is dropped until the toast's lifetime
        // has passed, while a different one shows at once and takes its place: A, B, A in quick
        // succession shows three tips, A, A, A just one.
        if (text == lastTip.Text && Time.Now < lastTip.Until) return;
        lastTip = (text, Time.Now + SystemTipsUI.ToastManager.ToastParamer.toastArray_deathTime);
        Tipsmanager.ShowTips(TipType.TipType_none, Object, text);
    }

    (string Text, double Until) lastTip;

    protected override void OnEnabled()
    {
        openTouch = true;
        // Paired with OnDisabled, so that a disabled screen doesn't answer the device's button and
        // enabling it again doesn't subscribe twice.
        BLEHelper.instance.onDevicePlayButtonPressed += OnDevicePlayButtonPressed;
    }

    protected override void OnDisabled()
    {
        KeepPlace();
        BLEHelper.instance.onDevicePlayButtonPressed -= OnDevicePlayButtonPressed;
    }

    void IInterruptible.Interrupt() => Pause(true);

    void IInterruptible.Follow(bool isInFront)
    {
        if (isInFront)
        {
            // In milliseconds, from the moment stored on leaving: away at 10000 and back at 25000
            // gives 15000.
            onApplicationPauseDuration = TimeUtil.TimeUtil.currentMillisecond() - wentAwayAt;
            AudioProcess.resetAudioSession(12);
            AudioProcess.start();
            return;
        }
        CLog.i(_tag, "OnApplicationPause");
        Pause(false);
        // Going on is left to this callback, which runs once the recorder's decision is known. A
        // practice resumes only if the app isn't running in the background by then; the controls
        // are brought back in either case.
        ScreenRecorder.WaitForDecision(() =>
        {
            CLog.i(_tag, $"{ScreenRecorder.PermissionEvent} {stage}");
            if (stage.IsInPractice && !CMonoMonitor.isBackRun) BranchPlay(true);
            changeControlNodeStatus(true);
        });
        wentAwayAt = TimeUtil.TimeUtil.currentMillisecond();
        AudioProcess.pause();
    }

    protected override void OnDestroyed()
    {
        // Set first, so that whatever the steps below call can already tell that the screen is
        // going.
        isOnDestroy = true;
        StopAsking();
        ScreenRecorder.StopWaiting();
        BLEHelper.instance.TurnOffAllLight();
        Platform.NeverSleep = false;
        ClosePractice();
        freeAudio();
        if (lessonId != "") GA.PageEnd("课程页-" + lessonId);
        FreeORGContent();
        // Comes last and is caught: a player that fails to close is logged, and the rest of the
        // teardown has already been done.
        try { _mediaPlayer.CloseMedia(); }
        catch (Exception e) { CLog.Ex(_tag, "数据解析错误", e); }
    }

    // The ear, for practices

    protected void initAudio()
    {
        // Has the same condition as freeAudio. The two must stay alike, or the player would end a
        // hearing that belongs to the screen that opened it.
        if (!bAlone) return;
        HostSound.Begin(this, HostSound.Hearing | APMode.APMode_RecordStream);
        AudioProcess.setRecordVolumeCallback(recordVolumeCallback);
        // Measuring the volume serves only the lights that blink with it, so outside that mode the
        // setup ends with the callback registered. Within it, a BITPlayer also starts the volume
        // recording itself; other players just switch on the calculation.
        if (!BLEHelper.instance.isVolumeCosplaMode) return;
        if (this is BITPlayer) AudioProcess.startRecordVolume();
        AudioProcess.enableRecordVolumeCal(true);
    }

    /// <summary>
    /// The lights get the level lowered by 5, so a reading of 60 is passed on as 55.
    /// </summary>
    static void recordVolumeCallback(float data) => BLEHelper.instance.doLedBlink(data - 5);

    void freeAudio()
    {
        if (bAlone) HostSound.End(this);
    }
}
