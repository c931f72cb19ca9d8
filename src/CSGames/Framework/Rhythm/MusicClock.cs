using MusicEngine.Audio;

namespace CSGames;

/// <summary>
/// The seconds of a round. While its music plays they follow what the child hears: a clock that only adds up frames drifts away from the
/// sound card, and every hit would be judged a little more wrong.
/// </summary>
/// <param name="lag">Seconds that the music runs behind the clock.</param>
public sealed class MusicClock(AudioSource music, float lag = 0)
{
    /// <summary>Seconds that are made up for at once; smaller differences go unseen, a part of them each frame.</summary>
    const float Jump = 0.1f, Pull = 0.1f;

    public float Seconds { get; private set; }

    public void Reset() => Seconds = 0;

    public void Step()
    {
        Seconds += Time.Delta;
        if (!music.IsPlaying) return;
        float behind = music.Time + lag - (float)AudioSystem.OutputLatency - Seconds;
        Seconds += MathF.Abs(behind) > Jump ? behind : behind * Pull;
    }
}
