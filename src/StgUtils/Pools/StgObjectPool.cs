using CSUtils;
using StageEngine;

namespace StgUtils;

/// <summary>
/// A pool whose owner parks free scene objects under one parent. The parent
/// goes with its scene and comes again when asked for.
/// </summary>
public class StgObjectPool<TKey, TObj> : CObjectPool<TKey, TObj>
{
    Transform _poolParent;

    public Transform poolParent
    {
        get => _poolParent != null ? _poolParent : _poolParent = new SceneObject(typeof(TObj).Name + ".poolParent").Transform;
        set => _poolParent = value;
    }

    public override void Clear()
    {
        base.Clear();
        if (_poolParent != null) CObject.DestroyImmediate(_poolParent.Object);
    }
}

public class StgWeObjectPool<TKey, TValue> : CWeObjectPool<TKey, TValue> where TValue : class
{
    Transform _poolParent;

    public Transform poolParent =>
        _poolParent != null ? _poolParent : _poolParent = new SceneObject(typeof(TValue).Name + ".poolParent").Transform;

    public override void Clear()
    {
        base.Clear();
        if (_poolParent != null) CObject.DestroyImmediate(_poolParent.Object);
    }
}
