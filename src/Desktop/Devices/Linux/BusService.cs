/*
 * Sends method calls to one D-Bus service and passes on its property signals, over a connection it
 * opens itself. Connect must succeed before anything else is called, and a caller that gets true
 * should call WatchChanges, since signals belong to the connection. Call and Ask both build their
 * message in Request; GetAll, Set and Objects are standard D-Bus calls on top of them. After
 * Dispose, Connect may be used again.
 */
using Tmds.DBus.Protocol;

namespace Desktop;

using Properties = Dictionary<string, VariantValue>;

/// <summary>One service on the system's message bus. Calls throw when the bus or the service is missing.</summary>
sealed class BusService(string address, string name) : IDisposable
{
    const string PropertyFace = "org.freedesktop.DBus.Properties";

    /// <summary>
    /// A delegate of its own, because the writer has to be passed by reference and Action cannot do
    /// that.
    /// </summary>
    public delegate void Arguments(ref MessageWriter writer);

    DBusConnection connection;

    /// <summary>True when the connection is a new one, so that signals must be asked for.</summary>
    public async Task<bool> Connect()
    {
        if (connection != null) return false;
        DBusConnection made = new(address);
        await made.ConnectAsync();
        // Kept only once connected, so that a failed try leaves null and the next call tries
        // again.
        connection = made;
        return true;
    }

    /// <summary>
    /// The signature must name the types that arguments writes, in the same order: "ssv" stands for
    /// two strings and a variant. Both stay null for a method without arguments.
    /// </summary>
    MessageBuffer Request(string path, string face, string method, string signature, Arguments arguments)
    {
        MessageWriter writer = connection.GetMessageWriter();
        try
        {
            writer.WriteMethodCallHeader(name, path, face, method, signature);
            arguments?.Invoke(ref writer);
            return writer.CreateMessage();
        }
        finally { writer.Dispose(); }
    }

    public Task Call(string path, string face, string method, string signature = null, Arguments arguments = null) =>
        connection.CallMethodAsync(Request(path, face, method, signature, arguments));

    public Task<T> Ask<T>(string path, string face, string method, Func<Message, T> read, string signature = null,
        Arguments arguments = null) =>
        connection.CallMethodAsync(Request(path, face, method, signature, arguments), (message, _) => read(message));

    public Task<Properties> GetAll(string path, string face) => Ask(
        path, PropertyFace, "GetAll", message => message.GetBodyReader().ReadDictionaryOfStringToVariantValue(),
        "s", (ref writer) => writer.WriteString(face));

    public Task Set(string path, string face, string property, VariantValue value) => Call(path, PropertyFace, "Set", "ssv", (ref writer) =>
    {
        writer.WriteString(face);
        writer.WriteString(property);
        writer.WriteVariant(value);
    });

    /// <summary>Path, interface and the new values, for every object of the service.</summary>
    public async Task WatchChanges(Action<string, string, Properties> changed)
    {
        static (string Path, string Face, Properties Values) Read(Message message, object state)
        {
            Reader reader = message.GetBodyReader();
            // Read in the order of the signal's body: the interface, then the changed values. The
            // list of invalidated names that follows is left unread.
            return (message.PathAsString, reader.ReadString(), reader.ReadDictionaryOfStringToVariantValue());
        }

        // No path is given, so one rule covers all objects of the service, and the receiver sorts
        // them by path and interface.
        MatchRule rule = new() { Type = MessageType.Signal, Sender = name, Interface = PropertyFace, Member = "PropertiesChanged" };
        await connection.AddMatchAsync<(string Path, string Face, Properties Values)>(rule, Read, notice =>
        {
            if (notice.HasValue) changed(notice.Value.Path, notice.Value.Face, notice.Value.Values);
        }, emitOnCapturedContext: false);
    }

    /// <summary>Every object that has this interface, with its properties.</summary>
    public Task<Dictionary<string, Properties>> Objects(string face) => Ask("/", "org.freedesktop.DBus.ObjectManager", "GetManagedObjects", message =>
    {
        Dictionary<string, Properties> found = [];
        Reader reader = message.GetBodyReader();
        for (ArrayEnd objects = reader.ReadDictionaryStart(); reader.HasNext(objects);)
        {
            string path = reader.ReadObjectPathAsString();
            for (ArrayEnd faces = reader.ReadDictionaryStart(); reader.HasNext(faces);)
            {
                // The reader only moves forward, so the properties of an unwanted interface must
                // be read too, or the next name would be read from the wrong place.
                bool isWanted = reader.ReadString() == face;
                Properties properties = reader.ReadDictionaryOfStringToVariantValue();
                if (isWanted) found[path] = properties;
            }
        }
        return found;
    });

    public void Dispose()
    {
        connection?.Dispose();
        // Null lets Connect open a new connection, and makes a second Dispose harmless.
        connection = null;
    }
}
