/*
 * Drives MusicalNotationGamePractice with a hand-advanced sound device, to check that strip,
 * player, microphone and score agree. The constructor installs the device, attaches the mixer to
 * the stage's loop and adds a driver to the world's strip. A test gives the driver a piece, starts
 * it, and moves stage and sound on together through Run, or separately where the two clocks must
 * differ. MidiPlayer and AudioProcess are static and shared by the drivers, so several tests check
 * who holds them after another strip has played or gone.
 */
using com.quorble.Audio;
using com.quorble.Midi;
using com.quorble.MusicalNotation;
using CSAppScripts;
using CSNotation;
using MusicEngine.Audio;
using StageEngine;
using StgUtils;
using Xunit;

namespace Tests.Staff;

/// <summary>
/// The driver between strip, sound, ear and score. The microphone stands before the
/// loudspeaker, so a piece that plays itself is played right.
/// </summary>
[Collection("stage")]
public sealed class PracticeTests : IDisposable
{
    /// <summary>
    /// Lasts nine quarters at tempo 120, which is 4.5 s. Both staves begin with a rest, so the
    /// first key asked for in each is beat 1, not beat 0.
    /// </summary>
    const string BothHands = """
        @Stave{\program 0 \part 1}@M{\time 3/4 \tempo 120}`4 4 4 `,o c e;`2 4 `,a c';`2. `,g;
        @Stave{\program 0 \clef 2 \part 1}`4 2 `,o c,;`2. `,f,;`2. `,c,;
        """;

    readonly StaffWorld world = new();
    readonly ManualAudioDevice device = ManualAudioDevice.Install();
    readonly MusicalNotationGamePractice practice;

    public PracticeTests()
    {
        (device.HearsItself, device.Heard) = (true, null);
        Platform.PackagedFolder = PackagedContent.Root + "/content/packaged";
        MixerOutput.Attach(world.Stage.Loop);
        practice = AddDriver(world.Strip);
    }

    static MusicalNotationGamePractice AddDriver(MusicalNotationGameLayer strip)
    {
        // The holder stays inactive until the strip and both flags are set, so the driver has them
        // by the time it becomes active.
        var holder = new SceneObject("mnPractice") { Active = false };
        var driver = holder.Add<MusicalNotationGamePractice>();
        (driver.mnLayer, driver.needInitAudio, driver.needInitMidiPlayer) = (strip, true, true);
        holder.Active = true;
        return driver;
    }

    /// <summary>
    /// Steps stage and device in turn, a frame each and sixty to the second, so that neither gets
    /// ahead by more than one frame.
    /// </summary>
    void Run(float seconds)
    {
        for (int i = 0; i < seconds * 60; i++)
        {
            world.Stage.Step();
            device.Advance(StageFixture.Frame);
        }
    }

    /// <summary>The piece itself stands in for a child, so it is not taken out of what is heard.</summary>
    void PlayAsAChildWould()
    {
        // Play comes first and the switch after it; a test that pauses calls this method again
        // instead of Play alone.
        practice.Play();
        AudioProcess.enableES(0);
    }

    public void Dispose()
    {
        // The world goes while the device is still installed; the device is dropped last.
        world.Dispose();
        AudioSystem.Use(null);
    }

    [Fact]
    public void What_the_ear_hears_colours_both_staves_and_earns_points()
    {
        List<string> keys = [], results = [];
        float points = 0;
        practice.onKeyDownEvent = (hand, beat, pitches) => keys.Add($"{hand}:{beat}:{string.Join('+', pitches)}");
        practice.onGameAudioTrackCallBackEvent = (status, beat, track, _) => results.Add($"{track}:{beat}:{status}");
        practice.onGameScoreUpdateEvent = score => points = score.curTotalScore;
        practice.initMSData(BothHands);
        Run(0.3f);
        PlayAsAChildWould();
        Run(6.5f);

        // Keys are written hand:beat:pitches. Beats are counted per staff, so at 0.5 s both hands
        // ask for their own beat 1, c as 60 above and as 48 below.
        Assert.Equal(["0:1:60", "1:1:48", "0:2:64", "0:3:69", "1:2:53", "0:4:72", "0:5:67", "1:3:48"], keys);
        Assert.Equal(["0:1:5", "1:1:5", "0:2:5", "0:3:5", "1:2:5", "0:4:5", "0:5:5", "1:3:5"], results);
        Assert.True(points >= 5 * 60, $"{points} points");
        // Beat 3 of the lower staff is its last note. Its head is picked out by sprite name and by
        // the name of its parent node.
        var node = world.Strip.GetbeatContentNode(1)
            .GetAllInChildren<SpriteRenderer>()
            .Find(r => r.Name == SpritePen.Head && r.Object.Transform.Parent.Object.Name == "ccNode-3");
        Assert.Equal(Color.green, node.Color);
    }

    /// <summary>It stands at the cursor already, and a pause does not bring it back.</summary>
    [Fact]
    public void A_note_that_a_score_begins_with_is_asked_for_once()
    {
        List<string> told = [];
        practice.onKeyDownEvent = (_, beat, _) => told.Add($"key {beat}");
        practice.onGameAudioTrackCallBackEvent = (status, beat, _, _) => told.Add($"heard {beat}: {status}");
        practice.initMSData("""@M{\time 2/4 \tempo 60}`4 4 `,c e;""");
        Run(0.3f);
        PlayAsAChildWould();
        // The pause falls at about 0.5 s, halfway through the first note. The second note follows
        // at 1 s, so the remaining 1.2 s are enough to reach it.
        Run(0.5f);
        practice.Pause();
        PlayAsAChildWould();
        Run(1.2f);
        Assert.Equal(["key 0", "heard 0: 5", "key 1", "heard 1: 5"], told);
    }

    /// <summary>Three minutes: the cursor enters each beat when it is heard.</summary>
    [Fact]
    public void The_notes_stay_in_step_with_their_sound()
    {
        practice.needInitAudio = false;
        device.OutputLatency = 0.03;
        // The note values add up to four quarters in seven beats. 85 such bars at tempo 113 last
        // about 180.5 s, so the run of 182 s reaches the end.
        string bar = "`4 8 8 16 16 8 4 `,c e g a b c' d';";
        practice.initMSData("""@M{\time 4/4 \tempo 113}""" + string.Concat(Enumerable.Repeat(bar, 85)));
        double worst = 0;
        int beats = 0;
        practice.OnCombineBeatCollisionEvent = (_, met) =>
        {
            beats++;
            // The first moments pass before the sound has left the loudspeaker.
            if (beats > 2) worst = Math.Max(worst, Math.Abs(MidiPlayer.curTime - met[0].beatOffsetTime));
        };
        practice.Play();
        Run(182);
        // The count guards the measurement: with beats left out, a small worst value would prove
        // nothing. All 595 beats are expected, the first one included.
        Assert.True(beats == 85 * 7 && worst < 0.02, $"{beats} beats, at worst {worst * 1000:0} ms off");
    }

    [Fact]
    public void There_is_one_player_and_each_strip_plays_its_own_piece_or_none()
    {
        practice.initMSData(BothHands);
        Run(0.1f);
        // A second sound without a piece takes the player over. It must fall silent and not go on
        // with the piece that the practice loaded.
        new StripSound(new StripClock()).PlayMidi();
        Assert.False(MidiPlayer.isPlaying);
        // As a game does that had the player to itself.
        MidiPlayer.free();
        // The player has been freed, so this works only if the practice hands its piece over again
        // when it starts.
        practice.Play();
        Assert.True(MidiPlayer.isPlaying);
    }

    /// <summary>No two clocks run alike. This sound card is three per cent too fast, and its loudspeaker is late.</summary>
    [Fact]
    public void The_notes_stay_in_step_with_their_accompaniment()
    {
        device.OutputLatency = 0.08;
        string song = Path.GetTempFileName();
        var recorder = new MusicEngine.Recording.WavRecorder(8000);
        recorder.Start(song);
        // Thirty seconds of silence, longer than the 20.6 s that the device will play, so the
        // track does not end during the test.
        recorder.Write(new float[8000 * 30]);
        recorder.Stop();
        // With the notes muted, the accompaniment is the sound that the strip has to follow.
        practice.EnableMidiPlay = false;
        practice.initMSData("""@M{\time 4/4 \tempo 120}""" + string.Concat(Enumerable.Repeat("`4 4 4 4 `,c e g a;", 14)));
        Run(0.1f);
        practice.AddAudioTrackPath(song, true);
        practice.Play();
        for (int i = 0; i < 20 * 60; i++)
        {
            world.Stage.Step();
            device.Advance(StageFixture.Frame * 1.03);
        }
        // The stage counts 20 s while the device plays 20 * 1.03 = 20.6 s, of which the last 0.08
        // s has not left the loudspeaker. A strip that went by its own frames would stand at 20.
        Assert.Equal(20.6f - 0.08f, world.Strip.CurPlayTime, 0.03f);
        File.Delete(song);
    }

    [Theory, InlineData(false), InlineData(true)]
    public void After_a_frame_that_took_long_the_notes_are_where_the_music_is(bool isPausedThen)
    {
        practice.initMSData(BothHands);
        practice.Play();
        Run(1);
        // Two seconds pass in a single step for both sound and stage, from 1 s to 3 s, still
        // inside the 4.5 s piece. In the second case the pause comes before the strip has had
        // another frame.
        device.Advance(2);
        world.Stage.Step(2);
        if (isPausedThen)
        {
            practice.Pause();
            Run(0.5f);
            practice.Play();
        }
        Run(0.1f);
        Assert.Equal(MidiPlayer.curTime, world.Strip.CurPlayTime, 0.05f);
    }

    [Fact]
    public void After_a_frame_that_took_long_notes_that_wait_for_the_child_are_not_passed_over()
    {
        practice.initMSData(BothHands);
        new CSGames.PlayAlongJudge(practice).Begin(CSGames.PlayAlongPart.Waiting);
        practice.Play();
        Run(1);
        device.Advance(2);
        world.Stage.Step(2);
        Run(0.1f);
        // A strip that caught up with the clock would stand near 3.1 s, beyond notes that the
        // child has not yet played.
        Assert.InRange(world.Strip.CurPlayTime, 1, 1.6f);
    }

    [Fact]
    public void A_driver_that_is_hidden_for_a_while_keeps_its_points()
    {
        float points = 0;
        practice.onGameScoreUpdateEvent = score => points = score.curTotalScore;
        practice.updateGameScore(5);
        practice.Object.Active = false;
        practice.Object.Active = true;
        practice.updateGameScore(4);
        // The total must hold both results. Had hiding the driver started the count again, the
        // second result would stand alone.
        Assert.Equal(100, points);
    }

    [Fact]
    public void A_driver_that_goes_leaves_ear_and_sound_to_the_others()
    {
        practice.initMSData(BothHands);
        var strip = world.AddStrip();
        MusicalNotationGamePractice other = AddDriver(strip);
        other.initMSData("""@M{\time 2/4}`4 4 `,c d;""");
        Run(0.1f);
        // The other driver goes before its strip. The ear must stay open, because the first driver
        // still uses it.
        EngineObject.DestroyNow(other.Object);
        EngineObject.DestroyNow(strip.Object);
        Assert.NotEqual(0, AudioProcess.AudioPtr);

        // Its own piece sounds again, not the other's.
        practice.Play();
        Run(4);
        // Four seconds fit into the first piece of 4.5 s, whereas the other piece has just two
        // quarter notes.
        Assert.Equal(4, MidiPlayer.curTime, 0.1f);

        EngineObject.DestroyNow(practice.Object);
        // With the last driver gone, nobody holds the ear or the player, so both must have been
        // let go.
        Assert.Equal(0, AudioProcess.AudioPtr);
        Assert.Equal(0, MidiPlayer.curTime);
    }
}
