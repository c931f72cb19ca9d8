namespace Devices;

/// <summary>Bluetooth LE in the role of the central. No call waits or throws; answers come on any thread.</summary>
public interface IBluetoothRadio : IDisposable
{
    /// <summary>As far as is known at the moment.</summary>
    bool IsOn { get; }

    /// <summary>Switches it on, or shows the user where to do so.</summary>
    void SwitchOn();

    void Initialize(Action ready, Action<string> failed);
    void StartScan(Action<BluetoothSighting> found);
    void StopScan();
    void Connect(string address, BluetoothLink link);
    void DisconnectAll();

    /// <summary>Asks for no response; writes arrive in their order. The result is a text for the log.</summary>
    void Write(string address, Guid service, Guid characteristic, byte[] bytes, Action<string> result);

    void Subscribe(string address, Guid service, Guid characteristic, Action<byte[]> heard);
}

/// <param name="Advertised">The maker's bytes, if the device sent any.</param>
public sealed record BluetoothSighting(string Address, string Name, int Strength, byte[] Advertised = null);

/// <summary>Hears how a connection goes.</summary>
/// <param name="Offered">Once for each characteristic: its service, then itself.</param>
/// <param name="Lost">It could not be made, or has ended.</param>
public sealed record BluetoothLink(Action Up, Action<Guid, Guid> Offered, Action Lost);

public static class BluetoothId
{
    /// <summary>From the full form, or from the four or eight digits that stand for one.</summary>
    public static Guid Of(string id) => Guid.Parse(id.Length <= 8 ? id.PadLeft(8, '0') + "-0000-1000-8000-00805F9B34FB" : id);
}
