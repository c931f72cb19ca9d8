/*
 * Builds the nodes of a score for a show mode and keeps those of the horizontal strip in step with
 * scrolling. initUI is the way in: it clears the old view, chooses the rows, lays them out and
 * builds either lines or the strip. The mode has to be set before LayOut, because HasLines decides
 * widths, gaps and offsets there. In the strip each kind of piece has a StripRow window, and
 * ShowWindows tells them all which part of the score is in view. ClearView leaves clock and scroll
 * position alone, so that a rebuilt view can go on from them.
 */
using com.quorble.BGT.structs;
using com.quorble.MusicalNotation;
using CSAppScripts;
using CSNotation;
using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;

namespace MultiScore;

// Building the view, and the horizontal strip.
public sealed partial class MultiScoreLayer
{
    internal const float DrumBracketWidth = 100, TabMargin = 14;
    const float UsualTopMargin = 200, UsualTitleY = -150;

    [NotCopied] public ShowMode _showMode;
    /// <summary>Usable width of a line; 0 in the strip.</summary>
    [NotCopied] public float multipleWidth = -1;
    /// <summary>Where the first beat stands: under the cursor, or behind a line's clef.</summary>
    [NotCopied] public float CURSOR_OFFSET_WIDTH = 200;
    /// <summary>
    /// The scale is 1 at a space height of 30. The bracket width is set only when there are lines.
    /// </summary>
    [NotCopied] public float DRAW_GLOBAL_SCALE, leftBracketsWidth;
    public float leftMargin = 60, rightMargin = 60, topMargin = UsualTopMargin, topTitlePosY = UsualTitleY, bottomMargin = 200;
    /// <summary>So many screens of the score have nodes.</summary>
    public int reuseScale = 1;
    /// <summary>Of the screen.</summary>
    [NotCopied] public Vector2 contentSize;

    [TemplateField] public ScrollView scrollRect;
    [TemplateField] public SceneObject contentNode, stringNode, cursorNode, dotLayerObject;
    [TemplateField] SceneObject horizontalLayer, verticalLayer, failureNode;
    [NotCopied] public SceneObject titleTextNode;

    float[] _splitXArr;
    /// <summary>
    /// Filled by AddWindows for the strip and emptied by ClearView.
    /// </summary>
    readonly List<StripRow> windows = [];
    /// <summary>All rows that have nodes, in the strip or in lines, so that their pieces go back to the pools.</summary>
    readonly List<RowNodes> builtRows = [];

    /// <summary>By measure: where its bar line stands, seen from its first note.</summary>
    public float[] SplitXArr => _splitXArr;
    internal bool HasLines => _showMode != ShowMode.Horizontal;
    float Space => mnRenderInfor.spaceHeight;
    float ContentX => contentNode.Rect.AnchoredPosition.x;
    float ContentY => contentNode.Rect.AnchoredPosition.y;

    protected override void OnCreated()
    {
        MainAssetsManager.LittleGame.LoadAssetBundle(0);
        scrollRect.Object.GetOrAdd<CSAppScripts.EventTriggerListener>().onScrollClick = onScrollClick;
        // Relies on the line above, which adds the listener if the object has none.
        scrollRect.Get<CSAppScripts.EventTriggerListener>().onEndDrag = (_, _) => TurnPage();
    }

    /// <param name="mainTrackIndex">-1 lets the layer choose.</param>
    public void initUI(ShowMode showMode, ScoreType scoreType, int mainTrackIndex, bool showJianpu,
        bool showLyrics, MSLayerParams msLayerParams = null)
    {
        MSLayerParams options = msLayerParams ?? new MSLayerParams();
        voiceShowArr = options.isShowVoice ? [0, 1, 2] : [-1, -1, -1];
        (topMargin, topTitlePosY) = (options.topMargin > 0 ? options.topMargin : UsualTopMargin, UsualTitleY);
        ForgetRows();
        ClearView();
        // Staff notation needs just one track, the other types need the chosen one to exist. With
        // 2 tracks, index 2 fails and shows failureNode, while -1 counts as 0.
        bool hasTrack = bgtInfor.trackNum > Math.Max(scoreType == ScoreType.MusicalNotation ? 0 : mainTrackIndex, 0);
        failureNode.Active = !hasTrack;
        if (hasTrack) ChooseRows(scoreType, mainTrackIndex, showJianpu, showLyrics);
        if (!HasScore) return;

        _showMode = showMode;
        LayOut(options);
        if (HasLines) BuildLines();
        else BuildStrip();
        if (options.resetToFirst) Reset(false);
        else TakeUpPlace();
    }

    void ClearView()
    {
        Tween.Complete(this, false);
        Tween.Kill(contentNode.Rect);
        glideLeft = 0;
        // Must come before the children are destroyed below, or the pooled pieces would be
        // destroyed along with their rows.
        foreach (RowNodes row in builtRows) row.Empty();
        builtRows.Clear();
        windows.Clear();
        ForgetLineNodes();
        foreach (SceneObject node in contentNode.getChildren().Concat(stringNode.getChildren())) DestroyNow(node);
        // These nodes were children of what was just destroyed or belong to the old view; null
        // makes later code create them anew.
        judgeLineNode = lineHighlightNode = titleTextNode = cycleSelectedNode = null;
        cursorNode.Active = dotLayerObject.Active = false;
        (_currentSectionStartIndex, _currentSectionEndIndex) = (-1, -1);
        loop.Clear();
    }

    void LayOut(MSLayerParams options)
    {
        StaffPools.Make<Text>("lyricsNode", ImagePen.SpareTexts, 50, () => ImagePen.NewText(global::MNLyricsNode.LyricsFontSize));
        StaffPools.Make("mnChordNameNode", 20, () => ImagePen.NewText(30));
        contentSize = new Vector2(ScreenResolution.width, ScreenResolution.height);
        CLog.E(tag, "屏幕宽： " + contentSize.x + "   屏幕高：  " + contentSize.y, false);
        // The type is 0 only for a strip whose main row is guitar tabs, and 1 in all other cases.
        mnRenderInfor = new RenderInfor
        {
            baseNoteWidth = options.baseNoteWidth,
            spaceHeight = options.spaceHeight,
            type = !HasLines && MainRow.trackType == TrackType.GuitarTabs ? 0 : 1,
            viewWidth = contentSize.x,
            viewHeight = contentSize.y,
        };
        // A static setting, not one of this layer, so the latest layout decides it for everyone
        // who reads it.
        MusicNotationConfig.spaceHeight = Space;
        (CURSOR_OFFSET_WIDTH, DRAW_GLOBAL_SCALE, multipleWidth) = (options.cursorOffset, Space / 30, 0);
        if (HasLines)
        {
            // multipleWidth is still 0 here, so a layout made inside BracketWidth serves only to
            // measure the clef and key.
            CURSOR_OFFSET_WIDTH = leftBracketsWidth = BracketWidth();
            // On a screen 1920 wide with margins of 60 and brackets of 100, 1700 remain for the
            // line.
            multipleWidth = contentSize.x - leftMargin - rightMargin - leftBracketsWidth;
        }
        // The layout that counts, made once the line width is known. The steps after it read its
        // measures and times, so they cannot go before it.
        renderBGT();
        _dealSplitXArr();
        StackRows();
        FollowScore();
    }

    /// <summary>
    /// Space left of the first beat in a line: fixed for drums and tabs, measured for a staff, and
    /// 0 for other rows.
    /// </summary>
    float BracketWidth()
    {
        if (MainRow.trackType == TrackType.JazzDrum) return DrumBracketWidth;
        if (MainRow.trackType == TrackType.GuitarTabs) return TabMargin;
        if (!MainRow.IsStaff) return 0;
        // The key is only known from a layout.
        renderBGT();
        return MainRow.Drawers._calCelfWidth();
    }

    void _dealSplitXArr()
    {
        _splitXArr = new float[Main.measureRenderLength];
        // Starts at 1, so the entry of the first measure stays 0.
        for (int i = 1; i < _splitXArr.Length; i++)
        {
            // All rows share one bar line per measure, so the largest value among them is taken.
            float x = trackInforList.Max(row => row.Drawers._calSplitX(i));
            float signs = trackInforList.Max(row => row.Drawers.SignsAt(i));
            // Accidentals before the first note push the bar line further left. With x -10, signs
            // 20 and Space 30 it goes to -32; without signs x stays as it is.
            _splitXArr[i] = signs > 0 ? MathF.Min(x, -signs - 0.4f * Space) : x;
        }
    }

    void StackRows()
    {
        float y = Space, gap = HasLines && _curScoreType == ScoreType.ChordTabs ? 0 : Space;
        foreach (TrackInfor row in trackInforList)
        {
            // The top is that of the track content, below the row's upper extras. With Space 30
            // and heights 40, 120 and 20, the first top is 70 and the next row begins at 240.
            row.top = y + row.topContentHeight;
            y = row.top + row.trackContentHeight + row.bottomContentHeight + gap;
        }
    }

    /// <summary>Hangs the scroll view into the container of its mode.</summary>
    void ShapeContent(SceneObject container, float width, float height)
    {
        container.addChild(stringNode);
        container.addChild(scrollRect.Object);
        contentNode.Rect.SizeDelta = new Vector2(width, height);
        // Sets the scroll axes from _showMode, which must already hold the new mode.
        setEnableScroll(true);
    }

    RowNodes _dealTrackUI(TrackInfor row, SceneObject strings, SceneObject content, float width)
    {
        var nodes = new RowNodes(row, strings, content, row.Drawers.Space);
        nodes.stringContentNode.setContentSizeX(width);
        // Registering the row here is what lets ClearView empty it later.
        builtRows.Add(nodes);
        return nodes;
    }

    public void SetTitle(string title)
    {
        if (string.IsNullOrEmpty(title))
        {
            // The node is only hidden, and is used again for the next title.
            if (titleTextNode != null) titleTextNode.Active = false;
            return;
        }
        if (titleTextNode == null) titleTextNode = RowNodes.Label(contentNode, "titleTextNode", 36).Object;
        titleTextNode.Active = true;
        titleTextNode.Get<Text>().Value = title;
        titleTextNode.setContentSize(contentSize.x, 50);
        titleTextNode.setPosition(0, topTitlePosY);
    }

    // The strip

    void BuildStrip()
    {
        // The extra screen and offset let the end of the score reach the cursor. A score 4000 wide
        // on a 1920 screen with offset 200 gets 6120.
        ShapeContent(horizontalLayer, totalWidth + contentSize.x + CURSOR_OFFSET_WIDTH, contentSize.y);
        // Keeps the old scroll position, but no further than the end of the new layout;
        // TakeUpPlace then reads the time from it.
        contentNode.setPosition(MathF.Max(ContentX, -totalWidth), 0);
        foreach (TrackInfor row in trackInforList)
        {
            // The strings hang outside the scrolled content and stand still, so one screen width
            // is enough for them.
            row.nodes = _dealTrackUI(row, stringNode, contentNode, contentSize.x);
            AddWindows(row);
        }
        ShowWindows();

        cursorNode.Active = true;
        // The cursor reaches half a space beyond the row at both ends. With top 70, height 120 and
        // Space 30 it runs from -55 down to -205.
        cursorNode.setPosition(CURSOR_OFFSET_WIDTH, Space / 2 - MainRow.top);
        cursorNode.setContentSizeY(MainRow.trackContentHeight + Space);
        cursorNode.Transform.SiblingIndex = horizontalLayer.Transform.ChildCount - 1;
    }

    void AddWindows(TrackInfor row)
    {
        TrackRender track = getTrackRender(row.trackIndex);
        (RowNodes nodes, RowDrawers draw) = (row.nodes, row.Drawers);
        if (row.trackType == TrackType.Lyrics)
        {
            Add(nodes.lyricsContentNode, track.lyricsWidthOffsetArr, draw.Lyric);
            return;
        }
        // Asked before HasBeats, so a row without beats can still show its chords.
        if (draw.HasChords) Add(nodes.chordContentNode, track.chordWidthOffsetArr, draw.Chord);
        if (!row.HasBeats) return;
        Add(nodes.beatContentNode, track.beatWidthOffsetArr, draw.Beat);
        Add(nodes.measureContentNode, track.measureWidthOffsetArr, draw.Measure);
        if (row.trackType != TrackType.MusicalNotation) return;
        // Each kind of mark has its own offsets and so its own window, though all share one
        // holder.
        foreach (string kind in BeatMark.Kinds)
            Add(nodes.effectContentNode, BeatMark.OffsetsOf(track, kind), i => draw.Mark(kind, i), kind);

        // The spare one brings bar lines and accidentals, which stand left of their place, in time.
        void Add(SceneObject holder, float[] offsets, Func<int, SceneObject> make, string kind = "") =>
            windows.Add(new StripRow(holder, kind, make) { Offsets = offsets, HasSpare = true });
    }

    void ShowWindows()
    {
        // Turns the screen's left edge into a place in the score. With offset 200, content at 0
        // gives -200 and content at -1000 gives 800.
        foreach (StripRow window in windows) window.Show(-(ContentX + CURSOR_OFFSET_WIDTH), contentSize.x * reuseScale);
    }
}
