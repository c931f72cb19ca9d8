/*
 * Follows the machine's position through CoreLocation and keeps the latest reading and status for
 * others to ask. The first Start creates the system's manager and its listener, and later ones use
 * them again. Results arrive in the static callbacks Located and Failed, which write to the object
 * held in a static field.
 */
using System.Runtime.InteropServices;
using Devices;
using static Desktop.ObjC;

namespace Desktop;

/// <summary>The position on macOS. The system calls back while the window's events are taken, so on the main thread.</summary>
sealed unsafe class CoreLocationService : ILocationService
{
    /// <summary>
    /// The system's error code for a position it can't tell yet but goes on looking for.
    /// </summary>
    const int NotKnownYet = 0;

    static CoreLocationService only;
    nint manager;

    /// <summary>
    /// The framework must be loaded first, or the runtime finds no such class.
    /// </summary>
    static nint ManagerClass
    {
        get
        {
            Framework("CoreLocation");
            return Class("CLLocationManager");
        }
    }

    /// <summary>
    /// The answer is one byte wide, and the rest of the register may hold anything.
    /// </summary>
    public bool IsEnabledByUser => (byte)Send(ManagerClass, "locationServicesEnabled") != 0;
    public LocationStatus Status { get; private set; }
    public LocationReading LastReading { get; private set; }

    public void Start()
    {
        if (manager == 0)
        {
            only = this;
            manager = Send(ManagerClass, "new");
            Send(manager, "setDelegate:", NewListener("ClassroomLocationListener", new()
            {
                ["locationManager:didUpdateLocations:"] = (nint)(delegate* unmanaged<nint, nint, nint, nint, void>)&Located,
                ["locationManager:didFailWithError:"] = (nint)(delegate* unmanaged<nint, nint, nint, nint, void>)&Failed,
            }));
        }
        // Set before the updates begin, so that it can't overwrite what a callback reports.
        Status = LocationStatus.Initializing;
        Send(manager, "startUpdatingLocation");
    }

    public void Stop()
    {
        Status = LocationStatus.Stopped;
        if (manager != 0) Send(manager, "stopUpdatingLocation");
    }

    [UnmanagedCallersOnly]
    static void Located(nint self, nint selector, nint manager, nint places)
    {
        // The places are in order of time, so the last is the newest.
        nint place = Send(places, "lastObject");
        Pair degrees = Numbers(place, "coordinate");
        only.LastReading = new(
            degrees.First,
            degrees.Second,
            Number(place, "altitude"),
            Number(place, "horizontalAccuracy"),
            Number(place, "verticalAccuracy"),
            Number(Send(place, "timestamp"), "timeIntervalSince1970"));
        only.Status = LocationStatus.Running;
    }

    [UnmanagedCallersOnly]
    static void Failed(nint self, nint selector, nint manager, nint error)
    {
        // With code 0 the status stays as it was, and a later position can still set it to
        // running.
        if (Send(error, "code") != NotKnownYet) only.Status = LocationStatus.Failed;
    }
}
