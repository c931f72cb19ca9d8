using com.quorble.BGT.structs;
using CSNotation;
using StageEngine;

namespace com.quorble.MusicalNotation;

// What the drawers are given for each element, and where bar lines stand.
public abstract partial class StaffStrip(
    MNBeatNode beatNode, MNMeasureNode measureNode, MNChordNode chordNode, MNLyricsNode lyricsNode, MNEffectNode effectNode)
{
    /// <summary>Of the pictures, which are drawn for a space of 30.</summary>
    protected float DRAW_GLOBAL_SCALE;
    /// <summary>Left edge of the clefs, seen from the first note.</summary>
    protected float headLeft;

    protected float Width(Sprite picture) => picture.Pixels.width * DRAW_GLOBAL_SCALE;

    protected abstract SceneObject MakeBeat(int index, int trackIndex);
    protected abstract SceneObject MakeMeasure(int index, int trackIndex);

    protected override void MakeRows(int slot, int trackIndex)
    {
        StripStaff staff = StaffIn(slot);
        staff.Empty();
        TrackRender track = TrackOf(trackIndex);
        AddNodes(slot, staff.Beats, track.beatWidthOffsetArr, trackIndex, true);
        AddNodes(slot, staff.Measures, track.measureWidthOffsetArr, trackIndex);
        int words = musicScoreRender.lyricsTrackIndex;
        if (words >= 0 && slot == 0) AddNodes(slot, staff.Lyrics, TrackOf(words).lyricsWidthOffsetArr, words);
        if (track.hasChord == 1) AddNodes(slot, staff.Chords, track.chordWidthOffsetArr, trackIndex);
        if (!ShowsMarks) return;
        foreach (string kind in BeatMark.Kinds)
            if (BeatMark.OffsetsOf(track, kind) is { } offsets) AddNodes(slot, staff.Effects, offsets, trackIndex, kind: kind);
    }

    protected StripRow AddNodes(int slot, SceneObject container, float[] offsets,
        int trackIndex, bool hasSpare = false, string kind = "") =>
        AddRow(slot, container, offsets, i => createReuseNode(container, i, trackIndex, kind), hasSpare, kind);

    /// <summary>Makes the node that a container holds for an element; null for a container without any.</summary>
    /// <param name="nameFlag">The kind of mark in a container of marks.</param>
    public virtual SceneObject createReuseNode(SceneObject content, int index, int trackIndex, string nameFlag)
    {
        if (content == upper.Beats || content == lower.Beats) return MakeBeat(index, trackIndex);
        if (content == upper.Measures || content == lower.Measures) return MakeMeasure(index, trackIndex);
        if (content == upper.Lyrics || content == lower.Lyrics) return createLyricsNode(index, trackIndex);
        if (content == upper.Chords || content == lower.Chords) return createChordNode(index, trackIndex);
        return content == upper.Effects || content == lower.Effects ? createEffectNode(index, trackIndex, nameFlag) : null;
    }

    protected virtual bool ShowsMarks => true;

    void Prepare(MNNode node) =>
        (node.spaceHeight, node.cursorOffsetWidth, node.spriteSet, node.spriteNode) = (Space, cursorOffsetWidth, spriteSet, spriteNode);

    bool ShowsWordsUnder(int trackIndex) =>
        musicScoreRender.lyricsTrackIndex >= 0 && trackIndex != combineTrackIndex && upper.Lyrics.Active && multipleWidth < 0;

    /// <summary>The beat's drawer, filled and not yet begun.</summary>
    protected MNBeatNode BeatDrawer(int index, int trackIndex)
    {
        ref TrackRender track = ref TrackOf(trackIndex);
        Prepare(beatNode);
        (beatNode.beatRender, beatNode.beatRenderArr, beatNode.beatCount) =
            (track.beatRenderArr[index], track.beatRenderArr, track.beatRenderLength);
        beatNode.measureRender = track.measureRenderArr[beatNode.beatRender.measureRenderIndex];
        (beatNode.isCombineTrack, beatNode.combineTrackIndex, beatNode.voiceShowArr) =
            (trackIndex == combineTrackIndex, combineTrackIndex, voiceShowArr);
        beatNode.hasLyrics = ShowsWordsUnder(trackIndex);
        return beatNode;
    }

    /// <summary>The measure's drawer, filled and not yet begun.</summary>
    protected MNMeasureNode MeasureDrawer(int index, int trackIndex)
    {
        ref TrackRender track = ref TrackOf(trackIndex);
        MNMeasureNode node = measureNode;
        Prepare(node);
        (node.beatRenderArr, node.beatCount) = (track.beatRenderArr, track.beatRenderLength);
        (node.measureRender, node.measureRenderArr, node.measureCount) =
            (track.measureRenderArr[index], track.measureRenderArr, track.measureRenderLength);
        if (node.measureRender.clef == 0) node.measureRender.clef = (byte)_curCelfArr[trackIndex];
        (node.baseNoteWidth, node.curCelf, node.headNum, node.isNolinear) =
            (mnRenderInfor.baseNoteWidth, _curCelfArr[trackIndex], headNum, isNolinear);
        (node.isCombineTrack, node.combineTrackIndex, node.voiceShowArr) =
            (trackIndex == combineTrackIndex, combineTrackIndex, voiceShowArr);
        (node.globalScale, node.lineRender) = (DRAW_GLOBAL_SCALE, null);
        node.voltaLift = track.hasChord == 1 && multipleWidth < 0 ? ChordLift(trackIndex) + 24 : 0;
        node.hasLyrics = ShowsWordsUnder(curTrackIndex);
        // Words between the staves keep them apart.
        bool isJoined = combineFlag && JoinsStaves && !node.hasLyrics;
        (node.barDrop, node.isBarredFromAbove) =
            (isJoined && !node.isCombineTrack ? StaffDistance - 4 * Space : 0, isJoined && node.isCombineTrack);
        node.measureContentNode = StaffIn(SlotOf(trackIndex)).Measures;
        return node;
    }

    /// <summary>The brace stands left of both staves' clefs.</summary>
    protected void NoteClef(int index, int trackIndex, float clefLeft)
    {
        if (index == 0 && clefLeft != 0) headLeft = trackIndex == combineTrackIndex ? MathF.Min(headLeft, clefLeft) : clefLeft;
    }

    protected virtual float LyricsScale => 1;
    /// <summary>Words stand under the middle of this.</summary>
    protected virtual float HeadWidth => Width(spriteSet.noteHeadQuarter);
    /// <summary>All words lie below the lowest note.</summary>
    protected virtual bool KeepsWordsClear => false;
    /// <summary>From a beat's node to the middle of its head and its word.</summary>
    public float BeatMiddle => HeadWidth / 2;

    public SceneObject createLyricsNode(int index, int trackIndex)
    {
        ref TrackRender track = ref TrackOf(trackIndex);
        Prepare(lyricsNode);
        (lyricsNode.lyricsRender, lyricsNode.lyricsIndex) = (track.lyricsRenderArr[index], index);
        (lyricsNode.lyricsRenderArr, lyricsNode.beatRenderArr) = (track.lyricsRenderArr, Main.beatRenderArr);
        lyricsNode.headWidth = HeadWidth / LyricsScale;
        ref BeatRender note = ref track.beatRenderArr[lyricsNode.lyricsRender.beatRenderIndex];
        float words = LyricsScale * lyricsNode.Top + upper.Lyrics.Transform.LocalPosition.y;
        bool isInWords = ShowsMarks && !KeepsWordsClear && trackIndex == curTrackIndex
            && (note.minPositionIndex - 1) * Space / 2 < words - 0.5f;
        float dots = 0.8f * Space * (note.isDotted + 2 * note.isDoubleDotted);
        lyricsNode.noteEnd = isInWords ? (HeadWidth + dots) / LyricsScale : 0;
        lyricsNode.initLyricsNode(LyricsScale);
        lyricsNode.drawLyricsNode(false, false);
        return lyricsNode.gameObject;
    }

    float ChordLift(int trackIndex) => ShowsWordsUnder(trackIndex) && TrackOf(trackIndex).hasCrescendo == 1 ? 1.2f * Space : 0;

    public SceneObject createChordNode(int index, int trackIndex)
    {
        Prepare(chordNode);
        chordNode.chordRender = TrackOf(trackIndex).chordRenderArr[index];
        chordNode.chordRenderIndex = chordNode.chordRender.chordRenderIndex;
        chordNode.lift = ChordLift(trackIndex);
        chordNode.initChordNode(1);
        chordNode.drawChordNode(0);
        return chordNode.gameObject;
    }

    /// <param name="renderValue">In place of the track's own record, for a piece of a mark in a line.</param>
    public SceneObject createEffectNode(int index, int trackIndex, string nameFlag, BeatMark? renderValue = null)
    {
        ref TrackRender track = ref TrackOf(trackIndex);
        Prepare(effectNode);
        (effectNode.effectRender, effectNode.effectIndex) = (renderValue ?? BeatMark.At(track, nameFlag, index), index);
        effectNode.beatRenderArr = track.beatRenderArr;
        effectNode.isOnlyStaff = !combineFlag;
        (effectNode.hasLyrics, effectNode.isCombineTrack) = (ShowsWordsUnder(trackIndex), trackIndex == combineTrackIndex);
        effectNode.initEffectNode(DRAW_GLOBAL_SCALE);
        return effectNode.gameObject;
    }

    // Bar lines

    /// <summary>
    /// Where the bar line stands before a measure's first note: between the notes, clear of flags, signatures and accidentals.
    /// </summary>
    public float calSplitX(int index)
    {
        if (index == 0) return 0;
        float x = float.MinValue, free = float.MaxValue, flag = 0, ahead = 0;
        for (int slot = 0; slot < SlotCount; slot++)
        {
            int track = TrackIn(slot);
            ref BeatRender last = ref LastBeatBefore(index, track);
            x = MathF.Max(x, _calSplitX(index, track));
            free = MathF.Min(free, last.beatWidth - Width(last.duration == 1 ? spriteSet.noteHeadWhole : spriteSet.noteHeadQuarter));
            if (HasFlagUp(last, track)) flag = Width(spriteSet.noteTailEighthDown);
            ahead = MathF.Max(ahead, MeasureDrawer(index, track).SignatureWidth());
        }
        // After short notes it stands half way between the heads.
        x = MathF.Min(x, -MathF.Min(free / 2, 0.75f * Space));
        if (flag > 0) x = MathF.Max(x, MathF.Min(flag + 0.4f * Space - free, -0.5f * Space));
        ahead += AccidentalsAt(index);
        if (ahead > 0) x = MathF.Min(x, -ahead - 0.4f * Space);
        // However tight it is, the last head stays in its measure.
        return MathF.Max(x, MathF.Min(0.2f * Space - free, -free / 2));
    }

    ref BeatRender LastBeatBefore(int index, int trackIndex)
    {
        ref TrackRender track = ref TrackOf(trackIndex);
        return ref track.beatRenderArr[track.measureRenderArr[index].beatOffsetLength - 1];
    }

    bool HasFlagUp(in BeatRender beat, int trackIndex)
    {
        bool isBeamed = beat.beatRenderIndex > 0 && TrackOf(trackIndex).beatRenderArr[beat.beatRenderIndex - 1].groupNum == beat.groupNum;
        return beat.isEmpty != 1 && beat.duration >= 8 && beat.direction >= 1 && !isBeamed;
    }

    /// <summary>In the middle of the room behind the last head of any shown voice, and at most a note's width before the measure.</summary>
    public float _calSplitX(int index, int trackIndex)
    {
        if (index == 0) return 0;
        float width = LastBeatBefore(index, trackIndex).beatWidth;
        ref MeasureRender before = ref TrackOf(trackIndex).measureRenderArr[index - 1];
        for (int v = 0; v < before.voiceNum; v++)
        {
            ref MeasureRender1 voice = ref before.voiceArr[v];
            if (voiceShowArr[before.voiceIndexArr[v]] >= 0) width = MathF.Min(width, voice.beatRenderArr[voice.length - 1].beatWidth);
        }
        return -MathF.Min((width - Width(spriteSet.noteHeadWhole)) / 2, mnRenderInfor.baseNoteWidth);
    }

    /// <summary>Right end of the signatures: left of the first notes' accidentals.</summary>
    public float calTimeSignatureX(float value, int index) => -AccidentalsAt(index);

    public float _calTimeSignatureX(float x1, int index, int trackIndex) => -AccidentalsAt(index, trackIndex);

    protected float AccidentalsAt(int index)
    {
        float width = 0;
        for (int slot = 0; slot < SlotCount; slot++) width = MathF.Max(width, AccidentalsAt(index, TrackIn(slot)));
        return width;
    }

    float AccidentalsAt(int index, int trackIndex)
    {
        ref TrackRender track = ref TrackOf(trackIndex);
        ref BeatRender first = ref track.beatRenderArr[track.measureRenderArr[index].beatOffsetLength];
        return MNBeatNode.ReachLeft(first, spriteSet, DRAW_GLOBAL_SCALE, Space);
    }
}
