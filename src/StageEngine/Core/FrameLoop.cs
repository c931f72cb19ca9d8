using System.Collections.Concurrent;

namespace StageEngine;

public interface IClock
{
    /// <summary>Real seconds since some fixed moment.</summary>
    double Now { get; }
}

/// <summary>
/// The one loop. A window drives it in real time, a test as fast as it can. A new
/// loop begins a new world: nothing of the one before is left.
/// </summary>
public sealed class FrameLoop
{
    static readonly ConcurrentQueue<Action> posted = new();
    readonly IClock clock;
    static int mainThread;
    double last, fixedDue;

    public FrameLoop(IClock clock)
    {
        this.clock = clock;
        last = clock.Now;
        posted.Clear();
        Time.Clear();
        Life.Clear();
        StepList.Clear();
        Routines.Clear();
        Destruction.Clear();
        Scenes.Clear();
        Platform.Clear();
        Preferences.Clear();
        RandomSource.Clear();
        AudioOutput.Device = null;
        mainThread = Environment.CurrentManagedThreadId;
        // Each area of the engine clears its own state and hangs itself into the frame, in this order.
        UiFrame.Attach(this);
        Drawing.Attach(this);
        Beginning?.Invoke();
    }

    // The steps that other areas of the engine hang into the frame.
    /// <summary>Window events and finger positions are taken over.</summary>
    public event Action Input;
    /// <summary>After the fixed steps of components, once for each.</summary>
    public event Action Physics;
    /// <summary>Pointer and UI events reach their handlers.</summary>
    public event Action Pointer;
    /// <summary>Tweens, then animators.</summary>
    public event Action Tweens;
    /// <summary>After all late-frame steps: scroll reports.</summary>
    public event Action LateUi;
    /// <summary>Layout, then all cameras and canvases.</summary>
    public event Action Draw;
    /// <summary>On top of the finished picture.</summary>
    public event Action Overlay;
    /// <summary>A new world begins: the floors above drop their static state of the one before. Subscribe once, for good.</summary>
    public static event Action Beginning;

    /// <summary>Only this thread may touch scene objects.</summary>
    public static bool OnMainThread => Environment.CurrentManagedThreadId == mainThread;
    /// <summary>From any thread: runs on the main one at the start of the next frame.</summary>
    public static void Post(Action action) => posted.Enqueue(action);

    /// <summary>Someone asked the program to end, or <see cref="Quit"/> ran.</summary>
    public bool IsOver { get; private set; }

    public void RunFrame()
    {
        double now = clock.Now;
        Time.Advance(now - last);
        last = now;

        RunPosted();
        Run(Input, nameof(Input));
        Scenes.FinishLoads();
        StepList.FirstFrame.RunFirstFrames();
        RunFixedSteps();
        Run(Pointer, nameof(Pointer));
        StepList.Frame.Run();
        Routines.Run(Pass.Frame);
        Run(Tweens, nameof(Tweens));
        StepList.LateFrame.Run();
        Run(LateUi, nameof(LateUi));
        Destruction.Flush();
        Run(Draw, nameof(Draw));
        Run(Overlay, nameof(Overlay));
        Routines.Run(Pass.EndOfFrame);
        Destruction.Flush();
        if (Platform.QuitAsked) Quit();
    }

    void RunFixedSteps()
    {
        float frame = Time.Delta;
        fixedDue += frame;
        while (fixedDue + Time.Slack >= Time.FixedDelta)
        {
            fixedDue -= Time.FixedDelta;
            Time.Delta = Time.FixedDelta;
            StepList.FixedStep.Run();
            Run(Physics, nameof(Physics));
            Routines.Run(Pass.FixedStep);
        }
        Time.Delta = frame;
    }

    static void RunPosted()
    {
        for (int left = posted.Count; left > 0 && posted.TryDequeue(out Action action); left--) Run(action, "Posted");
    }

    static void Run(Action step, string name)
    {
        if (step == null) return;
        try { step(); }
        catch (Exception e) { Platform.Log(LogKind.Exception, $"The {name} step of the frame failed: {e.GetType().Name}: {e.Message}", e); }
    }

    /// <summary>Tells every running component, then ends all scenes in the same frame.</summary>
    public void Quit()
    {
        if (IsOver) return;
        IsOver = true;
        Life.Tell(Steps.AppQuit);
        foreach (SceneState scene in SceneState.NewestFirst().ToArray())
            foreach (SceneObject root in scene.Roots.ToArray()) EngineObject.DestroyNow(root);
        Preferences.Save();
    }

    public void Pause(bool paused) => Life.Tell(Steps.AppPause, paused);
    public void Focus(bool focused) => Life.Tell(Steps.AppFocus, focused);
}
