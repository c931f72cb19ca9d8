using System.Globalization;
using com.quorble.BGT.structs;
using com.quorble.common;
using com.quorble.MusicalNotation;

namespace CSGames;

public enum QuaverJumpGameStatus { None = 0, Prepare = 1, Playing = 2, Pause = 3, End = 4 }

/// <summary>
/// ZAZE runs along a score, and every note is a pond. Whoever makes a sound lets ZAZE jump; who is on the ground at a pond gets wet, and the
/// run is over.
/// </summary>
public sealed class QuaverJumpMain : LittleGameBase
{
    const string Folder = "GRhythm_QuaverJumpGame/Prefabs/Prefabs/", LotusPool = "QuaverLotus", LandPool = "QuaverEmptyLand";
    // In layout units.
    const float cursorOffset = 300, beatOffset = 60, beatWidthOffset = 80, NoteWidth = 80, GroundHeight = -296, LandStep = 160, HillStep = 1334;
    /// <summary>Until a sound has been heard. The ponds lie so much later, that who sings on the note is right.</summary>
    const float HearingTime = 0.1f;
    /// <summary>Decibels from which on a sound counts.</summary>
    const float Threshold = -100;

    [TemplateField] MusicalNotationGamePractice mnPractice;
    [TemplateField] MusicalNotationGameLayer mnLayer;
    [TemplateField] VoiceMeter microphone;
    [TemplateField] Image microphoneImg;
    [TemplateField] SceneObject player, land, hills, hint;
    [TemplateField] ClipPlayer playerAnim;
    [TemplateField] Text timeText, scoreText;
    [TemplateField] Sprite lotusSpr, lotusLightSpr;
    [TemplateField] AudioClip splash;

    readonly Dictionary<int, Image> customObjDic = [];
    BeatRender[] beats = [];
    CountIn countIn;
    QuaverJumpGameStatus gameStatus;
    float moveSpeed, totalTime, gameTime, jumpStart, restHeight;
    int correctNum, curBeatIndex;

    float beatHeadTime => (beatWidthOffset - beatOffset) / moveSpeed;
    float beatTailTime => beatWidthOffset / moveSpeed;
    float JumpTime => beatTailTime + 2 * beatHeadTime;
    bool IsJumping => gameTime - jumpStart < JumpTime;
    float inputVolume => microphone.Level - Threshold;

    protected override void OnCreated()
    {
        countIn = new CountIn(this, StartGame);
        restHeight = player.Rect.AnchoredPosition.y;
        ObjectPool pools = ObjectPool.getInstance();
        pools.createPool(LotusPool, 10, LittleGameAssetsTools.Load<SceneObject>(Folder + "QuaverJumpLotus"));
        pools.createPool(LandPool, 10, LittleGameAssetsTools.Load<SceneObject>(Folder + "QuaverEmptyLand"));
    }

    // The material

    protected override void _InitData(JsonNode node)
    {
        string score = node.At("game_data").At(0).At("material_data").At(0).Text("bgt");
        mnPractice.initUI(NoteWidth, 20, 150, 0, false, cursorOffset, false, true, false);
        mnLayer.OnCustomBeatNodeCreateEvent = OnCustomBeatNodeCreateEvent;
        mnPractice.initData(LessonUtil.URLtoLessonPath(score, false));
        mnPractice.EnableAudioProcess = mnPractice.EnableMidiPlay = false;
        mnLayer.changeTrack(0);
        mnPractice.Reset();
        mnLayer.setEnableScroll(false);
        mnLayer.GetScrollViewNode().getChildByName("Scrollbar Horizontal").Active = false;
        mnLayer.hiddenCursorNode(true);

        beats = mnLayer.getTrackRender(0).beatRenderArr;
        moveSpeed = beats[0].beatWidth / beats[0].beatTime;
        totalTime = mnLayer.TotalTime;
        (gameStatus, gameTime, correctNum, curBeatIndex, jumpStart) = (QuaverJumpGameStatus.None, 0, 0, 0, float.MinValue);
        countIn.Stop();
        hint.Active = true;
        SetIsHidePauseButton(false);
        Animate(false);
        playerAnim.Speed = 0;
        ShowRun();
    }

    SceneObject OnCustomBeatNodeCreateEvent(int track, int index)
    {
        BeatRender beat = mnLayer.GetBeatRender(track, index);
        SceneObject node = Object.clone<SceneObject>(true, beat.isEmpty == 1 ? LandPool : LotusPool);
        node.Rect.Pivot = Vector2.zero;
        // The pond lies where ZAZE must be in the air.
        float middle = beat.isEmpty == 1 ? beatWidthOffset : beatWidthOffset - beatOffset / 2 + HearingTime * beat.beatWidth / beat.beatTime;
        node.Rect.AnchoredPosition = new Vector2(middle - node.Rect.Size.x / 2, GroundHeight);
        Image picture = node.Get<Image>();
        if (beat.isEmpty != 1) picture.Sprite = lotusSpr;
        customObjDic[index] = picture;
        return node;
    }

    // Playing

    protected override void _BranchPlay()
    {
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

    protected override void _BranchPause()
    {
        countIn.Stop();
        gameStatus = QuaverJumpGameStatus.Pause;
        mnPractice.Pause();
        mnLayer.setEnableScroll(false);
        playerAnim.Speed = 0;
    }

    protected override void _BranchBack() => microphone.Stop();

    protected override void OnFrame()
    {
        microphoneImg.FillAmount = Math.Clamp(inputVolume / 60, 0, 1);
        if (gameStatus != QuaverJumpGameStatus.Playing) return;
        gameTime = mnLayer.CurPlayTime;
        if (inputVolume > 0) OnPlayerJump();
        Animate(IsJumping);
        ShowRun();
        if (IsInWater()) OnEndGame(false);
        else if (gameTime >= totalTime || mnLayer.IsRun == 0) OnEndGame(true);
    }

    void OnPlayerJump()
    {
        if (IsJumping) return;
        jumpStart = gameTime;
        correctNum++;
        hint.Active = false;
    }

    void Animate(bool isFlying)
    {
        playerAnim.SetFlag("ZaZeRun", !isFlying);
        playerAnim.SetFlag("ZaZeFly", isFlying);
    }

    void ShowRun()
    {
        float way = gameTime * moveSpeed, jumped = (gameTime - jumpStart) / JumpTime;
        land.setPositionX(-way % LandStep);
        hills.setPositionX(-way / 4 % HillStep);
        player.Rect.AnchoredPosition = player.Rect.AnchoredPosition with { y = restHeight + (IsJumping ? 4 * jumped * (1 - jumped) * 2 * beatWidthOffset : 0) };
        timeText.Value = string.Create(CultureInfo.InvariantCulture, $"{(int)gameTime / 60:D2}:{(int)gameTime % 60:D2}");
        scoreText.Value = correctNum.ToString(CultureInfo.InvariantCulture);
    }

    /// <summary>The note that the run has reached lights its pond up for as long as it is being crossed.</summary>
    bool IsInWater()
    {
        int beat = mnLayer.GetCurBeatIndex(0);
        if (beats[beat].isEmpty == 1) return false;
        curBeatIndex = beat;
        float since = gameTime - beats[beat].beatOffsetTime - HearingTime;
        if (customObjDic.TryGetValue(beat, out Image pond) && pond != null) pond.Sprite = since < beatTailTime ? lotusLightSpr : lotusSpr;
        return since > beatHeadTime && since < beatTailTime && !IsJumping;
    }

    // The end

    void OnEndGame(bool isPassed)
    {
        gameStatus = QuaverJumpGameStatus.End;
        mnPractice.Pause();
        microphone.Stop();
        SetIsHidePauseButton(true);
        playerAnim.Speed = 0;
        if (!isPassed)
        {
            Get<AudioSource>().PlayOnce(splash);
            Tween.MoveAnchoredY(player.Rect, restHeight - 60, 0.4f).SetEase(Ease.OutQuad);
        }
        Tween.Delay(0.8f, () => Report(isPassed), this);
    }

    void Report(bool isPassed)
    {
        if (!baseData.inMiniGame)
        {
            GameEnd(new GameResultInfo { status = isPassed ? 0 : 1, resultCallType = EGameResultCallType.onResultCallbackNormal });
            return;
        }
        int progressNum = beats.Length == 0 ? 0 : curBeatIndex * 100 / beats.Length;
        string json = new JsonObject { ["ProgressNum"] = progressNum, ["percentage"] = progressNum, ["time_consumed"] = gameTime }.ToJsonString();
        _onResultCallback(isPassed ? 0 : 2, correctNum, 0, isPassed ? 1 : 0, 1, isPassed ? 0 : -1, json, "", -1, 0);
    }
}
