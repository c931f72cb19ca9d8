using com.quorble.Audio;

namespace CSGames;

/// <summary>Decides whether a tone of a real piano plays a beat of the melody. One of its notes is enough.</summary>
public sealed class PianoModel : Component
{
    /// <summary>Hertz that a tone may be off; seconds after a beat in which no further one is taken.</summary>
    const float Tolerance = 10, RestTime = 0.5f;

    double restsUntil;

    public bool delayTimeListenerTwo(float fre, NoteInfo beat) =>
        Time.Now >= restsUntil && (IsHeard(beat.pitchList, fre) || IsHeard(beat.written, fre));

    static bool IsHeard(int[] pitches, float fre)
    {
        if (pitches is not [int pitch]) return KeyData.IsAnyHeard(pitches, fre, Tolerance);
        float key = AudioProcess.getFreNew(pitch), lowest = AudioProcess.getFreNew(GWait_PianoGameSnowMonster.pitches[0]);
        // Below the keys of the screen the neighbours lie closer together.
        return MathF.Abs(key - fre) < Tolerance * MathF.Min(1, key / lowest);
    }

    public void Rest() => restsUntil = Time.Now + RestTime;
}
