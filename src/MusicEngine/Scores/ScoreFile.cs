/*
 * Turns a file or a string into a ScoreDocument and refuses one whose parts do not fit together.
 * Read limits the size and decodes the bytes, Parse picks the JSON or the text reader, and Check
 * then walks the tracks, bars, voices and marks of the result. A refusal is a ScoreException,
 * which Read replaces with one that names the path.
 */
using System.Text;

namespace MusicEngine.Scores;

/// <summary>Reads a score in either of its forms and checks that it adds up.</summary>
public static class ScoreFile
{
    /// <summary>
    /// MaxTracks goes with the highest track index, 63, that ScoreJson accepts; a higher limit has
    /// to be raised in both places.
    /// </summary>
    const int MaxBytes = 16 << 20, MaxMeasures = 4000, MaxTracks = 64, MaxBeats = 400_000;

    public static ScoreDocument Read(string path)
    {
        try
        {
            if (new FileInfo(path).Length > MaxBytes) throw new ScoreException("it is larger than 16 MB");
            // The second argument makes invalid bytes throw instead of turning into replacement
            // characters.
            return Parse(new UTF8Encoding(false, true).GetString(File.ReadAllBytes(path)));
        }
        catch (Exception e) when (e is ScoreException or DecoderFallbackException or ArgumentException)
        {
            // Messages from deeper down are clauses without a full stop, because they are set into
            // this sentence behind the path.
            throw new ScoreException(
                $"The score {path} can't be read: {(e is ScoreException ? e.Message : "it is not a text in UTF-8")}.", e);
        }
    }

    /// <summary>JSON when it starts with a brace, else a text score.</summary>
    public static ScoreDocument Parse(string text)
    {
        string content = text.TrimStart('\uFEFF', ' ', '\t', '\r', '\n');
        // A text names the line of a fault, so blank ones before it count.
        var score = content.StartsWith('{') ? ScoreJson.Parse(content) : ScoreText.Parse(text);
        Check(score);
        return score;
    }

    /// <summary>Refuses what would break a layout or a player later.</summary>
    public static void Check(ScoreDocument score)
    {
        Demand(score.Measures.Count is > 0 and <= MaxMeasures, $"it has {score.Measures.Count} measures; 1 to {MaxMeasures} are possible");
        Demand(score.Tracks.Count is > 0 and <= MaxTracks, $"it has {score.Tracks.Count} tracks; 1 to {MaxTracks} are possible");
        Demand(score.LyricsTrack >= -1 && score.LyricsTrack < score.Tracks.Count, "its words belong to a track that does not exist");

        int beats = 0;
        for (int t = 0; t < score.Tracks.Count; t++)
        {
            var track = score.Tracks[t];
            // Equal counts let the loop below, and the marks after it, use one bar index for both
            // lists.
            Demand(track.Bars.Count == score.Measures.Count,
                $"track {t + 1} has {track.Bars.Count} bars for {score.Measures.Count} measures");
            for (int b = 0; b < track.Bars.Count; b++)
            {
                var bar = track.Bars[b];
                CheckBar(score.Measures[b], track, bar.Beats, $"track {t + 1}, bar {b + 1}");
                for (int v = 0; v < bar.Voices.Count; v++)
                    CheckBar(score.Measures[b], track, bar.Voices[v], $"track {t + 1}, bar {b + 1}, voice {v + 2}");
                beats += bar.Beats.Count + bar.Voices.Sum(v => v.Count);
                Demand(beats <= MaxBeats, $"it has more than {MaxBeats} beats");
            }
        }

        foreach (var range in score.Ranges)
        {
            // The order matters: track and bars are proven to exist before they serve as indexes
            // for the beat counts. FromBar needs no upper check of its own, since it is at most
            // ToBar. Beats are counted in the bar's main list, not in its further voices.
            bool isInside = range.Track >= 0 && range.Track < score.Tracks.Count && range.FromBar >= 0 && range.ToBar < score.Measures.Count
                && (range.FromBar, range.FromBeat).CompareTo((range.ToBar, range.ToBeat)) <= 0
                && range.FromBeat >= 0 && range.FromBeat < score.Tracks[range.Track].Bars[range.FromBar].Beats.Count
                && range.ToBeat >= 0 && range.ToBeat < score.Tracks[range.Track].Bars[range.ToBar].Beats.Count;
            Demand(isInside, $"a mark ({range.Kind}) covers beats that do not exist");
        }
    }

    static void CheckBar(Measure measure, Track track, List<Beat> beats, string where)
    {
        long ticks = 0;
        foreach (var beat in beats)
        {
            ticks += beat.Ticks;
            Demand(beat.Notes.Count <= 10, $"{where}: a beat has more than 10 notes");
            CheckNotes(beat.Notes);
            if (beat.Grace != null) CheckNotes(beat.Grace.Notes);
        }
        // The sum must match exactly, so a voice can't be left short. Grace notes add nothing of
        // their own to it.
        Demand(ticks == measure.Ticks,
            $"{where}: the notes last {Quarters(ticks)} quarters, but a {measure.Numerator}/{measure.Denominator} measure has {Quarters(measure.Ticks)}");

        void CheckNotes(List<Note> notes)
        {
            foreach (var note in notes)
            {
                Demand(track.Tuning == null || (note.String >= 1 && note.String <= track.Tuning.Length),
                    $"{where}: there is no string {note.String}");
                Demand(track.PitchOf(note) is >= 0 and <= 127, $"{where}: pitch {track.PitchOf(note)} is outside 0 to 127");
            }
        }
    }

    /// <summary>
    /// Three eighths give 1.5 and one quarter of a triplet gives 0.667, with a point in any
    /// culture.
    /// </summary>
    static string Quarters(long ticks) => FormattableString.Invariant($"{ticks * 4.0 / Beat.Whole:0.###}");
    /// <summary>
    /// The text is composed before the call even when the condition holds, so it must not index
    /// anything that the condition guards.
    /// </summary>
    static void Demand(bool holds, string otherwise) { if (!holds) throw new ScoreException(otherwise); }
}
