using com.quorble.BGT.structs;

namespace CSAppScripts;

/// <summary>What must sound at one moment. The ear's answer comes back with the key.</summary>
/// <param name="Sounds">Pairs of string and fret.</param>
public readonly record struct StripMoment(int Key, float Duration, int[] Sounds, int[] Pitches)
{
    /// <summary>One beat, with its index as the key. A note that is held under new ones may sound, but need not.</summary>
    public static StripMoment Of(in BeatRender beat) =>
        new(beat.beatRenderIndex, beat.beatTime, Stroke.StruckOf(beat, beat.soundArr, 2), Stroke.StruckOf(beat, beat.pitchArr));

    /// <summary>Beats of several rows or voices that begin together; those in which all is held on ask for nothing beside others.</summary>
    public static StripMoment Of(int key, IReadOnlyCollection<BeatRender> beats)
    {
        bool isHeld = beats.All(beat => Stroke.IsHeld(beat));
        StripMoment[] struck = [.. beats.Where(beat => isHeld || !Stroke.IsHeld(beat)).Select(beat => Of(beat))];
        return new StripMoment(
            key, beats.Min(beat => beat.beatTime), [.. struck.SelectMany(moment => moment.Sounds)],
            [.. struck.SelectMany(moment => moment.Pitches)]);
    }
}
