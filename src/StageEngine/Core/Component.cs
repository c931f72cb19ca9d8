using System.Collections;

namespace StageEngine;

/// <summary>A piece of behaviour on a scene object. Only the steps that a class overrides cost anything.</summary>
public abstract class Component : EngineObject
{
    internal readonly ComponentType type;
    internal StepPlaces places;
    /// <summary>The creation step ran.</summary>
    internal bool created;
    /// <summary>The enabled step ran, and no disabled step since.</summary>
    internal bool on;
    /// <summary>The enabled step ran, and no left step since: it runs, or waits under a cover.</summary>
    internal bool present;
    /// <summary>The first-frame step ran, or there is none.</summary>
    internal bool started;
    internal bool dying;
    internal Routine firstRoutine;
    bool enabled = true;

    protected Component()
    {
        type = ComponentType.Of(GetType());
        started = !type.Has(Steps.FirstFrame);
    }

    public SceneObject Object { get; internal set; }
    public Transform Transform => Object.Transform;
    public UiRect Rect => Object.Transform as UiRect;
    public override string Name { get => Object is null ? "" : Object.Name; set => Object.Name = value; }
    public override bool IsAsset { get => Object is not null && Object.IsAsset; set { } }

    public bool Enabled
    {
        get => enabled;
        set
        {
            if (enabled == value) return;
            enabled = value;
            if (Object is null || dead) return;
            if (value) Life.TurnOn(this); else Life.TurnOff(this);
        }
    }

    /// <summary>Enabled, and its object active in the scene.</summary>
    public bool IsRunning => enabled && !dead && Object is not null && Object.ActiveInScene;

    /// <summary>Its waits and routines stand still, as under a cover, while the object stays on show.</summary>
    protected internal bool IsResting { get; set; }

    /// <summary>Its object is on show, or only another screen keeps it from being so.</summary>
    public bool IsPresent => !dead && Object is not null && (Object.ActiveInScene || Object.IsCovered);

    public T Get<T>() where T : class => Object.Get<T>();

    /// <summary>Once, when the object is first active. Inside the call that adds, copies or activates it.</summary>
    protected virtual void OnCreated() { }
    /// <summary>Each time the component begins to run.</summary>
    protected virtual void OnEnabled() { }
    /// <summary>
    /// Once, before the first per-frame step; never in the call that activated the
    /// object, so its owner can hand over data first.
    /// </summary>
    protected virtual void OnFirstFrame() { }
    protected virtual void OnFixedStep() { }
    protected virtual void OnFrame() { }
    protected virtual void OnLateFrame() { }
    /// <summary>Each time it ceases to run, also when another screen covers its own.</summary>
    protected virtual void OnDisabled() { }
    /// <summary>
    /// Switched off, hidden or closed, and not merely covered; also when that
    /// happens under the cover. Follows the disabled step.
    /// </summary>
    protected virtual void OnLeft() { }
    /// <summary>Once, if the component was ever created. It still counts as alive here.</summary>
    protected virtual void OnDestroyed() { }
    protected virtual void OnAppPause(bool paused) { }
    protected virtual void OnAppFocus(bool focused) { }
    protected virtual void OnAppQuit() { }
    /// <summary>After a copy took over the public members, before any other step. The source may be at any point of its life.</summary>
    protected virtual void OnCopied(Component source) { }

    internal virtual void Die()
    {
        dead = true;
        type.LeaveOwnPlaces(this);
    }

    internal void Run(Steps step, bool flag = false)
    {
        try
        {
            switch (step)
            {
                case Steps.Created: OnCreated(); break;
                case Steps.Enabled: OnEnabled(); break;
                case Steps.FirstFrame: OnFirstFrame(); break;
                case Steps.Disabled: OnDisabled(); break;
                case Steps.Left: OnLeft(); break;
                case Steps.Destroyed: OnDestroyed(); break;
                case Steps.AppPause: OnAppPause(flag); break;
                case Steps.AppFocus: OnAppFocus(flag); break;
                case Steps.AppQuit: OnAppQuit(); break;
            }
        }
        catch (Exception e) { Report(step, e); }
    }
    // Called for thousands a frame: their list catches what they throw.
    internal void RunFrame() => OnFrame();
    internal void RunLateFrame() => OnLateFrame();
    internal void RunFixedStep() => OnFixedStep();
    internal void TakeOver(Component source) => OnCopied(source);
    internal void Report(Steps step, Exception e) =>
        Platform.Log(LogKind.Exception, $"{GetType().Name} on '{Name}' failed in On{step}: {e.GetType().Name}: {e.Message}", e);

    /// <summary>
    /// After so many game seconds, of which those under a cover don't count. Dropped when the object is hidden or its screen closed;
    /// null when it is so already.
    /// </summary>
    public Routine After(float seconds, Action then) => Routines.Call(this, seconds, then, isRepeated: false);
    /// <summary>At once, or as soon as no other screen covers it. Dropped when it is hidden or its screen closed.</summary>
    public void WhenInFront(Action then)
    {
        if (!IsPresent) return;
        if (Object.ActiveInScene) then();
        else After(0, then);
    }
    /// <summary>The same again and again, until it is dropped.</summary>
    public Routine Every(float seconds, Action then) => Routines.Call(this, seconds, then, isRepeated: true);
    /// <summary>Drops the waits for this method, or all of them. Other routines go on.</summary>
    public void DropWaits(Action then = null) =>
        Routines.Stop(this, r => r.then != null && (then == null || r.then == then));

    /// <summary>
    /// Runs at once up to the first wait; on a covered screen it begins when that is back. Waits under a cover, and ends when the
    /// object is switched off or destroyed. Steps that were stopped go on from where they stood.
    /// </summary>
    public Routine StartRoutine(IEnumerator steps, string name = null) => Routines.Start(this, steps, name);
    public void StopRoutine(Routine routine) => Routines.Stop(routine);
    public void StopRoutines(string name) => Routines.Stop(this, r => r.name == name);
    public void StopAllRoutines() => Routines.StopAll(this);
}

/// <summary>
/// These components are added first where they are missing. A kind of
/// <see cref="StageEngine.Transform"/> takes the plain one's place.
/// </summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class RequiresAttribute(params Type[] types) : Attribute
{
    public Type[] Types { get; } = types;
}

/// <summary>
/// A member that templates may set or bind although it is not public; copies take it over too.
/// On a class or struct of plain data: templates may write it inside a component, and each copy gets its own.
/// </summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property | AttributeTargets.Method
    | AttributeTargets.Class | AttributeTargets.Struct)]
public sealed class TemplateFieldAttribute : Attribute;

/// <summary>A public member that follows from others, or belongs to the moment: copies leave it alone.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class NotCopiedAttribute : Attribute;
