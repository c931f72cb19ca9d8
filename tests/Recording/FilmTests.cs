/*
 * Checks that FilmWriter keeps picture and sound together and that FilmComposer cuts one film into
 * another. Time moves only when Make advances the manual audio device, so a minute of film needs
 * no minute of waiting. Make writes a film from colours given frame by frame, and Film then reads
 * the finished file back through ffmpeg for the comparison.
 */
using MusicEngine.Audio;
using StageEngine;
using StgUtils;
using Xunit;

namespace Tests.Recording;

[Collection("stage")]
public sealed class FilmTests : IDisposable
{
    const int Rate = 25;

    readonly StageFixture stage = new();
    readonly ManualAudioDevice device = ManualAudioDevice.Install();
    readonly string folder = Directory.CreateTempSubdirectory("films").FullName;

    public void Dispose()
    {
        AudioSystem.Use(null);
        stage.Dispose();
        Directory.Delete(folder, true);
    }

    sealed class Speaker(ManualAudioDevice device, Func<double, float> sound) : ISampleSource
    {
        public bool Mix(Span<float> left, Span<float> right)
        {
            // Each sample gets its own time, the device's time plus its place in the block, so the
            // tone runs on smoothly from block to block.
            for (int i = 0; i < left.Length; i++) left[i] = right[i] = sound(device.Seconds + i / (double)Mixer.Rate);
            return true;
        }
    }

    /// <param name="eachFrame">Gives the colour of the picture, or null for a frame that the program misses.</param>
    string Make(string name, double seconds, Func<FilmWriter, Color32?> eachFrame)
    {
        device.Heard = null;
        // The error starts as a text, so Assert.Null also fails when Finish never calls back.
        string path = $"{folder}/{name}.mp4", error = "unfinished";
        FilmWriter writer = FilmWriter.Begin(path, 32, 18, Rate, true, out _);
        // Runs on the film's seconds, not the device's, so pauses make the loop longer but not the
        // film. A skipped frame still advances the clock, because continue goes through the loop's
        // last part.
        for (; writer.Seconds < seconds; device.Advance(1 / 60.0))
        {
            if (eachFrame(writer) is not Color32 color || !writer.WantsPicture(out long number, out Color32[] pixels)) continue;
            Array.Fill(pixels, color);
            writer.Add(number, pixels);
        }
        writer.Finish(reason => error = reason);
        BackgroundWork.Settle(120);
        stage.Step();
        Assert.Null(error);
        return path;
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void After_a_minute_with_pauses_and_hitches_picture_and_sound_are_still_together(bool byMicrophone)
    {
        // Flash is in device time. The pauses at 5, 25 and 45 seconds take one second each, so it
        // lies at 62.5 - 3 = 59.5 in the film; missed frames must not shorten it.
        const double Flash = 62.5;
        static float Beep(double time) => time < Flash ? 0 : (float)Math.Sin(time * 5000) / 2;
        if (byMicrophone) device.Microphone = Beep;
        else AudioSystem.Mixer.Add(new Speaker(device, Beep));

        var film = new Film(Make("minute", 60, writer =>
        {
            if (device.Seconds % 20 is > 5 and < 6) writer.Pause();
            else writer.Resume();
            return device.Seconds % 7 is > 3 and < 3.5 ? null : device.Seconds < Flash ? Color.black : Color.white;
        }));

        // FindIndex gives -1 if nothing is found, which becomes a time just below zero and fails
        // the check against 59.5.
        double seen = Array.FindIndex(film.Colors(0.5f, 0.5f), color => color.r > 128) / (double)Rate;
        double heard = Array.FindIndex(film.Sound(), sample => sample > 0.1f) / (double)Film.SoundRate;
        Assert.Equal(59.5, seen, 0.1);
        Assert.Equal(seen, heard, 0.05);
        Assert.Equal(film.Seconds("v"), film.Seconds("a"), 0.05);
        Assert.Single(Directory.GetFiles(folder));
    }

    [Fact]
    public async Task Another_film_is_cut_in_between_its_times()
    {
        Color32 red = new(255, 0, 0), blue = new(0, 0, 255);
        // Only the first 0.1 seconds get pictures, yet the red has to last for the whole 1.2
        // seconds.
        string recording = Make("recording", 1.2, writer => writer.Seconds < 0.1 ? red : null);
        string insert = Make("insert", 1, _ => blue), target = folder + "/cut.mp4";
        int percent = 0;
        await FilmComposer.Compose(recording, [new FilmInsert(insert, 0.4, 0.8)], target, done => percent = done);

        Color32[] colors = new Film(target).Colors(0.5f, 0.5f);
        // At 25 pictures a second these lie at 0.2, 0.6 and 1.0 seconds, and only the middle one
        // falls between 0.4 and 0.8.
        Assert.Equal([false, true, false], ((int[])[5, 15, 25]).Select(picture => Film.IsNear(colors[picture], blue)));
        Assert.Equal(1.2, new Film(target).Seconds("a"), 0.1);
        Assert.Equal(100, percent);

        // A list of parts may name any other film of this computer.
        string list = folder + "/list.mp4";
        File.WriteAllText(list, $"#EXTM3U\n#EXT-X-TARGETDURATION:1\n#EXTINF:1,\nfile:{insert}\n#EXT-X-ENDLIST\n");
        await Assert.ThrowsAsync<InvalidDataException>(
            () => FilmComposer.Compose(recording, [new FilmInsert(list, 0.4, 0.8)], target, _ => { }));
    }
}
