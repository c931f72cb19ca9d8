namespace Devices;

public enum LocationStatus { Stopped, Initializing, Running, Failed }

/// <summary>Degrees, metres, and seconds since 1970.</summary>
public sealed record LocationReading(
    double Latitude, double Longitude, double Altitude, double HorizontalAccuracy, double VerticalAccuracy, double Timestamp);

/// <summary>Where the machine is. No call waits or throws.</summary>
public interface ILocationService
{
    bool IsEnabledByUser { get; }

    /// <summary>Running from the first reading on.</summary>
    LocationStatus Status { get; }

    LocationReading LastReading { get; }

    void Start();
    void Stop();
}
