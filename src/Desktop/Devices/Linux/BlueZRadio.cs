/*
 * Scans for Bluetooth devices, connects to one, and writes to and listens to its characteristics
 * over the system's message bus. The public methods queue their bus calls on one WorkLine, while
 * property signals arrive beside it in Changed and are matched against the current Attempt. That
 * Attempt joins both sides: Connect waits on its Resolved task, Offer fills its Paths, and
 * Subscribe adds the Listeners that Changed calls. FindAdapter opens the bus and sets the adapter
 * path, so IsOn, SwitchOn or Initialize has to come before a scan or a connection.
 */
using System.Collections.Concurrent;
using Devices;
using Tmds.DBus.Protocol;

namespace Desktop;

using Properties = Dictionary<string, VariantValue>;

/// <summary>Bluetooth through the system's BlueZ service.</summary>
public sealed class BlueZRadio(string busAddress) : IBluetoothRadio
{
    const string Adapter = "org.bluez.Adapter1", Device = "org.bluez.Device1";
    const string Service = "org.bluez.GattService1", Characteristic = "org.bluez.GattCharacteristic1";

    static readonly TimeSpan Patience = TimeSpan.FromSeconds(20), BetweenLooks = TimeSpan.FromSeconds(1);

    /// <summary>One try to connect, and the link that comes of it.</summary>
    sealed class Attempt(BluetoothLink link)
    {
        int isOver;

        public string Path;
        /// <summary>
        /// Set by a signal, awaited by the job in Connect. The continuation runs elsewhere, so that
        /// the signal handler is not held up by it.
        /// </summary>
        public readonly TaskCompletionSource Resolved = new(TaskCreationOptions.RunContinuationsAsynchronously);
        public readonly ConcurrentDictionary<(Guid Service, Guid Characteristic), string> Paths = new();
        public readonly ConcurrentDictionary<string, Action<byte[]>> Listeners = new();

        /// <summary>
        /// Once the attempt is over, the link hears nothing more but the Lost that End has sent.
        /// </summary>
        public void Report(Action<BluetoothLink> report)
        {
            if (isOver == 0) report(link);
        }

        /// <summary>
        /// Cancelling Resolved wakes a Connect job that still waits, which frees the line. A
        /// signal, a failure and DisconnectAll may each come here, and the exchange lets just the
        /// first of them report Lost.
        /// </summary>
        public void End()
        {
            Resolved.TrySetCanceled();
            if (Interlocked.Exchange(ref isOver, 1) == 0) link.Lost();
        }
    }

    readonly BusService bus = new(busAddress, "org.bluez");
    readonly WorkLine line = new();
    /// <summary>
    /// Written by callers and read by the signal handler; null after DisconnectAll, and then
    /// signals are ignored.
    /// </summary>
    volatile Attempt current;
    CancellationTokenSource scan;
    string adapter;
    bool isOn, wasAsked;

    /// <summary>Who asks first waits a moment for the service.</summary>
    public bool IsOn
    {
        get
        {
            // Later askers get what the last finished look found, while a new look runs for the
            // next one.
            Task look = line.Add(FindAdapter);
            if (!wasAsked) look.Wait(TimeSpan.FromMilliseconds(100));
            wasAsked = true;
            return isOn;
        }
    }

    /// <summary>
    /// Renews adapter and isOn. Signals are asked for only on a new connection, or each change
    /// would be heard twice. On failure the bus is dropped, so that the next look connects and
    /// watches afresh.
    /// </summary>
    async Task FindAdapter()
    {
        try
        {
            if (await bus.Connect()) await bus.WatchChanges(Changed);
            var adapters = await bus.Objects(Adapter);
            // True sorts before false, so a powered adapter wins over one that is off; with no
            // adapter at all the path is null.
            adapter = adapters.Keys.OrderByDescending(path => Is(adapters[path], "Powered")).FirstOrDefault();
            isOn = adapter != null && Is(adapters[adapter], "Powered");
        }
        catch
        {
            isOn = false;
            bus.Dispose();
            throw;
        }
    }

    static bool Is(Properties properties, string name) => properties.TryGetValue(name, out VariantValue value) && value.GetBool();

    void Changed(string path, string face, Properties values)
    {
        if (current is not { } attempt) return;
        if (face == Characteristic && values.TryGetValue("Value", out VariantValue bytes))
            attempt.Listeners.GetValueOrDefault(path)?.Invoke(bytes.GetArray<byte>());
        if (face != Device || path != attempt.Path) return;
        if (Is(values, "ServicesResolved")) attempt.Resolved.TrySetResult();
        // A signal carries just the properties that changed, so a missing "Connected" says
        // nothing; only one that is there and false ends the attempt.
        if (values.ContainsKey("Connected") && !Is(values, "Connected")) attempt.End();
    }

    public void SwitchOn() => line.Add(async () =>
    {
        await FindAdapter();
        // isOn is left as it was; the next FindAdapter learns whether the adapter came on.
        if (adapter != null) await bus.Set(adapter, Adapter, "Powered", true);
    });

    public void Initialize(Action ready, Action<string> failed) => line.Add(async () =>
    {
        await FindAdapter();
        if (isOn) ready();
        else failed(adapter == null ? "There is no Bluetooth adapter." : "Bluetooth is switched off.");
    }, e => failed(e.Message));

    public void StartScan(Action<BluetoothSighting> found)
    {
        StopScan();
        CancellationToken stopped = (scan = new()).Token;
        Properties lowEnergy = new() { ["Transport"] = "le" };
        line.Add(async () =>
        {
            await bus.Call(adapter, Adapter, "SetDiscoveryFilter", "a{sv}", (ref writer) => writer.WriteDictionary(lowEnergy));
            await bus.Call(adapter, Adapter, "StartDiscovery");
        });
        Task.Run(async () =>
        {
            HashSet<(string Path, string Name)> told = [];
            while (!stopped.IsCancellationRequested)
            {
                // Awaited before the pause, so that looks do not pile up behind a slow job. A look
                // already queued when the scan stops may still report.
                await line.Add(() => TellNew(told, found));
                await Task.Delay(BetweenLooks);
            }
        });
    }

    /// <summary>
    /// Reports a device once for each name it shows: one seen as "Pia" and later as "Piano" is told
    /// twice, and one without a name waits until it has one. A connected device without a strength
    /// is reported with 0.
    /// </summary>
    async Task TellNew(HashSet<(string Path, string Name)> told, Action<BluetoothSighting> found)
    {
        foreach ((string path, Properties device) in await bus.Objects(Device))
        {
            // The service also remembers devices of other days; only those in reach have a strength.
            // The name may come later, or at first cut.
            bool isInReach = device.TryGetValue("RSSI", out VariantValue strength);
            if ((isInReach || Is(device, "Connected")) && device.TryGetValue("Name", out VariantValue name)
                && told.Add((path, name.GetString())))
                found(new(device["Address"].GetString(), name.GetString(), isInReach ? strength.GetInt16() : 0));
        }
    }

    public void StopScan()
    {
        if (scan == null) return;
        scan.Cancel();
        scan = null;
        line.Add(() => bus.Call(adapter, Adapter, "StopDiscovery"));
    }

    public void Connect(string address, BluetoothLink link)
    {
        Attempt attempt = current = new(link);
        line.Add(async () =>
        {
            // Address AA:BB:CC:DD:EE:FF becomes a path ending in /dev_AA_BB_CC_DD_EE_FF. It is
            // stored before the call, so that Changed can match signals that arrive during it.
            string path = attempt.Path = $"{adapter}/dev_{address.Replace(':', '_')}";
            // A try that is given up must not hold the line.
            Task connecting = bus.Call(path, Device, "Connect");
            // The first await yields whichever task finished, the second rethrows its error.
            // Waiting for Resolved as well lets End break off a Connect call that has no answer
            // yet.
            await await Task.WhenAny(connecting, attempt.Resolved.Task).WaitAsync(Patience);
            attempt.Report(told => told.Up());
            // Services that were resolved before the attempt cause no signal, so the present state
            // is asked first. This wait has its own 20 seconds.
            if (!Is(await bus.GetAll(path, Device), "ServicesResolved")) await attempt.Resolved.Task.WaitAsync(Patience);
            await Offer(attempt);
        }, _ => GiveUp(attempt));
    }

    /// <summary>The service would keep the link, and nobody else could find the device.</summary>
    void GiveUp(Attempt attempt)
    {
        attempt.End();
        bus.Call(attempt.Path, Device, "Disconnect");
    }

    async Task Offer(Attempt attempt)
    {
        var services = await bus.Objects(Service);
        foreach ((string path, Properties characteristic) in await bus.Objects(Characteristic))
        {
            // The list covers all devices. The closing slash keeps out paths that merely begin
            // with the same letters.
            if (!path.StartsWith(attempt.Path + "/")) continue;
            // A characteristic names its service by object path, which is the key into services;
            // the UUID stands there.
            Guid service = Guid.Parse(services[characteristic["Service"].GetObjectPathAsString()]["UUID"].GetString());
            Guid id = Guid.Parse(characteristic["UUID"].GetString());
            attempt.Paths[(service, id)] = path;
            attempt.Report(told => told.Offered(service, id));
        }
    }

    public void DisconnectAll()
    {
        if (current is not { } attempt) return;
        // Cleared first, so that signals no longer reach this attempt; End then releases the line
        // for the Disconnect queued behind it.
        current = null;
        attempt.End();
        line.Add(() => bus.Call(attempt.Path, Device, "Disconnect"));
    }

    /// <summary>
    /// The result is "sent" once the service has taken the call, without an answer from the device,
    /// or else the error's message. A characteristic that was not offered fails the lookup and ends
    /// there too.
    /// </summary>
    public void Write(string address, Guid service, Guid characteristic, byte[] bytes, Action<string> result)
    {
        Attempt attempt = current;
        Properties withoutResponse = new() { ["type"] = "command" };
        line.Add(async () =>
        {
            await bus.Call(attempt.Paths[(service, characteristic)], Characteristic, "WriteValue", "aya{sv}", (ref writer) =>
            {
                writer.WriteArray(bytes);
                writer.WriteDictionary(withoutResponse);
            });
            result("sent");
        }, e => result(e.Message));
    }

    public void Subscribe(string address, Guid service, Guid characteristic, Action<byte[]> heard)
    {
        if (current is not { } attempt) return;
        line.Add(() =>
        {
            string path = attempt.Paths[(service, characteristic)];
            // Registered before StartNotify, so that the first value finds its listener.
            attempt.Listeners[path] = heard;
            return bus.Call(path, Characteristic, "StartNotify");
        }, _ => GiveUp(attempt));
    }

    /// <summary>The service would keep the link after the program has ended.</summary>
    public void Dispose()
    {
        StopScan();
        DisconnectAll();
        // An empty job at the end of the line: waiting for it gives the queued StopDiscovery and
        // Disconnect up to a second to go out before the bus closes.
        line.Add(() => Task.CompletedTask).Wait(TimeSpan.FromSeconds(1));
        bus.Dispose();
    }
}
