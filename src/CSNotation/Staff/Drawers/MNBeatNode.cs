using com.quorble.BGT.structs;
using CSAppScripts;
using StageEngine;

namespace com.quorble.MusicalNotation;

/// <summary>
/// Draws one beat: a rest, or heads with ledger lines, accidentals, stem,
/// flag, dots, ties, grace notes and marks. Beams belong to the measure.
/// The node stands at the left edge of the heads, on the bottom line.
/// </summary>
public partial class MNBeatNode : MNNode
{
    protected const int WrongPitch = -9;

    public bool isCombineTrack;
    /// <summary>Ledger lines.</summary>
    public bool isDrawPosLine = true;
    /// <summary>Stems and flags.</summary>
    public bool isDrawNoteTail = true;
    /// <summary>Without beams each short note has its own flag.</summary>
    public bool hasBeams = true;
    public int combineTrackIndex = -1;
    /// <summary>Coloured discs with solfège words in place of heads.</summary>
    public bool isGameMode;
    public float stemWidth = 2;
    public BeatRender beatRender;
    public BeatRender[] beatRenderArr;
    public int beatCount;
    public MeasureRender measureRender;
    /// <summary>Small animals in place of quarter rests.</summary>
    public bool emptyIsDog;
    public float dogScale = 0.4f;
    public bool drewDynamic;
    public bool isVoicePart;
    public int voiceIndex;
    public int[] voiceShowArr;
    /// <summary>By beat: -9 for a wrong pitch, else how far off the right one was.</summary>
    public Dictionary<int, int> beatPitchResultDict;
    public Color rightColor, wrongColor;
    public Color[] voicePartColors = [new(0, 0, 1), new(1, 0, 1), new(0, 1, 1)];
    public float endYScale = 1;
    /// <summary>Words stand below the staff, so dynamics move above it.</summary>
    public bool hasLyrics;

    public MNBeatNode() : base(new SpritePen()) { }
    protected MNBeatNode(StaffPen pen) : base(pen) { }

    bool IsUp => beatRender.direction >= 1;
    bool HasNotes => beatRender.noteRenderLinearArr is { Length: > 0 };

    protected Sprite HeadPicture(int duration) =>
        duration switch { 1 => spriteSet.noteHeadWhole, 2 => spriteSet.noteHeadHalf, _ => spriteSet.noteHeadQuarter };
    float HeadWidth(int duration) => isGameMode ? spaceHeight : Width(HeadPicture(duration));
    /// <summary>Where heads end and flags, dots and stems hang.</summary>
    protected float W => HeadWidth(beatRender.duration);
    float Stem => isGameMode ? stemWidth : StemThickness;

    public virtual void initBeatNode(float scale)
    {
        globalScale = scale;
        beatPitchResultDict = null;
        stemWidth = isGameMode ? 10 : 2;
        endYScale = isGameMode ? 0.7f : 1;
        if (isGameMode)
        {
            beatRender.endY *= endYScale;
            float shortest = 2.5f * spaceHeight;
            if (MathF.Abs(beatRender.startY - beatRender.endY) < shortest && (beatRender.duration < 8 || !IsBeamed()))
                beatRender.endY = beatRender.startY + (IsUp ? shortest : -shortest);
        }
        Begin(NameOf(beatRender.beatRenderIndex), beatRender.beatOffsetWidth + cursorOffsetWidth, 0, 1);
    }

    public void drawBeatNode()
    {
        drawBeatNoteGroup();
        drawBeatEffect();
        drawGraceRender();
    }

    public void drawBeatNoteGroup()
    {
        if (beatRender.noteRenderLinearArr == null) return;
        if (!HasNotes)
        {
            DrawRest();
            return;
        }
        DrawStem();
        DrawLedgerLines();
        foreach (ref NoteRender note in beatRender.noteRenderLinearArr.AsSpan()) DrawHead(note);
        DrawTiesIntoNextLine();
        DrawAccidentals(beatRender.noteRenderLinearArr, 0, globalScale);
        DrawDots();
        if (isDrawNoteTail && beatRender.duration >= 8 && !IsBeamed())
            DrawFlag(beatRender.duration, beatRender.direction, W, beatRender.endY, globalScale);
    }

    // Rests

    /// <summary>A silent measure has a whole rest in every metre; one of a single pulse keeps its own.</summary>
    protected virtual bool IsSilentMeasure => measureRender.length == 1 && (beatRender.duration == 1 || measureRender.numerator > 1);
    int RestValue => IsSilentMeasure ? 1 : beatRender.duration;

    /// <summary>The picture, and the height of its middle in spaces.</summary>
    protected (Sprite Picture, float Middle) RestPicture => RestValue switch
    {
        1 => (spriteSet.pauseWhole, 2.75f),
        2 => (spriteSet.pauseHalf, 2.25f),
        4 => (emptyIsDog ? spriteSet.dog : spriteSet.pauseQuarter, 2),
        8 => (spriteSet.pauseEighth, 1.85f),
        16 => (spriteSet.pauseSixteenth, 1.36f),
        32 => (spriteSet.pauseThirtySecond, 1.85f),
        64 => (spriteSet.pauseSixtyFourth, 1.35f),
        128 => (spriteSet.pause128, 1.9f),
        _ => (null, 0),
    };

    protected virtual void DrawRest()
    {
        (Sprite picture, float middle) = RestPicture;
        if (picture == null) return;

        float scale = emptyIsDog ? globalScale * dogScale : globalScale, width = picture.Pixels.width * scale;
        float y = middle * spaceHeight + RestShift();
        float x = width / 2;
        // In the middle of the measure.
        if (IsSilentMeasure) x = beatRender.beatWidth / 2 - spaceHeight;
        SceneObject rest = Pen.Picture(gameObject, picture, x, y, scale, scale);
        if (picture == spriteSet.dog) Pen.Tint(rest, Color.white);
        if (isVoicePart) Pen.Tint(rest, voicePartColors[voiceIndex]);

        if (Dot is { } dot && !IsSilentMeasure) Draw(dot, x + width / 2 + 0.35f * spaceHeight, 2.5f * spaceHeight + RestShift(), 0);
    }

    /// <summary>Rests make room for the other voice.</summary>
    float RestShift()
    {
        if (isVoicePart) return voiceIndex % 2 == 0 ? -3 * spaceHeight : 3 * spaceHeight;
        return HasShownVoice ? 2 * spaceHeight : 0;
    }

    /// <summary>A further voice is drawn in this measure.</summary>
    protected bool HasShownVoice
    {
        get
        {
            for (int i = 0; i < measureRender.voiceNum; i++)
                if (IsVoiceShown(measureRender.voiceIndexArr[i])) return true;
            return false;
        }
    }

    bool IsVoiceShown(int voice) => voiceShowArr != null && voice < voiceShowArr.Length && voiceShowArr[voice] >= 0;

    protected Sprite Dot => DotOf(beatRender);
    Sprite DotOf(in BeatRender beat) => beat.isDotted == 1 ? spriteSet.dotted : beat.isDoubleDotted == 1 ? spriteSet.doubleDotted : null;

    // Notes

    protected virtual void DrawLedgerLines()
    {
        if (!isDrawPosLine) return;
        float beyond = 0.35f * spaceHeight, left = -beyond, right = W + beyond;
        foreach (ref NoteRender note in beatRender.noteRenderLinearArr.AsSpan())
        {
            if (note.positionIndex is > -2 and < 10) continue;
            if (note.direction == 1) left = -W - beyond;
            if (note.direction == -1) right = 2 * W + beyond;
        }
        for (int p = 10; p <= beatRender.maxPositionIndex; p += 2) Ledger(p);
        for (int p = -2; p >= beatRender.minPositionIndex; p -= 2) Ledger(p);

        void Ledger(int position) => Inked(Pen.Box(gameObject, left, Y(position) - LedgerThickness / 2, right - left, LedgerThickness));
    }

    /// <summary>The left edge: of two neighbours one stands on the other side of the stem.</summary>
    float HeadX(in NoteRender note) => note.direction switch { -1 => W - Stem, 1 => Stem - W, _ => 0 };

    void DrawHead(in NoteRender note)
    {
        float x = HeadX(note) + W / 2, y = Y(note.positionIndex);
        SceneObject head = isGameMode ? DrawGameHead(note, x, y) : Draw(HeadOf(note), x, y);
        head.Name = Pen.HeadName;
        Pen.Order(head, 1);
        if (isVoicePart) Pen.Tint(head, voicePartColors[voiceIndex]);
        else if (note.isTied == 1) DrawTie(note);
        ShowResult(head, x, y);
    }

    protected virtual Sprite HeadOf(in NoteRender note)
    {
        if (note.harmonic == 1) return beatRender.duration <= 2 ? spriteSet.harmonic1 : spriteSet.harmonic;
        return note.isDead == 1 ? spriteSet.noteDead : HeadPicture(beatRender.duration);
    }

    protected virtual void ShowResult(SceneObject head, float x, float y)
    {
        if (beatPitchResultDict != null && beatPitchResultDict.TryGetValue(beatRender.beatRenderIndex, out int result))
            ShowPitch(head, x, y, result, rightColor, wrongColor);
    }

    /// <summary>A wrong pitch colours its head, a right one shows how far off it was by a second head.</summary>
    protected void ShowPitch(SceneObject head, float x, float y, int result, Color right, Color wrong)
    {
        if (result == WrongPitch)
        {
            Pen.Tint(head, wrong);
            return;
        }
        SceneObject heard = Draw(head.getSprite(), x + 2 * result, y);
        heard.Transform.LocalScale = head.Transform.LocalScale;
        heard.Name = Pen.HeadName;
        Pen.Order(heard, 1);
        Pen.Tint(heard, right);
    }

    void DrawTie(in NoteRender note)
    {
        int index = beatRender.beatRenderIndex;
        if (index < 1 || index > beatRenderArr.Length) return;
        ref BeatRender before = ref beatRenderArr[index - 1];
        if (before.noteRenderArr == null || !HoldsNote(before, note.index)) return;

        bool isAbove = BendsUp(note, before);
        float gap = 0.15f * spaceHeight, from = -before.beatWidth + HeadWidth(before.duration) + gap, to = -gap;
        float off = (isAbove ? 0.5f : -0.5f) * spaceHeight;
        if (DotOf(before) is { } dot) from += 0.4f * spaceHeight + Width(dot);
        // At the start of a line only its end is seen.
        if (before.beatOffsetWidth >= beatRender.beatOffsetWidth) from = to - TiePart;
        // On narrow notes it reaches over the heads.
        if (to - from < 1.2f * spaceHeight) (from, to, off) = (-before.beatWidth + W / 2, W / 2, off * 1.6f);
        DrawTieArc(from, to, Y(note.positionIndex) + off, isAbove);
    }

    /// <summary>What is seen of a tie at the end of a line and at the start of the next.</summary>
    float TiePart => 1.3f * spaceHeight;

    void DrawTieArc(float from, float to, float y, bool isAbove) =>
        Pen.Arc(gameObject, spriteSet.tile, from, y, to, y, Math.Clamp((to - from) * 0.2f, 0.45f * spaceHeight, 0.9f * spaceHeight), isAbove);

    /// <summary>Away from the stems; in chords the outer notes bend outwards.</summary>
    bool BendsUp(in NoteRender note, in BeatRender first)
    {
        int off = beatRender.length > 1 ? note.positionIndex * 2 - beatRender.minPositionIndex - beatRender.maxPositionIndex : 0;
        return off > 0 || off == 0 && first.direction < 1;
    }

    void DrawTiesIntoNextLine()
    {
        int next = beatRender.beatRenderIndex + 1;
        if (isVoicePart || next >= beatCount || beatRenderArr[next].beatOffsetWidth > beatRender.beatOffsetWidth) return;
        float from = W + 0.15f * spaceHeight + (Dot is { } dot ? 0.4f * spaceHeight + Width(dot) : 0);
        foreach (ref readonly NoteRender note in beatRender.noteRenderArr.AsSpan(0, beatRender.length))
        {
            if (!IsHeldBy(beatRenderArr[next], note.index)) continue;
            bool isAbove = BendsUp(note, beatRender);
            DrawTieArc(from, from + TiePart, Y(note.positionIndex) + (isAbove ? 0.5f : -0.5f) * spaceHeight, isAbove);
        }
    }

    static bool IsHeldBy(in BeatRender next, int note)
    {
        for (int i = 0; i < next.length; i++)
            if (next.noteRenderArr[i].index == note && next.noteRenderArr[i].isTied == 1) return true;
        return false;
    }

    static bool HoldsNote(in BeatRender beat, int note)
    {
        for (int i = 0; i < beat.length; i++)
            if (beat.noteRenderArr[i].index == note) return true;
        return false;
    }

    /// <summary>How much higher than at its head a stem begins.</summary>
    protected virtual float StemShift => 0;

    void DrawStem()
    {
        if (!isDrawNoteTail || beatRender.duration < 2) return;
        // From the edge of the head, a little on its stem's side, to the free end.
        float lean = isGameMode || StemShift != 0 ? 0 : 0.17f * spaceHeight, left = IsUp ? W - Stem : 0;
        float from = beatRender.startY + StemShift + (IsUp ? lean : -lean), low = MathF.Min(from, beatRender.endY);
        InkTail(Pen.Box(gameObject, left, low, Stem, MathF.Abs(from - beatRender.endY)));
    }

    protected virtual void DrawDots()
    {
        if (Dot is not { } dot) return;
        float x = W + 0.4f * spaceHeight;
        foreach (ref NoteRender note in beatRender.noteRenderLinearArr.AsSpan()) if (note.direction == -1) x = 2 * W + 0.4f * spaceHeight;
        // A flag that hangs beside the head takes the dot's place.
        if (IsUp && beatRender.duration >= 8 && !IsBeamed() && beatRender.endY - Y(beatRender.maxPositionIndex) < 3.3f * spaceHeight)
            x += 0.5f * spaceHeight;
        int last = int.MinValue;
        foreach (ref NoteRender note in beatRender.noteRenderLinearArr.AsSpan())
        {
            // Dots stand in spaces, never two in one.
            int position = note.positionIndex % 2 == 0 ? note.positionIndex + 1 : note.positionIndex;
            if (position == last) continue;
            last = position;
            float scale = isGameMode ? 0.4f * globalScale : globalScale;
            Pen.Picture(gameObject, dot, x, Y(position), scale, scale, 0);
        }
    }

    // Flags

    Sprite FlagPicture(int duration, bool isUp) => (duration, isUp) switch
    {
        // The pictures are named after the way they hang.
        (8, true) => spriteSet.noteTailEighthDown,
        (8, false) => spriteSet.noteTailEighthUp,
        (16, true) => spriteSet.noteTailSixteenthDown,
        (16, false) => spriteSet.noteTailSixteenthUp,
        (32, true) => spriteSet.noteTailThirtySecondDown,
        (32, false) => spriteSet.noteTailThirtySecondUp,
        (64, true) => spriteSet.noteTailSixtyFourthDown,
        (64, false) => spriteSet.noteTailSixtyFourthUp,
        (_, true) => spriteSet.noteTail128Down,
        (_, false) => spriteSet.noteTail128Up,
    };

    /// <summary>Of flags, as a share of their pictures'.</summary>
    protected virtual float FlagHeight => 0.82f;

    /// <summary>All flags reach equally far back from the stem's end; the shorter values grow beyond it.</summary>
    void DrawFlag(int duration, int direction, float headRight, float stemEnd, float scale)
    {
        bool isUp = direction >= 1;
        Sprite picture = FlagPicture(duration, isUp);
        const float reach = 3.25f;
        float height = FlagHeight, back = reach * spaceHeight * height * scale / globalScale, x = isUp ? headRight - Stem / 2 : Stem / 2;
        // A coloured disc stands close behind.
        float across = isGameMode ? MathF.Min(scale, 0.55f * spaceHeight / picture.Pixels.width) : scale;
        InkTail(Pen.Picture(gameObject, picture, x, stemEnd + (isUp ? -back : back), across, scale * height, 0, isUp ? 0 : 1));
    }

    /// <summary>The measure draws a beam over this beat.</summary>
    bool IsBeamed()
    {
        if (!hasBeams) return false;
        int index = beatRender.beatRenderIndex, group = beatRender.groupNum;
        bool hasBefore = index > 0, hasAfter = index + 1 < beatCount;
        int before = hasBefore ? beatRenderArr[index - 1].groupNum : -1, after = hasAfter ? beatRenderArr[index + 1].groupNum : -1;
        if (_isGroupOnly(index)) return false;
        if (group == before && group == after)
            return !(_isEmptyBeat(index - 1) && _isEmptyBeat(index + 1) && _isGroupFirst(index - 1) && _isGroupLast(index + 1));
        if (group == after) return !(_isGroupLast(index + 1) && _isEmptyBeat(index + 1));
        if (group == before) return !(_isGroupLast(index - 1) && _isEmptyBeat(index - 1));
        return false;
    }

    public bool _isEmptyBeat(int index) => beatRenderArr[index].isEmpty == 1;

    int PlaceInMeasure(int index) => isVoicePart ? index : beatRenderArr[index].beatInMeasureIndex;

    /// <summary>Whether a beam group begins at this place of the measure.</summary>
    bool IsGroupBorder(int place)
    {
        int sum = 0;
        for (int i = 0; i < measureRender.lineGroupLength; i++)
            if ((sum += measureRender.lineGroupArr[i]) == place) return true;
        return false;
    }

    public bool _isGroupFirst(int index) => PlaceInMeasure(index) is var place && (place == 0 || IsGroupBorder(place));
    public bool _isGroupLast(int index) => IsGroupBorder(PlaceInMeasure(index) + 1);

    /// <summary>The only note of its group; the others are rests.</summary>
    public bool _isGroupOnly(int index)
    {
        int first = isVoicePart ? 0 : measureRender.beatOffsetLength;
        for (int i = 0; i < measureRender.lineGroupLength; i++)
        {
            int end = first + measureRender.lineGroupArr[i];
            if (index >= first && index < end)
            {
                int notes = 0;
                for (int b = first; b < end; b++) if (!_isEmptyBeat(b)) notes++;
                return notes == 1;
            }
            first = end;
        }
        return false;
    }
}
