using MusicEngine.Audio;
using StageEngine;
using Xunit;

/// <summary>
/// Whoever touches what the process has only once (scenes, sound, scores, log, settings, preferences) carries
/// <c>[Collection("stage")]</c>: these classes run one after another.
/// All others run side by side before them, and keep to objects of their own.
/// </summary>
/// <remarks>
/// A test in "stage" begins a new world: a <see cref="StageFixture"/>, or what is built on one. That clears what the test before left.
/// So static fields of the program are reset in <see cref="FrameLoop.Beginning"/>;
/// one that is not shows up as a test that fails only after others.
/// </remarks>
[CollectionDefinition("stage", DisableParallelization = true)]
public sealed class StageCollection;

/// <summary>
/// A fresh world with a made clock: <c>using StageFixture stage = new(); ... stage.Run(0.5f);</c>
/// An exception that the engine logs fails the test, unless the test expects errors.
/// </summary>
public sealed class StageFixture : IDisposable, IClock
{
    public const float Frame = 1 / 60f;

    public FrameLoop Loop { get; }
    public double Now { get; private set; }
    /// <summary>Set it before causing errors on purpose; they gather in <see cref="Errors"/>.</summary>
    public bool ExpectsErrors { get; set; }
    /// <summary>Everything logged as an error or exception, with its stack.</summary>
    public List<string> Errors { get; } = [];

    public StageFixture()
    {
        Platform.Logged += Listen;
        Loop = new FrameLoop(this);
        RandomSource.Seed(1);
    }

    void Listen(string text, Func<string> stack, LogKind kind)
    {
        if (kind is LogKind.Error or LogKind.Exception) lock (Errors) Errors.Add($"{kind}: {text}\n{stack()}");
    }

    /// <summary>One frame that takes so many seconds.</summary>
    public void Step(float seconds = Frame)
    {
        Now += seconds;
        Loop.RunFrame();
        lock (Errors)
            if (!ExpectsErrors && Errors.Find(e => e.StartsWith("Exception")) is { } error) Assert.Fail(error);
    }

    public void Steps(int frames)
    {
        for (int i = 0; i < frames; i++) Step();
    }

    /// <summary>As many frames as that time takes at 60 a second.</summary>
    public void Run(float seconds) => Steps((int)MathF.Round(seconds / Frame));

    /// <summary>The same, while the sound card plays and listens in step.</summary>
    public void Run(double seconds, ManualAudioDevice device)
    {
        for (int i = (int)Math.Round(seconds / Frame); i > 0; i--)
        {
            device.Advance(Frame);
            Step();
        }
    }

    /// <summary>Frames until the condition holds; fails after so many seconds of game time.</summary>
    public void RunUntil(Func<bool> condition, float atMost = 10)
    {
        for (float t = 0; !condition(); t += Frame)
        {
            Assert.True(t < atMost, $"Still waiting after {atMost} seconds of game time.");
            Step();
        }
    }

    public void Dispose()
    {
        Loop.Quit();
        Platform.Logged -= Listen;
    }
}
