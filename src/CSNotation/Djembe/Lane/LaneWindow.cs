using StageEngine;

namespace CSNotation;

/// <summary>The objects of one kind that exist near the visible part of the drum lane.</summary>
public sealed class LaneWindow(Func<int, SceneObject> build, Action<SceneObject> recycle) : StripWindow
{
    readonly Dictionary<int, SceneObject> built = [];

    /// <summary>Null when it is out of view or has been taken away.</summary>
    public SceneObject Find(int index) => built.GetValueOrDefault(index);

    /// <summary>Before it leaves the window, as a beat that was played does.</summary>
    public void TakeAway(int index) => Remove(index);

    protected override void Add(int index) => built[index] = build(index);

    protected override void Remove(int index)
    {
        if (built.Remove(index, out SceneObject obj)) recycle(obj);
    }
}
