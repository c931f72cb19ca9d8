/*
 * Wraps the score parser, the score player and the note synthesiser. Lay parses a score, lays it
 * out and keeps the result with its pointer; CreatePlayer builds a player from such a pointer,
 * which the track, speed and start calls then act on. CreateSynthesiser depends on neither. The
 * three engines are shared, so each is claimed before use and released on destruction.
 */
using com.quorble.BGT;
using com.quorble.BGT.structs;
using com.quorble.common;
using com.quorble.Midi;
using CSAppScripts;
using StageEngine;
using static StageEngine.DevLog;

namespace AppScripts;

/// <summary>What the panels that try the score player share.</summary>
public abstract class ScoreTestPlayer : DevScript
{
    /// <summary>
    /// Null until Lay has run, and so in a panel that plays another's score; SwitchAllTracks and
    /// the metronome need it.
    /// </summary>
    protected MusicScoreRender musicScoreRender;
    protected IntPtr musicScoreRenderPtr;

    protected MusicScoreRender Lay(string path, int headNum, RenderInfor layout, int[] indexArr)
    {
        SharedEngine.Scores.Claim(this);
        BGTParse.parse(Platform.PackagedFolder + path, new BgtConfig(headNum));
        // The view sizes are set on a copy of the caller's layout, so whatever the caller gives
        // for these three is overridden.
        musicScoreRender = BGTParse.render(layout with { viewHeight = 750, viewWidth = 1334, spaceHeight = 30 }, indexArr, null, -1, 1);
        // The parser gives the pointer of its current render, so it is fetched before another
        // score can be rendered.
        musicScoreRenderPtr = BGTParse.currentMSRenderPtr();
        return musicScoreRender;
    }

    protected static void DumpTracks(MusicScoreRender score)
    {
        for (int i = 0; i < score.trackNum; i++) Log($"trackIndex={i}, trackName={score.trackRenderArr[i].name}");
    }

    protected void CreatePlayer(IntPtr score)
    {
        SharedEngine.ScorePlayer.Claim(this);
        MidiPlayer.createWithMSRender(score, SoundFonts.Default);
    }

    protected void CreateSynthesiser()
    {
        SharedEngine.Notes.Claim(this);
        MidiToolbox.create(SoundFonts.Default, 0, 0);
        MidiToolbox.addTrack(1, 126);
    }

    protected static void SwitchTrack(int track, bool isOn)
    {
        if (isOn) MidiPlayer.turnOnTrack(track);
        else MidiPlayer.turnOffTrack(track);
    }

    protected void SwitchAllTracks(bool isOn)
    {
        // Stops short of the metronome: with three tracks it switches 0, 1 and 2 and leaves 3 as
        // it was.
        for (int track = 0; track < musicScoreRender.trackNum; track++) SwitchTrack(track, isOn);
    }

    /// <summary>The metronome is the track behind the score's last.</summary>
    protected void SwitchMetronome(bool isOn) => SwitchTrack(musicScoreRender.trackNum, isOn);

    public void turnOnMetronome() => SwitchMetronome(true);
    public void turnOffMetronome() => SwitchMetronome(false);

    /// <summary>
    /// The second array runs parallel to the pitches, so 127 is repeated for each: three pitches
    /// give three values.
    /// </summary>
    protected static void Sound(int[] pitches, int track, float duration) =>
        MidiToolbox.midiToolbox_playNode(pitches, [.. pitches.Select(_ => 127)], track, duration);

    /// <summary>Three notes, one after the other.</summary>
    protected static void SoundArpeggio(int track) =>
        MidiToolbox.midiToolbox_playArpeggio([60, 62, 64], [127, 127, 127], track, 0.3f, 1);

    public void StartMidi() => MidiPlayer.start();
    public void StopMidi() => MidiPlayer.stop();
    public virtual void SetMidiSpeed(float speed) => MidiPlayer.setSpeed(speed);
    public void freeMidi() => MidiPlayer.free();
    public void freeBGT() => BGTParse.bgt_free();

    protected override void OnDestroyed()
    {
        // Release is called for all three, though a panel may have claimed only some of them.
        SharedEngine.ScorePlayer.Release(this);
        SharedEngine.Scores.Release(this);
        SharedEngine.Notes.Release(this);
    }
}
