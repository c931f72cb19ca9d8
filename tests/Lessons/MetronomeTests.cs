/*
 * Checks the metronome at three depths: the plain rules that turn a bar into accent digits and
 * split its beats, the click track rendered straight through a mixer, and the whole screen worked
 * by taps in the classroom that the class shares. Timing is judged from rendered samples and not
 * from the clock: an Onsets tap hears what a mixer renders and lists the sample on which a click
 * begins. Tests with a screen call room.Enter() first, then open or create a Metronome, and go
 * back or destroy the view at the end so that the next test does not meet it.
 */
using CSAppScripts;
using Games;
using MusicEngine.Audio;
using StageEngine;
using StgComm;
using Xunit;

namespace Tests.Lessons;

/// <summary>The metronome keeps time by the sound card, on its own screen and in lessons.</summary>
[Collection("stage")]
public sealed class MetronomeTests(Classroom room) : IClassFixture<Classroom>
{
    /// <summary>Notes on which sample a click begins.</summary>
    sealed class Onsets : ISampleTap
    {
        /// <summary>
        /// A gap of this many samples without a loud one separates two clicks. Without it the zero
        /// crossings within one click would count as new beginnings.
        /// </summary>
        const int Silence = 2400;
        /// <summary>
        /// Starting at -Silence lets a click on sample 0 count, since 0 - (-2400) reaches the
        /// limit.
        /// </summary>
        long at, lastLoud = -Silence;
        public List<long> All { get; } = [];

        public void Hear(ReadOnlySpan<float> stereo)
        {
            // Left and right alternate, so i moves by two while at moves by one. Only the first of
            // each pair is looked at, and at runs on from block to block, which makes positions
            // independent of the block length.
            for (int i = 0; i < stereo.Length; i += 2, at++)
            {
                if (Math.Abs(stereo[i]) < 0.02f) continue;
                // The gap is measured from the last loud sample and not from the last beginning,
                // so a click that rings for longer than 2400 samples still counts once.
                if (at - lastLoud >= Silence) All.Add(at);
                lastLoud = at;
            }
        }
    }

    [Fact]
    public void Bars_begin_their_groups_with_accents()
    {
        // The string at index n - 1 is the bar of n beats, one digit a beat: 3 opens the bar, 2
        // opens a later group and 1 is a plain beat. Seven beats give 3121211, which is 2 + 2 + 3.
        string[] rules =
        [
            "3", "31", "311", "3121", "31121", "311211", "3121211", "31112111", "311211211", "3111121111", "31121121121", "311211211211",
            "3121212121211", "31111112111111", "311211211211211", "3111111121111111",
        ];
        Assert.Equal(rules, Enumerable.Range(1, 16).Select(n => string.Concat(Metronome.getTempoRule(n))));
    }

    /// <summary>
    /// Patterns 1, 4 and 5 make two steps of each beat. Pattern 1 keeps the accent and adds a plain
    /// 1 (3 becomes 31), pattern 4 sounds the second half only (01), and pattern 5 the first half
    /// only (30). Pattern 6 gives the beats back as they came.
    /// </summary>
    [Theory]
    [InlineData(1, "31112111")]
    [InlineData(4, "01010101")]
    [InlineData(5, "30102010")]
    [InlineData(6, "3121")]
    public void Patterns_divide_the_beats(int pattern, string steps) =>
        Assert.Equal(steps, string.Concat(Metronome.getSyncopationRule([3, 1, 2, 1], pattern, out _)));

    [Fact]
    public void A_silent_beat_stays_silent_in_every_pattern()
    {
        // Patterns that add a 1 of their own to a beat, such as 1 and 4, must not do so for a beat
        // of 0, or a muted beat would be heard.
        for (int pattern = 0; pattern < 6; pattern++)
            Assert.All(Metronome.getSyncopationRule([0, 0], pattern, out _), step => Assert.Equal(0, step));
    }

    [Theory]
    [InlineData(90, 1)]
    [InlineData(137, 3)]
    [InlineData(77, 2)]
    public void Every_click_of_five_minutes_stands_on_its_sample(int tempo, int parts)
    {
        var mixer = new Mixer();
        var onsets = new Onsets();
        mixer.AddTap(onsets);
        // The bar has parts * 4 plain steps, and the sound is a single sample of 0.5, well above
        // the 0.02 of Onsets, so a beginning is known to the exact sample.
        var track = new ClickTrack(new([.. Enumerable.Repeat(1, parts * 4)], parts), [new([0.5f], 1, Mixer.Rate)], 60.0 / tempo);
        mixer.Add(track);
        // Sound cards ask for blocks of any length.
        float[] block = new float[2 * 1411];
        while (mixer.Rendered < 300 * Mixer.Rate) mixer.Render(block);

        // The step stays a fraction. Rounding it to whole samples here would add up over hundreds
        // of clicks and blame the track for it.
        double step = 60.0 / tempo / parts * Mixer.Rate;
        // The one more is the click on sample 0, before the first full step has passed.
        Assert.Equal((int)(mixer.Rendered / step) + 1, onsets.All.Count);
        // Each click is compared with its place counted from the start, not with its neighbour, so
        // slow drift fails too. Half a sample is what rounding to the nearest one may cost.
        for (int i = 0; i < onsets.All.Count; i++) Assert.InRange(onsets.All[i] - i * step, -0.51, 0.51);
    }

    [Fact]
    public void A_child_sets_the_bar_and_plays_and_finds_it_so_the_next_time()
    {
        room.Enter();
        Child child = room.Child;
        // Choices left by an earlier visit would change the tempo and the bar that the numbers
        // below count on.
        foreach (string key in new[]
        {
            "last_tone", "last_tempo", "last_numerator", "last_denominator", "blinking_mode", "base_quarternote"
        })
            Preferences.Delete(key);
        Open(child);
        room.TakePicture("metronome 0");
        child.Tap("TempoAdd");
        child.Hold("TempoAdd", 1.5f);
        Assert.InRange(int.Parse(child.Read("TempoInput/Text")), 98, 106);
        // As long as the hold upwards, so the two cancel and only the single tap remains. The
        // steps below rely on the resulting 91.
        child.Hold("TempoSub", 1.5f);
        child.Tap("BarInput");
        child.Wait(0.6f);
        room.TakePicture("metronome 1 presets");
        child.Tap("PresetText (9)");
        Assert.Equal("7/8", child.Read("BarInput/Text"));
        child.Tap("TempoItem (1)");
        child.Tap("Sync");
        room.TakePicture("metronome 2 parts");
        child.Tap("SyncItem1");
        child.Tap("Sync");
        child.Tap("SyncItem0");
        // Thirty-seconds have no parts to choose from.
        child.Tap("Sync");
        // Two taps lead from 8 to 32 while the choice of parts was just asked for; Play must still
        // be in view. The two taps back restore the 7/8 that the second visit reads.
        for (int i = 0; i < 2; i++) child.Tap("RightAdd");
        Assert.True(child.Sees("Metronome/Play"));
        for (int i = 0; i < 2; i++) child.Tap("RightSub");

        var onsets = new Onsets();
        AudioSystem.Mixer.AddTap(onsets);
        child.Tap("Play");
        // Waits are given in beats at tempo 91. This one and the next make 14.6 beats, so clicks 0
        // to 14 should sound: 15, with one either way allowed for the frames around the taps.
        child.Wait(60f / 91 * 6.9f);
        room.TakePicture("metronome 3 playing");
        // Beat 14 is the first of the third bar of seven, so item 0 was struck last and would be
        // the one still lit.
        child.Wait(60f / 91 * 7.7f);
        // Between two beats no light is on.
        Assert.Equal(child.Find("TempoItem (2)/SubItem1/Image").getColor(), child.Find("TempoItem (0)/SubItem1/Image").getColor());
        child.Tap("Play");
        AudioSystem.Mixer.RemoveTap(onsets);
        Assert.InRange(onsets.All.Count, 14, 16);
        // The eighth click opens the second bar, so it has the same sound as the first, and seven
        // steps must lie between them.
        double step = 60.0 / 91 * Mixer.Rate;
        // Clicks of one kind begin alike.
        Assert.InRange(onsets.All[7] - onsets.All[0] - 7 * step, -1, 1);

        child.Tap("SettingButton");
        room.TakePicture("metronome 4 settings");
        child.Tap("ToneList");
        child.Wait(0.5f);
        room.TakePicture("metronome 4 list");
        child.Tap("Panel/Viewport/Content/Tone9");
        child.Tap("Compound");
        child.Tap("QuarterSwitch");
        Assert.Equal("每分钟四分音符数", child.Read("TempoMode"));
        Assert.Equal(1, Preferences.GetInt("base_quarternote"));
        child.Tap("SettingPlay");
        child.Wait(1);
        child.Tap("SettingPlay");
        child.Tap("SettingBack");
        child.Tap("Back");
        child.WaitUntil(() => Classroom.MenuIsInFront, "menu");

        Open(child);
        Assert.Equal("91", child.Read("TempoInput/Text"));
        Assert.Equal("7/8", child.Read("BarInput/Text"));
        Assert.Equal("音色 Tone9", child.Read("Tone"));
        // Nine steps lead from 7 beats to 16, the longest bar among the rules above.
        for (int i = 0; i < 9; i++) child.Tap("LeftAdd");
        child.Tap("Play");
        child.Wait(0.7f);
        room.TakePicture("metronome 5 sixteen");
        child.Tap("Back");
        child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void Alone_it_has_a_title_in_place_of_a_way_back()
    {
        room.Enter();
        Child child = room.Child;
        Open(child);
        // Set after the hosted metronome has opened, so only the view made next can have read 120.
        Preferences.Set("last_tempo", 120);
        Metronome hosted = SceneObject.FindComponent<Metronome>(), view = Metronome.Create();
        view.Open(MetronomeMode.Alone, hosted.Transform.Parent);
        // The hosted one only served to supply the parent. It must go before the taps, because
        // paths such as Metronome/Play would fit both.
        EngineObject.DestroyNow(hosted.Object);
        child.Wait(0.5f);
        room.TakePicture("metronome 7 alone");
        Assert.Equal((true, false, "120"), (child.Sees("Metronome/Title"), child.Sees("Metronome/Back"), child.Read("TempoInput/Text")));
        child.Tap("Metronome/Play");
        Assert.True(child.Sees("Play/PauseImg"));
        // This mode shows no Back button, so the test leaves the scene itself.
        CSceneManager.BackScene();
    }

    static void Open(Child child)
    {
        CSceneManager.Open("MetronomeScene", []);
        child.Find("Metronome/Play");
        child.Wait(0.5f);
    }

    /// <summary>
    /// The first two are taken, the second with a Chinese comma for the stroke. The others fall
    /// back to the 4/4 of the resource: 6 is no note value, 0 and 17 lie outside 1 to 16, and the
    /// last two do not have exactly two numbers.
    /// </summary>
    [Theory]
    [InlineData("7/8", "7/8")]
    [InlineData("3、4", "3/4")]
    [InlineData("6/6", "4/4")]
    [InlineData("0/4", "4/4")]
    [InlineData("17/4", "4/4")]
    [InlineData("4", "4/4")]
    [InlineData("4/4/4", "4/4")]
    public void Only_bars_that_exist_are_taken(string written, string taken)
    {
        room.Enter();
        Metronome view = Metronome.Create();
        view.Show(null, Resource(), BITShowMode.BITShowMode_Player);
        InputField field = view.Object.GetAllInChildren<InputField>(true).Single(f => f.Name == "BarInput");
        field.Value = written;
        // Setting the value alone does not stand for finished typing; the event is raised by hand
        // to have the text checked.
        field.EditEnded.Raise(written);
        Assert.Equal(taken, field.Value);
        EngineObject.DestroyNow(view.Object);
    }

    static BITResource Resource() => new()
    {
        type = ResourceType.ResourceType_Metronome,
        data = new MetronomeData { tempo = 120, numerator = 4, denominator = 4, tone = 3 }
    };

    [Fact]
    public void A_lesson_starts_and_stops_it_whatever_is_tapped()
    {
        room.Enter();
        Metronome view = Metronome.Create();
        view.Show(CanvasInFront, Resource(), BITShowMode.BITShowMode_Player);
        var onsets = new Onsets();
        AudioSystem.Mixer.AddTap(onsets);
        // With false as its third argument the call must not start the clicks; the same call with
        // true does.
        view.BITPlay(default, 0, false, 1);
        room.Child.Wait(1);
        Assert.Empty(onsets.All);
        view.BITPlay(default, 0, true, 1);
        // At tempo 120 clicks fall at 0, 0.5, 1 and 1.5 seconds. Pausing at 1.9 comes just before
        // the fifth, and the second that follows would reveal any click after the pause.
        room.Child.Wait(1.9f);
        room.TakePicture("metronome 6 lesson");
        view.BITPause(null, true);
        room.Child.Wait(1);
        AudioSystem.Mixer.RemoveTap(onsets);
        Assert.Equal(4, onsets.All.Count);
        EngineObject.DestroyNow(view.Object);
    }

    static SceneObject CanvasInFront => SceneObject.FindComponent<Canvas>().Object;
}
