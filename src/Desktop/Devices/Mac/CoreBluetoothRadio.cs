/*
 * Scans for Bluetooth devices, connects to one at a time and exchanges bytes with its
 * characteristics through CoreBluetooth. Public calls put jobs on a serial queue by way of Later,
 * and the first one creates the system's manager. The system answers on the same queue through
 * static callbacks, so the dictionaries and the link are used by one job at a time, without locks.
 * After Connect the callbacks run in a chain: connected, services found, characteristics found.
 * Write and Subscribe work only with characteristics that this chain has stored.
 */
using System.Runtime.InteropServices;
using Devices;
using SDL;
using static Desktop.ObjC;

namespace Desktop;

/// <summary>Bluetooth on macOS. Everything happens on one queue of the system, which also makes the calls back.</summary>
sealed unsafe class CoreBluetoothRadio : IBluetoothRadio
{
    /// <summary>
    /// The first two are states of the system's manager, where 0 is unknown; the last is a way of
    /// writing that asks for no answer.
    /// </summary>
    const int Resetting = 1, PoweredOn = 5, WithoutResponse = 1;

    /// <summary>
    /// The callbacks are static and get no C# object, so they reach the radio through this.
    /// </summary>
    static CoreBluetoothRadio only;

    /// <summary>
    /// Keyed by the identifier's text, which serves as the address. Each object in it is retained
    /// once, and stays after a link ends so that it can be connected again.
    /// </summary>
    readonly Dictionary<string, nint> peripherals = [];
    readonly Dictionary<(Guid Service, Guid Characteristic), nint> characteristics = [];
    /// <summary>
    /// Keyed by the characteristic's native object, which is what a notification brings along.
    /// </summary>
    readonly Dictionary<nint, Action<byte[]>> listeners = [];
    nint queue, manager, listener, linked;
    BluetoothLink link;
    Action<BluetoothSighting> found;
    Action stateKnown;
    int state;

    /// <summary>The first use makes the system ask the user, so until then it counts as on.</summary>
    public bool IsOn => manager == 0 || state == PoweredOn;

    public void SwitchOn() => SDL3.SDL_OpenURL("x-apple.systempreferences:com.apple.preferences.Bluetooth");

    /// <summary>
    /// Begin runs on the calling thread, before the job is queued, because the queue doesn't exist
    /// until then.
    /// </summary>
    void Later(Action job)
    {
        if (manager == 0) Begin();
        OnQueue(queue, job);
    }

    void Begin()
    {
        only = this;
        Framework("CoreBluetooth");
        queue = NewQueue("bluetooth");
        // Each function must take its arguments in the selector's order. A failed connection ends
        // like a broken one, so both share a function. The error that some selectors pass last is
        // not taken.
        listener = NewListener("ClassroomBluetoothListener", new()
        {
            ["centralManagerDidUpdateState:"] = (nint)(delegate* unmanaged<nint, nint, nint, void>)&StateChanged,
            ["centralManager:didDiscoverPeripheral:advertisementData:RSSI:"] =
                (nint)(delegate* unmanaged<nint, nint, nint, nint, nint, nint, void>)&Discovered,
            ["centralManager:didConnectPeripheral:"] = (nint)(delegate* unmanaged<nint, nint, nint, nint, void>)&Connected,
            ["centralManager:didFailToConnectPeripheral:error:"] = (nint)(delegate* unmanaged<nint, nint, nint, nint, void>)&Disconnected,
            ["centralManager:didDisconnectPeripheral:error:"] = (nint)(delegate* unmanaged<nint, nint, nint, nint, void>)&Disconnected,
            ["peripheral:didDiscoverServices:"] = (nint)(delegate* unmanaged<nint, nint, nint, void>)&ServicesFound,
            ["peripheral:didDiscoverCharacteristicsForService:error:"] = (nint)
                (delegate* unmanaged<nint, nint, nint, nint, void>)&CharacteristicsFound,
            ["peripheral:didUpdateValueForCharacteristic:error:"] = (nint)(delegate* unmanaged<nint, nint, nint, nint, void>)&Notified,
        });
        // The manager reports its first state later, on the queue, through StateChanged.
        manager = Send(Send(Class("CBCentralManager"), "alloc"), "initWithDelegate:queue:", listener, queue);
    }

    public void Initialize(Action ready, Action<string> failed) => Later(() =>
    {
        // Kept until the state is known. If it is known already, TellState answers at once.
        stateKnown = () =>
        {
            if (state == PoweredOn) ready();
            else failed("Bluetooth is off or not allowed.");
        };
        TellState();
    });

    void TellState()
    {
        // Unknown (0) and resetting (1) are passing states, so the caller goes on waiting. With 5
        // it hears that the radio is ready, with 4 (off) that it failed. The exchange empties the
        // field first, so one request is answered once.
        if (state > Resetting) Interlocked.Exchange(ref stateKnown, null)?.Invoke();
    }

    public void StartScan(Action<BluetoothSighting> heard) => Later(() =>
    {
        found = heard;
        // Both arguments are left at nil: devices with any service, and no options.
        Send(manager, "scanForPeripheralsWithServices:options:");
    });

    public void StopScan()
    {
        // Without a manager there is no scan, and starting one here would make the system ask the
        // user for permission.
        if (manager != 0) Later(() => Send(manager, "stopScan"));
    }

    public void Connect(string address, BluetoothLink asked) => Later(() =>
    {
        link = asked;
        // Only a device that a scan has found can be connected. For an unknown address the lookup
        // sets linked to 0, and the link is told that it is lost.
        if (peripherals.TryGetValue(address, out linked)) Send(manager, "connectPeripheral:options:", linked);
        else Lose();
    });

    public void DisconnectAll()
    {
        if (manager == 0) return;
        Later(() =>
        {
            // Lose forgets the device right away, so the system's later report of the
            // disconnection no longer matches and Lost isn't told twice.
            if (linked != 0) Send(manager, "cancelPeripheralConnection:", linked);
            Lose();
        });
    }

    /// <summary>
    /// Ends the link from whatever cause. Calling it again tells nobody, because the link is null
    /// by then.
    /// </summary>
    void Lose()
    {
        characteristics.Clear();
        listeners.Clear();
        link?.Lost();
        (link, linked) = (null, 0);
    }

    public void Write(string address, Guid service, Guid characteristic, byte[] bytes, Action<string> result) => Later(() =>
    {
        bool isThere = characteristics.TryGetValue((service, characteristic), out nint target);
        // Released below whether or not it was written, as NewData leaves that to its caller.
        nint data = NewData(bytes);
        if (isThere) Send(linked, "writeValue:forCharacteristic:type:", data, target, WithoutResponse);
        Send(data, "release");
        // "sent" means handed to the system; no answer from the device is awaited.
        result(isThere ? "sent" : "not connected");
    });

    public void Subscribe(string address, Guid service, Guid characteristic, Action<byte[]> heard) => Later(() =>
    {
        if (!characteristics.TryGetValue((service, characteristic), out nint target)) return;
        // Stored before notifications are switched on, so that the first one finds its listener.
        listeners[target] = heard;
        Send(linked, "setNotifyValue:forCharacteristic:", 1, target);
    });

    public void Dispose() => DisconnectAll();

    static Guid IdOf(nint attribute) => BluetoothId.Of(Text(Send(Send(attribute, "UUID"), "UUIDString")));

    [UnmanagedCallersOnly]
    static void StateChanged(nint self, nint selector, nint central)
    {
        only.state = (int)Send(central, "state");
        // A link doesn't outlive a radio that is off or resetting.
        if (only.state != PoweredOn) only.Lose();
        only.TellState();
    }

    [UnmanagedCallersOnly]
    static void Discovered(nint self, nint selector, nint central, nint peripheral, nint advertised, nint strength)
    {
        string address = Text(Send(Send(peripheral, "identifier"), "UUIDString"));
        // A device is reported again and again during a scan. Only the first report stores and
        // retains it; without that the system could free the object while its address is still in
        // use here.
        if (only.peripherals.TryAdd(address, peripheral)) Send(peripheral, "retain");
        // A device without a name gives a null name: messages to nil return 0, and Text turns that
        // into null.
        only.found?.Invoke(new(address, Text(Send(peripheral, "name")), (int)Send(strength, "integerValue")));
    }

    [UnmanagedCallersOnly]
    static void Connected(nint self, nint selector, nint central, nint peripheral)
    {
        // The user may have disconnected, or asked for another device, in the meantime.
        if (peripheral != only.linked) return;
        only.link.Up();
        // Must come before the search, whose results are reported to this delegate.
        Send(peripheral, "setDelegate:", self);
        Send(peripheral, "discoverServices:");
    }

    /// <summary>
    /// A state of 0 is disconnected. While a new connection is being made the state is another, so
    /// a late report of the old link's end doesn't end the new one.
    /// </summary>
    [UnmanagedCallersOnly]
    static void Disconnected(nint self, nint selector, nint central, nint peripheral)
    {
        // One that is being connected anew reports the end of its link before.
        if (peripheral == only.linked && Send(peripheral, "state") == 0) only.Lose();
    }

    [UnmanagedCallersOnly]
    static void ServicesFound(nint self, nint selector, nint peripheral)
    {
        // The 0 stands for nil, which asks for all characteristics of the service.
        foreach (nint service in Items(Send(peripheral, "services"))) Send(peripheral, "discoverCharacteristics:forService:", 0, service);
    }

    [UnmanagedCallersOnly]
    static void CharacteristicsFound(nint self, nint selector, nint peripheral, nint service)
    {
        if (peripheral != only.linked) return;
        foreach (nint characteristic in Items(Send(service, "characteristics")))
        {
            // If two services share an id, the characteristic found last takes the place of the
            // earlier one.
            only.characteristics[(IdOf(service), IdOf(characteristic))] = characteristic;
            only.link.Offered(IdOf(service), IdOf(characteristic));
        }
    }

    /// <summary>
    /// A characteristic nobody listens to any more is passed over, as Lose has emptied the
    /// listeners.
    /// </summary>
    [UnmanagedCallersOnly]
    static void Notified(nint self, nint selector, nint peripheral, nint characteristic) =>
        only.listeners.GetValueOrDefault(characteristic)?.Invoke(Bytes(Send(characteristic, "value")));
}
