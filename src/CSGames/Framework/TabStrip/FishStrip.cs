/*
 * Holds the strip's shared state and brings a score from its file to the screen. AccessController
 * is the way in: it finds the template's parts, has AnalysisData parse and lay out the score,
 * hands the offsets to the clock and the rows, dresses the board, and ends in Restart, which sets
 * the clock to 0 and fills the view. Code that reads curTrackRender depends on IsLoaded being
 * true. String lines, note bars and strum marks share one scale, HeightOf, which rests on xValue
 * and spaceHeight.
 */
using com.quorble.BGT;
using com.quorble.BGT.structs;
using CSNotation;
using static CSGames.FishGamePrefabsObjManager;

namespace CSGames;

/// <summary>
/// A guitar or ukulele tablature that swims towards a fish under a fixed cursor. <see cref="CourseFishGameLayer"/> judges the child,
/// <see cref="CourseFishDemoGameLayer"/> shows how it goes. Places are measured from the score's start and from the middle string.
/// </summary>
public abstract partial class FishStrip : Component, ISounding
{
    /// <summary>
    /// FollowClock sets the content at cursorOffset - displacement, so at the start the score's
    /// first place lies 500 from the left edge, under the cursor.
    /// </summary>
    public const float cursorOffset = 500;
    /// <summary>
    /// Goes both to the parser's configuration and to the reckoning of the head time, which have to
    /// agree.
    /// </summary>
    const int headNum = 1;
    const float CursorWidth = 28, BoardMargin = 40;
    protected const float CapoRise = 56;
    /// <summary>
    /// Thickness by string index; read only for four strings, so it needs four entries.
    /// </summary>
    static readonly float[] ukuleleThickness = [4, 8, 12, 6];

    /// <summary>The strip that the ear's answers go to.</summary>
    static FishStrip _panelLayer;

    // Set by the host
    [NotCopied] public bool isGuitar, isTeacherPlay;
    [NotCopied] public Action gameOverAction, onResetVideoCallback, onPauseVideoCallback, onPlayVideoCallback;
    /// <summary>Takes milliseconds.</summary>
    [NotCopied] public Action<float> onSeekVideoCallback;
    [NotCopied] public MusicalBasisGameResultCallback gameResultCallback;

    /// <summary>
    /// Empty until AnalysisData has accepted a score, and empty again while the next one is being
    /// read. IsLoaded rests on this.
    /// </summary>
    [NotCopied] public MusicScoreRender musicScoreRender;
    /// <summary>The screen that hosts the material owns the ear.</summary>
    protected bool isInBranchTimeLine;
    protected string curJson, musicUrl;
    protected RenderInfor renderInfor;
    /// <summary>Height of the first string.</summary>
    protected float xValue;
    protected SceneObject beatParent, measureParent, choreParent, lyricsParent, buttonParent;
    protected Slider slider;
    SceneObject LineParent, collisionPoint, cursorObj, showTime, beatItemObj, lyricsPrefabObj, noteItemObj;
    CursorFishObjectPool beatPool;
    CursorFishGameObjectPool pool;
    /// <summary>
    /// The strip's own score engine, freed in OnDestroyed, and the pointer to the current layout,
    /// fetched from it after rendering and passed on to the sound.
    /// </summary>
    IntPtr scoreEngine, layout;

    /// <summary>
    /// The rows get methods that build and take back their nodes. The pools are still null here;
    /// the lambdas read the field only when called, so AccessGameObject must have run before a row
    /// shows or stores anything. The sound shares the strip's clock.
    /// </summary>
    protected FishStrip()
    {
        sound = new StripSound(clock) { PlaysMidi = false };
        beats = new FishRow(CreateBeat, RecycleBeat) { HasSpare = true };
        measures = new FishRow(CreateMeasure, (_, node) => pool.StoreObj("measure", node));
        chords = new FishRow(CreateChore, RecycleChore) { HasSpare = true };
        lyrics = new FishRow(CreateLyrics, (_, node) => pool.RecycleLyricsObject(node)) { HasSpare = true };
    }

    public bool IsLoaded => musicScoreRender.trackRenderArr != null;
    public int curStringNum => curTrackRender.stringNum;
    /// <summary>
    /// Only the first track is shown. It is a reference into the array, so it throws while no score
    /// is loaded.
    /// </summary>
    protected ref TrackRender curTrackRender => ref musicScoreRender.trackRenderArr[0];
    /// <summary>A guitar's strings lie close together, also where the material does not say that it is one.</summary>
    protected float spaceHeight => curStringNum >= 5 ? 35 : renderInfor.spaceHeight;
    /// <summary>
    /// From the first string to the last: six strings give 35 * 5 = 175, four at a spacing of 50
    /// give 150.
    /// </summary>
    float StringsHeight => spaceHeight * (curStringNum - 1);

    /// <summary>Takes a mini-game's material; the same one again only goes back to the start.</summary>
    public abstract void setData(string json);

    /// <summary>
    /// The template must carry a component of type T. The copy starts inactive, so the caller has
    /// to switch it on.
    /// </summary>
    protected static T Make<T>(string template) where T : FishStrip
    {
        SceneObject node = Copy(Template(template));
        (node.Name, node.Active) = (template, false);
        return node.Get<T>();
    }

    /// <summary>
    /// No path becomes an empty string, so callers need not deal with null.
    /// </summary>
    protected static string Local(string url) => LessonUtil.URLtoLessonPath(url, false) ?? "";
    protected SceneObject Part(string path) => Transform.Find(path).Object;
    protected static SceneObject Part(SceneObject node, string path) => node.Transform.Find(path).Object;

    protected override void OnFirstFrame()
    {
        Time.TargetFrameRate = 60;
        // The strip that started last takes the ear's answers, until another one begins its run
        // and claims them in TakeEar.
        _panelLayer = this;
    }

    protected override void OnDestroyed()
    {
        // The sound may have been given the layout by initMIDIPlayer, so it is released before the
        // engine behind that layout is freed.
        if (sound.HasBacking) sound.ClearBacking();
        sound.Release();
        ear.Release();
        foreach (Tween swim in fishSequenceArr) swim.Kill();
        BGTParse.FreeOwn(ref scoreEngine);
    }

    /// <summary>Finds the parts of the template and binds its controls, once.</summary>
    public virtual void AccessGameObject()
    {
        // Each AccessController call comes through here. Without this check a second score would
        // bind the slider and buttons twice and add another count-down sign.
        if (beatParent != null) return;
        (beatParent, measureParent) = (Part("BeatParent"), Part("MeasureParent"));
        (choreParent, lyricsParent) = (Part("ChoreParent"), Part("LyricsParent"));
        (LineParent, collisionPoint, buttonParent) = (Part("LineParent"), Part("CollisionPoint"), Part("ButtonParent"));
        (beatPool, pool) = (Object.Get<CursorFishObjectPool>(), Object.Get<CursorFishGameObjectPool>());
        slider = Part("Slider").Get<Slider>();
        slider.Changed.Add(SliderController);
        showTime = Copy(Template("FIshShowTimeBG"), Transform);
        (showTime.Name, showTime.Active) = ("FIshShowTimeBG", false);
        LoadGameObject();
        FindFish();
        BtnAddListener(buttonParent);
    }

    void LoadGameObject()
    {
        (beatItemObj, lyricsPrefabObj, noteItemObj) = (Template("FishBeatItem"), Template("FIshLyricsItem"), Template("FIshNoteItem"));
        (noteSprite, correctArrowSprite) = (Picture("Sprites/note"), Picture("Sprites/correct_arrow"));
        (errorNoteSprite, errorXSprite, errorArrowSprite) =
            (Picture("Sprites/note_error"), Picture("Sprites/error_x"), Picture("Sprites/error_arrow"));
        (errorStrumming, errorArpeggio) = (Picture("Sprites/error_strumming"), Picture("Sprites/error_arpeggio"));
    }

    /// <summary>Lays a score out and puts the strip at its start.</summary>
    /// <exception cref="IOException">The file is missing, or holds no tablature.</exception>
    public virtual void AccessController(string bgtPath, string musicPath)
    {
        // The order matters: the pools must be found before StoreAllObj can fill them, and the
        // nodes of the old score must be gone before the rows get new offsets, since rows know
        // their nodes by index.
        AccessGameObject();
        StoreAllObj();
        AnalysisData(bgtPath);
        musicUrl = musicPath;
        // Reads the score just parsed, so it has to come after AnalysisData.
        sound.HeadTime = BGTParse.getHeadMeasureTime(musicScoreRender, headNum);
        ear.Event = default;
        initAudioWarp();

        ref TrackRender track = ref curTrackRender;
        clock.Follow(track);
        (beats.Offsets, measures.Offsets) = (track.beatWidthOffsetArr, track.measureWidthOffsetArr);
        // A track without chords or words leaves its row without offsets.
        chords.Offsets = track.chordRenderArr == null ? null : track.chordWidthOffsetArr;
        lyrics.Offsets = track.lyricsRenderArr == null ? null : track.lyricsWidthOffsetArr;
        beatParent.setContentSize(track.totalWidth, Rect.Size.y);
        lyricsParent.setContentSize(track.totalWidth, Rect.Size.y);
        // Centres the strings on the middle line: a height of 175 puts the first at 87.5 and the
        // last at -87.5. CreateLiner and every note built by Restart rely on it.
        xValue = StringsHeight / 2;
        // The keys are beat indexes, which mean other beats in the new score.
        noteColorIDDic.Clear();
        // Has to come before CreateLiner, which sizes the cursor chosen here.
        HandleGuitarState();
        ShowCapo(track.capo);
        CreateLiner();
        // Comes last because it builds the first nodes, which need the offsets, the clock and
        // xValue.
        Restart();
    }

    /// <summary>Above the strip; where that fills the screen, between its title and its points.</summary>
    void ShowCapo(int fret)
    {
        SceneObject sign = Part("Capo");
        sign.Active = fret > 0;
        // A strip 600 high needs a screen at least 656 high to carry the sign above it.
        bool hasRoomAbove = Rect.Size.y + CapoRise <= CCanvas.uiScreenSize.y;
        sign.Rect.AnchoredPosition = hasRoomAbove ? new(24, CapoRise) : new(798, -50);
        Part(sign, "Text").Get<Text>().Value = "变调夹：" + fret;
    }

    public void AnalysisData(string bgtPath)
    {
        // The string count is not known before parsing, so the host's isGuitar decides. A screen
        // 1920 wide gives a base note width of about 55 for a guitar and 87 otherwise. The spacing
        // set here counts later only for fewer than five strings.
        renderInfor = new RenderInfor { spaceHeight = isGuitar ? 35 : 50, baseNoteWidth = Platform.ScreenWidth / (isGuitar ? 35f : 22f) };
        // Emptied first, so that a failed load leaves the strip unloaded, and OnFrame, Play and
        // Restart do nothing.
        musicScoreRender = default;
        MusicScoreRender laidOut = BGTParse.WithOwn(ref scoreEngine, () =>
        {
            BGTParse.parse(bgtPath, new BgtConfig(headNum));
            MusicScoreRender render = BGTParse.render(renderInfor, null, null, -1, 1);
            // Fetched inside the callback, while the strip's own engine is in use and right after
            // the render it belongs to.
            layout = BGTParse.currentMSRenderPtr();
            return render;
        });
        // Asks of the first track at least two strings with a positive tuning and at least one
        // beat; a null or empty track array fails as well. The field is set only after this test.
        if (laidOut.trackRenderArr is not [{ tuneArr: [> 0, > 0, ..], beatRenderLength: > 0 }, ..])
            throw new IOException("No tablature in " + bgtPath);
        musicScoreRender = laidOut;
    }

    /// <summary>
    /// The old lines must be destroyed at once: the loop ends only when the child count has fallen
    /// to 0. Six strings grow from 6 to 11 in thickness, four take theirs from the table, and any
    /// other number gets 3.
    /// </summary>
    public void CreateLiner()
    {
        while (LineParent.Transform.ChildCount > 0) DestroyNow(LineParent.Transform.Child(0).Object);
        SceneObject template = Template("FIshChoreItem");
        for (int i = 0; i < curStringNum; i++)
        {
            SceneObject line = Copy(template, LineParent.Transform);
            line.Name = "ChoreItem" + (i + 1);
            line.Rect.SizeDelta = new Vector2(0, curStringNum switch { 6 => i + 6, 4 => ukuleleThickness[i], _ => 3 });
            line.setPosition(0, HeightOf(i));
            if (curStringNum == 6) line.Get<Image>().Color = Color.Parse("FCD179");
        }
        cursorObj.setContentSize(CursorWidth, StringsHeight);
        cursorObj.setPositionX(cursorOffset);
        Part(curStringNum == 6 ? "BackGround/guitar" : "BackGround/uk").setContentSizeY(StringsHeight + BoardMargin);
    }

    /// <summary>
    /// Falls as the index grows: at a spacing of 50 and an xValue of 75 the strings lie at 75, 25,
    /// -25 and -75. Fractions are allowed, and SpanOf uses them for the middle between two strings.
    /// </summary>
    protected float HeightOf(float stringIndex) => xValue - spaceHeight * stringIndex;

    /// <summary>Dresses the strip as a guitar when the score has six strings, and else as a ukulele.</summary>
    public virtual void HandleGuitarState()
    {
        // Goes by the score, not by isGuitar. Both sets of parts are switched each time, since one
        // strip can be given scores of either kind.
        bool hasSix = curStringNum == 6;
        foreach (string part in (string[])["BackGround/uk", "BackGround/scroll", "Minions", "CursorImage"]) Part(part).Active = !hasSix;
        foreach (string part in (string[])["BackGround/guitar", "BackGround/scrollGuitar", "MinionsGuitar", "CursorImageGuitar"])
            Part(part).Active = hasSix;
        // CreateLiner and the fish's spot use what is chosen here, so an override has to keep both
        // assignments.
        cursorObj = Part(hasSix ? "CursorImageGuitar" : "CursorImage");
        spotImage = Part(hasSix ? "MinionsGuitar/Image" : "Minions/Image").Get<Image>();
        Part("Slider/Fill Area/Fill").Get<Image>().Color = Color.Parse(hasSix ? "F693C4" : "FF0000");
        Part("BackGround").Get<Image>().Sprite = Picture(hasSix ? "Guitar/bg" : "Sprites/bg");
    }

    /// <summary>Lets what lies behind the strip show between its parts.</summary>
    public void ShowWater(bool isShown) => Part("BackGround").Get<Image>().Enabled = isShown;

    /// <summary>Back to the start, with every beat in its place again.</summary>
    public virtual void Restart()
    {
        if (!IsLoaded) return;
        // Hit beats have lost their nodes. With the rows emptied, FollowClock builds all that is
        // in view anew.
        StoreAllObj();
        ResetIndex();
        rightBeatNum = 0;
        // Set before FollowClock, which places content, nodes and slider by the clock.
        clock.Time = 0;
        FollowClock();
        onResetVideoCallback?.Invoke();
        clearAllTracks();
        // Loads the accompaniment again after it was cleared; when the file is missing the strip
        // goes on without one.
        addAudioTrackName(musicUrl);
    }

    public void ResetIndex()
    {
        collisionIndex = 0;
        // Answers still on their way belong to beats of the earlier run and must not mark the new
        // ones.
        ForgetAnswers();
        lights = new FretLights();
        SendFishHome();
    }
}
