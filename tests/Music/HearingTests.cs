/*
 * Tests the listening side of the engine with made sounds instead of a microphone: pitch readings,
 * level, judged events, chord matching, and the removal of the program's own sound. Most tests
 * build a sample array, set an Analyser's switches and callbacks, and let Play feed it in blocks
 * of 256 samples while the callbacks collect what the ear says. Tests with an own sound also hand
 * PlayedSound the loudspeakers' stereo blocks, in step with the microphone's. Tones, Strum and
 * Counted make the chords, and JudgeAccepts and RightLooks put them to the ear in its two ways of
 * checking a chord.
 */
using MusicEngine.Analysis;
using MusicEngine.Audio;
using Xunit;

namespace Tests.Music;

public class HearingTests
{
    const int Rate = MadeSounds.Rate;

    /// <summary>
    /// Equal temperament from MIDI pitch 69 at 440 Hz; 60 gives 261.63. Fractions of a semitone are
    /// allowed.
    /// </summary>
    static float Hertz(double pitch) => (float)(440 * Math.Pow(2, (pitch - 69) / 12));

    /// <summary>Feeds a sound as the microphone would, from second 0 on, and lets the ear answer every 8 ms.</summary>
    static void Play(Analyser ear, float[] sound, Action<double> step = null)
    {
        // A rest shorter than 256 samples at the end is not fed, so a sound needs some silence
        // after the part that matters.
        for (int i = 0; i + 256 <= sound.Length; i += 256)
        {
            // The step runs before its block is heard. A note expected in it is therefore known to
            // the ear before the block's samples are, and a time stored in it is the time of the
            // block's first sample.
            step?.Invoke((double)i / Rate);
            ear.Hear(sound.AsSpan(i, 256), (double)i / Rate);
            ear.Deliver();
        }
    }

    [Theory]
    [InlineData(200, false, 0.99)]
    [InlineData(20, false, 0.95)]
    [InlineData(20, true, 0.95)]
    [InlineData(10, false, 0.85)]
    [InlineData(10, true, 0.85)]
    public void PitchIsRightAboveNoise(double noiseBelow, bool isRoom, double share)
    {
        // The shares that must be reached fall as the noise comes nearer, from 0.99 to 0.85, but
        // slips must stay under 1 % in each case.
        foreach (var (instrument, low, high) in PitchTable.Ranges)
        {
            var table = PitchTable.Of(instrument, low, high, 7, 0.5, noiseBelow, isRoom);
            Assert.True(table.RightShare >= share, $"{instrument}: {table}");
            Assert.True(table.GivenShare >= share, $"{instrument}: {table}");
            Assert.True(table.SlipShare < 0.01, $"{instrument}: {table}");
        }
    }

    /// <summary>Some microphones turn the right channel round, and many inputs add a constant part to each.</summary>
    [Theory]
    [InlineData(1, 0.2f, -0.2f)]
    [InlineData(-1, 0.2f, 0.2f)]
    public void AMicrophoneWithTwoChannelsIsHeardWhateverTheirSigns(int sign, float left, float right)
    {
        // Blocks of 333 frames do not fit the signal's period or the ear's blocks, so joins inside
        // PairedInput would show. The first 64 samples are left out of the comparison, as the
        // signs and constant parts must first be found.
        const int block = 333, turn = 64;
        float[] voice = MadeSounds.Note(Instrument.Voice, 440, 0.5).Samples;
        PairedInput pair = new(Rate);
        List<float> heard = [];
        // Interleaves left and right. With sign -1 a plain mean would lose the voice: (s + 0.2 - s
        // + 0.2) / 2 is 0.2 whatever s is.
        foreach (float[] part in voice.Chunk(block))
            heard.AddRange(pair.Join(part.SelectMany(sample => new[] { sample + left, sign * sample + right }).ToArray()));
        // Compares sample by sample from the same index, so the joined signal may be neither
        // delayed nor of another length.
        Assert.Equal(voice[turn..], heard[turn..], (one, other) => MathF.Abs(one - other) < 1e-5f);
    }

    [Fact]
    public void SilenceAndNoiseHaveNoPitch()
    {
        foreach (float[] sound in new[]
        {
            new float[Rate],
            MadeSounds.Noise(3 * Rate, 0.05),
            MadeSounds.Noise(3 * Rate, 0.05, isRoom: true),
        })
        {
            int looks = 0, heard = 0;
            var ear = new Analyser { ReadsPitch = true, PitchRead = (hertz, _) => { looks++; if (hertz > 0) heard++; } };
            Play(ear, sound);
            // A reading comes for every two blocks of 256 samples, also when there is no pitch,
            // and then with 0 hertz. Counting the looks proves that the ear did look and did not
            // merely keep quiet.
            Assert.Equal((sound.Length / 512, 0), (looks, heard));
        }
    }

    [Fact]
    public void ANoteThatEndedWhileNobodyListenedIsNotHeardAgain()
    {
        List<float> heard = [];
        Analyser ear = new() { ReadsPitch = true, PitchRead = (hertz, _) => heard.Add(hertz) };
        Play(ear, MadeSounds.Note(Instrument.Voice, 440, 0.5).Samples);
        // Makes sure that the ear knew the note up to the end; without that the zeros below would
        // prove nothing.
        Assert.InRange(heard[^1], 438, 442);
        ear.ReadsPitch = false;
        // The ear goes on hearing while pitch reading is off. After this second of silence, a
        // pitch could only come from samples kept since before the switch.
        Play(ear, new float[Rate]);
        heard.Clear();
        ear.ReadsPitch = true;
        Play(ear, new float[Rate / 4]);
        Assert.All(heard, hertz => Assert.Equal(0, hertz));
    }

    [Fact]
    public void ANoteFromBeforeTheMicrophoneWasOffIsNotHeardAgain()
    {
        List<float> heard = [], levels = [];
        Analyser ear = new() { ReadsPitch = true, PitchRead = (hertz, _) => heard.Add(hertz), MetersLevel = true, LevelMeasured = levels.Add };
        float[] voice = MadeSounds.Note(Instrument.Voice, 440, 0.5).Samples;
        Play(ear, voice);
        // Readings made while the voice sounded are rightly above 0, so both lists must be emptied
        // before the part that is tested.
        heard.Clear();
        levels.Clear();
        // Its last moment is still to be looked at.
        ear.Hear(voice.AsSpan(Rate / 4, 300), 0.5);
        // The 300 samples before this were heard but not delivered, and are no whole number of
        // blocks. Resume must drop them with the rest of the voice, or the first pitch and level
        // after it would still show the note.
        ear.Resume();
        Play(ear, new float[Rate / 4]);
        Assert.All(heard, hertz => Assert.Equal(0, hertz));
        Assert.All(levels, level => Assert.InRange(level, -200, -100));
    }

    /// <summary>The screens accept a pitch when three of the last four readings lie within 1 Hz of their middle.</summary>
    [Theory]
    [InlineData(Instrument.Guitar, 82.41)]
    [InlineData(Instrument.Piano, 1760)]
    [InlineData(Instrument.Ukulele, 440)]
    [InlineData(Instrument.Voice, 261.63)]
    [InlineData(Instrument.Voice, 523.25)]
    public void AHeldNoteIsSteadyEnoughForTheScreens(Instrument instrument, double hertz)
    {
        var last = new Queue<float>();
        double accepted = 0, longestWait = 0, now = 0;
        var ear = new Analyser { ReadsPitch = true };
        ear.PitchRead = (heard, _) =>
        {
            last.Enqueue(heard);
            if (last.Count > 4) last.Dequeue();
            float[] sorted = [.. last.Order()];
            // The middle of four readings is the mean of the inner two. For 300, 439.9, 440.2 and
            // 440.4 it is 440.05, and three lie within 1 Hz, so one stray reading does no harm.
            // Before there are four, 0 keeps anything from being accepted.
            float middle = sorted.Length < 4 ? 0 : (sorted[1] + sorted[2]) / 2;
            // The newest reading must also lie within 25 cents of the true note, which is about
            // 6.4 Hz at 440, so a steady but wrong pitch is not accepted.
            if (heard > 0 && last.Count(f => Math.Abs(f - middle) < 1) >= 3 && Math.Abs(1200 * Math.Log2(heard / hertz)) < 25)
                accepted = now;
            // Measured at each reading and from time 0, so the wait for the first acceptance
            // counts as well as gaps in the middle or at the end.
            longestWait = Math.Max(longestWait, now - accepted);
        };
        Play(ear, MadeSounds.Note(instrument, hertz, 1.2).Samples, time => now = time);
        Assert.InRange(longestWait, 0, 0.3);
    }

    [Theory]
    [InlineData(-0.2, 0, 1)]
    [InlineData(-0.064, 0, 5)]
    [InlineData(0, 0, 5)]
    [InlineData(0.064, 0, 5)]
    [InlineData(0.2, 0, 4)]
    [InlineData(0, 1, 0)]
    [InlineData(0, -1, 0)]
    [InlineData(0.4, 0, 0)]
    public void AnExpectedNoteIsAnsweredOnce(double late, int semitonesOff, int status)
    {
        var answers = new List<Judgement>();
        var ear = new Analyser { JudgesEvents = true, EventJudged = answers.Add };
        // The ear is told that sound arrives 0.3 s late. The note below starts at 1 + late + 0.3,
        // so that after this delay is taken off just the player's own lateness is left.
        ear.SetDelay(0.3);
        var note = MadeSounds.Note(Instrument.Piano, Hertz(60 + semitonesOff), 0.6).Samples;
        float[] sound = [.. new float[(int)((1 + late + 0.3) * Rate)], .. note, .. new float[Rate]];
        bool isSent = false;
        Play(ear, sound, time =>
        {
            // The event is sent once, at its own time. Even the earliest note, 0.2 s early, begins
            // at 1.1 s and so comes after it.
            if (isSent || time < 1) return;
            isSent = true;
            ear.Expect(new ExpectedEvent { Time = 1, Duration = 0.5f, Beat = 7, Tones = [Hertz(60)] });
        });
        var answer = Assert.Single(answers);
        Assert.Equal(7, answer.Beat);
        // The status depends on the offset as well as on being heard: in the cases above 1 is
        // early, 5 in time, 4 late and 0 missed. A note 0.4 s late or a semitone off counts as
        // missed.
        Assert.Equal(status, com.quorble.Audio.AudioProcess.getNewStatus(answer.Heard ? 2 : 0, answer.Offset));
        // The offset is a whole number of OffsetStep, below 0 for early; a missed note has the
        // special value NotHeard instead.
        Assert.Equal(status == 0 ? EventJudge.NotHeard : (int)Math.Round(late / EventJudge.OffsetStep), answer.Offset);
    }

    [Theory]
    [InlineData(Instrument.Piano, Recognition.Struck, 0.15)]
    [InlineData(Instrument.Guitar, Recognition.Struck, 0.15)]
    [InlineData(Instrument.Ukulele, Recognition.Struck, 0.15)]
    [InlineData(Instrument.Ukulele, Recognition.Beat, 0.06)]
    public void RightNotesAreHeardSoonAndWrongOnesAreNot(Instrument instrument, Recognition recognition, double within)
    {
        // JudgeTable mixes in noise below 100 only, so 20 is a noisy room and 200 leaves the notes
        // as they are.
        foreach (double noiseBelow in new[] { 20.0, 200 })
        {
            var right = JudgeTable.Of(instrument, recognition, 0, noiseBelow, notes: 32);
            Assert.Equal(right.Notes, right.Heard);
            Assert.InRange(right.Slowest, 0, within);
        }
        // Beat recognition goes by the stroke and not by its pitch, so asking for a neighbouring
        // semitone makes sense for struck notes only.
        if (recognition == Recognition.Beat) return;
        Assert.Equal(0, JudgeTable.Of(instrument, recognition, 1).Heard);
        Assert.Equal(0, JudgeTable.Of(instrument, recognition, -1).Heard);
    }

    /// <summary>As a piece is read: each key is asked for just before it is struck.</summary>
    /// <param name="over">Seconds for which it sounds on after the next: until that is down, or under the pedal.</param>
    /// <param name="off">Semitones beside the key that is asked for.</param>
    [Theory]
    [InlineData(0.05, 0, 20)]
    [InlineData(3, 0, 19)]
    [InlineData(0.05, 2, 0)]
    [InlineData(3, 2, 0)]
    public void AKeyIsHeardAtItsFirstStrokeWhileOthersSound(double over, int off, int expected)
    {
        const double Gap = 0.5;
        int[][] tune = [[60], [64], [67], [69], [69], [69], [72], [60, 64], [67], [72], [76],
            [72], [60], [60], [48, 64], [67], [65], [57, 65], [69], [69]];
        float[] sound = new float[(int)((tune.Length + 2) * Gap * Rate)];
        // Note i starts at (i + 1) * 0.5 s. With over at 3 each sounds for 3.5 s and lies under
        // the next ones; what would pass the end of the array is cut.
        for (int i = 0; i < tune.Length; i++)
            foreach (int pitch in tune[i])
            {
                float[] note = MadeSounds.Note(Instrument.Piano, Hertz(pitch + off), Gap + over, pitch).Samples;
                int at = (int)((i + 1) * Gap * Rate);
                for (int k = 0; k < note.Length && at + k < sound.Length; k++) sound[at + k] += 0.4f * note[k];
            }

        // Holds places in the tune and not pitches, so a repeated key such as the three 69s counts
        // once for each stroke, however many looks find it.
        HashSet<int> heard = [];
        int asked = -1;
        Analyser ear = new() { MatchesChord = true, ChordRead = look => { if (look.IsRight && look.IsFresh) heard.Add(asked); } };
        Play(ear, sound, now =>
        {
            // Moves on 0.1 s before the stroke: at 0.4 s this gives floor(0.5 / 0.5) - 1 = 0, and
            // note 0 sounds at 0.5 s.
            int next = (int)Math.Floor((now + 0.1) / Gap) - 1;
            if (next == asked || next >= tune.Length) return;
            asked = next;
            ear.ExpectChord(next < 0 ? [] : [.. tune[next].Select(pitch => Hertz(pitch))]);
        });
        // The count must match exactly. Of the 20 places, 19 are expected when the keys ring on,
        // so an ear that hears more also changes this number.
        Assert.Equal(expected, heard.Count);
    }

    /// <summary>
    /// From the highest string to the lowest, the other way round from the tunings in ChordTests;
    /// the frets in Tones follow this order.
    /// </summary>
    static readonly int[] guitar = [64, 59, 55, 50, 45, 40], ukulele = [69, 64, 60, 67];

    [Theory]
    [InlineData("C", "Am")]
    [InlineData("Am", "C")]
    [InlineData("G", "Em")]
    [InlineData("Em", "E")]
    [InlineData("D", "Dm")]
    [InlineData("G", "G7")]
    [InlineData("G7", "G")]
    [InlineData("uke C", "uke Am")]
    [InlineData("uke F", "uke Dm")]
    [InlineData("uke G", "uke C")]
    public void ChordsAreToldFromTheirNeighbours(string name, string neighbour)
    {
        Assert.True(RightLooks(name, name) >= 3, "the chord itself");
        // The order is played, then expected. Neighbours share notes, as C and Am share C and E,
        // so not even one look may take the one for the other.
        Assert.Equal(0, RightLooks(neighbour, name));
        Assert.True(JudgeAccepts(Strum(name), name), "the chord itself");
        Assert.True(JudgeAccepts(Strum(name, cents: -30), name), "the chord on an instrument that is flat");
        Assert.True(JudgeAccepts(Counted(name), name), "the chord of a child that counts aloud");
        Assert.False(JudgeAccepts(Strum(neighbour), name), "its neighbour");
        Assert.False(JudgeAccepts(Counted(neighbour), name), "its neighbour while the child counts aloud");
        // One string is the first that Tones lists, the highest. It belongs to the chord but must
        // not pass for the whole of it.
        Assert.False(JudgeAccepts(Strum(name, strings: 1), name), "one string");
    }

    static bool JudgeAccepts(float[] sound, string expected)
    {
        var answers = new List<Judgement>();
        var ear = new Analyser { JudgesEvents = true, EventJudged = answers.Add };
        // Strum puts its first string at 0.1 s, so the event is due just then. It is given before
        // any sound, and Single demands exactly one answer to it.
        ear.Expect(new ExpectedEvent { Time = 0.1, Duration = 0.5f, Tones = Tones(expected) });
        Play(ear, sound);
        return Assert.Single(answers).Heard;
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void SteadyNoiseIsNoBeat(bool isRoom)
    {
        var answers = new List<Judgement>();
        var ear = new Analyser { JudgesEvents = true, EventJudged = answers.Add };
        ear.Recognition = Recognition.Beat;
        // Eight beats from 0.8 to 3.6 s, without tones, as just the beat is judged. The 5 s of
        // noise leave time for the last answer, and each beat must be answered as not heard.
        for (int beat = 2; beat < 10; beat++) ear.Expect(new ExpectedEvent { Time = beat * 0.4, Duration = 0.4f, Beat = beat });
        Play(ear, MadeSounds.Noise(5 * Rate, 0.01, isRoom: isRoom));
        Assert.Equal((8, 0), (answers.Count, answers.Count(answer => answer.Heard)));
    }

    /// <summary>What is left of the music's beat swells just before the player's, who is a little late.</summary>
    [Fact]
    public void ABeatSoonAfterASoftOneIsHeard()
    {
        for (int late = 20; late <= 120; late += 4)
        {
            float[] sound = MadeSounds.Noise(2 * Rate, 0.001), blow = MadeSounds.Note(Instrument.Ukulele, 440, 0.5).Samples;
            for (int i = 0; i < blow.Length; i++)
            {
                // The soft one is the same note at 2 % of the strength, swelling in a straight
                // line over 60 ms. The player's stroke therefore falls within the swell or after
                // it, depending on how late it is.
                sound[Rate + i] += 0.02f * Math.Min(1, i / (0.06f * Rate)) * blow[i];
                sound[Rate + late * Rate / 1000 + i] += blow[i];
            }
            List<Judgement> answers = [];
            Analyser ear = new() { JudgesEvents = true, EventJudged = answers.Add };
            ear.Recognition = Recognition.Beat;
            ear.Expect(new ExpectedEvent { Time = 1, Duration = 0.5f });
            Play(ear, sound);
            Assert.True(Assert.Single(answers).Heard, $"{late} ms");
        }
    }

    /// <summary>What the mixer plays must be known as a microphone hears it, or it cannot be taken out of that.</summary>
    [Theory]
    [InlineData(440, 1)]
    [InlineData(9000, 1)]
    [InlineData(20000, 0)]
    public void ThePlayedSoundIsKnownAtTheMicrophonesRate(double hertz, double strength)
    {
        float At(double second) => (float)Math.Sin(2 * Math.PI * hertz * second);
        PlayedSound played = new();
        // The loudspeakers' sound is stereo at 48000 frames a second. Halving i as a whole number
        // gives both channels the same value, so this is 0.1 s of sound.
        played.Hear([.. Enumerable.Range(0, 2 * 4800).Select(i => At(i / 2 / 48000.0))]);
        float[] known = new float[3000];
        Assert.True(played.Read(100L, known));
        // Sample i was asked for from place 100 and comes Lag samples late. The 20000 Hz tone lies
        // above half the microphone's rate and must vanish, or it would come back as a false lower
        // tone.
        for (int i = 0; i < known.Length; i++)
            Assert.InRange(known[i] - strength * At((i + 100.0 - PlayedSound.Lag) / Rate), -0.03, 0.03);
    }

    /// <summary>
    /// A game speaks while it waits for a note: what is left of that in the microphone is none, also some seconds after
    /// the microphone has lost samples, or (below 0) the loudspeakers.
    /// </summary>
    [Theory]
    [InlineData(false, 0, 0, 0.2)]
    [InlineData(true, 0, 0.85, 1)]
    [InlineData(false, 0.03, 0, 0.2)]
    [InlineData(false, 0.1, 0, 0.2)]
    [InlineData(false, -0.1, 0, 0.2)]
    public void ARestOfTheProgramsOwnSoundHasNoPitch(bool isSinging, double lost, double least, double most)
    {
        // Readings come 62.5 times a second. 180 of them are about 2.9 s and 420 about 6.7 s, so
        // roughly the last 3 s are judged, well after the loss at 1.5 s.
        int seconds = lost == 0 ? 6 : 10, settling = (seconds - 3) * 60;
        float[] own = new float[seconds * Rate], heard = new float[own.Length];
        for (int word = 1; word < seconds * 10 / 3; word++)
        {
            float[] voice = MadeSounds.Note(Instrument.Voice, Hertz(60 + word % 4 * 3), 0.25).Samples;
            voice.CopyTo(own.AsSpan(word * Rate * 3 / 10));
        }
        if (isSinging) MadeSounds.Note(Instrument.Voice, 330, seconds).Samples.CopyTo(heard, 0);
        for (int i = 0; i < own.Length; i++) own[i] /= 4;
        // The microphone gets the program's sound twice: after a thirtieth of a second, and weaker
        // and turned round after a twentieth. It is added to the singing already there, and starts
        // late enough for the index not to go below 0.
        for (int i = Rate / 20; i < heard.Length; i++) heard[i] += 0.8f * own[i - Rate / 30] - 0.3f * own[i - Rate / 20];
        float At(double place) => float.Lerp(own[(int)place], own[Math.Min((int)place + 1, own.Length - 1)], (float)(place % 1));
        int right = 0, looks = 0;
        Analyser ear = new() { ReadsPitch = true, OwnSound = new PlayedSound() };
        ear.PitchRead = (hertz, _) =>
        {
            if (looks++ < settling) return;
            // Counts good readings when somebody sings, but false ones when nobody does. The
            // bounds at the end are therefore a least share in the first case and a greatest one
            // in the second.
            if (isSinging ? Math.Abs(hertz - 330) < 10 : hertz > 0) right++;
        };
        for (int i = 0; i + 256 <= heard.Length; i += 256)
        {
            double since = (double)i / Rate - 1.5;
            // Fills a stereo block of 384 frames from 256 samples, reading between them as the
            // rates are 3 to 2. A negative loss leaves out blocks here from 1.5 s on; a positive
            // one leaves them out for the microphone in the next line, while the time stamps run
            // on.
            if (since < 0 || since >= -lost) ear.OwnSound.Hear([.. Enumerable.Range(0, 768).Select(n => At(i + n / 2 * 2 / 3.0))]);
            if (since < 0 || since >= lost) ear.Hear(heard.AsSpan(i, 256), (double)i / Rate);
            ear.Deliver();
        }
        Assert.InRange(right / (double)(looks - settling), least, most);
    }

    /// <summary>
    /// A busy machine takes some of the loudspeakers' blocks late and others early.
    /// No beat of the music passes for the player's then.
    /// </summary>
    [Theory]
    [InlineData(2)]
    [InlineData(3)]
    public void BlocksThatComeUnevenlyAreNoLoss(int blocks)
    {
        float[] own = new float[20 * Rate], heard = new float[own.Length];
        List<Judgement> answers = [];
        Analyser ear = new() { JudgesEvents = true, EventJudged = answers.Add, OwnSound = new PlayedSound() };
        ear.Recognition = Recognition.Beat;
        for (int note = 1; note < 64; note++)
        {
            var instrument = note % 2 == 0 ? Instrument.Voice : Instrument.Guitar;
            MadeSounds.Note(instrument, Hertz(60 + note * 5 % 13), 0.25).Samples.CopyTo(own.AsSpan(note * Rate * 3 / 10));
            // Nobody claps, so an event answered as heard is the music's own note. The first ten
            // notes are not asked for, which leaves the ear 3 s to learn the echo.
            if (note > 10 && note % 2 == 0) ear.Expect(new ExpectedEvent { Time = note * 0.3, Duration = 0.4f });
        }
        for (int i = Rate / 20; i < own.Length; i++) heard[i] = 0.2f * own[i - Rate / 25] - 0.07f * own[i - Rate / 20];
        int taken = 0;
        Play(ear, heard, time =>
        {
            // 125 blocks make a second, and blocks 60 to 63 of each are uneven: late in the first
            // two of every four seconds, early in the other two.
            int step = (int)Math.Round(time * Rate / 256), early = step % 125 / 4 != 15 ? 0 : time % 4 < 2 ? -blocks : blocks;
            // Catches up to the wanted block. Two blocks late, steps 60 and 61 bring nothing, 62
            // and 63 bring blocks 60 and 61, and 64 brings three. Each block comes once and in
            // order, so nothing is lost.
            for (; taken <= step + early; taken++)
                ear.OwnSound.Hear([.. Enumerable.Range(0, 768).Select(n =>
                    own[Math.Min(taken * 256 + n / 2 * 2 / 3, own.Length - 1)] / 4)]);
        });
        // 26 events are expected, for the even notes from 12 to 62; up to 8 of them may be taken
        // for the player's.
        Assert.InRange(answers.Count(answer => answer.Heard), 0, 8);
    }

    /// <summary>
    /// The ear learns little about the room from steady tones, and no click came before them. Even so none
    /// of them passes for a clap, and no clap for one of them.
    /// </summary>
    /// <param name="slid">They come again after a long rest, in which the two devices' clocks go so many samples apart.</param>
    [Theory]
    [InlineData(0, 0, 0)]
    [InlineData(0.3, 0, 12)]
    [InlineData(0.05, 0.1, 12)]
    [InlineData(0, 0, 0, 20)]
    public void TheFirstNotesOfASoloAreNoClaps(double clapping, double hum, int expected, int slid = 0)
    {
        const double Gap = 0.6;
        int[] tune = [60, 60, 67, 67, 69, 69, 67, 65, 65, 64, 64, 62];
        // The zeros are rests. The half of the array, where the shift below sets in, is at 16.2 s,
        // between the end of the first tune and the second's start at 24.6 s.
        if (slid > 0) tune = [.. tune, .. new int[28], .. tune];
        float[] own = new float[(int)((tune.Length + 2) * Gap * Rate)], heard = new float[own.Length];
        List<Judgement> answers = [];
        Analyser ear = new() { JudgesEvents = true, EventJudged = answers.Add, OwnSound = new PlayedSound() };
        ear.Recognition = Recognition.Beat;
        for (int note = 0; note < tune.Length; note++)
        {
            if (tune[note] == 0) continue;
            double time = (note + 1) * Gap;
            int at = (int)(time * Rate);
            MadeSounds.Note(Instrument.Ukulele, Hertz(tune[note]), 0.5).Samples.CopyTo(own, at);
            ear.Expect(new ExpectedEvent { Time = time, Duration = (float)Gap });
            float[] clap = MadeSounds.Noise(Rate / 10, clapping, note);
            // Sets the samples instead of adding to them, so this must come before the echo and
            // hum are added below. The clap dies away with a time constant of 20 ms.
            for (int i = 0; i < clap.Length; i++) heard[at + i] = clap[i] * MathF.Exp(-i / (0.02f * Rate));
        }
        for (int i = Rate / 10; i < own.Length; i++)
        {
            // In the second half the echo comes slid samples later than the ear has learnt; 20
            // samples are 0.6 ms.
            int from = i < own.Length / 2 ? i : i - slid;
            heard[i] += 0.5f * own[from - Rate / 30] - 0.2f * own[from - Rate / 20] + (float)(hum * Math.Sin(2 * Math.PI * 50 * i / Rate));
        }
        Play(ear, heard, time => ear.OwnSound.Hear(
            [.. Enumerable.Range(0, 768).Select(n => own[(int)Math.Round(time * Rate) + n / 2 * 2 / 3])]));
        Assert.Equal(expected, answers.Count(answer => answer.Heard));
    }

    /// <summary>
    /// Pitches of a chord from the highest string down. A name that is not listed gets the last
    /// shape, the ukulele's G, so a new chord needs its own line.
    /// </summary>
    static float[] Tones(string name)
    {
        int[] frets = name switch
        {
            "C" => [0, 1, 0, 2, 3, -1],
            "Am" => [0, 1, 2, 2, 0, -1],
            "G" => [3, 0, 0, 0, 2, 3],
            "G7" => [1, 0, 0, 0, 2, 3],
            "Em" => [0, 0, 0, 2, 2, 0],
            "E" => [0, 0, 1, 2, 2, 0],
            "D" => [2, 3, 2, 0, -1, -1],
            "Dm" => [1, 3, 2, 0, -1, -1],
            "uke C" => [3, 0, 0, 0],
            "uke Am" => [0, 0, 0, 2],
            "uke F" => [0, 1, 0, 2],
            "uke Dm" => [0, 1, 2, 2],
            _ => [2, 3, 2, 0],
        };
        // The number of frets chooses the instrument. Each fret is paired with its string before
        // unplayed ones (-1) are dropped, so that the rest keep their own strings.
        int[] strings = frets.Length == 4 ? ukulele : guitar;
        return [.. frets.Select((fret, i) => (fret, i)).Where(s => s.fret >= 0).Select(s => Hertz(strings[s.i] + s.fret))];
    }

    static float[] Strum(string name, int cents = 0, int strings = 6)
    {
        var sound = new float[Rate];
        // The strum starts at 0.1 s and each string follows 12.5 ms after the last. The sixth ends
        // at 0.9625 s, so it just fits into the second; longer notes or more strings would run
        // past the array.
        int at = Rate / 10;
        Instrument instrument = name.StartsWith("uke") ? Instrument.Ukulele : Instrument.Guitar;
        foreach (float tone in Tones(name).Take(strings))
        {
            var note = MadeSounds.Note(instrument, tone * Math.Pow(2, cents / 1200.0), 0.8, (int)tone).Samples;
            for (int i = 0; i < note.Length; i++) sound[at + i] += note[i] / 4;
            at += Rate / 80;
        }
        return sound;
    }

    static float[] Counted(string name)
    {
        float[] sound = Strum(name), syllable = MadeSounds.Note(Instrument.Voice, 235, 0.27).Samples;
        // The voice starts with the first string and at full strength, while each string has a
        // quarter.
        for (int i = 0; i < syllable.Length; i++) sound[Rate / 10 + i] += syllable[i];
        return sound;
    }

    static int RightLooks(string played, string expected)
    {
        int right = 0;
        var ear = new Analyser { MatchesChord = true, ChordRead = reading => { if (reading.IsRight && reading.IsFresh) right++; } };
        ear.ExpectChord(Tones(expected));
        Play(ear, Strum(played));
        return right;
    }

    [Fact]
    public void LevelsSuitTheScreens()
    {
        // The screens add 15 on this system; they take -120 for a silent room and -100 for a voice.
        float Level(float[] sound)
        {
            // The 0 lies outside all the ranges below, so the test also fails if no level is ever
            // measured.
            float last = 0;
            Play(new Analyser { MetersLevel = true, LevelMeasured = level => last = level + 15 }, sound);
            return last;
        }
        Assert.InRange(Level(new float[Rate / 2]), -200, -120);
        Assert.InRange(Level(MadeSounds.Noise(Rate / 2, 0.0006, isRoom: true)), -200, -120);
        Assert.InRange(Level([.. MadeSounds.Note(Instrument.Voice, 300, 0.5).Samples.Select(s => s / 5)]), -100, -40);
    }
}
