/*
 * Turns the beats of one track into native BeatRender structures whose arrays and texts come from
 * the arena, so they die with it. BeginMeasure sets key and clef and must precede the beats of a
 * measure; Write then takes these in playing order, because the accidentals written so far and the
 * beat before influence the next one. Write goes through WriteNotes for the main notes and again,
 * by way of WriteGrace, for the grace notes. Each note gets its string, staff position and signs
 * in WriteNote and FreeString.
 */
using static com.quorble.BGT.BGTParse_Internal;

namespace MusicEngine.Scores;

/// <summary>Writes the notes of one track: pitches, strings, staff positions, accidentals and digits.</summary>
public sealed unsafe class NoteWriter(NativeArena memory, Track track, DrumStaff drums, int chordStrings, Dictionary<int, int> octaveShifts)
{
    /// <summary>
    /// Looked up by a note's Dynamic, which must lie in 0 to 8; 0 gives 80, the same as 5.
    /// </summary>
    static readonly int[] Velocities = [80, 20, 35, 50, 65, 80, 95, 110, 127];

    // Accidentals written so far in the measure, by step.
    readonly Dictionary<int, int> written = [];
    /// <summary>
    /// The last beat written, kept across bar lines so that a tie into a new measure still finds
    /// its string. A rest takes this place too.
    /// </summary>
    BeatRender* before;
    int fifths, clef;

    /// <summary>Guitars and basses are written an octave above their sound.</summary>
    readonly int usualShift = track.Tuning?.Length >= 6 || track.Program is >= 24 and <= 39 && track.Tuning == null ? -1
        : track.Program is >= 32 and <= 39 ? -1
        : 0;

    public bool IsWrittenHigher => usualShift < 0;

    public void BeginMeasure(int fifths, int clef)
    {
        (this.fifths, this.clef) = (fifths, clef);
        // An accidental holds only to the end of its measure.
        written.Clear();
    }

    public void Write(BeatRender* beat, Beat source, int index)
    {
        beat->isEmpty = (byte)(source.IsRest ? 1 : 0);
        (beat->duration, beat->isDotted, beat->isDoubleDotted, beat->nTuplet) =
            (source.Duration, (byte)(source.Dots == 1 ? 1 : 0), (byte)(source.Dots == 2 ? 1 : 0), (byte)source.Tuplet);
        (beat->numerator, beat->denominator) = Fraction(source.Ticks);
        (beat->upStroke, beat->downStroke) = ((byte)source.UpStroke, (byte)source.DownStroke);
        (beat->upArpeggio, beat->downArpeggio) = (Flag(source.Arpeggio == 1), Flag(source.Arpeggio == 2));
        (beat->isTapping, beat->isRasguedo, beat->Fermata, beat->isTenuto, beat->isBreath) =
            (Flag(source.Tapping), Flag(source.Rasgueado), Flag(source.Fermata), Flag(source.Tenuto), Flag(source.Breath));
        (beat->isPedalStart, beat->isPedalStop) = (Flag(source.PedalStart), Flag(source.PedalStop));
        beat->lyrics = memory.Text(source.Lyric);
        beat->text = memory.Text(source.Text);
        if (source.Chord != null) WriteChord(beat, source.Chord);

        int shift = usualShift + octaveShifts.GetValueOrDefault(index);
        WriteNotes(beat, source.Notes, shift);
        // Needs the length that WriteNotes has just set. The beat becomes the one before only
        // afterwards, so tied notes are compared with the previous beat and not with themselves.
        if (source.Grace != null && beat->length > 0) WriteGrace(beat, source.Grace, shift);
        before = beat;
    }

    static byte Flag(bool value) => value ? (byte)1 : (byte)0;

    /// <summary>
    /// Shortens ticks against a whole note by their greatest common divisor: three eighths give 3
    /// and 8, zero ticks give 0 and 1.
    /// </summary>
    public static (int Numerator, int Denominator) Fraction(long ticks)
    {
        long a = ticks, b = Beat.Whole;
        while (b != 0) (a, b) = (b, a % b);
        return ((int)(ticks / a), (int)(Beat.Whole / a));
    }

    void WriteChord(BeatRender* beat, ChordShape chord)
    {
        beat->chordName = beat->markName = beat->rawName = memory.Text(chord.Name ?? "");
        beat->baseFret = (byte)chord.BaseFret;
        beat->fretArr = Strings(chord.Frets);
        beat->fingerArr = Strings(chord.Fingers);

        sbyte* Strings(int[] values)
        {
            // The run has chordStrings entries whatever the length of the values: four values for
            // six strings leave -1 in the last two, and null leaves -1 in all.
            sbyte* run = memory.New<sbyte>(chordStrings);
            for (int i = 0; i < chordStrings; i++) run[i] = (sbyte)(i < values?.Length ? values[i] : -1);
            return run;
        }
    }

    void WriteNotes(BeatRender* beat, List<Note> notes, int shift)
    {
        int count = notes.Count;
        beat->length = count;
        // This array keeps the order of the source, while the linear one holds pointers into it,
        // sorted by staff position.
        beat->noteRenderArr = memory.New<NoteRender>(count);
        beat->noteRenderLinearArr = memory.NewPointers<NoteRender>(count);
        beat->soundArr = memory.New<int>(count * 2);
        beat->pitchArr = memory.New<int>(count);
        beat->dynamicArr = memory.New<int>(count);
        for (int i = 0; i < count; i++)
        {
            NoteRender* note = &beat->noteRenderArr[i];
            // Must come before the string is chosen, as FreeString compares the fret set here.
            WriteNote(note, notes[i], shift);
            note->index = (byte)(track.Tuning != null ? notes[i].String - 1 : FreeString(beat, i, notes[i].Tied));
            (beat->soundArr[i * 2], beat->soundArr[i * 2 + 1]) = (note->index + 1, note->fret);
            (beat->pitchArr[i], beat->dynamicArr[i]) = (track.PitchOf(notes[i]), Velocities[notes[i].Dynamic]);
            if (notes[i].Tied) beat->_isTie = 1;
            if (notes[i].Dead) beat->_isDead = 1;

            // Insertion from the top: higher notes move up one place until this one fits. Equal
            // positions keep the order of the source.
            int at = i;
            for (; at > 0 && beat->noteRenderLinearArr[at - 1]->positionIndex > note->positionIndex; at--)
                beat->noteRenderLinearArr[at] = beat->noteRenderLinearArr[at - 1];
            beat->noteRenderLinearArr[at] = note;
        }
        // Without notes the arrays are null, and there is no top note to read.
        if (count == 0) return;

        NoteRender* top = beat->noteRenderLinearArr[count - 1];
        (beat->minPositionIndex, beat->maxPositionIndex) = (beat->noteRenderLinearArr[0]->positionIndex, top->positionIndex);
        (beat->numbered, beat->octave, beat->isAsc, beat->isDesc, beat->isReset) = (top->numbered, top->octave, top->isAsc,
            top->isDesc, top->isReset);
    }

    /// <summary>Instruments without frets count their notes as strings. A held note keeps the string that it began on.</summary>
    int FreeString(BeatRender* beat, int count, bool isTied)
    {
        // One bit for each string in use by the notes before this one. With strings 0 and 1 taken
        // the mask is 3, and the lowest clear bit gives string 2.
        int taken = 0;
        for (int i = 0; i < count; i++) taken |= 1 << beat->noteRenderArr[i].index;
        // Without a tuning the fret holds the pitch, so equal frets mean the same sounding note.
        if (isTied && before != null)
            for (int i = 0; i < before->length; i++)
                if (before->noteRenderArr[i].fret == beat->noteRenderArr[count].fret
                    && (taken >> before->noteRenderArr[i].index & 1) == 0)
                    return before->noteRenderArr[i].index;
        return System.Numerics.BitOperations.TrailingZeroCount(~taken);
    }

    void WriteNote(NoteRender* note, Note source, int shift)
    {
        int pitch = track.PitchOf(source);
        note->fret = (sbyte)(track.Tuning != null ? source.Fret : pitch);
        note->dynamic = (byte)source.Dynamic;
        note->fingerArr = memory.New<sbyte>(2);
        (note->fingerArr[0], note->fingerArr[1]) = ((sbyte)source.Finger, -1);
        // No finger is told by a null pointer; the two bytes stay in the arena unused.
        if (source.Finger == -1) note->fingerArr = null;
        (note->isTied, note->isStaccato, note->isAccented, note->isHeavyAccented) =
            (Flag(source.Tied), Flag(source.Staccato), Flag(source.Accent), Flag(source.HeavyAccent));
        (note->isGhost, note->isDead, note->isPalmMute, note->isHammerOnOrPullOff, note->isLetRing) =
            (Flag(source.Ghost), Flag(source.Dead), Flag(source.PalmMute), Flag(source.Hammer), Flag(source.LetRing));
        (note->slide, note->harmonic, note->isTremoloPicking) = ((byte)source.Slide, (byte)source.Harmonic, (byte)source.Tremolo);
        if (source.Bend > 0) (note->bendRender = memory.New<BendRender>())->type = (byte)source.Bend;

        // Drums take their position from the table, or 5 when the pitch is not in it, and get
        // neither digits nor accidentals.
        if (drums != null) { note->positionIndex = (sbyte)drums.Positions.GetValueOrDefault(pitch, 5); return; }

        var spelling = Spelling.Of(pitch, fifths, source.Accidental);
        // Seven positions make an octave, so a shift of -1 moves a note from 2 to 9. The limits
        // keep the value within an sbyte.
        note->positionIndex = (sbyte)Math.Clamp(spelling.PositionIn(clef) - 7 * shift, -60, 100);
        var (digit, octave) = spelling.NumberedIn(fifths);
        (note->numbered, note->octave, note->numbered1, note->octave1) = ((byte)digit, (sbyte)octave, (byte)digit, (sbyte)octave);
        // A tied note leaves before IsNewIn is asked, and so shows no sign of its own.
        if (source.Tied || !spelling.IsNewIn(written, fifths)) return;

        int ofKey = Spelling.OfKey(spelling.Step % 7, fifths);
        (note->isAsc1, note->isDesc1, note->isReset1) = (Flag(spelling.Alteration > 0), Flag(spelling.Alteration < 0),
            Flag(spelling.Alteration == 0));
        // The flags ending in 1 compare with the natural step, these with the key. Where the key
        // raises a step by 1, its natural has alteration 0 and beside -1: isReset1 and isDesc are
        // set.
        int beside = spelling.Alteration - ofKey;
        (note->isAsc, note->isDesc, note->isReset) = (Flag(beside > 0), Flag(beside < 0), Flag(beside == 0));
    }

    void WriteGrace(BeatRender* beat, Grace grace, int shift)
    {
        BeatRender* small = beat->graceRender = memory.New<BeatRender>();
        WriteNotes(small, grace.Notes, shift);
        (small->duration, small->direction) = (grace.Duration, 1);
        // Grace and main notes are paired by their place in the source; with three grace notes on
        // two main notes the third gets no mark.
        for (int i = 0; i < small->length && i < beat->length; i++)
        {
            GraceRender* mark = beat->noteRenderArr[i].graceRender = memory.New<GraceRender>();
            *mark = new()
            {
                fret = (byte)small->noteRenderArr[i].fret,
                dynamic = small->noteRenderArr[i].dynamic,
                transition = Flag(grace.AtEnd),
                duration = grace.Duration
            };
        }
    }
}
