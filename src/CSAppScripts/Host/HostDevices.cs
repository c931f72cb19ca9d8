using Devices;
using StageEngine;

namespace CSAppScripts;

/// <summary>What the machine has, handed in by the program or by a test. One that is null counts as switched off.</summary>
public static class HostDevices
{
    static HostDevices() => FrameLoop.Beginning += () => (Midi, Radio, Location, Browser) = (null, null, null, null);

    public static IMidiPorts Midi { get; set; }
    public static IBluetoothRadio Radio { get; set; }
    public static ILocationService Location { get; set; }
    public static IBrowser Browser { get; set; }

    /// <summary>From any thread: a device's answer reaches the main thread, unless who asked is gone by then.</summary>
    internal static void BringHome(Component owner, Action answer) => FrameLoop.Post(() =>
    {
        if (owner != null) answer();
    });
}
