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
    /// <summary>What the program sent, each message as "903C64".</summary>
    public List<string> Sent { get; } = [];

    public void Press(int note, int velocity = 100, int channel = 0) => Say((byte)(0x90 | channel), (byte)note, (byte)velocity);
    public void Release(int note, int channel = 0) => Say((byte)(0x80 | channel), (byte)note, 0);

    public void Say(params byte[] bytes)
    {
        if (IsPlugged) heard?.Invoke(bytes);
    }

    IReadOnlyList<string> IMidiPorts.Names() => IsPlugged ? [Name] : [];

    IMidiPort IMidiPorts.Open(string name, Action<byte[]> listener)
    {
        heard = listener;
        return this;
    }

    bool IMidiPort.IsLost => !IsPlugged;
    void IMidiPort.Send(byte[] message) => Sent.Add(Convert.ToHexString(message));
    void IDisposable.Dispose() => heard = null;
}
