using System.Numerics;
using System.Runtime.InteropServices;

namespace MusicEngine.Audio;

/// <summary>
/// Makes one channel of a microphone's two. On some they have opposite signs, as those of a stage microphone on a plain cable, and only
/// their difference is a sound.
/// </summary>
public sealed class PairedInput(int rate)
{
    /// <summary>Seconds that are looked back on, in so many parts.</summary>
    const int Memory = 4, Parts = 16;
    /// <summary>Of the difference over the sum, in squares: rooms and two microphones side by side stay below it.</summary>
    const float MuchStronger = 10;
    /// <summary>Samples from one to the other, which would click at once.</summary>
    const float Turn = 64;

    /// <summary>Of the sum and of the difference.</summary>
    readonly Vector2[] strengths = new Vector2[Parts];
    int part, length;
    /// <summary>With which the right channel is added.</summary>
    float sign = 1;

    /// <param name="stereo">Whole frames. The answer takes their place.</param>
    public ReadOnlySpan<float> Join(Span<float> stereo)
    {
        Compare(MemoryMarshal.Cast<float, Vector2>(stereo));
        Vector2 heard = Vector2.Zero;
        foreach (Vector2 strength in strengths) heard += strength;
        float step = (heard.Y > MuchStronger * heard.X ? -2 : 2) / Turn;

        int count = stereo.Length / 2;
        for (int i = 0; i < count; i++)
        {
            sign = Math.Clamp(sign + step, -1, 1);
            stereo[i] = (stereo[2 * i] + sign * stereo[2 * i + 1]) / 2;
        }
        return stereo[..count];
    }

    void Compare(ReadOnlySpan<Vector2> frames)
    {
        if ((length += frames.Length) > Memory * rate / Parts)
        {
            (part, length) = ((part + 1) % Parts, frames.Length);
            strengths[part] = Vector2.Zero;
        }
        // Many inputs add a constant part, each channel its own.
        Vector2 mean = Vector2.Zero;
        foreach (Vector2 frame in frames) mean += frame;
        mean /= frames.Length;
        foreach (Vector2 frame in frames)
        {
            Vector2 swing = frame - mean;
            var both = new Vector2(swing.X + swing.Y, swing.X - swing.Y);
            strengths[part] += both * both;
        }
    }
}
