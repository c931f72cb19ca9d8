using com.quorble.Audio;
using com.quorble.BGT.structs;
using com.quorble.common;

namespace CSGames;

/// <summary>
/// A play-along on the keys of the screen or on a real instrument, as the child chooses, on one staff or two. It can be filmed, and
/// the host can put it on a stage.
/// </summary>
public abstract partial class KeyPlayGame : ScorePlayGame
{
    /// <summary>In playFollow the staff waits for each note.</summary>
    public enum PlayMode { none, playFollow }

    const string MonsterTemplate = "GRhythm_RhythmFruitGame/Prefabs/RhythmFruitGame/RhythmFruitGameMonster";
    const string MonsterPool = "FruitGameMonster";
    const float SwitchLift = 94, ClefRoom = 80, WordsRoom = 54, OneStaffWords = -15, LargeSpace = 52;

    protected static readonly Color LineBlue = Color.Parse("#66ACDF");

    [TemplateField] protected BeatFlash flash;
    [TemplateField] protected SceneObject bgBtnObj, switchBgObj;
    [TemplateField] protected Image pianoImg, keyboardImg;
    [TemplateField] SceneObject keyboardMaskObj, recordPlace;
    [TemplateField] VoiceMeter meter;

    protected bool isMaxStave;
    /// <summary>An animal stands for each rest.</summary>
    bool emptyIsDog;
    float bgstartX;

    /// <summary>The show has the room of the keys.</summary>
    protected bool IsBareStage => IsEnterStageShow() && isMaxStave;
    protected override bool ShowsKeys => !IsBareStage;
    /// <summary>The child's picture takes the title's place.</summary>
    protected override bool ShowsTitle => recordPlace.Transform.ChildCount == 0 || !recordPlace.Transform.Child(0).Object.Active;
    protected bool isVirtualPiano => judge.isVirtualPiano;
    public PlayMode playMode => curMode == PlayAlongPart.Waiting ? PlayMode.playFollow : PlayMode.none;

    // What the games differ in

    /// <summary>The input that a material begins with, until the child changes it; null for the one before.</summary>
    protected virtual bool? StartsOnKeys => jsonNode.Int("pianoOrKey") == 1;
    /// <summary>Of staff lines, clefs and signatures.</summary>
    protected abstract Color Ink { get; }
    /// <summary>Of bar lines and ledger lines; null leaves them black.</summary>
    protected virtual Color? BarInk => null;
    /// <summary>The keys' height follows the screen's shape, and the switch slides in when it changes.</summary>
    protected virtual bool IsNewLook => true;
    protected virtual int FirstPart => 0;
    /// <summary>The score is laid out; no part has begun.</summary>
    protected virtual void OnScoreLoaded() { }

    protected override void OnCreated()
    {
        base.OnCreated();
        bgstartX = bgBtnObj.Rect.AnchoredPosition.y;
        bgBtnObj.Get<Button>().Clicked.Add(() => ClickSwithType(false));
        keyboardMaskObj.Add<TapButton>().Clicked.Add(TouchKeys);
        keys.keyboardManager.onKeyDownToPitch = KeyDownPitch;
        keys.keyboardManager.onKeyUpStopMidi += KeyUp;
        Layer.ChangeBeatColorEvent = ChangeBeatColor;
        judge.Hit = (track, beat) => flash.ShowEffect(Layer.GetBeatNode(track, beat));
        MakeRecorder();
    }

    protected override void _InitData(JsonNode node)
    {
        ReadMaterial(node);
        HideEndView();
        isMaxStave = jsonNode.Int("is_max_stave") == 1;
        (judge.Window, judge.HearsOctaves) = (isMaxStave ? PlayAlongJudge.TwoStaves : PlayAlongJudge.OneStaff, !isMaxStave);
        emptyIsDog = jsonNode.Flag("emptyIsDog") && !isMaxStave;
        if (emptyIsDog) ObjectPool.getInstance().createPool(MonsterPool, 10, LittleGameAssetsTools.Load<SceneObject>(MonsterTemplate));
        staveBackGround.Active = keyborad.Active = true;
        ArrangeScreen();

        FitStaff(isMaxStave ? 16 : LargeSpace, LoadStaff, () => isMaxStave ? LargeSpace : FittingSpace(HalfPaper, HalfPaper));
        if (isMaxStave && !Layer.CombineFlag) Layer.setLyricsOffset(OneStaffWords);
        // The words of a large staff need room above the keys, and those of a bare stage above the screen's edge.
        bool hasWords = Layer.MusicScoreRender.lyricsTrackIndex >= 0;
        if (hasWords && (!isMaxStave || IsBareStage)) Layer.Rect.OffsetMin = Layer.Rect.OffsetMin with { y = WordsRoom };
        // Below the words, which it would cross out at the end.
        Layer.GetScrollViewNode().getChildByName("Scrollbar Horizontal").setPositionY(-Layer.Rect.OffsetMin.y);
        foreach (SceneObject line in StaffLines) line.setColor(Ink);
        flash.PlaceFace(Layer.GetCursorNode());
        OnScoreLoaded();
        SetInput(!IsBareStage && (StartsOnKeys ?? isVirtualPiano));

        isCountDown = false;
        DealGameData(FirstPart);
        isCountDown = true;
        PrepareEnding();
    }

    void LoadStaff(float lineSpace)
    {
        mnPractice.initUI(isMaxStave ? 38 : 100, lineSpace, 150, 0, false, 220, !isMaxStave, true, false);
        (Layer.celfColor, Layer.barColor) = (Ink, BarInk);
        Layer.IsCreateBeatNodeEvent = (_, _, beat) => !emptyIsDog || beat.isEmpty != 1;
        LoadScore(FileOf(jsonNode.Text("bgt")), isMaxStave ? -120 : OneStaffWords, hasOneStaff: !isMaxStave);
    }

    /// <summary>The staff stands in the middle.</summary>
    float HalfPaper => Layer.Rect.Size.y / 2;

    /// <summary>The board in the size that suits the screen, with the keys that a part begins with.</summary>
    public void ReloadKeyBoard()
    {
        Vector2 canvas = Object.GetInParents<Canvas>().Object.Rect.Size;
        float boardHeight = IsNewLook ? BoardHeight(canvas.x, canvas.y, baseData.isEnterStageShow) : 230;
        keyborad.setContentSizeY(boardHeight);
        maskPanel.setContentSizeY(boardHeight);
        staveBackGround.Rect.OffsetMin = new Vector2(0, IsBareStage ? 0 : boardHeight);
        if (ShowsKeys) keys.InitkeyBorad();
    }

    void ArrangeScreen()
    {
        ReloadKeyBoard();
        // On a stage the staff lies low, under the picture of the child.
        float top = !IsBareStage ? 59 : PlatformUtil.isIpad() ? 200 : 430;
        staveLayer.Rect.OffsetMax = new Vector2(0, -top - (IsBareStage ? 0 : 78));
        // The large clef of one staff needs more room than there is before the cursor.
        Layer.Rect.OffsetMin = new Vector2(isMaxStave ? 0 : ClefRoom, 0);
        bgBtnObj.Active = !IsBareStage;
        _countDownPanel.SetCenterCountDownPosition(0, IsBareStage ? -170 : 0);
        if (IsBareStage) SetIsHidePauseButton(false);
    }

    /// <summary>What the keys get of a canvas of this size.</summary>
    public static float BoardHeight(float width, float height, bool isStageShow)
    {
        float board = !isStageShow ? 230 : height < 1000 ? 200 : 210;
        if (isStageShow && width is > 1334 and < 2000 && height is > 750 and < 1000) board -= (height - 750) * 0.1f;
        if (width < 1334) board -= (1334 - width) * 0.15f;
        float perUnit = width switch { < 1334 => 0.95f, 1334 => 0.875f, < 2000 => 0.19f, _ => isStageShow ? 0.1f : 0.09f };
        if (width < 2500 && height > 1000) board -= (height - 1000) * perUnit;
        // A very tall window would leave no keys at all.
        return MathF.Max(board, 88);
    }

    /// <summary>Names and pictures on the white keys.</summary>
    protected void DressKeys(bool hasMasks)
    {
        keys.keyboardManager.ClearKeySprites();
        keys.ShowNames(jsonNode.Flag("isShowSongName"));
        int index = keys.startKeyIndex;
        foreach (whitekeyData key in jsonNode.At("whitekeyImgArr").Items().Select(whitekeyData.Read))
            keys.keyboardManager.SetKeySprite(index++, key.whitekeyUrl, key.iscolour, hasMasks && key.isShowMask);
    }

    /// <summary>The picture of one white key.</summary>
    public readonly record struct whitekeyData(bool iscolour, bool isShowMask, string whitekeyUrl)
    {
        public static whitekeyData Read(JsonNode key) => new(key.Flag("iscolour"), key.Flag("isshowmask"), key.Text("whitekeyImg"));
    }

    // Parts

    protected override void ShowPart()
    {
        base.ShowPart();
        bgBtnObj.Active = keyborad.Active;
        if (curMode == PlayAlongPart.PlayAlong) SetGameMode();
    }

    /// <summary>Whether the notes have the colours of a game.</summary>
    public void SetGameMode()
    {
        bool isGameMode = jsonNode.Int("cur_game_mode") == 0;
        if (Layer.isGameMode == isGameMode) return;
        Layer.isGameMode = isGameMode;
        Layer.ReloadStave();
    }

    protected override void ShowPlaying()
    {
        base.ShowPlaying();
        if (isGamePlay && !isVirtualPiano) meter.Listen();
        else meter.Stop();
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (!isVirtualPiano) meter.ShowLevel();
    }

    protected override void Rewind()
    {
        flash.Clear();
        base.Rewind();
    }

    protected override void CreateBeatNodeOver(TrackRender track, int index, SceneObject beatObj, BeatRender beat)
    {
        base.CreateBeatNodeOver(track, index, beatObj, beat);
        if (!emptyIsDog || beat.isEmpty != 1) return;
        SceneObject monster = StripGame.FromPool(Object, MonsterPool);
        monster.Transform.SetParent(beatObj.Transform, false);
        monster.Transform.LocalScale = Vector3.one;
        monster.Rect.Pivot = Vector2.zero;
        monster.setContentSize(110, 110);
        monster.Transform.LocalPosition = new Vector3(0, 50);
    }

    /// <summary>A right note glows in place of changing its colour.</summary>
    protected virtual void ChangeBeatColor(int status, SceneObject beatObj, BeatRender beat, int beatIndex, int trackIndex)
    {
        if (status > BeatVerdict.Missed) flash.Glow(beatObj);
    }

    void KeyDownPitch(int[] pitches)
    {
        if (isGamePlay && isVirtualPiano && pitches is { Length: > 0 }) judge.KeyDownPitch(pitches[0]);
    }

    void KeyUp() => log("按键抬起");

    // Buttons

    public override void onPauseButtonClick()
    {
        if (isAllGameOver) return;
        Choose(isPause);
        if (isPause) Restart();
        else Pause();
    }

    protected override void Restart()
    {
        if (recorder.AsksFirst) recorder.RequestPlay();
        else if (curMode == PlayAlongPart.Prompt) StartOrResume();
        else PlayGame();
    }

    /// <summary>Changes between the keys of the screen and the microphone.</summary>
    /// <param name="isInit">False also begins the part anew.</param>
    public void ClickSwithType(bool isInit)
    {
        if (isAllGameOver) return;
        SetInput(!isVirtualPiano);
        if (isInit || !CanRestart) return;
        Choose(true);
        Reset(true);
    }

    /// <summary>Who has no instrument taps the covered keys. Who has earned something has one, and only leans on the screen.</summary>
    void TouchKeys()
    {
        if (!isGamePlay || judge.EarnedPoints + score.Right > 0) return;
        ClickSwithType(false);
        PlaySound(Platform.PackagedFolder + "/mp3/Game/PictureGame/keyboardTip.mp3", () => { });
    }

    void ShowHostControls() => SetIsHidePauseButton(!IsBareStage && (IsNewLook || isVirtualPiano));

    void SetInput(bool isKeys)
    {
        judge.isVirtualPiano = isKeys;
        mnPractice.EnableAudioProcess = keyboardMaskObj.Active = !isKeys;
        switchBgObj.setPositionX((isKeys ? keyboardImg : pianoImg).Rect.AnchoredPosition.x);
        Color chosen = Color.white, other = Color.Parse("#8FA0B8");
        (keyboardImg.Color, pianoImg.Color) = isKeys ? (chosen, other) : (other, chosen);
        if (IsBareStage) return;
        ShowHostControls();
        if (!IsNewLook) return;
        Tween.Kill(bgBtnObj.Rect);
        bgBtnObj.setPositionY(bgstartX + SwitchLift);
        Tween.MoveAnchoredY(bgBtnObj.Rect, bgstartX, 0.5f);
    }
}
