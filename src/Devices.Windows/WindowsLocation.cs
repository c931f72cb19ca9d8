/*
 * Takes a single position reading in the background for each Start and publishes it through Status
 * and LastReading. Start cancels the reading before it and queues a new one on the work line; each
 * reading keeps its own token, so a cancelled one leaves Status to whoever came after.
 */
using Microsoft.Win32;
using static Devices.WindowsObjects;

namespace Devices;

/// <summary>The position on Windows: one reading for each start.</summary>
public sealed class WindowsLocation : ILocationService
{
    const string Consent = @"HKEY_CURRENT_USER\Software\Microsoft\Windows\CurrentVersion\CapabilityAccessManager\ConsentStore\location";

    readonly WorkLine line = new();
    CancellationTokenSource reading;

    /// <summary>
    /// Only an explicit "Deny" counts as off; a missing key or value gives null and so true.
    /// </summary>
    public bool IsEnabledByUser => Registry.GetValue(Consent, "Value", null) is not "Deny";
    public LocationStatus Status { get; private set; }
    public LocationReading LastReading { get; private set; }

    public void Start()
    {
        // Has to come first, since it sets Status to Stopped.
        Stop();
        CancellationToken stopped = (reading = new()).Token;
        Status = LocationStatus.Initializing;
        line.Add(() => Task.Run(() =>
        {
            IGeolocator locator = New<IGeolocator>("Windows.Devices.Geolocation.Geolocator");
            IGeocoordinate place = Await<IGeoposition>(locator.GetGeopositionAsync(), stopped).Coordinate();
            BasicGeoposition at = ((IGeocoordinateWithPoint)place).Point().Position();
            // Set before Status, so that Running follows a finished reading. A missing altitude
            // accuracy becomes 0; the time turns into Unix seconds, 116444736000000000 giving 0.
            LastReading = new(at.Latitude, at.Longitude, at.Altitude, place.Accuracy(), place.AltitudeAccuracy()?.Value() ?? 0,
                DateTimeOffset.FromFileTime(place.Timestamp()).ToUnixTimeSeconds());
            if (!stopped.IsCancellationRequested) Status = LocationStatus.Running;
        }), _ =>
        {
            // A cancelled wait ends here as well and must not look like a failure.
            if (!stopped.IsCancellationRequested) Status = LocationStatus.Failed;
        });
    }

    public void Stop()
    {
        reading?.Cancel();
        Status = LocationStatus.Stopped;
    }
}
