/*
 * Offers the members of a MIDI control with no device behind them: the attached name reads null,
 * and sending does nothing.
 */
using StageEngine;

namespace CSAppScripts;

/// <summary>A keyboard or drum at the USB port. None is ever attached yet.</summary>
public sealed class MidiUsbControl : Component
{
    public record struct MidiNoteMessage(string deviceName, int command, int channel, int note, int velocity);

    /// <summary>
    /// Callers may set these, but nothing in this class invokes them.
    /// </summary>
    public Action<string> midiOutputDeviceAttached, midiOutputDeviceDetached;
    public string attachedDevce => null;
    /// <summary>
    /// The empty accessors store no handler, so subscribing keeps no object alive and unsubscribing
    /// needs no match.
    /// </summary>
    public event Action<MidiNoteMessage> onMidiNoteOn { add { } remove { } }
    public event Action<MidiNoteMessage> onMidiNoteOff { add { } remove { } }

    public void SendMidiNoteOn(int note, int channel, int velocity) { }
    public void SendMidiNoteOff(int note, int channel, int velocity) { }
    public void BrightLight(int location, bool isRed, bool isBright) { }
    public void SendMidiOn(int[] pitchArr, int velocity) { }
    public void SendMidiOff(int[] pitchArr, int velocity) { }
    public void Mute(bool isMute, int channel) { }
    public void MuteAllChannel(bool isMute) { }
}
