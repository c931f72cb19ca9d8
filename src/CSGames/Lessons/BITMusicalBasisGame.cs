/*
 * Hosts the mini-games of a lesson in one shared view and connects them with the lesson around
 * them. Create makes or reuses the host, and Show reads the material, sets up the game with its
 * callbacks and then begins the guide. When the guide is done it calls BranchPlay, which starts
 * the game unless something still stands in its way. After that the lesson drives the game with
 * BranchPlay and BranchPause, and replay sets everything up again. The host's fields describe the
 * game shown last, so whatever must outlive a change of game has to be copied.
 */
namespace CSGames;

/// <summary>Plays mini-games inside a lesson. All games of a lesson share this one host.</summary>
public sealed partial class BITMusicalBasisGame : ResourceView, IBITResourceRecognizeObject, IMaterialHost
{
    const string tag = "BITMusicalBasisGame";

    static BITMusicalBasisGame bitMBGame;
    /// <summary>Left by a game for the player's record button.</summary>
    public static Action videoRecordButtonAction;

    /// <summary>
    /// The statics would otherwise outlive a run; with bitMBGame cleared, Create makes a new host.
    /// </summary>
    static BITMusicalBasisGame() => FrameLoop.Beginning += () =>
    {
        bitMBGame = null;
        videoRecordButtonAction = null;
    };

    // Lent by the practice layer
    [NotCopied] public SceneObject baseGameCtrlObj, controlContentNodeObj, backObj;
    /// <summary>
    /// onGamePauseClickAction is handed over by value in showGame, so it must be set before Show.
    /// viddoEndCallBack is looked up when it is called and may be set later.
    /// </summary>
    [NotCopied] public Action endCallback, viddoEndCallBack, onGamePauseClickAction;
    [NotCopied] public Action<bool> onBranchPlayStatesChange, onChosen;
    /// <summary>
    /// Read at the moment a result is forwarded; while it is null, the lesson hears nothing.
    /// </summary>
    [NotCopied] public MusicalBasisGameResultCallback resultCallback;

    string gameData = "", guideVideo = "", guideAudio = "";
    int gameType;
    /// <summary>
    /// Made on first use because it needs the finished host; its end leads back into BranchPlay.
    /// </summary>
    GameGuide Guide => field ??= new(this, _ => BranchPlay(false), () => viddoEndCallBack?.Invoke());
    bool isNewUI, isJob;
    /// <summary>Materials that the service sent with a result, for the next time.</summary>
    readonly Dictionary<int, string> newGameDataMap = [];
    readonly DailyCoins coins = new();

    /// <summary>
    /// The host is reused as long as it exists, but CreateGame runs on each call, so one host can
    /// hold games of several types.
    /// </summary>
    public static BITMusicalBasisGame Create(int game_type)
    {
        if (bitMBGame == null) bitMBGame = Make<BITMusicalBasisGame>("Prefabs/Event/BITMusicalBasisGame");
        LittleGameBase.CreateGame(game_type, bitMBGame.Object);
        return bitMBGame;
    }

    /// <summary>
    /// Needs a current resource, so it can be used only after Show.
    /// </summary>
    string MaterialId => PracticeResults.Text(_curBITResource.id);

    public void setRecognizeEnable(bool enable) { }
    public void setRecognizeMode(int mode) { }
    public override void registerRemoveCallback(SceneObject closeObj, onResRemoveCallBack callback) { }
    public override void registerOpreateCallback(
        SceneObject oprateObj, ItemOperate itemOperate, onResRemoveCallBack callback, onRecognizeClickCallback callback1)
    { }
    public override void onClose() { }
    /// <summary>
    /// Just logs: the game itself is moved by BranchPlay and BranchPause, not by the lesson's
    /// events.
    /// </summary>
    public override void BITPlay(BITEvent bitEvent, int curTime, bool isPlay, float bitSpeed) => CLog.i(tag, "BITMusicalBasisGame BITPlay");
    public override void BITPause(BITEvent? bitEvent, bool userPaused) => CLog.i(tag, "BITMusicalBasisGame BITPause");

    // Showing

    public override void Show(SceneObject parent, BITResource bitResource, BITShowMode mode)
    {
        // The base goes first, since the steps below read _curBITResource, which is not set in
        // this method.
        base.Show(parent, bitResource, mode);
        // Material that came with an earlier result wins: if an answer brought material 42,
        // resource 42 opens with that text and others with their own.
        gameData = newGameDataMap.GetValueOrDefault(bitResource.id) ?? UrlOf(bitResource);
        ReadMaterial(JsonReading.Parse(gameData));
        // Asked after ReadMaterial, which sets isJob and the key of the homework video.
        bool isFree = IsUploadJobVideo();
        showGame();
        if (guideAudio != "") ApplicationData.Instance.isInitRecordTip = false;
        // Comes last because the guide's end starts the game, which must be set up by then.
        Guide.Begin(gameType, guideVideo, guideAudio, "GuideVideo_" + gameType, isFree);
    }

    /// <summary>
    /// The host is shared, so the guides of the previous material are cleared first. The type
    /// starts as the resource's sub_type, which stays if the material cannot be read or names no
    /// game_type: sub_type 5 with game_type 9 gives 9, without it 5.
    /// </summary>
    void ReadMaterial(JsonNode material)
    {
        (guideAudio, guideVideo, gameType) = ("", "", _curBITResource.sub_type);
        if (material == null)
        {
            CLog.Ex(tag, "错误");
            return;
        }
        (guideAudio, guideVideo, gameType) =
            (material.Text("guide_audio"), material.Text("guide_video"), material.Int("game_type", gameType));
        LittleGameBase.gameMaterialId = material.Text("id");
        isJob = material.At("property").Flag("is_job");
        LittleGameBase.jobVideoPathTag = Take.KeyOf(LittleGameBase.gameMaterialId + gameType);
    }

    /// <summary>
    /// Runs for Show and for replay alike, so each step must bear repetition. Callbacks are
    /// registered under gameType, which must be final before this call.
    /// </summary>
    void showGame()
    {
        CLog.i(tag, "showGame___________________gameType: " + gameType);
        // Back to the row's own dialog; the game may raise the flag again through SetIsNewEndUI.
        isNewUI = false;
        LittleGameAssetsTools.LoadAssetBundle(gameType);
        LittleGameBase.SetBaseGameCtrlObj(baseGameCtrlObj, null, backObj);
        LittleGameBase.SetData(gameType, gameData, Object, LittleGameMode.In_Class, AISingMusic.none);
        LittleGameBase.SetGuideAudioType(gameType, guideAudio != "");
        LittleGameBase.SetResultAwaited(gameType, true);
        LittleGameBase.IsUsedNewEndUI = SetIsNewEndUI;
        LittleGameBase.onBranchPlayStatesChange = onBranchPlayStatesChange;
        LittleGameBase.registerGameResultCallback(gameType, onResultCallback);
        LittleGameBase.registerGameResultCallback2(gameType, onResultCallback_New);
        // Taken when the game starts, so that a late result is posted for the material and lesson
        // it was played in, even if the host has moved on.
        Played played = Current;
        LittleGameBase.RegisterLateResult(gameType, info => Upload(info, null, played));
        LittleGameBase.registerMedalResultCallback(gameType, ShowMedalResultPanel);
        LittleGameBase.NextCallBack(gameType, goNext);
        LittleGameBase.registerGameResultCallback_2021(gameType, onResultCallback_2021);
        LittleGameBase.registerGameResultCallbackNormal(gameType, onResultCallbackNormal);
        LittleGameBase.registerReplayCallback(gameType, replay);
        LittleGameBase.registerGamePauseClickCallBack(gameType, onGamePauseClickAction);
        LittleGameBase.registerPlayGuideVideoCallBack(gameType, () => viddoEndCallBack?.Invoke(), Guide.Drop);
        LittleGameBase.RegisterChosen(gameType, plays =>
        {
            Guide.Drop();
            ScreenRecorder.StopWaiting();
            onChosen?.Invoke(plays);
        });
        LittleGameBase.setCallbackDone(gameType);
        coins.BeginVisit(MaterialId);
    }

    /// <summary>A practice that cannot be played must not hold up the lesson, and is not passed either.</summary>
    public void OnBadMaterial() => Forward(new GameResultInfo { status = BITBranchTimelineLayer.NotOpened });

    // Playing

    public void BranchPlay(bool isReplay)
    {
        CLog.i(tag, $"BranchPlay_____________{_curBITResource.sub_type} {Guide.inGuideAudio}");
        // Whatever goes on behind an open result, the finished game does not.
        if (LittleGameBase.GetCurrGame(gameType) is { IsRoundOver: true }) return;
        // An open guide calls back when it ends, so nothing is lost by returning here.
        if (Guide.IsOpen || !IsUploadJobVideo()) return;
        // The lesson waits for this word only while the game stands still. Later it would wake one that the child has paused.
        ScreenRecorder.StopWaiting();
        LittleGameBase.BranchPlay(gameType);
    }

    public void BranchPause()
    {
        CLog.i(tag, "BranchPause_____________" + _curBITResource.sub_type);
        // Once dropped, the guide no longer holds back the next BranchPlay.
        Guide.Drop();
        LittleGameBase.BranchPause(gameType);
        AudioManager.Instance.StopMp3();
    }

    /// <summary>False while recorded homework of this material waits for its upload.</summary>
    bool IsUploadJobVideo() => !isJob || !LittleGameBase.FindJobVideo();

    public void replay()
    {
        CLog.i(tag, "BITMusicalBasisGame 再来一次");
        // Without this and the dropped guide, BranchPlay at the end would return early: a found
        // homework video or an open guide stops it.
        LittleGameBase.DeleteJobVideo();
        Guide.Drop();
        showGame();
        BranchPlay(false);
    }

    public override void Hidden()
    {
        Guide.Drop();
        AudioManager.Instance.StopMp3();
        closeDialog();
        // Sound and dialog are stopped even if the scene object is already gone; otherwise the
        // host is only made inactive and Create can use it again.
        if (Object == null) return;
        Object.Active = false;
        LittleGameBase.HideAll(false);
    }

    public void SetIsNewEndUI(bool flag) => isNewUI = flag;

    /// <summary>
    /// Looked up by the current gameType, so it changes as soon as ReadMaterial sets another type.
    /// </summary>
    LGameInfo Row => LittleGameTypeList.Of(gameType);

    GameDialog Dialog => isNewUI ? GameDialog.LiteracyClassResultPanel : Row.DialogIn(HostKind.Lesson);

    /// <summary>
    /// Panels are popped by the enum member's name, so renaming a member of GameDialog changes the
    /// key.
    /// </summary>
    public void closeDialog() => PanelManager.PopPanel(Dialog.ToString());

    protected override void OnDestroyed()
    {
        LittleGameBase.HideAll(true);
    }
}
