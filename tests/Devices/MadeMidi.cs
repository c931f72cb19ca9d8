using CSAppScripts;
using Devices;

namespace Tests.Devices;

/// <summary>A keyboard or drum for tests. It is plugged in from the start; make it after the world.</summary>
public sealed class MadeMidi : IMidiPorts, IMidiPort
{
    public const string Name = "Made drum";

    Action<byte[]> heard;

    public MadeMidi() => HostDevices.Midi = this;

    public bool IsPlugged { get; set; } = true;
    /// <summary>Another device, which stays silent.</summary>
    public bool HasKeyboard { get; set; }
    /// <summary>What the program sent, each message as "903C64".</summary>
    public List<string> Sent { get; } = [];

    public void Press(int note, int velocity = 100, int channel = 0) => Say((byte)(0x90 | channel), (byte)note, (byte)velocity);
    public void Release(int note, int channel = 0) => Say((byte)(0x80 | channel), (byte)note, 0);

    public void Say(params byte[] bytes)
    {
        if (IsPlugged) heard?.Invoke(bytes);
    }

    IReadOnlyList<string> IMidiPorts.Names() => [.. HasKeyboard ? ["Made keyboard"] : (string[])[], .. IsPlugged ? [Name] : (string[])[]];

    IMidiPort IMidiPorts.Open(string name, Action<byte[]> listener)
    {
        if (name != Name) return new Silent();
        heard = listener;
        return this;
    }

    bool IMidiPort.IsLost => !IsPlugged;
    void IMidiPort.Send(byte[] message) => Sent.Add(Convert.ToHexString(message));
    void IDisposable.Dispose() => heard = null;

    sealed class Silent : IMidiPort
    {
        public bool IsLost => false;
        public void Send(byte[] message) { }
        public void Dispose() { }
    }
}
