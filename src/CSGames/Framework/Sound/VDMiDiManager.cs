/*
 * Lays out a score and plays it through MidiPlayer, and apart from that sounds single notes,
 * chords and arpeggios through MidiToolbox. For a score, GetMusicScoreRenderData comes first:
 * InitMiDiPlayer takes the score that the engine holds at that moment, and the track switches
 * count on msRender. For single notes, InitMiDiToolBox comes first, since it creates the toolbox
 * and its track and sets the instrument by which strings and frets become pitches.
 */
using com.quorble.BGT;
using com.quorble.BGT.structs;
using com.quorble.common;
using com.quorble.Midi;

namespace CSGames;

/// <summary>Scores, their playback and single notes for games.</summary>
public sealed class VDMiDiManager : Singleton<VDMiDiManager>
{
    const int Loud = 127, AllVoices = -1;
    /// <summary>
    /// String and fret in turn: string 1 at fret 3, string 5 at fret 2, the other four open.
    /// </summary>
    static readonly int[] openChord = [1, 3, 2, 0, 3, 0, 4, 0, 5, 2, 6, 0];

    /// <summary>Open strings as notes, the highest first.</summary>
    public readonly Dictionary<InstrumentType, byte[]> GameTunerArr = new()
    {
        [InstrumentType.guitar] = [64, 59, 55, 50, 45, 40],
        [InstrumentType.ukulele] = [69, 64, 60, 67],
    };

    public InstrumentType instrumentType;
    public MusicScoreRender msRender;

    public VandrelScoreData GetMusicScoreRenderData(
        string path, int headNum, float baseNoteWidth, float spaceHeight, float viewWidth, float viewHeight, int type,
        int[] tracks = null)
    {
        msRender = ScoreLayout.Make(path, headNum, baseNoteWidth, spaceHeight, viewWidth, viewHeight, type, tracks);
        return new VandrelScoreData(msRender, withLyrics: true);
    }

    // The score

    public void InitMiDiPlayer(string soundFont = null) =>
        MidiPlayer.createWithMSRender(BGTParse.currentMSRenderPtr(), string.IsNullOrEmpty(soundFont) ? SoundFonts.Default : soundFont);
    public void PlayMiDiPlayer() => MidiPlayer.start();
    public void PlayMidiAtTime(float seconds) => MidiPlayer.startAtTime(seconds);
    public void ResumeMiDi() => MidiPlayer.startAtTime(MidiPlayer.curTime);
    public void StopMiDiPlayer() => MidiPlayer.stop();
    public float GetMiDiCurTime() => MidiPlayer.curTime;
    public void TurnOnTrack(int track) => MidiPlayer.turnOnTrack(track, AllVoices);
    public void TurnOffTrack(int track) => MidiPlayer.turnOffTrack(track, AllVoices);
    /// <summary>
    /// Takes the number of tracks from msRender, so a score must have been laid out before.
    /// </summary>
    public void TurnOnAllTrack() { for (int i = 0; i < msRender.trackNum; i++) TurnOnTrack(i); }
    public void TurnOffAllTrack() { for (int i = 0; i < msRender.trackNum; i++) TurnOffTrack(i); }

    /// <summary>
    /// Lets go of the engine's score along with the player; lay out a score again before the next
    /// InitMiDiPlayer.
    /// </summary>
    public void DestroyMidiPlayer()
    {
        BGTParse.bgt_free();
        MidiPlayer.free();
    }

    // Single notes

    public void InitMiDiToolBox(InstrumentType instrument, int presetId, int bankId)
    {
        // Decides only the tuning for later calls with strings and frets; the sound itself comes
        // from presetId and bankId.
        instrumentType = instrument;
        MidiToolbox.create(SoundFonts.Default, 0, 0);
        MidiToolbox.addTrack(presetId, bankId);
    }

    /// <summary>Only guitar and ukulele have strings here; others play as a guitar.</summary>
    byte[] Tuning => GameTunerArr.GetValueOrDefault(instrumentType, GameTunerArr[InstrumentType.guitar]);

    /// <summary>
    /// Three leading ints are string, fret and track; with two, the overload below takes them as
    /// pitch and track.
    /// </summary>
    public void OnPlaySingleMusic(int wire, int fret, int track, int[] dynamics = null) =>
        OnPlaySingleMusic(SoundUtil.convertSoundToPitch(Tuning, wire, fret, 0), track, dynamics);

    public void OnPlaySingleMusic(int pitch, int track, int[] dynamics = null)
    {
        Platform.Log(LogKind.Log, "OnPlaySingleMusic " + pitch);
        MidiToolbox.midiToolbox_playNode([pitch], dynamics ?? [Loud], track, 1);
    }

    /// <param name="sounds">String and fret, in turn.</param>
    public void OnPlayGroupMusic(int[] sounds = null, int[] dynamics = null)
    {
        // Without sounds the open chord is played; the strings are read by the tuning of the
        // current instrument.
        int[] pitches = SoundUtil.convertSoundArrToPitchArr(Tuning, sounds ?? openChord, 0);
        Platform.Log(LogKind.Log, "OnPlayGroupMusic " + string.Join(',', pitches));
        MidiToolbox.midiToolbox_playNode(pitches, dynamics ?? [Loud, Loud, Loud, Loud, Loud, Loud], 1, 1);
    }

    /// <summary>
    /// Takes finished pitches, so the tuning plays no part here.
    /// </summary>
    public void OnPlayArepegioMusic(int[] pitches, int[] dynamics, int track, float interval, float duration) =>
        MidiToolbox.midiToolbox_playArpeggio(pitches, dynamics, track, interval, duration);
    public void DestroyMiDiBox() => MidiToolbox.midiToolbox_free();
    public void CreateAudioProcess() { }
}
