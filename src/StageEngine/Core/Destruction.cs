/*
 * Ends scene objects, components and assets, at once through Now or later through the waiting
 * list, which Flush works off. For a scene object the order matters: the whole tree is marked
 * dying, switched off, given its destroyed steps and detached, and only then buried. The dead
 * flag, which makes an object equal null, is set at the very end, so those steps still see a
 * living object.
 */
namespace StageEngine;

static class Destruction
{
    static readonly List<(EngineObject Target, double Due)> waiting = [];

    /// <summary>
    /// Without a positive delay the due time is 0, so the next Flush takes it. A delay of 2 at time
    /// 10 gives 12.
    /// </summary>
    public static void Later(EngineObject target, float delay) => waiting.Add((target, delay > 0 ? Time.Now + delay : 0));

    public static void Flush()
    {
        // Targets added by steps that run in this loop land beyond end and wait for the next
        // Flush. With three entries of which only the first is kept, and a fourth added meanwhile,
        // RemoveRange(1, 2) leaves the first and the fourth.
        int end = waiting.Count, kept = 0;
        if (end == 0) return;
        for (int i = 0; i < end; i++)
        {
            (EngineObject target, double due) = waiting[i];
            if (target.dead) continue;
            if (due > Time.Now + Time.Slack) waiting[kept++] = (target, due);
            else Now(target);
        }
        waiting.RemoveRange(kept, end - kept);
    }

    public static void Now(EngineObject target)
    {
        if (target.dead) return;
        if (target is SceneObject o) Now(o);
        else if (target is Transform t) Platform.Log(LogKind.Error, $"The transform of '{t.Name}' can't be destroyed; destroy the object.");
        else if (target is Component c) Now(c);
        else target.Release();
    }

    static void Now(SceneObject o)
    {
        // A step of this object may ask for its destruction again; the mark ends that call here.
        if (o.dying) return;
        MarkDying(o);
        if (o.ActiveInScene) Life.Deactivate(o);
        else Life.LeaveCovered(o);
        Life.End(o);
        o.Transform.Detach();
        Bury(o);
    }

    static void Now(Component c)
    {
        if (c.dying) return;
        c.dying = true;
        Routines.StopAll(c);
        Life.TurnOff(c);
        Life.End(c);
        c.Object.Remove(c);
        c.Die();
    }

    static void MarkDying(SceneObject o)
    {
        o.dying = true;
        for (int i = 0; i < o.Transform.ChildCount; i++) MarkDying(o.Transform.Child(i).Object);
    }

    static void Bury(SceneObject o)
    {
        Transform t = o.Transform;
        // Runs backwards because Now detaches a child, which must not shift the ones still to be
        // visited.
        for (int i = t.ChildCount - 1; i >= 0; i--)
        {
            SceneObject child = t.Child(i).Object;
            // Not marked: a destroyed step put it here, and it has a life of its own to end.
            if (child.dying) Bury(child); else Now(child);
        }
        // Somebody may hold a piece of a closed screen for long; that should not keep all of it.
        t.LetGo();
        foreach (Component c in o.Components) c.Die();
        o.dead = true;
    }

    /// <summary>
    /// Marks a whole tree dead without calling any step of Life, children before their parent.
    /// </summary>
    public static void Forget(SceneObject o)
    {
        for (int i = 0; i < o.Transform.ChildCount; i++) Forget(o.Transform.Child(i).Object);
        foreach (Component c in o.Components) c.Die();
        o.dead = true;
    }

    public static void Clear() => waiting.Clear();
}
