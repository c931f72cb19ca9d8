using com.quorble.BGT.structs;
using CSAppScripts;
using StageEngine;

namespace com.quorble.MusicalNotation;

// Which elements exist as objects, and how each is made.
public sealed partial class MusicalNotationGameLayer
{
    readonly MNBeatNode _mnBeatNode = new();
    readonly MNMeasureNode _mnMeasureNode = new();
    readonly MNChordNode _mnChordNode = new();
    readonly MNLyricsNode _mnLyricsNode = new();
    readonly MNEffectNode _mnEffectNode = new();

    StripStaff StaffOf(int trackIndex) => trackIndex == combineTrackIndex ? lower : upper;
    ref TrackRender TrackOf(int trackIndex) => ref musicScoreRender.trackRenderArr[trackIndex];

    /// <summary>Makes all nodes anew where the content stands.</summary>
    public void ReloadStave()
    {
        contentNode.setContentSizeX(totalWidth + contentSize.x);
        reload(contentNode.getPosition(), curTrackIndex);
        reload(contentNode.getPosition(), combineTrackIndex);
        PlaceStaveLeft();
    }

    public void reload(Vector2 point, int trackIndex)
    {
        if (trackIndex < 0 || trackIndex >= TrackNum) return;
        StripStaff staff = StaffOf(trackIndex);
        contentNode.setPosition(point);
        foreach (StripRow row in staff.Rows) row.Leaving?.Invoke(-1);
        foreach (SceneObject container in new[]
        {
            staff.Beats, staff.Measures, staff.Chords, staff.Lyrics, staff.Effects, staff.Custom, staff.CustomTempo
        })
            container.removeAllChildren();
        staff.Track = trackIndex;
        MakeRows(staff, trackIndex);
        ShowRows(staff, -point.x);
        _updateCurTime(point.x);
    }

    void MakeRows(StripStaff staff, int trackIndex)
    {
        staff.Rows.Clear();
        TrackRender track = TrackOf(trackIndex);
        staff.BeatRow = Add(staff.Beats, "", track.beatWidthOffsetArr, i => createBeatNode(i, trackIndex));
        staff.BeatRow.HasSpare = true;
        if (OnCustomBeatNodeCreateEvent != null)
        {
            staff.CustomRow = Add(staff.Custom, "", track.beatWidthOffsetArr, i => createCustomNode(i, trackIndex, false));
            staff.CustomRow.HasSpare = true;
            staff.CustomRow.Leaving = i => OnCustomBeatNodeRemoveEvent?.Invoke(trackIndex, i);
        }
        Add(staff.Measures, "", track.measureWidthOffsetArr, i => createMeasureNode(i, trackIndex));
        if (OnCustomTempoNodeCreateEvent != null)
        {
            staff.TempoRow = Add(staff.CustomTempo, "", Main.tempoWidthOffsetArr, i => createCustomNode(i, trackIndex, true));
            staff.TempoRow.Leaving = i => OnCustomTempoNodeRemoveEvent?.Invoke(trackIndex, i);
        }
        int words = musicScoreRender.lyricsTrackIndex;
        if (words >= 0 && staff == upper) Add(staff.Lyrics, "", TrackOf(words).lyricsWidthOffsetArr, i => createLyricsNode(i, words));
        if (track.hasChord == 1) Add(staff.Chords, "", track.chordWidthOffsetArr, i => createChordNode(i, trackIndex));
        if (track.hasOctaveAB == 1) AddMarks("OctaveABRender", track.octaveABWidthOffsetArr);
        if (track.hasCrescendo == 1) AddMarks("CrescendoRender", track.crescendoWidthOffsetArr);
        if (track.hasLetRing == 1) AddMarks("LetRingRender", track.letRingWidthOffsetArr);
        if (track.hasLetVibrato == 1) AddMarks("VibratoRender", track.vibratoWidthOffsetArr);
        if (track.hasTrill == 1) AddMarks("TrillRender", track.trillWidthOffsetArr);
        if (track.hasTorus == 1) AddMarks("TorusRender", track.torusWidthOffsetArr);

        StripRow Add(SceneObject content, string kind, float[] offsets, Func<int, SceneObject> make)
        {
            var row = new StripRow(content, kind, make) { Offsets = offsets };
            staff.Rows.Add(row);
            return row;
        }
        void AddMarks(string kind, float[] offsets) => Add(staff.Effects, kind, offsets, i => createEffectNode(i, trackIndex, kind));
    }

    void ShowRows(StripStaff staff, float from)
    {
        foreach (StripRow row in staff.Rows) row.Show(from, contentSize.x);
    }

    /// <summary>Brings the nodes of a track up to date with where the content stands.</summary>
    public void _updateObjects(float delta, int trackIndex)
    {
        if (trackIndex < 0 || trackIndex >= TrackNum) return;
        StripStaff staff = StaffOf(trackIndex);
        if (staff.Track == trackIndex) ShowRows(staff, -(contentNode.getPosition().x + CURSOR_OFFSET_WIDTH));
    }

    // ---- nodes ----

    void Prepare(MNNode node)
    {
        (node.spaceHeight, node.cursorOffsetWidth, node.spriteSet, node.spriteNode) = (mnRenderInfor.spaceHeight, CURSOR_OFFSET_WIDTH, spriteSet, spriteNode);
    }

    /// <summary>Also for hosts that want a beat's node for themselves.</summary>
    public SceneObject createBeatNode(int index, int trackIndex)
    {
        ref TrackRender track = ref TrackOf(trackIndex);
        ref BeatRender beat = ref track.beatRenderArr[index];
        MNBeatNode node = _mnBeatNode;
        Prepare(node);
        (node.beatRender, node.beatRenderArr, node.beatCount) = (beat, track.beatRenderArr, track.beatRenderLength);
        node.measureRender = track.measureRenderArr[beat.measureRenderIndex];
        (node.isCombineTrack, node.combineTrackIndex, node.voiceShowArr) = (trackIndex == combineTrackIndex, combineTrackIndex, voiceShowArr);
        (node.rightColor, node.wrongColor, node.isDrawPosLine, node.isDrawNoteTail) = (RightBeatColor, WrongBeatColor, drawPosLine, isDrawNoteTail);
        (node.stemWidth, node.emptyIsDog, node.dogScale, node.isGameMode) = (stemWidth, emptyIsDog, dogScale, isGameMode);
        node.hasLyrics = ShowsWordsUnder(trackIndex);
        node.initBeatNode(DRAW_GLOBAL_SCALE);
        if (IsCreateBeatNodeEvent == null || IsCreateBeatNodeEvent(track, index, beat)) node.drawBeatNode();

        SceneObject made = node.gameObject;
        if (beatColorsMap is { Count: > 0 })
        {
            bool isStored = beatColorsMap.TryGetValue(trackIndex, out Dictionary<int, int> statuses) & (statuses?.TryGetValue(index, out _) ?? false);
            Colour(made, isStored ? GetStatusColor(statuses[index], Color.black) : Color.black);
        }
        OnCreateBeatNodeEvent?.Invoke(track, index, made, beat);
        return made;
    }

    bool ShowsWordsUnder(int trackIndex) => musicScoreRender.lyricsTrackIndex >= 0 && trackIndex != combineTrackIndex && upper.Lyrics.Active;

    MNMeasureNode MeasureNode(int index, int trackIndex)
    {
        ref TrackRender track = ref TrackOf(trackIndex);
        MNMeasureNode node = _mnMeasureNode;
        Prepare(node);
        (node.beatRenderArr, node.beatCount) = (track.beatRenderArr, track.beatRenderLength);
        (node.measureRender, node.measureRenderArr, node.measureCount) = (track.measureRenderArr[index], track.measureRenderArr, track.measureRenderLength);
        (node.baseNoteWidth, node.curCelf, node.headNum) = (mnRenderInfor.baseNoteWidth, _curCelfArr[trackIndex], HEAD_MEASURE_NUM);
        (node.isCombineTrack, node.combineTrackIndex, node.voiceShowArr) = (trackIndex == combineTrackIndex, combineTrackIndex, voiceShowArr);
        (node.measureOffset, node.measureRenderOffset, node.stemWidth, node.isGameMode) = (measureOffset, measureRenderOffset, stemWidth, isGameMode);
        (node.splitWidth, node.splitHeight, node.isHaveVideo, node.celfColor) = (splitWidth, splitHeight, _isHaveVideo, celfColor);
        node.globalScale = DRAW_GLOBAL_SCALE;
        node.splitDrop = CombineFlag && trackIndex == curTrackIndex ? TRACK_SPACE_HEIGHT - 4 * mnRenderInfor.spaceHeight : 0;
        node.measureContentNode = StaffOf(trackIndex).Measures;
        return node;
    }

    public SceneObject createMeasureNode(int index, int trackIndex)
    {
        float x1 = calSplitX(index), x2 = calTimeSignatureX(x1, index);
        MNMeasureNode node = MeasureNode(index, trackIndex);
        if (node.measureRender.clef == 0) node.measureRender.clef = (byte)_curCelfArr[trackIndex];
        node.initMeasureNode(DRAW_GLOBAL_SCALE);
        if (IsCreateMeasureNodeEvent == null || IsCreateMeasureNodeEvent(TrackOf(trackIndex), index, node.measureRender))
        {
            float clefLeft = node.drawMeasureNode(x1, x2, hiddenMeasureSplitFlag, hiddenMeasureEffectFlag, hiddenMeasureKeyAndTimeFlag);
            if (index == 0 && clefLeft != 0) headLeft = trackIndex == combineTrackIndex ? MathF.Min(headLeft, clefLeft) : clefLeft;
        }
        else if (!hiddenMeasureSplitFlag) node.drawSplit(x1);
        OnCreateMeasureNodeEvent?.Invoke(TrackOf(trackIndex), index, node.gameObject, node.measureRender);
        return node.gameObject;
    }

    public SceneObject createLyricsNode(int index, int trackIndex)
    {
        ref TrackRender track = ref TrackOf(trackIndex);
        MNLyricsNode node = _mnLyricsNode;
        Prepare(node);
        (node.lyricsRender, node.lyricsIndex, node.lyricsRenderArr, node.beatRenderArr) =
            (track.lyricsRenderArr[index], index, track.lyricsRenderArr, Main.beatRenderArr);
        (node.textColor, node.headWidth) = (lyricColor, spriteSet.noteHeadQuarter.Pixels.width * DRAW_GLOBAL_SCALE);
        node.initLyricsNode(1);
        node.drawLyricsNode(false, false);
        return node.gameObject;
    }

    public SceneObject createChordNode(int index, int trackIndex)
    {
        MNChordNode node = _mnChordNode;
        Prepare(node);
        node.chordRender = TrackOf(trackIndex).chordRenderArr[index];
        (node.chordRenderIndex, node.noteHeadSprite) = (node.chordRender.chordRenderIndex, spriteSet.noteHeadWhole);
        node.initChordNode(1);
        node.drawChordNode(0);
        return node.gameObject;
    }

    public SceneObject createEffectNode(int index, int trackIndex, string nameFlag)
    {
        ref TrackRender track = ref TrackOf(trackIndex);
        MNEffectNode node = _mnEffectNode;
        Prepare(node);
        (node.effectKind, node.effectIndex, node.beatRenderArr) = (nameFlag, index, track.beatRenderArr);
        (node.hasLyrics, node.isCombineTrack) = (ShowsWordsUnder(trackIndex), trackIndex == combineTrackIndex);
        node.effectRender = nameFlag switch
        {
            "OctaveABRender" => BeatMark.Of(track.octaveABRenderArr[index]),
            "CrescendoRender" => BeatMark.Of(track.crescendoRenderArr[index]),
            "LetRingRender" => BeatMark.Of(track.letRingRenderArr[index]),
            "VibratoRender" => BeatMark.Of(track.vibratoRenderArr[index]),
            "TrillRender" => BeatMark.Of(track.trillRenderArr[index]),
            "TorusRender" => BeatMark.Of(track.torusRenderArr[index]),
            _ => default,
        };
        node.initEffectNode(DRAW_GLOBAL_SCALE);
        return node.gameObject;
    }

    /// <summary>A node with the host's own object on a beat or a pulse.</summary>
    public SceneObject createCustomNode(int index, int trackIndex, bool isCustemTempo)
    {
        float x = isCustemTempo ? Main.tempoWidthOffsetArr[index] : TrackOf(trackIndex).beatRenderArr[index].beatOffsetWidth;
        SceneObject node = spriteNode.clone<SceneObject>(true, "ccNode");
        node.Name = MNNode.NameOf(index);
        node.setPosition(x + CURSOR_OFFSET_WIDTH, 0);
        SceneObject custom = (isCustemTempo ? OnCustomTempoNodeCreateEvent : OnCustomBeatNodeCreateEvent)?.Invoke(trackIndex, index);
        if (custom != null) node.addChild(custom);
        return node;
    }

    // ---- bar lines ----

    /// <summary>Where the bar line stands before a measure's first note: between the notes, but clear of signatures and accidentals.</summary>
    public float calSplitX(int index)
    {
        if (index == 0) return 0;
        float space = mnRenderInfor.spaceHeight, x = _calSplitX(index, curTrackIndex), free = FreeBefore(index, curTrackIndex), ahead = Ahead(index);
        if (CombineFlag)
        {
            x = MathF.Max(x, _calSplitX(index, combineTrackIndex));
            free = MathF.Min(free, FreeBefore(index, combineTrackIndex));
        }
        // After short notes it stands half way between the heads.
        x = MathF.Min(x, -MathF.Min(free / 2, 0.75f * space));
        return ahead > 0 ? MathF.Min(x, -ahead - 0.4f * space) : x;
    }

    /// <summary>From the last head of the measure before to this one's first.</summary>
    float FreeBefore(int index, int trackIndex)
    {
        ref TrackRender track = ref TrackOf(trackIndex);
        ref BeatRender last = ref track.beatRenderArr[track.measureRenderArr[index].beatOffsetLength - 1];
        return last.beatWidth - (last.duration == 1 ? spriteSet.noteHeadWhole : spriteSet.noteHeadQuarter).Pixels.width * DRAW_GLOBAL_SCALE;
    }

    public float _calSplitX(int index, int trackIndex)
    {
        ref TrackRender track = ref TrackOf(trackIndex);
        ref MeasureRender measure = ref track.measureRenderArr[index];
        if (measure.measureRenderIndex == 0) return 0;
        float free = track.beatRenderArr[measure.beatOffsetLength - 1].beatWidth - spriteSet.noteHeadWhole.Pixels.width * DRAW_GLOBAL_SCALE;
        return -MathF.Min(free / 2, mnRenderInfor.baseNoteWidth);
    }

    /// <summary>Right end of the signatures: left of the first notes' accidentals.</summary>
    public float calTimeSignatureX(float value, int index) => -AccidentalsAt(index);

    float Ahead(int index)
    {
        if (index == 0) return 0;
        float signatures = MeasureNode(index, curTrackIndex).SignatureWidth();
        if (CombineFlag) signatures = MathF.Max(signatures, MeasureNode(index, combineTrackIndex).SignatureWidth());
        return AccidentalsAt(index) + signatures;
    }

    float AccidentalsAt(int index) => MathF.Max(AccidentalsAt(index, curTrackIndex), CombineFlag ? AccidentalsAt(index, combineTrackIndex) : 0);

    float AccidentalsAt(int index, int trackIndex)
    {
        ref TrackRender track = ref TrackOf(trackIndex);
        ref MeasureRender measure = ref track.measureRenderArr[index];
        int columns = MNBeatNode.AccidentalsBefore(track.beatRenderArr[measure.beatOffsetLength].noteRenderLinearArr);
        return columns * (spriteSet.inflexionAsc.Pixels.width * DRAW_GLOBAL_SCALE + 0.2f * mnRenderInfor.spaceHeight);
    }
}
