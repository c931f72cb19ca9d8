/*
 * Breaks the score into lines, places them in one column or on pages, and gives nodes to those
 * that are needed. BuildLines first has _dealMultipleLine work out every LineInfor; then a
 * LineWindow asks for lines near the view and gives them up again, while pages queue all lines at
 * once. After a new layout the lines wait in waitingLines and BuildWaitingLine makes one at each
 * call; once the queue is empty, reloadCoroutineDone lets AskForLine build at once. Nodes of a
 * removed line go to spareLines, from which createLineNode takes them before making new ones.
 */
using com.quorble.MusicalNotation;
using CSAppScripts;
using CSNotation;
using CSUtils;
using StageEngine;
using StgUtils;

namespace MultiScore;

// Lines and pages.
public sealed partial class MultiScoreLayer
{
    /// <summary>
    /// PageTop is where the first line stands on pages after the first, which starts at topMargin.
    /// A pull must be longer than PageSwipe to turn the page.
    /// </summary>
    const float PageTop = 80, PageSwipe = 80;
    static readonly Color Orange = Color.Parse("FF871B"), DotGray = Color.Parse("999999"),
        Highlight = Color.Parse("FAFF06").WithAlpha(0.2f);

    /// <summary>
    /// Rows is indexed by TrackInfor.index. All lines of a layout have the same height and rows, so
    /// a set of nodes fits any of them.
    /// </summary>
    sealed record LineNodes(SceneObject Root, RowNodes[] Rows, SceneObject HighlightNode);

    sealed class LineWindow(MultiScoreLayer layer) : StripWindow
    {
        protected override void Add(int index) => layer.AskForLine(index);
        protected override void Remove(int index) => layer.RemoveLine(index);
    }

    [NotCopied] public LineInfor[] multipleLineRenderArr = [];
    [NotCopied] public float[] lineRenderOffsetHeightArr;
    /// <summary>All lines of the last layout that are to be seen have their nodes.</summary>
    [NotCopied] public bool reloadCoroutineDone;
    /// <summary>Down to this height lines have nodes, in view or not; for a picture of the whole score.</summary>
    public float builtHeight;
    [NotCopied] public int _maxMovePage, _curMovePage;

    /// <summary>By line; null while it is out of view.</summary>
    LineNodes[] lineNodes = [];
    string[] lineNames = [];
    LineWindow lineWindow;
    /// <summary>
    /// Emptied, inactive nodes. They carry the height, width and rows of their layout, so
    /// ForgetLineNodes must drop them before another layout is built.
    /// </summary>
    readonly Stack<LineNodes> spareLines = new();
    /// <summary>A new layout builds one of these in each frame.</summary>
    readonly List<int> waitingLines = [];

    public int totalLine => multipleLineRenderArr.Length;
    LineInfor CurLine => multipleLineRenderArr[curLineIndex];
    float ViewHeight => scrollRect.Rect.Size.y;
    /// <summary>Of a line, the last one too.</summary>
    float FullWidth => leftBracketsWidth + multipleWidth;
    bool HasTwoRowsOf(TrackType type) =>
        trackInforList is [var first, var second, ..] && first.trackType == type && second.trackType == type;

    public int _lineIndexWithMeasureIndex(int measureIndex)
    {
        foreach (LineInfor line in multipleLineRenderArr)
            if (measureIndex >= line.measureStartIndex && measureIndex <= line.measureEndIndex) return line.index;
        // A measure that lies in no line gives 0, the same answer as for the first line.
        return 0;
    }

    /// <param name="y">Down from the top of the content.</param>
    public int _lineOfPointY(float y) => RowSearch.IndexAt(lineRenderOffsetHeightArr, y);

    /// <summary>
    /// Each page lies one contentSize.x further right, and y is negative downwards. On page 2, with
    /// a width of 800 and a margin of 40, x is 1640.
    /// </summary>
    Vector2 CornerOf(LineInfor line) => new(contentSize.x * line.page + leftMargin, -line.linePositionY);

    /// <summary>
    /// With no window ShowLines does nothing, and with the flag set BuildWaitingLine does nothing,
    /// until BuildLines sets both anew.
    /// </summary>
    void ForgetLineNodes()
    {
        (lineNodes, lineWindow, reloadCoroutineDone) = ([], null, true);
        spareLines.Clear();
    }

    void BuildLines()
    {
        _dealMultipleLine();
        lineNodes = new LineNodes[totalLine];
        lineNames = [.. Enumerable.Range(0, totalLine).Select(MNLineNode.LineName)];
        // Must come before ShowLines, which reads ContentY to choose the lines.
        contentNode.setPosition(0, 0);
        if (_showMode == ShowMode.Page) layoutPages();
        else
        {
            ShapeContent(verticalLayer, contentSize.x, totalHeight);
            if (_curScoreType == ScoreType.ChordTabs) return;
            lineWindow = new LineWindow(this) { Offsets = lineRenderOffsetHeightArr, HasSpare = true };
            // Cleared before ShowLines, so that the lines it asks for are queued and not all built
            // in this one call.
            reloadCoroutineDone = false;
            ShowLines();
        }
        BuildWaitingLine();
    }

    void _dealMultipleLine()
    {
        // Every line gets this height, whatever its own rows contain.
        float height = trackInforList.Sum(row => Space + row.trackContentHeight + row.topContentHeight + row.bottomContentHeight);
        multipleLineRenderArr = new LineInfor[Main.multipleLength];
        float y = topMargin, pageHeight = MathF.Min(contentSize.y, ViewHeight);
        int page = 0, microBeat = 0;
        for (int j = 0; j < totalLine; j++, y += height)
        {
            // With a page height of 600, lines of 200 and a top margin of 50, lines stand at 50
            // and 250; a third at 450 would reach 650, so it opens page 1 at PageTop.
            if (_showMode == ShowMode.Page && height + y >= pageHeight) (page, y) = (page + 1, PageTop);
            var line = multipleLineRenderArr[j] = new LineInfor { index = j, page = page, lineHeight = height, linePositionY = y };
            line.measureStartIndex = Main.multipleIndexArr[j];
            // A line ends before the next one begins, and the last takes the rest: starts 0, 4, 9
            // with 12 measures give 0 to 3, 4 to 8 and 9 to 11.
            line.measureEndIndex = (j + 1 < totalLine ? Main.multipleIndexArr[j + 1] : Main.measureRenderLength) - 1;
            line.microBeatStartIndex = microBeat++;
            while (microBeat < Main.microBeatRenderLength && Main.microBeatWidthOffsetArr[microBeat] > 0) microBeat++;
            line.microBeatEndIndex = microBeat - 1;
            line.TakeRows(trackInforList, musicScoreRender.trackRenderArr);
        }
        lineRenderOffsetHeightArr = Array.ConvertAll(multipleLineRenderArr, line => line.linePositionY);
        totalHeight = y + bottomMargin;
    }

    void ShowLines() => lineWindow?.Show(ContentY, MathF.Max(contentSize.y * reuseScale, builtHeight));

    void AskForLine(int index)
    {
        if (reloadCoroutineDone) createLineNode(index);
        else waitingLines.Add(index);
    }

    void BuildWaitingLine()
    {
        if (reloadCoroutineDone) return;
        // Found empty only on the call after the last line was built, so the flag is never set
        // with lines still to come.
        if (waitingLines.Count == 0)
        {
            CLog.E(tag, "reload done", false);
            reloadCoroutineDone = true;
            return;
        }
        createLineNode(waitingLines[0]);
        waitingLines.RemoveAt(0);
    }

    void RemoveLine(int index)
    {
        // A line that leaves the view before its turn is only struck from the queue, as it has no
        // nodes yet.
        waitingLines.Remove(index);
        if (lineNodes[index] is not { } nodes) return;
        // A colour on its way would follow its piece into the pool.
        Tween.Complete(this, false);
        foreach (RowNodes row in nodes.Rows) row.Empty();
        (nodes.Root.Name, nodes.Root.Active) = ("lineNode", false);
        spareLines.Push(nodes);
        lineNodes[index] = null;
    }

    LineNodes MakeLineNodes(float height)
    {
        SceneObject root = RowNodes.Area(contentNode, "lineNode", 0, height);
        // Goes before the judge line and its highlight, which are children of contentNode too.
        root.Transform.SiblingIndex = 0;
        SceneObject strings = RowNodes.Area(root, "stringNode", 0, height), content = RowNodes.Area(root, "contentNode", 0, height);
        RowNodes[] rows = [.. trackInforList.Select(row => _dealTrackUI(row, strings, content, FullWidth))];
        // Brace, hand letters and strings are made once here and stay through reuse;
        // createLineNode refills only the rows.
        if (IsPiano) AddBrace(strings);
        if (HasTwoRowsOf(TrackType.JazzDrum))
        {
            rows[0].ShowHand("R");
            rows[1].ShowHand("L");
        }
        return new LineNodes(root, rows, RowNodes.Field(root, "highlightNode", Highlight).Object);
    }

    /// <summary>The first two rows are the staves of a piano.</summary>
    internal bool IsPiano => _pianoPartList.Count > 1;

    /// <summary>From the upper staff of a piano down to the lower one; 0 for all other rows.</summary>
    internal float BarDropOf(TrackInfor row) =>
        IsPiano && row == MainRow ? trackInforList[1].top - row.top - row.trackContentHeight : 0;

    void AddBrace(SceneObject strings)
    {
        // From the top of the upper staff to the bottom of the lower: tops of 30 and 150 with a
        // lower height of 40 give 160.
        float height = trackInforList[1].top + trackInforList[1].trackContentHeight - MainRow.top;
        Image brace = RowNodes.Field(strings, "staveLeft", Color.black);
        brace.Sprite = MNSpriteSet.Instance.staveLeft;
        Put(brace.Object, -20, -MainRow.top, 20, height);
        Put(RowNodes.Field(strings, "systemBar", Color.black).Object, 0, -MainRow.top, 2, height);
    }

    static void Put(SceneObject node, float x, float y, float width, float height)
    {
        node.Rect.SizeDelta = new Vector2(width, height);
        node.setPosition(x, y);
    }

    void createLineNode(int index)
    {
        LineInfor line = multipleLineRenderArr[index];
        LineNodes nodes = lineNodes[index] = spareLines.Count > 0 ? spareLines.Pop() : MakeLineNodes(line.lineHeight);
        (nodes.Root.Name, nodes.Root.Active) = (lineNames[index], true);
        nodes.Root.setPosition(CornerOf(line));
        foreach (TrackInfor row in trackInforList) FillRow(line, row, nodes.Rows[row.index]);
        // Needed for reused nodes too, as their highlight still has the state and size of the line
        // they showed before.
        setMeasureSection(line);
    }

    /// <summary>From the left edge of its line.</summary>
    float EndOf(int measure) => leftBracketsWidth + Main.measureWidthOffsetArr[measure] + Main.measureWidthArr[measure];

    static void FillRow(LineInfor line, TrackInfor row, RowNodes nodes)
    {
        (int k, RowDrawers draw) = (row.index, row.Drawers);
        if (row.trackType == TrackType.Lyrics)
        {
            // The test for i >= 0 ends the loop at once for a row without lyrics, whose range is
            // -1 to -1; the chords below rely on the same test.
            for (int i = line.lyricsStartIndex[k]; i >= 0 && i <= line.lyricsEndIndex[k]; i++)
                nodes.lyricsContentNode.addChild(draw.Lyric(i));
            return;
        }
        if (row.trackType != TrackType.NumberedNotation)
            for (int i = line.chordStartIndexArr[k]; i >= 0 && i <= line.chordEndIndexArr[k]; i++)
                nodes.chordContentNode.addChild(draw.Chord(i));
        if (!row.HasBeats) return;
        for (int i = line.beatStartIndexArr[k]; i <= line.beatEndIndexArr[k]; i++) nodes.beatContentNode.addChild(draw.Beat(i));
        for (int i = line.measureStartIndex; i <= line.measureEndIndex; i++) nodes.measureContentNode.addChild(draw.Measure(i));
        if (!row.IsStaff) return;
        foreach (List<BeatMark>[] marks in line.MarkLists)
            foreach (BeatMark mark in marks[k]) nodes.effectContentNode.addChild(draw.Mark(mark));
    }

    /// <summary>Lights the practised measures of a line.</summary>
    void setMeasureSection(LineInfor line)
    {
        if (lineNodes[line.index] is not { } nodes) return;
        int first = Math.Max(_currentSectionStartIndex, line.measureStartIndex),
            last = Math.Min(_currentSectionEndIndex, line.measureEndIndex);
        nodes.HighlightNode.Active = HasSection && first <= last;
        if (!nodes.HighlightNode.Active) return;
        // From the first measure of the line the light starts at the very edge, so it covers the
        // brackets as well.
        float left = first == line.measureStartIndex ? 0 : leftBracketsWidth + Main.measureWidthOffsetArr[first];
        Put(nodes.HighlightNode, left, 0, EndOf(last) - left, line.lineHeight);
    }

    // Pages

    void layoutPages()
    {
        (_curMovePage, _maxMovePage) = (0, multipleLineRenderArr[^1].page);
        ShapeContent(verticalLayer, contentSize.x * (_maxMovePage + 1), contentSize.y);
        // Pages have no window, so every line is queued and keeps its nodes.
        waitingLines.AddRange(Enumerable.Range(0, totalLine));
        reloadCoroutineDone = false;

        dotLayerObject.Active = true;
        if (PlatformUtil.isiPhoneX()) dotLayerObject.setPositionY(15);
        // An earlier layout may have had more pages; the loop below turns on again only the dots
        // that are needed, and copies Dot for a page that has none.
        foreach (SceneObject dot in dotLayerObject.getChildren()) dot.Active = false;
        for (int page = 0; page <= _maxMovePage; page++)
        {
            SceneObject dot = dotLayerObject.getChildByName(page.ToString());
            if (dot == null) dotLayerObject.addChild(dot = Copy(dotLayerObject.getChildByName("Dot")));
            (dot.Name, dot.Active) = (page.ToString(), true);
        }
        ColorDots();
    }

    void ColorDots()
    {
        for (int page = 0; page <= _maxMovePage; page++)
            dotLayerObject.getChildByName(page.ToString()).setColor(page == _curMovePage ? Orange : DotGray);
    }

    public void _moveToPage(int page)
    {
        if (page < 0 || page > _maxMovePage)
        {
            scrollRect.Horizontal = true;
            return;
        }
        // Set before the move starts, so that ScrollToLine does not order the same page again on
        // the way; the dots change on arrival.
        _curMovePage = page;
        Tween.Kill(contentNode.Rect);
        Tween.MoveAnchoredX(contentNode.Rect, -contentSize.x * page, 0.24f).OnEnd(() =>
        {
            scrollRect.Horizontal = true;
            ColorDots();
        });
    }

    void TurnPage()
    {
        if (_showMode != ShowMode.Page || !scrollRect.Horizontal) return;
        // With a width of 800 on page 1, ContentX at -900 is a pull of 100 and goes to page 2; at
        // -850 it is 50, and the page slides back into place.
        float pulled = -ContentX - contentSize.x * _curMovePage;
        int step = MathF.Abs(pulled) > PageSwipe ? Math.Sign(pulled) : 0;
        _moveToPage(Math.Clamp(_curMovePage + step, 0, _maxMovePage));
    }
}
