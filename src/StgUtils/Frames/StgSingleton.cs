using CSUtils;
using StageEngine;

namespace StgUtils;

/// <summary>Base of the services that are components and live as long as the program. One placed in a scene is adopted.</summary>
public abstract class StgSingleton<T> : Component where T : StgSingleton<T>
{
    static T _instance;

    public static T Instance
    {
        get
        {
            if (_instance != null) return _instance;
            _instance = SceneObject.FindComponent<T>();
            // The creation step of a new one may ask for the instance and find it already.
            if (_instance == null) _instance = new SceneObject(typeof(T).FullName).Add<T>();
            KeepAcrossScenes(_instance.Object);
            return _instance;
        }
    }

    /// <summary>Ends the registered one, also when called on a stray.</summary>
    public void Destroy()
    {
        if (this == null || _instance == null) return;
        _SubDestroy();
        Destroy(_instance.Object);
        _instance = null;
    }

    protected virtual void _SubDestroy() { }
}

/// <summary>Base of the services that are components and go with their scene.</summary>
public abstract class StgNoSingleton<T> : Component where T : StgNoSingleton<T>
{
    static T _instance;

    public string __tag { get; set; }

    public static T Instance
    {
        get
        {
            if (_instance != null) return _instance;
            _instance = SceneObject.FindComponent<T>();
            if (_instance != null) return _instance;
            _instance = new SceneObject().Add<T>();
            _instance.__tag = typeof(T).Name;
            return _instance;
        }
    }

    public virtual void Release()
    {
        if (this == null || _instance == null) return;
        Destroy(Object);
        _instance = null;
    }

    protected virtual void _SubDestroy() { }

    protected override void OnDestroyed()
    {
        // Scenes lie on a stack: one that goes leaves the service of the scene below alone.
        if (ReferenceEquals(_instance, this))
        {
            _SubDestroy();
            Destroy(Object);
            _instance = null;
        }
        CLog.i(string.IsNullOrEmpty(__tag) ? typeof(T).Name : __tag, "StgNoSingleton.OnDestroy()..删除对象.....");
    }
}

/// <summary>Runs the routines of code that has no component of its own.</summary>
public sealed class CMono : Component
{
    static Component _mono;
    public static Component mono => _mono != null ? _mono : _mono = New<CMono>("StgTools.Mono");

    /// <summary>An object that no scene change touches, with one component.</summary>
    internal static T New<T>(string name) where T : Component
    {
        var o = new SceneObject(name);
        KeepAcrossScenes(o);
        return o.Add<T>();
    }
}
