using com.quorble.BGT;
using com.quorble.BGT.structs;
using CSAppScripts;
using CSUtils;
using StageEngine;

namespace CSNotation;

/// <summary>
/// One or two tracks of a score that scroll under a fixed cursor, in whatever notation: the window of nodes, the clock, and which beat
/// comes next. A notation sets the content and the scroll view, hands its layout to <see cref="TakeScore"/>, adds its rows in
/// <see cref="MakeRows"/>, and in each frame of a run calls <see cref="MoveOn"/> and takes the beats that are due.
/// </summary>
public abstract partial class ScoreStrip : Component
{
    /// <summary>Play speed as a factor.</summary>
    public float speedValue = 1;
    /// <summary>Nodes exist for so many widths of the strip.</summary>
    public int reuseScale = 1;
    /// <summary>Of the cursor and of the score's start, from the left edge.</summary>
    public float cursorOffsetWidth;
    [NotCopied] public MusicScoreRender musicScoreRender;
    /// <summary>The layout as the score player takes it.</summary>
    [NotCopied] public IntPtr musicScoreRenderPtr;
    [NotCopied] public int trackNum, curTrackIndex, combineTrackIndex = -1;
    /// <summary>Of the shown track.</summary>
    [NotCopied] public float totalWidth;
    /// <summary>Seconds of the score, and of its count-in measures.</summary>
    [NotCopied] public float totalTime, bgtHeadTime;

    [TemplateField] protected SceneObject contentNode;
    [TemplateField] protected ScrollView scrollViewRect;
    [TemplateField] protected ScrollBar scrollBar;
    /// <summary>Its width is that of the window of nodes.</summary>
    protected Vector2 contentSize;

    readonly List<StripRow>[] rows = [[], []];
    static readonly HashSet<ScoreStrip> withScore = new(ReferenceEqualityComparer.Instance);

    static ScoreStrip() => FrameLoop.Beginning += withScore.Clear;

    /// <summary>Another strip shows a score in this scene, and so draws from the same pools.</summary>
    protected bool SharesScene =>
        withScore.Any(other => other != null && !ReferenceEquals(other, this) && other.Object.Scene == Object.Scene);

    /// <summary>A second track is shown below the first.</summary>
    public bool combineFlag => combineTrackIndex >= 0 && combineTrackIndex < trackNum;
    /// <summary>1, or 2 with a combined track.</summary>
    protected int SlotCount => combineFlag ? 2 : 1;

    protected ref TrackRender TrackOf(int trackIndex) => ref musicScoreRender.trackRenderArr[trackIndex];
    protected ref TrackRender Main => ref TrackOf(curTrackIndex);
    /// <param name="slot">0 for the upper track, anything else for the lower one.</param>
    protected int TrackIn(int slot) => slot == 0 ? curTrackIndex : combineTrackIndex;
    protected int SlotOf(int trackIndex) => trackIndex == combineTrackIndex ? 1 : 0;

    /// <summary>Takes a new score and goes back to its start; <see cref="Spread"/> shows it.</summary>
    protected void TakeScore(MusicScoreRender render, IntPtr handle, int headNum)
    {
        withScore.RemoveWhere(gone => gone == null);
        withScore.Add(this);
        (musicScoreRender, musicScoreRenderPtr) = (render, handle);
        (trackNum, totalTime) = (render.trackNum, render.totalTime);
        bgtHeadTime = BGTParse.getHeadMeasureTime(render, headNum);
        curBeatIndexArr = new int[trackNum];
        nextBeatIndexArr = new int[trackNum];
        BackToStart();
    }

    /// <summary>Makes all nodes of the current and the combined track anew where the content stands.</summary>
    protected virtual void Spread()
    {
        totalWidth = Main.totalWidth;
        Clock.Follow(Main, combineFlag && Main.microBeatRenderLength > 0);
        contentNode.setContentSizeX(totalWidth + contentSize.x);
        ClearRows(1);
        for (int slot = 0; slot < SlotCount; slot++) Spread(slot);
        if (isRun == 0) FindPlace();
    }

    // The window

    /// <summary>Adds a row for each kind of element that a track shows, the beats first.</summary>
    protected abstract void MakeRows(int slot, int trackIndex);

    /// <param name="hasSpare">As beats have: one more than the eye sees.</param>
    protected StripRow AddRow(int slot, SceneObject container, float[] offsets,
        Func<int, SceneObject> make, bool hasSpare = false, string kind = "")
    {
        var row = new StripRow(container, kind, make) { Offsets = offsets, HasSpare = hasSpare };
        rows[slot].Add(row);
        return row;
    }

    /// <summary>Null while the container shows no such elements.</summary>
    protected StripRow RowIn(SceneObject container, string kind = "") =>
        rows[0].Find(row => row.Content == container && row.Kind == kind)
            ?? rows[1].Find(row => row.Content == container && row.Kind == kind);

    /// <summary>Null while nothing is shown there.</summary>
    protected StripRow BeatRow(int slot) => rows[slot].Count > 0 ? rows[slot][0] : null;

    /// <summary>Null while the beat is out of view.</summary>
    protected SceneObject BeatNode(int slot, int beatIndex) => BeatRow(slot)?.Find(beatIndex);

    /// <summary>Calls back with the slot and the index of each beat that has a node.</summary>
    protected void ForVisibleBeats(Action<int, int> action)
    {
        for (int slot = 0; slot < SlotCount; slot++)
        {
            if (BeatRow(slot) is not { } row) continue;
            for (int i = row.First; i <= row.Last; i++) action(slot, i);
        }
    }

    protected void ClearRows(int slot)
    {
        foreach (StripRow row in rows[slot])
        {
            row.Leaving?.Invoke(-1);
            row.Clear();
        }
        rows[slot].Clear();
    }

    /// <summary>The same for one track.</summary>
    protected void Spread(int slot)
    {
        bool wasEmpty = rows[slot].Count == 0;
        ClearRows(slot);
        MakeRows(slot, TrackIn(slot));
        // Whoever keeps objects of his own starts anew with each layout, the first one too.
        if (wasEmpty) rows[slot].ForEach(row => row.Leaving?.Invoke(-1));
        FollowScroll(slot);
    }

    protected void FollowScroll(int slot)
    {
        float from = -(ContentX + cursorOffsetWidth);
        foreach (StripRow row in rows[slot]) row.Show(from, contentSize.x * reuseScale);
    }

    /// <summary>Brings the nodes up to date with where the content stands.</summary>
    protected virtual void FollowScroll()
    {
        for (int slot = 0; slot < SlotCount; slot++) FollowScroll(slot);
    }

    // Taps

    /// <summary>Where a finger is: x as a place in the score, y from the strip's middle.</summary>
    protected bool FingerAt(PointerEvent pointer, out Vector2 at)
    {
        bool isOnIt = UiSpace.ScreenToLocal(Rect, pointer.Position, pointer.PressCamera, out Vector2 local);
        at = new Vector2(local.x - Rect.LocalRect.xMin - ContentX - cursorOffsetWidth, local.y - Rect.LocalRect.Center.y);
        return isOnIt && trackNum > 0;
    }

    protected int NearestBeat(int slot, float place) => RowSearch.NearestTo(TrackOf(TrackIn(slot)).beatWidthOffsetArr, place);

    /// <summary>Hears of taps on the scroll view that were no drags; null stops listening.</summary>
    protected void ListenForTaps(Action<SceneObject, PointerEvent> tapped)
    {
        if (tapped != null)
        {
            EventTriggerListener.Get(scrollViewRect.Object).onScrollClick = tapped.Invoke;
            return;
        }
        EventTriggerListener listener = scrollViewRect.Get<EventTriggerListener>();
        if (listener != null) DestroyNow(listener);
    }
}
