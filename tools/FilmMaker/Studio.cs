/*
 * Steps a film script at a fixed picture rate in a hidden window, and either saves one picture as
 * PNG or has ffmpeg make an MP4 with sound. Show and Film both go through Play, which sets up
 * drawing, platform and audio, runs the director and the frame loop picture by picture, and undoes
 * the setup at the end. The studio is the loop's clock, so a slow machine changes only how long
 * filming takes. Film encodes the pictures while they are made and joins the sound in a second
 * ffmpeg run.
 */
using System.Diagnostics;
using System.Runtime.InteropServices;
using ContentBuild;
using Desktop;
using MusicEngine.Audio;
using StageEngine;
using StgUtils;

namespace FilmMaker;

sealed class FilmException(string message) : Exception(message);

/// <summary>Plays a film script on the program's own stage and records what is to be seen and heard.</summary>
sealed class Studio(Workshop shop, string script) : IClock
{
    const int Width = 1334, Height = 750, PicturesPerSecond = 20;

    /// <summary>
    /// Play goes on from the value left here and doesn't reset it, so each film or picture needs a
    /// new Studio.
    /// </summary>
    public double Now { get; private set; }

    /// <summary>
    /// The picture is the first at or after the wanted time: 1.02 s shows the one at 1.05 s.
    /// </summary>
    public void Show(double seconds, string file) => Play(seconds, null, () => File.WriteAllBytes(file, Drawing.TakePicture().ToPng()));

    public byte[] Film()
    {
        string folder = Directory.CreateTempSubdirectory("film").FullName;
        string pictures = Path.Combine(folder, "pictures.mp4");
        string sound = Path.Combine(folder, "sound");
        string film = Path.Combine(folder, "film.mp4");
        try
        {
            using Process encoder = Start(["-f", "rawvideo", "-pix_fmt", "rgba", "-s", $"{Width}x{Height}", "-r",
                $"{PicturesPerSecond}", "-i", "-", "-vf", "vflip",
                "-c:v", "libx264", "-preset", "slow", "-crf", "29", "-tune", "animation", "-g", $"{PicturesPerSecond}",
                "-pix_fmt", "yuv420p", pictures]);
            Stream to = encoder.StandardInput.BaseStream;
            float[] heard = Play(double.PositiveInfinity,
                () => to.Write(MemoryMarshal.AsBytes<Color32>(Drawing.TakePicture().GetPixels())), null);
            // ffmpeg reads pictures until its input ends, so without this Finish would wait
            // forever.
            to.Close();
            Finish(encoder);
            File.WriteAllBytes(sound, MemoryMarshal.AsBytes<float>(heard).ToArray());
            using Process joiner = Start([
                "-i", pictures, "-f", "f32le", "-ar", $"{Mixer.Rate}", "-ac", "2", "-i", sound, "-c:v", "copy", "-c:a",
                "aac", "-ac", "1", "-b:a", "64k", "-movflags", "+faststart", film
            ]);
            joiner.StandardInput.Close();
            Finish(joiner);
            return File.ReadAllBytes(film);
        }
        finally { Directory.Delete(folder, true); }
    }

    /// <summary>
    /// Error output isn't redirected, so ffmpeg's own messages reach the console.
    /// </summary>
    static Process Start(string[] arguments) =>
        Process.Start(new ProcessStartInfo("ffmpeg", ["-v", "error", "-y", .. arguments]) { RedirectStandardInput = true });

    static void Finish(Process process)
    {
        process.WaitForExit();
        if (process.ExitCode != 0) throw new FilmException("ffmpeg could not write the film.");
    }

    /// <summary>Answers what was heard, left and right in turn.</summary>
    float[] Play(double until, Action eachPicture, Action atEnd)
    {
        using var window = GlWindow.Hidden(Width, Height);
        Drawing.Start(GlWindow.Address);
        Platform.PackagedFolder = shop.Output;
        Platform.Logged += Report;
        var loop = new FrameLoop(this);
        Platform.SetScreen(Width, Height);
        ManualAudioDevice device = ManualAudioDevice.Install();
        MixerOutput.Attach(loop);
        try
        {
            Bundle[] bundles = [.. shop.Bundles.Select(b => Bundle.Open(Path.Combine(shop.Output, b.Plan.OutputFile)))];
            var director = new Director(shop, script, (name, type) =>
                bundles.Select(b => b.Get(name, type)).FirstOrDefault(found => found != null));
            for (int picture = 0; Now < Math.Min(until, director.End); picture++)
            {
                // Computed from the count and not summed up, so rounding errors don't pile up over
                // a long film.
                Now = picture / (double)PicturesPerSecond;
                // The director acts before the frame is run, and the sound then advances by the
                // length of one picture, which keeps both in step.
                director.Run(Now);
                loop.RunFrame();
                device.Advance(1.0 / PicturesPerSecond);
                eachPicture?.Invoke();
            }
            // Must come before the cleanup below, since taking a picture needs the drawing still
            // running.
            atEnd?.Invoke();
            return [.. device.Heard];
        }
        finally
        {
            loop.Quit();
            Platform.Logged -= Report;
            AudioSystem.Use(null);
            Drawing.Stop();
        }
    }

    static void Report(string text, Func<string> stack, LogKind kind)
    {
        if (kind is LogKind.Error or LogKind.Exception) Console.Error.WriteLine(text);
    }
}
