/*
 * Follows the machine's position through a GeoClue client on the system bus. Start queues the
 * setup on the line; from then on each signal with a new Location queues a Read, which fills
 * LastReading and sets Status to Running. A job that throws sets Failed, and after Stop only
 * another Start changes the status.
 */
using Devices;

namespace Desktop;

/// <summary>The position as the system's GeoClue service knows it, to the town.</summary>
sealed class GeoClueLocation(string busAddress) : ILocationService
{
    const string Name = "org.freedesktop.GeoClue2", ManagerPath = "/org/freedesktop/GeoClue2/Manager";
    const string Manager = Name + ".Manager", Client = Name + ".Client";
    const uint TownAccuracy = 4;

    readonly BusService bus = new(busAddress, Name);
    readonly WorkLine line = new();

    /// <summary>Whether the user allows it is learned only on starting: the service refuses then.</summary>
    public bool IsEnabledByUser => File.Exists($"/usr/share/dbus-1/system-services/{Name}.service");

    public LocationStatus Status { get; private set; }
    public LocationReading LastReading { get; private set; }

    public void Start()
    {
        // Start has an effect only when not under way already; after Stopped or Failed it begins
        // again.
        if (Status is LocationStatus.Initializing or LocationStatus.Running) return;
        Status = LocationStatus.Initializing;
        Try(async () =>
        {
            // Watching comes before the client's Start, so that the first position is not missed,
            // and only on a new connection, so that none is read twice.
            if (await bus.Connect())
                await bus.WatchChanges((_, face, values) =>
                {
                    if (face == Client && values.TryGetValue("Location", out var place)) Try(() => Read(place.GetObjectPathAsString()));
                });
            string client = await bus.Ask(ManagerPath, Manager, "GetClient", message => message.GetBodyReader().ReadObjectPathAsString());
            // GeoClue wants the id and the accuracy before Start.
            await bus.Set(client, Client, "DesktopId", "music-classroom");
            await bus.Set(client, Client, "RequestedAccuracyLevel", TownAccuracy);
            await bus.Call(client, Client, "Start");
        });
    }

    void Try(Func<Task> job) => line.Add(job, _ => Reach(LocationStatus.Failed));

    void Reach(LocationStatus status)
    {
        // A late answer or failure must not undo Stop.
        if (Status != LocationStatus.Stopped) Status = status;
    }

    async Task Read(string path)
    {
        var place = await bus.GetAll(path, Name + ".Location");
        double Number(string name) => place[name].GetDouble();
        // The lowest double is GeoClue's sign for an unknown altitude.
        double altitude = Number("Altitude") == double.MinValue ? 0 : Number("Altitude");
        // Set before Running, so that whoever sees that status finds a reading. The timestamp is a
        // pair, whose first item counts seconds.
        LastReading = new(Number("Latitude"), Number("Longitude"), altitude, Number("Accuracy"), 0,
            place["Timestamp"].GetItem(0).GetUInt64());
        Reach(LocationStatus.Running);
    }

    /// <summary>The service drops a client that leaves the bus.</summary>
    public void Stop()
    {
        Status = LocationStatus.Stopped;
        // Queued, so that jobs already in the line still have their connection.
        line.Add(() => Task.Run(bus.Dispose));
    }
}
