using System.Numerics;

namespace MusicEngine.Analysis;

/// <summary>
/// Tells a player's tones from the same ones out of the loudspeakers, also where nothing was learnt yet of how those sound in the
/// room: a room changes the strength of a tone, but hardly how it begins, trembles and fades. Who plays along does that otherwise.
/// </summary>
sealed class OwnTones
{
    const int Hop = OnsetDetector.Hop, Partials = 6;
    const float Highest = 5000;
    /// <summary>So many steps are compared, each with what came from the loudspeakers up to so many steps before it.</summary>
    const int Steps = 26, Latest = 12;
    /// <summary>Each step is heard through a window that reaches over so many further ones.</summary>
    const int Reach = 3;
    /// <summary>Samples that must be given of what is heard, and of what is played.</summary>
    public const int Heard = (Steps + Reach) * Hop, Played = Heard + (Latest - 1) * Hop;
    /// <summary>
    /// With more power than an unlearnt echo could have, what is left of a tone is
    /// the player's. In the first seconds of music it needs so many times more.
    /// </summary>
    const float MostLeftAtFirst = 8;

    readonly Complex[] rest = new Complex[Steps + Reach], echo = new Complex[Steps + Reach], played = new Complex[Steps + Reach + Latest - 1];

    /// <summary>How much of these tones can't have come from the loudspeakers, from 0 to 1.</summary>
    public double PlayersShare(ReadOnlySpan<float> tones, ReadOnlySpan<float> restNow, ReadOnlySpan<float> echoNow,
        ReadOnlySpan<float> playedNow, EchoCanceller cleaner)
    {
        Span<double> players = stackalloc double[Latest];
        players.Clear();
        double whole = 1e-12;
        foreach (float tone in tones)
            for (float hertz = tone; hertz < Math.Min(Highest, (Partials + 0.5f) * tone); hertz += tone)
            {
                Follow(restNow, hertz, rest);
                Follow(echoNow, hertz, echo);
                Follow(playedNow, hertz, played);
                double heard = 1e-12, loudestRest = 0;
                for (int i = 0; i < Steps; i++)
                {
                    heard += Power(rest[i] + echo[i]);
                    loudestRest = Math.Max(loudestRest, Power(rest[i]));
                }
                double weight = Math.Sqrt(heard);
                whole += weight;
                float mostLeft = cleaner.Inexperience > 0 ? MostLeftAtFirst : 1;
                bool isPlayers = loudestRest > mostLeft * Hop * Hop * cleaner.UnlearntAt(hertz);
                for (int late = 0; late < Latest; late++) players[late] += weight * (isPlayers ? 1 : 1 - Likeness(late, heard, cleaner.MostGain));
            }
        double least = whole;
        foreach (double share in players) least = Math.Min(least, share);
        return least / whole;
    }

    /// <summary>How well what was played explains a tone that comes so many steps later: from 0 to 1.</summary>
    double Likeness(int late, double heard, double mostGain)
    {
        Complex alike = 0;
        double sounded = 0;
        for (int i = 0; i < Steps; i++)
        {
            Complex own = played[i + Latest - 1 - late];
            alike += Complex.Conjugate(own) * (rest[i] + echo[i]);
            sounded += Power(own);
        }
        return Power(alike) / (heard * Math.Max(sounded, heard / mostGain));
    }

    static double Power(Complex value) => value.Real * value.Real + value.Imaginary * value.Imaginary;

    /// <summary>How strong the tone is in each step, and how far it has turned.</summary>
    static void Follow(ReadOnlySpan<float> sound, float hertz, Complex[] into)
    {
        const double Outer = 0.15, Inner = 0.85;
        Complex turn = Complex.FromPolarCoordinates(1, -2 * Math.PI * hertz / Analyser.Rate), at = 1;
        for (int step = 0; step < into.Length; step++)
        {
            into[step] = 0;
            foreach (float sample in sound.Slice(step * Hop, Hop))
            {
                into[step] += sample * at;
                at *= turn;
            }
        }
        for (int step = 0; step + Reach < into.Length; step++)
            into[step] = Outer * (into[step] + into[step + 3]) + Inner * (into[step + 1] + into[step + 2]);
    }
}
