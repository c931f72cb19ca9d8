using com.quorble.BGT.structs;

namespace CSAppScripts;

/// <summary>All notes of a beat begin together; only instruments that sustain are stopped at the next beat.</summary>
public sealed class DefaultParser(int tracknum, int totalTime, TrackRender track) : QuorbleParser(tracknum, totalTime, track)
{
    bool isNeedStop => instrumentStopArr.Contains(trackRender.instrument);
    protected override int Ringing => 300;

    protected override void handleBeatRenderOn(int beatRenderIndex, int currentTimes, int nextTimes)
    {
        int[] pitches = PitchesOf(beatRenderIndex), dynamics = trackRender.beatRenderArr[beatRenderIndex].dynamicArr;
        if (pitches.Length == 0) SendMidiOn(Channel, 0, 0, currentTimes, isNeedStop, beatRenderIndex);
        for (int i = 0; i < pitches.Length; i++)
            SendMidiOn(Channel, pitches[i], Loudness(dynamics[i]), currentTimes, isNeedStop, beatRenderIndex);
    }

    protected override void handleBeatRenderOff(int beatRenderIndex, int times)
    {
        if (!isNeedStop) return;
        foreach (int pitch in PitchesOf(beatRenderIndex)) SendMidiOff(Channel, pitch, times, beatRenderIndex);
    }
}
