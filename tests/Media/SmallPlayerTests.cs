/*
 * Checks the players of mp3 files, background music, prompts and the raw microphone stream without
 * real sound hardware. The constructor sets up a stage, a manual audio device and a web folder
 * holding one playable and one broken file. Time passes for the players through Run, frame by
 * frame. Callbacks write words into told, so a test proves by its content and order which
 * callbacks came and which did not.
 */
using com.quorble.Audio;
using CSAppScripts;
using MusicEngine.Audio;
using StageEngine;
using StgComm;
using StgUtils;
using Tests.Web;
using Xunit;

namespace Tests.Media;

[Collection("stage")]
public sealed class SmallPlayerTests : IDisposable
{
    readonly AppWorld world = new();
    /// <summary>
    /// Installed by a field initializer, thus before the constructor attaches the mixer to the
    /// loop.
    /// </summary>
    readonly ManualAudioDevice device = ManualAudioDevice.Install();
    readonly List<string> told = [];
    readonly string files;

    public SmallPlayerTests()
    {
        MixerOutput.Attach(world.Stage.Loop);
        files = world.Folder + "/files";
        // The bytes are a WAV tone of one second in spite of the name, so a player that went by
        // the extension would fail.
        MediaFiles.WriteTone(files + "/a.mp3", 1);
        File.WriteAllText(files + "/broken.mp3", "no sound");
        world.Service.AddFolder("files", files);
    }

    public void Dispose()
    {
        world.Dispose();
        // The audio system is static and would carry this test's device into the next one.
        AudioSystem.Use(null);
    }

    string Url(string name) => $"{world.Service.Address}/files/{name}";

    void Run(double seconds)
    {
        for (double t = 0; t < seconds; t += StageFixture.Frame)
        {
            // The order within a frame matters: background work is settled first, then the sound
            // moves on, then the stage steps, so that the stage can react in the same frame to
            // what both have brought about.
            BackgroundWork.Settle();
            device.Advance(StageFixture.Frame);
            world.Stage.Step();
        }
    }

    [Fact]
    public void Only_the_newest_mp3_that_is_heard_out_reports_its_end_and_only_sounds_are_cached()
    {
        var player = com.quorble.common.AudioManager.Instance;
        player.onMp3PlayErr = () => told.Add("failed");
        // The first sound is replaced and the second stopped before a frame has passed; neither
        // may report its end, so "replaced" and "stopped" must stay out of told.
        player.PlayUrl(Url("a.mp3?x=1"), null, () => told.Add("replaced"));
        player.PlayLocalMp3(files + "/a.mp3", null, () => told.Add("stopped"));
        player.StopMp3();
        Run(0.3);
        Assert.False(player.isPlaying());
        // What cannot be decoded goes to onMp3PlayErr and not to the end callback, hence "failed"
        // without "broken".
        player.PlayUrl(Url("broken.mp3"), null, () => told.Add("broken"));
        Run(0.3);
        // The replaced download was stored all the same, under its name without the query, while
        // the broken file left nothing behind.
        Assert.Equal(["a.mp3"], Directory.GetFiles(AudioFiles.Folder).Select(Path.GetFileName));

        // With the source deleted, the address can be played from the cache alone; 1.5 seconds
        // outlast the tone of one second.
        File.Delete(files + "/a.mp3");
        player.PlayUrl(Url("a.mp3"), null, () => told.Add("ended"));
        Run(1.5);
        Assert.Equal(["failed", "ended"], told);
    }

    [Fact]
    public void An_effect_rings_out_over_the_mp3_that_follows_it()
    {
        Directory.CreateDirectory(Platform.PackagedFolder + "/mp3");
        File.Copy(files + "/a.mp3", Platform.PackagedFolder + "/mp3/Right.mp3");
        var player = com.quorble.common.AudioManager.Instance;
        player.PlayLocalMp3(files + "/a.mp3", null, () => told.Add("ended"));
        player.PlayRightSound();
        Run(1.5);
        Assert.Equal(["ended"], told);
        // Now the effect comes first: starting an mp3 must leave a source that is still playing
        // its one-time sound.
        player.PlayRightSound();
        player.PlayLocalMp3(files + "/a.mp3");
        Assert.True(player.Object.GetAllInChildren<AudioSource>().Exists(source => source.IsPlayingOnce));
    }

    [Fact]
    public void The_players_of_two_games_sound_side_by_side_from_one_download()
    {
        Platform.Logged += Note;
        CSGames.BodyPercussionPlayBGM.Instance.PlayUrl(Url("a.mp3"), null, () => told.Add("body"));
        Run(0.3);
        // The second player starts 0.3 seconds later and finds the file saved. It therefore logs
        // "playLocalAudio Play" where the first one logged a save, and its end follows that of the
        // first.
        CSGames.HandCatchMonsterPlayBGM.Instance.PlayUrl(Url("a.mp3"), null, () => told.Add("monster"));
        Run(1.5);
        Platform.Logged -= Note;
        string saved = "loadPlayLocalAudio____toFilepath____" + AudioFiles.Folder + "a.mp3";
        Assert.Equal([saved, "loadPlayLocalAudio Play and save", "playLocalAudio Play", "body", "monster"], told);

        void Note(string text, Func<string> stack, LogKind kind)
        {
            // Case is ignored because the messages spell it both "PlayLocalAudio" and
            // "playLocalAudio".
            if (text.Contains("PlayLocalAudio", StringComparison.OrdinalIgnoreCase)) told.Add(text);
        }
    }

    [Fact]
    public void Background_music_ends_after_its_remaining_time_whatever_plays()
    {
        BackGroundMusicManager music = BackGroundMusicManager.Instance;
        music.completeAction = () => told.Add("ended");
        music.Play(Url("a.mp3"), true);
        // Of one second, 0.6 is played before the pause, and the paused second does not count.
        // After 0.2 more the music still runs; the next 0.4 take it past its end.
        Run(0.6);
        music.Pause();
        Run(1);
        music.Play();
        Run(0.2);
        Assert.True(told.Count == 0 && music.IsPlaying());
        Run(0.4);
        Assert.True(told.Count == 1 && !music.IsPlaying());

        File.Delete(files + "/a.mp3");
        music.Play(Url("a.mp3"), true);
        Assert.True(music.IsPlaying());
        // Stop does not keep the end from being reported: a second entry is expected once the time
        // has passed.
        music.Stop();
        Run(1.2);
        Assert.Equal(2, told.Count);
    }

    [Fact]
    public void A_sound_is_fetched_whole_or_not_at_all()
    {
        // Two sources give a clip of one second, written as "1"; the missing and the broken one
        // give null instead of a partial clip.
        string[] sources = [files + "/a.mp3", Url("a.mp3"), Url("missing.mp3"), files + "/broken.mp3"];
        foreach (string source in sources)
        {
            CSAudio.LoadAudio(source, clip => told.Add(clip == null ? "nothing" : $"{clip.Length:0}"));
            Run(0.3);
        }
        Assert.Equal(["1", "1", "nothing", "nothing"], told);
    }

    [Fact]
    public void A_prompt_sounds_unless_it_is_switched_off()
    {
        MediaFiles.WriteTone(Platform.PackagedFolder + "/mp3/Zir_AvudoZo3/vq_enter.mp3", 0.3);
        TTSPlayUtil.Play(TTSPlayUtil.PlayType.vq_enter, () => told.Add("heard"));
        // The prompt lasts 0.3 seconds: it still sounds after 0.1 and has ended after 0.5.
        Run(0.1);
        Assert.True(told.Count == 0 && AudioManager.Instance.isPlaying);
        Run(0.4);
        Preferences.Set("ttsPlayToggle", 0);
        TTSPlayUtil.Play(TTSPlayUtil.PlayType.vq_enter, () => told.Add("skipped"));
        // Checked before another frame is run: a prompt that is switched off must call back within
        // Play itself, or whoever waits for it would hang for a while.
        Assert.Equal(["heard", "skipped"], told);
        Run(0.1);
        Assert.False(AudioManager.Instance.isPlaying);
    }

    [Fact]
    public void The_raw_microphone_stream_comes_only_while_it_is_switched_on()
    {
        var heard = new List<short>();
        AudioProcess.create(32000, APMode.APMode_RecordStream);
        AudioProcess.audioCallBackWith<RecordStreamCallBack>((samples, length) =>
        {
            var block = new short[length];
            System.Runtime.InteropServices.Marshal.Copy(samples, block, 0, length);
            heard.AddRange(block);
        }, APCallbackType.APCallbackType_RecordStream);
        AudioProcess.start();
        AudioProcess.enableRecordStreamCal(1);
        device.Microphone = _ => 0.5f;
        Run(1);
        AudioProcess.enableRecordStreamCal(0);
        // Half a second more would bring about 16000 samples if the switch had no effect, far
        // beyond the range allowed below.
        Run(0.5);
        AudioProcess.free();
        Assert.InRange(heard.Count, 31000, 33000);
        // 0.5 of full scale is 0.5 * 32768 = 16384; the sample is taken from the middle of the
        // stream, away from its start.
        Assert.Equal(16384, heard[16000]);
    }
}
