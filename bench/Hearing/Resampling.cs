/*
 * Reads a sound between its samples, weighting up to 32 neighbours by a windowed sinc.
 */
namespace Bench;

static class Resampling
{
    /// <summary>The sound at a moment between two samples.</summary>
    public static float At(float[] sound, double at)
    {
        int from = (int)at;
        if (at == from) return sound[from];
        float sum = 0;
        for (int s = Math.Max(0, from - 15); s <= Math.Min(sound.Length - 1, from + 16); s++) sum += sound[s] * Sinc(s - at);
        return sum;
    }

    /// <summary>
    /// The squared cosine falls to zero at a distance of 17, just beyond the farthest neighbour.
    /// </summary>
    static float Sinc(double x) =>
        Math.Abs(x) < 1e-9 ? 1 : (float)(Math.Sin(Math.PI * x) / (Math.PI * x) * Math.Pow(Math.Cos(Math.PI * x / 34), 2));
}
