using com.quorble.BGT.structs;
using com.quorble.MusicalNotation;
using StageEngine;

namespace MultiScore;

/// <summary>Measures one row and draws its elements in its notation. Each call gives a node without a parent.</summary>
sealed class RowDrawers
{
    const float SmallChord = 0.75f;
    /// <summary>Pedal signs hang below the staff, above the words.</summary>
    const float PedalSpaces = 5;
    /// <summary>What dynamics and hairpins need below the staff, and below notes that hang deeper, besides the gap between rows.</summary>
    const float LoudnessSpaces = 1.75f, LoudnessBelowNotes = 1.25f;
    /// <summary>The drawer of plain chord names writes them this far above its node.</summary>
    const float ChordNameRise = 72;
    /// <summary>Tempo and key above strings.</summary>
    const float SignsHeight = 65;

    readonly MultiScoreLayer layer;
    readonly TrackInfor row;
    readonly TrackRender track;
    readonly TabDrawers tab;
    readonly NumberedDrawers numbered;
    readonly global::MNBeatNode beatNode;
    readonly global::MNMeasureNode measureNode = new();
    readonly global::MNChordNode chordNode = new();
    readonly global::MNLyricsNode lyricsNode = new();
    readonly global::MNEffectNode effectNode = new();
    /// <summary>Room for the widest clef, key and time that a line can begin with.</summary>
    readonly float ownLineStart;

    public RowDrawers(MultiScoreLayer layer, TrackInfor row)
    {
        (this.layer, this.row, track) = (layer, row, layer.getTrackRender(row.trackIndex));
        float noteWidth = layer.mnRenderInfor.baseNoteWidth, offset = layer.CURSOR_OFFSET_WIDTH;
        if (row.trackType == TrackType.GuitarTabs) tab = MakeTabDrawers(noteWidth, offset);
        else if (row.trackType is TrackType.NumberedNotation or TrackType.ChordName)
            numbered = new NumberedDrawers(track, noteWidth, offset, hasSigns: IsNumberedSheet && row.index == 0);

        beatNode = row.trackType == TrackType.JazzDrum ? new JDBeatNode() : new global::MNBeatNode();
        // No row stands alone: words or another row follow it, so its fingers stay above.
        beatNode.combineTrackIndex = 0;
        foreach (MNNode node in new MNNode[] { beatNode, measureNode, chordNode, lyricsNode, effectNode })
        {
            (node.spaceHeight, node.globalScale) = (Space, Scale);
            (node.cursorOffsetWidth, node.spriteSet) = (offset, MNSpriteSet.Instance);
        }
        SetUpStaff();
        if (row.IsStaff && layer.HasLines)
            ownLineStart = Enumerable.Range(0, track.measureRenderLength).Max(index => MeasureDrawer(index).LineStartWidth() + AccidentalsAt(index));
        TakeHeights();
    }

    /// <summary>Strings lie further apart than staff lines, so that the frets of a chord can be read.</summary>
    public float Space => layer.mnRenderInfor.spaceHeight * (row.trackType == TrackType.GuitarTabs ? 1.4f : 1);
    float Scale => layer.DRAW_GLOBAL_SCALE;
    float ChordScale => layer.HasLines ? SmallChord : 1;
    bool IsNumberedSheet => layer._curScoreType == ScoreType.NumberedNotation;
    public bool HasChords => track.hasChord == 1;
    public int LineCount => tab != null ? track.stringNum : 5;

    /// <summary>Where the drawers of beats and measures have their zero, up from the bottom of the drawing area.</summary>
    public float BaseY => row.trackType switch
    {
        TrackType.GuitarTabs => -Space / 2,
        TrackType.NumberedNotation => IsNumberedSheet ? 20 : 0,
        _ => 0,
    };

    public float ChordY => row.trackType switch
    {
        TrackType.GuitarTabs => row.trackContentHeight + Space / 2,
        TrackType.NumberedNotation => row.trackContentHeight + Space - ChordNameRise,
        TrackType.ChordName => -ChordNameRise - 5,
        _ => -Space,
    };

    TabDrawers MakeTabDrawers(float noteWidth, float offset)
    {
        var drawers = new TabDrawers(track, new TabStyle(Space, noteWidth)
        {
            CursorOffset = offset,
            HasSmallBeats = true,
            HasSmallMeasures = true,
            DiscSize = Space + 2,
            ChordScale = ChordScale,
            IsOnLines = layer.HasLines,
            LineMargin = layer.HasLines ? MultiScoreLayer.TabMargin : 0,
        });
        drawers.ccMeasureNode.firstNumber = Math.Max(0, 1 - layer.HEAD_MEASURE_NUM);
        if (HasChords) drawers.ccMeasureNode.tempoShift = layer.HasLines ? new Vector2(0, 100) : new Vector2(-75, 20);
        return drawers;
    }

    void SetUpStaff()
    {
        (beatNode.beatRenderArr, beatNode.beatCount) = (track.beatRenderArr, track.beatRenderLength);
        beatNode.voiceShowArr = measureNode.voiceShowArr = layer.voiceShowArr;
        (measureNode.beatRenderArr, measureNode.beatCount) = (track.beatRenderArr, track.beatRenderLength);
        (measureNode.measureRenderArr, measureNode.measureCount) = (track.measureRenderArr, track.measureRenderLength);
        (measureNode.baseNoteWidth, measureNode.headNum) = (layer.mnRenderInfor.baseNoteWidth, layer.HEAD_MEASURE_NUM);
        measureNode.verticalMode = layer.HasLines;
        measureNode.onVoiceBeatCreateDelegate = (_, measure, voice, beat, node) =>
            layer.onVoiceBeatCreateDelegate?.Invoke(row.trackIndex, measure, voice, beat, node);
        effectNode.beatRenderArr = lyricsNode.beatRenderArr = track.beatRenderArr;
        (lyricsNode.lyricsRenderArr, lyricsNode.lyricsTopSpan) = (track.lyricsRenderArr, 0);
        TrackInfor above = layer.trackInforList[Math.Max(0, row.index - 1)];
        float radii = above.trackType == TrackType.GuitarTabs ? 2 : 3;
        lyricsNode.headWidth = above.IsStaff ? HeadWidth : radii * CCStaveSpriteSet.Instance.Radius;
    }

    void TakeHeights()
    {
        float content, top = 0, bottom = 0;
        if (row.IsStaff)
        {
            float highest = track.beatRenderArr.Max(beat => MathF.Max(beat.startY, beat.endY));
            float lowest = track.beatRenderArr.Min(beat => MathF.Min(beat.startY, beat.endY));
            content = 4 * Space;
            top = MathF.Max(highest - content, HasChords ? global::MNChordNode.getHeight(Space) : Space);
            if (row.trackType == TrackType.JazzDrum) top += 20;
            // The clefs of single staves would touch those of the next line.
            bool isAlone = layer.HasLines && layer.trackInforList is [{ trackType: TrackType.MusicalNotation }];
            bottom = MathF.Max(-lowest, isAlone ? 2.5f * Space : Space);
            if (Array.Exists(track.beatRenderArr, static beat => beat.isPedalStart == 1 || beat.isPedalStop == 1))
                bottom = MathF.Max(bottom, PedalSpaces * Space);
            // A strip has nothing above it, and little room below.
            if (layer.HasLines && row.trackType == TrackType.MusicalNotation)
                (top, bottom) = (MathF.Max(top, FingersReach() - content), MathF.Max(bottom, LoudnessDepth()));
        }
        else if (row.trackType == TrackType.GuitarTabs)
        {
            content = (track.stringNum - 1) * Space;
            top = HasChords ? CCChordNode.getHeight(CCStaveSpriteSet.Instance, Space) * ChordScale
                : Changes(measure => (measure.key, measure.tempo)) ? SignsHeight
                : Space;
            bottom = 2 * Space;
        }
        else if (row.trackType == TrackType.NumberedNotation)
        {
            content = 30 * track.beatRenderArr.Max(beat => beat.isEmpty == 1 ? 0 : beat.length);
            top = HasChords ? NSChordNode.getHeight(Space) : 0;
            bool hasSigns = Changes(measure => (measure.key, measure.numerator, measure.denominator));
            if (IsNumberedSheet) (content, top, bottom) = (content + 30, top + (hasSigns ? 45 : 20), 10);
        }
        else content = row.trackType == TrackType.ChordName ? 30 : 40;
        (row.trackContentHeight, row.topContentHeight, row.bottomContentHeight) = (content, top, bottom);
    }

    /// <summary>Up from the lowest line; 0 without fingers.</summary>
    float FingersReach() => track.beatRenderArr
        .Where(beat => beat.isEmpty != 1 && Array.Exists(beat.noteRenderLinearArr, note => note.fingerArr is { Length: > 0 }))
        .Select(beat => effectNode.Beyond(beat, isAbove: true))
        .DefaultIfEmpty()
        .Max();

    /// <summary>Down from the lowest line; 0 where the loudness never changes.</summary>
    float LoudnessDepth()
    {
        BeatRender[] beats = track.beatRenderArr;
        CrescendoRender[] hairpins = track.hasCrescendo == 1 ? track.crescendoRenderArr : [];
        return Enumerable.Range(0, beats.Length)
            .Where(i => global::MNBeatNode.DynamicOf(beats, i, MNSpriteSet.Instance) != null
                || Array.Exists(hairpins, pin => pin.value != 0 && pin.beatRenderStartIndex <= i && i <= pin.beatRenderEndIndex))
            .Select(i => MathF.Max(LoudnessSpaces * Space, LoudnessBelowNotes * Space - effectNode.Beyond(beats[i], isAbove: false)))
            .DefaultIfEmpty()
            .Max();
    }

    /// <summary>Such signs are also written in later lines.</summary>
    bool Changes<T>(Func<MeasureRender, T> signs) => track.measureRenderArr.Select(signs).Distinct().Skip(1).Any();

    // Elements

    public SceneObject Beat(int index)
    {
        if (tab != null) return tab.createBeatNode(index);
        if (numbered != null) return numbered.createBeatNode(index);

        beatNode.beatRender = track.beatRenderArr[index];
        beatNode.measureRender = track.measureRenderArr[beatNode.beatRender.measureRenderIndex];
        beatNode.initBeatNode(Scale);
        beatNode.drawBeatNode();
        if (beatNode is JDBeatNode drum && row.trackIndex == 0) drum.drawRedLight();
        layer.onMNBeatCreateDelegate?.Invoke(row.trackIndex, index, beatNode.gameObject);
        return beatNode.gameObject;
    }

    public SceneObject Measure(int index)
    {
        if (tab != null) return tab.createMeasureNode(index);
        if (numbered != null) return numbered.createMeasureNode(index);

        bool isDrum = row.trackType == TrackType.JazzDrum;
        MeasureDrawer(index).initMeasureNode(Scale);
        float barX = isDrum && index == 0 ? -MultiScoreLayer.DrumBracketWidth : layer.SplitXArr[index];
        // Whatever key a line begins with, its clef stands at the left edge.
        bool startsLine = !isDrum && layer.HasLines && measureNode.measureRender.measureOffsetWidth <= 0;
        (measureNode.barDrop, measureNode.isBarredFromAbove) = (layer.BarDropOf(row), layer.IsPiano && row.index == 1);
        measureNode.drawMeasureNode(barX, startsLine ? measureNode.LineStartWidth() - LineStart : -AccidentalsAt(index), isDrum);
        NameSignsForPool(measureNode.gameObject.Transform);
        return measureNode.gameObject;
    }

    /// <summary>Every line has clefs and a key; under names that no pool knows they would be destroyed with it and made anew.</summary>
    static void NameSignsForPool(Transform node)
    {
        if (node.Name is ImagePen.Key or ImagePen.Clef) node.Name = "skimageNode";
        for (int i = 0; i < node.ChildCount; i++) NameSignsForPool(node.Child(i));
    }

    public SceneObject Chord(int index)
    {
        if (tab != null) return tab.createChordNode(index);
        if (numbered != null) return numbered.createChordNode(index);

        (chordNode.chordRender, chordNode.chordRenderIndex) = (track.chordRenderArr[index], index);
        chordNode.initChordNode();
        chordNode.drawChordNode(0);
        return chordNode.gameObject;
    }

    public SceneObject Lyric(int index)
    {
        (lyricsNode.lyricsRender, lyricsNode.lyricsIndex) = (track.lyricsRenderArr[index], index);
        lyricsNode.initLyricsNode(1);
        lyricsNode.drawLyricsNode(false, false);
        return lyricsNode.gameObject;
    }

    public SceneObject Mark(BeatMark mark)
    {
        (effectNode.effectRender, effectNode.effectIndex) = (mark, mark.Index);
        effectNode.initEffectNode(Scale);
        return effectNode.gameObject;
    }

    public SceneObject Mark(string kind, int index) => Mark(BeatMark.At(track, kind, index));

    global::MNMeasureNode MeasureDrawer(int index)
    {
        measureNode.measureRender = track.measureRenderArr[index];
        return measureNode;
    }

    // Room before the notes

    float HeadWidth => MNSpriteSet.Instance.noteHeadQuarter.Pixels.width * Scale;

    /// <summary>In the middle of the room behind the last head of any shown voice, and at most a note's width before the measure.</summary>
    public float _calSplitX(int index)
    {
        if (index == 0) return 0;
        ref MeasureRender before = ref track.measureRenderArr[index - 1];
        float width = track.beatRenderArr[track.measureRenderArr[index].beatOffsetLength - 1].beatWidth;
        for (int v = 0; v < before.voiceNum; v++)
        {
            ref MeasureRender1 voice = ref before.voiceArr[v];
            if (layer.voiceShowArr[before.voiceIndexArr[v]] >= 0) width = MathF.Min(width, voice.beatRenderArr[voice.length - 1].beatWidth);
        }
        float free = width - MNSpriteSet.Instance.noteHeadWhole.Pixels.width * Scale;
        return -MathF.Min(free / 2, layer.mnRenderInfor.baseNoteWidth);
    }

    /// <summary>What new signatures and accidentals take between the bar line and the first note.</summary>
    public float SignsAt(int index) => row.IsStaff ? MeasureDrawer(index).SignatureWidth() + AccidentalsAt(index) : 0;

    /// <summary>The same for all staves, so that their clefs stand one below the other.</summary>
    float LineStart => layer.trackInforList.Max(row => row.Drawers.ownLineStart);

    float AccidentalsAt(int index)
    {
        ref BeatRender first = ref track.beatRenderArr[track.measureRenderArr[index].beatOffsetLength];
        return com.quorble.MusicalNotation.MNBeatNode.ReachLeft(first, MNSpriteSet.Instance, Scale, Space);
    }

    /// <summary>Room for clef, key and time at the start of a line.</summary>
    public float _calCelfWidth()
    {
        MNSpriteSet signs = MNSpriteSet.Instance;
        int key = track.measureRenderArr[0].key;
        float accidentals = Math.Abs(key) % 10 * (key > 0 ? signs.inflexionAsc : signs.inflexionDesc).Pixels.width * Scale * 0.8f;
        return MathF.Max(Scale * 84 + 40 + accidentals, LineStart);
    }
}
