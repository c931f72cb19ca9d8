/*
 * Draws a panel that plays one score with switchable tracks and, apart from it, sounds single
 * notes on a synthesiser. On the first frame the score is laid out, then the player is made from
 * its pointer, and last the synthesiser is created. The player's buttons go through the underscore
 * methods, thin public names for calls of the base class.
 */
using com.quorble.BGT.structs;
using com.quorble.Midi;
using StageEngine;

namespace AppScripts;

/// <summary>A score with a switch for each track, and single notes of the synthesiser.</summary>
public sealed class MidiPlayerTest2 : ScoreTestPlayer
{
    /// <summary>
    /// Piano, Drums and Violin are the synthesiser's track numbers and follow the order of create
    /// and the two addTrack calls; another track added in between would shift them.
    /// </summary>
    const int Piano = 0, Drums = 1, Violin = 2, High = 50;

    /// <summary>A speed or a track, and a pitch.</summary>
    public string text = "1", text2 = "60";

    protected override void OnFirstFrame()
    {
        parseBGTFile("/bgt/juhuatai.bgt");
        debugTrackInfo();
        initMIDIPlayer();
        // Needs the player as well as the score's track count, so it comes after both.
        _turnOnAllTrack();
        createMidiToolbox();
    }

    public MusicScoreRender parseBGTFile(string bgtPath) => Lay(bgtPath, 1, new RenderInfor { baseNoteWidth = 60.090088f }, [0]);

    public void debugTrackInfo() => DumpTracks(musicScoreRender);
    public void initMIDIPlayer() => CreatePlayer(musicScoreRenderPtr);

    public void createMidiToolbox()
    {
        CreateSynthesiser();
        MidiToolbox.addTrack(40, 0);
    }

    public void _playMIDI() => StartMidi();
    public void _stopMIDI() => StopMidi();
    public void _setMidiSpeed(float speed) => SetMidiSpeed(speed);
    public void _freeMidiPlayer() => freeMidi();
    public void _turnOnTrack(int trackIndex) => SwitchTrack(trackIndex, true);
    public void _turnOffTrack(int trackIndex) => SwitchTrack(trackIndex, false);
    public void _turnOnAllTrack() => SwitchAllTracks(true);
    public void _turnOffAllTrack() => SwitchAllTracks(false);
    public void _turnMetronomeOn(bool flag) => SwitchMetronome(flag);

    protected override void DrawPanel()
    {
        DevGui.LabelAlign = TextAlign.MiddleLeft;
        DevGui.Space(100);
        Group("MidiPlayer播放bgt曲谱 ", DrawPlayer);
        DevGui.Space(50);
        Group("MidiToolbox 播放midi指令 ", DrawPiano);
        Group("MidiToolbox Standard Drum ", DrawDrums);
        Group("MidiToolbox Violin", DrawViolin);
    }

    void DrawPlayer()
    {
        if (Pressed("_playMIDI()")) _playMIDI();
        if (Pressed("_stopMIDI()")) _stopMIDI();
        // The button is drawn before the field, so it uses the text as the previous drawing left
        // it.
        if (Pressed($"_setMidiSpeed({text})")) WithNumber<float>(text, _setMidiSpeed);
        text = DevGui.TextField(text, 50, High);
        // Tracks are read as whole numbers, the speed above as a float: "0.5" can be a speed but
        // not a track.
        if (Pressed("打开轨道", 150)) WithNumber<int>(text, _turnOnTrack);
        if (Pressed("关闭轨道", 150)) WithNumber<int>(text, _turnOffTrack);
        if (Pressed("打开所有轨道", 150)) _turnOnAllTrack();
        if (Pressed("关闭所有轨道", 150)) _turnOffAllTrack();
    }

    static void DrawPiano()
    {
        if (Pressed("playOneNode")) Sound([60], Piano, 1);
        if (Pressed("play3Node")) Sound([60, 62, 64], Piano, 1);
        if (Pressed("play3Arpeggio")) SoundArpeggio(Piano);
    }

    static void DrawDrums()
    {
        // On the drum track the pitch picks the drum, so each number has a button of its own.
        foreach (int drum in (int[])[52, 53, 35, 38])
            if (Pressed($"playNode({drum})")) Sound([drum], Drums, 0);
    }

    void DrawViolin()
    {
        text2 = DevGui.TextField(text2, 50, High);
        if (Pressed($"playNode({text2})")) WithNumber<int>(text2, pitch => Sound([pitch], Violin, 0));
        // Stopping takes the pitch and track that the note was started with; if the field was
        // changed in between, another pitch is stopped.
        if (Pressed($"stopNode({text2})")) WithNumber<int>(text2, pitch => MidiToolbox.midiToolbox_stopNode([pitch], [127], Violin));
    }
}
