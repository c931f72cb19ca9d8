namespace CSGames;

/// <summary>Playing along on two staves with a real piano: only the microphone judges, and each point sends a star flying.</summary>
public sealed class PianoGameMusicPlay : ScorePlayGame
{
    const float HeadLeft = 36;

    [TemplateField] SceneObject staveleft;

    /// <summary>The clef and signatures that stay at the left, of each staff.</summary>
    SceneObject[] upperSigns = [], lowerSigns = [];

    protected override TempoTable Tempos => TempoChoice.GrandStaff;
    protected override Color? UnjudgedColor => null;
    protected override bool ResumesAtOnce => false;
    protected override bool RecordsSound => true;

    protected override void OnCreated()
    {
        base.OnCreated();
        // Below the notes, which the child reads meanwhile.
        _countDownPanel.SetCenterCountDownPosition(480, -260);
        judge.PointsChanged += () =>
        {
            if (judge.scoreNum > 0) GetStar();
            else starPrefab.Object.Active = false;
        };
        UtilTools.ShowOnAlertCanvas(staveleft, -1);
    }

    protected override void _InitData(JsonNode node)
    {
        ReadMaterial(node);
        LayOut(FileOf(jsonNode.Text("bgt")));
        isCountDown = true;
        DealGameData(0);
        VoiceMeter.Watch(this, () => isGamePlay && judge.isModePause);
    }

    void LayOut(string scorePath)
    {
        HideEndView();
        staveBackGround.Active = true;
        mnPractice.initUI(38, 16, 150, 0, false, 260, false, true, false);
        Layer.OnCreateMeasureNodeEvent = null;
        LoadScore(scorePath, 30);
        staveleft.setColor(yinfuMask.Color);
        SetNode();
    }

    /// <summary>The clefs and signatures of the first measure stay at the left, and the notes pass behind them.</summary>
    void SetNode()
    {
        foreach (SceneObject old in staveleft.getChildren()) DestroyNow(old);
        upperSigns = Keep(Layer.GetstringContentNode1(), Layer.GetMeasureNode1());
        lowerSigns = Layer.CombineFlag ? Keep(Layer.GetstringContentNode2(), Layer.GetMeasureNode2()) : [];
        Layer.OnCreateMeasureNodeEvent = (_, index, measure, _) =>
        {
            if (index != 0 || isGameOver) return;
            foreach (SceneObject sign in SignsOf(measure)) sign.removeFromParent();
        };
        Layer.ReloadStave();
        ShowFixedSigns(true);
    }

    static SceneObject[] SignsOf(SceneObject measure) =>
        [.. measure.getChildren().Where(sign => sign.Name is "imageNode-celfNode" or "ccNode")];

    SceneObject[] Keep(SceneObject lines, SceneObject measures)
    {
        foreach (SceneObject line in lines.getChildren())
        {
            SceneObject piece = Copy(line, staveleft.Transform);
            UiRect rect = piece.Rect;
            (rect.AnchorMin, rect.AnchorMax) = (new Vector2(0, 0.5f), new Vector2(1, 0.5f));
            rect.SizeDelta = rect.SizeDelta with { x = -25 };
            rect.AnchoredPosition = new Vector2(12.5f, staveleft.Transform.ToLocalPoint(line.Transform.Position).y);
        }
        SceneObject[] signs = SignsOf(measures.Transform.Child(0).Object);
        if (signs.Length == 0) return [];
        float left = signs.Min(sign => staveleft.Transform.ToLocalPoint(sign.Transform.Position).x);
        return Array.ConvertAll(signs, sign =>
        {
            SceneObject kept = Copy(sign, staveleft.Transform);
            kept.Transform.LocalPosition = staveleft.Transform.ToLocalPoint(sign.Transform.Position) + new Vector3(HeadLeft + 20 - left, 0);
            foreach (SpriteRenderer picture in kept.GetAllInChildren<SpriteRenderer>()) picture.SortingLayer = SortingLayers.Get("Alert");
            return kept;
        });
    }

    public override void SetNodePosition(float Node1x, float Node2x)
    {
        foreach (SceneObject sign in upperSigns) MoveRight(sign, Node1x);
        foreach (SceneObject sign in lowerSigns) MoveRight(sign, Node2x);
    }

    void ShowFixedSigns(bool isShown)
    {
        staveleft.Active = isShown;
        foreach (SceneObject part in Layer.GetstaveLeftNode().getChildren()) part.Active = !isShown;
    }

    // The score scene

    /// <summary>One judged run of a score that comes without a material.</summary>
    public void OpenInScene(StavePracticeData data, string theme)
    {
        ReadParts(null);
        SetUrl(data.bg_Url, data.bg_frame_Url, data.mp3_url2, "", theme);
        LayOut(data.bgt_url);
        (starSpeeed, backButton.Object.Active, isCountDown) = (60, true, false);
        DealGameData(0);
        StartRoutine(PlayCountDown());
    }

    protected override void OnPicturesCounted()
    {
        if (!isGamePlay && !isPause && !IsCountingIn) onPauseButtonClick();
    }

    // Playing

    protected override void _BranchPlay()
    {
        if (curMode != PlayAlongPart.Prompt && isPause && !isAllGameOver) Count();
        else StartOrResume();
    }

    public override void onPauseButtonClick()
    {
        if (isAllGameOver) return;
        bool plays = !isGamePlay;
        Choose(plays);
        if (!plays) Pause();
        else if (curMode == PlayAlongPart.Prompt) StartOrResume();
        else Count();
        OnBranchPlayStatesChange(plays);
    }

    protected override void Restart()
    {
        if (Part.HasStaff) Count();
        else Play();
    }

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        voice.Free();
    }

    // The end

    protected override void OnMaterialEnd()
    {
        SetGameEndPanel();
        if (!PianoGameMusicPalyScene.isQuPuScene) SubmitResult();
    }

    public void SetGameEndPanel()
    {
        gameOverPanel.Active = PianoGameMusicPalyScene.isQuPuScene;
        starPrefab.Object.Active = false;
        CoverKeys("弹完啦！");
        ShowFixedSigns(false);
        RestGame();
    }

    protected override void HideEndView()
    {
        base.HideEndView();
        ShowFixedSigns(curMode != PlayAlongPart.Video);
    }

    void SubmitResult()
    {
        // A staff that waits asks for no rhythm.
        int stars = PlayAlongScore.ResultStars(curMode == PlayAlongPart.Waiting ? score.correctNum : score.totalScore);
        GameEnd(new GameResultInfo
        {
            isCanNext = false,
            isShowDefaultPanel = false,
            showIntegralTime = showIntegralTime,
            postToServerId = UploadChain.Text(baseData.material_id),
            getStar = stars,
            integral = stars,
        });
    }
}
