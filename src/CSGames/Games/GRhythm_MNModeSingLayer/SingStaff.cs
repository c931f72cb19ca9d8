using com.quorble.BGT;
using com.quorble.BGT.structs;
using com.quorble.MusicalNotation;

namespace CSGames;

/// <summary>
/// The large staff of the sight-singing game: it scrolls, says which beats reach the cursor, and shows how they were sung.
/// </summary>
public sealed class SingStaff() : StaffStrip(
    new global::MNBeatNode(), new global::MNMeasureNode(), new global::MNChordNode(),
    new global::MNLyricsNode(), new global::MNEffectNode())
{
    const float LineSpacing = 30, NoteWidth = 100;

    public Color rightColor = Color.Parse("#00FF3E");
    /// <summary>For the upper and the lower staff, by beat: the status of the answer, and how far off in time it was.</summary>
    [NotCopied] public readonly Dictionary<int, int>[] beatStatusResultDict = [[], []], beatPitchResultDict = [[], []];
    /// <summary>Beats that come into view show their results.</summary>
    [NotCopied] public bool showPlaybackData;
    /// <summary>Every beat that was not sung right is red, also one that was never judged.</summary>
    [NotCopied] public bool isShowResultPanel;
    /// <summary>The standing score was moved; with its progress.</summary>
    [NotCopied] public Action<Vector2> Scrolled;

    readonly Dictionary<int, BeatRender> collisionBeatRenders = [];

    public bool IsMoving => isRun == 1;
    public bool HasScore => trackNum > 0;
    public int Staves => SlotCount;
    /// <summary>The place in the score under the cursor.</summary>
    public float Place => -ContentX;
    public ref TrackRender Track(int staff) => ref TrackOf(TrackIn(staff));
    /// <summary>Lies behind the notes of a staff and moves with them.</summary>
    public SceneObject Backdrop(int staff) => StaffIn(staff).Selected;

    /// <summary>Words need room between the staves.</summary>
    protected override float StaffDistance => musicScoreRender.lyricsTrackIndex >= 0 ? 240 : 200;

    protected override float LyricsScale => 1.35f;

    protected override void OnCreated()
    {
        base.OnCreated();
        TakeStaffTree();
        SetUpLines(upper.Lines);
        SetUpLines(lower.Lines);
        cursorOffsetWidth = ScreenResolution.width / 3;
        cursorNode.setPositionX(cursorOffsetWidth);
        AllowDrag(false);
    }

    public static void SetUpLines(SceneObject lines) => StripStaff.SetUpLines(lines, LineSpacing, 2);

    public void initData(string bgtPath)
    {
        if (!File.Exists(bgtPath)) bgtPath = Platform.PackagedFolder + "/bgt/demo.bgt";
        contentSize = new Vector2(ScreenResolution.width, 4 * LineSpacing);
        contentNode.setContentSize(contentSize);
        // Only the bar lines are set for all: other games take their own note widths from those settings.
        (DRAW_GLOBAL_SCALE, MusicNotationConfig.measureSplitActive) = (1, true);
        mnRenderInfor = new RenderInfor
        {
            spaceHeight = LineSpacing,
            type = 1,
            viewHeight = contentSize.y,
            viewWidth = contentSize.x,
            baseNoteWidth = NoteWidth,
        };
        Read(() => BGTParse.parse(bgtPath, new BgtConfig(0), genGroupCallback: BGTUtil.standardGroupCallback1));
    }

    /// <summary>Only when it names its clef; any other is an accompaniment, which nobody sings.</summary>
    protected override bool IsOtherHand(int trackIndex) => TrackOf(trackIndex).NamesClef;

    /// <summary>Measures before the first note of a staff; 0 when it has none.</summary>
    public int EmptyMeasures(int staff) => Track(staff).beatRenderArr.FirstOrDefault(beat => beat.isEmpty != 1).measureRenderIndex;

    protected override void showPart2(bool isShow)
    {
        base.showPart2(isShow);
        cursorNode.setContentSizeY(isShow ? 500 : 200);
        staveLeftNode.setContentSizeY(StaffDistance + 4 * LineSpacing);
    }

    public void setHiddenCursor() => cursorNode.Active = !cursorNode.Active;

    /// <summary>A finished score is there to look through: it has no cursor, and a single staff stands higher.</summary>
    public void ShowAsResult(bool isResult)
    {
        cursorNode.Active = !isResult;
        if (combineFlag) return;
        float lift = isResult ? 35 : 0;
        upper.Lines.setPositionY(lift);
        upper.Root.setPositionY(lift);
    }

    // Moving

    public void Run(bool isOn) => isRun = isOn ? 1 : 0;
    public void setEnableScroll(bool enable) => AllowDrag(enable);
    public void GoTo(float place) => JumpTo(place);

    /// <summary>True when the whole score has passed the cursor.</summary>
    public bool _moveContent() => MoveOn();

    public void onScrollviewChanged(Vector2 point)
    {
        bool wasPushed = !IsMoving && MathF.Abs(ContentX - contentOffsetX) > 0.5f;
        FollowContent();
        if (wasPushed) Scrolled?.Invoke(point);
    }

    /// <summary>The sounding beats that have reached the cursor in this frame, by staff; at most one of each.</summary>
    public Dictionary<int, BeatRender> TakeDueBeats()
    {
        collisionBeatRenders.Clear();
        for (int staff = 0; staff < SlotCount; staff++)
        {
            int track = TrackIn(staff);
            if (!IsDue(track)) continue;
            if (NextBeat(track).isEmpty != 1) collisionBeatRenders[staff] = NextBeat(track);
            PassBeat(track);
        }
        return collisionBeatRenders;
    }

    // Nodes and colours

    protected override SceneObject MakeBeat(int index, int trackIndex)
    {
        var drawer = (global::MNBeatNode)BeatDrawer(index, trackIndex);
        drawer.initBeatNode(DRAW_GLOBAL_SCALE);
        if (showPlaybackData) (drawer.beatPitchResultDict, drawer.beatStatusResultDict) = (beatPitchResultDict, beatStatusResultDict);
        drawer.drawBeatNode();
        bool isJudged = beatStatusResultDict[SlotOf(trackIndex)].TryGetValue(index, out int status);
        if (isShowResultPanel && drawer.beatRender.isEmpty != 1 || showPlaybackData && isJudged) Paint(drawer.gameObject, status);
        return drawer.gameObject;
    }

    protected override SceneObject MakeMeasure(int index, int trackIndex)
    {
        float barLine = calSplitX(index), signature = calTimeSignatureX(barLine, index);
        var drawer = (global::MNMeasureNode)MeasureDrawer(index, trackIndex);
        drawer.initMeasureNode(DRAW_GLOBAL_SCALE);
        NoteClef(index, trackIndex, drawer.drawMeasureNode(barLine, signature, false));
        return drawer.gameObject;
    }

    /// <summary>While the beat is in view: green from status 1 on, red for 0, else black.</summary>
    public void changeBeatNodeColor(int status, int beatIndex, int staff)
    {
        if (BeatNode(staff == 0 ? 0 : 1, beatIndex) is { } node) Paint(node, status);
    }

    void Paint(SceneObject beat, int status) =>
        ForHeads(beat, "doColor", status >= 1 ? rightColor : status == 0 ? Color.red : Color.black,
            static (head, color) => head.setColor(color));

    public void resetBeatsColor() => ForVisibleBeats((staff, beat) => changeBeatNodeColor(-1, beat, staff));

    /// <summary>Draws the nodes anew at a place.</summary>
    public void reload(float place)
    {
        if (!HasScore) return;
        JumpTo(place);
        for (int staff = 0; staff < SlotCount; staff++) Spread(staff);
    }

    public void ClearResults()
    {
        foreach (Dictionary<int, int> results in beatStatusResultDict.Concat(beatPitchResultDict)) results.Clear();
        showPlaybackData = isShowResultPanel = false;
    }
}
