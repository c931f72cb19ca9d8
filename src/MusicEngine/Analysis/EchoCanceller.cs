using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace MusicEngine.Analysis;

/// <summary>
/// Learns, while it works, how the loudspeakers sound in the microphone, and takes that out of what is heard. It keeps count of
/// how unsure it is of each piece of that path (a Kalman filter): it learns fast at first, and little while the player is loud.
/// </summary>
public sealed class EchoCanceller
{
    public const int Block = OnsetDetector.Hop;
    /// <summary>An echo may last so many blocks: 224 ms from loudspeaker to microphone, with the room's answer.</summary>
    const int Parts = 28;
    const int Bins = Block + 1, Row = (Bins + 15) / 16 * 16;
    /// <summary>The power that a piece of the path may have before anything was heard; later pieces have less.</summary>
    const float FirstDoubt = 0.15f, DoubtFall = 0.9f;
    /// <summary>Each block makes it less sure by this share of what it has learnt, and of the first doubt: rooms change.</summary>
    const float Drift = 0.001f, Forgetting = 0.0001f;
    /// <summary>Where next to nothing is played, what is learnt may be wrong by far, and must not make it ever bolder.</summary>
    const float MostDoubt = 4;
    /// <summary>The direct sound tells of the path up to 12 kHz. Then only this share of the first doubt is left.</summary>
    const int FirstUntold = 192;
    const float DoubtOfTold = 0.25f;
    /// <summary>Blocks of music resemble each other, so each teaches only this share of what a block of noise would.</summary>
    const float Lesson = 0.35f;
    /// <summary>
    /// The player's power is remembered by this share a block, and feared so many times: the player plays the same notes.
    /// </summary>
    const float Memory = 0.8f, Caution = 5;
    /// <summary>For a recording so many times, or who plays along would pass for an echo of the music and get thin.</summary>
    const float RecordingCaution = 1000;
    /// <summary>An echo with so many times the power of all that is heard is not there.</summary>
    const float Unheard = 10;
    /// <summary>Below this amplitude nothing is played.</summary>
    const float Silent = 1e-4f;
    /// <summary>After so many blocks without a sound nobody knows how far the two devices' clocks have gone apart.</summary>
    const int LongestRest = 15 * Analyser.Rate / Block;
    /// <summary>An echo may be so many times as strong as the doubt expects.</summary>
    const float MostLeft = 4;
    /// <summary>Loudspeakers and rooms favour some tones: those have up to so many times the power that the direct sound tells of.</summary>
    const float OverDirect = 50;
    /// <summary>
    /// What is new in the rest is no player's beat where the likeliest direct sound, taken out alone, leaves less than this share of it.
    /// </summary>
    const float LeastBeside = 0.4f;

    /// <summary>Rests of the echo, and the player, are remembered by this share a block, since a pitch is read from several.</summary>
    const float RestMemory = 0.7f, PlayersMemory = 0.9f, LatelyMemory = 0.99f, UnlearntMemory = 0.98f;
    /// <summary>
    /// A steady rest seldom has more than this share of the power that the doubt allows for. In a
    /// block's spectrum a tone of amplitude 1 has the other factor.
    /// </summary>
    const float LikelyRest = 0.02f, PowerOfTone = Block * Block / 4f;

    /// <summary>Where loudspeaker and microphone have clocks of their own the path slides, and high tones feel that first.</summary>
    static readonly float[] drifts = [.. Enumerable.Range(0, Row).Select(bin => Drift * (1 + bin / 4f))];

    readonly Fft fft = new(2 * Block);
    readonly float[][] playedRe = Rows(), playedIm = Rows(), pathRe = Rows(), pathIm = Rows(), doubt = Rows();
    /// <summary>For each bin: the power of the echo that may be left, that of the player, and one over both.</summary>
    readonly float[] left = new float[Row], player = new float[Row], weight = new float[Row];
    readonly float[] re = new float[Row], im = new float[Row], echoRe = new float[Row], echoIm = new float[Row];
    readonly float[] rests = new float[Row], unlearnt = new float[Row];
    /// <summary>
    /// For each bin the usual power of the rest, and of what the likeliest direct
    /// sound leaves: noise, hum, the room's answer, and a player's tone that rings on.
    /// </summary>
    readonly float[] usualRest = new float[Row], usualBeside = new float[Row];
    readonly float[] samples = new float[2 * Block], lastPlayed = new float[Block];
    /// <summary>Null when it has been found.</summary>
    DirectSound direct = new(Parts, Row);
    int newest, shortened, silentBlocks = Parts, soundingBlocks;
    float heardLately, restLately;

    /// <summary>
    /// In a recording the player is to stay whole, even with a rest of the echo. Nothing is
    /// taken out before the direct sound was found, and so never with headphones.
    /// </summary>
    public bool IsForRecording { get; init; }

    /// <summary>What it has learnt is wrong: a recording gets louder by it, and not only in a pause, or nothing was played for long.</summary>
    public bool IsLost => IsForRecording ? restLately > 1.5f * heardLately + 2 : silentBlocks > LongestRest;

    /// <summary>Of what was left of the last block: the share that no echo still unlearnt can explain.</summary>
    public float PlayersShare { get; private set; }

    /// <summary>The amplitude, in the last moments, of what no echo still unlearnt can explain.</summary>
    public float PlayersAmplitude { get; private set; }

    /// <summary>The power that a tone may have had lately and still be a rest of the echo.</summary>
    public float RestAt(float hertz) => MostAt(hertz, rests);

    /// <summary>The power that a tone may have had since it began and still be an echo that is not learnt yet.</summary>
    public float UnlearntAt(float hertz) => MostAt(hertz, unlearnt) / PowerOfTone;

    static float MostAt(float hertz, float[] powers)
    {
        int bin = Math.Min((int)(hertz * 2 * Block / Analyser.Rate), Bins - 2);
        return Math.Max(powers[bin], powers[bin + 1]);
    }

    /// <summary>
    /// An echo has no more than so many times the power that was played. With headphones
    /// that is next to nothing, as soon as half a second was played and not heard.
    /// </summary>
    public float MostGain { get; private set; } = 10;

    /// <summary>
    /// 1 before anything was played, and 0 after eight seconds of music. Until then more may
    /// be left of a tone that is new to it than it expects.
    /// </summary>
    public float Inexperience => Math.Max(0, 1 - soundingBlocks / (8f * Analyser.Rate / Block));

    /// <summary>By how many samples the echo came later than it was learnt; near 0 when too little of it was heard to tell.</summary>
    public float Slip { get; private set; }

    public EchoCanceller()
    {
        for (int p = 0; p < Parts; p++) Array.Fill(doubt[p], FirstDoubtOf(p));
    }

    static float[][] Rows() => [.. Enumerable.Range(0, Parts).Select(_ => new float[Row])];

    /// <summary>The direct sound comes within the first 80 ms.</summary>
    static float FirstDoubtOf(int part) => FirstDoubt * MathF.Pow(DoubtFall, Math.Max(0, part - 10));

    /// <summary>
    /// Takes a block that was played and what was heard about then. Leaves in the
    /// latter what is no echo, and gives the echo apart.
    /// </summary>
    public void Clean(ReadOnlySpan<float> played, Span<float> heard, Span<float> echo)
    {
        newest = (newest + Parts - 1) % Parts;
        silentBlocks = played.ContainsAnyExceptInRange(-Silent, Silent) ? 0 : silentBlocks + 1;
        if (silentBlocks == 0) soundingBlocks++;
        lastPlayed.CopyTo(samples, 0);
        played.CopyTo(samples.AsSpan(Block));
        played.CopyTo(lastPlayed);
        fft.Transform(samples, playedRe[newest], playedIm[newest]);
        float? newBeside = null;
        if (direct != null && silentBlocks <= Parts && Inexperience > 0)
        {
            FindDirectSound(played, heard);
            if (direct is { IsLikely: true }) newBeside = LookBesideDirect(heard);
        }

        Array.Clear(re);
        Array.Clear(im);
        Array.Clear(left);
        for (int p = 0; p < Parts; p++) AddEcho(p);
        re.CopyTo(echoRe, 0);
        im.CopyTo(echoIm, 0);
        fft.Restore(re, im, samples);
        samples.AsSpan(Block).CopyTo(echo);
        float heardPower = 0, echoPower = 0, restPower = 0;
        for (int i = 0; i < Block; i++)
        {
            heardPower += heard[i] * heard[i];
            echoPower += echo[i] * echo[i];
            heard[i] -= echo[i];
            restPower += heard[i] * heard[i];
        }
        Learn(heard);
        // After learning, the spectrum at hand is still that of the rest.
        if (newBeside is { } beside && beside < LeastBeside * TakeNew(usualRest)) PlayersShare = 0;
        // A player can teach it an echo that the room does not have, as with headphones. Taking that out would put the music in.
        bool isThere = echoPower <= Unheard * heardPower && (!IsForRecording || direct == null);
        heardLately = LatelyMemory * heardLately + heardPower;
        restLately = LatelyMemory * restLately + (isThere ? restPower : heardPower);
        if (isThere) return;
        for (int i = 0; i < Block; i++) heard[i] += echo[i];
        echo.Clear();
    }

    /// <summary>
    /// What is known of the direct sound stands in for all that was not learnt yet: the
    /// first notes after a metronome's clicks are new to it.
    /// </summary>
    void FindDirectSound(ReadOnlySpan<float> played, ReadOnlySpan<float> heard)
    {
        Array.Clear(samples, 0, Block);
        heard.CopyTo(samples.AsSpan(Block));
        fft.Transform(samples, re, im);
        bool isFound = direct.Listen(fft, playedRe, playedIm, newest, PowerOf(played), re, im, PowerOf(heard));
        float gain = OverDirect * direct.Found.Strength * direct.Found.Strength;
        if (isFound || soundingBlocks > 2 * Parts && gain < MostGain) MostGain = gain;
        if (!isFound) return;
        (int part, float late, float strength) = direct.Found;
        direct = null;
        for (int k = 0; k < FirstUntold; k++)
        {
            (float sin, float cos) = MathF.SinCos(-MathF.PI * k * late / Block);
            float learnt = (pathRe[part][k] * cos + pathIm[part][k] * sin) / strength, missing = strength * Math.Clamp(1 - learnt, 0, 1);
            pathRe[part][k] += missing * cos;
            pathIm[part][k] += missing * sin;
        }
        foreach (float[] doubts in doubt)
            for (int k = 0; k < Row; k++) doubts[k] *= DoubtOfTold;
    }

    /// <summary>
    /// The power of what is new beside the likeliest direct sound. From one steady tone nobody learns the path: where it ends, or
    /// another begins, a rest is left that passes for a beat. The direct sound explains that one, but no player's.
    /// </summary>
    float LookBesideDirect(ReadOnlySpan<float> heard)
    {
        (int part, float late, float strength) = direct.Found;
        int block = (newest + part) % Parts;
        for (int k = 0; k < Bins; k++)
        {
            (float sin, float cos) = MathF.SinCos(-MathF.PI * k * late / Block);
            re[k] = strength * (playedRe[block][k] * cos - playedIm[block][k] * sin);
            im[k] = strength * (playedRe[block][k] * sin + playedIm[block][k] * cos);
        }
        fft.Restore(re, im, samples);
        for (int i = 0; i < Block; i++) samples[Block + i] = heard[i] - samples[Block + i];
        Array.Clear(samples, 0, Block);
        fft.Transform(samples, re, im);
        return TakeNew(usualBeside);
    }

    /// <summary>How much power the spectrum at hand has above the usual, which then follows it. A room's rumble is left out.</summary>
    float TakeNew(float[] usual)
    {
        const int FirstAboveRumble = 4;
        const float Usually = 0.95f, OverUsual = 2;
        float added = 0;
        for (int k = FirstAboveRumble; k < Bins; k++)
        {
            float power = re[k] * re[k] + im[k] * im[k];
            added += Math.Max(0, power - OverUsual * usual[k]);
            usual[k] = Usually * usual[k] + (1 - Usually) * power;
        }
        return added;
    }

    static float PowerOf(ReadOnlySpan<float> sound)
    {
        float power = 0;
        foreach (float sample in sound) power += sample * sample;
        return power;
    }

    void Learn(ReadOnlySpan<float> rest)
    {
        Array.Clear(samples, 0, Block);
        rest.CopyTo(samples.AsSpan(Block));
        fft.Transform(samples, re, im);
        float whole = 1e-12f, beyondDoubt = 0, caution = IsForRecording ? RecordingCaution : Caution;
        for (int k = 0; k < Bins; k++)
        {
            float power = re[k] * re[k] + im[k] * im[k];
            whole += power;
            beyondDoubt += Math.Max(0, power - MostLeft * left[k]);
            rests[k] = Math.Max(left[k] * LikelyRest / PowerOfTone, RestMemory * rests[k]);
            unlearnt[k] = Math.Max(left[k], UnlearntMemory * unlearnt[k]);
            player[k] = Memory * player[k] + (1 - Memory) * power;
            weight[k] = 1 / (left[k] + caution * player[k] + 1e-8f);
        }
        PlayersShare = beyondDoubt / whole;
        PlayersAmplitude = Math.Max(MathF.Sqrt(beyondDoubt) / Block, PlayersMemory * PlayersAmplitude);
        Slip = MeasureSlip();
        // Silence teaches nothing. A countdown before the music must not make it sure that there is no echo.
        if (silentBlocks > Parts) return;
        for (int p = 0; p < Parts; p++) Correct(p);
        // In turn; all at once would cost more than everything else.
        for (int i = 0; i < 4; i++) Shorten(shortened = (shortened + 1) % Parts);
    }

    /// <summary>An echo that comes later leaves a rest a quarter turn behind it, the more so the higher the tone.</summary>
    float MeasureSlip()
    {
        const float Unclear = 100;
        float late = 0, heard = Unclear;
        for (int k = 1; k < Bins; k++)
        {
            float turn = MathF.PI * k / Block;
            late += turn * weight[k] * (re[k] * echoIm[k] - im[k] * echoRe[k]);
            heard += turn * turn * weight[k] * (echoRe[k] * echoRe[k] + echoIm[k] * echoIm[k]);
        }
        return late / heard;
    }

    /// <summary>Adds what one part of the path makes of one played block.</summary>
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    void AddEcho(int part)
    {
        int block = (newest + part) % Parts;
        Span<Vector<float>> a = Wide(playedRe[block]), b = Wide(playedIm[block]), c = Wide(pathRe[part]), d = Wide(pathIm[part]);
        Span<Vector<float>> sumRe = Wide(re), sumIm = Wide(im), sumLeft = Wide(left), unsure = Wide(doubt[part]);
        for (int i = 0; i < a.Length; i++)
        {
            sumRe[i] += a[i] * c[i] - b[i] * d[i];
            sumIm[i] += a[i] * d[i] + b[i] * c[i];
            sumLeft[i] += (a[i] * a[i] + b[i] * b[i]) * unsure[i];
        }
    }

    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    void Correct(int part)
    {
        int block = (newest + part) % Parts;
        Span<Vector<float>> a = Wide(playedRe[block]), b = Wide(playedIm[block]), c = Wide(pathRe[part]), d = Wide(pathIm[part]);
        Span<Vector<float>> errorRe = Wide(re), errorIm = Wide(im), unsure = Wide(doubt[part]), weights = Wide(weight);
        Span<Vector<float>> drift = Wide(drifts);
        Vector<float> least = new(Forgetting * FirstDoubtOf(part)), most = new(MostDoubt);
        for (int i = 0; i < a.Length; i++)
        {
            Vector<float> step = unsure[i] * weights[i];
            c[i] += step * (a[i] * errorRe[i] + b[i] * errorIm[i]);
            d[i] += step * (a[i] * errorIm[i] - b[i] * errorRe[i]);
            Vector<float> learnt = Lesson * step * (a[i] * a[i] + b[i] * b[i]);
            Vector<float> now =
                unsure[i] * (Vector<float>.One * (1 - Forgetting) - drift[i] - learnt)
                + drift[i] * (c[i] * c[i] + d[i] * d[i])
                + least;
            unsure[i] = Vector.Min(now, most);
        }
    }

    internal static Span<Vector<float>> Wide(float[] row) => MemoryMarshal.Cast<float, Vector<float>>(row.AsSpan());

    /// <summary>Each part of the path lasts one block; what has crept in behind that is an error.</summary>
    void Shorten(int part)
    {
        fft.Restore(pathRe[part], pathIm[part], samples);
        Array.Clear(samples, Block, Block);
        fft.Transform(samples, pathRe[part], pathIm[part]);
    }
}
