using System.Globalization;
using com.quorble.Tuner;

namespace CSGames;

// The bars, which leave by themselves while the lesson plays, the drag across the video, and the way out.
public abstract partial class LessonPlayer
{
    const float BarSeconds = 3;
    /// <summary>Pixels that a finger travels before it moves the lesson, or no longer taps.</summary>
    const float LimitDisX = 66, LimitDisY = 32;
    /// <summary>Drags that begin nearer to the edge belong to the bars.</summary>
    const float SideEdge = 100, BarEdge = 240;
    /// <summary>From the tuner's usual place, where a game has its points or a button of its own.</summary>
    static readonly Vector2 belowGameButtons = new(0, -116);

    private protected GameControls gameCtrl;
    SceneObject tunerButton;
    Vector2 tunerPlace;

    /// <summary>What the bars, buttons and dots show now: the stage, and whether a game fills it.</summary>
    (LessonStage Stage, bool IsInGame) drawn;
    bool areDotsMoving;
    ClickGuard contentClicks;

    public virtual void OnPlayButtonClick()
    {
        if (!stage.IsRunning)
        {
            doPlay();
            return;
        }
        doPause();
        LittleGameBase.NoteChosenPause();
    }

    /// <summary>The button on the instrument. It starts nothing behind a panel, nor behind a tuner, which opens on the screen itself.</summary>
    void OnDevicePlayButtonPressed()
    {
        if (!PointerDispatcher.Current.IsUnderPanel(this) && Object.GetInChildren<TunerScene>() == null) OnPlayButtonClick();
    }

    protected void SetRunning(bool isRunning, bool movesDots) => (stage, areDotsMoving) = (stage with { IsRunning = isRunning }, movesDots);

    /// <summary>Once a frame, so that nobody sees the steps between two states.</summary>
    protected override void OnLateFrame()
    {
        var now = (stage, branchTimelineLayer.isInGame);
        if (now != drawn)
        {
            drawn = now;
            setPlayControlStatus(areDotsMoving);
        }
        if (controlContentNode.Active) ShowTitle();
    }

    void setPlayControlStatus(bool isAnimation)
    {
        CLog.i(_tag, $"setPlayControlStatus______________{stage.IsRunning} {isAnimation}");
        playButtonNode.setSpriteWithoutChangeSize(stage.IsRunning ? bitPauseSprite : bitPlaySprite);
        gameCtrl.Show(drawn.IsInGame ? stage.IsRunning : null);
        tunerButton.setPosition(!drawn.IsInGame ? tunerPlace : gameCtrl.Root.Active ? gameCtrl.Corner : tunerPlace + belowGameButtons);
        changeControlNodeStatus(controlContentNode.Active || !stage.IsRunning);
        _showAllBranchDot(!stage.IsRunning, isAnimation);
    }

    /// <summary>Over a game the bars show exactly while it is paused. Else they leave by themselves as long as something runs.</summary>
    protected void changeControlNodeStatus(bool bVisible)
    {
        CLog.i(_tag, "changeControlNodeStatus___________________" + bVisible);
        controlContentNode.Active = branchTimelineLayer.isInGame ? !stage.IsRunning : bVisible;
        if (IsORGTeacher) OnSetContentVisible(controlContentNode.Active);
        DropWaits(HideBars);
        DropWaits(RemoveBars);
        if (controlContentNode.Active && stage.IsRunning) After(BarSeconds, HideBars);
    }

    /// <summary>A press on them still counts. It has a second, since a thumb that rests there would keep them for good.</summary>
    void HideBars()
    {
        if (Touches.Count > 0 && UITools.IsClickUIObj(hit => hit.Transform.IsChildOf(controlContentNode.Transform))) After(1, RemoveBars);
        else RemoveBars();
    }

    void RemoveBars() => changeControlNodeStatus(false);

    /// <summary>The end of a drag is no tap.</summary>
    protected void OnVideoContentClick(SceneObject obj) { if (!hasTravelled) onContentClick(); }
    protected void onContentClick()
    {
        bool isSecondClick = contentClicks.IsSecondClick();
        // Where a lesson hides the bar with the play button.
        if (!bottomControlNode.Active && !stage.IsRunning) doPlay();
        else if (!isSecondClick) changeControlNodeStatus(!controlContentNode.Active);
    }

    protected void SetBottomControlNodeState(int showBottomProgressInt) => bottomControlNode.Active = showBottomProgressInt == 1;

    /// <summary>
    /// The title gives way to what a game asks, to the tuner's own, and to a caption or a metronome that the lesson has put at its place.
    /// </summary>
    void ShowTitle()
    {
        bool isInTheWay = branchTimelineLayer.isInGame || branchTimelineLayer.isTunerShowing
            || _bitResourceObjects.Values.Any(view => view is TipsText or Metronome or TunerView
                && view.isShowing() && LiesUnderTitle(view.GetGameObject()));
        titlePlate.Active = titleText.Object.Active = !isInTheWay;
    }

    bool LiesUnderTitle(SceneObject view)
    {
        Rect box = view.Rect.LocalRect, plate = titlePlate.Rect.LocalRect;
        Vector3 Corner(float x, float y) => titlePlate.Transform.ToLocalPoint(view.Transform.ToWorldPoint(new Vector3(x, y, 0)));
        Vector3 low = Corner(box.xMin, box.yMin), high = Corner(box.xMax, box.yMax);
        return low.x < plate.xMax && high.x > plate.xMin && low.y < plate.yMax && high.y > plate.yMin;
    }

    // Buttons of the bars

    void OnHelpButtonClick() => PanelManager.ShowPanel("GetHelpPanel", Transform.Parent, LessonData.Instance.courseData.teacherUserData);
    public void OnBlueButtonClick() => PanelManager.ShowPanel("BluePanel", Transform, true);

    public void OnTunerButtonClick()
    {
        // A second tap on the pause button, which has just left this place.
        if (gameCtrl.IsMoving) return;
        doPause();
        if (Instrument == InstrumentType.kalimba) CSceneManager.Open("KalimbaTunerScene", []);
        else OpenTuner();
        GA.Event("home-403");
    }

    protected virtual void OpenTuner() => UtilTools.ShowOnAlertCanvas(TunerScene.Open(Transform), 0);

    public void OnSpeedSliderValueChange(float value)
    {
        _speedText.Value = value.ToString("N1", CultureInfo.InvariantCulture) + "x";
        _bitPlaySpeed = value;
        // The player behind the control takes its speed by itself only.
        if (_mediaPlayer is MVideoPlayer adapter) adapter.setSpeed(value);
        else _mediaPlayer.PlaybackRate = value;
    }

    // A finger that travels across the video moves the lesson

    /// <summary>What a drag is for. Up and down means something else on other devices, so it never turns into a seek.</summary>
    enum AdjustMode { NULL = -1, Progress, Volume, Brightness }

    AdjustMode adjustMode = AdjustMode.NULL;
    /// <summary>Null when the finger went down elsewhere, on a panel for one.</summary>
    Vector2? pressedAt;
    bool isAdjusting, hasTravelled;
    /// <summary>A finger that began on a row or a score pushes that, and not the lesson.</summary>
    bool pushesRow;
    /// <summary>Where the lesson was, where it would go, and where the finger was when it began to count.</summary>
    float adjustStartPos, adjustEndPos, triggerOffX;

    protected void handleTouch()
    {
        if (Touches.Count == 0) return;
        // Two would enlarge the film. They often come down close together, as one tap does.
        if (Touches.All.Count > 1)
        {
            Hide(adjustTimeObj);
            (pressedAt, isAdjusting, hasTravelled) = (null, false, false);
            return;
        }
        Touch touch = Touches.At(0);
        switch (touch.Phase)
        {
            case TouchPhase.Began:
                (pressedAt, adjustMode, isAdjusting, hasTravelled) = (touch.Position, AdjustMode.NULL, false, false);
                pushesRow = UITools.IsClickUIObj(hit => hit.GetInParents<ScrollView>() is { IsRunning: true } row && (row.Horizontal || row.Vertical));
                break;
            case TouchPhase.Moved when pressedAt is { } from && touch.Position != from:
                Vector2 way = touch.Position - from;
                hasTravelled |= MathF.Abs(way.x) >= LimitDisX || MathF.Abs(way.y) >= LimitDisY;
                if (adjustMode == AdjustMode.NULL)
                    adjustMode = MathF.Abs(way.x) >= MathF.Abs(way.y) ? AdjustMode.Progress
                        : from.x >= Platform.ScreenWidth / 2f ? AdjustMode.Volume
                        : AdjustMode.Brightness;
                if (adjustMode == AdjustMode.Progress && !pushesRow && checkRect(from.x, from.y) && !stage.IsInPractice)
                    updateProgress(way.x);
                break;
            case TouchPhase.Ended or TouchPhase.Cancelled:
                Hide(adjustTimeObj);
                bool isMoved = isAdjusting && touch.Phase == TouchPhase.Ended;
                (pressedAt, adjustMode, isAdjusting, hasTravelled) = (null, AdjustMode.NULL, false, false);
                if (!isMoved) break;
                _videoSeekSlider.Value = adjustEndPos;
                Pause(true);
                break;
        }
    }

    static bool checkRect(float x, float y) =>
        x > SideEdge && x < Platform.ScreenWidth - SideEdge && y > BarEdge && y < Platform.ScreenHeight - BarEdge;

    /// <summary>Shows where the lesson would go: half of it for the width of the screen.</summary>
    void updateProgress(float off)
    {
        guide.Dismiss();
        if (!isAdjusting)
        {
            if (MathF.Abs(off) < LimitDisX) return;
            (isAdjusting, triggerOffX) = (true, off);
            adjustStartPos = _videoSeekSlider.Value;
            adjustTimeObj.Active = true;
        }
        adjustEndPos = Math.Clamp(adjustStartPos + (off - triggerOffX) / Platform.ScreenWidth * 0.5f, 0, 1);
        adjustTimeText.Value = TimeUtil.TimeUtil.millisSecToStr(ClockAt((int)(getDuration() * adjustEndPos)), 0, true);
    }

    // Leaving

    public void OnBackButton()
    {
        doPause();
        AskToLeave(null, () =>
        {
            // A game that was over has led on behind the question.
            if (stage.IsRunning) return;
            if (stage.IsInPractice) OnPlayButtonClick();
            else PlayWhenReady();
        });
    }

    /// <summary>Who has learned the lesson before is not asked.</summary>
    public void AskToLeave(Action leaving, Action stay)
    {
        Action leave = leaving + OnBackButtonClick;
        ForgetHomework();
        if (LessonData.Instance.completed || LessonCatalog.IsLearned(LessonData.Instance.lessonId))
        {
            leave();
            return;
        }
        SceneObject asked = PanelManager.ShowPanel(ILessonScreen.Question, Transform, new Dictionary<object, object>
        {
            [1] = (Action<int>)(button =>
            {
                if (this == null) return;
                if (button == 2) stay();
                else if (button == 1) leave();
            }),
        });
        // Nobody is kept in a lesson because a panel is missing.
        if (asked == null) leave();
    }

    /// <summary>Who leaves the lesson early is not led on to its homework.</summary>
    protected virtual void ForgetHomework()
    {
        const string OpenHomework = "TodayStudayOpenHomeWork";
        if (CEventManager.Instance.hasRegister(OpenHomework)) CEventManager.Instance.UnRegister(OpenHomework);
    }

    public void OnBackButtonClick()
    {
        postStudyTimeToServer();
        doPause();
        ScreenResolution.resetRealRatio();
        ImageLoader.Instance.clearMemoryCache();
        CSceneManager.BackScene();
        CEventManager.Instance.Send("BackCoursePage");
    }

    protected void goBackCallback()
    {
        AudioManager.Instance.PlaySoundEffect(SoundEffect.Open);
        OnBackButtonClick();
        ApplicationData.Instance.SetLessonType(MaterialType.e00_None);
        GA.Event("home-404");
    }
}
