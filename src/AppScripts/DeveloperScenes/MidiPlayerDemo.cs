using System.Globalization;
using com.quorble.BGT;
using com.quorble.BGT.structs;
using com.quorble.common;
using com.quorble.Midi;
using CSAppScripts;
using CSUtils;
using StageEngine;

namespace AppScripts;

/// <summary>Buttons for trying the score player and the note synthesiser.</summary>
public sealed class MidiPlayerDemo : Component
{
    const int Piano = 0, Drums = 1, Violin = 2;

    /// <summary>A speed or a track, and a pitch.</summary>
    public InputField text, text2;
    MusicScoreRender musicScoreRender;

    static float Number(InputField field) => float.TryParse(field.Value, CultureInfo.InvariantCulture, out float value) ? value : 0;
    IEnumerable<int> Tracks => Enumerable.Range(0, musicScoreRender.trackNum);

    protected override void OnFirstFrame()
    {
        (text.Value, text2.Value) = ("1", "60");
        Label("Row0/SetMidiSpeed", "SetMidiSpeed", text);
        Label("Row4/PlayViolin", "playNode", text2);
        Label("Row4/StopViolin", "stopNode", text2);
        SharedEngine.Scores.Claim(this);
        SharedEngine.ScorePlayer.Claim(this);
        SharedEngine.Notes.Claim(this);
        BGTParse.parse(Platform.PackagedFolder + "/bgt/小号测试.bgt", new BgtConfig(1));
        musicScoreRender = BGTParse.render(new RenderInfor { spaceHeight = 30, baseNoteWidth = 60.09f }, [0], null, -1, 1);
        foreach (int track in Tracks) CLog.i("MidiPlayerDemo", $"trackIndex={track}, trackName={musicScoreRender.trackRenderArr[track].name}");
        MidiPlayer.createWithMSRender(BGTParse.currentMSRenderPtr(), KeyboardManager.SoundFont);
        TurnOnAll();
        MidiToolbox.create(KeyboardManager.SoundFont, 0, 0);
        MidiToolbox.addTrack(1, 126);
        MidiToolbox.addTrack(40, 0);
    }

    /// <summary>The button reads like the call that it makes.</summary>
    void Label(string button, string call, InputField argument)
    {
        void Show(string value) => Object.getChildByName(button + "/Text").setText($"{call}({value})");
        argument.Changed.Add(Show);
        Show(argument.Value);
    }

    protected override void OnDestroyed()
    {
        MidiPlayer.stop();
        SharedEngine.ScorePlayer.Release(this);
        SharedEngine.Notes.Release(this);
        SharedEngine.Scores.Release(this);
    }

    public void PlayMIDI() => MidiPlayer.start();
    public void StopMIDI() => MidiPlayer.stop();
    public void SetMidiSpeed() => MidiPlayer.setSpeed(Number(text));
    public void TurnOn() => MidiPlayer.turnOnTrack((int)Number(text));
    public void TurnOff() => MidiPlayer.turnOffTrack((int)Number(text));
    public void TurnOnAll() { foreach (int track in Tracks) MidiPlayer.turnOnTrack(track); }
    public void TurnOffAll() { foreach (int track in Tracks) MidiPlayer.turnOffTrack(track); }
    public void turnOnMetronome() => MidiPlayer.turnOnTrack(musicScoreRender.trackNum);
    public void turnOffMetronome() => MidiPlayer.turnOffTrack(musicScoreRender.trackNum);

    public void play1Node() => MidiToolbox.midiToolbox_playNode([60], [127], Piano, 1);
    public void play3Node() => MidiToolbox.midiToolbox_playNode([60, 62, 64], [127, 127, 127], Piano, 1);
    public void play3Arpeggio() => MidiToolbox.midiToolbox_playArpeggio([60, 62, 64], [127, 127, 127], Piano, 0.3f, 1);
    public void PlayDrum(int pitch) => MidiToolbox.midiToolbox_playNode([pitch], [127], Drums, 1);
    public void PlayViolin() => MidiToolbox.midiToolbox_playNode([(int)Number(text2)], [127], Violin, 0);
    public void StopViolin() => MidiToolbox.midiToolbox_stopNode([(int)Number(text2)], [0], Violin);
}
