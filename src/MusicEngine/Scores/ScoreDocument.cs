namespace MusicEngine.Scores;

/// <summary>A score as it is printed: measures shared by all tracks, and per track what is played in each of them.</summary>
public sealed class ScoreDocument
{
    public string Title = "", Subtitle = "", Interpreter = "", Album = "", Author = "", Copyright = "", TabAuthor = "", Info = "";
    /// <summary>The track that carries the sung words, or -1.</summary>
    public int LyricsTrack = -1;
    public List<Measure> Measures = [];
    public List<Track> Tracks = [];
    public List<BeatRange> Ranges = [];

    public string Lyrics =>
        LyricsTrack < 0
            ? ""
            : string.Join(' ', Tracks[LyricsTrack].Bars.SelectMany(b => b.Beats).Select(b => b.Lyric).Where(l => l != null));
}

public sealed class Measure
{
    public int Numerator = 4, Denominator = 4;
    /// <summary>Quarter notes a minute.</summary>
    public int Tempo = 100;
    /// <summary>20 + accidentals for major, 10 + accidentals for minor, negative for flats: C major 20, G major 21, D minor -11.</summary>
    public int Key = 20;
    public bool RepeatStart;
    /// <summary>How often the section that ends here is played in all; 0 when none ends.</summary>
    public int RepeatEnd;
    /// <summary>The passes of a repeat in which this measure is played; null for all.</summary>
    public int[] Voltas;
    /// <summary>1 Fine, 2 Segno, 3 second Segno, 4 Coda, 5 second Coda.</summary>
    public int[] JumpStarts;
    /// <summary>
    /// 1 from the start, 2 Segno, 3 second Segno, 4 to the Coda, 5 to the second
    /// Coda; 1x al Coda, 2x al second Coda, 3x al Fine.
    /// </summary>
    public int[] JumpEnds;

    public long Ticks => Numerator * Beat.Whole / Denominator;
    public double Seconds(long ticks) => ticks * 240.0 / Beat.Whole / Tempo;
    /// <summary>Sharps of the key signature, negative for flats.</summary>
    public int Fifths => Math.Sign(Key) * (Math.Abs(Key) % 10);
    public Measure Copy() => new() { Numerator = Numerator, Denominator = Denominator, Tempo = Tempo, Key = Key };
}

public sealed class Track
{
    public string Name = "";
    /// <summary>General MIDI program from 0; 118 is a drum kit.</summary>
    public int Program, Bank, Volume = 100;
    /// <summary>Pitches of the open strings, string 1 first; null for instruments without frets.</summary>
    public int[] Tuning;
    public int Capo;
    /// <summary>1 marks the staves of a piano part.</summary>
    public int Part;
    /// <summary>Its first clef is written in the score, and not <see cref="UsualClef"/>.</summary>
    public bool NamesClef;
    public List<Bar> Bars = [];

    public bool IsDrums => Program == 118;
    /// <summary>Of a track that names none: 2 for a bass, a cello or a double bass, 3 for a viola, else 1.</summary>
    public int UsualClef => (Program, Tuning?.Length) switch
    {
        ( >= 32 and <= 39, >= 4 and <= 7) => 2,
        (41, 4) => 3,
        (42 or 43, 4) => 2,
        _ => 1,
    };
    public int PitchOf(Note note) => Tuning == null ? note.Pitch : Tuning[note.String - 1] + note.Fret + Capo;
}

public sealed class Bar
{
    /// <summary>1 treble, 2 bass, 3 alto, 4 tenor.</summary>
    public int Clef = 1;
    public List<Beat> Beats = [];
    /// <summary>Up to three further voices, each as long as the measure.</summary>
    public List<List<Beat>> Voices = [];
}

/// <summary>Notes that sound together, or a rest when there are none.</summary>
public sealed class Beat
{
    /// <summary>A whole note in ticks. Every allowed duration, dot and tuplet is a whole number of them.</summary>
    public const long Whole = 2048L * 8 * 45045;

    /// <summary>1 whole, 2 half, 4 quarter ... 512.</summary>
    public int Duration = 4, Dots;
    /// <summary>Tuplet notes in the time of <see cref="TupletSpan"/>; 0 for none.</summary>
    public int Tuplet, TupletSpan;
    public List<Note> Notes = [];
    public string Lyric, Text;
    public ChordShape Chord;
    /// <summary>1 to 16 spread notes, 17 and more a strum; 0 for none.</summary>
    public int UpStroke, DownStroke;
    /// <summary>1 a wavy line played upwards, 2 downwards.</summary>
    public int Arpeggio;
    public bool Fermata, Tenuto, Breath, Tapping, Rasgueado, PedalStart, PedalStop;
    public Grace Grace;

    public bool IsRest => Notes.Count == 0;

    public long Ticks
    {
        get
        {
            long ticks = Whole / Duration;
            if (Dots == 1) ticks = ticks * 3 / 2;
            if (Dots == 2) ticks = ticks * 7 / 4;
            return Tuplet == 0 ? ticks : ticks * TupletSpan / Tuplet;
        }
    }
}

/// <summary>Short notes before the beat, or at its end.</summary>
public sealed class Grace
{
    public int Duration = 8;
    public bool AtEnd;
    public List<Note> Notes = [];
}

public sealed class Note
{
    /// <summary>MIDI pitch on a track without frets.</summary>
    public int Pitch;
    /// <summary>From 1, on a track with frets.</summary>
    public int String, Fret;
    /// <summary>1 written with a sharp, -1 with a flat, 0 as the key suggests.</summary>
    public int Accidental;
    /// <summary>1 ppp ... 5 mf ... 8 fff.</summary>
    public int Dynamic = 5;
    /// <summary>Holds the same note of the beat before.</summary>
    public bool Tied;
    public bool Staccato, Accent, HeavyAccent, Ghost, Dead, PalmMute, Hammer, LetRing;
    /// <summary>1 and 2 slide to the next beat, 4 and 8 into the note, 16 and 32 out of it.</summary>
    public int Slide;
    public int Harmonic, Bend;
    /// <summary>8, 16 or 32 for quick repeats.</summary>
    public int Tremolo;
    /// <summary>As a drum's finger; any other finger there means the left hand.</summary>
    public const int RightHand = -2;
    /// <summary>Thumb 0 to little finger 4; -1 when not given.</summary>
    public int Finger = -1;
}

public sealed class ChordShape
{
    public string Name;
    public int BaseFret = 1;
    /// <summary>One for each string: -1 muted, 0 open.</summary>
    public int[] Frets, Fingers;
}

public enum RangeKind { Octave, Crescendo, LetRing, Vibrato, Trill, Slur }

/// <summary>A mark from one beat to another of a track, both included.</summary>
public sealed class BeatRange
{
    public int Track;
    public RangeKind Kind;
    /// <summary>Octave: 1 8va, 2 8vb, 3 15ma, 4 15mb. Crescendo: 1 louder, 2 softer. Otherwise 1 or 2 for the strength.</summary>
    public int Value = 1;
    public int FromBar, FromBeat, ToBar, ToBeat;
}
