/*
 * Drives the shared AudioManager with made tones, read from disk or fetched from the test world's
 * web service. Time moves only in Run, which settles background work, advances the audio device
 * and steps the stage, frame by frame, so a test can stop between asking for a sound and its
 * loading. Callbacks write into told, whose content shows who heard of an end, and in which order.
 */
using MusicEngine.Audio;
using StageEngine;
using StgComm;
using StgUtils;
using Tests.Web;
using Xunit;

namespace Tests.Media;

[Collection("stage")]
public sealed class AudioManagerTests : IDisposable
{
    readonly AppWorld world = new();
    readonly ManualAudioDevice device = ManualAudioDevice.Install();
    readonly List<string> told = [];
    readonly string files;
    AudioManager Player => AudioManager.Instance;

    public AudioManagerTests()
    {
        MixerOutput.Attach(world.Stage.Loop);
        files = world.Folder + "/files";
        foreach (string name in new[] { "a", "b" }) MediaFiles.WriteTone($"{files}/{name}.mp3", 0.5);
        MediaFiles.WriteTone(Platform.PackagedFolder + "/mp3/Right.mp3", 0.2);
        world.Service.AddFolder("files", files);
    }

    public void Dispose()
    {
        world.Dispose();
        AudioSystem.Use(null);
    }

    Action Note(string text) => () => told.Add(text);

    void Run(double seconds)
    {
        for (double t = 0; t < seconds; t += StageFixture.Frame)
        {
            // Loads begun in the last frame finish first, then the sound moves, then the stage,
            // which thus sees the new position in the same frame.
            BackgroundWork.Settle();
            device.Advance(StageFixture.Frame);
            world.Stage.Step();
        }
    }

    [Fact]
    public void A_sound_tells_its_place_and_its_end_once()
    {
        float length = 0, last = 0;
        Player.OnMp3PlayCall = clip => length = clip.Length;
        Player.PlayMp3(files + "/a.mp3", (time, _) => last = time, Note("end"));
        Run(0.3);
        Assert.True(Player.isPlaying);
        Assert.Equal(0.5f, length, 3);
        Assert.InRange(last, 0.2f, 0.3f);
        // Together 0.8 seconds, well past the tone's 0.5, so an end told twice would show in the
        // list.
        Run(0.5);
        Assert.False(Player.isPlaying);
        Assert.Equal(["end"], told);
    }

    [Fact]
    public void Who_is_replaced_or_stopped_hears_of_its_end_even_while_it_loads()
    {
        Player.PlayMp3(files + "/a.mp3", null, Note("a"));
        Run(0.1);
        // Nothing runs between this call and the check, so the end of "a" must be told within the
        // call itself.
        Player.PlayMp3(files + "/b.mp3", null, Note("b"));
        Assert.Equal(["a"], told);
        // The second one has not loaded yet.
        Player.StopMp3();
        Assert.Equal(["a", "b"], told);
        // Gives the stopped load time to finish; its arrival must not start the sound after all.
        Run(0.2);
        Assert.False(Player.isPlaying);

        // A sound that begins itself anew at its end gives way to the next one.
        void Again() => Player.PlayMp3(files + "/a.mp3", null, Again);
        Again();
        // Replacing the first sound raises its end, and Again then asks to play from inside this
        // call. The outer request has to win, or the two would replace each other without end.
        Player.PlayMp3(files + "/b.mp3", null, Note("b2"));
        Run(0.1);
        // Drops the callback, which is why the stop below adds no "b2".
        Player.ClearData();
        Player.StopMp3();
        Assert.Equal(["a", "b"], told);
    }

    [Fact]
    public void What_cannot_be_played_calls_the_hook_of_that_sound_only()
    {
        Player.onMp3PlayErr = Note("no file");
        Player.PlayMp3(files + "/missing.mp3", null, Note("end"));
        Run(0.1);
        // The hook comes before the end, and a failed sound still tells its end.
        Assert.Equal(["no file", "end"], told);

        Player.onMp3PlayErr = Note("no answer");
        Player.PlayMp3(world.Service.Address + "/files/missing.mp3", null, Note("end too"));
        Run(0.1);
        // The failed address used up the hook. So the empty path tells only its own end, and the
        // missing file after it adds nothing.
        Player.PlayMp3("", null, Note("nothing"));
        Player.PlayMp3(files + "/missing.mp3");
        Run(0.1);
        Assert.Equal(["no file", "end", "no answer", "end too", "nothing"], told);

        // The end of the sound before may stop or play something: the hook is still the next one's.
        Player.PlayMp3(files + "/a.mp3", null, () => Player.StopMp3());
        Run(0.1);
        Player.onMp3PlayErr = Note("no answer again");
        Player.PlayMp3(world.Service.Address + "/files/missing.mp3");
        Run(0.1);
        Assert.Equal("no answer again", told[^1]);
    }

    [Fact]
    public void An_address_is_fetched_once()
    {
        string url = world.Service.Address + "/files/a.mp3?x=1";
        Player.PlayUrl(url);
        Run(0.1);
        Assert.True(Player.isPlaying);
        // With the file gone from the service, the second play can only come from the copy kept by
        // the first.
        File.Delete(files + "/a.mp3");
        Player.PlayUrl(url);
        Run(0.1);
        Assert.True(Player.isPlaying);
        // The tone has 0.4 seconds left, so silence after 0.1 means that asking for the sounding
        // address this way stops it.
        Player.PlayAnswerMdMp3(url, true);
        Run(0.1);
        Assert.False(Player.isPlaying);
    }

    [Fact]
    public void Effects_ring_on_over_the_next_sound()
    {
        Player.PlaySoundEffect(SoundEffect.Right);
        Run(0.1);
        Assert.True(Player.isPlaying);
        // Only samples from here on count. The missing file ends what isPlaying speaks of, while
        // the 0.2 second effect must still be heard.
        device.Heard.Clear();
        Player.PlaySoundEffect(SoundEffect.Right);
        Player.PlayMp3(files + "/missing.mp3");
        Run(0.1);
        Assert.False(Player.isPlaying);
        Assert.Contains(device.Heard, s => Math.Abs(s) > 0.2f);
    }

    [Fact]
    public void A_clip_of_the_callers_starts_where_told_and_is_never_destroyed()
    {
        AudioClip clip = SoundClips.Read(files + "/a.mp3");
        Player.Play(clip, Note("first"), 0.2f);
        Run(0.1);
        // Unlike PlayMp3, replacing a clip here does not tell the first caller of an end. No frame
        // has run at the next check, so it reads the bare starting point.
        Player.Play(clip, Note("second"), 0.4f);
        Assert.InRange(Player.GetAudioTime(), 0.39f, 0.41f);
        Run(0.2);
        Assert.Equal(["second"], told);
        Player.StopMp3();
        // Engine objects compare equal to null once destroyed, so this asks whether the clip is
        // still alive.
        Assert.True(clip != null);
    }
}
