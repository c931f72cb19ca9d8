using MusicEngine.Scores;

namespace MusicEngine.Synth;

public enum NoteEventKind : byte { Off, On, Click }

/// <summary>One thing to do at a time of a score, in seconds from its start.</summary>
public struct NoteEvent
{
    public double Time;
    public NoteEventKind Kind;
    /// <summary>Where it sounds; <see cref="Track"/> and <see cref="Voice"/> say where it is written.</summary>
    public short Channel;
    public short Track;
    public byte Voice, Key, Velocity;
}

/// <summary>
/// Turns a score into notes with a beginning and an end: ties, strums, slides, muted strings, grace notes and the metronome.
/// </summary>
public sealed class ScoreEvents
{
    const double Strum = 0.072, ShortStrum = 0.048, Passing = 0.005, Grace = 0.07, RingOn = 0.12, HarmonicLength = 0.5;

    static readonly int[] velocities = [80, 25, 38, 52, 66, 80, 95, 110, 127];
    readonly PlayedScore score;
    readonly bool[] stopsAtNextBeat;
    readonly List<NoteEvent> events = [];
    int track, voice;

    /// <summary>Channels after those of the tracks: the metronome, muted strings and harmonics.</summary>
    public static int Metronome(PlayedScore score) => score.Document.Tracks.Count;
    public static int DeadNotes(PlayedScore score) => score.Document.Tracks.Count + 1;
    public static int Harmonics(PlayedScore score) => score.Document.Tracks.Count + 2;

    ScoreEvents(PlayedScore score, bool[] stopsAtNextBeat) => (this.score, this.stopsAtNextBeat) = (score, stopsAtNextBeat);

    /// <param name="stopsAtNextBeat">By track: sounds that end with their beat whatever they are.</param>
    public static NoteEvent[] Of(PlayedScore score, bool[] stopsAtNextBeat = null)
    {
        var maker = new ScoreEvents(score, stopsAtNextBeat);
        for (maker.track = 0; maker.track < score.Document.Tracks.Count; maker.track++)
            for (maker.voice = 0; maker.voice < 4; maker.voice++) maker.AddVoice();
        maker.AddClicks();
        // Where one note ends and the same key begins again, the end comes first.
        return [.. maker.events.OrderBy(e => e.Time).ThenBy(e => e.Kind)];
    }

    void AddClicks()
    {
        foreach (var played in score.Measures)
            for (int i = 0; i < played.Measure.Numerator; i++)
                events.Add(new()
                {
                    Time = played.Start + played.Measure.Seconds(played.Measure.Ticks * i / played.Measure.Numerator),
                    Kind = NoteEventKind.Click,
                    Channel = (short)Metronome(score),
                    Track = (short)Metronome(score),
                    Key = (byte)(i == 0 ? 84 : 77),
                    Velocity = (byte)(i == 0 ? 105 : 80),
                });
    }

    readonly record struct PlayedBeat(Beat Beat, double Start, double Length);

    void AddVoice()
    {
        var beats = new List<PlayedBeat>();
        foreach (var played in score.Measures)
        {
            var bar = score.BarOf(track, played);
            var line = voice == 0 ? bar.Beats : voice <= bar.Voices.Count ? bar.Voices[voice - 1] : null;
            // A voice that pauses for a measure must not tie across it.
            if (line == null) { if (beats.Count > 0 && !beats[^1].Beat.IsRest) beats.Add(new(new(), played.Start, 0)); continue; }
            long at = 0;
            foreach (var beat in line)
            {
                beats.Add(new(beat, played.Start + played.Measure.Seconds(at), played.Measure.Seconds(beat.Ticks)));
                at += beat.Ticks;
            }
        }
        for (int i = 0; i < beats.Count; i++) AddBeat(beats, i);
    }

    Track Written => score.Document.Tracks[track];
    bool IsPlucked => Written.Tuning != null;

    void AddBeat(List<PlayedBeat> beats, int index)
    {
        var (beat, start, length) = beats[index];
        if (beat.IsRest) return;

        bool isShort = beat.Notes.Exists(n => n.Staccato);
        int stroke = beat.DownStroke > 0 ? beat.DownStroke : beat.UpStroke, place = 0;
        double step = stroke == 0 ? 0 : (stroke < 17 ? length : isShort ? ShortStrum : Strum) / beat.Notes.Count;
        // An arrow up, as the tablature draws it, begins at the last string, the deepest.
        IEnumerable<Note> order = stroke == 0 ? beat.Notes
            : beat.DownStroke > 0 ? beat.Notes.OrderBy(n => n.String).ThenByDescending(n => n.Pitch)
            : beat.Notes.OrderByDescending(n => n.String).ThenBy(n => n.Pitch);
        foreach (var note in order)
        {
            double on = start + step * place++;
            if (note.Tied && index > 0 && beats[index - 1].Beat.Notes.Exists(n => Written.PitchOf(n) == Written.PitchOf(note))) continue;
            AddNote(beats, index, note, on, isShort && stroke >= 17 ? start + ShortStrum : double.NaN);
        }
        if (beat.Grace != null) AddGrace(beat.Grace, start, length);
    }

    void AddNote(List<PlayedBeat> beats, int index, Note note, double on, double off)
    {
        int pitch = Written.PitchOf(note), last = index, velocity = Velocity(beats, index, note);
        while (last + 1 < beats.Count && beats[last + 1].Beat.Notes.Find(n => n.Tied && Written.PitchOf(n) == pitch) != null) last++;
        double end = beats[last].Start + beats[last].Length;

        if (note.Dead) { Add(DeadNotes(score), pitch, velocity / 2, on, Math.Min(end, on + HarmonicLength)); return; }
        if (note.Harmonic != 0) { Add(Harmonics(score), pitch, velocity, on, on + HarmonicLength); return; }
        if (note.Slide is 1 or 2) AddSlide(beats, index, note, pitch, velocity, end);
        if (note.Tremolo > 0)
        {
            double each =
                (end - on)
                / Math.Max(1, Math.Round((end - on) / (beats[index].Length * beats[index].Beat.Duration / note.Tremolo)));
            for (double at = on; at < end - each / 2; at += each) Add(track, pitch, velocity, at, at + each);
            return;
        }
        if (note.Staccato) end = on + (end - on) / 2;
        Add(track, pitch, velocity, on, double.IsNaN(off) ? OffTime(note, end) : off);
    }

    /// <summary>Bells, drums and plucked sounds die away by themselves; strings of one instrument stop with the next beat.</summary>
    double OffTime(Note note, double end)
    {
        if (stopsAtNextBeat != null && stopsAtNextBeat[track]) return end;
        if (note.LetRing) return end + 2;
        if (IsPlucked || Sustains(Written.Program)) return end;
        return Written.Program < 8 ? end + RingOn : end + 2;
    }

    /// <summary>Programs that sound for as long as the key is held.</summary>
    public static bool Sustains(int program) => program is >= 16 and <= 23 or 26 or 29 or 30 or >= 38 and <= 44 or >= 48
        and <= 54 or >= 56 and <= 92 or 94 or 95 or 97 or 99
        or >= 101 and <= 103 or >= 109 and <= 111 or >= 124 and <= 126;

    static int Velocity(List<PlayedBeat> beats, int index, Note note)
    {
        double velocity = velocities[note.Dynamic] + (note.Accent ? 15 : 0) + (note.HeavyAccent ? 25 : 0) - (note.Ghost ? 25 : 0);
        // The second note of a slide or a hammer-on is not plucked again.
        var before = index > 0 && note.String > 0 ? beats[index - 1].Beat.Notes.Find(n => n.String == note.String) : null;
        if (before != null && (before.Slide is 1 or 2 || (before.Hammer && before.Fret < note.Fret))) velocity *= 0.9;
        return (int)Math.Clamp(velocity, 1, 127);
    }

    /// <summary>The frets between two notes are brushed just before the second.</summary>
    void AddSlide(List<PlayedBeat> beats, int index, Note note, int pitch, int velocity, double end)
    {
        var target = index + 1 < beats.Count ? beats[index + 1].Beat.Notes.Find(n => n.String == note.String) : null;
        if (target == null) return;
        int distance = Written.PitchOf(target) - pitch;
        for (int i = 1; i < Math.Abs(distance); i++)
        {
            double at = end - Passing * (Math.Abs(distance) - i);
            Add(track, pitch + i * Math.Sign(distance), (int)(velocity * 0.7), at, at + Passing);
        }
    }

    void AddGrace(Grace grace, double start, double length)
    {
        double on = grace.AtEnd ? start + length - Grace : Math.Max(0, start - Grace);
        foreach (var note in grace.Notes) Add(track, Written.PitchOf(note), (int)(velocities[note.Dynamic] * 0.8), on, on + Grace);
    }

    void Add(int channel, int pitch, int velocity, double on, double off)
    {
        var note = new NoteEvent
        {
            Time = on,
            Kind = NoteEventKind.On,
            Channel = (short)channel,
            Track = (short)track,
            Voice = (byte)voice,
            Key = (byte)pitch,
            Velocity = (byte)Math.Clamp(velocity, 1, 127)
        };
        events.Add(note);
        events.Add(note with { Time = Math.Max(off, on + 0.02), Kind = NoteEventKind.Off });
    }
}
