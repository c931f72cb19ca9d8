using System.Diagnostics;
using System.Runtime.InteropServices;
using StageEngine;

namespace StgUtils;

/// <summary>The pictures of a video from one moment on, decoded a little ahead by another process.</summary>
sealed class PictureStream : IDisposable
{
    /// <summary>Bytes of pictures that wait: they bridge moments in which the machine is busy with other things.</summary>
    const int AheadBytes = 40 << 20, LeastAhead = 5, MostAhead = 24;

    // Pictures are large: arrays go from one stream to the next, until none is open any more.
    static readonly List<Color32[]> spare = [];
    static int open;

    readonly Queue<Color32[]> ready = new();
    readonly Process process;
    readonly int size, ahead;
    /// <summary>Counted from the first one of the file.</summary>
    long next;
    bool isOver, isClosed;

    public PictureStream(VideoFile file, PictureDecoder decoder, double from)
    {
        size = file.ShownWidth * file.ShownHeight;
        ahead = Math.Clamp(AheadBytes / (size * 4), LeastAhead, MostAhead);
        next = file.PictureAt(from);
        if (!file.IsBlank) process = decoder.Start(next);
        lock (spare) open++;
        if (process != null) new Thread(Read) { IsBackground = true, Name = "Video pictures" }.Start();
    }

    /// <summary>No more pictures will come than those that wait.</summary>
    public bool IsOver { get { lock (ready) return isOver && ready.Count == 0; } }
    /// <summary>The last one that was taken.</summary>
    public long Current { get { lock (ready) return next - 1; } }

    /// <summary>
    /// The newest picture up to a number, or null when none is new. Waiting, it
    /// comes back with exactly that one if there is one.
    /// </summary>
    public Color32[] Take(long upTo, bool wait)
    {
        Color32[] found = null;
        if (process == null)
        {
            if (next > upTo) return null;
            next = upTo + 1;
            found = NewPicture();
            Array.Fill(found, new Color32(0, 0, 0, 255));
            return found;
        }
        lock (ready)
        {
            while (true)
            {
                for (; next <= upTo && ready.Count > 0; next++)
                {
                    GiveBack(found);
                    found = ready.Dequeue();
                }
                Monitor.PulseAll(ready);
                if (!wait || isOver || isClosed || next > upTo) return found;
                Monitor.Wait(ready);
            }
        }
    }

    public static void GiveBack(Color32[] picture)
    {
        if (picture == null) return;
        lock (spare)
        {
            if (spare.Count > 0 && spare[0].Length != picture.Length) spare.Clear();
            if (open > 0 && spare.Count <= MostAhead) spare.Add(picture);
        }
    }

    Color32[] NewPicture()
    {
        lock (spare)
        {
            if (spare.Count == 0 || spare[^1].Length != size) return GC.AllocateUninitializedArray<Color32>(size);
            Color32[] picture = spare[^1];
            spare.RemoveAt(spare.Count - 1);
            return picture;
        }
    }

    void Read()
    {
        using (process)
        {
            Stream from = process.StandardOutput.BaseStream;
            Color32[] picture = null;
            try
            {
                while (WaitForRoom())
                {
                    picture = NewPicture();
                    Span<byte> bytes = MemoryMarshal.AsBytes(picture.AsSpan());
                    if (from.ReadAtLeast(bytes, bytes.Length, false) < bytes.Length) break;
                    lock (ready)
                    {
                        ready.Enqueue(picture);
                        picture = null;
                        Monitor.PulseAll(ready);
                    }
                }
            }
            catch (IOException) { }
            GiveBack(picture);
            lock (ready)
            {
                isOver = true;
                if (isClosed) while (ready.Count > 0) GiveBack(ready.Dequeue());
                Monitor.PulseAll(ready);
            }
            process.Kill();
        }
    }

    bool WaitForRoom()
    {
        lock (ready)
        {
            while (!isClosed && ready.Count >= ahead) Monitor.Wait(ready);
            return !isClosed;
        }
    }

    public void Dispose()
    {
        lock (spare) if (--open == 0) spare.Clear();
        if (process == null) return;
        lock (ready)
        {
            isClosed = true;
            Monitor.PulseAll(ready);
            if (isOver) while (ready.Count > 0) GiveBack(ready.Dequeue());
            // Else its reader stands before a pipe that only ends with the process.
            else process.Kill();
        }
    }
}
