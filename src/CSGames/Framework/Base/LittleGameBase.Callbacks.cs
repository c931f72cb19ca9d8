/*
 * Holds the actions through which a game reaches its host, and the static methods by which a host
 * sets them. Methods that take a game type go through On, which does nothing when no game of that
 * type is alive, so a host registers after CreateGame or SetData has made the game. Actions are
 * assigned, not added: a later registration replaces the earlier one, and null clears it. They
 * stay on a game that is hidden but alive, and Replay copies them to the new game unless the field
 * is marked NotCarried.
 */
namespace CSGames;

// What the host lends a game.
public abstract partial class LittleGameBase
{
    /// <summary>Results by their call type: 4, 2, 1 and 3.</summary>
    public MusicalBasisGameResultCallback onResultCallback;
    /// <summary>
    /// Three separate slots, each with its own register method; filling one leaves the others as
    /// they were.
    /// </summary>
    public Action<GameResultInfo> onResultCallback_new, onResultCallback_2021, onResultCallbackNormal;
    /// <summary>What is still to be sent for a child who has left; nothing of it is shown. Not every host takes such results.</summary>
    public Action<GameResultInfo> onLateResult;
    public Action<int, int, int, int, int, int, string, int, string, Action<JsonNode, string>, int> onPostToServer;
    public Action<string, Action> onMedalResultCallback;
    public Action onReplayCallback, nextCallBack;
    /// <summary>The game began or stopped by itself, or the window came to the front or left it (<see cref="IsTellingFocus"/>).</summary>
    public Action<bool> onSetPlayingStatusCallback;
    /// <summary>What the child chose by a button of the game's own (<see cref="Choose"/>): true for play.</summary>
    public Action<bool> onChosen;
    public Action OnCaptureResultCallBack, OnGuideVideoCallBack, OnVideoStartBackCall, OnGamePauseClickCallBack;
    /// <summary>Set by the game: total, award, settled.</summary>
    public Action<int, int, bool> OnShowIntegralCallBack;
    /// <summary>
    /// SetData points OnRecordTipCallBack at the game's own ShowRecordTipPanel whenever the
    /// material is not empty.
    /// </summary>
    public Action OnRecordTipCallBack, OnThinkAgainCallBack, OnRecordBeginCallBack;
    /// <summary>
    /// Replay does not hand this one on, so a host that still wants it has to register it again for
    /// the new game.
    /// </summary>
    [NotCarried] public Action<bool> OnClassBtnPlayOrPause;
    public Action captureVideoCallBack, startCaptureCallBack, pasueCaptureCallBack, stopCaptureCallBack;
    public Action<bool> setGameStatusCallBack;
    public Action onPlayCtrlClick;

    public static void registerGameResultCallback(int gameType, MusicalBasisGameResultCallback call) =>
        On(gameType, game => game.onResultCallback = call);
    public static void registerGameResultCallback2(int gameType, Action<GameResultInfo> call) =>
        On(gameType, game => game.onResultCallback_new = call);
    public static void registerGameResultCallback_2021(int gameType, Action<GameResultInfo> call) =>
        On(gameType, game => game.onResultCallback_2021 = call);
    public static void registerGameResultCallbackNormal(int gameType, Action<GameResultInfo> call) =>
        On(gameType, game => game.onResultCallbackNormal = call);
    public static void RegisterLateResult(int gameType, Action<GameResultInfo> call) => On(gameType, game => game.onLateResult = call);
    public static void registerPostToServerCallback(
        int gameType, Action<int, int, int, int, int, int, string, int, string, Action<JsonNode, string>, int> call) =>
        On(gameType, game => game.onPostToServer = call);
    public static void registerMedalResultCallback(int gameType, Action<string, Action> call) =>
        On(gameType, game => game.onMedalResultCallback = call);
    public static void registerReplayCallback(int gameType, Action call) => On(gameType, game => game.onReplayCallback = call);
    public static void NextCallBack(int gameType, Action call) => On(gameType, game => game.nextCallBack = call);
    public static void registerSetPlayingStatusCallback(int gameType, Action<bool> call) =>
        On(gameType, game => game.onSetPlayingStatusCallback = call);
    public static void RegisterChosen(int gameType, Action<bool> call) => On(gameType, game => game.onChosen = call);
    public static void registerGamePauseClickCallBack(int gameType, Action call) =>
        On(gameType, game => game.OnGamePauseClickCallBack = call);
    /// <summary>
    /// PlayGuideVideo pauses the game, calls videoStart, opens the video and calls guideVideo once
    /// it is closed. Both are skipped when the game plays on by itself.
    /// </summary>
    public static void registerPlayGuideVideoCallBack(int gameType, Action guideVideo, Action videoStart) =>
        On(gameType, game => (game.OnGuideVideoCallBack, game.OnVideoStartBackCall) = (guideVideo, videoStart));
    public static void registerCaptureVideoCallBack(int gameType, Action call) => On(gameType, game => game.OnCaptureResultCallBack = call);
    public static void registerCaptureCallBack(int gameType, Action start, Action pause, Action stop, Action<bool> status) =>
        On(gameType, game => (game.startCaptureCallBack, game.pasueCaptureCallBack, game.stopCaptureCallBack, game.setGameStatusCallBack) =
            (start, pause, stop, status));
    public static void registerSetPlayOrPauseState(int gameType, Action<bool> call) =>
        On(gameType, game => game.OnClassBtnPlayOrPause = call);
    public static void SetOnPlayCtrlClick(int gameType, Action call) => On(gameType, game => game.onPlayCtrlClick = call);
    /// <summary>
    /// Only lasts if called after SetData, which puts a new BITResource in this place.
    /// </summary>
    public static void SetBitResource(int gameType, BITResource resource) => On(gameType, game => game.curBitResource = resource);
    public static void SetGuideAudioType(int gameType, bool hasAudio) => On(gameType, game => game.ishaveGuideAudio = hasAudio);
    public static void SetResultAwaited(int gameType, bool isAwaited) => On(gameType, game => game.isResultAwaited = isAwaited);
    /// <summary>
    /// SetData writes the mode as well, so a call made before it is lost.
    /// </summary>
    public static void SetLittleGameMode(int gameType, LittleGameMode mode) => On(gameType, game => game.littleGameMode = mode);
    /// <summary>
    /// SetData derives both values from its own mode argument; what is set here holds until the
    /// next SetData.
    /// </summary>
    public static void SetIsMiniGame(int gameType, bool isMiniGame) => On(gameType, game =>
    {
        game.littleGameMode = LittleGameMode.MiniGame;
        game.baseData.inMiniGame = isMiniGame;
    });

    /// <summary>
    /// Any number but 0 turns it on, so 2 and -1 count like 1. It is static and applies whatever
    /// the game type.
    /// </summary>
    public static void SetIsReplayKitAll(int value) => isReplayKitAll = value != 0;
    /// <summary>
    /// One static slot for all games: a second call replaces the first listener, and
    /// FrameLoop.Beginning clears it.
    /// </summary>
    public static void AddOnBranchBackCallBackFlag(Action<bool> call) => onBranchPlayStatesChange = call;
    public static void RegisterIsUsedNewEndUI(Action<bool> call) => IsUsedNewEndUI = call;
    /// <summary>Runs the action that a game left here.</summary>
    public static void registerPlayGameCallBack() => playGameCallBack?.Invoke();
    /// <summary>
    /// Keeps nothing: call runs at once with the time first and the points second, as ReadSettings
    /// last took them from grouped material. Without a living game it is not run at all, so a
    /// caller must not wait for it.
    /// </summary>
    public static void getIntegral(int gameType, Action<int, int> call) => On(gameType, game => call(game.showIntegralTime, game.integral));
    /// <summary>
    /// Runs the action instead of setting it; the game itself fills OnShowIntegralCallBack. With
    /// 20, 5 and true the game gets a total of 20, an award of 5 and settled; a game that has set
    /// no action ignores the call.
    /// </summary>
    public static void registerShowIntegralCallBack(int gameType, int total, int award, bool hasIntegral) =>
        On(gameType, game => game.OnShowIntegralCallBack?.Invoke(total, award, hasIntegral));
}
