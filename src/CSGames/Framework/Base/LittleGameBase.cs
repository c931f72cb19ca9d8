namespace CSGames;

public enum LittleGameMode { None = -1, In_Class = 0, Homework = 1, TestLibrary = 2, MiniGame = 3, AISingMusic = 4 }

/// <summary>How the sight-singing host runs a game.</summary>
public enum AISingMusic { none = 0, composeSingMusic = 2, singMusic = 14, modelMusic = 93, readMusic = 99 }

/// <summary>
/// Base of every mini-game. A game takes its material in <see cref="_InitData"/>, starts and stops when the host says so,
/// and reports its end with <see cref="GameEnd"/> or <see cref="_onResultCallback"/>. See docs/add-a-game.md.
/// </summary>
public abstract partial class LittleGameBase : Component
{
    const string tag_ = "LittleGameBase";

    public string _tag = "";
    public string jsonDataStr { get; private set; } = "";
    /// <summary>The same, read.</summary>
    [NotCopied] public GameMaterial Material { get; private set; } = GameMaterial.Read("");
    public LGameData baseData = new();
    public LGameInfo gameInfo;
    public Dictionary<string, LittleGamePartBase> typeName_partDic = [];
    public LittleGamePartBase[] _partArr = [];

    // From the material

    public bool isShowMeasurelLine, isHideEmpty, isPictureRecording, isUseVirtualirtualInstruments;
    public float musicHeight;
    public int integral, showIntegralTime, isSection, isCustomCursor;
    [NotCarried] public int isAssociatedWithThePrevious;
    [NotCarried] public bool isGuitar;
    public string guide_video_url = "", GuideAudioPath = "";

    // From the host

    public LittleGameMode littleGameMode = LittleGameMode.None;
    [NotCarried] public AISingMusic aiSingMusic = AISingMusic.none;
    public BITResource curBitResource;
    public bool isInCourse, ishaveGuideAudio;
    /// <summary>The rest of a lesson, or the next game of a run, comes only after this one's result.</summary>
    public bool isResultAwaited;

    // The games' own

    /// <summary>
    /// Nothing moves and no touch counts: the host has paused the game or has not begun it, or the game rests by itself, as when it is over.
    /// </summary>
    [NotCopied] public bool IsPaused { get; protected set; } = true;
    /// <summary>The child has paused the game by a button, and no other window or screen has. Until it goes on.</summary>
    [NotCopied] protected bool IsPauseChosen { get; private set; }
    /// <summary>After another window the child plays it on by itself. A question before the round is not play yet.</summary>
    public virtual bool WaitsAfterWindow => false;
    /// <summary>Some games begin with their material. A guide, or a question, holds them back until their host plays them.</summary>
    protected virtual bool IsUnderWay => false;
    public bool isPlayGame;
    [NotCarried] public bool isUpToStandard = true;
    public float videoDuration;
    public int moreTimes, curMode, tipType = 1;
    public SceneObject uploadingObj;
    public Text uploadingText;
    public Slider progressSlider;
    public string uploadingTipStr = "正在上传...", message = "";

    // What a game writes

    /// <summary>Takes the material; the pictures may come later. Also called when the child plays again.</summary>
    protected abstract void _InitData(JsonNode node);
    /// <summary>Starts, or goes on after a pause.</summary>
    protected virtual void _BranchPlay() { }
    protected virtual void _BranchPause() { }
    /// <summary>The host leaves the game.</summary>
    protected virtual void _BranchBack() { }
    /// <summary>The host has registered all its callbacks.</summary>
    public virtual void setCallbackDone() { }
    protected virtual void _OnApplicationPause(bool paused) { }

    // What a game calls

    public void log(string text) => CLog.i(_tag, text);
    public void logError(string text) => CLog.E(_tag, text);

    [NotCopied]
    public bool isHomeWork
    {
        get => littleGameMode == LittleGameMode.Homework;
        set => Platform.Log(LogKind.Error, $"isHomeWork...错误的设置.......{value}..");
    }

    [NotCopied] public bool isReplayKit { get => isReplayKitAll; set => isReplayKitAll = value; }
    public void SetTipType(int type) => tipType = type;

    public void InitData(JsonNode node)
    {
        log("InitData()");
        MemoryCheck(this);
        (IsPaused, IsPauseChosen, IsRoundOver) = (true, false, false);
        AbandonReading();
        offeredRound = null;
        _partArr = LittleGamePartFactory.Create(this, node, ref typeName_partDic);
        _InitData(node);
    }

    public void BranchPlay()
    {
        log("BranchPlay()");
        // A host's delayed start may come while the game shows its guide video.
        if (isGuideOpen || IsRoundOver && !RepeatsResult) return;
        foreach (LittleGamePartBase part in _partArr)
        {
            if (!part.OnPlay()) continue;
            CLog.E(tag_, "BranchPlay()..._partArr....程序中断......" + part.GetType().FullName);
            if (IsUnderWay)
            {
                IsPaused = true;
                _BranchPause();
            }
            return;
        }
        IsPaused = false;
        BadMaterial.Guard(this, _BranchPlay);
        IsPauseChosen = false;
    }

    public void BranchPause()
    {
        log("BranchPause()");
        IsPaused = true;
        foreach (LittleGamePartBase part in _partArr) part.OnPause();
        _BranchPause();
    }

    /// <summary>A first part that runs by itself goes on when the child has said whether to be filmed.</summary>
    public void RestForQuestion()
    {
        if (IsUnderWay) _BranchPause();
    }

    public void BranchBack()
    {
        log("BranchBack()");
        IsPaused = true;
        foreach (LittleGamePartBase part in _partArr) part.OnBack();
        _BranchBack();
    }

    /// <summary>
    /// Hands the result to the host. One result for each round; that of a game which is no longer on show is dropped, unless it counts
    /// without the child (<see cref="CountLate"/>).
    /// </summary>
    public void GameEnd(GameResultInfo result)
    {
        log("GameEnd()");
        if (WasLeft && !isCountedLate) return;
        result.gameType = baseData.game_Type;
        result.score_id = baseData.material_id.ToString(System.Globalization.CultureInfo.InvariantCulture);
        result.lessonId = baseData.lesson_id;
        // The offered film's round has counted, and so has what was posted on its way.
        if (result.mode == ResultMode.PostOnly && offeredRound is { HasCounted: true }) return;
        bool isOnTheWay = result.mode is ResultMode.PostOnly or ResultMode.PostOrGoOn;
        if (result.IsToSend && !isOnTheWay) TakeOfferedRound()?.WriteTo(result);
        if (isCountedLate)
        {
            if (result.IsToSend) onLateResult?.Invoke(result);
            return;
        }
        foreach (LittleGamePartBase part in _partArr)
        {
            if (!part.OnGameEnd(result)) continue;
            CLog.E(tag_, "GameEnd()..._partArr....程序中断......" + part.GetType().FullName);
            return;
        }
        BeginByButtons(result);
        switch (result.resultCallType)
        {
            case EGameResultCallType.onResultCallback_2021 when onResultCallback_2021 != null: onResultCallback_2021(result); break;
            case EGameResultCallType.onResultCallback_new when onResultCallback_new != null: onResultCallback_new(result); break;
            // Challenges and question banks don't listen for this form, and would wait for ever.
            case EGameResultCallType.onResultCallbackNormal when (onResultCallbackNormal ?? onResultCallback_2021) is { } take: take(result); break;
            case EGameResultCallType.onResultCallback when onResultCallback != null:
                onResultCallback(
                    result.status, result.score, result.level, result.passCut, result.allCut, result.mode, result.jsonData,
                    result.liveResultData, result.showIntegralTime, result.integral);
                break;
            // No other callback gets it: some games send their result in two forms.
            default:
                CLog.Ee(tag_, $"The host of game type {result.gameType} does not take its result, sent as {result.resultCallType}.");
                break;
        }
    }

    /// <summary>The older form of a result.</summary>
    public void _onResultCallback(
        int status, int score, int level, int passCut, int allCut, int mode, string jsonData, string liveResultData,
        int showIntegralTime, int integral)
    {
        var info = GameResultInfo.CreateDefault(status, score, level, passCut, allCut, mode,
            jsonData, liveResultData, showIntegralTime, integral);
        info.resultCallType = EGameResultCallType.onResultCallback;
        GameEnd(info);
    }

    public bool IsHasGameResultType(EGameResultCallType type) => type switch
    {
        EGameResultCallType.onResultCallback_2021 => onResultCallback_2021 != null,
        EGameResultCallType.onResultCallback_new => onResultCallback_new != null,
        EGameResultCallType.onResultCallbackNormal => onResultCallbackNormal != null,
        EGameResultCallType.onResultCallback => onResultCallback != null,
        _ => false,
    };

    /// <summary>Lets the child choose between thinking again and recording.</summary>
    public void ShowRecordTipPanel() => PanelManager.ShowPanel("RecordTipPanel", Transform.Parent, new Dictionary<object, object>
    {
        ["onThinkAgainCall"] = (Action)(() => OnThinkAgainCallBack?.Invoke()),
        ["onRecordBeginCall"] = (Action)(() => OnRecordBeginCallBack?.Invoke()),
        ["show_type"] = tipType,
    });

    /// <summary>A button of the game's own that pauses it or lets it run says so before it acts.</summary>
    protected void Choose(bool plays)
    {
        (IsPaused, IsPauseChosen) = (!plays, !plays);
        onChosen?.Invoke(plays);
    }

    /// <summary>The child has paused whatever plays by the host's or the lesson's button.</summary>
    public static void NoteChosenPause()
    {
        foreach (LGameAgent agent in activeGamePool.Values)
            if (agent.gameObj != null) agent.gameObj.IsPauseChosen = true;
    }

    /// <summary>A lesson goes on as after a practice that can't be played. Other hosts have a way out.</summary>
    protected internal void PassOver()
    {
        if (littleGameMode == LittleGameMode.In_Class) Object.GetInParents<IMaterialHost>()?.OnBadMaterial();
    }

    /// <summary>It is known whether the round is filmed, and it begins. A game that is paused waits for its host.</summary>
    public void BeginRound(Action begin)
    {
        if (TellWaitingLesson() || IsPaused) return;
        ShowPauseSign();
        begin();
    }

    /// <summary>
    /// A lesson whose child was away waits for the word that it is known whether the round is filmed, and plays the game itself. False
    /// when none waits.
    /// </summary>
    public bool TellWaitingLesson() => !isHomeWork && ScreenRecorder.TellDecision();

    // The host's buttons

    /// <summary>A lesson draws its own.</summary>
    static void ShowPauseSign()
    {
        if (baseGameCtrlObj == null) return;
        Show(baseGameCtrlObj.Transform.Find("PlayImgae")?.Object, false);
        Show(baseGameCtrlObj.Transform.Find("PauseImgae")?.Object, true);
    }

    static void Show(SceneObject control, bool isShown) { if (control != null) control.Active = isShown; }

    public void SetBackObj(bool isHide) => Show(backObj, !isHide);
    public void SetBitBackObj(bool isHide) => Show(bitBackObj, !isHide);

    /// <summary>0 shows the host's usual back button, any other type the second one and the lesson's.</summary>
    public void ShowBackUI(int type)
    {
        SceneObject back1 = backObj == null ? null : backObj.Transform.Find("back1")?.Object;
        SceneObject back2 = backObj == null ? null : backObj.Transform.Find("back2")?.Object;
        if (back1 == null || back2 == null) return;
        back1.Active = type == 0;
        back2.Active = type != 0;
        Show(bitBackObj, type != 0);
    }

    public void SetIsUsedNewEndUI(bool isUsed) => IsUsedNewEndUI?.Invoke(isUsed);
    public void OnBranchPlayStatesChange(bool isPlaying) => onBranchPlayStatesChange?.Invoke(isPlaying);

    // Life

    protected override void OnAppPause(bool paused) => _OnApplicationPause(paused);

    /// <summary>The word that the game sends its host is about the window, not about what the child chose.</summary>
    public static bool IsTellingFocus { get; private set; }

    /// <summary>A game that stops by itself when the window is in front again tells that instead.</summary>
    protected override void OnAppFocus(bool focused)
    {
        IsTellingFocus = true;
        try { onSetPlayingStatusCallback?.Invoke(focused); }
        finally { IsTellingFocus = false; }
    }

    /// <summary>An overriding game calls this too.</summary>
    protected override void OnDestroyed()
    {
        onBranchPlayStatesChange = null;
        Forget(this);
    }
}
