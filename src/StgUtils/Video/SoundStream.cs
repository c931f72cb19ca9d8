/*
 * Decodes a video's sound in another process and feeds it to the mixer, and tells from what was
 * played how far the video is. A reader thread fills a ring of samples and raises written; Mix
 * renders from clock and moves it on. Other threads don't set clock themselves: TryJump leaves a
 * target in jump, which Mix takes over. Heard turns clock into seconds of the video, less what is
 * still on its way to the ear. After Dispose, Mix fades out and then returns false.
 */
using System.Diagnostics;
using System.Runtime.InteropServices;
using MusicEngine.Audio;

namespace StgUtils;

/// <summary>
/// The sound of a video from one moment on, and its clock: what has been heard says how far the video is, also where it is silent.
/// </summary>
sealed class SoundStream : ISampleSource, IStereoReader, IDisposable
{
    /// <summary>Frames kept, and how many of them other speeds need ahead.</summary>
    const int Kept = 1 << 18, Ahead = 1 << 13;

    /// <summary>
    /// A ring of Kept stereo frames, left and right in turn, about 5.5 s at 48000 a second. Frame n
    /// lies at (n &amp; (Kept - 1)) * 2, so Kept must stay a power of two. Null without sound.
    /// </summary>
    readonly short[] samples;
    readonly Process process;
    readonly double from;
    readonly bool waits;
    readonly TimeStretch stretch = new();
    readonly float[] ownLeft = new float[Mixer.BlockSize], ownRight = new float[Mixer.BlockSize];
    /// <summary>
    /// Frames decoded since from, raised only by the reader thread, and the time in microseconds of
    /// the last Mix that ran.
    /// </summary>
    long written, stamp;
    /// <summary>
    /// In frames since from: the next one to render, where the stretcher reads, and a jump not yet
    /// taken (-1 for none). The last is in seconds of the video: Heard does not fall below it while
    /// running.
    /// </summary>
    double clock, place, jump = -1, runFrom;
    /// <summary>
    /// The loudness that the fade has reached; 0 means silent, and only then may a stopped stream
    /// jump.
    /// </summary>
    float current;
    bool isStretching;
    volatile bool isOver, isClosed, isRunning;
    volatile float volume = 1, speed = 1;

    /// <param name="waits">Time stands still until the decoder has delivered.</param>
    public SoundStream(VideoFile file, double from, bool waits)
    {
        (this.from, this.waits) = (from, waits);
        // Without sound the stream counts as fully decoded, so Mix never waits and the clock still
        // runs.
        isOver = !file.HasSound;
        if (file.HasSound)
        {
            samples = new short[Kept * 2];
            // The filter fills gaps and a late start with silence, so that frame n stays n / 48000
            // s after from.
            process = file.Decode(from, "-vn", "-sn", "-af", "aresample=48000:async=1000:first_pts=0", "-f", "s16le", "-ac", "2",
                "-ar", "48000");
            new Thread(Read) { IsBackground = true, Name = "Video sound" }.Start();
        }
        // Comes last, because Mix may be called from now on.
        AudioSystem.Mixer.Add(this);
    }

    public bool IsRunning
    {
        get => isRunning;
        set
        {
            if (isRunning == value) return;
            // It goes on exactly where the ear was when it stopped.
            double heard = Heard;
            // Heard depends on isRunning and so is read before the switch. Stopping then jumps
            // back to it, as what was rendered but not yet heard must come again.
            isRunning = value;
            if (value) runFrom = heard;
            else TryJump(heard);
        }
    }
    public float Volume { get => volume; set => volume = value; }
    public float Speed { get => speed; set => speed = value; }
    /// <summary>Everything was heard.</summary>
    public bool IsOver => isOver && Volatile.Read(ref clock) >= Volatile.Read(ref written);

    /// <summary>Seconds of the video that have reached the ear.</summary>
    public double Heard
    {
        get
        {
            if (Volatile.Read(ref jump) is >= 0 and var to) return from + to / Mixer.Rate;
            double rendered = Volatile.Read(ref clock) / Mixer.Rate, latency = AudioSystem.OutputLatency;
            if (latency == 0 || !isRunning) return from + rendered;
            // The part of the latency that has passed since the last Mix. With 2 s rendered, a
            // latency of 0.1 s and 0.04 s passed, 1.94 s were heard at speed 1 and 1.88 s at speed
            // 2.
            double since = Math.Clamp((AudioSystem.Micros - Volatile.Read(ref stamp)) / 1e6, 0, latency);
            return Math.Max(runFrom, from + rendered - (latency - since) * speed);
        }
    }

    /// <summary>Moves to a time whose sound is still or already here. False when it is not.</summary>
    public bool TryJump(double seconds)
    {
        double to = Math.Round((seconds - from) * Mixer.Rate), end = Volatile.Read(ref written);
        // Refuses times before the start, beyond what is decoded, or no longer in the ring. Ahead
        // keeps a distance from the oldest frames, which the reader overwrites next: with 300000
        // written, 46048 is the earliest.
        if (to < 0 || !isOver && to > end || samples != null && to < end - Kept + Ahead) return false;
        Volatile.Write(ref jump, to);
        // The old lower bound would hold Heard up after a jump backwards.
        runFrom = 0;
        return true;
    }

    /// <summary>Lets time pass where nothing plays sound.</summary>
    public void RunUnheard(double seconds)
    {
        Span<float> left = stackalloc float[Mixer.BlockSize], right = stackalloc float[Mixer.BlockSize];
        // In pieces, since ownLeft and ownRight hold only one block. The sound is thrown away;
        // only the clock matters.
        for (int frames = (int)Math.Round(seconds * Mixer.Rate); frames > 0; frames -= Mixer.BlockSize)
        {
            int count = Math.Min(frames, Mixer.BlockSize);
            Mix(left[..count], right[..count]);
        }
    }

    public bool Mix(Span<float> left, Span<float> right)
    {
        bool runs = isRunning && !isClosed;
        // While a stopped stream still fades out, the jump waits, so that the fade goes on from
        // the old place.
        if ((runs || current == 0) && Volatile.Read(ref jump) is >= 0 and var to)
        {
            Volatile.Write(ref clock, to);
            Volatile.Write(ref jump, -1);
            isStretching = false;
        }
        float target = runs ? volume : 0, pace = speed;
        if (!runs && current == 0) return !isClosed;
        // Too little decoded: the block stays silent and the clock stands, so the video waits too.
        if (runs && !HasSamples((long)(clock + left.Length * pace) + (pace == 1 ? 1 : Ahead))) return true;

        if (target != 0 || current != 0) Render(left, right, pace, target);
        if (runs)
        {
            Volatile.Write(ref stamp, AudioSystem.Micros);
            Volatile.Write(ref clock, clock + left.Length * pace);
        }
        // What fades out now is heard again when it goes on.
        else isStretching = false;
        return true;
    }

    /// <summary>
    /// Also true once decoding is over; Read then gives silence for what is missing. With waits,
    /// the calling thread spins until the reader delivers.
    /// </summary>
    bool HasSamples(long upTo)
    {
        var spin = new SpinWait();
        while (!isOver && Volatile.Read(ref written) < upTo)
        {
            if (!waits || isClosed) return false;
            spin.SpinOnce();
        }
        return true;
    }

    void Render(Span<float> left, Span<float> right, float pace, float target)
    {
        Span<float> l = ownLeft.AsSpan(0, left.Length), r = ownRight.AsSpan(0, right.Length);
        if (pace == 1)
        {
            Read(clock, l, r);
            isStretching = false;
        }
        else
        {
            // Coming from speed 1, the stretcher starts afresh at the clock; afterwards it keeps
            // its own place from block to block.
            if (!isStretching)
            {
                stretch.Reset();
                place = clock;
                isStretching = true;
            }
            l.Clear();
            r.Clear();
            place = stretch.Mix(this, place, pace, l, r);
        }
        Mixer.AddFading(left, right, l, r, ref current, target);
    }

    /// <summary>
    /// Drops the fraction of the position and gives silence for frames not yet decoded or already
    /// overwritten. The stretcher reads through this too.
    /// </summary>
    public void Read(double position, Span<float> left, Span<float> right)
    {
        long at = (long)position, end = Volatile.Read(ref written);
        for (int i = 0; i < left.Length; i++, at++)
        {
            bool isThere = at >= 0 && at < end && at >= end - Kept;
            int sample = (int)(at & (Kept - 1)) * 2;
            left[i] = isThere ? samples[sample] / 32768f : 0;
            right[i] = isThere ? samples[sample + 1] / 32768f : 0;
        }
    }

    void Read()
    {
        using (process)
        {
            Stream stream = process.StandardOutput.BaseStream;
            var block = new short[2 * 4096];
            try
            {
                while (!isClosed)
                {
                    // The sound thread never waits and never wakes anybody, so this one looks now and then.
                    if (written - (long)Volatile.Read(ref clock) > Kept - 2 * Ahead) { Thread.Sleep(5); continue; }
                    // Four bytes make a frame. Less than a full block comes only at the end, where
                    // an incomplete frame is dropped.
                    int frames = stream.ReadAtLeast(MemoryMarshal.AsBytes(block.AsSpan()), block.Length * 2, false) / 4;
                    if (frames == 0) break;
                    for (int i = 0; i < frames; i++)
                    {
                        int to = (int)((written + i) & (Kept - 1)) * 2;
                        (samples[to], samples[to + 1]) = (block[i * 2], block[i * 2 + 1]);
                    }
                    // Raised after the samples are in place, so that whoever sees the new count
                    // also finds them.
                    Volatile.Write(ref written, written + frames);
                }
            }
            catch (IOException) { }
            // Under the lock that Dispose takes, so that it does not kill a process already
            // disposed of here.
            lock (stretch) isOver = true;
            process.Kill();
        }
    }

    public void Dispose()
    {
        lock (stretch)
        {
            isClosed = true;
            // Ends a read that is still waiting for the pipe; the reader thread then cleans up.
            if (!isOver) process.Kill();
        }
    }
}
