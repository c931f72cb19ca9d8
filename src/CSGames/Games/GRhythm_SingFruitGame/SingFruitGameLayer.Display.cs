/*
 * Lays out the singing game's screen: the ground and buttons, the score as staff or digits with
 * fruit and rest pictures, the strips of the turns, and two videos that follow the game.
 * InitVideos has to come before OnDrawStaveUI, because hasVideo decides where the staff goes.
 * OnDrawStaveUI lets PlaceStaff choose the size and position, then has FitStaff draw through
 * LayStaff, and sets cursor, notation and strips on the finished score. While the score is drawn,
 * the layer calls back for its beats and measures, and fruit and rests are hung there from the
 * pools that MakePools fills beforehand.
 */
using com.quorble.BGT;
using com.quorble.BGT.structs;
using com.quorble.common;
using com.quorble.MusicalNotation;

namespace CSGames;

// The screen, the score with its fruit, and the videos that run along.
public sealed partial class SingFruitGameLayer
{
    /// <summary>
    /// Keys of the two pools: MakePools fills them under these names and Hang fetches by them.
    /// </summary>
    const string FruitName = "SingFruitBeat", RestName = "SingFruitEmptyBeat";
    const int FruitInStore = 40, RestsInStore = 30;
    const float fruitBasketPositionX = -200, VideoStaffHeight = 348, TabletVideoStaffHeight = 470;
    const float CharacterLeft = 20, CharacterWidth = 240, CharacterRoom = 160, CharacterStrip = 380, NotchWidth = 50;

    /// <summary>A staff with words is smaller, lower down most of all; the words stand below its lowest usual note.</summary>
    const float StaffWithWords = 56, LowStaffWithWords = 40, WordsRoom = 64;
    /// <summary>Two staves leave room for notes above, between and below them.</summary>
    const float StaffDistance = 300, StaffInPair = 48;
    /// <summary>Low fruit hangs below its digit's row.</summary>
    const float RoomForFruit = 24;
    const float ButtonsHeight = 118;

    static readonly Color Orange = Color.Parse("#FF8030"), PlainBlue = Color.Parse("#76AFFF");

    [TemplateField] Image bgImg, sectionHeadImg, avatarFrame;
    [TemplateField] SceneObject stringsBg, cursorObj, animationContent, melodicaObj, teacherSingButton, scoreTypeSwitchButton, exampleBtn;
    [TemplateField] SceneObject performTop, performRecord, performStartRecord, demoVideoObj;
    /// <summary>Beside the clef.</summary>
    [TemplateField] SceneObject recordPlace;
    [TemplateField] SceneObject fruitTemplate, restTemplate;
    [TemplateField] Sprite peachSprite, pearSprite, cherrySprite, decisionLineSprite, cursorSprite;
    [TemplateField] Sprite cursor2Sprite, newBgSprite, studentSectionSprite, teacherSectionSprite;
    [TemplateField] Text keynameText;
    [TemplateField] BITVideoPlayer bitVideoPlayer, demoVideoPlayer;

    /// <summary>
    /// PlaceStaff writes the wished space, LayStaff the one really drawn. Fruit, rests, words and
    /// strips are all placed from it.
    /// </summary>
    float lineSpaceHeight;
    /// <summary>
    /// Speaks of the teacher's film alone; a demo video does not move the staff.
    /// </summary>
    bool hasVideo;

    bool IsTrialClass => baseData.course_type == 1;
    /// <summary>
    /// Empty in a recital, which makes the staff draw its own rests.
    /// </summary>
    string RestImgUrl => isAIRecital ? "" : moreTimesJsonNode.Text("rest_image_url");
    bool HidesRests => isHideEmpty && !isAIRecital;
    bool IsFruit(BeatRender beat) => isFollowSing && isShowFruit && PlayAlongJudge.IsNote(beat) && !IsFollow(beat.beatRenderIndex);
    /// <summary>
    /// A 0 counts as not given: lyrics_posY of 0 above an accompaniment still yields 9.
    /// </summary>
    float Given(string key, float otherwise) => moreTimesJsonNode.Number(key) is var value and not 0 ? (float)value : otherwise;

    void InitUI(string pictureUrl)
    {
        bool hasPicture = pictureUrl.Contains("http", StringComparison.Ordinal), isMeadow = isChick && !isShowAnimation;
        (bgImg.Sprite, bgImg.Color) = isMeadow ? (newBgSprite, Color.white) : (null, hasPicture ? Color.white : PlainBlue);
        // Requested after the sprite is set, so that the meadow or the plain ground cannot replace
        // the picture.
        if (hasPicture) MaterialPicture.Fill(pictureUrl, bgImg);
        stringsBg.Active = !hasPicture;
        chick.Active = isChick;
        chick.setPositionX(isMeadow ? fruitBasketPositionX : 0);
        (animationContent.Active, zaze.Transform.Parent.Object.Active, melodicaObj.Active) =
            (isShowAnimation, animationType == AnimationType.ZAZEAnima, animationType == AnimationType.MELODICAima);
        performTop.Active = performRecord.Active = isPerform;
        // On a stage show the button that starts the recording stays hidden even when performing.
        performStartRecord.Active = isPerform && !IsEnterStageShow();
        scoreTypeSwitchButton.Active = moreTimesJsonNode.Flag("isShowNumberd");
        myProductionScrollView.Active = bgMask.Active = false;
        ShowBackUI(isShowAnimation || isPerform ? 1 : 0);
        SetBackObj(false);
    }

    /// <summary>
    /// Without clips the two buttons are opposites: in TeacherDemo the example button is orange and
    /// the other white, otherwise the reverse. With clips the example button follows isPlayMidi
    /// instead, so both may be filled at once.
    /// </summary>
    void ShowExampleSwitch()
    {
        Show(teacherSingButton, isFilled: curPlayMode != PlayMode.TeacherDemo);
        Show(exampleBtn, isFilled: HasClips ? isPlayMidi : curPlayMode == PlayMode.TeacherDemo);

        static void Show(SceneObject button, bool isFilled)
        {
            button.setColor(isFilled ? Orange : Color.white);
            foreach (SceneObject part in button.getChildren()) part.setColor(isFilled ? Color.white : Orange);
        }
    }

    // The score

    void OnDrawStaveUI()
    {
        JsonNode entry = moreTimesJsonNode;
        // A video, a performance or a stage show takes the character's place beside the staff, and
        // then no room is kept for it.
        bool isBesideCharacter = isShowAnimation && !hasVideo && !isPerform && !baseData.isEnterStageShow;
        float notch = isBesideCharacter && PlatformUtil.isiPhoneX() ? NotchWidth : 0;
        // With the usual offset, a character and a notch the cursor stands at 390 + 160 + 50 =
        // 600, clear of the 20 + 240 + 50 = 310 that the character covers.
        float cursorOffset = Given("cursor_offset", 390) + (isBesideCharacter ? CharacterRoom + notch : 0);
        animationContent.setContentSizeX(CharacterWidth + notch);
        string score = FileOf(entry.Text("bgt"));
        // PlaceStaff needs to know about words before anything is drawn, so the score is parsed
        // once ahead for its lyrics track. With msData, or while the file is not on disk, the
        // staff is laid as if it had none.
        bool hasWords = msData == "" && File.Exists(score) && BGTParse.parse(score, new BgtConfig(0)).lyricsTrackIndex >= 0;
        (Layer.isAIRecital, Layer.trackType, Layer._isHaveVideo) = (isAIRecital, _trackType, hasVideo);
        (Layer.splitHeight, Layer.splitWidth) = (hasVideo ? 300 : 0, isSection == 1 ? 3 : Given("string_width", 1));
        bool isOnBrightGround = isChick || showUiType == ShowUIType.sectionBgTip;
        // The && binds first: words are white beside the character whatever the ground, and white
        // over digits only where the ground is not bright.
        Layer.lyricColor = isShowAnimation || IsNumbered && !isOnBrightGround ? Color.white : Color.black;
        float covered = isBesideCharacter ? CharacterLeft + CharacterWidth + notch : 0;
        Lay(isPair: false);
        // Whether an accompaniment is shown is known only now.
        if (Layer.CombineFlag) Lay(isPair: true);
        Layer.hiddenStringNode(!entry.Flag("is_show_stave") || IsNumbered);
        foreach (SceneObject line in Layer.GetstringContentNode1().getChildren()) line.setContentSizeY(2);
        Layer.SetScrollViewNodeState(false);
        // Below them may be the upper line of another staff.
        Layer.GetLyricsContentNode().setPositionY(Given("lyrics_posY", Layer.CombineFlag && !IsNumbered ? 9 : 0));
        // Counted on the finished score, since the track comes from the layer that has drawn it.
        notEmptyBeatNumber = Stroke.Of(Layer.getTrackRender(Layer.CurTrackIndex)).Length;
        ShowCursor(Layer.cursorOffsetWidth);
        ShowNotation();
        ShowSections();

        void Lay(bool isPair)
        {
            // Must run before FitStaff, which is handed the lineSpaceHeight that is set here.
            PlaceStaff(hasWords, isPair);
            FitStaff(lineSpaceHeight, space => LayStaff(score, cursorOffset, space), FittingSpace, covered);
        }
    }

    void LayStaff(string score, float cursorOffset, float space)
    {
        // Set before drawing, because the beat callbacks read the field to place fruit and rests.
        lineSpaceHeight = space;
        JsonNode entry = moreTimesJsonNode;
        // The material's 0 means yes for both: game mode on, tails drawn. A secondGameMode that is
        // set overrules the material.
        bool isGameMode = secondGameMode ?? entry.Int("cur_game_mode") == 0, isDrawNoteTail = entry.Int("is_draw_note_tail") == 0;
        mnPractice.initUI(
            Given("beat_note_width", 120), lineSpaceHeight, IsNumbered ? 60 : StaffDistance, 0, false,
            cursorOffset, isGameMode, isDrawNoteTail, false);
        Layer.SetDrawPosLine(entry.Flag("isDrawLinePos"));
        // True lets the staff draw the beat itself. False leaves the place to
        // OnCreateBeatNodeEvent, which hangs a fruit or a rest's picture there; a hidden rest gets
        // neither.
        Layer.IsCreateBeatNodeEvent = (_, _, beat) => beat.isEmpty == 1 ? !HidesRests && (IsNumbered || RestImgUrl == "") : !IsFruit(beat);
        Layer.OnCreateBeatNodeEvent = OnCreateBeatNodeEvent;
        // Without note tails only the first measure gets a node.
        Layer.IsCreateMeasureNodeEvent = (_, index, _) => isDrawNoteTail || index == 0;
        Layer.OnCreateMeasureNodeEvent = OnCreateMeasureNodeEvent;
        bool isShowStave = entry.Flag("is_show_stave");
        // Beside digits the recital names key and time itself.
        Layer.hiddenMeasureKeyAndTimeNode(!isShowStave || isAIRecital && IsNumbered);
        Layer.hiddenMeasureSplitNode(!isShowStave && !isShowMeasurelLine);

        // The recital lifts its own words below digits.
        float digitWords = SingResultPanel.DigitWordsRow - (isFollowSing && isShowFruit ? RoomForFruit : 0);
        // The character's white words stand below the strips of the turns.
        bool isUnderStrip = isShowAnimation && !hasVideo && showUiType == ShowUIType.sectionBgTip;
        // Rows are measured from the lowest line. Under the strips a space of 48 gives 96 - 190 -
        // 36 = -130: the middle line, less half a strip, less a gap. On a plain staff a space of
        // 56 gives -84 - 45 = -129.
        Layer.SetLyricsRow(IsNumbered && !isAIRecital ? digitWords
            : isUnderStrip ? 2 * lineSpaceHeight - CharacterStrip / 2 - 36
            : -1.5f * lineSpaceHeight - 45);
        // Comes after the flags and callbacks above, which have to be in place when the score is
        // drawn. Score data held in msData goes before the file.
        if (msData == "") mnPractice.initData(score);
        else mnPractice.initMSData(msData);
        Layer.ShowTune();
    }

    /// <summary>A staff in the middle of the screen keeps its notes clear of the buttons above and below.</summary>
    float FittingSpace()
    {
        // Digits keep their space, as they do not climb and fall like notes on a staff.
        if (IsNumbered) return lineSpaceHeight;
        float middle = Transform.ToLocalPoint(Layer.GetstringContentNode1().Transform.Position).y;
        // Only a staff within 1 of the centre gives up the buttons' 118. With yMax 540 and the
        // staff at 0, 422 remains on both sides; with the staff at -100 it is 640 above and 440
        // below. The sum for the lower side relies on a rect that reaches as far down as up.
        float edge = Rect.LocalRect.yMax - (MathF.Abs(middle) < 1 ? ButtonsHeight : 0);
        return FittingSpace(edge - middle, edge + middle);
    }

    /// <summary>
    /// Sets the space and the offsets of the score before it is drawn. Here top is the staff's
    /// distance from the upper edge of the screen, and 0 means a staff in the middle. A stage show
    /// goes before a video, and a video before a performance.
    /// </summary>
    void PlaceStaff(bool hasWords, bool isPair)
    {
        bool isTablet = PlatformUtil.isIpad();
        // The film takes what the staff leaves: on a screen 1080 high that is 1080 - 348 = 732,
        // which is also where the staff's part begins.
        float underVideo = Object.Rect.Size.y - (isTablet ? TabletVideoStaffHeight : VideoStaffHeight);
        (lineSpaceHeight, float top) = baseData.isEnterStageShow ? (48, 390)
            : hasVideo ? (52, underVideo)
            : isPerform ? (24, 500)
            : (isShowAnimation ? 48 : isAIRecital ? 60 : 72, 0f);
        // Comes before the limits for words and pairs. Those only ever lower the space and are at
        // least 40, so digits stay at 40.
        if (IsNumbered) lineSpaceHeight = 40;
        float wordsRoom = hasWords ? WordsRoom : 0;
        if (wordsRoom > 0) lineSpaceHeight = Math.Min(lineSpaceHeight, top > 0 ? LowStaffWithWords : StaffWithWords);
        // A low staff has no room for a second one, and digits do not use this distance, so both
        // keep the layout of a single staff.
        isPair &= top == 0 && !IsNumbered;
        if (isPair) lineSpaceHeight = Math.Min(lineSpaceHeight, StaffInPair);
        bool isTabletStage = isPerform && isTablet && !hasVideo && !baseData.isEnterStageShow;
        // A material's mnPractice_posY replaces top in this line alone; meter, words and paper
        // below still go by top.
        mnPractice.Object.Rect.OffsetMax = new Vector2(0, -Given("mnPractice_posY", top) - (isTabletStage ? 130 : 0));
        Layer.Rect.OffsetMax = new Vector2(0, -Given("mnLayer_posY", 0) + (isTabletStage ? 60 : 0));
        Layer.Rect.OffsetMin = new Vector2(0, top > 0 ? lineSpaceHeight + wordsRoom / 2 : 0);
        // A low staff needs the corner. The meter's words then stand above it, beside the film, which is wide on a tablet.
        float aboveStaff = Object.Rect.Size.y - top + 40;
        meter.Object.setPositionY(top > 0 ? aboveStaff : 14);
        // On a stage, and below a film, the words run through the other corner.
        teacherSingButton.setPositionY((baseData.isEnterStageShow || hasVideo) && hasWords ? aboveStaff : 20);
        UiRect words = meter.Object.getChildByName("Missing").Rect;
        bool isNarrow = hasVideo && isTablet;
        words.AnchoredPosition = top == 0 ? new Vector2(220, 6) : isNarrow ? new Vector2(18, 140) : new Vector2(80, 116);
        words.SizeDelta = isNarrow ? new Vector2(176, 164) : new Vector2(290, 118);
        bitVideoPlayer.Object.setContentSizeY(underVideo);
        // A plain staff with space 72 gets 288 + 200 = 488 of paper; a pair with words, at 48,
        // gets 192 + 200 + 64 + 300 = 756.
        float staffHeight = lineSpaceHeight * (IsNumbered ? 6 : 4) + 200 + wordsRoom + (isPair ? StaffDistance : 0);
        stringsBg.setContentSizeY(hasVideo ? Object.Rect.Size.y - top : staffHeight);
        // Digits and the character's words are white.
        stringsBg.setColor(IsNumbered || isShowAnimation ? Color.Parse("#2B3A6730") : Color.Parse("#FFFFFFE6"));
    }

    void ShowCursor(float x)
    {
        bool isOwn = isCustomCursor == 1;
        Layer.SetCursorNodeSprite(!isOwn ? decisionLineSprite : isShowAnimation || isPerform ? cursor2Sprite : cursorSprite,
            Color.white, true);
        SceneObject cursor = Layer.GetCursorNode();
        cursor.setContentSize(32, isPerform ? 200 : isOwn ? 375 : 340);
        cursor.setPositionY(hasVideo ? -40 : 0);
        flash.PlaceFace(cursor);
        // Shown only in the plain case; a custom cursor, a video, a single section or a
        // performance goes without it.
        cursorObj.Active = !isOwn && !hasVideo && isSection != 1 && !isPerform;
        cursorObj.setPositionX(x);
    }

    /// <summary>
    /// Key and meter are read from the first measure, so the score has to be drawn already. They
    /// show only for a recital in digits, where LayStaff hides the staff's own.
    /// </summary>
    void ShowNotation()
    {
        scoreTypeSwitchButton.GetInChildren<Text>(true).Value = IsNumbered ? "简谱" : "五线谱";
        keynameText.Object.Active = isAIRecital && IsNumbered;
        MeasureRender first = Layer.GetMeasureRender(Layer.CurTrackIndex, 0);
        keynameText.Value = BGTUtil.GetKeyName(first.key);
        keynameText.Transform.Find("upText").Object.setText(PracticeResults.Text(first.numerator));
        keynameText.Transform.Find("downText").Object.setText(PracticeResults.Text(first.denominator));
        SetNumberdPosition();
    }

    /// <summary>
    /// In a recital this overrules the height that OnDrawStaveUI gave the words, so it has to run
    /// after it. The zeros matter too: they undo the lift when digits give way to notes.
    /// </summary>
    void SetNumberdPosition()
    {
        if (!isAIRecital) return;
        float lift = IsNumbered ? 55 : 0;
        Layer.GetbeatContentNode(0).setPositionY(lift);
        Layer.GetMeasureNode1().setPositionY(lift);
        Layer.GetSectionBgTipContentNode.setPositionY(-lift);
        Layer.GetLyricsContentNode().setPositionY(IsNumbered ? 95 : 0);
    }

    void ShowSections()
    {
        // Starts and ends are paired up to the shorter list, and a range outside the track is
        // dropped whole: of 20 beats, 4 to 19 is kept and 4 to 20 is not.
        int beats = Layer.getTrackRender(Layer.CurTrackIndex).beatRenderLength;
        var ranges = startNoteIndexArr.Zip(endNoteIndexArr)
            .Where(range => range.First >= 0 && range.First <= range.Second && range.Second < beats).ToArray();
        bool isShown = showUiType == ShowUIType.sectionBgTip && ranges.Length > 0;
        // Takes true when the strips are wanted, in spite of its name.
        Layer.HideSectionBgTipContentNode(isShown);
        if (!isShown) return;
        (float height, float y) = hasVideo ? (300, 9) : isShowAnimation ? (CharacterStrip, 46) : (460, 80);
        Layer.setSectionBgTip(Layer.sectionBgTip = new()
        {
            startBeatIndexArr = [.. ranges.Select(range => range.First)],
            endBeatIndexArr = [.. ranges.Select(range => range.Second)],
            studentSectionBgSprite = isShowAnimation ? null : studentSectionSprite,
            teacherSectionBgSprite = isShowAnimation ? null : teacherSectionSprite,
            bgHeigth = height,
            posY = y,
            isHaveVideo = hasVideo,
            teacherHeadUrl = moreTimesJsonNode.Text("teacher_head_url"),
            sectionHeadImg = sectionHeadImg,
            avatarFrame = avatarFrame,
        });
        // They are placed from the lowest line; this centres them on the paper.
        Layer.GetSectionBgTipContentNode.setPositionY((hasVideo ? 1.5f : 2) * lineSpaceHeight - y);
        // The strips would hide the staff's lines.
        Layer.GetContentNode.Transform.SiblingIndex = 0;
        // Those lines have a canvas of their own, and would run through the fruit's names.
        Layer.GetbeatContentNode(0).GetOrAdd<Canvas>().OverrideSorting = true;
    }

    void OnCreateBeatNodeEvent(TrackRender track, int index, SceneObject beatobj, BeatRender beat)
    {
        // Has to mirror the rule for rests in IsCreateBeatNodeEvent; if the two drift apart, a
        // rest shows twice or not at all.
        if (beat.isEmpty == 1 && RestImgUrl != "" && !HidesRests && !IsNumbered) AddRest(beatobj, beat.duration);
        else if (IsFruit(beat)) AddFruit(beatobj, beat);
        if (isAllGameOver && !isAIRecital)
        {
            // A score drawn after the end shows the results: green for a value above 0, and a beat
            // without an entry counts as 0, thus red in a trial class and grey elsewhere.
            Color color = beatResultDic.GetValueOrDefault(index) > 0 ? new Color(0, 1, 0) : IsTrialClass ? OffRed : Color.Parse("#797979");
            foreach (SceneObject head in BeatFlash.HeadsOf(beatobj)) head.setColor(color);
        }
        // Switches off the whole node, together with any fruit or rest just hung on it.
        beatobj.Active = !hideNoteIndexDic.Contains(beat.beatRenderIndex);
    }

    /// <summary>
    /// The first beat that is not a rest decides: in a measure of beats 8 to 11 that opens with a
    /// rest, beat 9 is asked. A measure of rests alone stays visible, since Any finds nothing.
    /// </summary>
    void OnCreateMeasureNodeEvent(TrackRender track, int index, SceneObject measureObj, MeasureRender measure) => measureObj.Active =
        !track.beatRenderArr.Skip(measure.beatOffsetLength).Take(measure.length).Where(beat => beat.isEmpty != 1).Take(1).Any(IsFruit);

    /// <summary>
    /// Has to run before the first score is drawn, because Hang takes its objects from these pools.
    /// </summary>
    void MakePools()
    {
        StaffPools.Make(FruitName, FruitInStore, () => Copy(fruitTemplate));
        StaffPools.Make(RestName, RestsInStore, () => Copy(restTemplate));
    }

    /// <summary>The staff gives it back together with the beat.</summary>
    SceneObject Hang(string pool, SceneObject beatobj, float y)
    {
        var made = (SceneObject)ObjectPool.getInstance()[pool];
        // A pooled object may still be moving from its last use, and the tween would pull it off
        // its new place.
        Tween.Kill(made.Transform);
        // Keeps the local values, which are then set against the node's scale: on a node scaled
        // 1.25 a height of 100 becomes 80, and shows as 100 again.
        made.Transform.SetParent(beatobj.Transform, false);
        // The nodes of digits are larger.
        float size = 1 / beatobj.Transform.LocalScale.x;
        (made.Transform.LocalPosition, made.Transform.LocalScale) = (new Vector3(Layer.BeatMiddle, y, 0) * size, Vector3.one * size);
        return made;
    }

    void AddRest(SceneObject beatobj, int duration)
    {
        // Durations 1 and 2 are blocks 30 high, so the 15 sets an edge on a line: with space 72
        // the first hangs from 216, centred at 201, and the second sits on 144, centred at 159.
        // Shorter rests lie on the middle line.
        float y = duration switch { 1 => 3 * lineSpaceHeight - 15, 2 => 2 * lineSpaceHeight + 15, _ => 2 * lineSpaceHeight };
        Image rest = Hang(RestName, beatobj, y).Get<Image>();
        (rest.Sprite, rest.Color) = (null, duration <= 2 ? Color.black : Color.white);
        rest.Object.setContentSize(60, 30);
        // The blocks are complete here; only shorter rests load the material's picture, at 1.6
        // spaces for duration 4 and one space otherwise.
        if (duration <= 2) return;
        rest.Object.setContentSize(Vector2.one * lineSpaceHeight * (duration == 4 ? 1.6f : 1));
        MaterialPicture.Show(RestImgUrl, rest);
    }

    /// <summary>As the notes beside it are read: digits count from the first note of the key, heads stand on their letters.</summary>
    int NameOf(in BeatRender beat)
    {
        // The key is that of the beat's own measure, so a change of key within the piece is
        // followed. Of a chord the first note gives the letter.
        int key = Layer.GetMeasureRender(Layer.CurTrackIndex, beat.measureRenderIndex).key;
        return IsNumbered ? beat.numbered : NoteName.Of(beat, beat.noteRenderArr[0], key, NameKind.Letter);
    }

    void AddFruit(SceneObject beatobj, BeatRender beat)
    {
        // Half a space for each step, starting half a space below the lowest line; the fruit's
        // middle is then 35 higher. With space 72, index 4 gives 108, and 143 for the middle, next
        // to the middle line at 144.
        SceneObject fruit = Hang(FruitName, beatobj, lineSpaceHeight * (beat.maxPositionIndex - 1) * 0.5f);
        Sprite picture = GetNoteSprite(beat.duration);
        SceneObject image = fruit.Transform.Find("Image").Object, label = fruit.Transform.Find("Text").Object;
        image.setSprite(picture);
        SetBeatSize(image, beat.duration);
        // The middle of each fruit lies on its line or in its space.
        bool isCherry = picture == cherrySprite;
        (float x, float y) = isCherry ? (0, 35) : (-5, 77.5f);
        // Brings both shapes to the same height: 0 + 35 for a cherry and -42.5 + 77.5 for the
        // others, so the label always stands at 35.
        float sink = 35 - y;
        image.setPositionY(sink);
        label.setPosition(x, sink + y);
        int step = NameOf(beat);
        string sign = IsNumbered ? "" : NoteName.SignOf(NoteName.PitchOf(beat, beat.noteRenderArr[0]), step);
        // This game calls the seventh by its other name.
        label.setText(sign + (step == 7 ? "si" : BgtExtend.StepName(step)));
        label.setColor(IsTrialClass ? Color.black : Color.white);
        var effect = fruit.Transform.Find("Effect").Get<Image>();
        // A pooled fruit may still be fading from its last use; without this the old flash would
        // go on over the new note.
        Tween.Kill(effect);
        effect.Color = effect.Color with { a = 0 };
        // A ledger line for even indexes from -2 down: a note at -3 lies in a space and gets none.
        fruit.Transform.Find("Line").Object.Active = !IsNumbered && beat.maxPositionIndex <= -2 && beat.maxPositionIndex % 2 == 0;
    }

    /// <summary>
    /// Any duration but 2 and 4 is a cherry, a whole note of 1 included.
    /// </summary>
    Sprite GetNoteSprite(int duration) => duration switch { 2 => peachSprite, 4 => pearSprite, _ => cherrySprite };

    /// <summary>
    /// Its cases must match those of GetNoteSprite, or a picture is stretched to another fruit's
    /// size.
    /// </summary>
    static void SetBeatSize(SceneObject beatObj, int duration) => beatObj.setContentSize(duration switch
    {
        2 => new Vector2(156, 163),
        4 => new Vector2(122, 191),
        _ => new Vector2(74, 218),
    });

    // Videos

    void InitVideos()
    {
        hasVideo = Load(bitVideoPlayer, MaterialVideo.AddressOf(moreTimesJsonNode.Text("teacher_demo_video")));
        demoVideoObj.Active = moreTimesJsonNode.Text("demo_video_url") != "";
        Load(demoVideoPlayer, MaterialVideo.AddressOf(moreTimesJsonNode.Text("demo_video_url")));
        if (hasVideo) bitVideoPlayer.setMuteAudio(true);

        // The player's Active also records whether it has a film, as Videos goes by it; a player
        // without an address is left out of play, pause and seek.
        static bool Load(BITVideoPlayer player, string address)
        {
            player.Object.Active = address != "";
            if (address != "") player.Load(address);
            return address != "";
        }
    }

    /// <summary>
    /// Evaluated anew at each use, so a player hidden in the meantime drops out.
    /// </summary>
    IEnumerable<BITVideoPlayer> Videos => new[] { bitVideoPlayer, demoVideoPlayer }.Where(player => player.Object.Active);

    /// <summary>
    /// Only copies isGamePlay to the players, so it has to be called again whenever that changes.
    /// </summary>
    void FollowWithVideos()
    {
        foreach (BITVideoPlayer player in Videos)
        {
            if (isGamePlay) player.Play();
            else player.Pause();
        }
    }

    /// <summary>
    /// Rewinds without starting or pausing, which is left to FollowWithVideos.
    /// </summary>
    void ResetVideos()
    {
        foreach (BITVideoPlayer player in Videos) player.Seek(0);
    }
}
