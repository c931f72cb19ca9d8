using System.Diagnostics;
using System.Globalization;

namespace StgUtils;

/// <summary>
/// Starts ffmpeg for the pictures of one video. Loading the program takes a third of the time that finding a place takes, so the one
/// for the next place is loaded beforehand and waits for its input. That input closes with this program, even in a crash, and ends it.
/// </summary>
sealed class PictureDecoder(VideoFile file) : IDisposable
{
    /// <summary>Of a picture. Looking for one so much beside its time finds it whatever the rounding.</summary>
    const double Margin = 0.25;
    /// <summary>Seconds of a video in which somebody will look for a place. Shorter ones are mostly seen from start to end.</summary>
    const double Long = 20;

    Process waiting;
    bool wasStarted, canWait = file.CanBeListed;

    /// <param name="first">Counted from the first picture of the file.</param>
    public Process Start(long first)
    {
        Process decoder = StartWaiting(first) ?? StartAnew(first);
        // Who has looked for one place mostly looks for more.
        if (wasStarted || file.Seconds >= Long) Prepare();
        wasStarted = true;
        return decoder;
    }

    /// <summary>Loads the one for the next place.</summary>
    void Prepare()
    {
        if (!canWait) return;
        string shift = string.Create(CultureInfo.InvariantCulture, $"setpts=PTS+{Margin / file.Rate:0.######}/TB,");
        try { waiting = VideoFile.DecodeListed(Output(shift)); }
        catch (IOException) { canWait = false; }
    }

    Process StartWaiting(long first)
    {
        if (waiting == null) return null;
        Process decoder = waiting;
        waiting = null;
        try
        {
            // After the picture's own time, so that a keyframe is found itself and not the one before it.
            using StreamWriter list = decoder.StandardInput;
            list.Write(file.ListFrom(file.FirstPicture + (first + Margin) / file.Rate));
            return decoder;
        }
        catch (IOException)
        {
            End(decoder);
            return null;
        }
    }

    Process StartAnew(long first)
    {
        double start = first == 0 ? 0 : file.FirstPicture + (first - Margin) / file.Rate;
        return file.Decode(start, Output(first == 0 ? "setpts=PTS-STARTPTS," : ""));
    }

    /// <param name="times">A filter that corrects them.</param>
    string[] Output(string times)
    {
        string filter = string.Create(CultureInfo.InvariantCulture,
            $"{times}fps={file.Rate:0.######}:start_time=0,vflip,scale={file.ShownWidth}:{file.ShownHeight}:flags=fast_bilinear,format=rgba");
        // Several threads for what is written would hold back the first pictures until each has one. The filter has its own.
        return ["-an", "-sn", "-filter_threads", "4", "-vf", filter, "-threads", "1", "-f", "rawvideo"];
    }

    static void End(Process decoder)
    {
        decoder.Kill();
        decoder.Dispose();
    }

    public void Dispose()
    {
        if (waiting != null) End(waiting);
        (waiting, canWait) = (null, false);
    }
}
