/*
 * Shares the machine's MIDI devices among the listening controls. Look compares the names the host
 * reports with the open ports, and Attach and Detach bring the two into line and tell the
 * receivers. Incoming bytes pass through a parser and BringHome to Report, which hands them on as
 * JSON. Outgoing messages go to every open port. When the last receiver closes, the ports are
 * disposed.
 */
using System.Text.Json;
using Devices;
using StageEngine;
using StgUtils;

namespace CSAppScripts;

/// <summary>Keeps every MIDI device open while a screen listens, and looks for new ones once a second.</summary>
public sealed class UsbMidiDriver : StgSingleton<UsbMidiDriver>
{
    const int NoteOff = 0x80, NoteOn = 0x90, ControlChange = 0xB0;
    const float SecondsBetweenLooks = 1;

    /// <summary>
    /// Keyed by device name, so two devices with the same name share one entry.
    /// </summary>
    readonly Dictionary<string, IMidiPort> ports = [];
    /// <summary>Screens lie on a stack, so more than one may be open.</summary>
    MidiUsbControl[] receivers = [];
    float untilLook;

    public void openUsbMidiDriver(MidiUsbControl receiver)
    {
        if (receivers.Contains(receiver)) return;
        // A new array replaces the old one, because Tell may be walking through it when a callback
        // opens or closes a receiver.
        receivers = [.. receivers, receiver];
        // A newcomer first hears of the ports already open; the Look that follows tells it of new
        // ones.
        foreach (string name in ports.Keys.ToArray()) receiver.OnMidiOutputDeviceAttached(name);
        Look();
    }

    public void closeUsbMidiDriver(MidiUsbControl receiver)
    {
        // Receivers that have become null are swept out too, and a null argument does no harm.
        receivers = [.. receivers.Where(r => r != null && r != receiver)];
        if (receivers.Length == 0) ClosePorts();
    }

    protected override void OnDestroyed() => ClosePorts();

    void ClosePorts()
    {
        foreach (IMidiPort port in ports.Values) port.Dispose();
        ports.Clear();
    }

    protected override void OnFrame()
    {
        untilLook -= Time.RealDelta;
        if (untilLook <= 0 && receivers.Length > 0) Look();
    }

    void Look()
    {
        untilLook = SecondsBetweenLooks;
        IReadOnlyList<string> present = HostDevices.Midi?.Names() ?? [];
        // Lost ports go first, so a device that is lost but still listed is opened again by the
        // loop below in the same pass. Without a MIDI host the list is empty and the open ports
        // are detached.
        foreach ((string name, IMidiPort port) in ports.ToArray())
            if (port.IsLost || !present.Contains(name)) Detach(name);
        // The receivers are counted again for each name, since a callback from Attach may have
        // closed the last one.
        foreach (string name in present)
            if (!ports.ContainsKey(name) && receivers.Length > 0) Attach(name);
    }

    void Attach(string name)
    {
        MidiParser parser = new((status, note, velocity) =>
        {
            if ((status & 0xF0) is NoteOn or NoteOff) HostDevices.BringHome(this, () => Report(name, status, note, velocity));
        });
        // A device that does not open gets no entry, so the next look tries it again.
        if (HostDevices.Midi.Open(name, bytes => parser.Take(bytes)) is not { } port) return;
        // Entered before the receivers are told, so that a handler can send to the device at once.
        ports[name] = port;
        Tell(receiver => receiver.OnMidiOutputDeviceAttached(name));
    }

    void Detach(string name)
    {
        if (!ports.Remove(name, out IMidiPort port)) return;
        port.Dispose();
        Tell(receiver => receiver.OnMidiOutputDeviceDetached(name));
        // A control knows one device only; one that is still there takes the place.
        Tell(receiver =>
        {
            if (receiver.attachedDevce == null && ports.Count > 0) receiver.OnMidiOutputDeviceAttached(ports.Keys.First());
        });
    }

    void Report(string name, int status, int note, int velocity)
    {
        // The status stays as it came: 0x93 with velocity 0 reaches OnMidiNoteOff with command
        // 0x93 and channel 3.
        string json = JsonSerializer.Serialize(new MidiUsbControl.MidiNoteMessage(name, status, status & 0x0F, note, velocity));
        // Most devices end a note by striking it with no force.
        bool isOn = (status & 0xF0) == NoteOn && velocity > 0;
        Tell(receiver =>
        {
            // A receiver that is not running misses notes but still hears of devices, which keeps
            // its attachedDevce up to date.
            if (!receiver.IsRunning) return;
            if (isOn) receiver.OnMidiNoteOn(json);
            else receiver.OnMidiNoteOff(json);
        });
    }

    void Tell(Action<MidiUsbControl> message)
    {
        foreach (MidiUsbControl receiver in receivers)
            if (receiver != null) message(receiver);
    }

    public void sendMidiControlChange(int channel, int function, int value) => Send(ControlChange, channel, function, value);
    public void sendMidiNoteOn(int note, int channel, int velocity) => Send(NoteOn, channel, note, velocity);
    public void sendMidiNoteOff(int note, int channel, int velocity) => Send(NoteOff, channel, note, velocity);
    /// <summary>
    /// These bytes are not cut to seven bits, as the opening 0xF0 and closing 0xF7 need the top
    /// bit.
    /// </summary>
    public void sendMidiSystemExclusive(params int[] bytes) => Send([.. bytes.Select(value => (byte)value)]);

    /// <summary>
    /// Note 60 on channel 2 becomes 0x92, 0x3C and the velocity. Data bytes keep seven bits because
    /// a set top bit marks a status byte, so 130 would go out as 2.
    /// </summary>
    void Send(int kind, int channel, int first, int second) =>
        Send([(byte)(kind | channel & 0x0F), (byte)(first & 0x7F), (byte)(second & 0x7F)]);

    void Send(byte[] message)
    {
        foreach (IMidiPort port in ports.Values) port.Send(message);
    }
}
