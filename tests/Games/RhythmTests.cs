/*
 * Checks the timing and judging helpers of the rhythm games apart from any whole game. Two tests
 * build a small stage of their own and step it by hand: one compares MusicClock with a sound card
 * that runs slightly fast or slow, the other lets boxes overlap a judging line. The remaining
 * tests feed tables of values to static functions for grades, drum pairs and black keys.
 */
using CSGames;
using MusicEngine.Audio;
using StageEngine;
using StgUtils;
using Xunit;

namespace Games;

/// <summary>What games in time with music rely on.</summary>
[Collection("stage")]
public sealed class RhythmTests
{
    [Theory]
    [InlineData(1.002)]
    [InlineData(0.998)]
    public void A_round_stays_in_step_with_the_sound_card(double speedOfCard)
    {
        // At 0.2 percent off, the card drifts 0.08 seconds from the frames in 40 seconds, sixteen
        // times the tolerance of 0.005, so a clock that only counted frames would fail. The clip
        // is two seconds longer so that it doesn't end within the loop, even at 40.08 seconds.
        const int seconds = 40;
        using StageFixture stage = new();
        ManualAudioDevice card = ManualAudioDevice.Install();
        (card.Heard, card.OutputLatency) = (null, 0.03);
        MixerOutput.Attach(stage.Loop);
        AudioSource music = new SceneObject("Music").Add<AudioSource>();
        music.Clip = new AudioClip("song", new float[Mixer.Rate * (seconds + 2)], 1, Mixer.Rate);
        music.Play();
        MusicClock clock = new(music);
        float before = 0;
        for (int frame = 0; frame < seconds * 60; frame++)
        {
            stage.Step();
            card.Advance(StageFixture.Frame * speedOfCard);
            clock.Step();
            Assert.True(clock.Seconds >= before, "The notes jump back.");
            before = clock.Seconds;
        }
        // What is heard lags behind what is played by the output latency, hence the 0.03 taken
        // off.
        Assert.Equal(music.Time - 0.03, clock.Seconds, 0.005);
    }

    /// <summary>
    /// The share of points decides: 8/30 is below the first grade and gives -1, 9/30 = 0.3 gives 0,
    /// and 24/30 = 0.8 already gives the same 5 as 27/30.
    /// </summary>
    [Theory]
    [InlineData(8, -1)]
    [InlineData(9, 0)]
    [InlineData(12, 1)]
    [InlineData(21, 3)]
    [InlineData(24, 5)]
    [InlineData(27, 5)]
    [InlineData(30, 6)]
    public void Points_out_of_thirty_reach_a_grade(int points, int level) => Assert.Equal(level, GameGrades.Reached(points / 30f));

    /// <summary>
    /// Two pitches pass if both are among 35 and 43, so 35 twice counts too. A single 35 doesn't,
    /// nor does a pair with 38 in it.
    /// </summary>
    [Theory]
    [InlineData(true, 43, 35)]
    [InlineData(true, 35, 35)]
    [InlineData(false, 35, 38)]
    [InlineData(false, 35)]
    public void Pitches_ask_for_a_pair_of_drums_in_any_order(bool isPair, params int[] pitches) =>
        Assert.Equal(isPair, TaikoExpert.CompareArr(pitches, [35, 43]));

    [Fact]
    public void The_judging_line_reports_and_hides_the_last_note_that_crossed_it()
    {
        using StageFixture stage = new();
        SceneObject Box(string name)
        {
            SceneObject box = new(name);
            box.Add<OverlapBox>().Size = Vector2.one;
            return box;
        }
        RhythmHorLine line = Box("Line").Add<RhythmHorLine>();
        List<string> reported = [];
        // Nothing has crossed yet, so this call must report nothing. The boxes made later lie in
        // the same place as the line and are noticed by stepping the stage; NoAIGameNote comes
        // last but must not displace AIGameNote3.
        line.RecycleCurrentObj(reported.Add);
        SceneObject note = Box("AIGameNote3");
        stage.Step();
        Box("NoAIGameNote");
        stage.Step();
        line.RecycleCurrentObj(reported.Add);
        Assert.Equal(["AIGameNote3"], reported);
        Assert.False(note.Active);
    }

    /// <summary>
    /// The octave doesn't matter, so 49 and 51 count like 61 and 63. Pitches from both groups, a
    /// white key such as 60 and an empty list give -1, and so does 22, although it has the same
    /// place in its octave as 70.
    /// </summary>
    [Theory]
    [InlineData(2, 61)]
    [InlineData(2, 63)]
    [InlineData(2, 49, 51)]
    [InlineData(3, 70)]
    [InlineData(3, 66, 68, 70)]
    [InlineData(-1, 61, 66)]
    [InlineData(-1, 63, 51)]
    [InlineData(-1, 60)]
    [InlineData(-1, 22)]
    [InlineData(-1)]
    public void Black_keys_belong_to_a_group_of_two_or_three(int keys, params int[] pitches) =>
        Assert.Equal(keys, ExperienceRhythmGameLayer.GetKeyType(pitches));
}
