/*
 * Plays scores, single notes, accompaniments and scene sounds into a device that moves only when a
 * test calls Advance, then measures the samples it has heard. Heard cuts out a stretch of the left
 * channel, and Loudness, Pitch and Step turn it into numbers to compare. Times in the assertions
 * are seconds of device time since the test began, so every Advance shifts what follows. Load puts
 * a score into the static MidiPlayer, and Dispose clears the static players after each test.
 */
using com.quorble.Audio;
using com.quorble.BGT;
using com.quorble.BGT.structs;
using com.quorble.Midi;
using MusicEngine.Audio;
using MusicEngine.Scores;
using StageEngine;
using StgUtils;
using Xunit;

namespace Tests.Music;

/// <summary>
/// Test classes that name the same collection do not run in parallel, which matters because the
/// players and the audio system are static.
/// </summary>
[Collection("stage")]
public class PlayingTests : IDisposable
{
    /// <summary>
    /// The test framework makes a new instance for each test, so each starts with a newly installed
    /// device.
    /// </summary>
    readonly ManualAudioDevice device = ManualAudioDevice.Install();
    readonly string folder = Directory.CreateTempSubdirectory().FullName;
    static string SoundFont => Path.Combine(PackagedContent.Root, "content/packaged/MIDI/default.sf2");

    /// <summary>
    /// Runs after a failed test as well. The players are released first, then the device is taken
    /// out of the audio system, and the folder goes last, after the tests' own tracks are disposed.
    /// </summary>
    public void Dispose()
    {
        MidiPlayer.free();
        MidiToolbox.midiToolbox_free();
        AudioSystem.Use(null);
        Directory.Delete(folder, true);
    }

    /// <summary>Left channel between two moments in seconds.</summary>
    float[] Heard(double from, double to) =>
        Enumerable.Range((int)(from * Mixer.Rate), (int)((to - from) * Mixer.Rate)).Select(i => device.Heard[i * 2]).ToArray();

    /// <summary>
    /// Root mean square, so a sine of amplitude 0.5 gives about 0.35.
    /// </summary>
    double Loudness(double from, double to) => Math.Sqrt(Heard(from, to).Average(s => s * s));

    /// <summary>The pitch whose period fits best, to a tenth of a semitone.</summary>
    double Pitch(double from, double to)
    {
        float[] s = Heard(from, to);
        double Difference(double pitch)
        {
            // Pitches are MIDI numbers, 69 being 440 Hz. The period is in samples and seldom
            // whole, hence the interpolation between two neighbours below.
            double period = Mixer.Rate / (440 * Math.Pow(2, (pitch - 69) / 12)), sum = 0;
            // Leaves room for one period plus the neighbour sample, so that s[k + 1] stays inside
            // the array.
            int count = Math.Min(4000, s.Length - (int)period - 2);
            for (int i = 0; i < count; i++)
            {
                int k = (int)(i + period);
                double there = s[k] + (s[k + 1] - s[k]) * (i + period - k);
                sum += (s[i] - there) * (s[i] - there);
            }
            // The mean, not the sum, because long periods may leave fewer samples to compare.
            return sum / count;
        }
        // Half the pitch fits as well, so among equals the highest wins.
        double[] fits = [.. Enumerable.Range(400, 500).Select(p => Difference(p / 10.0))];
        // Tries 40.0 to 89.9 in tenths and takes the highest pitch within 2 percent of the
        // signal's power of the best fit. That point lies on the upper slope of a dip, so the loop
        // after it walks down to the bottom. Index 290 means 69.0.
        int at = Array.FindLastIndex(fits, f => f <= fits.Min() + s.Average(x => x * x) * 0.02);
        while (at > 0 && fits[at - 1] < fits[at]) at--;
        return 40 + at / 10.0;
    }

    /// <summary>
    /// The order matters: rendering works on the parsed score, and the player is created from the
    /// current render.
    /// </summary>
    void Load(string text)
    {
        BGTParse.parseStr(text);
        BGTParse.render(new RenderInfor { spaceHeight = 10, baseNoteWidth = 20 }, null);
        MidiPlayer.createWithMSRender(BGTParse.currentMSRenderPtr(), SoundFont);
    }

    /// <summary>
    /// Three bars of two seconds each. The first stave sounds 69 in the first second and a tied 84
    /// from 2 s to 4 s; the second sounds only 62, from 4 s on.
    /// </summary>
    const string TwoHands = """@Stave{\program 73} @M{\time 2/4 \tempo 60}`4 4 `,a o;`4 4 `,c'' ~c'';`2 `,o; @Stave{\program 40}`2 `,o;`2 `,o;`2 `,d;""";

    [Fact]
    public void ScoreSoundsAsWritten()
    {
        Load(TwoHands);
        // The track after the staves is the metronome, whose clicks would disturb the measured
        // pitches. In the scores with one stave it is track 1.
        MidiPlayer.turnOffTrack(2);
        MidiPlayer.start();
        device.Advance(6.5);

        // The tied note must still sound at 3.3 s, in its second half.
        Assert.Equal([69.0, 84, 84, 62], new[] { 0.3, 2.3, 3.3, 4.4 }.Select(t => Math.Round(Pitch(t, t + 0.4))));
        Assert.True(Loudness(1.6, 1.95) < Loudness(0.3, 0.7) / 50);
        // The device ran for 6.5 s, but the time stops at the end of the score.
        Assert.Equal(6, MidiPlayer.curTime, 1);
    }

    [Fact]
    public void AFreedPlayerLeavesNoSpeedToTheNextScore()
    {
        Load(TwoHands);
        MidiPlayer.setSpeed(0.5f);
        MidiPlayer.free();

        Load(TwoHands);
        MidiPlayer.start();
        device.Advance(2);

        // Had the half speed survived free, only about 1 s of the score would have passed.
        Assert.InRange(MidiPlayer.curTime, 1.8, 2.1);
    }

    [Fact]
    public void SpeedMutesAndStartsWork()
    {
        Load(TwoHands);
        MidiPlayer.turnOffTrack(2);
        MidiPlayer.turnOffTrack(0);
        MidiPlayer.setSpeed(2);
        // At double speed the 62 at score second 4 is reached after (4 - 2) / 2 = 1 s. Before that
        // only the muted first stave has notes.
        MidiPlayer.startAtTime(2);
        device.Advance(1.3);
        MidiPlayer.stop();
        device.Advance(0.5);
        MidiPlayer.setSpeed(1);

        Assert.Equal(0, Loudness(0, 0.95), 6);
        Assert.Equal(62, Pitch(1.05, 1.29), 0.4);
        Assert.Equal(0, Loudness(1.4, 1.8), 6);
        // 2 + 1.3 * 2 = 4.6: neither the half second after the stop nor the later change of speed
        // may move it.
        Assert.Equal(4.6, MidiPlayer.curTime, 1);
    }

    /// <summary>Harmonics of all tracks sound on one channel.</summary>
    [Theory]
    [InlineData("muted")]
    [InlineData("volume 0")]
    [InlineData("another voice muted")]
    public void AHarmonicObeysItsTrack(string change)
    {
        ScoreDocument score = ScoreFile.Parse("""@M{\time 2/4 \tempo 60}`4 4 `,a o;""");
        // The harmonic is set on the parsed notes, and the score then goes to the player as JSON.
        foreach (Note note in score.Tracks[0].Bars.SelectMany(bar => bar.Beats).SelectMany(beat => beat.Notes)) note.Harmonic = 1;
        Load(ScoreJson.Write(score));
        MidiPlayer.turnOffTrack(1);
        if (change == "volume 0") MidiPlayer.midi_changeTrackVolume(0, 0);
        MidiPlayer.start();
        // Both mutes arrive while the note sounds, so a muted track must silence a running note.
        // The volume is set before the start instead.
        device.Advance(0.1);
        if (change == "muted") MidiPlayer.turnOffTrack(0);
        if (change == "another voice muted") MidiPlayer.turnOffTrack(0, 2);
        device.Advance(3);

        // One assertion serves all cases: only muting a different voice may leave the note
        // audible.
        Assert.Equal(change == "another voice muted", Loudness(0.2, 0.4) > 1e-3);
        // The bar ends at 2 s, so a harmonic left hanging on the shared channel would be heard
        // here.
        Assert.Equal(0, Loudness(2.5, 3), 4);
    }

    /// <summary>The largest step between two samples: a note that is cut off clicks.</summary>
    double Step(double from, double to) => Heard(from, to) is var s ? s.Zip(s.Skip(1), (a, b) => Math.Abs(a - b)).Max() : 0;

    [Theory]
    [InlineData("stopped")]
    [InlineData("freed")]
    [InlineData("started anew")]
    [InlineData("left with its accompaniment")]
    public void AScoreThatIsCutOffFades(string how)
    {
        Load("""@Stave{\program 73} @M{\time 2/4 \tempo 60}`2 `,a,;`2 `,a,;""");
        MidiPlayer.turnOffTrack(1);
        using var tracks = new BackingTracks();
        if (how == "left with its accompaniment")
        {
            tracks.Add([Tone("a.wav", 1)], null, null);
            WaitForFiles(tracks);
            tracks.Enable(true);
            tracks.Play(0);
        }
        else MidiPlayer.start();
        // Not where the wave passes through zero.
        device.Advance(0.5012);
        if (how == "stopped") MidiPlayer.stop();
        else if (how == "freed") MidiPlayer.free();
        else if (how == "left with its accompaniment") tracks.Dispose();
        else MidiPlayer.startAtTime(1);
        device.Advance(0.1);

        // The wave around the cut may step hardly more than it did while playing undisturbed.
        Assert.True(Step(0.495, 0.55) <= Step(0.2, 0.49) * 1.1);
        // The cut comes at 0.5012 s; a few milliseconds later something must remain, which shows a
        // fade and not a jump to silence.
        Assert.True(Loudness(0.502, 0.504) > 0.01);
        // A fade must be over within about 20 ms, except where the score plays on from its new
        // place.
        if (how != "started anew") Assert.Equal(0, Loudness(0.52, 0.59), 6);
    }

    [Fact]
    public void MetronomeClicksOnEveryBeat()
    {
        Load(TwoHands);
        MidiPlayer.turnOffTrack(0);
        MidiPlayer.turnOffTrack(1);
        MidiPlayer.start();
        device.Advance(4);
        // At tempo 60 the beats fall on whole seconds, so each click is compared with the quiet
        // later in its own second.
        Assert.All(Enumerable.Range(0, 4), beat => Assert.True(Loudness(beat, beat + 0.1) > 20 * Loudness(beat + 0.6, beat + 0.9)));
    }

    [Fact]
    public void NotesEndWhenAskedAndNoSooner()
    {
        MidiToolbox.create(SoundFont, 0, 73);
        MidiToolbox.midiToolbox_playNode([72], [100], 0, 0.5f);
        device.Advance(0.3);
        // The first stroke is due to end at 0.5 s, the second lasts from 0.3 s to 1.3 s. Sound at
        // 0.9 s proves that the first ending was ignored, silence at 1.8 s that the second was
        // not.
        MidiToolbox.midiToolbox_playNode([72], [100], 0, 1);
        device.Advance(2);

        // The end of the first stroke must not cut the second.
        Assert.True(Loudness(0.9, 1.2) > 0.01);
        Assert.True(Loudness(1.8, 2.2) < 0.0005);
    }

    /// <summary>
    /// Writes a mono WAV of 16-bit samples into the test's folder, whatever the name ends in; a.mp3
    /// therefore also checks that the suffix does not decide how a file is read. The 36 is the rest
    /// of the header counted by the RIFF size.
    /// </summary>
    string Tone(string name, double seconds, int rate = 44100, double frequency = 440)
    {
        string path = Path.Combine(folder, name);
        using var writer = new BinaryWriter(File.Create(path));
        int bytes = (int)(seconds * rate) * 2;
        writer.Write("RIFF"u8); writer.Write(36 + bytes); writer.Write("WAVEfmt "u8);
        writer.Write(16); writer.Write((short)1); writer.Write((short)1);
        writer.Write(rate); writer.Write(rate * 2); writer.Write((short)2); writer.Write((short)16); writer.Write("data"u8); writer.Write(bytes);
        // A negative frequency gives the same wave upside down.
        for (int i = 0; i < bytes / 2; i++) writer.Write((short)(9000 * Math.Sin(2 * Math.PI * frequency * i / rate)));
        return path;
    }

    /// <summary>
    /// Loading is awaited in real time, since advancing the device does not stand for it; the test
    /// fails after 30 s.
    /// </summary>
    static void WaitForFiles(BackingTracks tracks) => Assert.True(SpinWait.SpinUntil(() => tracks.IsLoaded, 30_000));

    [Theory]
    [InlineData(1)]
    [InlineData(0.7)]
    [InlineData(1.6)]
    public void BackingKeepsItsPitchAtEverySpeed(double speed)
    {
        using var tracks = new BackingTracks();
        var ends = new List<(int, float)>();
        // Two files of one second form one track and play in turn; the second is an octave higher
        // and has another sample rate.
        tracks.Add([Tone("a.mp3", 1), Tone("b.wav", 1, 22050, 880)], null, (track, time) => ends.Add((track, time)));
        WaitForFiles(tracks);
        tracks.SetSpeed(0, speed);
        tracks.Enable(true);
        tracks.Play(0);
        device.Advance(2 / speed + 0.1);

        // Moments in the track are divided by the speed to find them in device time, while the
        // pitch must stay the same.
        Assert.Equal(69, Pitch(0.2 / speed, 0.2 / speed + 0.3), 0.11);
        Assert.Equal(81, Pitch(1.3 / speed, 1.3 / speed + 0.3), 0.11);
        // Played again it begins anew, and from then on where it was stopped.
        tracks.Play(0);
        // Stops 0.2 s into the second file, so after the next Play the higher tone must come at
        // once.
        device.Advance(1.2 / speed);
        tracks.Stop(0);
        device.Advance(0.1);
        tracks.Play(0);
        device.Advance(0.4);
        Assert.Equal(69, Pitch(2 / speed + 0.3, 2 / speed + 0.6), 0.11);
        Assert.Equal(81, Pitch(3.2 / speed + 0.25, 3.2 / speed + 0.45), 0.11);
        // Only the first run reached the end, so one report is due, and its time is 2 s of the
        // track, not of the device.
        var (track, time) = Assert.Single(ends);
        Assert.Equal((0, 2f), (track, MathF.Round(time, 1)));
        Assert.Equal(0, Loudness(2 / speed + 0.05, 2 / speed + 0.1), 6);
    }

    [Fact]
    public void TracksOfOneMomentRunInStep()
    {
        using var tracks = new BackingTracks();
        // One is the other upside down: in step they cancel out.
        tracks.Add([Tone("up.wav", 2, 48000)], null, null);
        tracks.Add([Tone("down.wav", 2, 48000, -440)], null, null);
        WaitForFiles(tracks);
        tracks.Enable(true);
        tracks.Play(0);
        device.Advance(0.02);
        // Starts 20 ms late and must still join at the place where the first track already is, or
        // the two would not cancel.
        tracks.Play(1);
        device.Advance(0.5);
        tracks.Mute(0, true);
        device.Advance(0.5);
        // The muted track has to run on silently; had it paused, it would return half a second
        // behind.
        tracks.Mute(0, false);
        device.Advance(0.3);

        Assert.True(Loudness(0.05, 0.5) < 0.001);
        Assert.True(Loudness(0.6, 0.9) > 0.1);
        Assert.True(Loudness(1.05, 1.3) < 0.001);
    }

    [Fact]
    public void TheSixtyFifthAccompanimentBeginsAnew()
    {
        AudioProcess.create(32000, APMode.APMode_Flow);
        string file = Tone("a.wav", 0.3);
        var ended = new List<int>();
        for (int i = 0; i < 65; i++) AudioProcess.addAudioTrackFileName(file, (track, _) => ended.Add(track));
        // The first 64 fill the list and the next one clears it, so it stands alone with index 0.
        Assert.Equal(1, AudioProcess.AudioTrackCount);

        AudioProcess.playAllTracks();
        // Loading takes real time, so the device is advanced again and again until the end is
        // reported.
        Assert.True(SpinWait.SpinUntil(() => { device.Advance(0.1); return ended.Count > 0; }, 30_000));
        AudioProcess.free();
        Assert.Equal([0], ended);
        Assert.Equal(0, AudioProcess.AudioTrackCount);
    }

    [Fact]
    public void AMeasuredDelayLeavesNoAccompanimentBehind()
    {
        string file = Tone("a.wav", 0.3);
        var ended = new List<string>();
        AudioProcess.create(32000, APMode.APMode_Flow);
        AudioProcess.addAudioTrackFileName(file, (_, _) => ended.Add("before"));
        AudioProcess.createDeviceAudioDelayTest(file);
        AudioProcess.addAudioTrackFileName(file, (_, _) => ended.Add("meanwhile"));
        AudioProcess.destroyDeviceAudioDelayTest();

        // Creating anew after the delay test must drop both accompaniments added earlier; a
        // leftover one would report its own end beside the last.
        AudioProcess.create(32000, APMode.APMode_Flow);
        AudioProcess.addAudioTrackFileName(file, (_, _) => ended.Add("after"));
        AudioProcess.playAllTracks();
        Assert.True(SpinWait.SpinUntil(() => { device.Advance(0.1); return ended.Count > 0; }, 30_000));
        AudioProcess.free();
        Assert.Equal(["after"], ended);
    }

    [Fact]
    public void SceneSoundsGoThroughTheMixer()
    {
        using StageFixture stage = new();
        MixerOutput.Attach(stage.Loop);
        // One second of sound, so it is still playing after 0.5 s and over after 1.1 s.
        float[] tone = [.. Enumerable.Range(0, 22050).Select(i => 0.5f * MathF.Sin(i * 0.1f))];
        var source = new SceneObject("bell", typeof(AudioSource)).Get<AudioSource>();
        source.Clip = new("tone", tone, 1, 22050);
        source.Play();
        device.Advance(0.5);
        Assert.True(source.IsPlaying);
        Assert.Equal(0.5, source.Time, 1);
        Assert.True(Loudness(0.1, 0.5) > 0.3);
        device.Advance(0.6);
        Assert.False(source.IsPlaying);
    }

    /// <summary>A band's loops begin together, and most are heard only later.</summary>
    [Fact]
    public void ALoopThatIsNotHeardStaysInStep()
    {
        // The pitch rises throughout the wave. With a steady tone, a loop out of step by whole
        // periods would cancel as well and hide the fault.
        float[] wave = [.. Enumerable.Range(0, Mixer.Rate).Select(i => 0.3f * MathF.Sin(i * i * 1e-6f))];
        SamplePlayer heard = new(wave, 1, Mixer.Rate) { Loop = true };
        SamplePlayer upsideDown = new(Array.ConvertAll(wave, sample => -sample), 1, Mixer.Rate) { Loop = true, Volume = 0 };
        AudioSystem.Mixer.Add(heard);
        AudioSystem.Mixer.Add(upsideDown);
        device.Advance(0.7);
        heard.IsPaused = upsideDown.IsPaused = true;
        device.Advance(0.2);
        heard.IsPaused = upsideDown.IsPaused = false;
        // Together with the first 0.7 s this makes 1.3 s of playing, so both loops have wrapped
        // once while one was silent.
        device.Advance(0.6);
        upsideDown.Volume = 1;
        device.Advance(0.5);

        Assert.True(Loudness(1, 1.5) > 0.1);
        // Silence proves equal positions; measuring starts 50 ms after the change of volume to
        // leave time for it to take effect.
        Assert.Equal(0, Loudness(1.55, 2), 6);
    }

    [Fact]
    public void ASoundBeginsAtFullStrength()
    {
        AudioSystem.Mixer.Add(new SamplePlayer([0.5f, 0.5f, 0.5f], 1, Mixer.Rate));
        device.Advance(0.1);
        // The very first samples must arrive unchanged, so there may be no fade at the beginning.
        Assert.Equal([0.5f, 0.5f, 0.5f], Heard(0, 3.0 / Mixer.Rate));
    }

    /// <summary>A pause for the garbage collector is a hole in the music.</summary>
    [Fact]
    public void TheSoundThreadTakesNoMemory()
    {
        using var tracks = new BackingTracks();
        tracks.Add([Tone("a.wav", 3)], null, null);
        WaitForFiles(tracks);
        tracks.Enable(true);
        tracks.SetSpeed(0, 0.8);
        Load(TwoHands);
        MidiToolbox.create(SoundFont, 0, 0);
        var block = new float[Mixer.BlockSize * 2];

        // Starts all sources, renders one block uncounted, then counts over 250 blocks. The
        // counter covers only the calling thread, which is why the mixer is rendered here
        // directly.
        long Taken()
        {
            tracks.Play(0);
            MidiPlayer.startAtTime(0);
            MidiToolbox.midiToolbox_playArpeggio([60, 64, 67], [100, 100, 100], 0, 0.2f, 0.3f);
            AudioSystem.Mixer.Render(block);
            long before = GC.GetAllocatedBytesForCurrentThread();
            for (int i = 0; i < 250; i++) AudioSystem.Mixer.Render(block);
            return GC.GetAllocatedBytesForCurrentThread() - before;
        }

        // What the process uses for the first time is set up once.
        Taken();
        Assert.Equal(0, Taken());
    }
}
