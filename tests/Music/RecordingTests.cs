/*
 * Checks what happens to sound on its way in and out of files, what the microphone makes of the
 * program's own sound, and how hits are scored. File tests write into a temporary folder and read
 * the result back with SoundFile.Decode. Tests with a device install a manual one, advance it by
 * hand and take it out again with AudioSystem.Use(null). The scoring class is static, so its test
 * frees it before and after use.
 */
using System.Buffers.Binary;
using com.quorble.Audio;
using com.quorble.BGT;
using MusicEngine.Analysis;
using MusicEngine.Audio;
using MusicEngine.Recording;
using Tests.Foundation;
using Xunit;

namespace Tests.Music;

[Collection("stage")]
public class RecordingTests
{
    [Fact]
    public void ARecordingLeavesOutItsPauses()
    {
        using var folder = new TempFolder();
        // The folder "new" does not exist yet, so Start has to create it.
        string path = Path.Combine(folder.Path, "new", "take.wav");
        var recorder = new WavRecorder(Analyser.Rate);
        recorder.Start(path);
        recorder.Write([0.5f, -1.5f]);
        recorder.Pause();
        recorder.Write([0.25f]);
        recorder.Resume();
        recorder.Write([1]);
        recorder.Stop();
        recorder.Write([1]);

        var sound = SoundFile.Decode(path);
        Assert.Equal((3, 1, Analyser.Rate), (sound.Ready, sound.Channels, sound.Rate));
        // Only the samples written while recording remain. 0.5 becomes 16384, while -1.5 and 1 are
        // held at the limits of 16 bits.
        Assert.Equal([16384, -32768, 32767], sound.Samples[..3].Select(s => (int)s));
    }

    [Fact]
    public async Task AnMp3SoundsAsLongAsItsWav()
    {
        using var folder = new TempFolder();
        // The name has a space and looks like an option, yet must reach the encoder as one file.
        string wav = Path.Combine(folder.Path, "-i take.wav"), mp3 = Path.Combine(folder.Path, "take.mp3");
        var recorder = new WavRecorder(Analyser.Rate);
        recorder.Start(wav);
        recorder.Write(MadeSounds.Note(Instrument.Voice, 300, 1).Samples);
        recorder.Stop();
        await Mp3Encoder.Encode(wav, mp3);
        // The MP3 may be a little longer through padding, but never shorter.
        Assert.InRange(SoundFile.Decode(mp3).Seconds, 1, 1.12);

        File.WriteAllText(wav, "no sound");
        // With the good MP3 gone, the last assertion shows whether the failed encoding left a file
        // behind.
        File.Delete(mp3);
        await Assert.ThrowsAsync<IOException>(() => Mp3Encoder.Encode(wav, mp3));
        Assert.Equal([wav], Directory.GetFiles(folder.Path));
    }

    [Fact]
    public async Task ASoundThatIsAListPlaysNoOtherFile()
    {
        using var folder = new TempFolder();
        string other = Path.Combine(folder.Path, "private.m4a"), list = Path.Combine(folder.Path, "song.mp3");
        string voice = Path.Combine(ContentBuild.Paths.FindRoot(), "content/voice/zai3.ogg");
        await Ffmpeg.Run("-i", Ffmpeg.File(voice), "-c:a", "aac", "-f", "mp4", Ffmpeg.File(other));
        // The sound itself is readable, so the refusal below must come from the list and not from
        // what it points to.
        Assert.NotEqual(0, SoundFile.Decode(other).Ready);
        await Ffmpeg.Run("-i", Ffmpeg.File(other), "-c:a", "copy", "-f", "mpegts", Ffmpeg.File(other + ".ts"));
        // A playlist under the name of a sound; decoding it must fail instead of opening the file
        // it names.
        File.WriteAllText(list, $"#EXTM3U\n#EXT-X-TARGETDURATION:1\n#EXTINF:1,\nfile:{other}.ts\n#EXT-X-ENDLIST\n");
        Assert.Throws<InvalidDataException>(() => SoundFile.Decode(list));
    }

    [Theory]
    [InlineData(1)]
    [InlineData(5000)]
    [InlineData(long.MaxValue)]
    public async Task AnOggSoundEndsWhateverLengthItClaims(long length)
    {
        using var folder = new TempFolder();
        string path = Path.Combine(folder.Path, "damaged.ogg");
        byte[] sound = File.ReadAllBytes(Path.Combine(ContentBuild.Paths.FindRoot(), "content/voice/zai3.ogg"));
        // The last page of an Ogg stream states the total length: 8 bytes at offset 6,
        // little-endian.
        Span<byte> page = sound.AsSpan(sound.AsSpan().LastIndexOf("OggS"u8));
        BinaryPrimitives.WriteInt64LittleEndian(page[6..], length);
        // The checksum at offset 22 is computed over the page with this field at zero, so it must
        // be cleared first. Without a valid sum the page would be rejected before its length
        // mattered.
        page[22..26].Clear();
        uint sum = 0;
        foreach (byte one in page)
        {
            sum ^= (uint)one << 24;
            // Shifts out one bit at a time and applies the polynomial when the top bit was set;
            // the product is the polynomial or 0.
            for (int bit = 0; bit < 8; bit++) sum = sum << 1 ^ (sum >> 31) * 0x04C11DB7;
        }
        BinaryPrimitives.WriteUInt32LittleEndian(page[22..], sum);
        File.WriteAllBytes(path, sound);
        // Decoding blocks, so it runs as a task whose time limit turns an endless decode into a
        // failure.
        PcmSound decoded = await Task.Run(() => SoundFile.Decode(path)).WaitAsync(TimeSpan.FromSeconds(20));
        // A short claim cuts the sound, while a huge one may not yield more than the samples that
        // exist.
        Assert.InRange(decoded.Ready, 0, Math.Min(length, 16_000));
    }

    /// <summary>Another window came to the front for a moment, and the game went on speaking.</summary>
    [Fact]
    public void AfterAPauseTheMicrophoneAgainHearsNothingOfTheProgram()
    {
        ManualAudioDevice device = ManualAudioDevice.Install();
        (device.HearsItself, device.EchoDelay, device.Heard) = (true, 0.03, null);
        // Five notes of 0.3 s make a loop of 1.5 s, which the device feeds back to the microphone
        // 30 ms late.
        float[] words = [.. new[] { 262, 311, 370, 440, 330 }.SelectMany(hertz => MadeSounds.Note(Instrument.Voice, hertz, 0.3).Samples)];
        AudioSystem.Mixer.Add(new SamplePlayer(words, 1, Analyser.Rate) { Loop = true, Volume = 0.3f });
        double looks = 0, pitches = 0;
        using (AudioEngine engine = new() { SuppressesEcho = true })
        {
            engine.Analyser.ReadsPitch = true;
            // Counts every look and those that found a pitch; a pitch here can only come from the
            // program's own sound.
            engine.Analyser.PitchRead = (hertz, _) => (looks, pitches) = (looks + 1, pitches + (hertz > 0 ? 1 : 0));
            engine.Start();
            device.Advance(1);
            engine.Pause();
            device.Advance(0.3);
            engine.Start();
            device.Advance(3);
            // The 3 s after the restart are left out, which gives the suppression time to settle;
            // only the last 2 s count.
            looks = pitches = 0;
            device.Advance(2);
        }
        AudioSystem.Use(null);
        Assert.InRange(pitches / looks, 0, 0.2);
    }

    /// <summary>The loudspeaker and the microphone of this room are 180 ms late together.</summary>
    [Fact]
    public void TheLatencyTestFindsItsOwnSound()
    {
        using var folder = new TempFolder();
        string path = folder["sound.wav"];
        var recorder = new WavRecorder(Analyser.Rate);
        recorder.Start(path);
        foreach (int hertz in new[] { 500, 800, 300 }) recorder.Write(MadeSounds.Note(Instrument.Ukulele, hertz, 0.2).Samples);
        recorder.Stop();

        var device = ManualAudioDevice.Install();
        float[] noise = MadeSounds.Noise(Analyser.Rate, 0.02);
        // The microphone hears repeating noise and, a fifth as loud, what the left channel played
        // 0.18 s earlier. Before that moment nothing has arrived yet.
        device.Microphone = time =>
            noise[(int)(time * Analyser.Rate) % noise.Length]
                + (time < 0.18 ? 0 : device.Heard[(int)((time - 0.18) * Mixer.Rate) * 2] / 5);
        float measured = 0;
        AudioProcess.createDeviceAudioDelayTest(path);
        AudioProcess.audioCallBackWith((float seconds) => measured = seconds, APCallbackType.APCallbackType_AudioDelay);
        device.Advance(0.3);
        AudioProcess.startDeviceAudioDelayTest();
        device.Advance(3);
        // The result comes through the callback, so the loop pumps until it has changed the 0.
        Assert.True(SpinWait.SpinUntil(() => { AudioSystem.Pump(); return measured > 0; }, 30_000));
        AudioProcess.destroyDeviceAudioDelayTest();
        AudioSystem.Use(null);
        Assert.Equal(0.18, measured, 0.011);
    }

    [Fact]
    public void RunsOfHitsEarnMore()
    {
        GameScoreClass.free();
        GameScoreClass.init([20, 40, 60]);
        // A third hit in a row earns 30, 40 or 70 by its level, a fourth 35, 45 or 70.
        GameScoreClass.addRule([[1, 3, 30, 40, 70], [1, 4, 35, 45, 70]], 0);
        GameScore last = default;
        GameScoreClass.OnGameScoreUpdate = score => last = score;
        float[] totals = [.. new float[] { 60, 60, 20, 40, 0, 60 }.Select(GameScoreClass.update)];
        // The 20 is the third hit and earns 30, the 40 is the fourth and earns 45. The 0 breaks
        // the run, so the last 60 earns only 60: 195 + 60 = 255.
        Assert.Equal([60, 120, 150, 195, 195, 255], totals);
        Assert.Equal([1, 1, 3], last.statusExclusiveCountArr);
        Assert.Equal((6, 255f), (last.involveCount, last.curTotalScore));

        GameScoreClass.init([1, 2]);
        // A new init begins with a total of 0, otherwise the earlier 255 would be included.
        Assert.Equal(60, GameScoreClass.update(60));
        GameScoreClass.OnGameScoreUpdate = null;
        GameScoreClass.free();
        // Freeing twice must do no harm.
        GameScoreClass.free();
    }

    [Theory]
    [InlineData(0.95f, 0.7f, "A+")]
    [InlineData(0.95f, 0.5f, "A")]
    [InlineData(0.9f, 0.9f, "A+")]
    [InlineData(0.8f, 0.2f, "B")]
    [InlineData(0.65f, 1, "D")]
    [InlineData(0.5f, 0, "E")]
    [InlineData(0, 0, "F")]
    [InlineData(1.5f, 1, "C")]
    public void GradesFollowTheShares(float right, float perfect, string grade)
    {
        // Starts at a valid index so that the second assertion checks what the call has put here;
        // the index must name the same grade as the returned text.
        int level = 5;
        Assert.Equal(grade, GameScoreClass.CalGameLevel(right, perfect, ref level));
        Assert.Equal(grade, GameScoreClass.GameResultLevelStr[level]);
    }

    [Fact]
    public void ExpectedSoundsBecomeFrequencies()
    {
        // Sounds come as pairs of string and fret. With zeros as tuning the second number is the
        // pitch itself.
        byte[] keys = new byte[10], ukulele = [69, 64, 60, 67];
        // C4, C5 and E4: the octave is heard in its lower neighbour.
        Assert.Equal([261.6, 329.6], AudioProcess.convertSoundArrToFreArr(keys, [1, 60, 2, 72, 3, 64], 0).Select(f => Math.Round(f, 1)));
        // Equal pitches on three strings give one frequency.
        Assert.Single(AudioProcess.convertSoundArrToFreArr(keys, [1, 60, 2, 60, 3, 60], 0));
        float[] beat = AudioProcess.convertSoundArrToFreArr(ukulele, [2, 2, 3, 0, 4, 2], 0);
        Assert.Equal([329.6, 392.0], AudioProcess.validFreArr(ukulele, [2, 2, 3, 0, 4, 2], 4, 0, beat, []).Select(f => Math.Round(f, 1)));
        // The octave of 220 is 440: 441 is still close enough, 442 is not.
        Assert.True(AudioProcess._freInArr(220, [441]));
        Assert.False(AudioProcess._freInArr(220, [442]));
        // The -1 leaves its string out; the others become pairs of index and fret.
        Assert.Equal([1, 0, 2, 2], AudioProcess.fretArrToDataArr([-1, 0, 2], 0, -1));
        // The order of the pairs does not matter, but each fret does.
        Assert.True(AudioProcess.isSameBeatSound([1, 0, 2, 2], [2, 2, 1, 0]));
        Assert.False(AudioProcess.isSameBeatSound([1, 0, 2, 2], [2, 2, 1, 1]));
        Assert.Equal([1, 0, 1, 1], AudioProcess.UkuleleAlternatives([0, 0, 1, 2, 2, 0, 3, 0]));
    }
}
