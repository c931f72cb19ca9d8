using com.quorble.BGT.structs;
using CSAppScripts;
using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;

namespace CSNotation;

/// <summary>The tablature of a guitar or a ukulele as a strip that scrolls under a cursor, listens and colours what it hears.</summary>
public sealed partial class CCStaveLayer : JudgedStrip, INotationView
{
    const string tag = nameof(CCStaveLayer);

    public delegate void OnChordClickDelegate(ChordNodeInfor infor);

    static readonly (string Name, int Size)[] Pools =
    [
        (NotationPools.Bar, 100), ("deadNode", 50), ("dottedNode", 50), ("doubleDottedNode", 50),
        (NotationPools.BallMesh, 100), (NotationPools.Discs, 100),
        (NotationPools.MeasureMesh, 10), (NotationPools.Picture, 300), (NotationPools.Holder, 300),
        (NotationPools.Lyric, 100), ("chord_x", 20), ("chord_o", 20),
        ("chord_-", 40), ("chordTable6x4", 10), ("chordTable4x4", 10), (NotationPools.ChordName, 50), (NotationPools.ChordTap, 50),
    ];

    /// <summary>The layer that the ear's answers go to.</summary>
    public static CCStaveLayer staveLayer;

    /// <summary>Placed in a scene by hand: it loads a score of its own and keeps its two buttons.</summary>
    public bool initFromStart;
    /// <summary>Measures of count-in.</summary>
    public int EmptyMeasureNum;
    /// <summary>The excerpt that a lesson shows; both 0 for the whole score.</summary>
    public int MeasureStartIndex, MeasureEndIndex;
    public bool isGuitar, isHaveVideo;
    [NotCopied] public string bgtPath;
    [NotCopied] public RenderInfor renderInfor;
    [NotCopied] public OnChordClickDelegate onChordClickEvent;

    [TemplateField] SceneObject background, clouds, stringContentNode, cursorContentNode, ballNode;
    [TemplateField] SceneObject controlContentNode, backButton, startButton, countdownContentNode;
    [TemplateField] Text countdownTextNode;
    [TemplateField] Color guitarPaper;

    StaveShowStyle showStyle = StaveShowStyle.FullScreen;
    TabDrawers drawers;
    BallPath ballPath;
    float spaceHeight, tapInset;
    ClickListener.EventHandler chordTapped;

    public CCStaveLayer()
    {
        audio = new TabAudio(sound, ear);
        Item = new NotationItem(this, ResourceType.ResourceType_Stave);
        enableBackAudioPlay = false;
    }

    public int curStringNum => Main.stringNum;
    public int beatCount => Main.beatRenderLength;
    public BeatRender[] beatRenderArr => Main.beatRenderArr;
    public int getMeasureCount() => IsLoaded ? Main.measureRenderLength : 0;
    public int getInstrument() => Main.instrument;
    public float getBeatIndexOffsetTime(int beatIndex) => Main.beatTimeOffsetArr[beatIndex];
    public SceneObject GetCursorContentNode() => cursorContentNode;
    public SceneObject getBackground() => background;
    public void setBackgroundAlpha(float alpha) => background.setAlpha(alpha);

    float StringsHeight => spaceHeight * curStringNum;
    bool IsSmall => showStyle != StaveShowStyle.FullScreen;

    /// <summary>Hidden and without a parent.</summary>
    public static CCStaveLayer Create(bool isGuitar)
    {
        SceneObject copy = Copy(MainAssetsManager.Load<SceneObject>("Prefabs/Stave/staveLayer"));
        copy.Name = "staveLayer";
        copy.Active = false;
        var layer = copy.Get<CCStaveLayer>();
        (layer.initFromStart, layer.isGuitar) = (false, isGuitar);
        layer.initResource();
        return layer;
    }

    /// <summary>Makes the pieces ahead, so that the first notes come without a pause.</summary>
    public void initResource() => dealObjectPool();

    public void dealObjectPool()
    {
        foreach ((string pool, int size) in Pools) NotationPools.Make(pool, size);
        foreach (string digit in NotationPools.Digits) NotationPools.Make(digit, 50);
    }

    protected override void OnCreated()
    {
        base.OnCreated();
        renderInfor = MusicScoreUtil.DefaultRenderInfor;
        countdown = new StripCountdown(this, countdownContentNode, countdownTextNode);
        chordTapped = area => OnChordClick(area.getParent());
    }

    protected override void OnFirstFrame()
    {
        staveLayer = this;
        backButton.Active = startButton.Active = initFromStart;
        if (!initFromStart) return;
        initResource();
        Preferences.Delete("bgtPath");
        initData("allLED.bgt", copyBgtFile("allLED.bgt"), renderInfor);
    }

    /// <summary>Copies a packaged score to the data folder and returns where it lies there.</summary>
    public static string copyBgtFile(string fileName)
    {
        string source = Platform.PackagedFolder + "/bgt/" + fileName, destination = Platform.DataFolder + "/bgt/" + fileName;
        try
        {
            Directory.CreateDirectory(Platform.DataFolder + "/bgt");
            File.Copy(source, destination, true);
        }
        catch (IOException fault)
        {
            CLog.E(tag, $"src:{source} des:{destination} {fault.Message}");
        }
        return destination;
    }

    /// <param name="bgtName">Names the score among those that the lesson has laid out.</param>
    public void initData(string bgtName, string bgtPath, RenderInfor renderInfor)
    {
        renderInfor.type = 1;
        string key = BITParse.getMusicScoreRenderKeyname(LessonUtil.getLastPath(bgtName), MeasureStartIndex, MeasureEndIndex);
        if (!Load(key, bgtPath, renderInfor, EmptyMeasureNum)) return;
        CLog.i(tag, $"bgtHeadTime={bgtHeadTime} ,bgtSlicedHeadTime={sound.SlicedHeadTime} ,bgtSlicedOffsetTime={sound.SlicedOffsetTime}");

        (this.bgtPath, this.renderInfor) = (bgtPath, renderInfor);
        clearCycleSelect();
        ReportTrack();
        LayOut(renderInfor);
        if (!initFromStart) return;
        initAudioWarp();
        setRecognizeEnable(true);
    }

    protected override void Check(in TrackRender track)
    {
        base.Check(track);
        if (track.stringNum < 1) throw new IOException("It has no strings.");
    }

    void ReportTrack()
    {
        PlayData record = PlayData.Instance;
        (record.measures_count, record.beats_count) = (Main.measureRenderLength, beatCount);
        (record.total_time, record.tempo) = ((int)totalTime, musicScoreRender.tempo);
    }

    public void ChangeTrack(int index)
    {
        Reset();
        _changeTrack(index);
    }

    /// <summary>Goes on with the first beat of the new track that has not begun.</summary>
    void _changeTrack(int index)
    {
        if (index < 0 || index >= trackNum || TrackOf(index).beatRenderLength == 0)
        {
            CLog.i(tag, "trackNum is " + trackNum);
            return;
        }
        Item.setIndexCallback?.Invoke(this, index, -1);
        float now = curPlayTime;
        curTrackIndex = index;
        text.Take(musicScoreRender, Main);
        ReportTrack();
        setStaveShowStyle(showStyle);
        int beat = Array.FindIndex(Main.beatTimeOffsetArr, start => start >= now - 0.001f);
        float place = beat < 0 ? 0 : Main.beatWidthOffsetArr[beat];
        if (beat >= 0) CLog.i(tag, $"find beat index:{beat},x1={-place} ,time {Main.beatTimeOffsetArr[beat]}({now})");
        JumpTo(place);
    }

    // The look

    public void setStaveShowStyle(StaveShowStyle style)
    {
        showStyle = style;
        LayOut(IsSmall ? MusicScoreUtil.HalfScreenRenderInfor : MusicScoreUtil.DefaultRenderInfor);
    }

    public void setStaveContentSize(Vector2 size)
    {
        contentSize = size;
        Object.setContentSize(size);
        bool isWhole = size.y >= ScreenResolution.height;
        // Chords and their names need more than two fifths of the screen, the more so over six strings.
        background.setPositionOffsetTop(isWhole ? 0 : IsLoaded && curStringNum == 6 ? -40 : -20);
        scrollViewRect.Object.setPositionOffsetTop(isWhole ? tapInset : 0);
    }

    /// <summary>Leaves taps on the top of the whole screen to what lies behind the strip.</summary>
    public void changeScrollViewSize()
    {
        tapInset = 250;
        setStaveContentSize(contentSize);
    }

    public void InitUIByGuitar(bool isHaveVideo)
    {
        this.isHaveVideo = isHaveVideo;
        clouds.Active = isGuitar && !isHaveVideo;
        if (isGuitar) background.setColor(guitarPaper);
    }

    /// <summary>Gives the strip the size of the paper that its score was laid out on.</summary>
    public void dealContentSize(int strNum, float spaceHeight) =>
        setStaveContentSize(new Vector2(renderInfor.viewWidth, renderInfor.viewHeight));

    /// <summary>Draws the strings anew.</summary>
    public void dealLayerNode() =>
        TabDrawers.DrawStrings(stringContentNode.getChildByName("lines"), curStringNum, spaceHeight, contentSize.x, Color.black);

    void LayOut(RenderInfor paper)
    {
        setStaveContentSize(new Vector2(paper.viewWidth, paper.viewHeight));
        if (!IsLoaded) return;
        spaceHeight = paper.spaceHeight;
        cursorOffsetWidth = contentSize.x * 3 / 8;
        dealStaveLayerNode();

        drawers = new TabDrawers(Main, new TabStyle(spaceHeight, paper.baseNoteWidth)
        {
            CursorOffset = cursorOffsetWidth,
            HasSmallBeats = IsSmall,
            HasSmallMeasures = IsSmall,
            DiscSize = IsSmall ? 25 : 30,
            ChordScale = IsSmall ? 0.75f : 1,
            IsGuitar = isGuitar,
        });
        ballPath = new BallPath(beatRenderArr, spaceHeight, curStringNum, radius);
        marker.Remove();
        Spread();
        ShowLoop();
        _updateBallPosition();
    }

    void dealStaveLayerNode()
    {
        float height = StringsHeight;
        foreach (SceneObject band in new[] { stringContentNode, contentNode, cursorContentNode })
        {
            band.setContentSizeY(height);
            // Below the middle, so that the chords stay clear of a screen's top bar. Under six strings long words need a second line.
            band.setPositionY(!IsSmall ? -44 : curStringNum == 6 ? 6 : -6);
        }
        lyricsContentNode.setPositionY((IsSmall ? -20 : -30) - spaceHeight - CCLyricsNode.LyricsFontSize - (IsSmall ? 8 : 0));
        chordContentNode.setPositionY(height + (IsSmall ? 10 : 60));
        cursorNode.setContentSize(10, height);
        cursorNode.setPosition(cursorOffsetWidth, height / 2);
        ballNode.setScale1(IsSmall ? 0.8f : 1);
        dealLayerNode();
    }

    protected override void MakeRows(int slot, int trackIndex)
    {
        AddRow(slot, beatContentNode, Main.beatWidthOffsetArr, drawers.createBeatNode, hasSpare: true);
        AddRow(slot, measureContentNode, Main.measureWidthOffsetArr, drawers.createMeasureNode);
        if (Main.lyricsRenderLength > 0) AddRow(slot, lyricsContentNode, Main.lyricsWidthOffsetArr, drawers.createLyricsNode);
        if (Main.chordRenderLength > 0) AddRow(slot, chordContentNode, Main.chordWidthOffsetArr, createChordNode);
    }

    SceneObject createChordNode(int index)
    {
        SceneObject node = drawers.createChordNode(index);
        ClickListener.Get(drawers.ccChordNode.tapArea).onClick = chordTapped;
        return node;
    }

    public void OnChordClick(SceneObject chordNode)
    {
        string name = chordNode.Name;
        ref ChordRender chord = ref Main.chordRenderArr[int.Parse(name.AsSpan(name.IndexOf('-') + 1), null)];
        if (chord.fretArr != null && chord.fingerArr != null) onChordClickEvent?.Invoke(ChordAlertPanel.InforOf(chord, curStringNum));
    }
}
