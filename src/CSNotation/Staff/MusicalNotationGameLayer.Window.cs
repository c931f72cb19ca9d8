/*
 * Makes the nodes that stand on the staff and lets the host take part in each. Spread and reload
 * lay out either the strip, staff by staff through MakeRows, or a page of lines. createReuseNode
 * then picks the maker by the content node that asks for a child, and MakeBeat and MakeMeasure
 * choose between digits and staff notation. Beats and measures are drawn only if the host's
 * IsCreate hooks do not refuse, and the OnCreate hooks are told afterwards. The host's own objects
 * have separate rows, which depend on its hooks being set.
 */
using com.quorble.BGT.structs;
using CSAppScripts;
using CSNotation;
using StageEngine;

namespace com.quorble.MusicalNotation;

// How each element is made, and what the host is asked and told on the way.
public partial class MusicalNotationGameLayer
{
    /// <summary>By staff: the rows of the host's objects on beats and on pulses.</summary>
    readonly StripRow[] customRows = new StripRow[2], pulseRows = new StripRow[2];
    /// <summary>
    /// By staff: filled in MakeRows when the score is numbered, so the numbered makers need that
    /// call first.
    /// </summary>
    readonly NumberedDrawers[] digitDrawers = new NumberedDrawers[2];

    /// <summary>Makes all nodes anew where the content stands.</summary>
    public void ReloadStave()
    {
        if (trackNum > 0) Spread();
    }

    /// <summary>Moves the content and makes the nodes of one shown track anew.</summary>
    public void reload(Vector2 point, int trackIndex)
    {
        // && binds before ||: a track is refused if it is negative, or if it is neither of the two
        // shown. The test for negatives stands alone because a staff without a track can itself
        // have an index below zero.
        if (trackIndex < 0 || trackIndex != curTrackIndex && trackIndex != combineTrackIndex || trackNum == 0) return;
        contentNode.setPosition(point);
        // A page is spread anew as a whole, whichever of the shown tracks was asked for.
        if (MULTIPLE_LINE_MODE) SpreadLines();
        else Spread(SlotOf(trackIndex));
    }

    protected override void Spread()
    {
        _mnLyricsNode.textColor = lyricColor;
        if (MULTIPLE_LINE_MODE)
        {
            SpreadLines();
            return;
        }
        MeasurePlaces();
        base.Spread();
    }

    protected override void MakeRows(int slot, int trackIndex)
    {
        base.MakeRows(slot, trackIndex);
        if (IsNumbered)
            digitDrawers[slot] = new NumberedDrawers(TrackOf(trackIndex), mnRenderInfor.baseNoteWidth, cursorOffsetWidth, 2,
                hasSigns: slot == 0 && !hiddenMeasureKeyAndTimeFlag);
        StripStaff staff = StaffIn(slot);
        customRows[slot] = AddNodes(slot, staff.Custom, null, trackIndex, true);
        // The hook is looked up when a node leaves, not here, so one that is set later is still
        // called.
        customRows[slot].Leaving = i => OnCustomBeatNodeRemoveEvent?.Invoke(trackIndex, i);
        pulseRows[slot] = AddNodes(slot, staff.CustomTempo, null, trackIndex);
        pulseRows[slot].Leaving = i => OnCustomTempoNodeRemoveEvent?.Invoke(trackIndex, i);
        FollowHooks(slot);
    }

    /// <summary>A host may set or drop its hooks at any time.</summary>
    void FollowHooks(int slot)
    {
        // A row gets its offsets only while the matching create hook is set; the remove hook alone
        // does not fill it.
        customRows[slot].Offsets = OnCustomBeatNodeCreateEvent == null ? null : TrackOf(TrackIn(slot)).beatWidthOffsetArr;
        pulseRows[slot].Offsets = OnCustomTempoNodeCreateEvent == null ? null : Main.tempoWidthOffsetArr;
    }

    protected override void FollowScroll()
    {
        if (MULTIPLE_LINE_MODE)
        {
            layoutLineWithPoint();
            return;
        }
        // Before the base scrolls, so that a hook set or dropped since the last step already
        // counts in this one.
        for (int slot = 0; slot < SlotCount; slot++) FollowHooks(slot);
        base.FollowScroll();
    }

    // Nodes

    public override SceneObject createReuseNode(SceneObject content, int index, int trackIndex, string nameFlag)
    {
        if (content == multipleContentNode) return createLineNode(index);
        if (content == upper.Custom || content == lower.Custom) return createCustomNode(index, trackIndex, false);
        if (content == upper.CustomTempo || content == lower.CustomTempo) return createCustomNode(index, trackIndex, true);
        return base.createReuseNode(content, index, trackIndex, nameFlag);
    }

    protected override SceneObject MakeBeat(int index, int trackIndex) =>
        IsNumbered ? createNumberedScoreNode(index, trackIndex) : createBeatNode(index, trackIndex);

    protected override SceneObject MakeMeasure(int index, int trackIndex) =>
        IsNumbered ? createNSMeasureNode(index, trackIndex) : createMeasureNode(index, trackIndex);

    /// <summary>
    /// A refused beat still gets its node, with false passed to the drawer, and still goes through
    /// FinishBeat.
    /// </summary>
    public SceneObject createNumberedScoreNode(int index, int trackIndex) =>
        FinishBeat(digitDrawers[SlotOf(trackIndex)].createBeatNode(index, IsDrawn(index, trackIndex)),
            index, trackIndex, NotationPools.Disc, Color.white);

    public SceneObject createNSMeasureNode(int index, int trackIndex) => digitDrawers[SlotOf(trackIndex)].createMeasureNode(index);

    /// <summary>Also for hosts that want a beat's node for themselves.</summary>
    public SceneObject createBeatNode(int index, int trackIndex)
    {
        MNBeatNode node = BeatDrawer(index, trackIndex);
        (node.rightColor, node.wrongColor, node.isDrawPosLine, node.isDrawNoteTail) =
            (RightBeatColor, WrongBeatColor, drawPosLine, isDrawNoteTail);
        (node.stemWidth, node.emptyIsDog, node.dogScale, node.isGameMode) = (stemWidth, emptyIsDog, dogScale, isGameMode);
        (node.barColor, node.tailColor, node.hasBeams) = (barColor, tailColor, !hiddenMeasureEffectFlag);
        // The scale is 1 at a line distance of 30, so a distance of 45 draws at 1.5.
        node.initBeatNode(DRAW_GLOBAL_SCALE);
        ref TrackRender track = ref TrackOf(trackIndex);
        if (IsDrawn(index, trackIndex)) node.drawBeatNode();
        return FinishBeat(node.gameObject, index, trackIndex, "doColor", Color.black);
    }

    /// <summary>
    /// Without a hook every beat is drawn.
    /// </summary>
    bool IsDrawn(int index, int trackIndex) =>
        IsCreateBeatNodeEvent == null || IsCreateBeatNodeEvent(TrackOf(trackIndex), index, TrackOf(trackIndex).beatRenderArr[index]);

    SceneObject FinishBeat(SceneObject made, int index, int trackIndex, string coloured, Color plain)
    {
        if (beatColorsMap is { Count: > 0 })
        {
            int status = 0;
            // A track or beat without an entry gets the plain colour. With { 0: { 5: 2 } }, beat 5
            // of track 0 takes the colour of status 2, while beat 6, or any beat of track 1, stays
            // plain.
            bool isStored = beatColorsMap.GetValueOrDefault(trackIndex)?.TryGetValue(index, out status) ?? false;
            Colour(made, coloured, isStored ? GetStatusColor(status, plain) : plain);
        }
        ref TrackRender track = ref TrackOf(trackIndex);
        // Told after colouring, so the host receives the finished node and its own changes stay on
        // top.
        OnCreateBeatNodeEvent?.Invoke(track, index, made, track.beatRenderArr[index]);
        return made;
    }

    public SceneObject createMeasureNode(int index, int trackIndex, MultipleLineRender lineRender = null)
    {
        float x1 = calSplitX(index), x2 = calTimeSignatureX(x1, index);
        MNMeasureNode node = MeasureDrawer(index, trackIndex);
        // The first measure of a line begins at the line's left edge instead of its place in the
        // score. With lineStartWidth 40 and a LineStartWidth() of 100, x1 is -40 and x2 is 60.
        // Without a lineRender the comparison is false and the strip's places stay.
        if (lineRender?.measureStartIndex == index) (x1, x2) = (-lineStartWidth, node.LineStartWidth() - lineStartWidth);
        (node.measureOffset, node.measureRenderOffset, node.stemWidth, node.isGameMode) =
            (measureOffset, measureRenderOffset, stemWidth, isGameMode);
        (node.splitWidth, node.splitHeight, node.isHaveVideo, node.celfColor) = (splitWidth, splitHeight, _isHaveVideo, celfColor);
        (node.lineRender, node.barColor, node.tailColor) = (lineRender, barColor, tailColor);
        node.initMeasureNode(DRAW_GLOBAL_SCALE);
        // Asked after initMeasureNode, since the hook is handed the node's measureRender. A
        // refused measure keeps its bar line unless bar lines are hidden, and its node is returned
        // and reported either way.
        if (IsCreateMeasureNodeEvent == null || IsCreateMeasureNodeEvent(TrackOf(trackIndex), index, node.measureRender))
            NoteClef(index, trackIndex,
                node.drawMeasureNode(x1, x2, hiddenMeasureSplitFlag, hiddenMeasureEffectFlag, hiddenMeasureKeyAndTimeFlag));
        else if (!hiddenMeasureSplitFlag) node.drawSplit(x1);
        SceneObject made = node.gameObject;
        OnCreateMeasureNodeEvent?.Invoke(TrackOf(trackIndex), index, made, node.measureRender);
        return made;
    }

    /// <summary>A node with the host's own object on a beat or a pulse.</summary>
    public SceneObject createCustomNode(int index, int trackIndex, bool isCustemTempo)
    {
        // Pulses are placed by the main track's offsets, whatever trackIndex says; beats by those
        // of their own track.
        float x = isCustemTempo ? Main.tempoWidthOffsetArr[index] : TrackOf(trackIndex).beatRenderArr[index].beatOffsetWidth;
        SceneObject node = spriteNode.clone<SceneObject>(true, "ccNode");
        node.Name = CCNode.NameOf(index);
        // Offsets count from the cursor: 300 with a cursor at 200 puts the node at 500.
        node.setPosition(x + cursorOffsetWidth, 0);
        // If the hook is missing or returns null, the empty node is still returned.
        SceneObject custom = (isCustemTempo ? OnCustomTempoNodeCreateEvent : OnCustomBeatNodeCreateEvent)?.Invoke(trackIndex, index);
        if (custom != null) node.addChild(custom);
        return node;
    }
}
