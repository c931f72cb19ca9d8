using System.Diagnostics;
using System.Runtime.InteropServices;
using CSUtils;
using StageEngine;

namespace Tests.Recording;

/// <summary>A finished film, read by the tools of ffmpeg and not by our own player.</summary>
sealed class Film(string path)
{
    public const int SoundRate = 8000;

    public double Seconds(string stream) => JsonReading.Parse(System.Text.Encoding.UTF8.GetString(
        Run("ffprobe", "-of", "json", "-select_streams", stream, "-show_entries", "stream=duration", path)))
            .At("streams").At(0).Number("duration");

    /// <summary>One colour for each picture: that of a place, in parts of the size from the upper left.</summary>
    public Color32[] Colors(float x, float y) => MemoryMarshal.Cast<byte, Color32>(Run("ffmpeg", "-i", path,
        "-vf", FormattableString.Invariant($"crop=2:2:iw*{x}:ih*{y},format=rgba,scale=1:1"), "-f", "rawvideo", "-")).ToArray();

    public float[] Sound() =>
        MemoryMarshal.Cast<byte, float>(Run("ffmpeg", "-i", path, "-ac", "1", "-ar", $"{SoundRate}", "-f", "f32le", "-")).ToArray();

    public static bool IsNear(Color32 a, Color32 b) => Math.Abs(a.r - b.r) + Math.Abs(a.g - b.g) + Math.Abs(a.b - b.b) < 30;

    static byte[] Run(string program, params string[] arguments)
    {
        using Process tool = Process.Start(new ProcessStartInfo(program, ["-v", "error", .. arguments]) { RedirectStandardOutput = true });
        var output = new MemoryStream();
        tool.StandardOutput.BaseStream.CopyTo(output);
        return output.ToArray();
    }
}
