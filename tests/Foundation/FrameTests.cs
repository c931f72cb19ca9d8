/*
 * Steps a StageFixture frame by frame and checks what depends on time: the events of CMonoMonitor,
 * the keyed delays and gradual values of CDelay, the waits of components and the life of
 * singletons. A test arms something, runs the stage for some frames or seconds, then compares a
 * log or a counter. The stage must exist before scene objects and delays are made, and its
 * disposal ends the test. Two tests at the end check pure functions for screen shapes and colours
 * and need no stage.
 */
using StageEngine;
using StgUtils;
using Xunit;

namespace Tests.Foundation;

/// <summary>
/// xunit does not run classes of one collection in parallel. That is needed here because Time,
/// CDelay and CMonoMonitor are static and a second stage would disturb them.
/// </summary>
[Collection("stage")]
public class FrameTests
{
    [Fact]
    public void TimedEventsFireAfterTheirInterval()
    {
        using StageFixture stage = new();
        int fired = 0, broken = 0;
        var owner = new SceneObject("owner");
        CMonoMonitor.UpdateEventAdd("k", 1, owner, () => fired++);
        // A step is 1/60 s, so 59 steps stay below the interval of 1 s and two more pass it.
        stage.Steps(59);
        Assert.Equal(0, fired);
        stage.Steps(2);
        Assert.Equal(1, fired);
        stage.Run(1.1f);
        Assert.Equal(2, fired);
        // The event is bound to its owner, so nothing has to remove it by hand.
        EngineObject.DestroyNow(owner);
        stage.Run(1.1f);
        Assert.Equal(2, fired);

        int sameFrame = 0;
        Action once = null;
        // Unsubscribes itself while the event is being raised, then queues work for the main
        // thread, which must still run in this same frame. The variable broken records the frame
        // in which this handler ran.
        once = () =>
            { CMonoMonitor.onUpdateEvent -= once; CMonoMonitor.ToMainTherad("now", () => sameFrame = Time.Frame); broken = Time.Frame; };
        // Subscribed before once, so its exception would keep once from running if handlers were
        // not called separately.
        CMonoMonitor.onUpdateEvent += () => throw new InvalidOperationException("broken");
        CMonoMonitor.onUpdateEvent += once;
        stage.Step();
        Assert.Equal(Time.Frame, sameFrame);
        Assert.Equal(Time.Frame, broken);
    }

    [Fact]
    public void TheBackgroundIsToldOnceAndTheEndAlways()
    {
        using StageFixture stage = new();
        List<string> heard = [];
        CMonoMonitor.RegisterAppIsBackRunEvent("owner", back => heard.Add("back " + back));
        CMonoMonitor.RegisterAppQuitEvent("owner", () => heard.Add("quit"));
        stage.Loop.Pause(true);
        // Pause has already reported the background, so losing the focus as well adds no second
        // message.
        stage.Loop.Focus(false);
        stage.Loop.Focus(true);
        stage.Loop.Quit();
        Assert.Equal(["back True", "back False", "quit"], heard);
    }

    [Fact]
    public void ADelayRepeatsAndFreesItsKey()
    {
        using StageFixture stage = new();
        List<int> counts = [];
        // The callback can be set after the call because the delay first fires in a later frame.
        // The count handed over starts at 1.
        CDelay.Delay(1, 3, "k").onDelayCallback = delay => counts.Add(delay.currLoopCount);
        stage.Run(5);
        Assert.Equal([1, 2, 3], counts);

        // The key is free: a new delay breaks nothing.
        string log = "";
        CDelay first = CDelay.Delay(1, false, "k");
        first.onDelayCallback = _ => log += "first ";
        first.onBreakCallback = _ => log += "broken ";
        // Taking the key breaks the first delay at once, before any step, and its own callback
        // then stays silent. A delay of zero frames fires in the next frame, not in this one.
        CDelay second = CDelay.DelayFrame(0, false, "k");
        int start = Time.Frame, end = 0;
        second.onDelayCallback = _ => end = Time.Frame;
        Assert.Equal("broken ", log);
        stage.Run(2);
        Assert.Equal(start + 1, end);
        Assert.Equal("broken ", log);
    }

    [Fact]
    public void ADelayThatArmsItselfAgainCanStillBeRemoved()
    {
        using StageFixture stage = new();
        int ran = 0;
        // Arms the same key again from inside the callback of the delay that is just ending.
        // Clearing the key after the callback would lose the new delay, and RemoveDelay could no
        // longer find it.
        void Arm() => CDelay.Delay(0.5f, false, "k").onDelayCallback = _ => { ran++; Arm(); };
        Arm();
        stage.Run(1.2f);
        CDelay.RemoveDelay("k");
        stage.Run(3);
        Assert.Equal(2, ran);
    }

    [Fact]
    public void ADelayWaitsForItsOwnersScreenAndEndsWithItsOwner()
    {
        using StageFixture stage = new();
        var owner = new SceneObject("owner");
        string log = "";
        CDelay delay = CDelay.Delay(0.1f, true).SetCallGo(owner, "label");
        delay.onDelayCallback = _ => log += "x";
        delay.onBreakCallback = _ => log += "|";
        // Two rounds of 0.1 s pass and 0.05 s of the third is used up. Suspending the owner keeps
        // that rest, so 0.05 s after its return is enough for the third x.
        stage.Run(0.25f);
        owner.Suspend();
        stage.Run(1);
        Assert.Equal("xx", log);
        owner.Active = true;
        stage.Run(0.05f);
        Assert.Equal("xxx", log);
        // Switching the owner off, unlike suspending it, breaks the delay for good.
        owner.Active = false;
        stage.Run(1);
        Assert.Equal("xxx|", log);
    }

    /// <summary>
    /// Writes its life-cycle calls and finished waits into one text, so that their order can be
    /// compared as a whole.
    /// </summary>
    sealed class Waiter : Component
    {
        public string Log = "";
        protected override void OnEnabled() => Log += "on ";
        protected override void OnDisabled() => Log += "off ";
        protected override void OnLeft() => Log += "left ";
        protected override void OnDestroyed() => Log += "gone ";
        public void Say(float seconds, string word) => After(seconds, () => Log += word + " ");
    }

    /// <summary>
    /// Suspending the screen gives only "off", and the waits resume when it returns. Hiding or
    /// closing adds "left", which ends them, and closing adds "gone" as well.
    /// </summary>
    [Theory]
    [InlineData("back", "on off on first under ")]
    [InlineData("hide", "on off on first under off left ")]
    [InlineData("hide under cover", "on off left ")]
    [InlineData("close", "on off on first under off left gone ")]
    [InlineData("close under cover", "on off left gone ")]
    public void AWaitRestsUnderACoverAndEndsWithItsScreen(string end, string expected)
    {
        using StageFixture stage = new();
        SceneObject screen = new("screen");
        Waiter waiter = new SceneObject("waiter").Add<Waiter>();
        // As a child of the screen the waiter is disabled and enabled along with it.
        waiter.Transform.SetParent(screen.Transform, false);
        waiter.Say(1, "first");
        stage.Run(0.9f);
        screen.Suspend();
        // Asked for while covered, so its 0.3 s start to count when the screen comes back. By then
        // "first" has 0.1 s left, which is why it is said before "under".
        waiter.Say(0.3f, "under");
        stage.Run(2);
        Assert.Equal("on off ", waiter.Log);

        // Hiding acts on the waiter itself, closing on the screen above it. In the "back" case
        // Leave is not called.
        SceneObject left = end.StartsWith("hide") ? waiter.Object : screen;
        void Leave()
        {
            if (left == screen) EngineObject.DestroyNow(screen);
            else left.Active = false;
        }
        if (end.EndsWith("under cover")) Leave();
        // A destroyed engine object compares equal to null although the variable still refers to
        // it, so this skips the case closed under cover.
        if (screen != null) screen.Active = true;
        stage.Run(0.5f);
        if (end is "hide" or "close")
        {
            // Must not appear in the log: its screen goes before the second is over.
            waiter.Say(1, "late");
            Leave();
        }
        stage.Run(2);
        Assert.Equal(expected, waiter.Log);
    }

    [Fact]
    public void AGradualStepsToItsEnd()
    {
        using StageFixture stage = new();
        List<float> values = [];
        bool ended = false;
        CDelay.FloatGradual_fixedTime(0, 10, 0.05f, (value, progress) => values.Add(value), () => ended = true);
        stage.Steps(5);
        // In 0.05 s there are three frames of 3.333 each. Values are taken in the middle of a
        // frame, hence 1.667, 5 and 8.333, and the exact end follows in a step of its own.
        Assert.Equal([1.667f, 5, 8.333f, 10], values.Select(v => MathF.Round(v, 3)));
        Assert.True(ended);

        values.Clear();
        // A speed of zero neither hangs nor divides by zero: the range is treated as one frame,
        // giving its middle and then its end.
        CDelay.FloatGradual_fixedSpeed(0, 10, 0, (value, progress) => values.Add(value));
        stage.Steps(5);
        Assert.Equal([5, 10], values);

        values.Clear();
        var owner = new SceneObject("owner");
        CDelay.FloatGradual_fixedTime(0, 10, 0.05f, (value, progress) => values.Add(value)).SetCallGo(owner);
        stage.Step();
        owner.Suspend();
        stage.Steps(5);
        Assert.Single(values);
        owner.Active = true;
        stage.Steps(5);
        Assert.Equal(10, values[^1]);
    }

    sealed class Service : StgSingleton<Service>;
    sealed class SceneService : StgNoSingleton<SceneService>;

    [Fact]
    public void ServicesAreFoundMadeAndKept()
    {
        using StageFixture stage = new();
        Service placed = new SceneObject("placed").Add<Service>();
        Assert.Same(placed, Service.Instance);
        placed.Destroy();
        // The destruction takes effect with this step. Instance then finds no Service and makes an
        // object named after the full type name.
        stage.Step();
        Assert.Equal(typeof(Service).FullName, Service.Instance.Name);

        // A stray that goes leaves the registered one alone.
        SceneService registered = SceneService.Instance;
        EngineObject.DestroyNow(new SceneObject("stray").Add<SceneService>().Object);
        stage.Step();
        Assert.Same(registered, SceneService.Instance);
        Assert.True(registered);
    }

    /// <summary>
    /// 1200 by 1920 (1.6) passes, while 1080 by 1920 (1.78) and 1200 by 2001 (1.67) do not. 1000 by
    /// 2000 passes as well, so the ratio alone does not decide.
    /// </summary>
    [Theory]
    [InlineData(1000, 2000, true)]
    [InlineData(1536, 2048, true)]
    [InlineData(1200, 1920, true)]
    [InlineData(1080, 1920, false)]
    [InlineData(1200, 2001, false)]
    public void TheShapeMakesATablet(int width, int height, bool expected)
    {
        Assert.Equal(expected, PlatformUtil.IsTabletScreen(width, height));
        Assert.Equal(expected, PlatformUtil.IsTabletScreen(height, width));
    }

    [Fact]
    public void ColoursComeFromTexts()
    {
        // Channels are divided by 256, not 255: 80 in hexadecimal is 128 and gives exactly 0.5,
        // while FF stays just below 1.
        Assert.Equal(new Color(255 / 256f, 0.5f, 0), CColor.SetColor(Color.white, "#FF8000"));
        Assert.Equal(new Color(255 / 256f, 0.5f, 0, 0.5f), CColor.SetColor(Color.white, "FF800080"));
        // Text that is not a full colour returns the colour passed in.
        Assert.All([null, "", "#FFF", " #FFFFF ", "GG0000"], text => Assert.Equal(Color.red, CColor.SetColor(Color.red, text)));
        // Letters beyond F become F in their own case, other signs become 0, and the ninth
        // character is cut off.
        Assert.Equal("012fF09A", CColor.ColorStrLimit("#12zZ!9AB"));
        // Hue -90 wraps to 270. Half saturation at full value puts the channels between 0.5 and 1,
        // with red halfway at 0.75.
        Assert.Equal(new Color(0.75f, 0.5f, 1), CColor.HSVToRGB(-90, 50, 100));
        Assert.Equal(CColor.HSVToRGB(720), CColor.HSVToRGB(-360));
    }
}
