using NAudio;
using NAudio.Midi;

namespace Devices;

/// <summary>
/// The MIDI devices on Windows. An input and an output of the same name are one device; the system's own synthesiser is none.
/// </summary>
public sealed class WindowsMidiPorts : IMidiPorts
{
    static List<string> Inputs() => [.. Enumerable.Range(0, MidiIn.NumberOfDevices).Select(i => MidiIn.DeviceInfo(i).ProductName)];
    static List<string> Outputs() => [.. Enumerable.Range(0, MidiOut.NumberOfDevices).Select(i => MidiOut.DeviceInfo(i).ProductName)];

    /// <summary>Any call fails when the device is pulled out just then.</summary>
    static bool Try(Action call)
    {
        try { call(); }
        catch (MmException) { return false; }
        return true;
    }

    public IReadOnlyList<string> Names()
    {
        List<string> names = [];
        Try(() => names.AddRange(Inputs().Distinct()));
        return names;
    }

    public IMidiPort Open(string name, Action<byte[]> heard)
    {
        Port port = new();
        if (Try(() => port.Open(name, heard))) return port;
        port.Dispose();
        return null;
    }

    static byte[] Unpack(int packed) => BitConverter.GetBytes(packed)[..MidiParser.LengthOf(packed & 0xFF)];

    sealed class Port : IMidiPort
    {
        const byte SystemExclusive = 0xF0;

        MidiIn input;
        MidiOut output;

        /// <summary>Starting what runs changes nothing, and fails once the device was away.</summary>
        public bool IsLost => !Try(input.Start);

        public void Open(string name, Action<byte[]> heard)
        {
            input = new MidiIn(Inputs().IndexOf(name));
            input.MessageReceived += (_, message) => heard(Unpack(message.RawMessage));
            input.Start();
            if (Outputs().IndexOf(name) is >= 0 and int index) Try(() => output = new MidiOut(index));
        }

        public void Send(byte[] message) => Try(() =>
        {
            if (message[0] == SystemExclusive) output?.SendBuffer(message);
            else output?.Send(BitConverter.ToInt32([.. message, 0, 0, 0]));
        });

        public void Dispose()
        {
            Try(() => input?.Dispose());
            Try(() => output?.Dispose());
        }
    }
}
