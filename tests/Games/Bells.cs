using com.quorble.MusicalNotation;
using MusicEngine.Audio;

namespace Games;

/// <summary>A child at the desk bells, with the sample tune: one measure of rest, then thirteen notes at 80 a minute.</summary>
public static class Bells
{
    const double Quarter = 0.75;
    static readonly string[] names = ["Do", "Re", "Mi", "Fa", "Sol", "La", "Ti", "Do_H"];
    static readonly int[] pitches = [84, 86, 88, 89, 91, 93, 95, 96];
    static readonly (int Quarters, int Bell)[] tune =
        [(4, 1), (5, 3), (6, 5), (8, 8), (9, 5), (10, 3), (12, 4), (13, 6), (14, 5), (15, 3), (16, 3), (17, 2), (18, 1)];

    public static MusicalNotationGameLayer Strip(this Child child) => child.Find("mnPractice/mnLayer").Get<MusicalNotationGameLayer>();

    public static void WaitForMusic(this Child child)
    {
        MusicalNotationGameLayer strip = child.Strip();
        child.WaitUntil(() => strip.IsRun == 1, "music");
    }

    /// <summary>The first notes with the right bell, the others with its neighbour.</summary>
    public static void TapBells(this Child child, int right = 13, double late = 0.02)
    {
        child.WaitForMusic();
        MusicalNotationGameLayer strip = child.Strip();
        foreach ((int index, (int quarters, int bell)) in tune.Index())
        {
            child.WaitUntil(() => strip.CurPlayTime >= quarters * Quarter + late, "beat");
            child.Tap("clocks/Clock_" + names[index < right ? bell - 1 : bell % 8]);
        }
    }

    /// <summary>From now on the microphone hears the tune; each note rings on into the next.</summary>
    /// <param name="sung">Notes that come two octaves lower, as written.</param>
    /// <param name="notes">Of another tune, with the length of its quarters.</param>
    public static void RingBells(
        this Child child, int semitones = 0, Range sung = default, (int Quarters, int Bell)[] notes = null, double quarter = Quarter,
        double late = 0)
    {
        child.WaitForMusic();
        var device = (ManualAudioDevice)AudioSystem.Device;
        double start = device.Seconds - child.Strip().CurPlayTime + 0.05 + late;
        (double At, double Hertz, bool IsSung)[] strokes =
            [.. (notes ?? tune).Select(note => (start + note.Quarters * quarter, HertzOf(pitches[note.Bell - 1] + semitones), false))];
        foreach (ref (double At, double Hertz, bool IsSung) note in strokes.AsSpan(sung))
            (note.Hertz, note.IsSung) = (note.Hertz / 4, true);
        device.Microphone = time =>
        {
            double sum = 0;
            foreach ((double at, double hertz, bool isSung) in strokes)
            {
                if (time - at is not (> 0 and < 2 and var since)) continue;
                // A voice holds its note and stops before the next.
                if (!isSung) sum += Stroke(hertz, since);
                else if (since < Quarter * 0.9) sum += 0.3 * Math.Sin(2 * Math.PI * hertz * since);
            }
            return (float)sum;
        };
    }

    public static double HertzOf(int pitch) => 440 * Math.Pow(2, (pitch - 69) / 12.0);
    public static double Stroke(double hertz, double since) => 0.4 * Math.Exp(-since * 3) * Math.Sin(2 * Math.PI * hertz * since);
}
