using com.quorble.BGT;
using com.quorble.BGT.structs;
using com.quorble.common;
using com.quorble.Midi;
using CSAppScripts;
using StageEngine;

namespace AppScripts;

/// <summary>What the panels that try the score player share.</summary>
public abstract class ScoreTestPlayer : DevScript
{
    protected static MusicScoreRender Lay(string path, int headNum, RenderInfor layout, int[] indexArr)
    {
        BGTParse.parse(Platform.PackagedFolder + path, new BgtConfig(headNum));
        return BGTParse.render(layout with { viewHeight = 750, viewWidth = 1334, spaceHeight = 30 }, indexArr, null, -1, 1);
    }

    protected static void DumpTracks(MusicScoreRender score)
    {
        for (int i = 0; i < score.trackNum; i++) Log($"trackIndex={i}, trackName={score.trackRenderArr[i].name}");
    }

    protected void CreatePlayer(IntPtr score)
    {
        SharedEngine.ScorePlayer.Claim(this);
        MidiPlayer.createWithMSRender(score, KeyboardManager.SoundFont);
    }

    protected void CreateSynthesiser()
    {
        SharedEngine.Notes.Claim(this);
        MidiToolbox.create(KeyboardManager.SoundFont, 0, 0);
        MidiToolbox.addTrack(1, 126);
    }

    protected static void Sound(int[] pitches, int track, float duration) =>
        MidiToolbox.midiToolbox_playNode(pitches, [.. pitches.Select(_ => 127)], track, duration);

    public void StartMidi() => MidiPlayer.start();
    public void StopMidi() => MidiPlayer.stop();
    public virtual void SetMidiSpeed(float speed) => MidiPlayer.setSpeed(speed);
    public void freeMidi() => MidiPlayer.free();
    public void freeBGT() => BGTParse.bgt_free();

    protected override void OnDestroyed()
    {
        SharedEngine.ScorePlayer.Release(this);
        SharedEngine.Scores.Release(this);
        SharedEngine.Notes.Release(this);
    }
}
