/*
 * Lists the MIDI sources by name, and opens one together with the destination of the same name.
 * Names must have run before Open, as it creates the client and the ports that Open uses. CoreMIDI
 * delivers what it receives to the static Heard, which splits the list into packets and finds the
 * listener by the source's number. A Port sends through the shared output and, when disposed,
 * takes its source off the shared input.
 */
using System.Collections.Concurrent;
using System.Runtime.InteropServices;
using Devices;

namespace Desktop;

/// <summary>The MIDI devices on macOS. A source and a destination of the same name are one device.</summary>
sealed unsafe class CoreMidiPorts : IMidiPorts
{
    const string Library = "/System/Library/Frameworks/CoreMIDI.framework/CoreMIDI";
    /// <summary>A list is a count and its packets; a packet is a time, a length and its bytes.</summary>
    const int CountSize = 4, TimeSize = 8, LengthSize = 2;

    /// <summary>
    /// Static because Heard is, and concurrent because Heard runs on a thread of CoreMIDI while
    /// ports are opened and closed elsewhere.
    /// </summary>
    static readonly ConcurrentDictionary<uint, Action<byte[]>> listeners = new();
    uint client, input, output;
    nint nameProperty;

    void Begin()
    {
        if (client != 0) return;
        // The text class that NewText uses comes from here.
        ObjC.Framework("Foundation");
        // The export is the address of a variable that holds the text object, so it is read once
        // more.
        nameProperty = *(nint*)NativeLibrary.GetExport(ObjC.Framework("CoreMIDI"), "kMIDIPropertyDisplayName");
        nint name = ObjC.NewText("Music classroom");
        MIDIClientCreate(name, 0, 0, out client);
        MIDIInputPortCreate(client, name, &Heard, 0, out input);
        MIDIOutputPortCreate(client, name, out output);
        ObjC.Send(name, "release");
    }

    /// <summary>
    /// Counted anew at each use, so devices that come or go are noticed.
    /// </summary>
    static IEnumerable<uint> Sources => Enumerable.Range(0, (int)MIDIGetNumberOfSources()).Select(i => MIDIGetSource(i));
    static IEnumerable<uint> Destinations => Enumerable.Range(0, (int)MIDIGetNumberOfDestinations()).Select(i => MIDIGetDestination(i));

    string NameOf(uint endpoint)
    {
        // Any status but 0 means that no text was given, so the number serves as the name and
        // nothing is to be released.
        if (MIDIObjectGetStringProperty(endpoint, nameProperty, out nint text) != 0) return $"MIDI {endpoint}";
        string name = ObjC.Text(text);
        ObjC.Send(text, "release");
        return name;
    }

    public IReadOnlyList<string> Names()
    {
        Begin();
        // Sources of the same name are listed once, and Open takes the first of them.
        return [.. Sources.Select(NameOf).Distinct()];
    }

    public IMidiPort Open(string name, Action<byte[]> heard)
    {
        uint source = Sources.FirstOrDefault(each => NameOf(each) == name);
        // Source 0 means that none has the name. The source is also passed as the context, which
        // comes back as Heard's last argument.
        if (source == 0 || MIDIPortConnectSource(input, source, source) != 0) return null;
        listeners[source] = heard;
        // Without a matching destination this is 0, and the port only listens.
        return new Port(this, source, Destinations.FirstOrDefault(each => NameOf(each) == name));
    }

    /// <summary>
    /// A packet at offset 4 with 3 bytes has its time at 4, its length at 12 and its bytes from 14
    /// to 16. The next would begin at 17, which ARM rounds up to 20.
    /// </summary>
    [UnmanagedCallersOnly]
    static void Heard(byte* list, nint context, nuint source)
    {
        if (!listeners.TryGetValue((uint)source, out var heard)) return;
        byte* packet = list + CountSize;
        for (uint left = *(uint*)list; left > 0; left--)
        {
            int length = *(ushort*)(packet + TimeSize);
            packet += TimeSize + LengthSize;
            heard(new Span<byte>(packet, length).ToArray());
            packet += length;
            // On these processors the next packet begins at a multiple of four.
            if (RuntimeInformation.ProcessArchitecture == Architecture.Arm64) packet = (byte*)((nint)packet + 3 & ~3);
        }
    }

    sealed class Port(CoreMidiPorts owner, uint source, uint destination) : IMidiPort
    {
        /// <summary>
        /// Asks the system for its sources each time.
        /// </summary>
        public bool IsLost => !Sources.Contains(source);

        public void Send(byte[] message)
        {
            // One packet whose time is 0, which means now.
            byte[] list =
                [.. BitConverter.GetBytes(1), .. new byte[TimeSize], .. BitConverter.GetBytes((ushort)message.Length),
                .. message];
            // For three bytes the list is 4 + 8 + 2 + 3 = 17 bytes long. The length field has 16
            // bits, so a message may have 65535 bytes at most.
            if (destination != 0) MIDISend(owner.output, destination, list);
        }

        public void Dispose()
        {
            // Disconnected first, so that the source stops delivering before its listener goes.
            MIDIPortDisconnectSource(owner.input, source);
            listeners.TryRemove(source, out _);
        }
    }

    [DllImport(Library)] static extern int MIDIClientCreate(nint name, nint notify, nint context, out uint client);
    [DllImport(Library)] static extern int MIDIOutputPortCreate(uint client, nint name, out uint port);
    [DllImport(Library)] static extern nint MIDIGetNumberOfSources();
    [DllImport(Library)] static extern nint MIDIGetNumberOfDestinations();
    [DllImport(Library)] static extern uint MIDIGetSource(nint index);
    [DllImport(Library)] static extern uint MIDIGetDestination(nint index);
    [DllImport(Library)] static extern int MIDIObjectGetStringProperty(uint endpoint, nint property, out nint text);
    [DllImport(Library)] static extern int MIDIPortConnectSource(uint port, uint source, nuint context);
    [DllImport(Library)] static extern int MIDIPortDisconnectSource(uint port, uint source);
    [DllImport(Library)] static extern int MIDISend(uint port, uint destination, byte[] list);

    [DllImport(Library)]
    static extern int MIDIInputPortCreate(uint client, nint name, delegate* unmanaged<byte*, nint, nuint, void> heard,
        nint context, out uint port);
}
