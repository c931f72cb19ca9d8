/*
 * Drives score playback and single notes from scene buttons. The first frame fills both fields,
 * hooks the captions to them, lays out a score, creates the player from its render pointer,
 * switches the tracks on, and then creates the synthesiser and adds a track to it. From then on
 * the button methods hold no state: those that need a number read their field through Number at
 * the press and hand it to the inherited player calls or to MidiToolbox.
 */
using System.Globalization;
using com.quorble.BGT.structs;
using com.quorble.Midi;
using CSAppScripts;
using StageEngine;

namespace AppScripts;

/// <summary>Buttons for trying the score player and the note synthesiser.</summary>
public sealed class MidiPlayerDemo : ScoreTestPlayer
{
    const int Piano = 0, Drums = 1, Violin = 2;

    /// <summary>A speed or a track, and a pitch.</summary>
    public InputField text, text2;

    /// <summary>
    /// Text that does not parse counts as 0. The invariant culture reads "1.5" as one and a half
    /// whatever the system's language.
    /// </summary>
    static float Number(InputField field) => float.TryParse(field.Value, CultureInfo.InvariantCulture, out float value) ? value : 0;

    protected override void OnFirstFrame()
    {
        (text.Value, text2.Value) = ("1", "60");
        Label("Row0/SetMidiSpeed", "SetMidiSpeed", text);
        Label("Row4/PlayViolin", "playNode", text2);
        Label("Row4/StopViolin", "stopNode", text2);
        DumpTracks(Lay("/bgt/小号测试.bgt", 1, new RenderInfor { baseNoteWidth = 60.09f }, [0]));
        CreatePlayer(musicScoreRenderPtr);
        TurnOnAll();
        CreateSynthesiser();
        MidiToolbox.addTrack(40, 0);
    }

    /// <summary>The button reads like the call that it makes.</summary>
    void Label(string button, string call, InputField argument)
    {
        void Show(string value) => Object.getChildByName(button + "/Text").setText($"{call}({value})");
        argument.Changed.Add(Show);
        // The field was filled before the listener was added, so the first caption has to be
        // written here.
        Show(argument.Value);
    }

    public void ChangeSpeed() => SetMidiSpeed(Number(text));
    /// <summary>
    /// The cast cuts the fraction off: "2.9" switches track 2.
    /// </summary>
    public void TurnOn() => SwitchTrack((int)Number(text), true);
    public void TurnOff() => SwitchTrack((int)Number(text), false);
    public void TurnOnAll() => SwitchAllTracks(true);
    public void TurnOffAll() => SwitchAllTracks(false);

    public void play1Node() => Sound([60], Piano, 1);
    public void play3Node() => Sound([60, 62, 64], Piano, 1);
    public void play3Arpeggio() => SoundArpeggio(Piano);
    public void PlayDrum(int pitch) => Sound([pitch], Drums, 1);
    public void PlayViolin() => Sound([(int)Number(text2)], Violin, 0);
    /// <summary>
    /// The stop goes to the pitch that the field holds now, so text2 must stay the same between
    /// play and stop.
    /// </summary>
    public void StopViolin() => MidiToolbox.midiToolbox_stopNode([(int)Number(text2)], [0], Violin);
}
