/*
 * Runs the audio chain without a screen: notes go from a score or MidiToolbox through a simulated
 * device into AudioProcess, whose callback reports a status for each dispatched beat. The tests
 * ask whether right playing counts and whether the program's own accompaniment does not. Device
 * time moves through Advance, so sound, microphone and dispatched events stay in step. The engines
 * are static: each test creates them, sets its callback before starting, and Dispose frees them.
 */
using com.quorble.Audio;
using com.quorble.BGT;
using com.quorble.BGT.structs;
using com.quorble.Midi;
using MusicEngine.Audio;
using Xunit;

namespace Tests.Music;

/// <summary>From the score over the synthesiser and the air to the ear, the judge and the points, as a practice screen does it.</summary>
[Collection("stage")]
public class ChainTests : IDisposable
{
    const string Melody = """
        @Stave{\title "twinkle" \program PROGRAM} @M{\time 4/4 \tempo 100}
        `4 4 4 4 `,c c g g; `4 4 2 `,a a g; `8 8 8 8 2 `,f e f e d+f; `4 4 2 `,d d c;
        """;
    /// <summary>
    /// The line is indented one further than the closing quotes, which leaves a space between
    /// Melody's last bar and the new stave. Each onset of this stave falls together with one of the
    /// melody.
    /// </summary>
    const string BothHands = Melody + """
         @Stave{\program 0 \clef 2 \part 1} `2 2 `,c,+e, c,+e,; `2 2 `,f,+a, c,+e,; `1 `,g,,+b,; `2 2 `,g,,+f, c,;
        """;

    readonly StageFixture stage = new();
    readonly ManualAudioDevice device = ManualAudioDevice.Install();

    /// <summary>
    /// By default the device hears its own output and records nothing. Tests that need the
    /// recording or a quiet room change this first.
    /// </summary>
    public ChainTests() => (device.HearsItself, device.Heard) = (true, null);

    public void Dispose()
    {
        AudioProcess.free();
        MidiPlayer.free();
        GameScoreClass.free();
        AudioSystem.Use(null);
        stage.Dispose();
    }

    [Theory]
    [InlineData(Melody, "0", 0, 0, true)]
    [InlineData(Melody, "24", 0, 0, true)]
    [InlineData(BothHands, "0", 0, 0, true)]
    [InlineData(BothHands, "0", 1, 0, false)]
    [InlineData(BothHands, "0", -1, 0, false)]
    [InlineData(BothHands, "0", 0, 0.4, false)]
    public void AScoreThatPlaysItselfEarnsFullMarksOnlyWhenRight(string score,
        string program, int semitonesOff, double late, bool isPerfect)
    {
        // PROGRAM is replaced before parsing, so the same tune is tried with different sounds.
        BGTParse.parseStr(score.Replace("PROGRAM", program));
        var laidOut = BGTParse.render(new RenderInfor { spaceHeight = 10, baseNoteWidth = 20 }, [0, 1]);
        // Beats of all staves that start together become one question to the judge, in order of
        // time. Melody has 4+3+5+3 = 15 onsets, and BothHands has no more, since its second stave
        // adds none.
        var beats = laidOut.trackRenderArr.Where(track => track.beatRenderArr != null).SelectMany(track => track.beatRenderArr)
            .Where(beat => beat.isEmpty == 0).GroupBy(beat => beat.beatOffsetTime).OrderBy(group => group.Key).ToArray();
        MidiPlayer.createWithMSRender(BGTParse.currentMSRenderPtr(), PackagedContent.Root + "/content/packaged/MIDI/default.sf2");
        MidiPlayer.turnOffTrack(laidOut.trackNum);

        AudioProcess.create(32000, APMode.APMode_Flow);
        GameScoreClass.init([40, 50, 60]);
        int answers = 0, perfect = 0;
        float total = 0;
        AudioProcess.audioCallBackWith((status, beat, _, offset, _, _) =>
        {
            answers++;
            int shown = AudioProcess.getNewStatus(status, offset);
            if (shown == 5) perfect++;
            // The total is what update returns, with 60, 50 or 40 points by status and 0 for
            // anything else.
            total = GameScoreClass.update(shown switch { 1 => 40, 4 => 50, 5 => 60, _ => 0 });
        }, APCallbackType.APCallbackType_Flow);
        AudioProcess.setRecognizeType(0);
        AudioProcess.start();
        AudioProcess.enableCal(1);

        device.Advance(0.5);
        int next = 0;
        bool isPlaying = false;
        // Steps through the score in frames of 1/60 s, and 1.5 s beyond its end so that the last
        // answers can still come.
        for (double time = 0; time < laidOut.totalTime + late + 1.5; time += 1 / 60.0)
        {
            // Starts the sound once, in the first frame at or after late. The questions below keep
            // to the score, so with 0.4 the sound trails them by 0.4 s.
            if (!isPlaying && time >= late) MidiPlayer.start();
            isPlaying |= time >= late;
            // Sends each onset that has come due, even several in one frame. The group lasts as
            // long as its shortest beat: at tempo 100 the first has a quarter of 0.6 s over a half
            // of 1.2 s, so 0.6. Its pitches 48, 52 and 60 are asked for as 49, 53 and 61 when
            // semitonesOff is 1.
            for (; next < beats.Length && beats[next].Key <= time; next++)
                AudioProcess.audioDispatch(new AudioEvent
                {
                    timeStamp = AudioProcess.getTimeStamp(),
                    duration = beats[next].Min(beat => beat.beatTime),
                    beatIndex = next,
                    sfftFlag = 1,
                    sfft_referFreArr = AudioProcess.convertPitchArrToFreArr([
                        .. beats[next].SelectMany(beat => beat.pitchArr).Select(pitch => pitch + semitonesOff).Order()
                    ]),
                });
            device.Advance(1 / 60.0);
        }

        // A wrong or late note is answered too, and no beat is answered twice.
        Assert.Equal(beats.Length, answers);
        string result = $"{perfect} of {beats.Length} on time, {total} points";
        // For 15 beats the right playing must earn 900 points. The wrong must have fewer than 3
        // beats on time and less than 750 points.
        if (isPerfect) Assert.True(total == 60 * beats.Length, result);
        else Assert.True(perfect < beats.Length / 5 && total < 50 * beats.Length, result);
    }

    /// <summary>
    /// Takes the callbacks but calls neither, so no sample ever reaches the judge.
    /// </summary>
    sealed class DeafDevice : IAudioDevice
    {
        public void OpenOutput(int rate, AudioRender render) { }
        public void OpenInput(int rate, AudioCapture capture) { }
        public void CloseInput() { }
        public double OutputLatency => 0;
        public double InputLatency => 0;
        public void Dispose() { }
    }

    /// <summary>Games that wait for a note go on only when they get an answer.</summary>
    [Fact]
    public void WithoutAMicrophoneEveryNoteIsMissed()
    {
        long now = 0;
        AudioSystem.Use(new DeafDevice(), () => now);
        AudioProcess.create(32000, APMode.APMode_Flow);
        var answers = new List<(int, int)>();
        AudioProcess.audioCallBackWith((status, beat, _, _, _, _) => answers.Add((status, beat)), APCallbackType.APCallbackType_Flow);
        AudioProcess.start();
        AudioProcess.enableCal(1);
        AudioProcess.audioDispatch(new AudioEvent
        {
            timeStamp = AudioProcess.getTimeStamp(),
            duration = 0.5f,
            beatIndex = 3,
            sfftFlag = 1,
            sfft_referFreArr = [440]
        });
        // The clock moves only here, by 16,000 in each pass, before Pump lets the system act on
        // it. The 30,000 are milliseconds of real time, after which the test gives up.
        Assert.True(SpinWait.SpinUntil(() =>
        {
            now += 16_000;
            AudioSystem.Pump();
            return answers.Count > 0;
        }, 30_000));
        // Status 0 is a miss, and it comes once, for the beat index that was sent.
        Assert.Equal([(0, 3)], answers);
    }

    /// <summary>
    /// Heard holds left and right samples in turn. The frame is cut to a whole number before it is
    /// doubled, so the index meets the left one, and the mean of both is returned. The time must
    /// already have been played.
    /// </summary>
    float PlayedAt(double time) =>
        time < 0 ? 0 : (device.Heard[(int)(time * Mixer.Rate) * 2] + device.Heard[(int)(time * Mixer.Rate) * 2 + 1]) / 2;

    /// <summary>What a child plays whose keyboard sounds like the program. No two notes come equally late.</summary>
    float AlikeAt(double time, IEnumerable<int> notes, double start, double beat) => notes
        .Select(note => (Note: note, At: time - 0.015 - note % 4 * 0.017))
        .Sum(played => (int)Math.Floor((played.At - start) / beat) == played.Note ? PlayedAt(played.At) : 0);

    /// <summary>The loudspeakers play the very notes that the child should play. Its own instrument counts, theirs does not.</summary>
    [Theory]
    [InlineData(true, false)]
    [InlineData(true, true)]
    [InlineData(false, false)]
    public void TheAccompanimentEarnsNothing(bool doesChildPlay, bool soundsAlike)
    {
        const double beat = 0.4, roomDelay = 0.05;
        const int beats = 75;
        int[] scale = [60, 64, 67, 72, 69, 65, 62];
        float[] child = new float[(int)((beats + 3) * beat * 32000)];
        var random = new Random(3);
        // Fills the child's track only when it plays an instrument of its own. Notes are added to
        // what is there, as one may ring into the next.
        for (int i = 0; doesChildPlay && !soundsAlike && i < beats; i++)
        {
            var note = MadeSounds.Note(Instrument.Ukulele, AudioProcess.getFreNew(scale[i % scale.Length]), 0.35, i).Samples;
            // The 1 is the second that passes before the first beat. With the room and up to 0.05
            // s of human delay, the first note starts between 1.05 and 1.10 s.
            int at = (int)((i * beat + 1 + roomDelay + random.NextDouble() * 0.05) * 32000);
            for (int s = 0; s < note.Length; s++) child[at + s] += note[s] / 4;
        }
        device.HearsItself = false;
        device.Heard = [];
        // Three sounds meet here: the child's instrument, the child's keyboard with the program's
        // sound, and the loudspeakers at a third of their strength after roomDelay. AlikeAt
        // repeats the recording a little late, note 3 by 0.015 + 3 * 0.017 = 0.066 s. It rounds
        // down with Floor, so that times before the start match no note.
        device.Microphone = time =>
            child[(int)(time * 32000) % child.Length]
                + (soundsAlike ? AlikeAt(time - roomDelay, Enumerable.Range(0, beats), 1, beat) : 0)
                + (time < roomDelay ? 0 : device.Heard[(int)((time - roomDelay) * Mixer.Rate) * 2] / 3);

        AudioProcess.create(32000, APMode.APMode_Flow);
        var heard = new bool[beats];
        AudioProcess.audioCallBackWith((status, index, _, _, _, _) => heard[index] = status != 0, APCallbackType.APCallbackType_Flow);
        AudioProcess.start();
        AudioProcess.enableES(1);
        AudioProcess.enableCal(1);
        AudioProcess.setAudioDelay((float)roomDelay);
        MidiToolbox.create(PackagedContent.Root + "/content/packaged/MIDI/default.sf2", 0, 0);
        device.Advance(1);
        for (int i = 0; i < beats; i++)
        {
            MidiToolbox.midiToolbox_playNode([scale[i % scale.Length]], [100], 0, 0.35f);
            AudioProcess.audioDispatch(new AudioEvent
            {
                timeStamp = AudioProcess.getTimeStamp(),
                duration = (float)beat,
                beatIndex = i,
                sfftFlag = 1,
                sfft_referFreArr = [AudioProcess.getFreNew(scale[i % scale.Length])],
            });
            device.Advance(beat);
        }
        device.Advance(1);
        // The delay is a setting of the static engine and is put back, so that later tests do not
        // inherit it.
        AudioProcess.setAudioDelay(-1);
        MidiToolbox.midiToolbox_free();

        // The echo is learned while it sounds.
        int late = heard[(beats / 2)..].Count(h => h);
        // Of 75 beats the child must get at least 73, or 64 with the same sound as the program.
        // Without a child at most 3 of the second half may count.
        if (doesChildPlay) Assert.True(heard.Count(h => h) >= beats * (soundsAlike ? 0.85 : 0.97), $"{heard.Count(h => h)} of {beats}");
        else Assert.True(late <= beats / 2 * 0.1, $"{late} of {beats / 2}, {heard.Count(h => h)} in all");
    }

    /// <summary>
    /// While the program does not know yet how it sounds in the room,
    /// the beats of its music are not the child's; claps among them are.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void TheFirstBeatsOfTheMusicAreTheMusics(bool doesChildClap)
    {
        const double beat = 0.625;
        const int beats = 12;
        int[] melody = [76, 74, 72, 74, 76, 76, 76, 76, 74, 74, 74, 74];
        var noise = new Random(1);
        double start = 0;
        device.EchoDelay = 0.03;
        // A clap is a burst of noise at each beat that falls below 2 % within 0.1 s. It is
        // measured from start, which each run sets anew.
        device.Microphone = time =>
            doesChildClap && time > start ? (float)((noise.NextDouble() - 0.5) * Math.Exp(-40 * ((time - start) % beat))) : 0;
        MidiToolbox.create(PackagedContent.Root + "/content/packaged/MIDI/default.sf2", 0, 0);
        int heard = 0;
        for (int run = 0; run < 6; run++)
        {
            // Each run has a new engine, while the MidiToolbox stays.
            AudioProcess.create(32000, APMode.APMode_Flow);
            AudioProcess.audioCallBackWith((status, _, _, _, _, _) => heard += status != 0 ? 1 : 0, APCallbackType.APCallbackType_Flow);
            AudioProcess.start();
            AudioProcess.enableES(1);
            AudioProcess.enableCal(1);
            AudioProcess.setRecognizeType(2);
            // Shifts each run by a further 3 ms, so that the beats do not fall at the same offset
            // every time. Start is read after this, which puts the claps on the beats of the loop.
            device.Advance(0.5 + run * 0.003);
            start = device.Seconds;
            for (int i = 0; i < beats; i++)
            {
                MidiToolbox.midiToolbox_playNode([melody[i], melody[i] - 12, 48 + i % 2 * 7], [110, 90, 90], 0, (float)beat);
                // The first four beats are a count-in: they sound but are not asked for. The
                // events carry no frequencies, as claps have no pitch to compare.
                if (i >= 4)
                    AudioProcess.audioDispatch(new AudioEvent
                    {
                        timeStamp = AudioProcess.getTimeStamp(),
                        duration = (float)beat,
                        beatIndex = i,
                        sfftFlag = 1,
                    });
                device.Advance(beat);
            }
            AudioProcess.free();
        }
        MidiToolbox.midiToolbox_free();
        // With claps each of the 6 * 8 = 48 questions counts, without them none.
        Assert.Equal(doesChildClap ? 6 * (beats - 4) : 0, heard);
    }

    /// <summary>
    /// Nobody plays along: a count-in of steady tones tells little of how the loudspeakers sound in the room.
    /// Or they are headphones, and the child has a keyboard with the program's own sound.
    /// </summary>
    [Theory]
    [InlineData(0.03, false)]
    [InlineData(0.06, false)]
    [InlineData(0.03, true)]
    public void ASoloOfThePianoCountsOnlyWhenTheChildPlaysIt(double roomDelay, bool doesChildPlay)
    {
        const double beat = 0.52;
        const int counts = 4;
        int[] notes = [84, 84, 84, 84, 60, 62, 64, 60, 64, 65, 67];
        (double Later, float Strength)[] ways = [(0, 1), (0.007, 0.3f), (0.013, -0.25f), (0.029, 0.2f), (0.047, -0.15f), (0.083, 0.1f)];
        var noise = new Random(1);
        device.HearsItself = false;
        device.Heard = [];
        // Over faint noise comes either the child or the loudspeakers, not both. The child plays
        // notes 4 to 10 only, with beat as the start because HeardOf lets one beat pass first. The
        // loudspeakers arrive as a sum of six copies with delays and strengths of their own, some
        // inverted.
        device.Microphone = time => 0.002f * (noise.NextSingle() - 0.5f)
            + (doesChildPlay ? AlikeAt(time - roomDelay, Enumerable.Range(counts, notes.Length - counts), beat, beat)
                : ways.Sum(way => way.Strength * PlayedAt(time - roomDelay - way.Later)));
        int heard = HeardOf(notes, beat, counts);
        // One tone may come out of a room too much changed.
        Assert.True(doesChildPlay ? heard == notes.Length - counts : heard <= 1, $"{heard} of {notes.Length - counts}");
    }

    /// <summary>Deep notes that the program has not played before, each an octave below the child's.</summary>
    [Fact]
    public void ABassBelowTheChildsNotesDoesNotMakeThemWrong()
    {
        const double beat = 0.6;
        int[] notes = [48, 53, 50, 55, 52, 57, 49, 54, 51, 56];
        // Note i starts at (i + 1) * beat, in step with HeardOf. The track lasts 14 * 0.6 = 8.4 s
        // and the run 7.6 s, so it is not heard a second time.
        float[] child = new float[(int)((notes.Length + 4) * beat * 32000)];
        for (int i = 0; i < notes.Length; i++)
        {
            float[] note = MadeSounds.Note(Instrument.Guitar, AudioProcess.getFreNew(notes[i]), 0.5, i + 1).Samples;
            for (int s = 0; s < note.Length; s++) child[(int)((i + 1) * beat * 32000) + s] += note[s] / 4;
        }
        device.EchoDelay = 0.03;
        device.Microphone = time => child[(int)(time * 32000) % child.Length];
        // The program plays 36 while the child plays 48 and 48 is asked for; the echo of the 36
        // reaches the microphone as well, 0.03 s late.
        int heard = HeardOf(notes, beat, below: 12);
        // One may be lost while the ear still learns the echo.
        Assert.True(heard >= notes.Length - 1, $"{heard} of {notes.Length}");
    }

    /// <summary>How many of these notes count while the program plays the same, or as far below; those of the count-in are not asked for.</summary>
    int HeardOf(int[] notes, double beat, int counts = 0, int below = 0)
    {
        AudioProcess.create(32000, APMode.APMode_Flow);
        int heard = 0;
        AudioProcess.audioCallBackWith((status, _, _, _, _, _) => heard += status != 0 ? 1 : 0, APCallbackType.APCallbackType_Flow);
        AudioProcess.start();
        AudioProcess.enableES(1);
        AudioProcess.enableCal(1);
        MidiToolbox.create(PackagedContent.Root + "/content/packaged/MIDI/default.sf2", 0, 0);
        // Puts the first note at exactly one beat, on which the callers build their microphone
        // signal.
        device.Advance(beat);
        foreach ((int i, int note) in notes.Index())
        {
            // The loudspeakers get the lowered note, while the event below asks for the note
            // itself.
            MidiToolbox.midiToolbox_playNode([note - below], [110], 0, (float)beat);
            if (i >= counts)
                AudioProcess.audioDispatch(new AudioEvent
                {
                    timeStamp = AudioProcess.getTimeStamp(),
                    duration = (float)beat,
                    beatIndex = i,
                    sfftFlag = 1,
                    sfft_referFreArr = [AudioProcess.getFreNew(note)],
                });
            device.Advance(beat);
        }
        // Leaves the last question time for its answer before the count is returned.
        device.Advance(1);
        MidiToolbox.midiToolbox_free();
        return heard;
    }
}
