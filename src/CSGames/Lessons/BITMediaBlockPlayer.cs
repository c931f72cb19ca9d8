/*
 * Sets up the player for lessons made of blocks and adapts what the base class does around them.
 * Adaptive and SetUpVideo fit the bars and the film to the device, and Init reads the scene's
 * parameters and, only in play mode, asks for the lesson. The remaining overrides decide what is
 * kept, reported and offered at the end, with fewer reports in the preschool edition. The tests
 * for shown kinds and practices are the rule by which the other code chooses how a block is
 * started.
 */
using com.quorble.Tuner;
using static CSAppScripts.ResourceType;

namespace CSGames;

/// <summary>
/// Plays a lesson that is a list of blocks: videos, pictures, sounds and practices. Each block has one event, and the current event is
/// the block on the screen. Nothing follows by itself: the play button, a practice's end, the step buttons and the slider move on.
/// </summary>
public sealed partial class BITMediaBlockPlayer : LessonPlayer
{
    const string tag_ = nameof(BITMediaBlockPlayer);
    const float PadVideoY = 125;

    /// <summary>
    /// Found in Adaptive and hidden in Init, so Adaptive has to run first.
    /// </summary>
    SceneObject audioBtnObj;
    Button reStartButtonBtn;

    static bool IsPreschool => ApplicationData.Instance.appType == Appersion.InstitutionPreschoolEdition;
    static bool IsSquarish => PlatformUtil._isIpad || PlatformUtil.isLearningMachine();
    /// <summary>The kinds that the lesson's own screen shows, beside videos.</summary>
    static bool IsShown(ResourceType type) => type is ResourceType_Image or ResourceType_Audio or Resourcetype_ImageAndAudio;
    /// <summary>
    /// Everything that is neither video, picture nor sound, so a kind that is newly added counts as
    /// a practice until IsShown names it.
    /// </summary>
    static bool IsPractice(ResourceType type) => type != ResourceType_Video && !IsShown(type);

    protected override string RestartButtonPath => "controlContentNode/bottomNode/reStartButton";
    protected override string ProgressKey => LessonCatalog.ProgressKey(LessonData.Instance.lessonId);
    /// <summary>Anything earlier belongs to the block before.</summary>
    protected override int EarliestPlace(int now) => GetCurRes().timeNode;

    protected override void SetUpVideo()
    {
        videoDisplayUI.ScaleMode = VideoScale.Fit;
        UiRect video = videoDisplayUI.Object.Rect;
        video.AnchorMin = video.AnchorMax = new(0.5f, 0.5f);
        // The frame is 1334 wide and as high as the screen, and the film is fitted inside it. The
        // size is also kept in videoDisplayUISize.
        video.SizeDelta = videoDisplayUISize = new(1334, ScreenResolution.height);
        MoveVideo(0, 0);
    }

    /// <summary>
    /// Only 0, the resting place, is replaced by 125 on squarish screens; any other height is
    /// passed on unchanged. Callers can ask for 0 without knowing the device.
    /// </summary>
    protected override void MoveVideo(float y, float seconds) => base.MoveVideo(y == 0 && IsSquarish ? PadVideoY : y, seconds);

    protected override void Adaptive()
    {
        audioBtnObj = Node("objectContentNode/AudioBtn");
        if (!IsSquarish) audioBtnObj.setPosition(-183, -55);
        // The slim bars win over the adjustment for the long phone screen: an institution or
        // preschool edition never reaches the second branch.
        if (IsInstitution || IsPreschool) UseSlimBars(110, 230, 5);
        else if (UI00.UIBase.o_isIphoneX)
        {
            bottomControlNode.Rect.SizeDelta = new(bottomControlNode.Rect.SizeDelta.x, 90);
            // Measured after the bar has got its new size. With a height of 90 the slider comes to
            // 35 - 45 = -10.
            _videoSeekSlider.Object.setPositionY(35 - bottomControlNode.Rect.Size.y / 2);
        }
    }

    protected override void resetVideoSubtitlesText() => videoSubtitlesText.Object.setPositionY(UI00.UIBase.o_isIphoneX ? 30 : 0);

    protected override void Init()
    {
        reStartButtonBtn = reStartButtonObj.Get<Button>();
        reStartButtonObj.Active = true;
        // Works on the button fetched above, so it cannot be called earlier.
        OfferRestart(false);
        Hide(audioBtnObj, _speedSlider.Object);
        branchTimelineLayer.ShowsEveryView = true;
        // Dragging changes the value many times; the sound button is put right once, when the
        // finger leaves the slider.
        EventTriggerListener.Get(_videoSeekSlider.Object).onPointerUp = (_, _) => OnSliderPointerUp();
        lessonId = CSceneManager.GetStrParams("lessonId");
        materialId = CSceneManager.GetStrParams("materialId");
        courseId = CSceneManager.GetStrParams("courseId");
        // The other ways to open a lesson leave their traces, but play nothing here.
        switch (CSceneManager.GetParams("mode"))
        {
            case null:
                Preferences.Delete("bitJSON");
                Preferences.Delete("recordPath");
                break;
            case "preview":
                isPreview = true;
                break;
            case "local":
                titleText.Value = CSceneManager.GetStrParams("lessonName");
                LessonData.Instance.lessonId = lessonId = "600";
                break;
            case "play":
                playGameType = CSceneManager.GetStrParams("playGameMode");
                isPreview = CSceneManager.GetStrParams("preview") == "1";
                bIsTeacher = true;
                // The event list is made before the request, so that it exists when the answer is
                // handled.
                CreateEventList();
                AskForLesson();
                break;
        }
    }

    protected override void OpenTuner() =>
        CSceneManager.Open(TunerScene.TemplateName, "instrument_type=" + ApplicationData.Instance.instrumentTypeString);

    protected override void ForgetHomework() { }

    // The end

    /// <summary>The service has heard of the lesson when its last practice was passed.</summary>
    protected override void ReportEnd() => OnStudentLessonCompleted("", "");
    /// <summary>
    /// A practice in the last block does not hold up the end, since no block follows it.
    /// </summary>
    protected override bool IsPracticeInTheWay => base.IsPracticeInTheWay && !IsLastBlock;
    protected override bool EndsWithCoins(MaterialType type) => (int)type <= 13 && base.EndsWithCoins(type);

    /// <summary>
    /// MarkSeen calls this after each newly seen picture or sound; in the preschool edition the
    /// call ends here and no completion is sent.
    /// </summary>
    protected override void checkAndSendLessonComplete()
    {
        if (!IsPreschool) base.checkAndSendLessonComplete();
    }

    protected override void postStudyTimeToServer()
    {
        if (!IsPreschool) base.postStudyTimeToServer();
    }

    /// <summary>
    /// The state is set before the reset, which reads _curEventIndex. A picture at the start is
    /// then shown again, and the play button fires block 0 because _isPlayCurIndex is true.
    /// </summary>
    protected override void playAgainCallback()
    {
        (_curEventIndex, _curPlayTime, _isPlayCurIndex) = (0, 0, true);
        resetObjectsStatus(0);
    }

    public void goNextLessonCallback()
    {
        AudioManager.Instance.PlaySoundEffect(SoundEffect.Open);
        GA.Event("home-405");
        string next = LessonData.Instance.next_lesson_id;
        // Null, an empty id and "0" all mean that there is no next lesson, and the tap then has
        // only its sound and its count.
        if (next is null or "" or "0") return;
        // The checks go from login to a running download to the network; only on a carrier's
        // network is the user asked before loading.
        if (!UserHelper.Instance.isLogin) PanelManager.ShowPanel("LoginPanel", Transform.Parent, "BackScene");
        else if (LessonDownloadManager.Instance.isDownloading) Tip("已经有课程正在下载，请稍后再试。");
        else if (Platform.Network != NetworkKind.Carrier) loadResource(next, false);
        else PanelManager.ShowDialogPanel(Decide, "提示", "当前在非WIFI网络环境，继续下载课件将消耗流量", "继续下载", "取消", Object);

        void Decide(int button)
        {
            // The answer comes later, when the player may already be gone, so both the first
            // button and the player's existence are checked.
            if (button == 1 && this != null) loadResource(next, false);
        }
    }

    public void goOpenDiplomaCallback()
    {
        AudioManager.Instance.PlaySoundEffect(SoundEffect.Open);
        ScreenResolution.resetRealRatio();
        CSceneManager.BackScene();
        PanelManager.ShowPanel("DiplomaPanel");
    }
}
