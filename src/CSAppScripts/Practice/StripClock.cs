using com.quorble.BGT.structs;
using CSUtils;

namespace CSAppScripts;

/// <summary>The time under a cursor. Places follow from it, so nothing adds up over a long piece, and it gives way to the sound.</summary>
public sealed class StripClock
{
    float[] times, durations, places, widths;
    double time;
    float soundAhead;
    /// <summary>The strip waits at notes until they are played, so it passes over none to be where the sound is.</summary>
    public bool StopsAtNotes;
    /// <summary>The last frame that took longer than it counts for, while the sound played on.</summary>
    int cutFrame;

    /// <summary>Seconds of the score.</summary>
    public float Time
    {
        get => (float)time;
        set => (time, soundAhead) = (value, 0);
    }

    /// <summary>Where the cursor is, from the start of the score or of its line.</summary>
    public float Place => PlaceAt(time);

    /// <param name="byMicroBeats">Goes by the steps that all laid-out tracks share in place of this track's beats.</param>
    public void Follow(in TrackRender track, bool byMicroBeats = false)
    {
        (times, durations) = byMicroBeats
            ? (track.microBeatTimeOffsetArr, track.microBeatTimeArr)
            : (track.beatTimeOffsetArr, track.beatTimeArr);
        (places, widths) = byMicroBeats
            ? (track.microBeatWidthOffsetArr, track.microBeatWidthArr)
            : (track.beatWidthOffsetArr, track.beatWidthArr);
    }

    /// <summary>
    /// Tells where the sound is, in seconds of the score; the clock gives way a little in each frame until it is in step.
    /// </summary>
    public void KeepStep(float soundTime) => soundAhead = soundTime - Time;

    public void Advance(float seconds)
    {
        float little = Math.Clamp(soundAhead * 0.1f, -0.25f * seconds, 0.25f * seconds);
        // After a pause the sound has begun anew where the strip stands.
        bool wasCut = cutFrame == StageEngine.Time.Frame - 1 && !StopsAtNotes;
        float towardsSound = wasCut && soundAhead > 0 ? soundAhead : little;
        soundAhead -= towardsSound;
        time += seconds + towardsSound;
        if (StageEngine.Time.RealDelta > StageEngine.Time.Delta) cutFrame = StageEngine.Time.Frame;
    }

    public float PlaceAt(double seconds) => Along(times, durations, places, widths, seconds);

    /// <summary>For scores in one endless line.</summary>
    public float TimeAt(double place) => Along(places, widths, times, durations, place);

    /// <summary>Seconds for a way along the strip at the speed that it has at a moment of the score.</summary>
    public float SecondsFor(float way, float at)
    {
        if (times is not { Length: > 0 }) return 0;
        int i = RowSearch.IndexAt(times, at);
        return way * durations[i] / widths[i];
    }

    static float Along(float[] from, float[] fromSizes, float[] to, float[] toSizes, double at)
    {
        if (from is not { Length: > 0 }) return 0;
        int i = RowSearch.IndexAt(from, (float)at);
        return (float)(to[i] + (at - from[i]) * toSizes[i] / fromSizes[i]);
    }
}
