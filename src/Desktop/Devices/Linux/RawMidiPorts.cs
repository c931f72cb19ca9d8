/*
 * Finds the kernel's raw MIDI files in a folder, names them after their sound card and opens one
 * as a port. Open looks the wanted name up in a fresh listing and tries the directions the device
 * may have. The Port then starts a thread of its own that polls the file, passes on what it reads
 * and finally closes it. Send runs on the caller's thread, and shares only the handle, the lock
 * and the end flag with that thread.
 */
using System.Runtime.InteropServices;
using System.Text.RegularExpressions;
using Devices;

namespace Desktop;

/// <summary>The kernel's MIDI devices: files that are read and written as the cable carries it.</summary>
public sealed partial class RawMidiPorts(string folder) : IMidiPorts
{
    /// <summary>
    /// Linux's own numbers for open's flags, and for the error EBUSY (16).
    /// </summary>
    const int ReadOnly = 0, WriteOnly = 1, ReadWrite = 2, NeverWait = 0x800, CloseOnExec = 0x80000, Busy = 16;

    public IReadOnlyList<string> Names() => [.. Files().Select(NameOf)];

    string[] Files()
    {
        try { return Directory.Exists(folder) ? Directory.GetFiles(folder, "midiC*D*") : []; }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException) { return []; }
    }

    /// <summary>The card's own name, where the kernel tells it.</summary>
    static string NameOf(string file)
    {
        // The first digits in the file's name are the card: midiC1D0 gives 1, so the label is read
        // from /proc/asound/card1/id.
        string device = Path.GetFileName(file), label = $"/proc/asound/card{CardNumber().Match(device).Value}/id";
        try { return File.Exists(label) ? $"{File.ReadAllText(label).Trim()} ({device})" : device; }
        catch (IOException) { return device; }
    }

    [GeneratedRegex(@"\d+")]
    private static partial Regex CardNumber();

    public IMidiPort Open(string name, Action<byte[]> heard)
    {
        // Names are worked out anew, so a device that has gone since they were listed gives null.
        if (Array.Find(Files(), file => NameOf(file) == name) is not { } path) return null;
        // Some devices have one direction only. Without "never wait" a busy one would hold the frame.
        foreach (int mode in (int[])[ReadWrite, ReadOnly, WriteOnly])
        {
            int handle = open(path, mode | NeverWait | CloseOnExec);
            // Without a listener the port knows that it can't read.
            if (handle >= 0) return new Port(handle, mode == WriteOnly ? null : heard);
            // Another direction is tried only when the device isn't in use, since being busy says
            // nothing about the directions it has.
            if (Marshal.GetLastPInvokeError() == Busy) break;
        }
        return null;
    }

    sealed unsafe class Port : IMidiPort
    {
        const short Readable = 1;
        const int PatienceMs = 50, Interrupted = 4, NothingYet = 11;

        readonly int handle;
        readonly Lock door = new();
        volatile bool isOver;

        public Port(int handle, Action<byte[]> heard)
        {
            this.handle = handle;
            new Thread(() => Listen(heard)) { IsBackground = true, Name = "MIDI", Priority = ThreadPriority.AboveNormal }.Start();
        }

        public bool IsLost => isOver;

        void Listen(Action<byte[]> heard)
        {
            byte* buffer = stackalloc byte[256];
            while (!isOver)
            {
                // A device that was pulled out wakes us whatever we wait for.
                Awaited awaited = new() { Handle = handle, Wanted = heard == null ? default : Readable };
                // Zero means that the time ran out. Going round at least every 50 ms is what lets
                // the thread see that the port was disposed.
                if (poll(&awaited, 1, PatienceMs) <= 0) continue;
                // A port that only writes asks poll for nothing, so waking means an error or a
                // hang-up; the count of 0 then ends the loop.
                int count = heard == null ? 0 : (int)read(handle, buffer, 256);
                if (count > 0) heard(new Span<byte>(buffer, count).ToArray());
                else if (count == 0 || Marshal.GetLastPInvokeError() is not (Interrupted or NothingYet)) break;
            }
            // Under the lock no Send is halfway through a write, and later ones see the flag.
            // Otherwise one could write to a closed handle whose number another file has taken.
            lock (door) isOver = true;
            close(handle);
        }

        public void Send(byte[] message)
        {
            lock (door)
                if (!isOver) write(handle, message, message.Length);
        }

        /// <summary>
        /// Only asks the thread to end; the thread itself closes the handle, so the device stays
        /// open a moment longer.
        /// </summary>
        public void Dispose() => isOver = true;
    }

    struct Awaited
    {
        /// <summary>
        /// The order and sizes must stay those of the system's pollfd: an int, then two shorts.
        /// </summary>
        public int Handle;
        public short Wanted, Happened;
    }

    [DllImport("libc", SetLastError = true)] static extern int open(string path, int flags);
    [DllImport("libc", SetLastError = true)] static extern unsafe nint read(int handle, byte* buffer, nint count);
    [DllImport("libc")] static extern nint write(int handle, byte[] buffer, nint count);
    [DllImport("libc")] static extern unsafe int poll(Awaited* awaited, nint count, int milliseconds);
    [DllImport("libc")] static extern int close(int handle);
}
