using com.quorble.BGT.structs;
using com.quorble.MusicalNotation;

namespace CSGames;

// The strip and what is drawn on it.
public sealed partial class RhythmPressClockNew2
{
    const string HitBell = "imageNode-hitBell";
    const float cursorOffset = 420, HeadMiddle = 22;
    static readonly Color lineBlue = Color.Parse("#5188D6"), faintBlack = new(0, 0, 0, 0.3f), grey = new(0.5f, 0.5f, 0.5f);

    [TemplateField] SceneObject bg2Canvas, cursorNodeImg;
    [TemplateField] Sprite cursorSprite, studentSectionBgTipSprite, teacherSectionBgTipSprite;
    [TemplateField] Image sectionHeadImg, avatarFrame;
    [TemplateField] Color rightColor;
    /// <summary>Small bells in place of notes, for scores that are written where the bells sound.</summary>
    [TemplateField] bool isShowSmallClock;

    /// <summary>The heads of the beats in view.</summary>
    readonly Dictionary<int, SceneObject> noteObjDict = [];
    /// <summary>What the strip was laid out for: note width, tails and sections.</summary>
    (float, bool, bool) laidOut;

    bool isSingAlongMode => startNoteIndexArr.Length > 0;
    Color imageColor => isSingAlongMode ? faintBlack : lineBlue;

    void OnDrawStaveUI()
    {
        log("OnDrawStaveUI........");
        SetUpCursor();
        if (isUseVirtualirtualInstruments) mnLayer.celfColor = lineBlue;
        (mnLayer.splitWidth, mnLayer.stemWidth, mnLayer.gameName) = (isSection == 1 ? 3 : 2, 5, nameof(RhythmPressClockNew2));
        (mnLayer.WrongBeatColor, mnLayer.RightBeatColor, mnLayer.tailColor) = (grey, rightColor, imageColor);
        bool haveSectionTip = isSection == 1 && gameMode != RhythmGameMode.FullScreen;
        // The next stage of a lesson may have the same music and look different.
        (float, bool, bool) layout = (beatNoteWidth, isDrawNoteTail, haveSectionTip);
        if (!isAgain || laidOut != layout)
            mnPractice.initUI(beatNoteWidth, lineSpaceHeight, 120, 0, false, cursorOffset, true, isDrawNoteTail, haveSectionTip);
        laidOut = layout;
        mnLayer.EmptyISDog(emptyIsDog, dogScale);
        mnLayer.SetDrawPosLine(drawPosLine);
        InItMusicalNatation();
        LoadScore();
        mnLayer.RevealClef(Rect);
        particalParent.setPositionX(mnLayer.cursorOffsetWidth + HeadMiddle);
        foreach (SceneObject line in mnLayer.GetstringContentNode1().getChildren()) line.setColor(imageColor);
        PlaceLyrics();
        InitSection();
    }

    void SetUpCursor()
    {
        SceneObject cursor = mnLayer.GetCursorNode();
        if (isCustomCursor == 1)
        {
            mnLayer.SetCursorNodeSprite(cursorSprite, Color.white, true);
            cursor.setContentSizeY(375);
        }
        else mnLayer.SetCursorNodeSprite(null, Color.Parse("#79FF00"), false);
        cursor.Get<Image>().Enabled = false;
        cursor.addChild(cursorNodeImg);
        cursorNodeImg.setPosition(0, 0);
        ShowHappyFace(false);
    }

    void ShowHappyFace(bool isHappy)
    {
        cursorNodeImg.getChildByName("happyImg").Active = isHappy;
        cursorNodeImg.getChildByName("Face").Active = !isHappy;
    }

    void InItMusicalNatation()
    {
        mnLayer.IsCreateBeatNodeEvent = (_, _, beat) => beat.isEmpty != 1 || !isHideEmpty;
        mnLayer.IsCreateMeasureNodeEvent = (_, index, _) => isDrawNoteTail || index == 0;
        mnLayer.OnCreateBeatNodeEvent = OnCreatBeat;
        mnLayer.OnCreateMeasureNodeEvent = OnCreateMeasureNodeEvent;
        mnLayer.onBeatCollisionEvent = SetClockObjState;
        mnLayer.ChangeBeatColorEvent = ChangeBeatColor;
        (mnPractice.pitchChangeEvent, mnPractice.IsBlown, mnPractice.recognizeType) = (GetPitchChangeValue, IsBlown, ForBells);
        mnPractice.IsTeachers = IsTeacherDemo;
        PanelExtends.onRevemoFromParentHandle = RemoveBeatNode;
        if (isShowSmallClock) ShowSmallBells();
    }

    void ReleaseStave()
    {
        if (PanelExtends.onRevemoFromParentHandle == RemoveBeatNode)
            PanelExtends.onRevemoFromParentHandle = mnLayer.OnRevemoFromParentHandle;
        Tween.Complete(effectImgRectTrans.Transform);
        foreach (SceneObject control in Controls)
            if (control.Get<Canvas>() is { } canvas) canvas.OverrideSorting = false;
    }

    void PlaceLyrics()
    {
        bool hasPictures = hitBellDataList.Count > 0, isTablet = PlatformUtil.isIpad() || PlatformUtil.isLearningMachine();
        mnLayer.setLyricsOffset(!hasPictures ? -28 : isTablet ? -80 : -70);
        mnLayer.GetcontentNode().setPositionY(hasPictures ? 20 : 0);
        // Lines, beams and bar lines rise with the notes, which would else show other pitches.
        float rise = hasPictures ? 28 : 0;
        mnLayer.GetbeatContentNode(0).setPositionY(rise);
        mnLayer.GetMeasureNode1().setPositionY(rise);
        mnLayer.GetstringContentNode1().setPositionY(mnLayer.GetcontentNode().getPosition().y + rise);
        bg2Canvas.Active = !hasPictures || gameMode == RhythmGameMode.GameAndPressClock;
        SceneObject band = bg2Canvas.getChildByName("Image");
        band.Active = isSection != 1;
        band.setPositionOffsetBottom(hasPictures ? 0 : 44);
    }

    void InitSection()
    {
        bool hasSections = isSingAlongMode && endNoteIndexArr.Length >= startNoteIndexArr.Length
            && startNoteIndexArr.Concat(endNoteIndexArr).All(beat => beat >= 0 && beat < allBeatRenders.Length);
        mnLayer.HideSectionBgTipContentNode(hasSections);
        if (!hasSections) return;
        (float height, float y) = hitBellDataList.Count > 0 ? (380, 20) : isVideoExist ? (300, 48) : (350, 50);
        mnLayer.sectionBgTip = new SectionBgTip
        {
            startBeatIndexArr = startNoteIndexArr,
            endBeatIndexArr = endNoteIndexArr,
            studentSectionBgSprite = studentSectionBgTipSprite,
            teacherSectionBgSprite = teacherSectionBgTipSprite,
            bgHeigth = height,
            posY = y,
            isHaveVideo = isVideoExist,
            teacherHeadUrl = teacherHeadUrl,
            sectionHeadImg = sectionHeadImg,
            avatarFrame = avatarFrame,
        };
        mnLayer.setSectionBgTip(mnLayer.sectionBgTip);
        mnLayer.SetSectionBgTipContentNodeCanvas(true, 1);
        mnLayer.SetStringContentNodeCanvas(true, 2);
        mnLayer.SetCursorNodeCanvas(true, 3);
        // Else the sections would hide pictures, glow and flash, and what points to the bells.
        IEnumerable<SceneObject> marks = clocks.getChildren()
            .SelectMany(bell => new[] { bell.getChildByName("top/hintImg"), bell.getChildByName("top/hand") });
        foreach (SceneObject node in (SceneObject[])[mnLayer.GetbeatContentNode(0), effectImgRectTrans, particalParent, .. marks])
        {
            Canvas canvas = node.GetOrAdd<Canvas>();
            (canvas.OverrideSorting, canvas.Order) = (true, 2);
        }
        foreach (SceneObject control in Controls)
        {
            Canvas canvas = control.GetOrAdd<Canvas>();
            (canvas.OverrideSorting, canvas.Order) = (true, 4);
            control.GetOrAdd<PointerCaster>();
        }
    }

    /// <summary>A challenge keeps its arrow from the games.</summary>
    SceneObject Arrow => Object.GetInParents<GameHost>() is { } host ? host.backObj : WayOut;
    /// <summary>What sections would cover at the upper edge; the first three are the host's, the second a challenge's count.</summary>
    IEnumerable<SceneObject> Controls => new[]
    {
        Arrow, Arrow?.getParent().getChildByName("Position"), GetBaseGameCtrlObj(), Object.getChildByName("scoreObj"), videoBtnObj,
    }.Where(control => control != null);

    // Nodes

    static List<SceneObject> HeadsOf(SceneObject node) => node.getChildren().FindAll(part => part.Name == SpritePen.Head);

    void OnCreatBeat(TrackRender track, int index, SceneObject node, BeatRender beat)
    {
        List<SceneObject> heads = HeadsOf(node);
        if (isReviewing && Dic_Result.Count > 0) SetBeatState(heads, index);
        node.Active = !hideNoteIndexArr.Contains(beat.beatRenderIndex);
        if (heads.Count == 0 || beat.isEmpty == 1) return;
        noteObjDict[index] = heads[0];
        if (hitBellDataList.TryGetValue(index, out string url)) OnCreatBeatNodeAboutHitBell(node, heads[0].Transform.LocalPosition.x, url);
    }

    /// <summary>A beat has one result, so all heads of a chord show it.</summary>
    void SetBeatState(List<SceneObject> heads, int index)
    {
        foreach (SceneObject head in heads) head.setColor(Dic_Result.GetValueOrDefault(index) > 0 ? Color.green : grey);
    }

    static void OnCreatBeatNodeAboutHitBell(SceneObject node, float x, string url)
    {
        var picture = StgUI_NewUtils.GetNewUI<Image>(node.Transform, HitBell);
        (picture.Rect.SizeDelta, picture.CatchesPointer) = (new Vector2(56, 56), false);
        (picture.Type, picture.PreserveAspect) = (ImageType.Simple, true);
        picture.Transform.LocalPosition = new Vector3(x, -95, 0);
        ImageLoader.Instance.LoadImage(LessonUtil.SourceOf(url), picture, false, null, true);
    }

    /// <summary>The clef and the signatures look like the lines.</summary>
    void OnCreateMeasureNodeEvent(TrackRender track, int index, SceneObject node, MeasureRender measure)
    {
        if (index != 0) return;
        foreach (SceneObject part in node.getChildren())
        {
            if (part.Name == "imageNode-celfNode") part.setColor(imageColor);
            else if (part.Name == "ccNode") part.getChildren().ForEach(sign => sign.setColor(imageColor));
        }
    }

    /// <summary>The strip's pools get back only what is theirs, and as they gave it.</summary>
    bool RemoveBeatNode(SceneObject node)
    {
        if (node.Name == HitBell)
        {
            DestroyNow(node);
            return false;
        }
        if (node.Name == SpritePen.Head) Tween.Complete(node.Transform);
        node.Active = true;
        return mnLayer.OnRevemoFromParentHandle(node);
    }

    // Hints

    bool IsTeacherDemo(int beatId) => beatRenderIdList_changeColor.Length > 0 && !beatRenderIdList_changeColor.Contains(beatId);

    /// <summary>The teacher's hand or the child's arrow.</summary>
    SceneObject MarkOf(int beatIndex, RhythmClockType bell) =>
        IsTeacherDemo(beatIndex) ? BellOf(bell).getChildByName("top/hand") : hintImgObjDic[bell];

    protected override void HideAllHintImage()
    {
        base.HideAllHintImage();
        foreach (SceneObject bell in clocks.getChildren()) bell.getChildByName("top/hand").Active = false;
    }

    void InitUIElementStatus()
    {
        int first = StrokeAfter(-1);
        if (first < 0) return;
        foreach (RhythmClockType bell in BellsOf(first)) SetHandAndHitImgStatus(bell, first);
    }

    /// <summary>Either the teacher's hand or the child's arrow is over the bell.</summary>
    void SetHandAndHitImgStatus(RhythmClockType bell, int beatIndex)
    {
        bool isTeacher = IsTeacherDemo(beatIndex);
        (hintImgObjDic[bell].Active, BellOf(bell).getChildByName("top/hand").Active) = (!isTeacher, isTeacher);
    }

    protected override void ChangeClockHintImage(int beatIndex)
    {
        if (needNewHint) return;
        foreach (RhythmClockType bell in BellsOf(beatIndex)) MarkOf(beatIndex, bell).Active = false;
        int next = StrokeAfter(beatIndex);
        if (next < 0) return;
        foreach (RhythmClockType bell in BellsOf(next))
        {
            SceneObject mark = MarkOf(next, bell);
            mark.Active = true;
            if (IsTeacherDemo(next)) Demonstrate(mark, bell);
        }
    }

    void Demonstrate(SceneObject hand, RhythmClockType bell) => Tween.Rotate(hand.Transform, new Vector3(0, 0, 45), 0.1f).OnEnd(() =>
    {
        hand.setRotation(0);
        Swing(bell);
    });

    void Swing(RhythmClockType bell) => BellOf(bell).getChildByName("top/Image").Get<ClipPlayer>().Play("an");
}
