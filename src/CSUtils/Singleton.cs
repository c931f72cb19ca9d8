namespace CSUtils;

/// <summary>Base of the services that exist once and need no scene object; made on first use.</summary>
public class Singleton<T> where T : Singleton<T>, new()
{
    static T _instance;

    public static T Instance
    {
        get
        {
            if (_instance != null) return _instance;
            // Stored before its set-up, which may ask for the instance again.
            _instance = new T();
            _instance._Init();
            return _instance;
        }
    }

    public virtual void _Init() { }

    /// <summary>The next <see cref="Instance"/> makes a fresh object; this one goes on working for who still holds it.</summary>
    public virtual void _Release() => _instance = null;
}
