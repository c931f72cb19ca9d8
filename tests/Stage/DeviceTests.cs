/*
 * Checks sound, stored preferences and the turning of the screen without real hardware. Speaker
 * takes the place of the audio device and keeps one Voice for each sound started, so that Heard
 * can list what is still playing and how loud. The preferences are written to a temporary folder,
 * and setting Platform.DataFolder to null and back makes them be read anew from disk. Device and
 * folder are static settings, made after the fixture is up.
 */
using StageEngine;
using Xunit;

namespace Stage;

[Collection("stage")]
public class DeviceTests
{
    sealed class Speaker : IAudioOutput
    {
        public readonly List<Voice> Voices = [];
        public IAudioVoice Play(AudioClip clip, float volume, float pitch, bool loop, float fromSecond)
        {
            Voices.Add(new Voice { Name = clip.Name, Volume = volume, Time = fromSecond });
            return Voices[^1];
        }
        /// <summary>
        /// In the order of starting. A stopped voice drops out, while a paused one would stay,
        /// since Paused does not touch IsPlaying.
        /// </summary>
        public string Heard =>
            string.Join(" ", Voices.Where(v => v.IsPlaying).Select(v => FormattableString.Invariant($"{v.Name}:{v.Volume}")));
    }

    sealed class Voice : IAudioVoice
    {
        public string Name;
        public bool IsPlaying { get; set; } = true;
        /// <summary>
        /// Does not advance by itself, so a source shows the second at which its voice was started.
        /// </summary>
        public float Time { get; set; }
        public float Volume { get; set; }
        public float Pitch { get; set; }
        public bool Paused { get; set; }
        public bool Loop { get; set; }
        public void Stop() => IsPlaying = false;
    }

    [Fact]
    public void A_sound_source_follows_its_settings_and_falls_silent_with_its_object()
    {
        using StageFixture stage = new();
        Speaker speaker = new();
        AudioOutput.Device = speaker;
        AudioSource source = new SceneObject("music").Add<AudioSource>();
        source.Clip = new AudioClip("song", new float[48000], 1, 48000);
        source.Volume = 0.5f;
        source.Time = 0.25f;
        source.Play();
        source.PlayOnce(new AudioClip("ding", new float[10], 1, 48000), 0.5f);
        // The ding's own 0.5 is multiplied by the source's volume of 0.5. Muting takes both to 0
        // without stopping them.
        Assert.Equal("song:0.5 ding:0.25", speaker.Heard);
        Assert.Equal(0.25f, source.Time);
        source.Mute = true;
        Assert.Equal("song:0 ding:0", speaker.Heard);
        source.Mute = false;
        source.Pause();
        Assert.False(source.IsPlaying);
        source.Resume();
        Assert.True(source.IsPlaying);
        source.Play();
        // A second Play stops the old song and starts a new voice, which therefore stands behind
        // the ding. Sounds from PlayOnce go on.
        Assert.Equal("ding:0.25 song:0.5", speaker.Heard);

        // Switching off silences the ding too. Switching on starts the song alone, from 0 and not
        // from the 0.25 s set earlier.
        source.PlayOnEnable = true;
        source.Object.Active = false;
        Assert.Equal("", speaker.Heard);
        source.Object.Active = true;
        Assert.Equal("song:0.5", speaker.Heard);
        Assert.Equal(0, source.Time);
    }

    [Fact]
    public void Preferences_outlive_the_program_and_a_broken_file()
    {
        string folder = Directory.CreateTempSubdirectory("preferences").FullName;
        try
        {
            using (StageFixture first = new())
            {
                Platform.DataFolder = folder;
                Preferences.Set("stars", 3);
                Preferences.Set("speed", 2f);
                Preferences.Set("name", "小明");
            }
            using StageFixture second = new() { ExpectsErrors = true };
            Platform.DataFolder = folder;
            // The first fixture has ended without a call to Save, and the values are there all the
            // same.
            Assert.Equal((3, 2f, "小明"), (Preferences.GetInt("stars"), Preferences.GetFloat("speed"), Preferences.GetText("name")));
            // A stored text asked for as a number gives the default.
            Assert.Equal(7, Preferences.GetInt("name", 7));
            Preferences.Delete("name");
            Assert.False(Preferences.Has("name"));

            string file = Assert.Single(Directory.GetFiles(folder));
            // Its disk is away for a moment.
            File.Move(file, file + ".away");
            Platform.DataFolder = null;
            Assert.False(Preferences.Has("stars"));
            Platform.DataFolder = folder;
            // Set while the file cannot be found. Once it is back, Save must join this value with
            // the file's contents and not overwrite them.
            Preferences.Set("stars", 4);
            File.Move(file + ".away", file);
            Preferences.Save();
            // The name is back because its deletion above had not been saved when the folder was
            // taken away.
            Assert.Equal((4, "小明"), (Preferences.GetInt("stars"), Preferences.GetText("name")));
            // Another program holds it for a moment.
            Platform.DataFolder = null;
            Assert.False(Preferences.Has("stars"));
            Platform.DataFolder = folder;
            using (File.Open(file, FileMode.Open, FileAccess.Read, FileShare.None))
            {
                Preferences.Set("stars", 5);
                // This Save meets a locked file. The new value must stay in memory so that the
                // next Save, after the lock is gone, can write it.
                Preferences.Save();
            }
            Preferences.Save();
            Assert.Equal((5, "小明"), (Preferences.GetInt("stars"), Preferences.GetText("name")));
            Preferences.Delete("name");
            Preferences.Save();
            Assert.False(Preferences.Has("name"));

            File.WriteAllText(file, "{ broken");
            Platform.DataFolder = null;
            // Taking the folder away drops what is in memory, so the broken text is really read
            // next.
            Assert.False(Preferences.Has("stars"));
            Platform.DataFolder = folder;
            Assert.Equal(0, Preferences.GetInt("stars"));
            Assert.Equal(3, second.Errors.Count);
            // An unreadable file gives defaults, but its contents are kept beside it under another
            // name.
            Assert.Equal("{ broken", File.ReadAllText(file + ".unreadable"));
        }
        finally { Directory.Delete(folder, true); }
    }

    [Fact]
    public void Turning_the_device_swaps_its_sides_at_once()
    {
        using StageFixture stage = new();
        int told = 0;
        Platform.ScreenChanged += () => told++;
        Platform.Orientation = 1;
        Platform.Orientation = 2;
        // The two assignments together raise the event once, and the new sizes can be read without
        // a step of the stage.
        Assert.Equal((750, 1334, 2, 1), (Platform.ScreenWidth, Platform.ScreenHeight, Platform.Orientation, told));
    }
}
