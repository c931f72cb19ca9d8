/*
 * Plays short scores on a StaffWorld and checks what the strip reports and where its notes stand.
 * A test gives a score text to initMSData, hooks the events into local lists, and then lets time
 * pass with Step or Run or shifts the content node by hand. The expected distances follow from the
 * strip's settings: an eighth is 50 wide and the cursor stands 200 from the left. At tempo 120 a
 * quarter thus takes 0.5 s and 100 units, which makes 200 units a second.
 */
using com.quorble.common;
using com.quorble.MusicalNotation;
using CSAppScripts;
using StageEngine;
using Xunit;

namespace Tests.Staff;

/// <summary>
/// Tests of one xUnit collection do not run at the same time. These need that, since the asset
/// loader, the object pool and the removal handler are static.
/// </summary>
[Collection("stage")]
public class StripTests
{
    /// <summary>
    /// Two bars with eight quarters, beats 0 to 7, lasting 4 s and 800 units.
    /// </summary>
    const string Quarters = """@M{\time 4/4 \tempo 120}`4 4 4 4 `,c d e f;`4 4 4 4 `,g a b c';""";

    [Fact]
    public void The_score_passes_the_cursor_at_its_own_time_and_every_beat_is_told_once()
    {
        using var world = new StaffWorld();
        var strip = world.Strip;
        List<string> heard = [];
        int ends = 0;
        strip.onBeatCollisionEvent = (x, track, beat) =>
            heard.Add(FormattableString.Invariant($"{x:0} {track} {beat} {strip.GetCurBeatIndex(0)}"));
        strip.onGameOverEvent = () => ends++;
        strip.initMSData(Quarters);

        strip.Play();
        // 50 steps of 0.01 s at 200 units a second make 100 units, just where beat 1 stands. It is
        // not told until the next step has carried the score past it.
        for (int i = 0; i < 50; i++) world.Stage.Step(0.01f);
        Assert.Equal(-100, strip.getCurOffset().x, 0.1f);
        Assert.Empty(heard);
        world.Stage.Step(0.01f);
        // Inside the hook GetCurBeatIndex still gives the beat before, 0; once the step is over it
        // gives 1.
        Assert.Equal(["-102 0 1 0"], heard);
        Assert.Equal(1, strip.GetCurBeatIndex(0));

        strip.setSpeed(0.5f);
        for (int i = 0; i < 10; i++) world.Stage.Step(0.01f);
        // Half speed for 0.1 s adds 10 units to the 102 already covered.
        Assert.Equal(-112, strip.getCurOffset().x, 0.1f);
        strip.setSpeed(1);
        world.Stage.Run(4);
        // Beat 0 stands under the cursor at the start and is not told, so the list begins with 1.
        Assert.Equal(["1", "2", "3", "4", "5", "6", "7"], heard.Select(h => h.Split(' ')[2]));
        Assert.Equal((1, 0), (ends, strip.IsRun));
        // Play on a finished score starts from the beginning, not from where it stopped.
        strip.Play();
        Assert.Equal(0, strip.getCurOffset().x);
    }

    [Fact]
    public void A_finished_score_that_may_be_pushed_begins_anew()
    {
        using var world = new StaffWorld();
        MusicalNotationGameLayer strip = world.Strip;
        // With these widths the end that the scroll view springs back to is rounded to a little before it.
        strip.Object.setContentSize(603.222f, 400);
        strip.initUI(50.448f, 30, 120, 0, false, 200, false, true, false);
        // A bar holds five quarters, so four bars at tempo 197 last 20 × 60 / 197, about 6.1 s.
        // The run of 8 s gets past the end.
        strip.initMSData("""@M{\time 5/4 \tempo 197}""" + string.Concat(Enumerable.Repeat("`16 16 8 4 8 16 16 4. 8 `,c d e f g a b c' d;", 4)));
        strip.Play();
        world.Stage.Run(8);
        Assert.Equal(0, strip.IsRun);
        // Pushing is allowed after the end, and the second that follows gives the scroll view time
        // to move the content. Play must still take the score as finished and go back to 0.
        strip.setEnableScroll(true);
        world.Stage.Run(1);
        strip.Play();
        Assert.Equal(0, strip.getCurOffset().x);
    }

    [Fact]
    public void Two_hands_report_their_beats_together_and_rests_stay_out()
    {
        using var world = new StaffWorld();
        List<string> heard = [];
        world.Strip.onBeatCollisionEvent = (_, track, beat) => heard.Add($"{track}:{beat}");
        world.Strip.onCombineBeatCollisionEvent = (_, beats) => heard.Add("hands " + string.Join(",", beats.Keys));
        world.Strip.initMSData("""@Stave{\program 0 \part 1}@M{\time 3/4 \tempo 120}`4 4 4 `,c o e; @Stave{\program 0 \part 1 \clef 2}`4 4 4 `,c, d, e,;""");
        // The second stave is taken as the other hand from the score alone, without a call to
        // combineTrack.
        Assert.Equal((0, 1), (world.Strip.CurTrackIndex, world.Strip.CombineTrackIndex));
        world.Strip.Play();
        world.Stage.Run(1.2f);
        // The "o" in the upper stave is a rest at beat 1. The hook for single tracks tells it as
        // "0:1", but the combined event names hand 1 alone. At beat 2 both hands play and both are
        // named. The run of 1.2 s covers the beats at 0.5 s and 1 s.
        Assert.Equal(["0:1", "1:1", "hands 1", "0:2", "1:2", "hands 0,1"], heard);
    }

    [Fact]
    public void A_push_during_a_run_tells_every_beat_that_it_passes_over_one_in_a_frame()
    {
        using var world = new StaffWorld();
        List<int> told = [], removed = [];
        world.Strip.onBeatCollisionEvent = (_, _, beat) => told.Add(beat);
        world.Strip.OnCustomBeatNodeRemoveEvent = (_, beat) => { removed.Add(beat); return null; };
        world.Strip.initMSData(Quarters);
        // Setting a score calls the remove hook with -1 in place of a beat number.
        Assert.Contains(-1, removed);

        world.Strip.Play();
        // Beat 4 stands at 2 s. Beats 1 to 4 are passed in one jump, yet the four frames below
        // tell one each, in order.
        world.Strip.GoToBeatIndex(0, 4);
        for (int frame = 1; frame <= 4; frame++)
        {
            world.Stage.Step(0.01f);
            Assert.Equal(Enumerable.Range(1, frame), told);
        }
        // The cursor itself was there at once.
        Assert.Equal(2, world.Strip.CurPlayTime, 0.1f);
    }

    /// <summary>After three minutes of ever changing speeds the notes must still be where the sound is.</summary>
    [Fact]
    public void Nothing_adds_up_over_a_long_piece()
    {
        using var world = new StaffWorld();
        // A bar of five quarters at tempo 97 lasts about 3.09 s, so 60 bars make some 186 s.
        string bar = "`16 16 8 4 8 16 16 4. 8 `,c d e f g a b c' d;", music = """@M{\time 5/4 \tempo 97}""" + string.Concat(Enumerable.Repeat(bar, 60));
        world.Strip.initMSData(music);
        double worst = 0, now = 0;
        world.Strip.onBeatCollisionEvent = (_, track, beat) =>
            worst = Math.Max(worst, Math.Abs(now - world.Strip.GetBeatRender(track, beat).beatOffsetTime));
        world.Strip.Play();
        while (world.Strip.IsRun == 1)
        {
            // Time is added before the step because the hook runs inside it and compares with the
            // end of that frame.
            now += StageFixture.Frame;
            world.Stage.Step();
        }
        Assert.True(now > 180);
        // The limit is a little over one frame of 1/60 s, about 16.7 ms: a beat can be told no
        // sooner than the first frame that passes it.
        Assert.True(worst < 0.0175, $"a beat came {worst * 1000:0} ms late");
    }

    [Fact]
    public void Only_what_is_near_the_view_exists()
    {
        using var world = new StaffWorld();
        var strip = world.Strip;
        strip.initMSData("""@M{\time 4/4 \tempo 120}""" + string.Concat(Enumerable.Repeat("`4 4 4 4 `,c d e f;", 8)));
        strip.Reset();
        world.Stage.Step();
        // Beat n stands at 200 + 100n, so beat 5 at 700 is made ahead of the right edge at 600,
        // while beat 6 at 800 is not.
        Assert.Equal(["0", "1", "2", "3", "4", "5"], StaffWorld.Names(strip.GetbeatContentNode(0)));

        List<int> left = [];
        strip.OnCustomBeatNodeCreateEvent = (_, _) => null;
        strip.OnCustomBeatNodeRemoveEvent = (_, beat) => { left.Add(beat); return null; };
        // Hooks that come after the score are heard all the same.
        strip.Reset();
        strip.GetcontentNode().setPositionX(-350);
        world.Stage.Step();
        // At -350 beat n stands at 100n - 150: beat 0 at -150 is gone, beat 1 at -50 is kept. The
        // names are sorted so that the order in the container does not matter; single digits sort
        // alike as text and as numbers.
        Assert.Equal(["1", "2", "3", "4", "5", "6", "7", "8"], StaffWorld.Names(strip.GetbeatContentNode(0)).Order());
        strip.GetcontentNode().setPositionX(-2500);
        world.Stage.Step();
        Assert.Equal("23", StaffWorld.Names(strip.GetbeatContentNode(0))[0]);
        // Beat 0 left by itself and was told by its number. The jump to -2500 cleared the
        // remaining old notes and was told once, as -1.
        Assert.Equal([0, -1], left);
    }

    [Theory]
    [InlineData("`2 4 4 `,c d e;", -24)] // half way between a quarter's head and the next
    [InlineData("`1 `,c;", -50)] // never further than a note's width
    public void A_bar_line_stands_in_the_middle_of_free_space(string bar, float x)
    {
        using var world = new StaffWorld();
        world.Strip.initMSData("""@M{\time 4/4}""" + bar + bar);
        Assert.Equal(0, world.Strip.calSplitX(0));
        Assert.Equal(x, world.Strip.calSplitX(1), 2.1f);
    }

    [Fact]
    public void A_strip_that_goes_leaves_the_others_their_notes()
    {
        using var world = new StaffWorld();
        var other = world.AddStrip();
        world.Strip.initMSData(Quarters);
        other.initMSData("""@M{\time 2/4}`4 4 `,c d;""");
        // Both strips draw on the pool "ccNode". It must outlive the first strip that goes and
        // vanish with the last, as the end of this test checks.
        EngineObject.DestroyNow(other.Object);

        Assert.True(ObjectPool.getInstance().hasPool("ccNode"));
        // The one score engine has read the other's piece since.
        world.Strip.combineTrack();
        world.Strip.changeTrack(0);
        // Eight beats are those of Quarters; the other piece had two.
        Assert.Equal(8, world.Strip.getTrackRender(0).beatRenderLength);
        world.Strip.GetcontentNode().setPositionX(-300);
        world.Stage.Step();
        // At -300 beat n stands at 100n - 100, so beats 1 to 7 are in view and beat 0 is not.
        Assert.Equal(7, world.Strip.GetbeatContentNode(0).getChildrenCount());

        EngineObject.DestroyNow(world.Strip.Object);
        Assert.False(ObjectPool.getInstance().hasPool("ccNode"));
        Assert.Null(PanelExtends.onRevemoFromParentHandle);
    }

    [Fact]
    public void Judged_beats_take_their_colour_while_they_are_in_view()
    {
        using var world = new StaffWorld();
        var strip = world.Strip;
        strip.initMSData(Quarters);
        // Looks the node up by its beat, so it works only while that beat is near the view and its
        // node exists.
        Color Head(int beat) => strip.GetbeatContentNode(0).getChildByName("ccNode-" + beat).getChildByName(SpritePen.Head).getColor();

        strip.changeBeatNodeColor(1, 2, 0, false);
        strip.changeBeatNodeColor(0, 3, 0, false);
        // The score has no beat 70. A verdict for it must pass without harm.
        strip.changeBeatNodeColor(1, 70, 0, false);
        Assert.Equal([Color.black, Color.green, Color.red], [Head(1), Head(2), Head(3)]);
        strip.Reset();
        Assert.Equal(Color.black, Head(2));

        // Colours by track and then by beat, taken up when the stave is reloaded. Beat 1 has no
        // entry and stays black.
        strip.beatColorsMap = new() { [0] = new() { [2] = 999 } };
        strip.ReloadStave();
        Assert.Equal([Color.black, new Color(0.5f, 0.5f, 0.5f)], [Head(1), Head(2)]);
    }

    [Fact]
    public void Taps_on_the_pulse_hit()
    {
        using var world = new StaffWorld();
        List<(int, int)> verdicts = [];
        world.Strip.initMSData(Quarters);
        world.Strip.onTempoTapCallback = (result, pulse) => verdicts.Add((result, pulse));
        world.Strip.Play();
        // The waits add up to taps at 0.1, 0.6, 1.9 and 2.1 s. Pulses come every 0.5 s and are
        // counted from 0, so both of the last taps belong to pulse 4 at 2 s.
        foreach (float wait in new[] { 0.1f, 0.5f, 1.3f, 0.2f })
        {
            world.Stage.Run(wait);
            world.Strip.onTempoTap();
        }
        // 0.1 s late on the first two pulses, of which the first only counts in; then 0.1 s early and 0.1 s late.
        Assert.Equal([(1, 1), (1, 4), (1, 4)], verdicts);
    }

    [Fact]
    public void Turns_of_teacher_and_child_are_marked_from_bar_line_to_bar_line()
    {
        using var world = new StaffWorld();
        var strip = world.Strip;
        strip.initMSData("""@M{\time 4/4}""" + string.Concat(Enumerable.Repeat("`4 4 4 4 `,c d e f;", 10)));
        strip.setSectionBgTip(new SectionBgTip { startBeatIndexArr = [0, 20], endBeatIndexArr = [7, 27], bgHeigth = 60 });

        List<SceneObject> turns = strip.GetSectionBgTipContentNode.getChildren();
        // A bar is 400 wide. Beats 0 to 7 and 20 to 27 fill two bars each, the gap from 8 to 19
        // and the rest from 28 to 39 three each. The outer two differ from whole bars, the inner
        // two do not.
        Assert.Equal([800 - 26, 1200, 800, 1200 + 26 - 10], turns.Select(t => MathF.Round(t.Rect.Size.x)));
        Assert.Equal(2, turns.Select(t => t.getColor()).Distinct().Count());
        // A turn begins where the one before it ends, without gap or overlap.
        for (int i = 1; i < 4; i++)
            Assert.Equal(turns[i - 1].Rect.AnchoredPosition.x + turns[i - 1].Rect.Size.x, turns[i].Rect.AnchoredPosition.x, 0.1f);
    }
}
