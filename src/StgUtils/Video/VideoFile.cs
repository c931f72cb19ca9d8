using System.ComponentModel;
using System.Diagnostics;
using System.Globalization;
using System.Text;
using System.Text.Json.Nodes;
using CSUtils;
using MusicEngine.Recording;

namespace StgUtils;

/// <summary>What a video holds, as far as playing needs it. Times are seconds from the start of the file.</summary>
sealed record VideoFile
{
    /// <summary>Larger pictures are reduced while they are decoded.</summary>
    const int MostWidth = 1920, MostHeight = 1080, MostPictures = 60;

    public const string ProgramIsMissing = "还缺一个程序，请大人安装 ffmpeg。";

    public string Source { get; private init; }
    /// <summary>A place in it can be given with <see cref="ListFrom"/>. Other kinds of files are not exact there.</summary>
    public bool CanBeListed { get; private init; }
    /// <summary>What the file itself calls its start.</summary>
    double StartTime { get; init; }
    public double Seconds { get; private init; }
    public bool HasSound { get; private init; }
    /// <summary>As filmed, upright.</summary>
    public int Width { get; private init; }
    public int Height { get; private init; }
    public double FrameRate { get; private init; }
    /// <summary>As played: pictures come evenly.</summary>
    public double Rate { get; private init; }
    public int ShownWidth { get; private init; }
    public int ShownHeight { get; private init; }
    /// <summary>When the first picture is due; it may come a little after the sound.</summary>
    public double FirstPicture { get; private init; }

    public long LastPicture => Math.Max(0, (long)Math.Round((Seconds - FirstPicture) * Rate) - 1);

    /// <summary>The picture to be seen at a time. Times that were written in milliseconds still find theirs.</summary>
    public long PictureAt(double seconds) => Math.Clamp((long)Math.Floor((seconds - FirstPicture) * Rate + 0.03), 0, LastPicture);

    /// <summary>Nothing to decode, only time that passes.</summary>
    public static VideoFile Blank(double seconds) => new()
    {
        Seconds = seconds,
        Rate = 25,
        FrameRate = 25,
        Width = 16,
        Height = 9,
        ShownWidth = 16,
        ShownHeight = 9
    };
    public bool IsBlank => Source == null;

    /// <summary>Takes a file or a web address. Throws with a text for the user when it can't be played.</summary>
    public static VideoFile Open(string url)
    {
        string source = SourceOf(url);
        using Process probe = StartProgram(Ffmpeg.Find("ffprobe"), ["-v", "error", .. Protocols(source), "-of", "json", "-show_entries",
            "format=format_name,start_time,duration:stream=codec_type,width,height,avg_frame_rate,r_frame_rate,start_time,duration,"
                + "sample_aspect_ratio:stream_tags=rotate:stream_side_data=rotation:stream_disposition=attached_pic",
            source]);
        string text = probe.StandardOutput.ReadToEnd();
        probe.WaitForExit();

        JsonNode json = JsonReading.Parse(text), format = json.At("format");
        JsonNode picture = json.At("streams")
            .Items()
            .FirstOrDefault(s => s.Text("codec_type") == "video" && s.At("disposition").Int("attached_pic") == 0);
        // A list of parts that came as a file would play whatever else lies on this computer.
        bool isList = IsFile(source) && format.Text("format_name").Split(',')[0] is "hls" or "concat" or "dash";
        // From the web it may come another time.
        if (picture == null || picture.Int("width") <= 0 || isList)
            throw new InvalidDataException(IsFile(source) ? "这个文件不是可以播放的视频。" : "视频放不出来，等一下再试试");

        int width = picture.Int("width"), height = picture.Int("height");
        double aspect = Fraction(picture.Text("sample_aspect_ratio"), ':');
        if (aspect is > 0.1 and < 10) width = (int)Math.Round(width * aspect);
        if (IsTurned(picture)) (width, height) = (height, width);
        double scale = Math.Min(1, Math.Min(MostWidth / (double)width, MostHeight / (double)height));

        double mean = Fraction(picture.Text("avg_frame_rate"), '/'), finest = Fraction(picture.Text("r_frame_rate"), '/');
        bool isEven = finest > 0 && Math.Abs(mean - finest) < finest * 0.02;
        double start = format.Number("start_time"), seconds = format.Number("duration");
        return new VideoFile
        {
            Source = source,
            CanBeListed = IsFile(source)
                && source.IndexOfAny(['\n', '\r']) < 0
                && format.Text("format_name") is "mov,mp4,m4a,3gp,3g2,mj2" or "matroska,webm"
                && json.At("streams").Items().Count(s => s.Text("codec_type") == "video") == 1,
            StartTime = start,
            Seconds = seconds > 0 ? seconds : picture.Number("duration"),
            HasSound = json.At("streams").Items().Any(s => s.Text("codec_type") == "audio"),
            Width = width,
            Height = height,
            FrameRate = mean > 0 ? mean : finest,
            // Our own films have 25 a second, and a low mean where a picture stays.
            Rate = Math.Min(MostPictures, isEven ? finest : Math.Max(mean, 25)),
            ShownWidth = Math.Max(1, (int)Math.Round(width * scale)),
            ShownHeight = Math.Max(1, (int)Math.Round(height * scale)),
            FirstPicture = Math.Max(0, picture.Number("start_time") - start),
        };
    }

    static bool IsTurned(JsonNode picture)
    {
        double turn = picture.At("side_data_list").Items().Select(d => d.Number("rotation")).FirstOrDefault(r => r != 0);
        if (turn == 0) turn = picture.At("tags").Number("rotate");
        return Math.Abs(turn) % 180 == 90;
    }

    static double Fraction(string text, char sign)
    {
        string[] parts = (text ?? "").Split(sign);
        return parts.Length == 2
            && double.TryParse(parts[0], CultureInfo.InvariantCulture, out double a)
            && double.TryParse(parts[1], CultureInfo.InvariantCulture, out double b)
            && b > 0
            ? a / b
            : 0;
    }

    static string SourceOf(string url)
    {
        if (WebCall.IsWebAddress(url)) return url.Trim();
        string path = CString.SetWWWPath(url);
        if (!File.Exists(path)) throw new FileNotFoundException("视频文件不存在。", path);
        return "file:" + Path.GetFullPath(path);
    }

    static bool IsFile(string source) => source.StartsWith("file:", StringComparison.Ordinal);

    /// <summary>
    /// A list of parts in a file from outside must not name other files or services. A server that falls silent is given up
    /// after 15 s, as everywhere, so that who waits for the film hears that it can't be played.
    /// What this machine serves is out of a proxy's reach.
    /// </summary>
    static string[] Protocols(string source) => IsFile(source)
        ? ["-protocol_whitelist", "file"]
        : ["-protocol_whitelist", "http,https,httpproxy,tcp,tls,crypto", "-rw_timeout", "15000000",
            .. Uri.TryCreate(source, UriKind.Absolute, out Uri address) && address.IsLoopback ? new[] { "-http_proxy", "" } : []];

    /// <summary>Begins to decode at a time; what it writes comes from the returned process.</summary>
    public Process Decode(double from, params string[] output) =>
        StartProgram(Ffmpeg.UsualProgram, ["-v", "quiet", "-nostdin", "-threads", "4", .. Protocols(Source),
            .. from > 0 ? new[] { "-ss", from.ToString("0.######", CultureInfo.InvariantCulture) } : [], "-i", Source, .. output, "-"]);

    /// <summary>
    /// Loads the decoder, which then waits until <see cref="ListFrom"/> is written to its input. Times count from the listed one;
    /// what comes from before it, back to the keyframe, has times below 0.
    /// </summary>
    public static Process DecodeListed(params string[] output) =>
        StartProgram(Ffmpeg.UsualProgram, ["-v", "quiet", "-nostdin", "-threads", "4", "-protocol_whitelist", "file,pipe", "-copyts",
            "-f", "concat", "-safe", "0", "-nofind_stream_info", "-i", "pipe:0", .. output, "-"], true);

    public string ListFrom(double from) =>
        string.Create(CultureInfo.InvariantCulture, $"file '{Source.Replace("'", @"'\''")}'\ninpoint {StartTime + from:0.######}\n");

    static Process StartProgram(string name, string[] words, bool hasInput = false)
    {
        var start = new ProcessStartInfo(name)
        {
            RedirectStandardOutput = true,
            RedirectStandardInput = hasInput,
            StandardInputEncoding = hasInput ? new UTF8Encoding(false) : null,
            UseShellExecute = false,
            CreateNoWindow = true
        };
        foreach (string word in words) start.ArgumentList.Add(word);
        try { return Process.Start(start); }
        catch (Win32Exception e) { throw new IOException(ProgramIsMissing, e); }
    }
}
