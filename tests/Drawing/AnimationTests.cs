/*
 * Checks clips, figures, overlap zones and the frame clock against positions and times that can be
 * worked out by hand. A test opens a StageFixture and moves time itself with Step and Run, so
 * nothing depends on the real clock. The clip tests share the small figure from NewRunner, whose
 * Listener writes down what it is told.
 */
using StageEngine;
using Xunit;

[Collection("stage")]
public class AnimationTests
{
    public sealed class Listener : Component, IOverlap
    {
        public readonly List<string> Heard = [];
        /// <summary>
        /// The "punch" clip calls this by its name as text, so renaming it would break the call
        /// without a compiler error.
        /// </summary>
        public void Note(string what) => Heard.Add(what);
        public void OnOverlapBegin(OverlapShape other) => Heard.Add("+" + other.Name);
        public void OnOverlapEnd(OverlapShape other) => Heard.Add("-" + other.Name);
    }

    /// <summary>
    /// Returned inactive, so a test can set rules and flags before the start clip begins. "run"
    /// turns the arm 90 degrees in a repeating second; "punch" moves it by 10 in half a second and
    /// passes into "run". With no mixing time the poses are exact.
    /// </summary>
    static ClipPlayer NewRunner()
    {
        var o = new SceneObject("Runner") { Active = false };
        new SceneObject("Arm").Transform.SetParent(o.Transform, false);
        var player = o.Add<ClipPlayer>();
        player.StartClip = "run";
        player.MixSeconds = 0;
        player.Clips =
        [
            new Clip
            {
                Name = "run",
                Loop = true,
                Tracks = [new ClipTrack { Part = "Arm", Ease = Ease.Linear, Turn = [new(0, 0), new(1, 90)] }],
            },
            new Clip
            {
                Name = "punch",
                Seconds = 0.5f,
                Then = "run",
                Tracks = [new ClipTrack { Part = "Arm", Ease = Ease.Linear, Move = [new(0, 0, 0), new(0.5f, 10, 0)] }],
                Calls = [new ClipCall { At = 0.25f, Method = "Note", Argument = "hit" }]
            },
        ];
        o.Add<Listener>();
        return player;
    }

    [Fact]
    public void A_clip_runs_calls_at_its_moment_and_passes_into_the_next()
    {
        using var stage = new StageFixture();
        ClipPlayer player = NewRunner();
        player.Object.Active = true;
        // The first clip has repeated for a week.
        player.Speed = 604800 * 4;
        // A quarter second at this speed is 604800 seconds of clip, a whole number of passes, so
        // "run" stands at its beginning again. A loss of precision would show in the 45 degrees
        // expected half a second later.
        stage.Step(0.25f);
        player.Speed = 1;
        List<string> ended = [];
        // Added only now, so the passes of that week are not in the list.
        player.Completed += ended.Add;
        Transform arm = player.Transform.Child(0);
        stage.Run(0.5f);
        Assert.Equal(45, arm.LocalEulerAngles.z, 0.5f);

        player.Play("punch");
        stage.Run(0.25f);
        // Another screen covers this one for a while.
        player.Object.Suspend();
        stage.Run(1);
        player.Object.Active = true;
        // The second spent suspended must not count: the punch is still halfway, at 5, and the
        // arm's turn from "run" is gone.
        Assert.Equal((5, 0), (MathF.Round(arm.LocalPosition.x), MathF.Round(arm.LocalEulerAngles.z)));
        // The punch needs 0.25 seconds more, so "run" gets the other 0.25; the next whole second
        // then completes exactly one pass.
        stage.Run(0.5f);
        Assert.Equal("run", player.Current);
        Assert.Equal(0, arm.LocalPosition.x);
        stage.Run(1);
        Assert.Equal(["punch", "run"], ended); // a repeating clip tells the end of each pass
        Assert.Equal(["hit"], player.Get<Listener>().Heard);
    }

    [Fact]
    public void Flags_choose_the_clip_also_where_false_means_now()
    {
        using var stage = new StageFixture();
        ClipPlayer player = NewRunner();
        player.Rules = [new ClipRule { Flag = "ispunch", Value = false, Clip = "punch" }];
        // Raised before the start, so the rule, which waits for false, does not apply yet.
        player.SetFlag("ispunch", true);
        player.Object.Active = true;
        stage.Step();
        Assert.Equal("run", player.Current);
        player.SetFlag("ispunch", false);
        // No step lies between, so the change must take effect within SetFlag.
        Assert.Equal("punch", player.Current);
        player.Speed = 0;
        stage.Run(1);
        Assert.Equal(0, player.NormalizedTime);
    }

    [Fact]
    public void A_figure_changes_its_look_and_tells_each_end()
    {
        using var stage = new StageFixture();
        var figure = new SceneObject("Figure", typeof(UiRect)).Add<Figure>();
        figure.StartingAnimation = "";
        figure.Data = NewRunner().Object;
        figure.Restart();
        int ends = 0;
        figure.Completed += _ => ends++;
        Assert.True(figure.SetAnimation("punch", false));
        figure.AddAnimation("run", true);
        Assert.False(figure.SetAnimation("fly", true));
        stage.Run(2.6f);
        // The punch ends at 0.5 seconds and the passes of "run" at 1.5 and 2.5, which makes three.
        // The unknown "fly" was refused and disturbed nothing.
        Assert.Equal(("run", 3), (figure.Current, ends));
    }

    [Fact]
    public void A_ball_put_back_into_its_pool_has_left_the_zone()
    {
        using var stage = new StageFixture();
        var zone = new SceneObject("Zone").Add<OverlapBox>();
        zone.Size = new Vector2(10, 2);
        zone.Transform.LocalEulerAngles = new Vector3(0, 0, 90);
        Listener ears = zone.Object.Add<Listener>();
        var ball = new SceneObject("Ball").Add<OverlapCircle>();
        ball.Radius = 1;
        // Turned by 90 degrees, the zone reaches 1 to each side and 5 up and down. The ball, of
        // radius 1, is 1.1 away, then 0.9 with its depth of 50 ignored, then about 1.27 from the
        // corner, then 0.9 from the end.
        foreach (Vector3 at in new Vector3[] { new(2.1f, 0), new(1.9f, 0, 50), new(1.9f, 5.9f), new(0, 5.9f) })
        {
            ball.Transform.Position = at;
            stage.Step();
        }
        // In from the side, out beyond the corner, in again from the end.
        Assert.Equal(["+Ball", "-Ball", "+Ball"], ears.Heard);
        ball.Object.Active = false;
        // Told at once on deactivation, without another step.
        Assert.Equal("-Ball", ears.Heard[^1]);
        Assert.Empty(zone.Touching);
    }

    [Theory]
    [InlineData(true, 20)]
    [InlineData(false, 16)]
    public void A_strip_keeps_or_drops_what_is_left_of_a_frame(bool keeps, int expected)
    {
        var clock = new FrameClock { KeepsSurplus = keeps };
        int shown = 0;
        for (int i = 0; i < 50; i++)
            if (clock.IsDue(0.02f, 0.05f)) shown++;
        // Fifty steps of 0.02 make one second, or 20 frames of 0.05. If the surplus is dropped,
        // each frame needs three whole steps, and 50 / 3 gives 16.
        Assert.Equal(expected, shown);
    }
}
