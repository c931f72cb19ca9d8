using com.quorble.BGT.structs;

namespace CSAppScripts;

/// <summary>What must sound at one moment. The ear's answer comes back with the key.</summary>
/// <param name="Sounds">Pairs of string and fret.</param>
public readonly record struct StripMoment(int Key, float Duration, int[] Sounds, int[] Pitches)
{
    /// <summary>One beat, with its index as the key.</summary>
    public static StripMoment Of(in BeatRender beat) => new(beat.beatRenderIndex, beat.beatTime, beat.soundArr, beat.pitchArr);
}
