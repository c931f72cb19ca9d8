/*
 * Finds the ukulele over Bluetooth, connects to it and exchanges short byte messages with it.
 * Callers initialise, scan, hand a found device to ConnectToDevice and follow the events. Radio
 * callbacks that change state pass through Home first. The flags and the attempt counter then
 * decide whether a late report still counts. Once the writing characteristic is offered, a
 * heartbeat routine asks for the battery level until the link ends.
 */
using System.Collections;
using CSUtils;
using Devices;
using StageEngine;

namespace CSAppScripts;

/// <summary>The link to the ukulele whose frets light up. A lost link stays lost until somebody connects again.</summary>
public sealed partial class BLEHelper : Component
{
    public const string DiscoverDeviceName = "Quorble-Ukulele";

    const string _serviceUUID = "FFE0", _writeCharacteristicUUID = "FFE9", _notifyCharacteristicUUID = "FFE4";
    const byte PlayButton = 0x70, BatteryReport = 0xBB, BatteryQuery = 0xCC;
    const float HeartbeatSeconds = 300;

    public delegate void VoidDelegate();
    public delegate void DeviceDelegate(BLEDevice device);
    public delegate void BatteryUpdate(int level);
    public delegate void MessageDelegate(string message);

    static readonly Guid service = BluetoothId.Of(_serviceUUID);
    static readonly Guid writing = BluetoothId.Of(_writeCharacteristicUUID), notifying = BluetoothId.Of(_notifyCharacteristicUUID);
    static BLEHelper _instance;

    public bool isInitialized, isScanning, isConnecting, isConnected;
    /// <summary>Kept after the link is lost.</summary>
    public BLEDevice connectedDevice;

    public event VoidDelegate onInitialize, onInitializeErr, onDeviceConnectFailed, onDevicePlayButtonPressed;
    public event DeviceDelegate onDeviceDiscoved, onDeviceConnected;
    public event BatteryUpdate onBatteryLevelUpdate;
    public event MessageDelegate onGetDeviceMessage;

    /// <summary>
    /// Keyed by address so that repeated sightings of one device raise the event once. StartScan
    /// announces the entries again, StopScan empties them.
    /// </summary>
    readonly OrderedDictionary<string, BLEDevice> _deviceList = [];
    /// <summary>
    /// Number of the newest connection attempt. Reports that carry an older number are dropped.
    /// </summary>
    int lastAttempt;

    public static BLEHelper instance
    {
        // The object is built on first use and kept across scenes, so handlers on its events
        // outlast the screen that added them until they are removed.
        get
        {
            if (_instance != null) return _instance;
            var o = new SceneObject("BLEHelper");
            KeepAcrossScenes(o);
            return _instance = o.Add<BLEHelper>();
        }
    }

    static IBluetoothRadio Radio => HostDevices.Radio;
    static void Log(string text) => CLog.i("Bluetooth", text);
    static string Hex(byte[] bytes) => "0x" + Convert.ToHexString(bytes);
    void Home(Action answer) => HostDevices.BringHome(this, answer);

    public void Initialize()
    {
        void Ready()
        {
            Log("BLEHelper Initialize OK");
            isInitialized = true;
            onInitialize?.Invoke();
        }
        void Failed(string error)
        {
            Log("BLEHelper Initialize error : " + error);
            onInitializeErr?.Invoke();
        }

        // A missing radio takes the same way through Home as a radio error, so listeners get
        // onInitializeErr in both cases.
        if (Radio == null) Home(() => Failed("This machine has no Bluetooth."));
        else Radio.Initialize(() => Home(Ready), error => Home(() => Failed(error)));
    }

    public void StartScan()
    {
        Log("BLEHelper StartScan");
        // Known devices are announced here because Found stays silent about an address it already
        // has. The loop runs over a copy, since a handler may call StopScan, which clears the
        // list.
        foreach (BLEDevice device in _deviceList.Values.ToArray()) onDeviceDiscoved?.Invoke(device);
        // Set before the radio starts, or Found would turn the first sightings away.
        isScanning = true;
        Radio?.StartScan(sighting => Home(() => Found(sighting)));
    }

    void Found(BluetoothSighting sighting)
    {
        // A sighting may still be on its way home when StopScan runs; let in, it would refill the
        // list that was just cleared.
        if (!isScanning) return;
        (string address, string name, int strength, byte[] data) = sighting;
        Log($"BLEHelper FindDevice: {name} address: {address}");
        Log(data is { Length: > 0 }
            ? $"BLEHelper FindDevice: {name} address: {address} RSSI: {strength} Data Length: {data.Length} Bytes: {Hex(data)}"
            : $"BLEHelper FindDevice: {name} address: {address} RSSI: {strength}");
        if (name != DiscoverDeviceName || _deviceList.ContainsKey(address)) return;

        BLEDevice device = _deviceList[address] = new() { Name = name, Address = address };
        onDeviceDiscoved?.Invoke(device);
    }

    public void StopScan()
    {
        Log("BLEHelper StopScan");
        isScanning = false;
        Radio?.StopScan();
        _deviceList.Clear();
    }

    public void ConnectToDevice(BLEDevice device)
    {
        // The old link goes first, and its heartbeat with it: a routine asleep in its long wait
        // could wake to find isConnected true again and run beside the new one.
        DisconnectAll();
        StopHeartbeat();
        Log($"BLEHelper ConnectToDevice: {device.Name} - {device.Address}");

        // The end of the link that was just dropped must not count as this one's failure.
        int attempt = ++lastAttempt;
        // The number is compared when the report comes home, not when the radio sends it. If
        // attempt 4 is followed by attempt 5, a late Lost from 4 finds lastAttempt at 5 and is
        // ignored.
        void Hear(Action report) => Home(() =>
        {
            if (attempt == lastAttempt) report();
        });

        if (Radio == null) Hear(LinkLost);
        else Radio.Connect(device.Address, new(
            Up: () => Hear(() => LinkUp(device)),
            Offered: (serviceId, characteristic) => Hear(() => Offered(device, serviceId, characteristic)),
            Lost: () => Hear(LinkLost)));
    }

    /// <summary>
    /// From here until a characteristic of the right service is offered, isConnecting is true; the
    /// wait for the radio itself is not covered. The device is kept in connectedDevice before
    /// StopScan empties the list.
    /// </summary>
    void LinkUp(BLEDevice device)
    {
        isConnecting = true;
        connectedDevice = device;
        StopScan();
    }

    /// <summary>
    /// Runs once per offered characteristic. FFE4 leads to the subscription; FFE9 raises
    /// onDeviceConnected and starts the heartbeat, because SendBytes writes to that one. Either
    /// sets isConnected, while other services change nothing.
    /// </summary>
    void Offered(BLEDevice device, Guid serviceId, Guid characteristic)
    {
        Log($"BLEHelper Connect callback 3 serviceUUID={serviceId} ,characteristicUUID={characteristic}");
        if (serviceId != service) return;
        (isConnecting, isConnected) = (false, true);
        if (characteristic == notifying) SubscribeNotify(device);
        if (characteristic != writing) return;
        onDeviceConnected?.Invoke(device);
        StartHeartbeat();
    }

    void LinkLost()
    {
        // The panel, which listens, says it itself.
        if (isConnected && onDeviceConnectFailed == null) PanelManager.ShowToast(1, "尤克里里断开了，请重新连接");
        // Cleared before the event, so a handler already finds the link down. A failed attempt and
        // a broken link both end here, and the toast test above needs the old value.
        isConnecting = isConnected = false;
        Log("BLEHelper Connect Failed !!!!!!!");
        onDeviceConnectFailed?.Invoke();
        StopHeartbeat();
    }

    /// <summary>
    /// Leaves lastAttempt alone, so a Lost report that follows still raises onDeviceConnectFailed,
    /// but without the toast, as isConnected is already false.
    /// </summary>
    public void DisconnectAll()
    {
        Log("BLEHelper DisconnectAll");
        isConnecting = isConnected = false;
        Radio?.DisconnectAll();
    }

    public void SubscribeNotify(BLEDevice device)
    {
        Log("BLEHelper SubscribeNotify " + _notifyCharacteristicUUID);
        Radio?.Subscribe(device.Address, service, notifying, bytes => Home(() => Notified(bytes)));
    }

    /// <summary>
    /// The patterns match exact lengths: AA 70 is the play button, and AA BB 55 reports battery
    /// level 85. A message of another shape raises neither event.
    /// </summary>
    void Notified(byte[] bytes)
    {
        if (bytes is [LedFrames.Lead, PlayButton])
        {
            Log("BLEHelper received Play/Pause Command");
            onDevicePlayButtonPressed?.Invoke();
        }
        else if (bytes is [LedFrames.Lead, BatteryReport, byte level])
        {
            connectedDevice.BatteryLevel = level;
            onBatteryLevelUpdate?.Invoke(level);
        }
        // Raised for known and unknown messages alike, after the specific event.
        onGetDeviceMessage?.Invoke(Hex(bytes));
    }

    public void SendBytes(byte[] bytes)
    {
        if (!isConnected) Platform.Log(LogKind.Log, "Bluetooth not connected");
        else Radio.Write(connectedDevice.Address, service, writing, bytes, result => Log("BLEHelper response: " + result));
    }

    public void SendReadBattery() => SendBytes([LedFrames.Lead, BatteryQuery]);
    public void StartHeartbeat() => StartRoutine(Heartbeat(), nameof(Heartbeat));
    public void StopHeartbeat() => StopRoutines(nameof(Heartbeat));

    /// <summary>
    /// The first query goes out at once, the next after 300 seconds. The flag is tested again after
    /// the wait, so a dropped link ends the loop.
    /// </summary>
    IEnumerator Heartbeat()
    {
        while (isConnected)
        {
            SendReadBattery();
            yield return Wait.Seconds(HeartbeatSeconds);
        }
    }
}
