using System.Globalization;
using com.quorble.BGT.structs;
using com.quorble.common;

namespace CSGames;

/// <summary>
/// ZAZE runs along a score. Rests are dry land; every note begins with open water and goes on with a leaf.
/// Each new sound lets ZAZE jump over the pond that is meant; where none comes ZAZE gets wet, and the run is over.
/// </summary>
public sealed class QuaverJumpMain : StripGame
{
    const string Folder = "GRhythm_QuaverJumpGame/Prefabs/Prefabs/", LotusPool = "QuaverLotus", LandPool = "QuaverEmptyLand";
    // In layout units.
    const float cursorOffset = 300, landOffset = 100, beatOffset = 60, beatWidthOffset = 80,
        NoteWidth = 80, GroundHeight = -595, WaveStep = 160, HillStep = 1334;
    /// <summary>Land reaches so far into the next beat.</summary>
    const float LandEdge = 40;
    /// <summary>
    /// Decibels from which on a sound counts, and by how many a voice must swell to begin a new one. The many of a class fill each other's
    /// pauses.
    /// </summary>
    const float Threshold = -100, Swell = 3;
    /// <summary>Semitones to another note, for who sings on without a breath.</summary>
    const float AnotherNote = 0.7f;
    /// <summary>Seconds from a sound to its level, with what the sound devices take.</summary>
    static float HearingTime => 0.05f + MathF.Max(0, ApplicationData.Instance.android_audio_delay);
    /// <summary>The first voice of a class is early.</summary>
    static readonly StrokeWindow overWater = new(0.3f, 0.15f, StrokeWindow.HalfWay);

    [TemplateField] VoiceMeter microphone;
    [TemplateField] Image microphoneImg;
    [TemplateField] SceneObject player, land, water, hills, hint, resultPanel;
    [TemplateField] ClipPlayer playerAnim;
    [TemplateField] Text timeText;
    [TemplateField] Sprite lotusSpr, lotusLightSpr;
    [TemplateField] AudioClip splash;

    CountIn countIn;
    QuaverJumpGameOverData gameOverData;
    QuaverJumpGameJudegeArea judegeArea;
    QuaverJumpGameMicrophoneSprite curSprite;
    string bgtPath = "";
    /// <summary>The next start begins a new run.</summary>
    bool isFirstload;
    float moveSpeed, totalTime, gameTime, restHeight, landStart;
    /// <summary>A jump goes from a moment and a height to where its pond ends.</summary>
    float jumpStart, jumpEnd, jumpFrom;
    Stroke[] strokes = [];
    StrokeJudge judge;
    /// <summary>Of the sound that goes on.</summary>
    float quietest, lastPitch;
    int correctNum, curBeatIndex, inLiveMode;

    float beatTailTime => beatWidthOffset / moveSpeed;
    QuaverJumpGameTweenStatus jumpStatus => gameTime < jumpEnd ? QuaverJumpGameTweenStatus.Jumping : QuaverJumpGameTweenStatus.Prepare;
    bool IsJumping => jumpStatus == QuaverJumpGameTweenStatus.Jumping;
    float inputVolume => microphone.Level - Threshold;

    static QuaverJumpGameStatus gameStatus
    {
        get => QuaverJumpController.Instance.gameStatus;
        set => QuaverJumpController.Instance.gameStatus = value;
    }

    public static QuaverJumpMain Create() => CreateHidden<QuaverJumpMain>(45);

    protected override void OnCreated()
    {
        base.OnCreated();
        mnPractice.OnCombineBeatCollisionEvent = OnBeatCollisionEvent;
        microphone.LevelHeard = RecordVolumeCallback;
        countIn = new CountIn(this, StartGame, 0, -72);
        restHeight = player.Rect.AnchoredPosition.y;
        landStart = land.Rect.AnchoredPosition.x;
        ObjectPool pools = ObjectPool.getInstance();
        pools.createPool(LotusPool, 10, LittleGameAssetsTools.Load<SceneObject>(Folder + "QuaverJumpLotus"));
        pools.createPool(LandPool, 10, LittleGameAssetsTools.Load<SceneObject>(Folder + "QuaverEmptyLand"));
    }

    /// <summary>The meter keeps the level; the log shows it as the microphone gave it.</summary>
    void RecordVolumeCallback(float level)
    {
        float offset = PlatformUtil.isAndroid() ? ApplicationData.Instance.androidVolumeOffset : 0;
        log(FormattableString.Invariant($"分贝{level - offset}"));
    }

    public void setInLiveMode(int mode) => inLiveMode = mode;

    // The material

    protected override void _InitData(JsonNode node) => Read(node);

    public void setData(string json) => Read(GameMaterial.Read(json).Content);

    void Read(JsonNode group)
    {
        if (group.At("game_data").At(0) is { } game) bgtPath = Local(game.At("material_data").At(0).Text("bgt"));
        NewRun();
    }

    void NewRun()
    {
        OnDrawStaveUI(bgtPath, null, new(NoteWidth, cursorOffset) { ShowsWords = true, ShowsNotes = true, ShowsLines = true });
        moveSpeed = beats[0].beatWidth / beats[0].beatTime;
        totalTime = mnLayer.TotalTime;
        (gameStatus, gameTime, correctNum, curBeatIndex, jumpEnd, quietest, lastPitch) =
            (QuaverJumpGameStatus.None, 0, 0, 0, float.MinValue, VoiceMeter.Silence, 0);
        strokes = Stroke.Of(mnLayer.getTrackRender(0));
        judge = new(strokes, overWater);
        (isFirstload, judegeArea, curSprite) = (false, QuaverJumpGameJudegeArea.None, QuaverJumpGameMicrophoneSprite.Speak);
        Tween.Kill(player.Rect);
        countIn.Stop();
        hint.Active = true;
        SetIsHidePauseButton(false);
        Animate(false);
        playerAnim.Speed = 0;
        ShowRun();
    }

    protected override SceneObject MakeNode(in BeatRender beat)
    {
        bool isRest = beat.isEmpty == 1, isLast = beat.beatRenderIndex == mnLayer.getTrackRender(0).beatRenderArr.Length - 1;
        SceneObject node = FromPool(Object, isRest ? LandPool : LotusPool);
        float width = !isRest ? beat.beatWidth - beatOffset : isLast ? Rect.Size.x : beat.beatWidth + LandEdge;
        node.Rect.Pivot = Vector2.zero;
        node.Rect.SizeDelta = node.Rect.SizeDelta with { x = width };
        node.Rect.AnchoredPosition = new Vector2(isRest ? 0 : beatWidthOffset, GroundHeight);
        return node;
    }

    // Playing

    protected override void _BranchPlay()
    {
        if (isFirstload) NewRun();
        gameStatus = QuaverJumpGameStatus.Prepare;
        microphone.Listen();
        countIn.Start();
    }

    void StartGame()
    {
        mnPractice.Play();
        gameStatus = QuaverJumpGameStatus.Playing;
        playerAnim.Speed = 1;
    }

    protected override void _BranchPause() => OnStopPlayGame();

    void OnStopPlayGame()
    {
        log("停止游戏");
        countIn.Stop();
        gameStatus = QuaverJumpGameStatus.Pause;
        PauseStrip();
        playerAnim.Speed = 0;
    }

    protected override void _BranchBack() => microphone.Stop();

    protected override void OnFrame()
    {
        ShowMicrophone();
        if (gameStatus != QuaverJumpGameStatus.Playing) return;
        bool isScoreOver = mnLayer.IsRun == 0;
        // The last pond can be crossed for a moment longer than a very short note lasts.
        gameTime = isScoreOver ? gameTime + Time.Delta : mnLayer.CurPlayTime;
        if (IsNewSound()) Jump(gameTime - HearingTime);
        bool isWet = judge.TryMiss(gameTime - HearingTime, out _);
        LeavePond();
        Animate(IsJumping);
        ShowRun();
        if (isWet) OnEndGame(QuaverJumpGameOverStatus.NotPassed);
        else if ((isScoreOver || gameTime >= totalTime) && judge.NextOpen < 0) OnEndGame(QuaverJumpGameOverStatus.Passed);
    }

    /// <summary>The run ends by its own clock.</summary>
    protected override void OnGameOver() { }

    /// <summary>The picture changes when a sound begins and when it ends.</summary>
    void ShowMicrophone()
    {
        QuaverJumpGameMicrophoneSprite changeSprite = inputVolume > 0
            ? QuaverJumpGameMicrophoneSprite.Speak
            : QuaverJumpGameMicrophoneSprite.Normal;
        if (changeSprite != curSprite) microphoneImg.FillAmount = Math.Clamp(inputVolume, 0, 1);
        curSprite = changeSprite;
    }

    /// <summary>A sound that lasts is one sound. A new one begins after a pause, with a swell or with another pitch.</summary>
    bool IsNewSound()
    {
        float level = microphone.Level, pitch = microphone.Pitch;
        bool isOn = inputVolume > 0, hasSwollen = isOn && level > quietest + Swell;
        bool isOther = isOn && pitch > 0 && lastPitch > 0 && MathF.Abs(12 * MathF.Log2(pitch / lastPitch)) > AnotherNote;
        quietest = !isOn ? Threshold - Swell : hasSwollen ? level : MathF.Min(quietest, level);
        lastPitch = !isOn ? 0 : pitch > 0 ? pitch : lastPitch;
        return hasSwollen || isOther;
    }

    /// <summary>Also in the air, over the pond that is meant; without one it is a hop.</summary>
    void Jump(float time)
    {
        bool isOverPond = judge.TryStrike(time, out int pond, out _);
        if (!isOverPond && IsJumping) return;
        jumpFrom = JumpHeight;
        jumpStart = gameTime;
        jumpEnd = isOverPond ? MathF.Max(strokes[pond].Time, gameTime) + beatTailTime : gameTime + beatTailTime / 2;
        correctNum++;
        hint.Active = false;
    }

    float JumpHeight
    {
        get
        {
            if (!IsJumping) return 0;
            float jumped = (gameTime - jumpStart) / (jumpEnd - jumpStart);
            return jumpFrom * (1 - jumped) + 4 * jumped * (1 - jumped) * 2 * beatWidthOffset;
        }
    }

    void Animate(bool isFlying)
    {
        playerAnim.SetFlag("ZaZeRun", !isFlying);
        playerAnim.SetFlag("ZaZeFly", isFlying);
    }

    void ShowRun()
    {
        float way = gameTime * moveSpeed;
        // The ground of the start stays behind, a little faster than the score.
        float groundWidth = land.Rect.Size.x, left = Math.Min(1, way / groundWidth) * (groundWidth + landOffset);
        land.Rect.AnchoredPosition = land.Rect.AnchoredPosition with { x = landStart - left };
        water.setPositionX(-way % WaveStep);
        hills.setPositionX(-way % HillStep);
        player.Rect.AnchoredPosition = player.Rect.AnchoredPosition with { y = restHeight + JumpHeight };
        timeText.Value = ClockText.Of(gameTime);
        scoreText.Value = correctNum.ToString(CultureInfo.InvariantCulture);
    }

    /// <summary>The note that the run has reached lights its pond up for as long as it is being crossed.</summary>
    void OnBeatCollisionEvent(float x, Dictionary<int, BeatRender> reached)
    {
        if (!reached.TryGetValue(0, out BeatRender beat)) return;
        ShowPond(lotusSpr);
        (curBeatIndex, judegeArea) = (beat.beatRenderIndex, QuaverJumpGameJudegeArea.InArea);
        ShowPond(lotusLightSpr);
    }

    void ShowPond(Sprite picture)
    {
        SceneObject pond = customObjDic.GetValueOrDefault(curBeatIndex);
        if (pond != null && judegeArea == QuaverJumpGameJudegeArea.InArea) pond.Get<Image>().Sprite = picture;
    }

    void LeavePond()
    {
        if (judegeArea != QuaverJumpGameJudegeArea.InArea || gameTime - beats[curBeatIndex].beatOffsetTime < beatTailTime) return;
        ShowPond(lotusSpr);
        judegeArea = QuaverJumpGameJudegeArea.None;
    }

    // The end

    void OnEndGame(QuaverJumpGameOverStatus status)
    {
        bool isPassed = status == QuaverJumpGameOverStatus.Passed;
        (isFirstload, gameStatus) = (true, QuaverJumpGameStatus.End);
        gameOverData = new(curBeatIndex * 100 / beats.Length, correctNum);
        PauseStrip();
        microphone.Stop();
        SetIsHidePauseButton(true);
        playerAnim.Speed = 0;
        if (!isPassed)
        {
            Get<AudioSource>().PlayOnce(splash);
            Tween.MoveAnchoredY(player.Rect, restHeight - 60, 0.4f).SetEase(Ease.OutQuad);
        }
        if (baseData.inMiniGame) OnReportPlayData(isPassed);
        else GameEnd(new GameResultInfo { status = isPassed ? 0 : 1, resultCallType = EGameResultCallType.onResultCallbackNormal });
    }

    public void OnReplayGame() => CloseResultPanel(false);
    public void OnContinueGame() => CloseResultPanel(true);

    void CloseResultPanel(bool isPassed)
    {
        (isFirstload, resultPanel.Active) = (true, false);
        SetIsHidePauseButton(false);
        OnReportPlayData(isPassed);
    }

    void OnReportPlayData(bool isPassed)
    {
        (int progressNum, int score) = gameOverData;
        string json = new JsonObject
        {
            ["ProgressNum"] = progressNum,
            ["percentage"] = progressNum,
            ["time_consumed"] = gameTime,
        }.ToJsonString();
        int mode = isPassed ? ResultMode.Usual : ResultMode.StaysOpen;
        _onResultCallback(isPassed ? 0 : 2, score, 0, isPassed ? 1 : 0, 1, mode, json, "", -1, 0);
    }
}
