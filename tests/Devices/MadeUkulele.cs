/*
 * Stands in for the Bluetooth radio by installing itself as HostDevices.Radio. Scanning and
 * connecting call back during the call itself, with no frame between. What the app writes to the
 * ukulele gathers in Frames, from which the lights are read; Say sends bytes the other way once
 * Subscribe has set the listener.
 */
using CSAppScripts;
using Devices;

namespace Tests.Devices;

/// <summary>A radio with one ukulele in reach, and a stranger. Make it after the world.</summary>
public sealed class MadeUkulele : IBluetoothRadio
{
    public const string Address = "00:11:22:33:44:55";

    BluetoothLink link;
    Action<byte[]> listener;

    public MadeUkulele() => HostDevices.Radio = this;

    /// <summary>One that the app is connected to; that takes a frame.</summary>
    public static MadeUkulele Connected(StageFixture stage)
    {
        MadeUkulele ukulele = new();
        BLEHelper.instance.ConnectToDevice(new() { Name = BLEHelper.DiscoverDeviceName, Address = Address });
        stage.Step();
        return ukulele;
    }

    public bool IsOn { get; set; } = true;
    public bool IsLookedFor { get; private set; }
    public List<byte[]> Frames { get; } = [];
    public bool IsFlashing => LastLights[1] == 0x56;

    /// <summary>What is lit now as "string-fret", by fret and then string: "2-1 4-3".</summary>
    public string Lit => string.Join(' ', Enumerable.Range(0, 144)
        .Where(n => (LastLights[2 + n / 8] >> n % 8 & 1) == 1)
        .Select(n => $"{n % 4 + 1}-{n / 4 + 1}"));

    /// <summary>
    /// A light frame has 20 bytes: two of head and 18 with a bit for each of 144 lights. Bit 5 of
    /// the third byte is n = 5, shown as 2-2. Before any such frame, all lights are dark.
    /// </summary>
    byte[] LastLights => Frames.FindLast(frame => frame.Length == 20) ?? new byte[20];

    public void Say(params byte[] bytes) => listener?.Invoke(bytes);
    public void PressPlay() => Say(0xAA, 0x70);

    /// <summary>Also what happens when it is carried out of reach.</summary>
    public void DisconnectAll()
    {
        // The link is told first, then both fields are emptied, so a second call and a later Say
        // do nothing.
        link?.Lost();
        (link, listener) = (null, null);
    }

    public void SwitchOn() => IsOn = true;

    public void Initialize(Action ready, Action<string> failed)
    {
        if (IsOn) ready();
        else failed("switched off");
    }

    public void StartScan(Action<BluetoothSighting> found)
    {
        IsLookedFor = true;
        found(new("66:77:88:99:AA:BB", BLEHelper.DiscoverDeviceName.ToLowerInvariant(), -70));
        found(new(Address, BLEHelper.DiscoverDeviceName, -50));
        found(new(Address, BLEHelper.DiscoverDeviceName, -48, [1, 2]));
    }

    public void StopScan() => IsLookedFor = false;

    public void Connect(string address, BluetoothLink asked)
    {
        link = asked;
        link.Up();
        // FFE9 is offered first under another service, so the characteristic alone does not tell
        // which pair to take.
        link.Offered(BluetoothId.Of("1800"), BluetoothId.Of("FFE9"));
        link.Offered(BluetoothId.Of("FFE0"), BluetoothId.Of("FFE4"));
        link.Offered(BluetoothId.Of("FFE0"), BluetoothId.Of("FFE9"));
    }

    public void Write(string address, Guid service, Guid characteristic, byte[] bytes, Action<string> result)
    {
        // Other addresses and characteristics are ignored, and result is not called.
        if (address == Address && characteristic == BluetoothId.Of("FFE9")) Frames.Add(bytes);
    }

    public void Subscribe(string address, Guid service, Guid characteristic, Action<byte[]> heard)
    {
        if (characteristic == BluetoothId.Of("FFE4")) listener = heard;
    }

    public void Dispose() => DisconnectAll();
}
