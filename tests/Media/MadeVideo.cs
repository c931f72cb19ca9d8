using System.Diagnostics;
using System.Globalization;
using StageEngine;

namespace Tests.Media;

/// <summary>
/// A video that tells its own time: each picture carries its number in black and white fields, and each second begins with a beep.
/// </summary>
static class MadeVideo
{
    const int Fields = 16, Side = 16;
    public const int Width = Fields * Side, Height = 32;

    /// <param name="background">Larger moving pictures behind the fields, as ffmpeg names them.</param>
    public static string Make(string folder, double seconds, int rate = 25, string name = "numbers.mp4",
        bool withSound = true, string background = null)
    {
        Directory.CreateDirectory(folder);
        string path = Path.Combine(folder, name), length = seconds.ToString(CultureInfo.InvariantCulture);
        string picture = $"color=black:s={Width}x{Height}:r={rate}:d={length},format=gray,geq=lum='255*mod(floor(N/pow(2,floor(X/{Side}))),2)'";
        string beep = $"aevalsrc='if(lt(mod(t,1),0.1),0.8*sin(2*PI*1000*t),0)':s=48000:d={length}";
        string[] sound = withSound ? ["-f", "lavfi", "-i", beep, "-c:a", "aac", "-b:a", "96k"] : [];
        if (background != null) picture = $"{background}:r={rate}:d={length}[back];{picture}[fields];[back][fields]overlay=0:0";
        Run([
            "-v", "error", "-nostdin", "-y", "-f", "lavfi", "-i", picture, .. sound, "-c:v", "libx264", "-preset",
            "ultrafast", "-g", "250", "-pix_fmt", "yuv420p", path
        ]);
        return path;
    }

    /// <summary>The same with pictures that begin half a second after the sound.</summary>
    public static string Delay(string video)
    {
        string late = Path.ChangeExtension(video, "late.mp4");
        Run(["-v", "error", "-nostdin", "-y", "-i", video, "-itsoffset", "0.5", "-i", video,
            "-map", "1:v", "-map", "0:a", "-c", "copy", late]);
        return late;
    }

    static void Run(string[] words)
    {
        using Process ffmpeg = Process.Start("ffmpeg", words);
        ffmpeg.WaitForExit();
        if (ffmpeg.ExitCode != 0) throw new InvalidOperationException("The test video could not be made.");
    }

    public static int NumberIn(Texture texture)
    {
        Color32[] pixels = texture.GetPixels();
        int number = 0, row = (texture.Height - Height / 2) * texture.Width;
        for (int i = 0; i < Fields; i++)
            if (pixels[row + i * Side + Side / 2].g > 127) number |= 1 << i;
        return number;
    }
}
