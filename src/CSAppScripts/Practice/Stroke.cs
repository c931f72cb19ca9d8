using com.quorble.BGT.structs;

namespace CSAppScripts;

/// <summary>
/// What a score asks for at one moment: all notes that begin together. Rests ask for nothing, and a note that is only held on belongs to
/// the stroke that began it.
/// </summary>
/// <param name="Time">Seconds from the start of the score.</param>
/// <param name="Length">Seconds until the last of the notes ends, those that are tied to them included.</param>
/// <param name="Pitches">Of the notes that are struck, each once; those that another note of the chord holds on are left out.</param>
/// <param name="Beats">The beats that it came from:
/// first those that begin it, then those that hold it on. All of them share its result.</param>
public sealed record Stroke(float Time, float Length, int[] Pitches, (int Track, int Beat)[] Beats)
{
    /// <summary>Notes of two hands that lie no further apart begin together.</summary>
    const float Together = 0.001f;

    /// <summary>The track of the hand that plays it; with both hands that of the first.</summary>
    public int Track => Beats[0].Track;
    /// <summary>The beat that begins it.</summary>
    public int Beat => Beats[0].Beat;
    public float End => Time + Length;

    /// <summary>The strokes of one track, in the order of their times.</summary>
    public static Stroke[] Of(in TrackRender track, int trackIndex = 0)
    {
        var strokes = new List<Stroke>();
        for (int i = 0; i < track.beatRenderLength; i++)
        {
            ref BeatRender beat = ref track.beatRenderArr[i];
            if (beat.isEmpty == 1) continue;
            if (!IsTied(track, i))
            {
                strokes.Add(new Stroke(beat.beatOffsetTime, beat.beatTime, StruckPitches(beat), [(trackIndex, i)]));
                continue;
            }
            Stroke held = strokes[^1];
            strokes[^1] = held with { Length = beat.beatOffsetTime + beat.beatTime - held.Time, Beats = [.. held.Beats, (trackIndex, i)] };
        }
        return [.. strokes];
    }

    /// <summary>The strokes of several tracks as one player has them: what both hands begin together is one stroke.</summary>
    public static Stroke[] Of(TrackRender[] score, params int[] tracks)
    {
        var strokes = new List<Stroke>();
        foreach (Stroke stroke in tracks.SelectMany(track => Of(score[track], track)).OrderBy(stroke => stroke.Time))
        {
            if (strokes.Count > 0 && stroke.Time - strokes[^1].Time < Together) strokes[^1] = strokes[^1].With(stroke);
            else strokes.Add(stroke);
        }
        return [.. strokes];
    }

    /// <summary>The beat only holds on what the one before it began.</summary>
    public static bool IsTied(in TrackRender track, int beat) =>
        beat > 0 && beat < track.beatRenderLength && UtilTools.isTieBeatRender(track.beatRenderArr[beat], track.beatRenderArr[beat - 1]);

    /// <summary>The last of the beats that hold this one on; the beat itself when none does.</summary>
    public static int LastBeatOf(in TrackRender track, int beat)
    {
        while (IsTied(track, beat + 1)) beat++;
        return beat;
    }

    Stroke With(Stroke other) => new(
        Time,
        MathF.Max(Length, other.Length),
        [.. Pitches.Union(other.Pitches)],
        [Beats[0], other.Beats[0], .. Beats[1..], .. other.Beats[1..]]);

    static int[] StruckPitches(in BeatRender beat) => [.. StruckOf(beat, beat.pitchArr ?? []).Distinct()];

    /// <summary>Nothing of the beat is struck: all its notes are held on.</summary>
    public static bool IsHeld(in BeatRender beat) => beat.noteRenderArr is { Length: > 0 } notes && notes.All(note => note.isTied == 1);

    /// <summary>No string rings: the hand lies on all that are struck.</summary>
    public static bool IsMuted(in BeatRender beat) => beat.noteRenderArr is { Length: > 0 } notes && notes.All(note => note.isDead == 1);

    /// <summary>There is nothing to hear: muted strings are passed over like a rest.</summary>
    public static bool IsSilent(in BeatRender beat) => beat.isEmpty == 1 || IsMuted(beat);

    /// <summary>What a list says of the notes of a beat that are struck; of all when all are only held on.</summary>
    /// <param name="each">Entries of the list for one note.</param>
    public static int[] StruckOf(in BeatRender beat, int[] list, int each = 1)
    {
        NoteRender[] notes = beat.noteRenderArr ?? [];
        if (!notes.Any(note => note.isTied == 1) || IsHeld(beat)) return list;
        return [.. list.Where((_, i) => i / each >= notes.Length || notes[i / each].isTied != 1)];
    }
}
