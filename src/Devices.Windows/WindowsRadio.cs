using System.Globalization;
using System.Runtime.InteropServices.WindowsRuntime;
using Windows.Devices.Bluetooth;
using Windows.Devices.Bluetooth.Advertisement;
using Windows.Devices.Bluetooth.GenericAttributeProfile;
using Windows.Devices.Radios;

namespace Devices;

/// <summary>Bluetooth on Windows. A link lasts as long as the device and its services are held.</summary>
public sealed class WindowsRadio : IBluetoothRadio
{
    readonly WorkLine line = new();
    readonly List<IDisposable> held = [];
    readonly Dictionary<(Guid Service, Guid Characteristic), GattCharacteristic> characteristics = [];
    BluetoothLEAdvertisementWatcher watcher;
    BluetoothLink link;
    Radio radio;
    bool wasAsked;

    /// <summary>Who asks first waits a moment for the system.</summary>
    public bool IsOn
    {
        get
        {
            if (!wasAsked) line.Add(FindRadio).Wait(TimeSpan.FromMilliseconds(100));
            wasAsked = true;
            return radio?.State == RadioState.On;
        }
    }

    async Task FindRadio() =>
        radio = await BluetoothAdapter.GetDefaultAsync() is { IsLowEnergySupported: true } adapter ? await adapter.GetRadioAsync() : null;

    public void SwitchOn() => line.Add(async () =>
    {
        await FindRadio();
        if (radio != null && await Radio.RequestAccessAsync() == RadioAccessStatus.Allowed) await radio.SetStateAsync(RadioState.On);
    });

    public void Initialize(Action ready, Action<string> failed) => line.Add(async () =>
    {
        await FindRadio();
        if (radio?.State == RadioState.On) ready();
        else failed(radio == null ? "There is no Bluetooth adapter." : "Bluetooth is switched off.");
    }, e => failed(e.Message));

    public void StartScan(Action<BluetoothSighting> found) => line.Add(() => Task.Run(() =>
    {
        HashSet<ulong> told = [];
        watcher?.Stop();
        // The name comes only in the answer to an active scan.
        watcher = new() { ScanningMode = BluetoothLEScanningMode.Active };
        watcher.Received += (_, seen) =>
        {
            lock (told)
                if (seen.Advertisement.LocalName is not { Length: > 0 } || !told.Add(seen.BluetoothAddress)) return;
            found(new($"{seen.BluetoothAddress:X12}", seen.Advertisement.LocalName, seen.RawSignalStrengthInDBm));
        };
        watcher.Start();
    }));

    public void StopScan() => line.Add(() => Task.Run(() => watcher?.Stop()));

    public void Connect(string address, BluetoothLink asked) => line.Add(async () =>
    {
        link = asked;
        BluetoothLEDevice device = await BluetoothLEDevice.FromBluetoothAddressAsync(ulong.Parse(address, NumberStyles.HexNumber));
        held.Add(device ?? throw new IOException("The device is out of reach."));
        GattDeviceServicesResult services = await device.GetGattServicesAsync(BluetoothCacheMode.Uncached);
        if (services.Status != GattCommunicationStatus.Success) throw new IOException("The device does not answer.");
        held.AddRange(services.Services);
        device.ConnectionStatusChanged += (_, _) => line.Add(() => Task.Run(() =>
        {
            if (link == asked && device.ConnectionStatus == BluetoothConnectionStatus.Disconnected) Lose();
        }));

        asked.Up();
        foreach (GattDeviceService service in services.Services)
            foreach (GattCharacteristic characteristic in (await service.GetCharacteristicsAsync()).Characteristics ?? [])
            {
                characteristics[(service.Uuid, characteristic.Uuid)] = characteristic;
                asked.Offered(service.Uuid, characteristic.Uuid);
            }
    }, _ => Lose());

    public void DisconnectAll() => line.Add(() => Task.Run(Lose));

    void Lose()
    {
        characteristics.Clear();
        held.ForEach(each => each.Dispose());
        held.Clear();
        link?.Lost();
        link = null;
    }

    public void Write(string address, Guid service, Guid characteristic, byte[] bytes, Action<string> result) => line.Add(async () =>
    {
        GattCharacteristic target = characteristics[(service, characteristic)];
        result($"{await target.WriteValueAsync(bytes.AsBuffer(), GattWriteOption.WriteWithoutResponse)}");
    }, e => result(e.Message));

    public void Subscribe(string address, Guid service, Guid characteristic, Action<byte[]> heard) => line.Add(async () =>
    {
        GattCharacteristic source = characteristics[(service, characteristic)];
        source.ValueChanged += (_, change) => heard(change.CharacteristicValue.Length == 0 ? [] : change.CharacteristicValue.ToArray());
        await source.WriteClientCharacteristicConfigurationDescriptorAsync(GattClientCharacteristicConfigurationDescriptorValue.Notify);
    }, _ => Lose());

    public void Dispose()
    {
        StopScan();
        DisconnectAll();
    }
}
