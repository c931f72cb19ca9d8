using com.quorble.BGT.structs;

namespace CSGames;

// The staff, the keys, the bells and what shows the choices.
public sealed partial class KeyboardPianoAndClockPractice
{
    const float BellsHeight = 240, TallKeysHeight = 280, KeysShare = 2.8f, TallScreen = 1000;
    const float HeaderShift = 120, HeaderGap = 10, HintLift = 20, WordsRise = 30;

    static readonly Color handSelectColor = Color.Parse("#FFC600"), handUnSelectColor = Color.Parse("#D8D8D8");
    static readonly Color mnLayerCustomPianoColor = Color.Parse("#66ACDF"), mnLayerCustomClockColor = Color.Parse("#3883EE");
    static readonly Color pianoBgColor = Color.Parse("#8DCFFF"), clockBgColor = Color.Parse("#64A4FF");

    [TemplateField] SceneObject staveBackGround, keyborad, clockKeyboardObj, maskPanel, handBtn, switchGameModeBtn;
    [TemplateField] SceneObject switchRealObj, switchPianoObj, switchClockObj;
    /// <summary>By hand mode, and from do to the high do.</summary>
    [TemplateField] SceneObject[] handButtons, bells;
    [TemplateField] Sprite[] gameModeSprites;
    [TemplateField] Sprite cursorBgSprite, micMuteSprite, micSpeakSprite;
    [TemplateField] Text scoreText, title;
    [TemplateField] Image micImg;
    [TemplateField] VoiceMeter meter;
    [TemplateField] FollowingKeys keys;
    [TemplateField] BeatFlash flash;

    /// <summary>Clef and signatures of the upper and the lower staff, which stay while the notes pass.</summary>
    readonly List<SceneObject> headers = [];
    /// <summary>From the start of the score to where they stay: less for a wide key.</summary>
    float headerShift;
    float clockImgDefaultY;
    bool isHeadMoving;

    SceneObject HintOf(RhythmClockType bell) => bells[(int)bell - 1].Transform.Find("top/Image").Object;
    bool IsPlayed(int staff) => handMode != staff;
    int TrackOf(int staff) => staff == 0 ? Layer.CurTrackIndex : Layer.CombineTrackIndex;

    /// <summary>The bell that answers a beat: that of its first note that has one.</summary>
    static RhythmClockType BellOf(in BeatRender beat) =>
        (RhythmClockType)beat.pitchArr.Select(pitch => DeskBells.BellOf(pitch)).FirstOrDefault(bell => bell > 0);

    /// <summary>In a small window they take their share of the canvas.</summary>
    static float KeysHeight => Platform.ScreenHeight > TallScreen ? TallKeysHeight : UIManager.Instance.screenY / KeysShare;

    void WireInstruments()
    {
        log("SetHintImgObjDict........");
        foreach ((int index, SceneObject bell) in bells.Index())
            bell.Get<StrokePad>().Down = _ => OnClockClickEvent((RhythmClockType)(index + 1));
        clockImgDefaultY = HintOf(RhythmClockType.Clock_Do).Rect.AnchoredPosition.y;
    }

    void LayOut()
    {
        Color ink = IsBells ? mnLayerCustomClockColor : mnLayerCustomPianoColor;
        staveBackGround.setColor(IsBells ? clockBgColor : pianoBgColor);
        (handBtn.Active, backPanelObj.Active, handPanel.Active) = (isGrandStaff, false, false);
        (Layer.splitWidth, Layer.lyricColor, Layer.celfColor) = (2, Color.white, ink);
        if (isGrandStaff) mnPractice.initUI(38, 16, 150, 0, false, 260, false, true, false);
        else mnPractice.initUI(120, 35, 120, 0, false, 420, IsBells, true, false);
        (Layer.NamesThings, Layer.JoinsStaves) = (IsBells, handMode == BothHands);
        mnPractice.initData(FileOf(material.Text("bgt")));
        if (!isGrandStaff) Layer.changeTrack(Layer.CurTrackIndex);
        Layer.RevealClef(Layer.Rect);
        Layer.setLyricsOffset(Layer.CombineFlag ? WordsRise : 0);
        Layer.SetScrollViewNodeState(false);
        Layer.SetCursorNodeSprite(cursorBgSprite, Color.white, true);
        foreach (SceneObject line in Layer.GetstringContentNode1().getChildren().Concat(Layer.GetstringContentNode2().getChildren()))
            line.setColor(ink);
        flash.PlaceFace(Layer.GetCursorNode());
        // The header is copied from the start of the score; the strip may stand where it was left.
        Layer.Reset();
        SetNode();
    }

    void SetNode()
    {
        headers.ForEach(header => Destroy(header));
        headers.Clear();
        Layer.GetstaveLeftNode().Active = false;
        if (IsBells || !Layer.CombineFlag) return;
        headerShift = MathF.Min(HeaderShift, Layer.ClefLeft);
        foreach (SceneObject measures in new[] { Layer.GetMeasureNode1(), Layer.GetMeasureNode2() })
        {
            if (measures.Transform.Find("ccNode-0") is not { } first) continue;
            SceneObject header = Copy(first.Object, Layer.Transform);
            (header.Name, header.Transform.Position) = ("Header", first.Position);
            header.Transform.LocalPosition -= new Vector3(headerShift, 0, 0);
            headers.Add(header);
        }
    }

    /// <summary>Notes are no part of the canvas and cannot be masked: they go out as they reach the header.</summary>
    void HideUnderHeader()
    {
        if (headers.Count == 0) return;
        float edge = HeaderGap - headerShift - Layer.getCurOffset().x;
        HideBefore(Layer.GetbeatContentNode(0), edge, false);
        HideBefore(Layer.GetbeatContentNode(1), edge, false);
        HideBefore(Layer.GetMeasureNode1(), edge, true);
        HideBefore(Layer.GetMeasureNode2(), edge, true);

        void HideBefore(SceneObject content, float x, bool hidesFirst)
        {
            for (int i = 0; i < content.Transform.ChildCount; i++)
            {
                Transform node = content.Transform.Child(i);
                float place = node.LocalPosition.x - Layer.cursorOffsetWidth;
                node.Object.Active = place > x && !(hidesFirst && node.Object.Name == "ccNode-0");
            }
        }
    }

    void onHandChangedMNLayerSetting(int index)
    {
        handMode = index;
        foreach ((int mode, SceneObject button) in handButtons.Index())
            button.setColor(mode == handMode ? handSelectColor : handUnSelectColor);
        handBtn.GetInChildren<Text>(true).Value = handButtons[handMode].GetInChildren<Text>(true).Value;
        Layer.GetPart1ContentNode.Active = IsPlayed(0);
        Layer.GetPart2ContentNode.Active = IsPlayed(1) && Layer.CombineFlag;
        foreach ((int staff, SceneObject header) in headers.Index()) header.Active = IsPlayed(staff);
        SceneObject cursor = Layer.GetCursorNode();
        cursor.setContentSize(26, handMode == BothHands ? 348 : 174);
        cursor.setPositionY(handMode switch { LeftHand => -77, RightHand => 68, _ => 0 });
    }

    protected override void ShowPart()
    {
        (keyborad.Active, clockKeyboardObj.Active) = (IsOnScreen && !IsBells, IsOnScreen && IsBells);
        (switchRealObj.Active, switchPianoObj.Active, switchClockObj.Active) = (!IsOnScreen, keyborad.Active, clockKeyboardObj.Active);
        keyborad.setContentSizeY(KeysHeight);
        staveBackGround.Rect.OffsetMin = new Vector2(0, !IsOnScreen ? 0 : IsBells ? BellsHeight : KeysHeight);
        switchGameModeBtn.Transform.Find("Icon").Object.setSprite(gameModeSprites[IsRhythm ? 0 : 1]);
        switchGameModeBtn.GetInChildren<Text>(true).Value = IsRhythm ? "逐音练习" : "全曲练习";
        title.Value = !IsRhythm ? "逐音练习" : curPlayMode == PlayMode.PlayMode_Slow ? "慢速练习" : "全曲练习";
        meter.Object.Active = !IsOnScreen;
        SetIsHidePauseButton(true);
        if (!keyborad.Active) return;
        keys.InitkeyBorad();
        keys.Lead(Layer, PlayedTracks);
        KeyName();
    }

    /// <summary>Names the keys on the screen, from do to ti.</summary>
    public void KeyName() => keys.ShowNames(true, pitch => BgtExtend.StepName(NoteName.Of(pitch)));

    protected override void ShowPlaying()
    {
        hasStarted |= isGamePlay;
        maskPanel.Active = !isGamePlay;
        (micImg.Sprite, micImg.FillAmount) = (isGamePlay ? micSpeakSprite : micMuteSprite, 0);
        if (isGamePlay && !IsOnScreen) SetVolumeCallback();
        else meter.Stop();
        if (isGamePlay && isModePause) Await();
        if (isGamePlay) return;
        voice.Pause();
        DelWaitTime();
    }

    /// <summary>The sign of the microphone follows its level.</summary>
    public void SetVolumeCallback()
    {
        meter.LevelHeard = RecordVolumeCallback;
        meter.Listen();
    }

    public static void RecordVolumeCallback(float level)
    {
        KeyboardPianoAndClockPractice live = SceneObject.FindComponent<KeyboardPianoAndClockPractice>();
        if (live != null) live.micImg.FillAmount = Math.Clamp(level + 100, 0, 1);
    }

    // Hints

    /// <summary>A beat is about to sound.</summary>
    void OnGameKeyDown(int hand, int beatIndex, int[] pitches)
    {
        if (pitches is not { Length: > 0 }) return;
        if (!IsRhythm) return;
        HideAllHintImage();
        if (!IsPlayed(hand)) return;
        BeatRender beat = Layer.GetBeatRender(TrackOf(hand), beatIndex);
        ShowHint(beat, beat.pitchArr);
    }

    void ShowHint(BeatRender beat, int[] pitches)
    {
        if (keyborad.Active) Array.ForEach(pitches, keys.Light);
        if (clockKeyboardObj.Active && BellOf(beat) is not RhythmClockType.None and var bell) ClockStartJump(HintOf(bell));
    }

    void ClockStartJump(SceneObject hint)
    {
        ClockStopJump(hint);
        Tween.MoveAnchoredY(hint.Rect, clockImgDefaultY + HintLift, 0.5f).SetEase(Ease.Linear).Loops(-1, LoopKind.ThereAndBack);
    }

    void ClockStopJump(SceneObject hint)
    {
        Tween.Kill(hint.Rect);
        hint.setPositionY(clockImgDefaultY);
    }

    void HideAllHintImage()
    {
        for (var bell = RhythmClockType.Clock_Do; bell <= RhythmClockType.Clock_Do_H; bell++) ClockStopJump(HintOf(bell));
    }

    void ClickPlayAnimation(RhythmClockType bell)
    {
        HintOf(bell).Get<ClipPlayer>().Play("an");
        if (isHeadMoving) return;
        isHeadMoving = true;
        UiRect head = bells[(int)bell - 1].Transform.Find("top/head").Object.Rect;
        Vector2 rest = head.AnchoredPosition;
        Tween.MoveAnchoredY(head, rest.y - 10, 0.2f).SetEase(Ease.InOutCubic)
            .OnEnd(() => (head.AnchoredPosition, isHeadMoving) = (rest, false));
    }
}
