/*
 * Plays tweens on a stepped StageFixture and checks what they write and when they report. Entries
 * of Lives pair a script with the story it must leave: Lives_as_promised looks one up by name,
 * runs it on a fresh target, adds the target's final x to the log and compares the words joined by
 * spaces. The last word of a story is therefore that x. Two further tests stand apart: one
 * measures allocation while tweens run, the other samples the ease curves.
 */
using System.Globalization;
using StageEngine;
using Xunit;

namespace UI;

/// <summary>
/// Shares its collection name with WidgetTests, so xUnit does not run the two classes side by side;
/// tweens, touches and keys are reached through static calls.
/// </summary>
[Collection("stage")]
public class TweenTests
{
    static readonly Dictionary<string, (Action<StageFixture, SceneObject, List<string>> Play, string Story)> Lives = new()
    {
        ["the start is read when the delay is over"] = ((stage, o, log) =>
        {
            // The run lasts 1 s, of which 0.5 s is delay, so the move is half done: from 5 to 10
            // that is 7.5. A start read in the call would give 5.
            Tween.MoveLocal(o.Transform, new(10, 0), 1).SetDelay(0.5f).SetEase(Ease.Linear);
            stage.Run(0.25f);
            o.Transform.LocalPosition = new(5, 0);
            stage.Run(0.75f);
        }, "7.5"),
        ["from shows its start at once and ends where it stood"] = ((stage, o, log) =>
        {
            o.Transform.LocalPosition = new(3, 0);
            Tween.MoveLocal(o.Transform, new(10, 0), 0.5f).From();
            log.Add(X(o));
            stage.Run(1);
        }, "10 3"),
        ["two on one property both write, the later one last"] = ((stage, o, log) =>
        {
            Tween.MoveLocal(o.Transform, new(10, 0), 1).OnEnd(() => log.Add("first"));
            Tween.MoveLocal(o.Transform, new(20, 0), 1).OnEnd(() => log.Add("second"));
            stage.Run(1.1f);
        }, "first second 20"),
        ["runs on a switched-off object, the end after the exact value, never in the call"] = ((stage, o, log) =>
        {
            o.Active = false;
            Tween.MoveLocal(o.Transform, new(0.1f, 0), 0).OnEnd(() => log.Add("end at " + X(o)));
            log.Add("made");
            stage.Steps(2);
        }, "made end at 0.1 0.1"),
        ["dies silently with its target, and an end that destroys the target harms nobody"] = ((stage, o, log) =>
        {
            SceneObject other = new("Other");
            Tween.Scale(other.Transform, 2, 0.1f).OnEnd(() => EngineObject.DestroyNow(other));
            Tween.MoveLocal(other.Transform, new(1, 0), 0.5f).OnEnd(() => log.Add("lost"));
            stage.Run(1);
            log.Add(Tween.Running(other.Transform).ToString());
        }, "False 0"),
        ["complete writes the end and tells, kill leaves the value and does not"] = ((stage, o, log) =>
        {
            Tween.MoveLocal(o.Transform, new(10, 0), 1).OnEnd(() => log.Add("completed"));
            stage.Step();
            // Complete runs OnEnd before it returns, so "completed" is in the log before this line
            // adds the count and x.
            log.Add(Tween.Complete(o.Transform) + " " + X(o));
            Tween killed = Tween.MoveLocal(o.Transform, new(20, 0), 1).SetEase(Ease.Linear).OnEnd(() => log.Add("wrong"));
            stage.Run(0.5f);
            Tween.Kill(o);
            // Half of the way from 10 to 20 is 15. Completing the killed tween must neither move
            // the object nor log "wrong".
            killed.Complete();
            stage.Run(1);
        }, "completed 1 10 15"),
        ["an endless one goes back to its start when completed"] = ((stage, o, log) =>
        {
            Tween.MoveLocal(o.Transform, new(10, 0), 1).Loops(-1, LoopKind.ThereAndBack).SetId("swing");
            stage.Run(2.3f);
            Tween.Complete("swing");
        }, "0"),
        ["an endless one keeps its pace after a week"] = ((stage, o, log) =>
        {
            Tween.MoveLocal(o.Transform, new(10, 0), 1).Loops(-1, LoopKind.ThereAndBack).SetEase(Ease.Linear).Unscaled();
            // A week is an even number of 1 s legs, so the 1.25 s after it are one leg out and a
            // quarter back: 7.5. A float near 604800 has gaps of 0.0625, too coarse to add up
            // frames of 1/60 s.
            stage.Step(604800);
            stage.Run(1.25f);
        }, "7.5"),
        ["two loops there and back end at the start, two turns by 360 turn on"] = ((stage, o, log) =>
        {
            Tween.MoveLocal(o.Transform, new(10, 0), 0.5f).Loops(2, LoopKind.ThereAndBack);
            Tween.Rotate(o.Transform, new(0, 0, -360), 1).By().Loops(-1).SetEase(Ease.Linear);
            stage.Run(1.25f);
            log.Add(MathF.Round(o.Transform.LocalEulerAngles.z).ToString(CultureInfo.InvariantCulture));
        }, "270 0"),
        ["a sequence plays its parts in turn, again in each loop"] = ((stage, o, log) =>
        {
            // One loop takes 0.2 + 0.1 + 0.2 = 0.5 s, as the joined scale runs beside the second
            // move; both loops fit into the 1.1 s.
            new TweenSequence().Append(Tween.MoveLocal(o.Transform, new(10, 0), 0.2f).OnEnd(() => log.Add("there " + X(o))))
                .Wait(0.1f).Call(() => log.Add("call"))
                .Append(Tween.MoveLocal(o.Transform, new(4, 0), 0.2f)).Join(Tween.Scale(o.Transform, 3, 0.1f))
                .Loops(2).OnEnd(() => log.Add("end"));
            stage.Run(1.1f);
            log.Add(o.Transform.LocalScale.x.ToString(CultureInfo.InvariantCulture));
        }, "there 10 call there 10 call end 3 4"),
        ["a shake and a punch end where they began"] = ((stage, o, log) =>
        {
            Tween.ShakePosition(o.Transform, 0.3f, new(20, 20)).OnEnd(() => log.Add("still"));
            Tween.PunchScale(o.Transform, new(0.1f, 0.1f), 0.2f, 1);
            stage.Run(0.05f);
            log.Add(o.Transform.LocalPosition == Vector3.zero || o.Transform.LocalScale == Vector3.one ? "stiff" : "moves");
            stage.Run(0.3f);
            log.Add(o.Transform.LocalScale.ToString());
        }, "moves still (1.00, 1.00, 1.00) 0"),
    };

    public static IEnumerable<object[]> Names => Lives.Keys.Select(name => new object[] { name });

    /// <summary>
    /// Rounding hides float noise such as 0.1f carries, and the invariant culture keeps the point
    /// in "7.5" on any machine.
    /// </summary>
    static string X(SceneObject o) => MathF.Round(o.Transform.LocalPosition.x, 3).ToString(CultureInfo.InvariantCulture);

    [Theory, MemberData(nameof(Names))]
    public void Lives_as_promised(string name)
    {
        using StageFixture stage = new();
        SceneObject o = new("Target");
        List<string> log = [];
        Lives[name].Play(stage, o, log);
        log.Add(X(o));
        Assert.Equal(Lives[name].Story, string.Join(" ", log));
    }

    [Fact]
    public void Two_hundred_running_ones_allocate_nothing()
    {
        using StageFixture stage = new();
        Image[] images = [.. Enumerable.Range(0, 50).Select(_ => new SceneObject("Image", typeof(Image)).Get<Image>())];
        foreach (Image image in images)
        {
            // Four tweens on 50 images make the 200. The two without loops must outlast all 90
            // steps, or fewer would be measured.
            Tween.MoveAnchored(image.Rect, new(100, 50), 100).Loops(-1);
            Tween.Fade(image, 0, 2).Loops(-1, LoopKind.ThereAndBack);
            Tween.Rotate(image.Rect, new(0, 0, 90), 100);
            Tween.Scale(image.Rect, 2, 100).SetEase(Ease.OutBack);
        }
        // Steps taken before the first reading keep one-time allocations, such as growing lists,
        // out of the measurement.
        stage.Steps(30);
        long before = GC.GetAllocatedBytesForCurrentThread();
        stage.Steps(60);
        Assert.Equal(0, GC.GetAllocatedBytesForCurrentThread() - before);
    }

    [Fact]
    public void Every_ease_runs_from_nothing_to_all_without_a_jump()
    {
        foreach (Ease ease in Enum.GetValues<Ease>())
        {
            float last = Easing.At(ease, 0);
            Assert.Equal(0, last);
            for (int i = 1; i <= 1000; i++)
            {
                float now = Easing.At(ease, i / 1000f);
                // The absolute difference lets a curve overshoot or turn back; what fails is a
                // change of 0.05 or more within a thousandth of the time.
                Assert.True(MathF.Abs(now - last) < 0.05f, $"{ease} jumps from {last} to {now} at {i / 1000f}");
                last = now;
            }
            Assert.Equal(1, last);
        }
    }
}
