namespace Devices;

/// <summary>The MIDI devices of the machine. They may come and go at any moment.</summary>
public interface IMidiPorts
{
    /// <summary>Those that are plugged in now, each under a name of its own.</summary>
    IReadOnlyList<string> Names();

    /// <summary>Null when it is gone or busy. What it says is heard on any thread, cut anywhere.</summary>
    IMidiPort Open(string name, Action<byte[]> heard);
}

public interface IMidiPort : IDisposable
{
    /// <summary>It was pulled out, and stays silent even when it is plugged in again.</summary>
    bool IsLost { get; }

    /// <summary>One whole message. A device that takes none drops it.</summary>
    void Send(byte[] message);
}
