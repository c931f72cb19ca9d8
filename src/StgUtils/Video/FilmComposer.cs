using System.Diagnostics;
using System.Globalization;
using CSUtils;
using MusicEngine.Recording;

namespace StgUtils;

/// <summary>A film that is seen in place of the recording between two of its times, in seconds.</summary>
public sealed record FilmInsert(string Path, double Start, double End);

/// <summary>Cuts other films into the picture of a recording. Its length and its sound stay.</summary>
public static class FilmComposer
{
    const string Fit = "scale=1280:720:force_original_aspect_ratio=decrease,pad=1280:720:-1:-1,setsar=1";
    const string DoneKey = "out_time_us=";

    /// <summary>Throws when a file can't be read or written; the target then does not exist.</summary>
    /// <param name="progress">Percent, on any thread.</param>
    public static async Task Compose(string recording, IReadOnlyList<FilmInsert> inserts, string target, Action<int> progress)
    {
        double seconds = VideoFile.Open(recording).Seconds;
        // A file that is no film is refused.
        foreach (FilmInsert insert in inserts) VideoFile.Open(insert.Path);
        string part = target + ".part";
        IEnumerable<string> files = inserts.Select(insert => insert.Path).Prepend(recording);
        try
        {
            using Process encoder = Ffmpeg.Start(
            [
                .. files.SelectMany(file => (string[])["-protocol_whitelist", "file", "-i", Ffmpeg.File(file)]),
                "-filter_complex", Graph(inserts), "-map", $"[cut{inserts.Count}]", "-map", "0:a?", "-c:a", "copy",
                "-c:v", "libx264", "-preset", "veryfast", "-pix_fmt", "yuv420p", "-t", seconds.ToString(CultureInfo.InvariantCulture),
                "-movflags", "+faststart", "-progress", "pipe:1", "-f", "mp4", Ffmpeg.File(part),
            ]);
            encoder.StandardInput.Close();
            Task<string> complaint = encoder.StandardError.ReadToEndAsync();
            while (await encoder.StandardOutput.ReadLineAsync().ConfigureAwait(false) is string line)
            {
                if (line.StartsWith(DoneKey, StringComparison.Ordinal) && long.TryParse(line.AsSpan(DoneKey.Length), out long micros))
                    progress((int)Math.Clamp(micros / 1e4 / seconds, 0, 99));
            }
            await Ffmpeg.End(encoder, complaint).ConfigureAwait(false);
            CFile.PutInPlace(part, target);
            progress(100);
        }
        finally { CFile.DeleteFile(part, null); }
    }

    static string Graph(IReadOnlyList<FilmInsert> inserts)
    {
        // Where a picture of the recording stays, the other films still move.
        string graph = $"[0:v]fps=25,{Fit}[cut0]";
        for (int i = 1; i <= inserts.Count; i++)
        {
            (_, double start, double end) = inserts[i - 1];
            // Without an end it plays to its own.
            string shown =
                end > start
                    ? FormattableString.Invariant($"between(t,{start},{end})")
                    : FormattableString.Invariant($"gte(t,{start})");
            graph += FormattableString.Invariant($";[{i}:v]{Fit},setpts=PTS-STARTPTS+{start}/TB[insert{i}]");
            graph += $";[cut{i - 1}][insert{i}]overlay=eof_action=pass:enable='{shown}'[cut{i}]";
        }
        return graph;
    }
}
