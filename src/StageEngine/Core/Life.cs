namespace StageEngine;

/// <summary>Takes objects and components through their life: created, enabled, disabled, destroyed.</summary>
static class Life
{
    // Shared by nested calls: each works on its own stretch at the end.
    static readonly List<Component> visit = new(1024);

    /// <summary>Switches objects on together: all creation steps come before all enabled steps, parents before children.</summary>
    public static void Activate(ReadOnlySpan<SceneObject> tops)
    {
        int start = visit.Count;
        foreach (SceneObject top in tops)
            if (top.ShouldBeActive && !top.ActiveInScene) CollectOn(top);
        int end = visit.Count;
        for (int i = start; i < end; i++) Create(visit[i]);
        for (int i = start; i < end; i++)
            if (visit[i].Enabled) TurnOn(visit[i]);
        visit.RemoveRange(start, visit.Count - start);
    }

    /// <summary>Switches off. What is only covered keeps its routines and has not left.</summary>
    public static void Deactivate(SceneObject top, bool isCovered = false)
    {
        int start = visit.Count;
        CollectOff(top);
        int end = visit.Count;
        for (int i = start; i < end; i++)
        {
            if (!isCovered) Routines.StopAll(visit[i]);
            TurnOff(visit[i], isCovered);
        }
        visit.RemoveRange(start, visit.Count - start);
    }

    /// <summary>Ends what waits under a cover on or below this object.</summary>
    public static void LeaveCovered(SceneObject top)
    {
        int start = visit.Count;
        CollectPresent(top);
        int end = visit.Count;
        for (int i = start; i < end; i++)
        {
            Routines.StopAll(visit[i]);
            TurnOff(visit[i]);
        }
        visit.RemoveRange(start, visit.Count - start);
    }

    static void CollectOn(SceneObject o)
    {
        o.SetActiveInScene(true);
        foreach (Component c in o.Components)
            if (c.type.HasLife) visit.Add(c);
        Transform t = o.Transform;
        for (int i = 0; i < t.ChildCount; i++)
        {
            SceneObject child = t.Child(i).Object;
            if (child.Active && !child.ActiveInScene && !child.dying) CollectOn(child);
        }
    }

    static void CollectOff(SceneObject o)
    {
        o.SetActiveInScene(false);
        foreach (Component c in o.Components)
            if (c.on || c.firstRoutine != null) visit.Add(c);
        Transform t = o.Transform;
        for (int i = 0; i < t.ChildCount; i++)
            if (t.Child(i).Object.ActiveInScene) CollectOff(t.Child(i).Object);
    }

    static void CollectPresent(SceneObject o)
    {
        foreach (Component c in o.Components)
            if (c.present || c.firstRoutine != null) visit.Add(c);
        for (int i = 0; i < o.Transform.ChildCount; i++) CollectPresent(o.Transform.Child(i).Object);
    }

    /// <summary>A component that was just put on its object.</summary>
    public static void Begin(Component c)
    {
        if (!c.Object.ActiveInScene || !c.type.HasLife) return;
        Create(c);
        if (c.Enabled) TurnOn(c);
    }

    static void Create(Component c)
    {
        if (c.created || c.dead || !c.Object.ActiveInScene) return;
        c.created = true;
        if (c.type.Has(Steps.Created)) c.Run(Steps.Created);
    }

    public static void TurnOn(Component c)
    {
        if (c.on || c.dead || !c.created || !c.Object.ActiveInScene) return;
        c.on = c.present = true;
        StepList.Enter(c);
        if (c.type.Has(Steps.Enabled)) c.Run(Steps.Enabled);
    }

    public static void TurnOff(Component c, bool isCovered = false)
    {
        if (c.on)
        {
            c.on = false;
            StepList.Leave(c);
            if (c.type.Has(Steps.Disabled)) c.Run(Steps.Disabled);
        }
        if (isCovered || !c.present) return;
        c.present = false;
        if (c.type.Has(Steps.Left)) c.Run(Steps.Left);
    }

    /// <summary>The last step of everything below and on this object.</summary>
    public static void End(SceneObject top)
    {
        int start = visit.Count;
        CollectAll(top);
        int end = visit.Count;
        for (int i = start; i < end; i++) End(visit[i]);
        visit.RemoveRange(start, visit.Count - start);
    }

    public static void End(Component c)
    {
        if (!c.created) return;
        c.created = false;
        if (c.type.Has(Steps.Destroyed)) c.Run(Steps.Destroyed);
    }

    static void CollectAll(SceneObject o)
    {
        foreach (Component c in o.Components)
            if (c.created) visit.Add(c);
        for (int i = 0; i < o.Transform.ChildCount; i++) CollectAll(o.Transform.Child(i).Object);
    }

    /// <summary>Tells every running component that something happened to the program.</summary>
    public static void Tell(Steps step, bool flag = false)
    {
        foreach (Component c in SceneObject.FindComponents<Component>())
            if (c.type.Has(step) && c.IsRunning) c.Run(step, flag);
    }

    public static void Clear() => visit.Clear();
}
