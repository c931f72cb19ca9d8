using com.quorble.BGT;
using com.quorble.BGT.structs;
using CSAppScripts;
using StageEngine;

namespace com.quorble.MusicalNotation;

/// <summary>
/// The staff strip: shows a score as one or two staves that scroll under a fixed cursor, or as a page with a walking judge line,
/// and says which beats are entered. It judges nothing itself. Set up in this order:
/// the public fields, <see cref="initUI"/>, the hooks, then a score.
/// </summary>
public partial class MusicalNotationGameLayer : StaffStrip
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
    /// <summary>Of bar lines and ledger lines; null leaves them black.</summary>
    public Color? barColor;
    /// <summary>Of stems, flags and beams; null leaves them black.</summary>
    public Color? tailColor;
    public MultiScore.TrackType trackType = MultiScore.TrackType.MusicalNotation;
    /// <summary>Judge statuses by track and beat, shown whenever a beat comes into view.</summary>
    public Dictionary<int, Dictionary<int, int>> beatColorsMap;

    readonly MNMeasureNode _mnMeasureNode;
    readonly MNLyricsNode _mnLyricsNode;
    float TRACK_SPACE_HEIGHT;
    /// <summary>Where the host wants the cursor; a wide key moves it.</summary>
    float givenCursorOffset;
    bool isDrawNoteTail = true;

    public MusicalNotationGameLayer() : this(new MNMeasureNode(), new MNLyricsNode()) { }

    MusicalNotationGameLayer(MNMeasureNode measures, MNLyricsNode lyrics)
        : base(new MNBeatNode(), measures, new MNChordNode(), lyrics, new MNEffectNode())
    {
        (_mnMeasureNode, _mnLyricsNode) = (measures, lyrics);
        cursorOffsetWidth = 200;
    }

    public MusicScoreRender MusicScoreRender => musicScoreRender;
    /// <summary>The layout of all tracks, for the score player.</summary>
    public IntPtr MusicScoreRenderPtr => musicScoreRenderPtr;
    public int TrackNum => trackNum;
    [NotCopied] public float TotalTime { get => totalTime; set => totalTime = value; }
    /// <summary>Seconds of the count-in measures.</summary>
    public float BgtHeadTime => bgtHeadTime;
    public int CurTrackIndex => curTrackIndex;
    public int CombineTrackIndex => combineTrackIndex;
    /// <summary>Two staves are shown.</summary>
    public bool CombineFlag => combineFlag;
    public int RightHandTrackIndex => rightHandTrackIndex;
    public int LeftHandTrackIndex => leftHandTrackIndex;

    [NotCopied]
    public bool EnableSelectBeat
    {
        get => _enableSelectBeat;
        set
        {
            AllowSelecting(value);
            if (!value) setSelectedBeatIndex(0, -1);
        }
    }

    public TrackRender getTrackRender(int index) => TrackOf(index);
    /// <summary>Digits say how the score sounds.</summary>
    protected override bool AsksForWritten => trackType == MultiScore.TrackType.MusicalNotation;

    public BeatRender GetBeatRender(int trackIndex, int beatIndex) => TrackOf(trackIndex).beatRenderArr[beatIndex];
    public MeasureRender GetMeasureRender(int trackIndex, int measureIndex) => TrackOf(trackIndex).measureRenderArr[measureIndex];

    protected override void OnBeatSelected(int staff, int beatIndex) => onBeatSelectedEvent?.Invoke(staff, beatIndex);

    /// <param name="lineSpaceHeight">Distance of two staff lines.</param>
    /// <param name="trackSpace">Distance of two staves, from middle to middle.</param>
    /// <param name="headMeasureNum">Count-in measures before the score.</param>
    /// <param name="multipleMode">Lines below each other; the two staves of a line then have trackSpace between them.</param>
    /// <param name="cursorOffset">Of the cursor, from the left edge.</param>
    public void initUI(
        float baseNoteWidth, float lineSpaceHeight, float trackSpace, int headMeasureNum, bool multipleMode,
        float cursorOffset, bool gameMode, bool drawNoteTail, bool haveSectionTip)
    {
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
        (TRACK_SPACE_HEIGHT, headNum, DRAW_GLOBAL_SCALE) = (trackSpace, headMeasureNum, lineSpaceHeight / 30);
        (MULTIPLE_LINE_MODE, cursorOffsetWidth) = (multipleMode, multipleMode ? 0 : cursorOffset);
        multipleWidth = multipleMode ? width - LeftMargin - RightMargin : -1;
        contentNode.setContentSize(contentSize);
        SetUpLines();
        SetUpScrolling();
        givenCursorOffset = cursorOffsetWidth;
        cursorNode.setPositionX(cursorOffsetWidth);
        if (multipleMode) _initLineContentSize();
    }

    /// <summary>A score file; the demo score in place of a missing one.</summary>
    public void initData(string bgtPath)
    {
        if (!File.Exists(bgtPath)) bgtPath = DemoScore;
        ReadFile(bgtPath);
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

    public override void initRender()
    {
        base.initRender();
        cursorNode.Active = !hiddenCursorFlag && !MULTIPLE_LINE_MODE;
        resetBeatsColor();
    }

    protected override void OnDestroyed()
    {
        living.Remove(this);
        ReleasePools();
        base.OnDestroyed();
    }
}
