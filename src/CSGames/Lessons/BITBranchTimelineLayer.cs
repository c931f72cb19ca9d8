using CSNotation;
using static CSAppScripts.ResourceType;

namespace CSGames;

/// <summary>Stands over the video with one practice at a time, and gives the lesson back with what became of it.</summary>
public sealed class BITBranchTimelineLayer : Component
{
    // Lent by the player
    [NotCopied] public SceneObject controlContentNodeObj, videoButtonObj, baseGameCtrlObj, backButtonObj;
    [NotCopied] public Action videoEndCallBack, onGamePauseClickAction, videoRecordButtonAction;
    [NotCopied] public Action<bool> onBranchPlayStatesChange;

    BITResource _curBITResource;
    IBITResourceObjectBase subBITObject;
    ResourceType subResourceType = ResourceType_Null;
    OnBranchBackCallBack onBranchBackCallBack;
    bool needPass, passed, isPlaying;
    // One of each kind, made when it is first needed
    BITQuiz bitQuiz;
    BITMusicalBasisGame bitMBGame;
    readonly Dictionary<ResourceType, IBranchPractice> practices = [];
    StavePractice stavePractice;

    SceneObject Node(string path) => Transform.Find(path)?.Object;

    protected override void OnCreated() => ClickListener.Get(Node("PassButton")).onClick = _ => onPass();

    protected override void OnFrame()
    {
        if (!AppConfig.isDebug || !Keys.WentDown("P")) return;
        passed = true;
        OnBackButtonClick(false, 0);
    }

    public BITResource GetBITResource() => _curBITResource;
    public bool isInGame => Object.Active && subResourceType == ResourceType_MusicalBasisGame;
    public bool isGamePlaying => isInGame && isPlaying;

    /// <summary>A tap beside the practice's own buttons.</summary>
    public void setGameObjectClick(Action action) => ClickListener.Get(Object).onClick = _ => action();

    // Opening

    /// <summary>For an event of the lesson.</summary>
    public void ShowSubObject(
        SceneObject parent, IBITResourceObject subObject, BITResource subResource, BITEvent bitEvent,
        OnBranchBackCallBack backCallback, int historyPassedTime, string materialId)
    {
        Open(parent, subObject, subResource, backCallback);
        Node("contentNode/BG1").Active = true;
        Node("PassButton").Active = true;
        SceneObject content = Node("contentNode");
        switch (subResourceType)
        {
            case ResourceType_Quiz:
                if (bitQuiz == null) bitQuiz = subObject as BITQuiz ?? BITQuiz.Create();
                subBITObject = bitQuiz;
                needPass = true;
                bitQuiz.endCallback = onQuizOKCallback;
                bitQuiz.resultCallback = PushAnswers;
                bitQuiz.ShowEvent(content, subResource, BITShowMode.BITShowMode_Branch, bitEvent);
                break;
            case ResourceType_MusicalBasisGame:
                needPass = true;
                Node("contentNode/BG1").Active = false;
                Node("PassButton").Active = false;
                LendToGame(subResource.sub_type);
                bitMBGame.ShowEvent(content, subResource, BITShowMode.BITShowMode_Branch, bitEvent);
                break;
            case var type when BranchPracticeKind.Of(type) is { } kind:
                if (!practices.TryGetValue(type, out IBranchPractice practice)) practices[type] = practice = subObject as IBranchPractice ?? kind.Create(subResource);
                subBITObject = practice;
                needPass = kind.NeedsPass(bitEvent.Branch);
                practice.OpenBranch(new BranchVisit
                {
                    Parent = content,
                    Resource = subResource,
                    Event = bitEvent,
                    HistoryPassedTime = historyPassedTime,
                    MaterialId = materialId,
                    Succeed = () => passed = true,
                    Leave = () => OnBackButtonClick(false, 0),
                    Finish = onQuizOKCallback,
                    Back = onNumberedScoreCallback,
                    PlayStateChanged = flag => onBranchPlayStatesChange?.Invoke(flag),
                    ChordResult = _ => { },
                });
                break;
            case var _ when subObject is CCStaveLayer layer:
                if (stavePractice == null) stavePractice = StavePractice.Create();
                needPass = bitEvent.Branch.HasRule;
                string lessonId = LessonData.Instance.getCurrentLessonId();
                stavePractice.ShowAsBranchTimeline(content, layer, subResource, bitEvent, onNumberedScoreCallback, lessonId, false);
                stavePractice.onBranchPlayStatesChange = flag => onBranchPlayStatesChange?.Invoke(flag);
                videoRecordButtonAction = stavePractice.OnVideoRecordButtonClick;
                break;
        }
    }

    void onNumberedScoreCallback(bool needsPass, bool hasPassed, bool timelineClick, int status)
    {
        passed = hasPassed;
        OnBackButtonClick(false, 0);
    }

    void Open(SceneObject parent, IBITResourceObject subObject, BITResource subResource, OnBranchBackCallBack backCallback)
    {
        Transform.SetParent(parent.Transform, false);
        Object.Active = true;
        Transform.SetLast();
        (_curBITResource, subBITObject, subResourceType, onBranchBackCallBack) = (subResource, subObject, subResource.type, backCallback);
        needPass = passed = isPlaying = false;
    }

    void LendToGame(int gameType)
    {
        if (bitMBGame == null) bitMBGame = BITMusicalBasisGame.Create(gameType);
        subBITObject = bitMBGame;
        (bitMBGame.baseGameCtrlObj, bitMBGame.backObj, bitMBGame.controlContentNodeObj) = (baseGameCtrlObj, backButtonObj, controlContentNodeObj);
        bitMBGame.onBranchPlayStatesChange = onBranchPlayStatesChange;
        bitMBGame.viddoEndCallBack = () => videoEndCallBack?.Invoke();
        bitMBGame.onGamePauseClickAction = () => onGamePauseClickAction?.Invoke();
        bitMBGame.endCallback = onQuizOKCallback;
        bitMBGame.resultCallback = gameResultCallback;
        videoRecordButtonAction = () =>
        {
            Action record = BITMusicalBasisGame.videoRecordButtonAction;
            BITMusicalBasisGame.videoRecordButtonAction = null;
            record?.Invoke();
        };
    }

    void PushAnswers(string answers) => APIRequest.Create()
        .Send(APIRequest.kHttpMethodGET, "students/play_score/" + PracticeResults.Text(_curBITResource.id), new()
        {
            ["pass_cut"] = "1",
            ["lesson_id"] = LessonData.Instance.getCurrentLessonId(),
            ["result_data"] = answers,
        }, (_, _, _) => { });

    // Running

    public void BranchPlay()
    {
        isPlaying = true;
        if (subBITObject is CCStaveLayer) stavePractice.BranchPlay();
        else setBranchRecognizeEnable(true);
        if (subResourceType == ResourceType_MusicalBasisGame && bitMBGame != null) bitMBGame.BranchPlay(false);
        if (subBITObject is IBranchPractice practice) practice.BranchPlay();
    }

    public void BranchPause()
    {
        isPlaying = false;
        if (subBITObject is CCStaveLayer) stavePractice.BranchPause();
        else setBranchRecognizeEnable(false);
        if (subResourceType == ResourceType_MusicalBasisGame && bitMBGame != null) bitMBGame.BranchPause();
        if (subBITObject is IBranchPractice practice) practice.BranchPause();
    }

    public void setBranchRecognizeEnable(bool flag) => (subBITObject as IBITResourceRecognizeObject)?.setRecognizeEnable(flag);

    /// <summary>The practice from its beginning.</summary>
    public void Restart()
    {
        if (subBITObject is BITQuiz quiz) quiz.replay();
        else if (subBITObject is BITMusicalBasisGame game) game.replay();
        else if (subBITObject is IRestartablePractice practice) practice.Reset();
        else if (subBITObject is CCStaveLayer) stavePractice.OnReplayButtonClick();
    }

    // Closing

    public void OnBackButtonClick(bool timelineClick, int passStatus)
    {
        Hidden();
        onBranchBackCallBack?.Invoke(needPass, passed, timelineClick, passStatus);
    }

    public void Hidden()
    {
        CancelCalls();
        if (stavePractice != null && stavePractice.Object.Active) stavePractice.Hidden();
        if (subBITObject.IsAlive())
        {
            subBITObject.BITPause(null, true);
            subBITObject.Hidden();
        }
        isPlaying = false;
        Object.Active = false;
    }

    void onPass()
    {
        needPass = passed = true;
        OnBackButtonClick(false, 0);
        needPass = false;
    }

    void onQuizOKCallback()
    {
        passed = true;
        OnBackButtonClick(false, 0);
    }

    /// <summary>The lowest modes mean that the game is not done yet.</summary>
    void gameResultCallback(
        int status, int score, int level, int passCut, int allCut, int mode, string jsonData, string liveResultData,
        int contentType, int integral)
    {
        passed = true;
        if (mode >= -10) OnBackButtonClick(false, status);
        else CLog.i("BITBranchTimelineLayer", "gameResultCallback_______________________" + mode);
    }
}
