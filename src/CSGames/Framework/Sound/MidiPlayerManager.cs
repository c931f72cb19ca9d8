/*
 * Reads a list of scores through BGTManager and drives the player for one of them; InitMIDIPlayer
 * comes before the other calls.
 */
using com.quorble.Midi;

namespace BGTAndMidiManager;

/// <summary>Plays one score of a list.</summary>
public sealed class MidiPlayerManager : Singleton<MidiPlayerManager>
{
    List<MusicScoreRenderInfo> musicScoreRenderInfoList;

    /// <summary>
    /// Each call reads the paths again and adds them to BGTManager's list, in which the index
    /// counts.
    /// </summary>
    public void InitMIDIPlayer(List<string> paths, int index)
    {
        musicScoreRenderInfoList = BGTManager.Instance.ParseBGTFileList(paths);
        MidiPlayer.createWithMSRender(musicScoreRenderInfoList[index].musicScorePtr, SoundFonts.Default);
    }

    public void StartMidi() => MidiPlayer.start();
    public void StopMidi() => MidiPlayer.stop();
    public void FreeMidi() => MidiPlayer.free();
    public void SetMidiSpeed(float speed) => MidiPlayer.setSpeed(speed);
}
