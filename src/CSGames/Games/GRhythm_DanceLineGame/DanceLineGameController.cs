/*
 * Runs the game from loading to result. The host calls Init, then SetData, which lays out the
 * score, readies sound and path and ends in GameReset; GameStart counts down and sets isPlaying.
 * While that is set, each frame moves gameTime on, and the path, the progress text and the end of
 * the run follow from it. GameOver reports the result through the registered callback, and only
 * another GameReset allows a new start.
 */
using System.Collections;
using com.quorble.BGT.structs;
using CSGames;

namespace DanceLineGame;

/// <summary>Owns the dance line's world, its clock and the end of a run.</summary>
public sealed partial class DanceLineGameController : Component, IPointerDown
{
    const string Templates = "GRhythm_DanceLineGame/Prefabs/", CountDownRoutine = "CountDownCourou";
    const float UsualSpeed = 4;
    static DanceLineGameController _instance;

    public bool isMiniGame, isPlaying;
    public float safeWidth = 2, moveSpeed = UsualSpeed, gameTime, totalTime;
    public int gameType;
    public string bgtUrl;
    [TemplateField] SolidView view;

    MusicalBasisGameResultCallback onResultCallback;
    MusicScoreRender musicScoreRender;
    SceneObject mainGO;
    HeroLine hero;
    FollowCamera followCamera;
    DanceUIHome uiHome;
    DanceUIResultPanel uiResultPanel;
    bool isOver;
    int shownPercent;

    public static DanceLineGameController Instance =>
        _instance != null ? _instance : _instance = SceneObject.FindComponent<DanceLineGameController>();

    /// <summary>
    /// Cut off, not rounded: 5.9 of 100 seconds is 5. A score without length gives 0 and no
    /// division.
    /// </summary>
    int Percent => totalTime > 0 ? (int)(gameTime / totalTime * 100) : 0;

    public void registerGameResultCallback(MusicalBasisGameResultCallback callback) => onResultCallback = callback;
    public void SetInLiveMode(int value) => gameType = value;
    public Vector3 GetHeroLinePos() => hero == null ? Vector3.zero : hero.Transform.Position;

    /// <summary>Builds the world, once. It stands outside the canvas, which would scale it.</summary>
    public void Init()
    {
        // A second call would otherwise leave the first world standing beside the new one.
        if (mainGO != null) return;
        mainGO = Copy(Template("DanceLine"));
        hero = Part("HeroLine").Get<HeroLine>();
        followCamera = VDUtils.Instance.FindAndCreateVD<FollowCamera>(Part("FollowCamera"));
        followCamera.SetData(hero.Transform);
        view.Camera = mainGO.GetInChildren<Camera>();
        uiHome = VDUtils.Instance.FindAndCreateVD<DanceUIHome>(Transform.Find("UIHome").Object);
        uiResultPanel = VDUtils.Instance.FindAndCreateVD<DanceUIResultPanel>(Transform.Find("ResultPage").Object);
        uiResultPanel.Hide();
        _audioSource = Get<AudioSource>();
        InitTrack();
        gameType = 0;
    }

    static SceneObject Template(string name) => LittleGameAssetsTools.Load<SceneObject>(Templates + name);
    SceneObject Part(string path) => mainGO.Transform.Find(path).Object;

    /// <summary>
    /// Needs Init first. The order matters: the MIDI player and the tiles read the laid-out score,
    /// the tile lengths need moveSpeed and totalTime, and GameReset places tiles that SpawnListData
    /// has worked out.
    /// </summary>
    public void SetData(string bgtPath, string mp3Path, string title, float moveSpeed, float safeW)
    {
        (safeWidth, bgtUrl) = (safeW, bgtPath);
        musicScoreRender = ScoreLayout.Make(bgtPath, 1, MusicNotationConfig.baseNoteWidth, 60, ScreenResolution.width, 240, 1, null);
        // Zero or less falls back to the usual speed.
        this.moveSpeed = moveSpeed > 0 ? moveSpeed : UsualSpeed;
        totalTime = musicScoreRender.totalTime;
        uiHome.SetTitle(title);
        LoadMp3(mp3Path);
        initMIDIPlayer();
        SpawnListData();
        SetEveriment(true);
        GameReset();
    }

    public void GameReset()
    {
        GamePause();
        endBoxGO.Active = false;
        // Must precede the line that zeroes the indices: it walks from one to the other, and would
        // find nothing to take back once both are reset.
        RecyleTileBox(true);
        (gameTime, recycleIdIndex, boxIdIndex, isOver, shownPercent) = (0, -2, 0, false, -1);
        InitStatus();
        InitMapTile();
        followCamera.SetEnable(true);
        SetUIProgress();
    }

    void InitStatus()
    {
        hero.SetStatus(new(0.5f, 1, 0.5f), true);
        hero.SetSpeed(moveSpeed);
        uiResultPanel.Hide();
        // After SetStatus, since the ground is placed by the hero's position.
        MoveGround();
    }

    /// <summary>Also after a pause. A run that has ended needs a reset first, or it would be reported again.</summary>
    public void GameStart()
    {
        if (isOver || isPlaying) return;
        // isPlaying is still false during the countdown, so a second call gets this far. It starts
        // the count again at 3 instead of running two at once.
        StopRoutines(CountDownRoutine);
        StartRoutine(CountDownCourou(), CountDownRoutine);
    }

    IEnumerator CountDownCourou()
    {
        for (int left = 3; left > 0; left--)
        {
            uiHome.SetCountDown(left);
            yield return Wait.Seconds(1);
        }
        // Set only after three seconds, so the clock and the presses wait for the count. After a
        // pause, gameTime is unchanged and the sound starts from it.
        isPlaying = true;
        hero.SetPlayStatus(true);
        PlayFromHere();
    }

    /// <summary>
    /// Also drops a countdown that is under way, which Halt alone would let run on into play.
    /// </summary>
    public void GamePause()
    {
        Halt();
        StopRoutines(CountDownRoutine);
        uiHome.HideCountDown();
    }

    void Halt()
    {
        isPlaying = false;
        hero.SetPlayStatus(false);
        _stopMIDI();
        _audioSource.Pause();
    }

    /// <summary>Only presses on the game itself arrive here, none on the host's buttons.</summary>
    public void OnPointerDown(PointerEvent e)
    {
        if (isPlaying) hero.Press();
    }

    protected override void OnFrame()
    {
        if (!isPlaying) return;
        gameTime += Time.Delta;
        // After the clock has moved, as it compares gameTime with the MIDI player and restarts the
        // sound if that is over 0.3 seconds ahead.
        FetchTune();
        UpdateBoxData();
        SetUIProgress();
        bool isFinish = gameTime >= totalTime;
        // Ends at the full time or when the line has sunk to height 0. If both happen in one
        // frame, it counts as finished.
        if (!isFinish && GetHeroLinePos().y > 0) return;
        Platform.Log(LogKind.Log, isFinish ? "游戏胜利！！" : "掉下悬崖");
        GameOver(isFinish);
    }

    protected override void OnLateFrame() => followCamera?.Update();

    void SetUIProgress()
    {
        if (Percent == shownPercent) return;
        shownPercent = Percent;
        uiHome.SetScore($"当前进度：{shownPercent}%");
    }

    public void GameOver(bool isFinish)
    {
        // Keeps GameStart from going on with this run. gameTime stays as it is, so Percent below
        // still tells how far the line came.
        isOver = true;
        Halt();
        followCamera.SetEnable(false);
        Tween.Rotate(leftDoor, new(0, 90, 0), 1);
        Tween.Rotate(rightDoor, new(0, -90, 0), 1);

        int percent = Percent;
        // A finished run sends 0 and asks for the host's panel. A fall in the mini-game sends 2
        // and shows nothing here; any other fall sends 0 and opens the game's own result page.
        if (isFinish) onResultCallback?.Invoke(0, percent, 1, 1, 1, ResultMode.WithPanel, "", "", 1, 3);
        else if (isMiniGame) onResultCallback?.Invoke(2, percent, 1, 1, 1, ResultMode.StaysOpen, "", "", -1, 0);
        else
        {
            uiResultPanel.ShowData(percent);
            onResultCallback?.Invoke(0, percent, 1, 1, 1, ResultMode.StaysOpen, "", "", 1, 3);
        }
    }

    public void Free()
    {
        _freeMidiPlayer();
        if (hero != null) hero.Free();
        SetEveriment(false);
    }

    public void SetEveriment(bool showFog)
    {
        // There is no camera until Init has run, and Free may come before that.
        if (view == null || view.Camera == null) return;
        view.Camera.FogColor = new(1, 1, 0.8f, showFog ? 1 : 0);
        (view.Camera.FogStart, view.Camera.FogEnd) = (10, 26);
    }

    protected override void OnEnabled() => ShowWorld(true);
    protected override void OnDisabled() => ShowWorld(false);

    /// <summary>
    /// The world is not below this component, so it has to be hidden and shown by hand, and
    /// destroyed likewise in OnDestroyed.
    /// </summary>
    void ShowWorld(bool isShown)
    {
        if (mainGO != null) mainGO.Active = isShown;
    }

    protected override void OnDestroyed()
    {
        if (mainGO != null) Destroy(mainGO);
        // The pools belong to the shared manager and would outlast this game if not dropped.
        VDPoolManager.Instance.DropPool(gamePool);
        VDPoolManager.Instance.DropPool(gameMountainPool);
    }
}
