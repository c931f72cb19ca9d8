using StageEngine;

namespace CSAppScripts;

/// <summary>Tells with which objects this one's shape begins and ends to overlap.</summary>
public sealed class Colliter2DListener : Component, IOverlap
{
    public delegate void EventHandler(SceneObject other);

    public EventHandler onColliderEnter, onColliderExit, onColliderStay;
    OverlapShape shape;

    public static Colliter2DListener Get(SceneObject go)
    {
        Colliter2DListener listener = go.GetOrAdd<Colliter2DListener>();
        listener.shape = go.Get<OverlapShape>();
        return listener;
    }

    public void OnOverlapBegin(OverlapShape other) => onColliderEnter?.Invoke(other.Object);
    public void OnOverlapEnd(OverlapShape other) => onColliderExit?.Invoke(other.Object);

    protected override void OnFixedStep()
    {
        if (onColliderStay == null || shape == null) return;
        foreach (OverlapShape other in shape.Touching.ToArray()) onColliderStay(other.Object);
    }
}
