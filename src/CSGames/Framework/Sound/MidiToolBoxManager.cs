/*
 * Starts and stops single notes on track 0 of the synthesiser, once it has been created with the
 * default sound font.
 */
using com.quorble.Midi;

namespace BGTAndMidiManager;

/// <summary>Sounds single notes, as keys do.</summary>
public sealed class MidiToolBoxManager : Singleton<MidiToolBoxManager>
{
    public void MIdiToolBoxInit() => CreateMidiToolBox();
    public void CreateMidiToolBox() => MidiToolbox.create(SoundFonts.Default, 0, 0);
    /// <summary>
    /// Sounds at 127, the highest MIDI velocity.
    /// </summary>
    public void PlayMidiToolBoxNode(int pitch) => MidiToolbox.midiToolbox_playNode([pitch], [127], 0, 0);
    public void StopMidiToolBox(int pitch) => MidiToolbox.midiToolbox_stopNode([pitch], [0], 0);
    public void freeMidiToolBox() => MidiToolbox.midiToolbox_free();
}
