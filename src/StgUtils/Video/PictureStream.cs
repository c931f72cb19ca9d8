using System.Diagnostics;
using System.Globalization;
using System.Runtime.InteropServices;
using StageEngine;

namespace StgUtils;

/// <summary>The pictures of a video from one moment on, decoded a little ahead by another process.</summary>
sealed class PictureStream : IDisposable
{
    const int Ahead = 5, MostSpare = 12;

    // Pictures are large: arrays go from one stream to the next.
    static readonly List<Color32[]> spare = [];

    readonly Queue<Color32[]> ready = new();
    readonly Process process;
    readonly int size;
    /// <summary>Counted from the first one of the file.</summary>
    long next;
    bool isOver, isClosed;

    public PictureStream(VideoFile file, double from)
    {
        size = file.ShownWidth * file.ShownHeight;
        next = file.PictureAt(from);
        if (file.IsBlank) return;
        // Starting a little early finds the wanted picture whatever the rounding of its time.
        double start = next == 0 ? 0 : file.FirstPicture + (next - 0.25) / file.Rate;
        string filter = string.Create(CultureInfo.InvariantCulture,
            $"{(next == 0 ? "setpts=PTS-STARTPTS," : "")}fps={file.Rate:0.######}:start_time=0,vflip,scale={file.ShownWidth}:{file.ShownHeight}:flags=fast_bilinear,format=rgba");
        process = file.Decode(start, "-an", "-sn", "-vf", filter, "-f", "rawvideo");
        new Thread(Read) { IsBackground = true, Name = "Video pictures" }.Start();
    }

    /// <summary>No more pictures will come than those that wait.</summary>
    public bool IsOver { get { lock (ready) return isOver && ready.Count == 0; } }
    /// <summary>The last one that was taken.</summary>
    public long Current { get { lock (ready) return next - 1; } }

    /// <summary>The newest picture up to a number, or null when none is new. Waiting, it comes back with exactly that one if there is one.</summary>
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
            if (spare.Count < MostSpare) spare.Add(picture);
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
            while (!isClosed && ready.Count >= Ahead) Monitor.Wait(ready);
            return !isClosed;
        }
    }

    public void Dispose()
    {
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
