using System.Globalization;

namespace CSGames;

/// <summary>
/// The play-along above a keyboard: its screen (the fragment "scorePlay"), themes, buttons, and the coloured score at the end.
/// </summary>
public abstract partial class ScorePlayGame : PlayAlongGame
{
    /// <summary>Below the lowest notes of a staff of any size.</summary>
    const float LyricsRow = -100;

    static readonly Color RightColor = Color.Parse("#4AD326"), WrongColor = Color.Parse("#FF4848");

    [TemplateField] protected SceneObject staveBackGround, staveLayer, keyborad, maskPanel, gameOverPanel;
    [TemplateField] protected FollowingKeys keys;
    [TemplateField] SceneObject VideoPanel, videoMask, display, yellowCircle, leftHand, bothHands, rightHand;
    [TemplateField] protected Text title;
    [TemplateField] Text scoreText, maskText;
    [TemplateField] protected Image yinfuMask;
    [TemplateField] Image slider, sliderBg, scoreBg, maskPanelBg, gameBg, pianoBg, frame;
    [TemplateField] public Button backButton, pauseButton, againButton;
    /// <summary>While it plays, and while it rests.</summary>
    [TemplateField] Sprite[] pauseSprite;
    [TemplateField] Sprite lineSprite;
    [TemplateField] List<ChangeThemeMode> ChangeThemeModeList = [];

    protected PlayAlongEnd pianoGameEnd;
    /// <summary>Of the last run that the child played.</summary>
    protected PlayAlongScore score;
    /// <summary>The staff shows the result.</summary>
    protected bool isGameOver;
    string gameBgPath = "", xiangKuangPath = "", themeMode = "";

    /// <summary>What a note that nobody judged looks like at the end; null leaves it as it is drawn.</summary>
    protected virtual Color? UnjudgedColor => WrongColor;
    protected virtual bool ShowsKeys => true;
    protected virtual bool ShowsTitle => true;
    protected virtual bool HasThemedLine => true;
    protected virtual float LineHeight => 330;

    protected override void OnCreated()
    {
        base.OnCreated();
        pianoGameEnd = Get<PlayAlongEnd>();
        judge.PointsChanged = () => scoreText.Value = judge.scoreNum.ToString(CultureInfo.InvariantCulture);
        mnPractice.onKeyDownEvent = OnGameKeyDown;
        (Layer.RightBeatColor, Layer.WrongBeatColor, Layer.splitWidth) = (RightColor, WrongColor, 2);
        Layer.SetLyricsRow(LyricsRow);
        backButton.Clicked.Add(onBackButtonClick);
        pauseButton.Clicked.Add(onPauseButtonClick);
        againButton.Clicked.Add(onResetButtonClick);
        leftHand.Get<Button>().Clicked.Add(() => HandButton(1));
        rightHand.Get<Button>().Clicked.Add(() => HandButton(0));
        bothHands.Get<Button>().Clicked.Add(() => HandButton(PlayAlongJudge.BothHands));
        UtilTools.ShowOnAlertCanvas(gameOverPanel, 0);
        UtilTools.ShowOnAlertCanvas(starPrefab.Object, 1);
    }

    // The material

    protected void ReadMaterial(JsonNode node)
    {
        JsonNode game = node.At("game_data").At(0), entry = game.At("material_data").At(0);
        ReadParts(entry);
        SetUrl(game.Text("bgImg"), entry.Text("xiangkuang"), bgMusicPath, startMusic, entry.Text("theme"));
        title.Value = baseData.material_name;
        backButton.Object.Active = false;
        score = default;
    }

    public void SetUrl(string BgUrl, string xiangKuangUrl, string bgMusicUrl, string starMusicUrl, string themeModeUrl) =>
        (gameBgPath, xiangKuangPath, bgMusicPath, startMusic, themeMode) =
        (BgUrl ?? "", xiangKuangUrl ?? "", bgMusicUrl ?? "", starMusicUrl ?? "", themeModeUrl);

    /// <summary>After the practice's initUI, which drops the hooks.</summary>
    protected void LoadScore(string path, float lyricsOffset, bool hasOneStaff = false)
    {
        isGameOver = false;
        Layer.OnCreateBeatNodeEvent = CreateBeatNodeOver;
        mnPractice.initData(path);
        if (hasOneStaff) Layer.changeTrack(Layer.CurTrackIndex);
        Layer.setLyricsOffset(lyricsOffset);
        Layer.SetScrollViewNodeState(false);
        float inset = Layer.Rect.OffsetMin.x;
        foreach (SceneObject line in StaffLines)
        {
            line.Rect.SizeDelta = line.Rect.SizeDelta with { x = inset };
            line.setPositionX(-inset / 2);
        }
        SetThemeMode(themeMode);
        ShowPicture(gameBgPath, gameBg);
        ShowPicture(xiangKuangPath, pianoBg);
        ShowPicture(xiangKuangPath, frame);
    }

    protected IEnumerable<SceneObject> StaffLines =>
        Layer.GetstringContentNode1().getChildren().Concat(Layer.GetstringContentNode2().getChildren());

    static void ShowPicture(string url, Image image)
    {
        image.Enabled = false;
        if (url != "") MaterialPicture.Fill(url, image);
    }

    /// <param name="theme">"1" to "4"; any other leaves the colours as they are.</param>
    public void SetThemeMode(string theme)
    {
        Layer.SetCursorNodeSprite(lineSprite, Layer.GetCursorNode().Get<Image>().Color with { a = 1 }, true);
        Layer.GetCursorNode().setContentSize(26, LineHeight);
        if (theme is "1" or "2" or "3" or "4") setThemebyId(theme[0] - '1');
    }

    public void setThemebyId(int index)
    {
        ChangeThemeMode look = ChangeThemeModeList[index];
        Layer.GetCursorNode().setColor((HasThemedLine ? look : ChangeThemeModeList[0]).line);
        (slider.Color, sliderBg.Color, scoreBg.Color, yinfuMask.Color) = (look.slider, look.sliderBg, look.score, look.paper);
        maskPanelBg.Sprite = look.maskbgSprite;
        foreach (Button button in (Button[])[pauseButton, againButton])
        {
            button.Object.setColor(look.button);
            IconOf(button).Color = look.buttonInk;
        }
    }

    static Image IconOf(Button button) => button.Transform.Find("Icon").Get<Image>();

    /// <summary>The points, the progress and the title with them. The card of a result would cover half of them.</summary>
    protected void ShowHead(bool isShown) => scoreBg.Object.Active = sliderBg.Object.Active = isShown;

    protected void ShowHandButtons(bool isShown) =>
        bothHands.Transform.Parent.Object.Active = isShown && Layer.CombineFlag && Part.HasStaff;

    // Parts

    protected override void ShowPart()
    {
        HideEndView();
        if (curMode == PlayAlongPart.Prompt) return;
        bool isVideo = curMode == PlayAlongPart.Video;
        VideoPanel.Active = isVideo;
        videoMask.Active = curMode == PlayAlongPart.Demonstration;
        staveBackGround.Active = !isVideo;
        ShowHead(!isVideo);
        keyborad.Active = !Part.HasVideo && ShowsKeys;
        if (Part.HasVideo) SetVideoParent(display, isVideo ? VideoPanel : videoMask);
        if (keyborad.Active) keys.InitkeyBorad();
        ShowHand(PlayAlongJudge.BothHands);
    }

    protected override void Rewind()
    {
        base.Rewind();
        slider.FillAmount = 0;
        maskPanel.Active = !Part.HasVideo && ShowsKeys;
        maskText.Value = curMode switch
        {
            PlayAlongPart.Prompt => "仔细听哦！",
            PlayAlongPart.Waiting => "慢慢弹，音符会等你！",
            _ => "跟着音乐一起弹！",
        };
    }

    protected void CoverKeys(string words) => (maskPanel.Active, maskText.Value) = (true, words);

    protected override void ShowPlaying()
    {
        IconOf(pauseButton).Sprite = pauseSprite[isPause ? 1 : 0];
        if (isGamePlay) maskPanel.Active = false;
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        bool isResult = musicScoreParentObj.Active;
        againButton.Object.Active = !isResult;
        title.Object.Active = scoreBg.Object.Active && ShowsTitle;
        // The host's button stands in the same place.
        pauseButton.Object.Active = !isResult && GetBaseGameCtrlObj() is not { ActiveInScene: true };
        if (!isGamePlay) return;
        if (Layer.TotalTime > 0) slider.FillAmount = Layer.CurPlayTime / Layer.TotalTime;
        if (starPrefab.Object.Active) FlyStar(Time.Delta);
    }

    protected virtual void OnGameKeyDown(int hand, int beatIndex, int[] pitches)
    {
        if (pitches is not { Length: > 0 } || !keyborad.Active) return;
        keys.Light(pitches[0]);
    }

    // Buttons

    public abstract void onPauseButtonClick();

    /// <summary>After the running part was rewound.</summary>
    protected abstract void Restart();

    public void Reset(bool isPlay)
    {
        judge.GameOverChangeColor();
        // The child hears the try that counted, not the one that was broken off.
        if (IsRecordedPart) voice.Drop();
        Rewind();
        if (isPlay) Restart();
    }

    protected bool CanRestart => !isAllGameOver && curMode != PlayAlongPart.Prompt;

    public void onResetButtonClick()
    {
        if (!CanRestart) return;
        Choose(true);
        Reset(true);
    }

    public void onBackButtonClick()
    {
        Halt();
        CSceneManager.BackScene();
        PianoGameMusicPalyScene.isQuPuScene = false;
    }

    void HandButton(int hand)
    {
        if (!CanRestart) return;
        Choose(true);
        ShowHand(hand);
        Reset(true);
    }

    void ShowHand(int hand)
    {
        judge.Hand = hand;
        keys.Lead(Layer, judge.PlayedTracks);
        ShowHandButtons(true);
        yellowCircle.Transform.SetParent((hand == 0 ? rightHand : hand == 1 ? leftHand : bothHands).Transform, false);
        Layer.hiddenBeatNode(false);
        Layer.hiddenLyricsNode(false);
        if (hand == PlayAlongJudge.BothHands) return;
        Layer.HiddenBeatNodeByIndex(hand, false);
        Layer.hiddenLyricsNodeByIndex(hand, false);
    }

    /// <summary>From the first part on.</summary>
    public virtual void Replay() => GameSceneMode();

    /// <summary>The same in the score scene, where nothing is filmed.</summary>
    public void GameSceneMode()
    {
        AudioManager.Instance.StopMp3();
        StartOver();
    }

    /// <summary>The staff as it was before the end, at rest, for the host to go on.</summary>
    public void Restore()
    {
        HideEndView();
        Reset(false);
    }
}
