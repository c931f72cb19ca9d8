/*
 * Passes overlap and contact events of one object on to settable delegates: the onCollider ones
 * come from overlaps, the onCollision ones from contacts. Begin and end go out as they arrive,
 * while the stay of an overlap is polled in each fixed step.
 */
using StageEngine;

namespace CSAppScripts;

/// <summary>Tells with which objects this one's shape overlaps, and which its body touches.</summary>
public sealed class Colliter2DListener : Component, IOverlap, IContact
{
    public delegate void EventHandler(SceneObject other);

    public EventHandler onCollisionEnter, onCollisionExit, onCollisionStay;
    public EventHandler onColliderEnter, onColliderExit, onColliderStay;
    OverlapShape shape;

    public static Colliter2DListener Get(SceneObject go)
    {
        Colliter2DListener listener = go.GetOrAdd<Colliter2DListener>();
        listener.shape = go.Get<OverlapShape>();
        return listener;
    }

    public void OnContact(SceneObject other, ContactPhase phase) =>
        (phase switch
        {
            ContactPhase.Began => onCollisionEnter,
            ContactPhase.Stays => onCollisionStay,
            _ => onCollisionExit,
        })?.Invoke(other);

    public void OnOverlapBegin(OverlapShape other) => onColliderEnter?.Invoke(other.Object);
    public void OnOverlapEnd(OverlapShape other) => onColliderExit?.Invoke(other.Object);

    protected override void OnFixedStep()
    {
        // Get alone sets the shape, so without that call no overlap stays are told.
        if (onColliderStay == null || shape == null) return;
        // A copy is walked, so a handler may change the touching set meanwhile.
        foreach (OverlapShape other in shape.Touching.ToArray()) onColliderStay(other.Object);
    }
}
