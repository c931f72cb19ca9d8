namespace CSGames;

public enum GameModel { TestModel = 0, PlayModel = 1, gameover = 2 }

/// <summary>Snow monsters sing a melody, each on its key. The child remembers it and plays it back.</summary>
public sealed partial class GWait_PianoGameSnowMonster : PianoNoteGame
{
    const int FirstWhiteKey = 23;
    /// <summary>The black key that the right edge would cut in half.</summary>
    const int HalfBlackKey = 20;

    /// <summary>0 while the game is paused or hidden; the piano switches take no taps then.</summary>
    public static int timeScale = 1;
    static GWait_PianoGameSnowMonster() => FrameLoop.Beginning += () => timeScale = 1;

    [TemplateField] BGTPlayer _bgtPlayer;
    [TemplateField] PianoModel _pianoModel;
    /// <summary>Lies over the keys while it is not the child's turn.</summary>
    [TemplateField] SceneObject keyMask;
    [TemplateField] Text ask;
    [TemplateField] Image bgImg;
    [TemplateField] string listen, yourTurn;

    string[] bgtpath = [];
    CountIn countIn;
    JsonNode content;
    /// <summary>Empty once it has been played.</summary>
    string yindaoAudio;
    int CurGameIndex, level;
    bool isRunning;
    /// <summary>From the last note of a melody until the host asks for the next one.</summary>
    bool isMelodyOver;
    /// <summary>A pause came in the child's turn, which goes on after the countdown.</summary>
    bool isTurnHeld;
    bool wasLeft;

    [NotCopied] public GameModel gameModel { get; private set; }

    protected override bool HasBegun => isRunning;
    protected override bool IsWaiting => isRunning && !isTurnHeld && _bgtPlayer.audioPointEnd && _bgtPlayer.noteInfoList.Count > 0;
    public bool IsTurn => IsWaiting;

    protected override void OnCreated()
    {
        base.OnCreated();
        countIn = new CountIn(this, AfterCountIn);
        (_bgtPlayer.GuideEnded, _bgtPlayer.NoteSung, _bgtPlayer.Sung, _bgtPlayer.TurnOpened) =
            (StartCountdown, Sing, PromptChild, OpenTurn);
    }

    protected override void _InitData(JsonNode node)
    {
        JsonNode material = GameMaterial.EntryOf(node);
        string[] FilesOf(string key) => [.. material.At(key).Items().Select(url => LessonUtil.URLtoLessonPath(url.AsText(), false))];
        (content, isRunning, timeScale) = (node, false, 1);
        (bgtpath, _bgtPlayer.musicList) = ([.. FilesOf("bgt").Where(BadMaterial.HasNotes)], FilesOf("musicList"));
        yindaoAudio = LessonUtil.URLtoLessonPath(material.Text("yindaoAudio"), false);
        MaterialPicture.ShowBackdrop(material.Text("bg"), bgImg);
        CollectKeys();
        keyboard.InitKeyboard(FirstWhiteKey, pitches.Length);
        keyboard.SetBlackKeyShowHide(HalfBlackKey, false, isAllHide: false);
        BeginRound(PianoIfHeard);
        ResetRecording();
    }

    // Playing and pausing

    protected override void _BranchPlay() => Begin(filmDelay: 0);

    void Begin(float filmDelay)
    {
        timeScale = 1;
        if (isRunning || IsGameOver || bgtpath.Length == 0) return;
        isRunning = true;
        if (filmDelay > 0) After(filmDelay, Record);
        else Record();
        if (isMelodyOver) return;
        if (File.Exists(yindaoAudio)) _bgtPlayer.PlayGuideAudio(yindaoAudio);
        else StartCountdown();
        yindaoAudio = "";
    }

    public void StartCountdown() => countIn.Start();

    protected override void _BranchPause()
    {
        (isRunning, timeScale) = (false, 0);
        // A melody that has been played keeps its result.
        if (_bgtPlayer.audioPointEnd) HoldTurn();
        else if (!isMelodyOver) StopMelody();
        _recordVideo.pauseVideoCapture();
    }

    void HoldTurn()
    {
        countIn.Stop();
        isTurnHeld = true;
        setMask(true);
    }

    /// <summary>Keeps the child's fingers off the keys.</summary>
    public void setMask(bool isShown) => keyMask.Active = isShown;

    void AfterCountIn()
    {
        if (isTurnHeld) OpenTurn();
        else playGame();
    }

    protected override void _BranchBack()
    {
        isRunning = false;
        Rewind();
        stopTune();
        if (!IsGameOver) DelUnUsedVideoFile();
    }

    /// <summary>A game that was hidden begins again with its first melody.</summary>
    protected override void OnEnabled()
    {
        base.OnEnabled();
        if (!wasLeft) return;
        wasLeft = false;
        _InitData(content);
    }

    protected override void OnLeft()
    {
        (isRunning, timeScale, wasLeft) = (false, 0, content != null);
        _bgtPlayer.ChangeStopCurMidi();
        DelUnUsedVideoFile();
        // Other games need the camera.
        _recordVideo.VideoClear();
    }

    /// <summary>Each change of the instrument begins the game anew.</summary>
    protected override void ChangeMode()
    {
        Rewind();
        if (IsPiano) startTune();
        else stopTune();
        base.ChangeMode();
    }

    public override void PlayChangeModeMusic(string name) => _bgtPlayer.PlayGuideAudio(PathOf("PictureGame/" + name));

    void Rewind()
    {
        ResetScore();
        CurGameIndex = 0;
        PrepareMelody();
    }

    // A melody

    void StopMelody()
    {
        isTurnHeld = false;
        countIn.Stop();
        DropWaits();
        _bgtPlayer.ChangeStopCurMidi();
        if (!IsGameOver) gameModel = GameModel.TestModel;
        setMask(true);
        ask.Value = listen;
        Unlock();
        for (int key = 0; key < keyList.Count; key++) Paint(key, Color.white);
    }

    void PrepareMelody()
    {
        StopMelody();
        (level, isMelodyOver) = (0, false);
        HashSet<int> used = _bgtPlayer.setBGTMusicData(bgtpath, CurGameIndex);
        foreach (buttonAndMelody info in keyList) getIsJump(info).Active = used.Contains(info.index);
    }

    void playGame()
    {
        StopMelody();
        GoOnFilming();
        _bgtPlayer.StartPlay();
    }

    public void onVoiceButtonClick()
    {
        if (isRunning && !isMelodyOver) playGame();
    }

    void PromptChild() => gameModel = GameModel.PlayModel;

    void OpenTurn()
    {
        (isTurnHeld, ask.Value) = (false, yourTurn);
        setMask(false);
        if (IsPiano) startTune();
        HintLater();
    }

    /// <summary>The beat has been played.</summary>
    void GameOverTwo()
    {
        _bgtPlayer.noteInfoList.Dequeue();
        if (_bgtPlayer.noteInfoList.Count > 0) return;
        isMelodyOver = true;
        setMask(true);
        log($"现在剩余游戏次数{bgtpath.Length - CurGameIndex - 1} 当前游戏序号：{CurGameIndex + 1}");
        companion.Cheer();
        _bgtPlayer.playOneGameEndVideo(OneGameEndCall);
    }

    void OneGameEndCall() => PostGameResultToServer(true, CurGameIndex + 1 < bgtpath.Length ? NextMelody : gameOverCall, true);

    void NextMelody()
    {
        CurGameIndex++;
        PrepareMelody();
        if (isRunning) playGame();
    }
}
