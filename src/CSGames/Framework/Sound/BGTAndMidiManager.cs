/*
 * Reads scores into a list, plays one of them, and sounds single notes apart from any score.
 * MidiPlayerManager hands its paths to BGTManager and creates the player from the handle of the
 * chosen entry. MidiToolBoxManager uses neither, only the sound font, and must be initialised
 * before its notes are played.
 */
using com.quorble.BGT;
using com.quorble.BGT.structs;
using com.quorble.Midi;

namespace BGTAndMidiManager;

/// <summary>A score with its layout and the engine's handle, which the player needs.</summary>
public sealed class MusicScoreRenderInfo
{
    public MusicScoreRender musicScoreRender;
    public string bgtPath;
    public RenderInfor renderInfor;
    public IntPtr musicScorePtr;
}

/// <summary>Reads and lays out lists of scores.</summary>
public sealed class BGTManager : Singleton<BGTManager>
{
    /// <summary>
    /// The entry read last; an empty list of urls leaves it as it was.
    /// </summary>
    public MusicScoreRenderInfo musicScoreRenderInfo;
    /// <summary>All that were read, earlier lists included.</summary>
    public readonly List<MusicScoreRenderInfo> MusicScoreRenderInfoList = [];

    /// <summary>
    /// Returns the shared list itself, not a copy, so it grows under whoever holds it: after a call
    /// with 3 urls, one with 2 returns 5 entries.
    /// </summary>
    public List<MusicScoreRenderInfo> ParseBGTFileList(List<string> urls)
    {
        foreach (string url in urls)
        {
            musicScoreRenderInfo = new()
            {
                bgtPath = LessonUtil.URLtoLessonPath(url, false),
                renderInfor = new RenderInfor { baseNoteWidth = MusicNotationConfig.baseNoteWidth, spaceHeight = 30, viewWidth = 1334, viewHeight = 750, type = 1 },
            };
            // The rendering below is given no path: it lays out what was parsed here, so the two
            // stay together for each url.
            BGTParse.parse(musicScoreRenderInfo.bgtPath, new BgtConfig(0));
            musicScoreRenderInfo.musicScorePtr = BGTParse.currentMSRenderPtr();
            musicScoreRenderInfo.musicScoreRender = BGTParse.render(musicScoreRenderInfo.renderInfor, null, null, -1, 1);
            MusicScoreRenderInfoList.Add(musicScoreRenderInfo);
        }
        return MusicScoreRenderInfoList;
    }

    public void FreeBGT() => BGTParse.bgt_free();
}

/// <summary>Plays one score of a list.</summary>
public sealed class MidiPlayerManager : Singleton<MidiPlayerManager>
{
    List<MusicScoreRenderInfo> musicScoreRenderInfoList;

    /// <summary>
    /// The index counts through the whole list of BGTManager, earlier scores included: after 3
    /// older ones, the first of these paths is 3. One past the end throws, when the files have
    /// already been read.
    /// </summary>
    public void InitMIDIPlayer(List<string> paths, int index)
    {
        musicScoreRenderInfoList = BGTManager.Instance.ParseBGTFileList(paths);
        MidiPlayer.createWithMSRender(musicScoreRenderInfoList[index].musicScorePtr, CSGames.SoundFonts.Default);
    }

    public void StartMidi() => MidiPlayer.start();
    public void StopMidi() => MidiPlayer.stop();
    public void FreeMidi() => MidiPlayer.free();
    public void SetMidiSpeed(float speed) => MidiPlayer.setSpeed(speed);
}

/// <summary>Sounds single notes, as keys do.</summary>
public sealed class MidiToolBoxManager : Singleton<MidiToolBoxManager>
{
    public void MIdiToolBoxInit() => CreateMidiToolBox();
    public void CreateMidiToolBox() => MidiToolbox.create(CSGames.SoundFonts.Default, 0, 0);
    /// <summary>
    /// 127 is the highest velocity in MIDI. StopMidiToolBox finds the note by the same pitch on the
    /// same track, 0.
    /// </summary>
    public void PlayMidiToolBoxNode(int pitch) => MidiToolbox.midiToolbox_playNode([pitch], [127], 0, 0);
    public void StopMidiToolBox(int pitch) => MidiToolbox.midiToolbox_stopNode([pitch], [0], 0);
    public void freeMidiToolBox() => MidiToolbox.midiToolbox_free();
}
