/*
 * Gives a screen its end of the MIDI link. It registers a control with UsbMidiDriver, raises the
 * notes and device names the driver reports as events, and forwards outgoing messages to the
 * driver. Opening at the first frame and closing at destruction keep the driver's list of
 * receivers in step. The attach and detach calls maintain attachedDevce, which BrightLight and the
 * chord methods check before they send.
 */
using System.Text.Json;
using StageEngine;
using StgComm;

namespace CSAppScripts;

/// <summary>A keyboard or drum at the USB port. Add it to an object of the screen; it listens from its first frame to its end.</summary>
public sealed class MidiUsbControl : Component
{
    const int Channels = 16, ChannelVolume = 7, LowestKey = 21;
    const float ChordStagger = 0.01f;

    /// <summary>
    /// The member names are also the keys of the JSON that Parse reads. From the driver, command is
    /// the whole status byte: a note on channel 3 arrives as command 0x93 with channel 3.
    /// </summary>
    public record struct MidiNoteMessage(string deviceName, int command, int channel, int note, int velocity)
    {
        public override readonly string ToString() =>
            $"channel={channel} command={command}(0x{command:X}) note={note}  velocity={velocity}";
    }

    /// <summary>The device's name; null while there is none.</summary>
    public string attachedDevce;
    public event Action<MidiNoteMessage> onMidiNoteOff, onMidiNoteOn;
    public Action<string> midiOutputDeviceAttached, midiOutputDeviceDetached;

    UsbMidiDriver javaClass;
    /// <summary>
    /// The control registered with the driver: this one, another found by name, or null. It is
    /// remembered so that closing removes the one that was opened.
    /// </summary>
    MidiUsbControl receiver;

    /// <summary>
    /// Fetched on first use, so CloseUsbMidiDriver can tell by null that there is no driver to
    /// close and need not create one.
    /// </summary>
    UsbMidiDriver Driver => javaClass != null ? javaClass : javaClass = UsbMidiDriver.Instance;

    protected override void OnFirstFrame() => OpenUsbMidiDriver(null);
    protected override void OnDestroyed() => CloseUsbMidiDriver();

    /// <param name="callBcakObjName">The object whose control hears the devices; null for this one.</param>
    public void OpenUsbMidiDriver(string callBcakObjName)
    {
        MidiUsbControl before = receiver;
        bool isOwn = callBcakObjName == null || callBcakObjName == Name;
        receiver = isOwn ? this : SceneObject.FindComponents<MidiUsbControl>().Find(c => c.Name == callBcakObjName);
        if (receiver != null) Driver.openUsbMidiDriver(receiver);
        // The old receiver leaves after the new one has joined. The other way round the driver's
        // list could run empty, and it would close its ports just to open them again. On a first
        // opening the old one is null, which the driver filters out.
        if (before != receiver) Driver.closeUsbMidiDriver(before);
    }

    public void CloseUsbMidiDriver()
    {
        if (javaClass != null) javaClass.closeUsbMidiDriver(receiver);
        receiver = null;
        Platform.Log(LogKind.Log, "CloseUsbMidiDriver");
    }

    // From the driver

    static MidiNoteMessage Parse(string json) => JsonSerializer.Deserialize<MidiNoteMessage>(json);

    public void OnMidiNoteOn(string json) => onMidiNoteOn?.Invoke(Parse(json));
    public void OnMidiNoteOff(string json) => onMidiNoteOff?.Invoke(Parse(json));

    /// <summary>For a host that does not sort what it hears.</summary>
    public void IOSMidiReceived(string json)
    {
        MidiNoteMessage message = Parse(json);
        Platform.Log(LogKind.Log, "IOSMidiReceived message = " + message);
        // The low four bits hold the channel, so each kind of message spans sixteen values.
        // Commands outside the two ranges are logged and raise no event.
        if (message.command is >= 0x90 and <= 0x9F) onMidiNoteOn?.Invoke(message);
        else if (message.command is >= 0x80 and <= 0x8F) onMidiNoteOff?.Invoke(message);
    }

    public void OnMidiOutputDeviceAttached(string deviceName)
    {
        Platform.Log(LogKind.Log, deviceName + " 输出设备连接成功！");
        // Stored before the callback, so a handler can already light keys. With several devices
        // the latest one to attach is named.
        attachedDevce = deviceName;
        midiOutputDeviceAttached?.Invoke(deviceName);
    }

    public void OnMidiOutputDeviceDetached(string deviceName)
    {
        Platform.Log(LogKind.Log, deviceName + "输出设备连接断开！");
        midiOutputDeviceDetached?.Invoke(deviceName);
        // Cleared after the callback, and just when the named device is the one that went: if B is
        // named, losing A changes nothing. The null tells the driver to offer a remaining device.
        if (attachedDevce == deviceName) attachedDevce = null;
    }

    // To the device

    public void SendMidiControlChange(int channel, int function, int value) => Driver.sendMidiControlChange(channel, function, value);
    public void SendMidiNoteOn(int note, int channel, int velocity) => Driver.sendMidiNoteOn(note, channel, velocity);
    public void SendMidiNoteOff(int note, int channel, int velocity) => Driver.sendMidiNoteOff(note, channel, velocity);

    public void SendMidiSystemExclusive(int i1, int i2, int i3, int i4, int i5, int i6, int i7, int i8) =>
        Driver.sendMidiSystemExclusive(i1, i2, i3, i4, i5, i6, i7, i8);

    /// <summary>
    /// Unmuting sets the volume to 127, not to the level before the mute.
    /// </summary>
    public void Mute(bool isMute, int channel) => SendMidiControlChange(channel, ChannelVolume, isMute ? 0 : 127);

    public void MuteAllChannel(bool isMute)
    {
        for (int channel = 0; channel < Channels; channel++) Mute(isMute, channel);
    }

    /// <param name="location">0 is the lowest of 88 keys.</param>
    public void BrightLight(int location, bool isRed, bool isBright)
    {
        if (attachedDevce == null) return;
        // Red gives 0 or 1, the other colour 0x10 or 0x11; the higher one of each pair is bright.
        int state = (isRed ? 0 : 0x10) + (isBright ? 1 : 0);
        // Location 0 becomes note 21 and location 87 note 108. 0xF0 and 0xF7 open and close the
        // system exclusive message.
        SendMidiSystemExclusive(0xF0, 0x4D, 0x4C, 0x4C, 0x45, location + LowestKey, state, 0xF7);
    }

    public void SendMidiOn(int[] pitchArr, int velocity) => SendChord(pitchArr, pitch => SendMidiNoteOn(pitch, 0, velocity));
    public void SendMidiOff(int[] pitchArr, int velocity) => SendChord(pitchArr, pitch => SendMidiNoteOff(pitch, 0, velocity));

    void SendChord(int[] pitches, Action<int> send)
    {
        if (attachedDevce == null) return;
        // The notes of a chord leave one after the other: three pitches are sent with delays of 0,
        // 0.01 and 0.02. An empty array queues nothing.
        foreach ((int index, int pitch) in pitches.Index()) Loom.QueueOnMainThread(() => send(pitch), index * ChordStagger);
    }
}
