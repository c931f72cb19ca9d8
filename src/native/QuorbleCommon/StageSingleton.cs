using StageEngine;

namespace com.quorble.common;

/// <summary>One component of its kind for the whole run, found or made on first need.</summary>
public abstract class StageSingleton<T> : Component where T : StageSingleton<T>
{
    static T _instance;

    public static T Instance
    {
        get
        {
            if (_instance == null)
            {
                _instance = SingletonObjects.FindOrMake<T>();
                KeepAcrossScenes(_instance.Object);
            }
            return _instance;
        }
    }
}

/// <summary>One component of its kind for as long as its scene lives.</summary>
public abstract class StageNormalSingleton<T> : Component where T : StageNormalSingleton<T>
{
    static T _instance;

    public static T Instance
    {
        get
        {
            if (_instance == null) _instance = SingletonObjects.FindOrMake<T>();
            return _instance;
        }
    }
}

static class SingletonObjects
{
    internal static T FindOrMake<T>() where T : Component
    {
        T found = SceneObject.FindComponent<T>();
        return found != null ? found : new SceneObject(typeof(T).FullName).Add<T>();
    }
}
