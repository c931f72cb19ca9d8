/*
 * Fills the arrays of a TrackRender that stand beside its notes. The beat records, their notes,
 * widths and offsets must be complete first, because all of this is derived from them. WriteLyrics
 * and WriteChords pick out the beats that carry a text or a chord, while WriteRanges turns the
 * marks of the document into runs of beats. RangesOf places those marks on the measures in the
 * order of playing, where a bar can occur more than once, and OctaveShifts uses it too.
 */
using static com.quorble.BGT.BGTParse_Internal;

namespace MusicEngine.Scores;

// What stands along a track beside its notes: lyrics, chords and the marks that span several beats.
public sealed unsafe partial class ScoreLayout
{
    void WriteLyrics(TrackRender* track)
    {
        int count = 0;
        // Counted first because the arrays below have a fixed size.
        for (int i = 0; i < track->beatRenderLength; i++) if (track->beatRenderArr[i].lyrics != null) count++;
        track->lyricsRenderLength = count;
        track->lyricsRenderArr = memory.New<LyricsRender>(count);
        track->lyricsWidthArr = memory.New<float>(count);
        track->lyricsWidthOffsetArr = memory.New<float>(count);
        // The loop ends at the last lyric and not at the last beat, so its test for null must stay
        // the same as in the count above.
        for (int i = 0, next = 0; next < count; i++)
        {
            BeatRender* beat = &track->beatRenderArr[i];
            if (beat->lyrics == null) continue;
            // The text is shared with the beat through the same pointer.
            track->lyricsRenderArr[next] = new()
            {
                data = beat->lyrics,
                lyricsRenderIndex = next,
                beatRenderIndex = i,
                lyricsOffsetWidth = beat->beatOffsetWidth,
                lyricsWidth = beat->beatWidth
            };
            track->lyricsWidthArr[next] = beat->beatWidth;
            track->lyricsWidthOffsetArr[next++] = beat->beatOffsetWidth;
        }
    }

    /// <summary>A chord lasts until the next one of its line.</summary>
    void WriteChords(TrackRender* track)
    {
        var at = new List<int>();
        for (int i = 0; i < track->beatRenderLength; i++) if (track->beatRenderArr[i].chordName != null) at.Add(i);
        track->hasChord = at.Count > 0 ? 1 : 0;
        track->chordRenderLength = at.Count;
        track->chordRenderArr = memory.New<ChordRender>(at.Count);
        track->chordWidthArr = memory.New<float>(at.Count);
        track->chordWidthOffsetArr = memory.New<float>(at.Count);
        for (int c = 0; c < at.Count; c++)
        {
            BeatRender* beat = &track->beatRenderArr[at[c]];
            float width = 0;
            // The sum also stops where an offset is no longer greater than that of the chord,
            // which means a new line has begun. With offsets 100, 150, 0 and widths of 50, a chord
            // on the first beat is 100 wide. Its own beat is let in by the first test, as its
            // offset can't exceed itself.
            for (int i = at[c]; i < (c + 1 < at.Count ? at[c + 1] : track->beatRenderLength)
                && (i == at[c] || track->beatRenderArr[i].beatOffsetWidth > beat->beatOffsetWidth); i++)
                width += track->beatRenderArr[i].beatWidth;
            // The beat gets the width as well, so both records agree.
            beat->chordWidth = width;
            track->chordRenderArr[c] = new()
            {
                markName = beat->markName,
                baseFret = beat->baseFret,
                fretArr = beat->fretArr,
                fingerArr = beat->fingerArr,
                chordRenderIndex = c,
                beatRenderIndex = at[c],
                chordOffsetWidth = beat->beatOffsetWidth,
                chordWidth = width,
            };
            track->chordWidthArr[c] = width;
            track->chordWidthOffsetArr[c] = beat->beatOffsetWidth;
        }
    }

    /// <summary>First and last beat of every mark of a kind, in the order of playing.</summary>
    IEnumerable<(int From, int To, int Value)> RangesOf(int track, RangeKind kind)
    {
        var ranges = score.Document.Ranges.Where(r => r.Track == track && r.Kind == kind).OrderBy(r => (r.FromBar, r.FromBeat)).ToList();
        if (ranges.Count == 0) yield break;

        // The first number is the index of the first beat in the played measure m, the second the
        // last beat of the mark returned before.
        int first = 0, end = -1;
        // Source is the bar's index in the document, so a bar that is played twice returns its
        // marks twice.
        for (int m = 0; m < score.Measures.Count; first += score.BarOf(track, score.Measures[m++]).Beats.Count)
            foreach (var range in ranges.Where(r => r.FromBar == score.Measures[m].Source))
            {
                // A repeat or a jump in between cuts the mark off.
                int to = first, n = m;
                // Goes on only while the next measure played is also the next one in the document.
                for (; n + 1 < score.Measures.Count
                    && score.Measures[n].Source < range.ToBar
                    && score.Measures[n + 1].Source == score.Measures[n].Source + 1; n++)
                    to += score.BarOf(track, score.Measures[n]).Beats.Count;
                // With bars of 4 beats, a mark from [0, 2] to [1, 1] covers beats 2 to 5. If bar 0
                // is repeated before bar 1 follows, its first pass ends at beat 3, the last of
                // that bar.
                to += score.Measures[n].Source == range.ToBar ? range.ToBeat : score.BarOf(track, score.Measures[n]).Beats.Count - 1;
                // Marks of one kind can't overlap, which WriteRange relies on. After a mark that
                // ends at 5, one from 4 to 8 starts at 6, and one from 4 to 5 is dropped.
                int from = Math.Max(first + range.FromBeat, end + 1);
                if (to < from) continue;
                yield return (from, end = to, range.Value);
            }
    }

    /// <summary>Octaves that each beat is written below its sound.</summary>
    Dictionary<int, int> OctaveShifts(int track)
    {
        var shifts = new Dictionary<int, int>();
        // Beats outside a mark get no entry. The values 1 to 4 give shifts of 1, -1, 2 and -2.
        foreach (var (from, to, value) in RangesOf(track, RangeKind.Octave))
            for (int i = from; i <= to; i++) shifts[i] = value switch { 1 => 1, 2 => -1, 3 => 2, _ => -2 };
        return shifts;
    }

    void WriteRanges(TrackRender* track, int index)
    {
        WriteRange(
            RangeKind.Octave, track, index, ref track->octaveABRenderArr, ref track->octaveABRenderLength,
            ref track->octaveABWidthArr, ref track->octaveABWidthOffsetArr, ref track->hasOctaveAB);
        WriteRange(
            RangeKind.Crescendo, track, index, ref track->crescendoRenderArr, ref track->crescendoRenderLength,
            ref track->crescendoWidthArr, ref track->crescendoWidthOffsetArr, ref track->hasCrescendo);
        WriteRange(
            RangeKind.LetRing, track, index, ref track->letRingRenderArr, ref track->letRingRenderLength,
            ref track->letRingWidthArr, ref track->letRingWidthOffsetArr, ref track->hasLetRing);
        WriteRange(
            RangeKind.Vibrato, track, index, ref track->vibratoRenderArr, ref track->vibratoRenderLength,
            ref track->vibratoWidthArr, ref track->vibratoWidthOffsetArr, ref track->hasLetVibrato);
        WriteRange(
            RangeKind.Trill, track, index, ref track->trillRenderArr, ref track->trillRenderLength,
            ref track->trillWidthArr, ref track->trillWidthOffsetArr, ref track->hasTrill);
        // Slurs go into the fields named torus.
        WriteRange(
            RangeKind.Slur, track, index, ref track->torusRenderArr, ref track->torusRenderLength, ref track->torusWidthArr,
            ref track->torusWidthOffsetArr, ref track->hasTorus);
    }

    /// <summary>Marks and the gaps between them alternate, so that their offsets have no hole; the first record is always a gap.</summary>
    void WriteRange(RangeKind kind, TrackRender* track, int index, ref RangeRender* run, ref int count, ref float* widths,
        ref float* offsets, ref int hasMarks)
    {
        var records = new List<RangeRender>();
        // The first beat that no record covers yet.
        int next = 0;
        foreach (var (from, to, value) in RangesOf(index, kind))
        {
            // A mark on beat 0 still gets a gap before it, from 0 to -1 and with width 0. Marks
            // that touch later on have no record between them.
            if (from > next || records.Count == 0) Add(next, from - 1, 0);
            Add(from, to, value);
            next = to + 1;
            hasMarks = 1;
            for (int i = from; i <= to; i++) Mark(&track->beatRenderArr[i], kind, value);
        }
        // In 8 beats with a mark from 2 to 4, the records are 0 to 1, 2 to 4 and 5 to 7. Without
        // marks, one gap covers the whole track.
        if (next < track->beatRenderLength) Add(next, track->beatRenderLength - 1, 0);

        run = memory.Copy<RangeRender>(records.ToArray());
        count = records.Count;
        widths = memory.Copy<float>(records.Select(r => r.width).ToArray());
        offsets = memory.Copy<float>(records.Select(r => r.offsetWidth).ToArray());

        void Add(int from, int to, int value)
        {
            float width = 0;
            for (int i = from; i <= to; i++) width += track->beatWidthArr[i];
            // The count before adding is the record's own position. An empty gap would end before
            // it starts, so its end is raised to its start.
            records.Add(new()
            {
                value = (byte)value,
                index = records.Count,
                beatRenderStartIndex = from,
                beatRenderEndIndex = Math.Max(from, to),
                offsetWidth = track->beatWidthOffsetArr[from],
                width = width,
            });
        }
    }

    static void Mark(BeatRender* beat, RangeKind kind, int value)
    {
        if (kind == RangeKind.Octave) beat->octaveAB = (byte)value;
        if (kind == RangeKind.Slur) beat->isTorus = 1;
        // Value 1 grows louder and any other grows softer.
        if (kind == RangeKind.Crescendo && value == 1) beat->isCrescendo = 1;
        if (kind == RangeKind.Crescendo && value != 1) beat->isDiminendo = 1;
        // These marks are kept on the notes, so a beat without notes takes none of them.
        for (int i = 0; i < beat->length; i++)
        {
            if (kind == RangeKind.LetRing) beat->noteRenderArr[i].isLetRing = 1;
            if (kind == RangeKind.Trill) beat->noteRenderArr[i].trill = 1;
            if (kind == RangeKind.Vibrato && value == 1) beat->noteRenderArr[i].isLeftHandVibrato = 1;
            if (kind == RangeKind.Vibrato && value != 1) beat->noteRenderArr[i].isWideVibrato = 1;
        }
    }
}
