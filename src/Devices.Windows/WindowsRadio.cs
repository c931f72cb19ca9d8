/*
 * Scans for Bluetooth LE devices through the Windows runtime, links to one and carries bytes to
 * and from its characteristics. Public methods only queue a job on one work line and return; IsOn
 * may also wait briefly. A job blocks until Windows has answered, so the next one finds its work
 * complete, and the link's fields need no lock because only jobs touch them. Connect fills the
 * table in which Write and Subscribe look up their characteristic, and Lose empties it again.
 * Events from Windows arrive outside the line, so a disconnect is queued as a job too.
 */
using System.Globalization;
using static Devices.WindowsObjects;

namespace Devices;

/// <summary>Bluetooth on Windows. A link lasts as long as the device and its services are held.</summary>
public sealed class WindowsRadio : IBluetoothRadio
{
    readonly WorkLine line = new();
    /// <summary>
    /// The device first, then its services, all closed by Lose.
    /// </summary>
    readonly List<IClosable> held = [];
    /// <summary>
    /// Filled by Connect; a pair that is not in it makes the lookup throw, which Write reports as
    /// text and Subscribe answers with Lose.
    /// </summary>
    readonly Dictionary<(Guid Service, Guid Characteristic), IGattCharacteristic> characteristics = [];
    IBluetoothLEAdvertisementWatcher watcher;
    BluetoothLink link;
    /// <summary>
    /// Null until FindRadio has succeeded, and also without an adapter or without low energy
    /// support.
    /// </summary>
    IRadio radio;
    bool wasAsked;

    /// <summary>Who asks first waits a moment for the system.</summary>
    public bool IsOn
    {
        get
        {
            // The search goes on if 100 ms are not enough: this answer is then false, and later
            // ones see what it found.
            if (!wasAsked) Do(FindRadio).Wait(TimeSpan.FromMilliseconds(100));
            wasAsked = true;
            return radio?.State() == RadioState.On;
        }
    }

    /// <summary>A job of this line, which may wait for the system.</summary>
    Task Do(Action job, Action<Exception> failed = null) => line.Add(() => Task.Run(job), failed);

    void FindRadio()
    {
        var adapter = Await<IBluetoothAdapter>(Class<IBluetoothAdapterStatics>("Windows.Devices.Bluetooth.BluetoothAdapter").GetDefaultAsync());
        radio = adapter?.IsLowEnergySupported() == true ? Await<IRadio>(adapter.GetRadioAsync()) : null;
    }

    public void SwitchOn() => Do(() =>
    {
        FindRadio();
        if (radio != null && AwaitValue<RadioAccessStatus>(Class<IRadioStatics>("Windows.Devices.Radios.Radio").RequestAccessAsync()) ==
            RadioAccessStatus.Allowed) AwaitValue<RadioAccessStatus>(radio.SetStateAsync(RadioState.On));
    });

    public void Initialize(Action ready, Action<string> failed) => Do(() =>
    {
        FindRadio();
        if (radio?.State() == RadioState.On) ready();
        else failed(radio == null ? "There is no Bluetooth adapter." : "Bluetooth is switched off.");
    }, e => failed(e.Message));

    public void StartScan(Action<BluetoothSighting> found) => Do(() =>
    {
        // One scan tells each pair of address and name once, so a device that changes its name is
        // told again.
        HashSet<(ulong Address, string Name)> told = [];
        watcher?.Stop();
        watcher = New<IBluetoothLEAdvertisementWatcher>("Windows.Devices.Bluetooth.Advertisement.BluetoothLEAdvertisementWatcher");
        // The whole name comes only in the answer to an active scan.
        watcher.SetScanningMode(BluetoothLEScanningMode.Active);
        watcher.AddReceived(new ReceivedHandler(seen =>
        {
            string name = TextOf(seen.Advertisement().LocalName());
            ulong address = seen.BluetoothAddress();
            lock (told)
                if (name.Length == 0 || !told.Add((address, name))) return;
            // Twelve hexadecimal digits, which Connect parses back: 0x1A2B3C becomes 001A2B3C0000
            // only if shifted, so the zeros must stay in front, as 0000001A2B3C.
            found(new($"{address:X12}", name, seen.RawSignalStrengthInDBm()));
        }));
        watcher.Start();
    });

    public void StopScan() => Do(() => watcher?.Stop());

    public void Connect(string address, BluetoothLink asked) => Do(() =>
    {
        // Set before anything can fail, so that Lose can tell this link.
        link = asked;
        var device = Await<IBluetoothLEDevice>(Class<IBluetoothLEDeviceStatics>("Windows.Devices.Bluetooth.BluetoothLEDevice")
            .FromBluetoothAddressAsync(ulong.Parse(address, NumberStyles.HexNumber)));
        // Held at once, so that a failure further down still closes it.
        held.Add((IClosable)device ?? throw new IOException("The device is out of reach."));
        var found = Await<IGattDeviceServicesResult>(
            ((IBluetoothLEDevice3)device).GetGattServicesWithCacheModeAsync(BluetoothCacheMode.Uncached));
        if (found.Status() != GattCommunicationStatus.Success) throw new IOException("The device does not answer.");
        List<IGattDeviceService> services = ListOf<IGattDeviceService>(found.Services());
        held.AddRange(services.Cast<IClosable>());
        // A listener that holds the device would keep it for good, as the device holds the listener.
        device.AddConnectionStatusChanged(new ConnectionStatusChangedHandler(changed => Do(() =>
        {
            // By the time this job runs another link may have taken over, which an old device's
            // event must not end.
            if (link == asked && changed.ConnectionStatus() == BluetoothConnectionStatus.Disconnected) Lose();
        })));

        asked.Up();
        foreach (IGattDeviceService service in services)
            foreach (var characteristic in ListOf<IGattCharacteristic>(
                Await<IGattCharacteristicsResult>(((IGattDeviceService3)service).GetCharacteristicsAsync()).Characteristics()))
            {
                // A Write queued from within Offered runs only after this whole job.
                characteristics[(service.Uuid(), characteristic.Uuid())] = characteristic;
                asked.Offered(service.Uuid(), characteristic.Uuid());
            }
    }, _ => Lose());

    public void DisconnectAll() => Do(Lose);

    /// <summary>
    /// Runs on the line. A second call finds nothing held and no link, so Lost is told once. If
    /// Lost calls Connect, that job waits its turn, and clearing the link here cannot wipe the new
    /// one.
    /// </summary>
    void Lose()
    {
        characteristics.Clear();
        held.ForEach(each => each.Close());
        held.Clear();
        link?.Lost();
        link = null;
    }

    public void Write(string address, Guid service, Guid characteristic, byte[] bytes, Action<string> result) => Do(() =>
    {
        nint call = characteristics[(service, characteristic)].WriteValueWithOptionAsync(BufferOf(bytes), GattWriteOption.WriteWithoutResponse);
        result($"{AwaitValue<GattCommunicationStatus>(call)}");
    }, e => result(e.Message));

    public void Subscribe(string address, Guid service, Guid characteristic, Action<byte[]> heard) => Do(() =>
    {
        IGattCharacteristic source = characteristics[(service, characteristic)];
        // Listens before notifications are switched on, so that the first is not missed.
        source.AddValueChanged(new ValueChangedHandler(heard));
        AwaitValue<GattCommunicationStatus>(source.WriteClientCharacteristicConfigurationDescriptorAsync(
            GattClientCharacteristicConfigurationDescriptorValue.Notify));
    }, _ => Lose());

    public void Dispose()
    {
        StopScan();
        DisconnectAll();
    }
}
