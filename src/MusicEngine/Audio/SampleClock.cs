namespace MusicEngine.Audio;

/// <summary>
/// Tells when samples were taken. Blocks arrive unevenly and no device keeps its rate exactly, so counted samples tell the time
/// and the clock pulls them gently along.
/// </summary>
public sealed class SampleClock(int rate)
{
    const double Pull = 0.01, Lost = 0.1e6;
    double next = double.NaN;

    /// <param name="arrived">When the last of these samples was taken, as far as the clock can say.</param>
    /// <returns>When the first was.</returns>
    public long Next(int samples, long arrived)
    {
        double length = samples * 1e6 / rate, measured = arrived - length, error = measured - next;
        // A gap means that samples were dropped.
        if (double.IsNaN(next) || Math.Abs(error) > Lost) next = measured;
        else next += error * Pull;
        double first = next;
        next += length;
        return (long)first;
    }
}
