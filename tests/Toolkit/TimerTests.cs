using CSAppScripts;
using StageEngine;
using Xunit;

[Collection("stage")]
public class TimerTests
{
    // Period 0.5 s, a frame each 0.2 s: each period counts from the frame that fired.
    [Theory]
    [InlineData(false, 0, new[] { 0.6f })]
    [InlineData(false, 2, new[] { 0.6f, 1.2f })]
    [InlineData(false, -1, new[] { 0.6f, 1.2f, 1.8f })]
    [InlineData(true, 0, new[] { 0.6f, 1.2f, 1.8f })]
    public void A_timer_fires_as_often_as_asked(bool loop, int times, float[] expected)
    {
        using StageFixture stage = new();
        // The program has been open for a week.
        stage.Step(604800);
        double start = Time.RealNow;
        var fired = new List<float>();
        CSTimer timer = CSTimer.AddTimer(0.5f, "beat", loop, true, times)
            .OnCompleted(() => fired.Add(MathF.Round((float)(Time.RealNow - start), 3)));
        for (int i = 0; i < 9; i++) stage.Step(0.2f);
        timer.Stop();

        Assert.Equal(expected, fired);
        Assert.False(CSTimer.HasTimer("beat"));
    }

    [Fact]
    public void A_throwing_end_runs_once_and_starves_nobody()
    {
        using StageFixture stage = new() { ExpectsErrors = true };
        int broken = 0, sound = 0;
        CSTimer.AddTimer(0.1f, "broken").OnCompleted(() => { broken++; throw new InvalidOperationException(); });
        CSTimer.AddTimer(0.1f, "sound").OnCompleted(() => sound++);
        stage.Run(1);

        Assert.Equal((1, 1), (broken, sound));
    }

    [Fact]
    public void A_paused_timer_goes_on_where_it_stood()
    {
        using StageFixture stage = new();
        stage.Step();
        float progress = 0;
        CSTimer timer = CSTimer.AddTimer(1, "pause").OnUpdated(p => progress = p);
        stage.Run(0.4f);
        timer.Pause();
        stage.Run(10);
        timer.Resum();
        stage.Step();

        Assert.InRange(progress, 0.38f, 0.45f);
        timer.Stop();
    }
}
