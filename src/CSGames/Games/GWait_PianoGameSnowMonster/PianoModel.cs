using com.quorble.Audio;

namespace CSGames;

/// <summary>Decides whether a tone of a real piano plays a beat of the melody. One of its notes is enough.</summary>
public sealed class PianoModel : Component
{
    /// <summary>Hertz that a tone may be off; seconds after a beat in which no further one is taken.</summary>
    const float Tolerance = 10, RestTime = 0.5f;

    float restsUntil;

    public bool delayTimeListenerTwo(float fre, NoteInfo beat) =>
        Time.Now >= restsUntil && (IsHeard(beat.pitchList, fre) || IsHeard(beat.written, fre));

    static bool IsHeard(int[] pitches, float fre) => pitches is [int pitch]
        ? MathF.Abs(AudioProcess.getFreNew(pitch) - fre) < Tolerance
        : KeyData.IsAnyHeard(pitches, fre, Tolerance);

    public void Rest() => restsUntil = Time.Now + RestTime;
}
