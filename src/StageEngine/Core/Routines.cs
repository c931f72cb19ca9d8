using System.Collections;

namespace StageEngine;

/// <summary>Something that a routine may yield to go on when it is done.</summary>
public interface IWaitable { bool IsDone { get; } }

/// <summary>
/// What a routine may yield; null is the next frame. Another routine, more steps or any <see cref="IWaitable"/> work too.
/// </summary>
public static class Wait
{
    internal sealed class ForSeconds(float seconds) { public readonly float Value = seconds; }
    internal sealed class ForCondition(Func<bool> condition) { public readonly Func<bool> Condition = condition; }

    public static object NextFrame => null;
    /// <summary>Game seconds; 0 is the next frame.</summary>
    public static object Seconds(float seconds) => new ForSeconds(seconds);
    /// <summary>Still this frame, after drawing: the pixels can be read.</summary>
    public static object EndOfFrame { get; } = new();
    public static object FixedStep { get; } = new();
    /// <summary>Asked once a frame, from the next one on.</summary>
    public static object Until(Func<bool> condition) => new ForCondition(condition);
}

/// <summary>A running sequence of steps.</summary>
public sealed class Routine : IWaitable
{
    internal IEnumerator steps;
    internal Component host;
    internal Routine nextOfHost;
    internal string name;
    /// <summary>What it calls, if it is a plain wait.</summary>
    internal Action then;
    internal Pass pass;
    internal object waitingFor;
    /// <summary>Steps that it yielded; they end with it.</summary>
    internal Routine inner;
    internal double due;
    /// <summary>The pass of that kind in which it began to wait; it resumes in a later one.</summary>
    internal int since;
    public bool IsDone { get; internal set; }
}

enum Pass { Frame, FixedStep, EndOfFrame }

static class Routines
{
    // In the order of their start. Finished ones leave an empty place until the next pass.
    static readonly List<Routine> all = [];
    static readonly int[] passes = new int[3];
    static readonly int[] waiting = new int[3];

    public static Routine Start(Component host, IEnumerator steps, string name)
    {
        ArgumentNullException.ThrowIfNull(steps);
        if (!host.IsPresent)
        {
            Platform.Log(LogKind.Error, $"A routine can't start on '{host.Name}', which is switched off.");
            return null;
        }
        Routine r = new() { host = host, steps = steps, name = name, nextOfHost = host.firstRoutine };
        host.firstRoutine = r;
        all.Add(r);
        if (!IsSuspended(host)) Advance(r);
        return r;
    }

    static bool IsSuspended(Component host) => host.IsResting || !host.Object.ActiveInScene;

    /// <summary>Null on what is hidden.</summary>
    public static Routine Call(Component host, float seconds, Action then, bool isRepeated)
    {
        if (!host.IsPresent) return null;
        Routine r = Start(host, Steps(), null);
        r.then = then;
        return r;

        IEnumerator Steps()
        {
            do
            {
                yield return Wait.Seconds(seconds);
                then();
            }
            while (isRepeated);
        }
    }

    public static void Stop(Routine r)
    {
        if (r == null || r.IsDone) return;
        r.IsDone = true;
        Stop(r.inner);
        if (ReferenceEquals(r.host.firstRoutine, r)) r.host.firstRoutine = r.nextOfHost;
        else
            for (Routine other = r.host.firstRoutine; other != null; other = other.nextOfHost)
                if (ReferenceEquals(other.nextOfHost, r)) { other.nextOfHost = r.nextOfHost; break; }
    }

    public static void Stop(Component host, Func<Routine, bool> which)
    {
        for (Routine r = host.firstRoutine; r != null; r = r.nextOfHost)
            if (which(r)) Stop(r);
    }

    public static void StopAll(Component host)
    {
        for (Routine r = host.firstRoutine; r != null; r = r.nextOfHost) r.IsDone = true;
        host.firstRoutine = null;
    }

    /// <summary>Resumes whatever is due in this pass, in the order of the starts.</summary>
    public static void Run(Pass pass)
    {
        int now = pass == Pass.Frame ? Time.Frame : ++passes[(int)pass], end = all.Count, kept = 0;
        if (pass != Pass.Frame && waiting[(int)pass] == 0) return;
        waiting[(int)pass] = 0;
        for (int i = 0; i < end; i++)
        {
            Routine r = all[i];
            if (r.IsDone) continue;
            bool isSuspended = IsSuspended(r.host);
            if (isSuspended && pass == Pass.Frame) r.due += Time.Delta;
            if (r.pass == pass)
            {
                if (!isSuspended && r.since < now && IsDue(r)) Advance(r);
                else waiting[(int)pass]++;
            }
            if (!r.IsDone) all[kept++] = r;
        }
        all.RemoveRange(kept, end - kept);
    }

    static bool IsDue(Routine r)
    {
        if (r.pass != Pass.Frame) return true;
        if (Time.Now + Time.Slack < r.due) return false;
        if (r.waitingFor is IWaitable w) return w.IsDone;
        if (r.waitingFor is not Wait.ForCondition c) return true;
        try { return c.Condition(); }
        catch (Exception e)
        {
            Report(r, e);
            Stop(r);
            return false;
        }
    }

    static void Advance(Routine r)
    {
        bool more = false;
        try { more = r.steps.MoveNext(); }
        catch (Exception e) { Report(r, e); }
        // Whoever stops its own routine runs on to its next wait, and no further.
        if (r.IsDone) return;
        if (!more) { Stop(r); return; }

        object wait = r.steps.Current;
        r.due = 0;
        r.waitingFor = null;
        r.pass = Pass.Frame;
        if (ReferenceEquals(wait, Wait.EndOfFrame)) r.pass = Pass.EndOfFrame;
        else if (ReferenceEquals(wait, Wait.FixedStep)) r.pass = Pass.FixedStep;
        else if (wait is Wait.ForSeconds s) r.due = Time.Now + s.Value;
        else if (wait is IEnumerator steps) r.waitingFor = r.inner = Start(r.host, steps, null);
        else r.waitingFor = wait;
        r.since = r.pass == Pass.Frame ? Time.Frame : passes[(int)r.pass];
        waiting[(int)r.pass]++;
    }

    static void Report(Routine r, Exception e) =>
        Platform.Log(LogKind.Exception,
            $"A routine of {r.host.GetType().Name} on '{r.host.Name}' ended early: {e.GetType().Name}: {e.Message}", e);

    public static void Clear()
    {
        all.Clear();
        Array.Clear(passes);
        Array.Clear(waiting);
    }
}
