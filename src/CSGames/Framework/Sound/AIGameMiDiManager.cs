/*
 * Splits playing a score into steps that the caller puts in order. Names and paths are stored
 * first; ParseBGTFile then leaves the layout and the engine's handle in fields, from which the
 * player is created and the tracks are counted. The toolbox for single notes stands apart from the
 * score and needs only the MIDI path.
 */
using com.quorble.BGT;
using com.quorble.BGT.structs;
using com.quorble.common;
using com.quorble.Midi;

namespace CSGames;

/// <summary>As <see cref="VDMiDiManager"/>, in single steps with files named beforehand. Both share one score and one player.</summary>
public sealed class AIGameMiDiManager : Singleton<AIGameMiDiManager>
{
    public string _bgtName, _bgtPath, _midiName, _midiPath;
    public MusicScoreRender msRender;
    public IntPtr msRenderPtr;

    public void InitBGTData(string name, string path) => (_bgtName, _bgtPath) = (name, path);
    public void InitMiDiData(string name, string path) => (_midiName, _midiPath) = (name, path);

    public void ParseBGTFile(int headNum, float baseNoteWidth, float spaceHeight, float viewWidth,
        float viewHeight, int type, int[] tracks = null)
    {
        msRender = ScoreLayout.Make(_bgtPath, headNum, baseNoteWidth, spaceHeight, viewWidth, viewHeight, type, tracks);
        // The call names no score and gives the engine's current one, so it comes right after the
        // layout.
        msRenderPtr = BGTParse.currentMSRenderPtr();
    }

    public VandrelScoreData GetMusicScoreRenderData(int track = 0) => new(msRender, withLyrics: false);
    public void FreeBGT() => BGTParse.bgt_free();

    /// <summary>
    /// Needs the handle from ParseBGTFile and the path from InitMiDiData.
    /// </summary>
    public void InitMiDiPlayer() => MidiPlayer.createWithMSRender(msRenderPtr, _midiPath);
    public void OnPlayMidi() => MidiPlayer.start();
    public void OnPlayMidiAtTimes(float seconds) => MidiPlayer.startAtTime(seconds);
    public void OnStopMidiPlayer() => MidiPlayer.stop();
    public float GetMiDiCurTime() => MidiPlayer.curTime;
    public void TurnOnTrack(int track) => MidiPlayer.turnOnTrack(track);
    public void TurnOffTrack(int track) => MidiPlayer.turnOffTrack(track);
    /// <summary>
    /// Counts by the laid-out score, so ParseBGTFile comes first; with a trackNum of 3 it switches
    /// 0, 1 and 2.
    /// </summary>
    public void TurnOnAllTrack() { for (int i = 0; i < msRender.trackNum; i++) TurnOnTrack(i); }
    public void TurnOffAllTrack() { for (int i = 0; i < msRender.trackNum; i++) TurnOffTrack(i); }
    public void OnFreeMidiPlayer() => MidiPlayer.free();

    public void CreateMiDiToolBox(int preset, int bank)
    {
        MidiToolbox.create(_midiPath, 0, 0);
        MidiToolbox.addTrack(preset, bank);
    }

    /// <summary>
    /// The tuning, wire and fret give one pitch, sent as a chord of a single note.
    /// </summary>
    public void PlayMiDiSingleMusic(byte[] tuning, int wire, int fret, int dynamic, int track, float duration) =>
        MidiToolbox.midiToolbox_playNode([SoundUtil.convertSoundToPitch(tuning, wire, fret, 0)], [dynamic], track, duration);
    public void FreeMiDiToolBox() => MidiToolbox.midiToolbox_free();
    public void CreateAudioProcess() { }

    public void OnDestroy()
    {
        FreeBGT();
        OnFreeMidiPlayer();
        FreeMiDiToolBox();
    }
}
