using StageEngine;

namespace CSNotation;

/// <summary>The free beat bars of the drum lane.</summary>
public sealed class DrumObjectPool : LanePool
{
    public int maxPoolNum = 40;

    [NotCopied] readonly Queue<SceneObject> objPool = [];

    /// <summary>The one that was created last.</summary>
    public static DrumObjectPool GetInstance { get; private set; }

    protected override void OnCreated() => GetInstance = this;

    /// <summary>The caller gives it its parent.</summary>
    public SceneObject GetObj(SceneObject template) => OldestOrNew(objPool, template);
    public void RecycleObject(SceneObject obj) => Store(objPool, obj);
    public void ResetPool() => Prepare(objPool, "BeatItem", maxPoolNum);
    public void Empty() => DestroyAll(objPool);
}
