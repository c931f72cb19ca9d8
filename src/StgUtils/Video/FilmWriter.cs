using System.Collections.Concurrent;
using System.Diagnostics;
using System.Runtime.InteropServices;
using CSUtils;
using MusicEngine.Recording;
using StageEngine;

namespace StgUtils;

/// <summary>
/// Makes an MP4 of pictures and of all that sounds meanwhile. The main thread only hands pictures over; a thread of its own feeds the
/// encoder. The file appears under its name when it is complete, and never when something failed.
/// </summary>
public sealed class FilmWriter
{
    public const string ProgramIsMissing = "还缺一个程序，请大人安装 ffmpeg。", IsLost = "视频没有存下来";
    /// <summary>Pictures on their way to the encoder. When it falls behind, the film shows one of them longer.</summary>
    const int MostWaiting = 6;
    const int SoundEveryMilliseconds = 20;
    /// <summary>Seconds of pictures: a film that somebody leaves running would fill the disk.</summary>
    const int Longest = 30 * 60;

    /// <summary>The endings of a film's files in between.</summary>
    static readonly string[] scraps = [".pictures", ".played", ".heard", ".part"];
    static Task finishing = Task.CompletedTask;

    readonly string path;
    readonly int width, height, rate;
    readonly FilmClock clock = new();
    readonly FilmSound sound;
    readonly BlockingCollection<(long Number, Color32[] Pixels)> waiting = [];
    readonly BlockingCollection<Color32[]> free = [];
    readonly Task work;
    int buffers;
    long nextNumber, taken, pictureCount;
    volatile bool isAbandoned;
    volatile string error;

    FilmWriter(string path, int width, int height, int rate, bool withMicrophone)
    {
        (this.path, this.width, this.height, this.rate) = (path, width, height, rate);
        Directory.CreateDirectory(Path.GetDirectoryName(Path.GetFullPath(path)));
        sound = new FilmSound(path, clock, withMicrophone);
        work = Task.Factory.StartNew(Work, TaskCreationOptions.LongRunning);
    }

    /// <summary>Null and the reason, fit to be shown, when no film can be made. Both sides must be even.</summary>
    public static FilmWriter Begin(string path, int width, int height, int rate, bool withMicrophone, out string refusal)
    {
        refusal = Ffmpeg.IsInstalled ? null : ProgramIsMissing;
        if (refusal != null) return null;
        try { return new FilmWriter(path, width, height, rate, withMicrophone); }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            refusal = Explain(path, e);
            return null;
        }
    }

    /// <summary>People get words, and the log the reason.</summary>
    static string Explain(string path, Exception reason)
    {
        CLog.E(nameof(FilmWriter), $"The film {path} is lost: {reason.Message}");
        return IsLost;
    }

    /// <summary>By its pictures, since the clock may hold a computer's sleep.</summary>
    bool IsFull => taken >= Longest * rate;
    /// <summary>Without the pauses.</summary>
    public double Seconds => clock.Seconds;
    /// <summary>Null while all is well, else fit to be shown.</summary>
    public string Error => error;
    /// <summary>The film is there, and the microphone has given nothing for it.</summary>
    public bool LacksVoice => sound.IsDeaf && File.Exists(path);

    public void Pause() => clock.Pause();

    public void Resume()
    {
        if (!IsFull) clock.Resume();
    }

    /// <summary>
    /// When a picture is due: an array to fill from the lower left and to <see cref="Add"/> with its number, now or later.
    /// </summary>
    public bool WantsPicture(out long number, out Color32[] pixels)
    {
        if (IsFull) clock.Pause();
        (number, pixels) = ((long)(Seconds * rate), null);
        if (clock.IsPaused || error != null || number < nextNumber || !TryRent(out pixels)) return false;
        nextNumber = number + 1;
        taken++;
        return true;
    }

    bool TryRent(out Color32[] pixels)
    {
        if (free.TryTake(out pixels)) return true;
        if (buffers < MostWaiting)
        {
            buffers++;
            pixels = new Color32[width * height];
            return true;
        }
        while (BackgroundWork.IsClockMade && error == null)
            if (free.TryTake(out pixels, SoundEveryMilliseconds)) return true;
        return false;
    }

    public void Add(long number, Color32[] pixels) => waiting.Add((number, pixels));

    /// <param name="done">On the main thread: null when the file is there, else words for the user.</param>
    public void Finish(Action<string> done)
    {
        Close();
        finishing = Task.WhenAll(finishing, work);
        BackgroundWork.Run(async () =>
        {
            await work.ConfigureAwait(false);
            FrameLoop.Post(() => done(error));
        });
    }

    /// <summary>A film that was ended is still being made.</summary>
    public static bool IsFinishing => !finishing.IsCompleted;

    /// <summary>Before the program ends: films that were ended get a little time to become files.</summary>
    public static void WaitForFinishing() => finishing.Wait(TimeSpan.FromSeconds(20));

    /// <summary>Leaves no file.</summary>
    public void Abandon()
    {
        isAbandoned = true;
        Finish(_ => { });
    }

    void Close()
    {
        clock.Pause();
        sound.StopListening();
        pictureCount = Math.Max(nextNumber, (long)Math.Round(Seconds * rate));
        waiting.CompleteAdding();
    }

    // The writer's thread

    void Work()
    {
        string pictures = path + ".pictures", joined = path + ".part";
        Try(() =>
        {
            Encode(pictures);
            if (isAbandoned) return;
            sound.Complete(pictureCount / (double)rate);
            string[] output = ["-map", "0:v", "-c:v", "copy", "-movflags", "+faststart", "-f", "mp4", Ffmpeg.File(joined)];
            Ffmpeg.Run(["-i", Ffmpeg.File(pictures), .. sound.Arguments, .. output]).GetAwaiter().GetResult();
            CFile.PutInPlace(joined, path);
        });
        Try(sound.Dispose);
        CFile.DeleteFile(pictures, null);
        CFile.DeleteFile(joined, null);
        SweepScraps();
    }

    /// <summary>What a program that was killed in the middle of a film has left beside this one.</summary>
    void SweepScraps()
    {
        try
        {
            foreach (FileInfo file in new FileInfo(path).Directory.GetFiles("*.mp4.*"))
                if (scraps.Contains(file.Extension) && file.LastWriteTimeUtc < DateTime.UtcNow.AddDays(-1)) file.Delete();
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException) { /* The next film tries again. */ }
    }

    void Try(Action step)
    {
        try { step(); }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException) { error ??= Explain(path, e); }
    }

    void Encode(string file)
    {
        using Process encoder = Ffmpeg.Start(
            "-f", "avi", "-i", "pipe:0", "-vf", "vflip",
            "-c:v", "libx264", "-preset", "ultrafast", "-crf", "25", "-threads", "2", "-pix_fmt", "yuv420p", "-g", $"{rate}",
            "-f", "nut", Ffmpeg.File(file));
        Task<string> complaint = encoder.StandardError.ReadToEndAsync();
        try
        {
            using Stream input = encoder.StandardInput.BaseStream;
            Feed(input);
        }
        finally
        {
            // When the encoder gave up, its own words say more than the broken pipe.
            Ffmpeg.End(encoder, complaint).GetAwaiter().GetResult();
        }
    }

    /// <summary>As an AVI stream, in which an empty piece lets a picture stay: it need not be encoded again.</summary>
    void Feed(Stream encoder)
    {
        Color32[] shown = null;
        long written = 0;
        encoder.Write(MemoryMarshal.AsBytes(Head().AsSpan()));
        while (!waiting.IsCompleted && !isAbandoned)
        {
            sound.Store();
            if (!waiting.TryTake(out (long Number, Color32[] Pixels) next, SoundEveryMilliseconds)) continue;
            if (shown != null)
            {
                StayUntil(next.Number);
                free.Add(shown);
            }
            shown = next.Pixels;
            Write(shown);
            StayUntil(next.Number + 1);
        }
        if (isAbandoned) return;
        if (shown == null) throw new IOException("There was no picture to record.");
        // The last one is whole, or the film would end with the one before.
        StayUntil(pictureCount - 1);
        if (written < pictureCount) Write(shown);

        void StayUntil(long count)
        {
            // Who looks for a place in the film finds only whole ones.
            while (written < count) Write(written % rate == 0 ? shown : []);
        }

        void Write(ReadOnlySpan<Color32> picture)
        {
            ReadOnlySpan<byte> bytes = MemoryMarshal.AsBytes(picture);
            encoder.Write(MemoryMarshal.AsBytes<int>([Name("00db"u8), bytes.Length]));
            encoder.Write(bytes);
            written++;
        }
    }

    /// <summary>What an AVI stream begins with. Without the name of their kind the pictures would have other colours.</summary>
    int[] Head()
    {
        const int Endless = -1;
        int size = width * height * 4, kind = Name("RGBA"u8);
        return
        [
            Name("RIFF"u8), Endless, Name("AVI "u8),
            Name("LIST"u8), 192, Name("hdrl"u8),
            Name("avih"u8), 56, 1_000_000 / rate, 0, 0, 0, 0, 0, 1, size, width, height, 0, 0, 0, 0,
            Name("LIST"u8), 116, Name("strl"u8),
            Name("strh"u8), 56, Name("vids"u8), kind, 0, 0, 0, 1, rate, 0, 0, size, 0, 0, 0, 0,
            Name("strf"u8), 40, 40, width, height, 1 | 32 << 16, kind, size, 0, 0, 0, 0,
            Name("LIST"u8), Endless, Name("movi"u8),
        ];
    }

    static int Name(ReadOnlySpan<byte> letters) => MemoryMarshal.Read<int>(letters);
}
