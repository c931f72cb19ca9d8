using Games;
using MusicEngine.Audio;

namespace Fair;

/// <summary>Voices and bells for the microphone. Several tones may sound at once.</summary>
/// <param name="loudness">By the seconds since a tone began, and its length.</param>
sealed class MadeSound(Func<double, double, double> loudness)
{
    /// <summary>Seconds that any tone needs to end.</summary>
    const double Ringing = 3;

    static ManualAudioDevice Device => (ManualAudioDevice)AudioSystem.Device;
    readonly List<(double Start, double Length, double Hertz)> tones = [];

    public static MadeSound Bell => new((since, _) => 0.4 * Math.Exp(-3 * since));

    /// <summary>Begins and ends softly, with a breath before the next note.</summary>
    public static MadeSound Voice => new((since, length) => 0.2 * Math.Clamp(Math.Min(since / 0.01, (0.9 * length - since) / 0.02), 0, 1));

    public void Sound(IEnumerable<int> pitches, double length)
    {
        double now = Device.Seconds;
        tones.RemoveAll(tone => tone.Start + Math.Max(tone.Length, Ringing) < now);
        tones.AddRange(pitches.Select(pitch => (now, length, Bells.HertzOf(pitch))));
        (double Start, double Length, double Hertz)[] heard = [.. tones];
        Device.Microphone = time => (float)heard.Sum(tone =>
        {
            double since = time - tone.Start, turn = 2 * Math.PI * tone.Hertz * since;
            return since < 0 ? 0 : loudness(since, tone.Length) * (Math.Sin(turn) + 0.3 * Math.Sin(2 * turn));
        });
    }

    /// <summary>Each note when the score has come to it. Nothing when the child is silent.</summary>
    /// <param name="clock">Seconds of the score; null while it does not run.</param>
    public void Follow(FairRound round, Func<double?> clock, Func<FairNote, IEnumerable<int>> pitches)
    {
        round.Child.WaitUntil(() => clock() != null, "music", 40);
        if (round.Manner == Manner.Silent) return;
        foreach (FairNote note in round.Notes)
        {
            round.Child.WaitUntil(() => clock() is not { } now || now >= note.At - 0.5 / 60, "note");
            Sound(pitches(note), note.Length);
        }
    }
}
