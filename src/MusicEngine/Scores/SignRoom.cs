namespace MusicEngine.Scores;

/// <summary>
/// How many staff spaces the steps of a measure need so that accidentals, grace notes and flags touch neither a neighbour nor the bar line.
/// Steps without such signs ask for nothing: plain music keeps the even spacing that its time gives it.
/// </summary>
sealed class SignRoom
{
    const float Head = 1.2f, Flag = 1.1f, Dot = 0.8f, Accidental = 1.2f, GraceNote = 1.5f, Arpeggio = 1, Air = 0.4f, BarLine = 0.9f;

    /// <summary>By step: what stands left of its heads, and what reaches right beyond a plain head.</summary>
    readonly float[] ahead, behind;
    /// <summary>By step: two heads on neighbouring steps, of which one may stand left of its place.</summary>
    readonly bool[] seconds;
    bool endsWithFlag;

    public SignRoom(PlayedScore score, int[] tracks, Func<int, bool> isVoiceShown, PlayedMeasure measure, long[] starts)
    {
        (ahead, behind, seconds) = (new float[starts.Length], new float[starts.Length], new bool[starts.Length]);
        foreach (int index in tracks)
        {
            Track track = score.Document.Tracks[index];
            // Frets and drum heads have no accidentals.
            if (track.Tuning != null || track.IsDrums) continue;
            Bar bar = score.BarOf(index, measure);
            var written = new Dictionary<int, int>();
            Add(bar.Beats, measure.Measure, score.Groups.GetValueOrDefault(bar), starts, written);
            for (int v = 0; v < bar.Voices.Count; v++) if (isVoiceShown(v)) Add(bar.Voices[v], measure.Measure, null, starts, written);
        }
    }

    public float OfStep(int step)
    {
        if (step + 1 == ahead.Length) return endsWithFlag ? Head + behind[step] + BarLine + Air : 0;
        if (ahead[step + 1] > 0) return Head + behind[step] + Air + ahead[step + 1];
        return seconds[step + 1] && behind[step] > 0 ? Head + behind[step] + Air + Head : 0;
    }

    /// <summary>For the last step of the measure before this one.</summary>
    public float OverBarLine(SignRoom before) => ahead[0] > 0 ? Head + before.behind[^1] + BarLine + Air + ahead[0] : 0;

    void Add(List<Beat> beats, Measure measure, int[] askedGroups, long[] starts, Dictionary<int, int> written)
    {
        long at = 0;
        int b = 0;
        foreach (int size in Beams.Group(beats, measure, askedGroups))
        {
            for (int end = b + size; b < end; at += beats[b++].Ticks)
            {
                Beat beat = beats[b];
                int step = Array.BinarySearch(starts, at);
                bool hasFlag = size == 1 && beat.Duration >= 8 && !beat.IsRest;
                (int columns, bool hasSecond) = Signs(beat, measure.Fifths, written);
                float second = hasSecond ? Head : 0, grace = beat.Grace is { AtEnd: false } ? GraceNote : 0;
                ahead[step] = Math.Max(ahead[step],
                    (columns > 0 ? columns * Accidental + second : 0) + grace + (beat.Arpeggio > 0 ? Arpeggio : 0));
                behind[step] = Math.Max(behind[step], Math.Max(hasFlag ? Flag : 0, second) + beat.Dots * Dot);
                seconds[step] |= hasSecond;
                endsWithFlag |= hasFlag && step == starts.Length - 1;
            }
        }
    }

    /// <summary>How many accidentals stand side by side before a beat, and whether two of its heads do.</summary>
    static (int Columns, bool HasSecond) Signs(Beat beat, int fifths, Dictionary<int, int> written)
    {
        List<int> lowest = null;
        (int above, bool hasSecond) = (int.MaxValue, false);
        IEnumerable<Note> fromTop = beat.Notes.Count > 1 ? beat.Notes.OrderByDescending(note => note.Pitch) : beat.Notes;
        foreach (Note note in fromTop)
        {
            var spelling = Spelling.Of(note.Pitch, fifths, note.Accidental);
            hasSecond |= above - spelling.Step <= 1;
            above = spelling.Step;
            if (note.Tied || !spelling.IsNewIn(written, fifths)) continue;
            int column = (lowest ??= []).FindIndex(step => step - above >= 6);
            if (column < 0) lowest.Add(above);
            else lowest[column] = above;
        }
        return (lowest?.Count ?? 0, hasSecond);
    }
}
