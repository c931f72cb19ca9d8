/*
 * Shows a tablature as a column of lines, with cells for those in view, and turns taps into beats.
 * initData stores the score, spreadMusicScore builds the beat lookup, the drawers and the window,
 * and LoadSound then prepares the sound; before that lineRenderArr is empty and IsLoaded is false.
 * Scrolling calls refreshView, and the window answers through Lines, which fills a cell for a line
 * or recycles it. The cells array has a null for each line out of view, so its readers must expect
 * that. A press notes a beat, and the click that follows makes it the current one.
 */
using System.Globalization;
using com.quorble.BGT;
using com.quorble.BGT.structs;
using com.quorble.common;
using CSAppScripts;
using CSUtils;
using StageEngine;

namespace CSNotation;

/// <summary>A tablature as a page of lines that scrolls up. It plays the score and follows it, and judges nothing.</summary>
public sealed partial class StaveVerticalLayer : Component, IPointerDown, IPointerClick, ISounding
{
    const string tag = nameof(StaveVerticalLayer);
    internal const string CellPool = "staveVerticalCell";

    sealed class Lines(StaveVerticalLayer page) : StripWindow
    {
        /// <summary>Under the box and the judge line.</summary>
        protected override void Add(int index)
        {
            SceneObject cell = page.cellForRow(index);
            page.scrollContentObj.addChild(cell);
            cell.Transform.SiblingIndex = 0;
        }

        protected override void Remove(int index) => page.recycelCell(page.cellOfRow(index));
    }

    [TemplateField] SceneObject cellPrefab, scrollContentObj;
    [TemplateField] ScrollView scrollViewObj;
    [TemplateField] Text titleText;

    [NotCopied] public RenderInfor renderInfor;
    [NotCopied] public LineRender[] lineRenderArr = [];
    [NotCopied] public MusicScoreRender msRender;
    [NotCopied] public int curTrackIndex;

    /// <summary>By line; null while it is out of view.</summary>
    CCStaveCell[] cells = [];
    /// <summary>
    /// The line of each beat: lines of 4 and 3 beats give 0, 0, 0, 0, 1, 1, 1. It is right as long
    /// as the lines stand in the order of their beats.
    /// </summary>
    int[] beatOfLineIndexArr;
    Lines window;
    TabDrawers drawers;
    float stringContentHeight, staveContentHeight;
    /// <summary>What the finger has touched; -1 beside the lines. The page may glide on before it is lifted.</summary>
    int pressedBeat = -1;

    public ScrollView ScrollView => scrollViewObj;
    public bool IsLoaded => lineRenderArr.Length > 0;
    /// <summary>
    /// A reference into the score, so the beats are reached without copying the track, and a change
    /// of curTrackIndex takes effect at once.
    /// </summary>
    ref TrackRender Track => ref msRender.trackRenderArr[curTrackIndex];
    float scrollViewHeight => scrollViewObj.Rect.Size.y;
    float PageY => scrollContentObj.getPosition().y;

    public int numberOfRows() => lineRenderArr.Length;

    /// <summary>Null while the line is out of view.</summary>
    public SceneObject cellOfRow(int row) => cells[row] == null ? null : cells[row].Object;
    public SceneObject _lineObjectOfLineIndex(int line) => cellOfRow(line);

    /// <summary>The line that a cell shows, from its name.</summary>
    public int rowOfCell(SceneObject cell) => int.Parse(cell.Name.AsSpan(cell.Name.IndexOf('-') + 1), CultureInfo.InvariantCulture);

    /// <summary>
    /// The furthest that a wide line may be pushed to the left, a margin on each side included: a
    /// line of 1500 in a view of 1000 with a margin of 15 gives -530.
    /// </summary>
    public float maxCellOffset(float lineWidth) => -(lineWidth - renderInfor.viewWidth + 2 * renderInfor.detMargin);

    public void initData(RenderInfor renderInfo, MusicScoreRender render, LineRender[] lineArr, int trackIndex)
    {
        (renderInfor, msRender, lineRenderArr) = (renderInfo, render, lineArr);
        // Comes before LoadSound, which may bring answers that look up beats through the arrays
        // built here.
        spreadMusicScore(trackIndex);
        LoadSound();
    }

    void spreadMusicScore(int index)
    {
        curTrackIndex = index;
        titleText.Value = StavePracticeData.Instance.scoreName;
        beatOfLineIndexArr = [.. lineRenderArr.SelectMany(line => Enumerable.Repeat(line.lineIndex, line.beatLength))];
        CLog.i(tag, "lineCount=" + lineRenderArr.Length);
        stringContentHeight = renderInfor.spaceHeight * Track.stringNum;
        var style = new TabStyle(renderInfor.spaceHeight, renderInfor.baseNoteWidth)
        {
            HasSmallBeats = true,
            ChordScale = 0.75f,
            IsOnLines = true
        };
        drawers = new TabDrawers(Track, style);

        // The lower edge of the last line is the height of the page. This needs at least one line;
        // an empty array throws here.
        staveContentHeight = lineRenderArr[^1].offsetY + lineRenderArr[^1].lineHeight;
        scrollContentObj.setContentSizeY(staveContentHeight);
        // Must come before cells is replaced, because Remove finds the old objects through that
        // array.
        window?.Clear();
        cells = new CCStaveCell[lineRenderArr.Length];
        window = new Lines(this) { Offsets = [.. lineRenderArr.Select(line => line.offsetY)] };
        refreshView();
    }

    /// <summary>
    /// Does nothing until a score has been spread, as the scroll view may report a change before
    /// that.
    /// </summary>
    public void refreshView() => window?.Show(PageY, scrollViewHeight);
    public void OnScrollViewValueChanged(Vector2 position) => refreshView();

    public SceneObject dequeueReusableCell()
    {
        ObjectPool pools = ObjectPool.getInstance();
        // The pool is made on first use from a copy of the prefab, and later calls find it by its
        // name.
        if (!pools.hasPool(CellPool)) pools.createPool(CellPool, 10, Copy(cellPrefab));
        return (SceneObject)pools[CellPool];
    }

    public void recycelCell(SceneObject cell)
    {
        // The row is read from the cell's name, so this must happen before the cell goes back and
        // may be renamed for another line.
        cells[rowOfCell(cell)] = null;
        cell.Get<CCStaveCell>().recycelCell();
    }

    /// <summary>A filled cell, not yet on the page.</summary>
    public SceneObject cellForRow(int row)
    {
        ref LineRender line = ref lineRenderArr[row];
        CCStaveCell cell = cells[row] = dequeueReusableCell().Get<CCStaveCell>();
        // rowOfCell reads the number after the first dash, "staveVerticalCell-12" giving 12, so
        // the part before it must hold no other dash.
        cell.Object.Name = "staveVerticalCell-" + row;
        (cell.lineRender, cell.page) = (line, this);
        cell.Object.setContentSizeY(line.lineHeight);
        cell.Object.setPosition(0, -line.offsetY);
        cell.setScrollMode(IsWide(line), renderInfor.detMargin);
        cell.dealStringContentNode(line.stringNum, renderInfor.spaceHeight);

        // Height of the lowest string over the cell's lower edge. With bottom 20, lyrics 30,
        // strings 132 and top 40, the notes stand at 50 and the chords at 222.
        float strings = line.bottomHeight + line.lyricsHeight;
        cell.stringContentNode.setPosition(renderInfor.detMargin, strings);
        cell.contentNode.setPosition(renderInfor.detMargin, strings);
        cell.lyricsNode.setPositionX(renderInfor.detMargin);
        cell.chordNode.setPosition(renderInfor.detMargin, strings + stringContentHeight + line.topHeight);
        Fill(cell.contentNode, line.measureStartIndex, line.measureLength, drawers.createMeasureNode);
        Fill(cell.contentNode, line.beatStartIndex, line.beatLength, createBeatNode);
        Fill(cell.lyricsNode, line.lyricsStartIndex, line.lyricsLength, drawers.createLyricsNode);
        Fill(cell.chordNode, line.chordStartIndex, line.chordLength, drawers.createChordNode);
        return cell.Object;
    }

    /// <summary>
    /// Makes the items first to first + count - 1: 5 and 3 give 5, 6 and 7. A count of 0 adds
    /// nothing.
    /// </summary>
    static void Fill(SceneObject container, int first, int count, Func<int, SceneObject> make)
    {
        for (int i = first; i < first + count; i++) container.addChild(make(i));
    }

    SceneObject createBeatNode(int index)
    {
        SceneObject node = drawers.createBeatNode(index);
        // _beatOfIndex looks the node up by this name, so both must build it alike.
        node.Name = CCNode.NameOf(index, "b-");
        return node;
    }

    bool IsWide(in LineRender line) => line.lineWidth > renderInfor.viewWidth;

    /// <summary>Null while its line is out of view.</summary>
    SceneObject _beatOfIndex(int beat)
    {
        // The cast turns a negative index into a huge number, so one comparison refuses both -1
        // and an index past the end.
        CCStaveCell cell = (uint)beat < beatOfLineIndexArr.Length ? cells[beatOfLineIndexArr[beat]] : null;
        return cell == null ? null : cell.contentNode.getChildByName(CCNode.NameOf(beat, "b-"));
    }

    public void OnPointerDown(PointerEvent e)
    {
        // The lines take the drags, so the page would not hear that a finger holds it.
        scrollViewObj.OnDragAhead(e);
        // Forgets the last press first, so that a touch beside the lines, or one that Press cannot
        // place, leaves -1.
        pressedBeat = -1;
        if (e.Under.GetInParents<CCStaveCell>() is { } cell) Press(cell, e);
    }

    public void OnPointerClick(PointerEvent e) => onScrollClick(Object, e);

    /// <summary>A thumb that lay on the page meanwhile chooses nothing when it is lifted.</summary>
    internal void BeginDrag(PointerEvent e)
    {
        pressedBeat = -1;
        scrollViewObj.OnBeginDrag(e);
    }

    void Press(CCStaveCell cell, PointerEvent pointer)
    {
        if (!UiSpace.ScreenToLocal(cell.Rect, pointer.Position, pointer.PressCamera, out Vector2 at)) return;
        // Takes the touch from the cell's left edge, then undoes the sideways push and the margin.
        // With xMin -500, a touch at -200, a push of -100 and a margin of 15 this is 300 + 100 -
        // 15 = 385.
        pressedBeat = _findBeatIndexOfX(cell.lineRender, at.x - cell.Rect.LocalRect.xMin - cell.ScrollX - renderInfor.detMargin);
        CLog.i(tag, $"lineIndex={cell.lineRender.lineIndex} beatIndex={pressedBeat}");
    }

    /// <summary>The tapped beat becomes the current one, and a running score pauses.</summary>
    public void onScrollClick(SceneObject tapped, PointerEvent pointer)
    {
        CLog.i(tag, $"{tapped.Name} onScrollClick:{pointer}");
        isGameOver = false;
        if (pressedBeat < 0) return;

        // Sets the clock and both markers even while the score is paused, so the next Play begins
        // at the tapped beat.
        GoTo(pressedBeat);
        if (isRun == 0) return;
        Pause();
        onStavePauseEvent?.Invoke();
    }

    /// <summary>
    /// Walks back from the line's last beat to the first that begins at or before x. With beats at
    /// 0, 40 and 90, x = 60 finds the second, x = 500 the last, and x = -5 gives -1.
    /// </summary>
    int _findBeatIndexOfX(in LineRender line, float x)
    {
        int beat = line.beatEndIndex;
        while (beat >= line.beatStartIndex && Track.beatRenderArr[beat].beatOffsetWidth > x) beat--;
        return beat < line.beatStartIndex ? -1 : beat;
    }
}
