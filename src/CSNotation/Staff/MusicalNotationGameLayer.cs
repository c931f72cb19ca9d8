using com.quorble.BGT;
using com.quorble.BGT.structs;
using com.quorble.common;
using CSAppScripts;
using StageEngine;

namespace com.quorble.MusicalNotation;

/// <summary>
/// The staff strip: shows a score as one or two staves that scroll under a fixed cursor, and says which beats the cursor enters.
/// It judges nothing itself. Set up in this order: the public fields, <see cref="initUI"/>, the hooks, then a score.
/// </summary>
public sealed partial class MusicalNotationGameLayer : Component
{
    public delegate void TempoTapCallback(int result, int index);

    public BeatCollisionDelegate onBeatCollisionEvent;
    public CombineBeatCollisionDelegate onCombineBeatCollisionEvent;
    public MeasureCollisionDelegate onMeasureCollisionEvent;
    public TempoCollisionDelegate onTempoCollisionEvent;
    public VoidDelegate onGameOverEvent;
    public ScrollViewChangedDelegate onScrollViewChangedEvent;
    public BeatSelectedDelegate onBeatSelectedEvent;
    public CustomNodeDelegate OnCustomBeatNodeCreateEvent, OnCustomBeatNodeRemoveEvent;
    // The next three are cleared by initUI.
    public IsCreateMeasureNodeDelegate IsCreateMeasureNodeEvent;
    public IsCreateBeatNodeDelegate IsCreateBeatNodeEvent;
    public CreateBeatNodeDelegate OnCreateBeatNodeEvent;
    public CreateMeasureNodeDelegate OnCreateMeasureNodeEvent;
    public CustomNodeDelegate OnCustomTempoNodeCreateEvent, OnCustomTempoNodeRemoveEvent;
    public ChangeBeatColorDelegate ChangeBeatColorEvent;
    public TempoTapCallback onTempoTapCallback;

    public bool isGameMode;
    public MNSpriteSet spriteSet;
    public float measureOffset, measureRenderOffset;
    public float stemWidth = 2;
    public string gameName = "";
    /// <summary>Judged beats keep their colour.</summary>
    public bool isTeacherSing;
    public bool isFollowSing, isAIRecital;
    /// <summary>Thickness of the staff lines.</summary>
    public float splitWidth = 1;
    /// <summary>Of bar lines over a video.</summary>
    public float splitHeight;
    public bool _isHaveVideo;
    public Color lyricColor = Color.black, celfColor = Color.black;
    public MultiScore.TrackType trackType = MultiScore.TrackType.MusicalNotation;
    /// <summary>Judge statuses by track and beat, shown whenever a beat comes into view.</summary>
    public Dictionary<int, Dictionary<int, int>> beatColorsMap;
    /// <summary>Play speed as a factor.</summary>
    public float speedValue = 1;

    RenderInfor mnRenderInfor;
    int HEAD_MEASURE_NUM;
    float DRAW_GLOBAL_SCALE, TRACK_SPACE_HEIGHT, CURSOR_OFFSET_WIDTH = 200;
    Vector2 contentSize;
    bool isDrawNoteTail = true;
    BgtInfor _bgtInfor;
    MusicScoreRender musicScoreRender;
    IntPtr musicScoreRenderPtr;
    float totalWidth;
    /// <summary>The clef of each track.</summary>
    int[] _curCelfArr = [];
    int curTrackIndex, combineTrackIndex = -1;
    // Further voices of a staff are not written here.
    readonly int[] voiceShowArr = [-1, -1, -1];

    /// <summary>The score engine holds one score; this reads ours again when another strip has used it since.</summary>
    Func<BgtInfor> readAgain;
    static MusicalNotationGameLayer lastReader;

    public MusicScoreRender MusicScoreRender => musicScoreRender;
    /// <summary>The layout of all tracks, for the score player.</summary>
    public IntPtr MusicScoreRenderPtr => musicScoreRenderPtr;
    public int TrackNum { get; private set; }
    public float TotalTime { get; set; }
    /// <summary>Seconds of the count-in measures.</summary>
    public float BgtHeadTime { get; private set; }
    public int Tempo { get; private set; }
    public int CurTrackIndex => curTrackIndex;
    public int CombineTrackIndex => combineTrackIndex;
    /// <summary>Two staves are shown.</summary>
    public bool CombineFlag => combineTrackIndex >= 0 && combineTrackIndex < TrackNum;
    public int RightHandTrackIndex { get; private set; } = -1;
    public int LeftHandTrackIndex { get; private set; } = -1;

    public TrackRender getTrackRender(int index) => musicScoreRender.trackRenderArr[index];
    public BeatRender GetBeatRender(int trackIndex, int beatIndex) => musicScoreRender.trackRenderArr[trackIndex].beatRenderArr[beatIndex];
    public MeasureRender GetMeasureRender(int trackIndex, int measureIndex) => musicScoreRender.trackRenderArr[trackIndex].measureRenderArr[measureIndex];
    ref TrackRender Main => ref musicScoreRender.trackRenderArr[curTrackIndex];

    /// <param name="lineSpaceHeight">Distance of two staff lines.</param>
    /// <param name="trackSpace">Distance of two staves, from middle to middle.</param>
    /// <param name="headMeasureNum">Count-in measures before the score.</param>
    /// <param name="multipleMode">Lines below each other; only the strip's own scrolling line exists.</param>
    /// <param name="cursorOffset">Of the cursor, from the left edge.</param>
    public void initUI(
        float baseNoteWidth, float lineSpaceHeight, float trackSpace, int headMeasureNum, bool multipleMode,
        float cursorOffset, bool gameMode, bool drawNoteTail, bool haveSectionTip)
    {
        if (multipleMode) Platform.Log(LogKind.Warning, "The staff strip shows one scrolling line; it has no pages.");
        MakePools();
        IsCreateBeatNodeEvent = null;
        OnCreateBeatNodeEvent = null;
        IsCreateMeasureNodeEvent = null;
        (isGameMode, isDrawNoteTail, isHaveSectionTip) = (gameMode, drawNoteTail, haveSectionTip);

        float width = Rect.Size.x;
        contentSize = new Vector2(width, lineSpaceHeight * 4);
        mnRenderInfor = new RenderInfor
        {
            baseNoteWidth = baseNoteWidth,
            spaceHeight = lineSpaceHeight,
            viewWidth = width,
            viewHeight = scrollViewRect.Rect.Size.y,
            type = 1
        };
        (TRACK_SPACE_HEIGHT, HEAD_MEASURE_NUM, DRAW_GLOBAL_SCALE, CURSOR_OFFSET_WIDTH) = (trackSpace, headMeasureNum, lineSpaceHeight / 30, cursorOffset);
        contentNode.setContentSize(contentSize);
        SetUpLines();
        SetUpScrolling();
        cursorNode.setPositionX(CURSOR_OFFSET_WIDTH);
    }

    /// <summary>A score file; the demo score in place of a missing one.</summary>
    public void initData(string bgtPath)
    {
        if (!File.Exists(bgtPath)) bgtPath = DemoScore;
        Read(() => BGTParse.parse(bgtPath, new BgtConfig(HEAD_MEASURE_NUM)));
    }

    static string DemoScore =>
        (StgUtils.PlatformUtil.isAndroid() && File.Exists(Platform.DataFolder + "/bgt/demo.bgt")
            ? Platform.DataFolder
            : Platform.PackagedFolder)
            + "/bgt/demo.bgt";

    /// <summary>A score as text.</summary>
    public void initMSData(string msStr)
    {
        if (!string.IsNullOrEmpty(msStr)) Read(() => BGTParse.parseStr(msStr));
    }

    void Read(Func<BgtInfor> read)
    {
        RemoveSelection();
        readAgain = read;
        lastReader = null;
        (curTrackIndex, combineTrackIndex) = (0, -1);
        initRender();
    }

    /// <param name="tracks">All of them for null.</param>
    void LayOut(int[] tracks = null)
    {
        if (!ReferenceEquals(lastReader, this))
        {
            _bgtInfor = readAgain();
            lastReader = this;
        }
        musicScoreRender = BGTParse.render(mnRenderInfor, tracks ?? [.. Enumerable.Range(0, _bgtInfor.trackNum)], voiceShowArr);
    }

    /// <summary>Lays out all tracks and shows the piano's staves, or the first track.</summary>
    public void initRender()
    {
        if (readAgain == null) return;
        LayOut();
        musicScoreRenderPtr = BGTParse.currentMSRenderPtr();
        BgtHeadTime = BGTParse.getHeadMeasureTime(musicScoreRender, HEAD_MEASURE_NUM);
        (TrackNum, TotalTime, Tempo) = (musicScoreRender.trackNum, musicScoreRender.totalTime, musicScoreRender.tempo);
        curBeatIndexArr = new int[TrackNum];
        _curCelfArr = new int[TrackNum];
        for (int t = 0; t < TrackNum; t++)
        {
            ref TrackRender track = ref musicScoreRender.trackRenderArr[t];
            _curCelfArr[t] = track.measureRenderArr[0].clef != 0 ? track.measureRenderArr[0].clef : _calCelf(track.instrument, track.stringNum);
        }
        BackToStart();
        processTrack();
        resetStringContentActive();
        resetBeatsColor();
    }

    /// <summary>The clef for a track that names none: 1 treble, 2 bass, 3 alto.</summary>
    public static int _calCelf(int instrument, int stringNum) => (instrument, stringNum) switch
    {
        ( >= 32 and <= 39, >= 4 and <= 7) => 2,
        (41, 4) => 3,
        (42 or 43, 4) => 2,
        _ => 1,
    };

    /// <summary>The first two pianos share the view; without one the first track has it to itself.</summary>
    void processTrack()
    {
        int[] pianos = TrackNum == 1 ? [0] : [.. Enumerable.Range(0, TrackNum).Where(t => _bgtInfor.instrumentArr[t] <= 7).Take(2)];
        curTrackIndex = pianos.Length > 0 ? pianos[0] : 0;
        combineTrackIndex = pianos.Length > 1 ? pianos[1] : -1;
        combineTrack();
        (RightHandTrackIndex, LeftHandTrackIndex) = (curTrackIndex, combineTrackIndex);
    }

    /// <summary>Shows one track alone.</summary>
    public void changeTrack(int index)
    {
        if (index >= TrackNum) return;
        // What the last layout left out is laid out again.
        if (musicScoreRender.trackRenderArr[index].beatRenderArr is not { Length: > 0 }) LayOut();
        (curTrackIndex, combineTrackIndex) = (index, -1);
        spreadMusicScore();
    }

    /// <summary>Shows the current track above and the combined one below.</summary>
    public void combineTrack()
    {
        if (!CombineFlag)
        {
            changeTrack(curTrackIndex);
            return;
        }
        int words = _bgtInfor.lyricsTrackIndex;
        LayOut(words < 0 ? [curTrackIndex, combineTrackIndex] : [curTrackIndex, combineTrackIndex, words]);
        spreadMusicScore();
    }

    /// <param name="mode">0 right hand, 1 left hand, 2 both.</param>
    public void setHandMode(int mode)
    {
        if (mode == 0 && RightHandTrackIndex >= 0) changeTrack(RightHandTrackIndex);
        if (mode == 1 && LeftHandTrackIndex >= 0) changeTrack(LeftHandTrackIndex);
        if (mode != 2 || RightHandTrackIndex < 0 || LeftHandTrackIndex < 0) return;
        (curTrackIndex, combineTrackIndex) = (RightHandTrackIndex, LeftHandTrackIndex);
        combineTrack();
    }

    void spreadMusicScore()
    {
        totalWidth = Main.totalWidth;
        showPart2(CombineFlag);
        ReloadStave();
    }

    protected override void OnDestroyed()
    {
        living.Remove(this);
        if (ReferenceEquals(lastReader, this)) lastReader = null;
        ReleasePools();
        SharedEngine.Scores.Release(this);
    }
}
