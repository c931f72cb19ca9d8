/*
 * Opens one practice at a time over the lesson video and reports back how it ended. ShowSubObject
 * and ShowPractice build a BranchVisit and pass it to Open, which resets the state and lets
 * ShowView pick the view by resource type; whatever can't be shown ends in Fail, where the skip
 * button still leads on. Practices report through the callbacks of the visit, which set passed and
 * mostly end in OnBackButtonClick. That hides the layer and hands needPass, passed and a status to
 * the opener. Views are kept and reused between visits.
 */
using com.quorble.Tuner;
using static CSAppScripts.BITShowMode;
using static CSAppScripts.ResourceType;
using Frame = CSGames.BranchPracticeKind.Frame;

namespace CSGames;

/// <summary>Stands over the video with one practice at a time, and gives the lesson back with what became of it.</summary>
public sealed partial class BITBranchTimelineLayer : Component, IPointerDown
{
    const string tag = nameof(BITBranchTimelineLayer);
    /// <summary>The pass status of a practice that could not be shown: the lesson may go on, but nothing was passed.</summary>
    public const int NotOpened = -1;

    // Lent by the player
    [NotCopied] public SceneObject controlContentNodeObj, videoButtonObj, baseGameCtrlObj, backButtonObj;
    [NotCopied] public Action videoEndCallBack, onGamePauseClickAction, videoRecordButtonAction;
    [NotCopied] public Action<bool> onBranchPlayStatesChange, onChosen;

    /// <summary>For whoever opened the practice on the screen: it was passed and still stands there.</summary>
    [NotCopied] public Action successCallback;
    /// <summary>Likewise: the answers of a quiz from the list.</summary>
    [NotCopied] public Action<string> quizResultCallback;

    [TemplateField] SceneObject contentNode, backgroundNode, backgroundNode1, backgroundNode2, passButton;

    BITResource _curBITResource;
    /// <summary>
    /// The view on the screen, or null after a failure. It also tells whether a kept practice is
    /// the one now showing.
    /// </summary>
    IBITResourceObjectBase subBITObject;
    ResourceType subResourceType = ResourceType_Null;
    OnBranchBackCallBack onBranchBackCallBack;
    /// <summary>
    /// needPass says that the lesson asks for a pass, passed that one was reached or skipped to,
    /// and hasFailed that the practice could not be shown. Open clears them for each visit.
    /// </summary>
    bool needPass, passed, hasFailed;
    // One of each kind, made when it is first needed
    BITQuiz bitQuiz;
    BITMusicalBasisGame bitMBGame;
    readonly Dictionary<ResourceType, IBranchPractice> practices = [];

    /// <summary>In a lesson of blocks a caption or a metronome has its turn here too.</summary>
    public bool ShowsEveryView { get; set; }
    public bool isInGame => Object.Active && !hasFailed && subResourceType == ResourceType_MusicalBasisGame;
    public BITResource GetBITResource() => _curBITResource;

    protected override void OnCreated()
    {
        ClickListener.Get(passButton).onClick = _ => onPass();
        SetUpTunerNodes();
        if (UI00.UIBase.o_isIphoneX) passButton.setPositionX(-90);
        if (!PlatformUtil._isIpad) passButton.setPositionY(-90);
    }

    protected override void OnFrame()
    {
        if (AppConfig.isDebug && Keys.WentDown("P")) onQuizOKCallback();
    }

    /// <summary>A tap beside the practice's own buttons.</summary>
    public void setGameObjectClick(Action action) => ClickListener.Get(Object).onClick = _ => action();

    /// <summary>A thumb that lies on the ground, which listens for taps, plays nothing.</summary>
    public void OnPointerDown(PointerEvent e)
    {
        if (e.Dragged == null) Touches.Rest(e.Id);
    }

    // Opening

    /// <summary>For an event of the lesson.</summary>
    public void ShowSubObject(
        SceneObject parent, IBITResourceObject subObject, BITResource subResource, BITEvent bitEvent,
        OnBranchBackCallBack backCallback, int historyPassedTime, string materialId)
    {
        // A combined lesson has no material of its own.
        this.materialId = string.IsNullOrEmpty(materialId) ? PracticeResults.Text(subResource.id) : materialId;
        // Visit copies materialId, so the field has to be set first.
        Open(parent, subObject, backCallback, Visit(subResource, bitEvent, 0, historyPassedTime));
    }

    /// <summary>For a practice of a list, where no rule holds.</summary>
    public void ShowPractice(SceneObject parent, IBITResourceObject subObject, BITResource subResource,
        OnBranchBackCallBack backCallback, int mode)
    {
        materialId = PracticeResults.Text(subResource.id);
        Open(parent, subObject, backCallback, Visit(subResource, null, mode, 0));
    }

    /// <summary>
    /// Callbacks wrapped in a lambda look up the player's delegate when they fire, while values
    /// such as IsOnLive are taken as they stand at opening. A null event marks a practice from a
    /// list.
    /// </summary>
    BranchVisit Visit(BITResource resource, BITEvent? bitEvent, int mode, int historyPassedTime) => new()
    {
        Parent = resource.type == ResourceType_Tuner && bitEvent != null ? backgroundNode2 : contentNode,
        Resource = resource,
        Event = bitEvent,
        Mode = mode,
        HistoryPassedTime = historyPassedTime,
        MaterialId = materialId,
        Succeed = OnSuccess,
        Leave = onPlayNextClick,
        Finish = onQuizOKCallback,
        Back = onNumberedScoreCallback,
        PlayStateChanged = flag => onBranchPlayStatesChange?.Invoke(flag),
        ChordResult = OnChordResult,
        Backgrounds = (backgroundNode1, backgroundNode2),
        GuideVideo = mediaPlayer,
        IsOnLive = isOnLive,
    };

    /// <summary>
    /// Clears successCallback and quizResultCallback, so an opener that wants them must set them
    /// after this returns.
    /// </summary>
    void Open(SceneObject parent, IBITResourceObject subObject, OnBranchBackCallBack backCallback, BranchVisit visit)
    {
        Transform.SetParent(parent.Transform, false);
        Object.Active = true;
        Transform.SetLast();
        (_curBITResource, subBITObject, subResourceType, onBranchBackCallBack) =
            (visit.Resource, subObject, visit.Resource.type, backCallback);
        (successCallback, quizResultCallback) = (null, null);
        needPass = passed = hasFailed = false;
        ShowFrame(Frame.PaperAndSkip);
        // An exception while opening becomes a failed practice, so the learner still gets a skip
        // button and the lesson isn't stuck.
        try { ShowView(subObject, visit); }
        catch (Exception e)
        {
            CLog.Ex(tag, $"The practice {visit.Resource.id} could not be opened.", e);
            Fail();
        }
        // Has to follow ShowView, which sets needPass for a quiz or a game even when it comes from
        // a list. There it becomes false again.
        needPass &= visit.Event != null;
    }

    /// <summary>
    /// The order decides: damaged material fails before any view sees it, and quiz, game and the
    /// known kinds come before the plain views. In a lesson, a plain view appears only with
    /// ShowsEveryView, and a text not even then; from a list it is shown in any case.
    /// </summary>
    void ShowView(IBITResourceObject subObject, BranchVisit visit)
    {
        if (!PracticeMaterial.IsPlayable(visit.Resource))
        {
            CLog.E(tag, $"The material of the practice {visit.Resource.id} is missing or damaged.");
            Fail();
        }
        else if (subResourceType == ResourceType_Quiz) ShowQuiz(subObject, visit);
        else if (subResourceType == ResourceType_MusicalBasisGame) ShowGame(visit);
        else if (BranchPracticeKind.Of(subResourceType) is { } kind) ShowKind(kind, subObject, visit);
        else if (subObject == null) Fail();
        else if (subObject is BITVideoPlayer video)
        {
            Show(video, visit);
            video.Play();
        }
        else if (visit.Event == null || ShowsEveryView && subResourceType != ResourceType_Text) Show(subObject, visit);
    }

    void Show(IBITResourceObjectBase view, BranchVisit visit)
    {
        // Set before showing, so that Fail can hide this view if showing throws.
        subBITObject = view;
        if (visit.Event is { } bitEvent) view.ShowEvent(contentNode, visit.Resource, BITShowMode_Branch, bitEvent);
        else view.Show(contentNode, visit.Resource, BITShowMode_Branch);
    }

    void ShowKind(BranchPracticeKind kind, IBITResourceObject subObject, BranchVisit visit)
    {
        // The tuner of the other instruments would put a guitar's scale under the teacher.
        if (practices.GetValueOrDefault(subResourceType) is TunerLand and not TunerLandGuitar && visit.Resource.data is TunerData { type: 0 })
            practices.Remove(subResourceType);
        // A practice kept from before wins over the one handed in, and a new one is made only when
        // both are missing.
        IBranchPractice practice = practices.GetValueOrDefault(subResourceType)
            ?? subObject as IBranchPractice ?? kind.Create?.Invoke(visit.Resource);
        if (practice == null)
        {
            Fail();
            return;
        }
        subBITObject = practices[subResourceType] = practice;
        needPass = visit.Event is { } bitEvent && kind.NeedsPass(bitEvent.Branch);
        // Must come before OpenBranch, since the kalimba's frame rewrites the resource's data.
        ShowFrame(kind.Around);
        if (subResourceType == ResourceType_Chord) coins.BeginVisit(materialId);
        practice.OpenBranch(visit);
    }

    void ShowQuiz(IBITResourceObject subObject, BranchVisit visit)
    {
        if (bitQuiz == null) bitQuiz = subObject as BITQuiz ?? BITQuiz.Create();
        needPass = true;
        bitQuiz.endCallback = onQuizOKCallback;
        // In a lesson the answers go to the service. From a list they go to quizResultCallback,
        // looked up only when they come, because the opener sets it after opening.
        bitQuiz.resultCallback = visit.Event != null ? PushAnswers : answers => quizResultCallback?.Invoke(answers);
        Show(bitQuiz, visit);
    }

    void ShowGame(BranchVisit visit)
    {
        if (bitMBGame == null) bitMBGame = BITMusicalBasisGame.Create(visit.Resource.sub_type);
        needPass = true;
        ShowFrame(Frame.Nothing);
        (bitMBGame.baseGameCtrlObj, bitMBGame.backObj, bitMBGame.controlContentNodeObj) =
            (baseGameCtrlObj, backButtonObj, controlContentNodeObj);
        (bitMBGame.onBranchPlayStatesChange, bitMBGame.onChosen) = (onBranchPlayStatesChange, onChosen);
        // Looked up at the call, unlike the two delegates copied above, which the player must have
        // set before the game is opened.
        bitMBGame.viddoEndCallBack = () => videoEndCallBack?.Invoke();
        bitMBGame.onGamePauseClickAction = () => onGamePauseClickAction?.Invoke();
        bitMBGame.endCallback = onQuizOKCallback;
        bitMBGame.resultCallback = gameResultCallback;
        // Takes the game's pending action and clears it before running it, so a second press
        // doesn't repeat it and one set meanwhile is kept.
        videoRecordButtonAction = () =>
        {
            Action record = BITMusicalBasisGame.videoRecordButtonAction;
            BITMusicalBasisGame.videoRecordButtonAction = null;
            record?.Invoke();
        };
        Show(bitMBGame, visit);
    }

    void ShowFrame(Frame frame)
    {
        backgroundNode.Active = false;
        backgroundNode1.Active = passButton.Active = frame != Frame.Nothing;
        ShowTunerNodes(frame);
    }

    /// <summary>
    /// The extra background goes on last because ShowFrame switches it off. The skip button then
    /// leaves with NotOpened instead of 0.
    /// </summary>
    void Fail()
    {
        if (subBITObject.IsAlive()) subBITObject.Hidden();
        (subBITObject, hasFailed) = (null, true);
        ShowFrame(Frame.PaperAndSkip);
        backgroundNode.Active = true;
    }

    // Running

    public void BranchPlay()
    {
        setBranchRecognizeEnable(true);
        if (subBITObject is BITMusicalBasisGame game) game.BranchPlay(false);
        // A resumed countdown starts again from its full length.
        if (nextNode.Active || rightNextBtnObj.Active) BeginCountdown();
    }

    public void BranchPause()
    {
        setBranchRecognizeEnable(false);
        if (subBITObject is BITMusicalBasisGame game) game.BranchPause();
        StopRoutine(nextCountdown);
    }

    public void setBranchRecognizeEnable(bool flag)
    {
        // A practice kept from an earlier visit must not start listening, so it has to be the one
        // on the screen. After a failure nothing matches.
        if (!practices.TryGetValue(subResourceType, out IBranchPractice practice) || practice != subBITObject) return;
        if (flag) practice.BranchPlay();
        else practice.BranchPause();
    }

    /// <summary>A drum or staff practice from its beginning.</summary>
    public void Restart() => (subBITObject as IRestartablePractice)?.Reset();

    // Closing

    public void OnBackButtonClick(bool timelineClick, int passStatus)
    {
        // Hiding comes first, so the callback may open the next practice on this same layer
        // without having it hidden again.
        Hidden();
        onBranchBackCallBack?.Invoke(needPass, passed, timelineClick, passStatus);
    }

    public void Hidden()
    {
        // A layer already closed is left alone, so the view isn't paused and hidden twice.
        if (!Object.Active) return;
        StopRoutine(nextCountdown);
        CloseResultPanel();
        if (subBITObject.IsAlive())
        {
            subBITObject.BITPause(null, true);
            subBITObject.Hidden();
        }
        Object.Active = false;
    }

    /// <summary>
    /// Skipping counts as needed and passed: the opener gets true, true and status 0, or -1 if the
    /// practice had failed.
    /// </summary>
    void onPass()
    {
        needPass = passed = true;
        OnBackButtonClick(false, hasFailed ? NotOpened : 0);
    }

    /// <summary>
    /// A listener takes over and the layer stays open; a tuner offers the way on with its
    /// countdown. Otherwise the pass is only noted until something closes the layer.
    /// </summary>
    void OnSuccess()
    {
        if (this == null) return;
        passed = true;
        if (successCallback != null) successCallback();
        else if (isTunerShowing) OfferNext();
    }

    /// <summary>
    /// Leaves passed as it is, so going on before a success reports false.
    /// </summary>
    void onPlayNextClick() => OnBackButtonClick(false, 0);

    void onQuizOKCallback()
    {
        passed = true;
        OnBackButtonClick(false, hasFailed ? NotOpened : 0);
    }

    /// <summary>
    /// Of the four values only hasPassed is used; the opener gets this layer's own needPass, with
    /// false and 0 for the last two.
    /// </summary>
    void onNumberedScoreCallback(bool needsPass, bool hasPassed, bool timelineClick, int status)
    {
        passed = hasPassed;
        OnBackButtonClick(false, 0);
    }

    void gameResultCallback(
        int status, int score, int level, int passCut, int allCut, int mode, string jsonData, string liveResultData,
        int contentType, int integral) => TakeResult(status, mode);

    /// <summary>The lowest modes mean that the practice is not done yet.</summary>
    void TakeResult(int status, int mode)
    {
        passed = true;
        // Mode -10 still closes the layer, while -11 leaves it open with the pass already noted.
        if (mode >= -10) OnBackButtonClick(false, status);
        else CLog.i(tag, "gameResultCallback_______________________" + mode);
    }
}
