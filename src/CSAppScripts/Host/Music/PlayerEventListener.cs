namespace CSAppScripts;

/// <summary>Hears what the playlist player does.</summary>
public interface PlayerEventListener
{
    void OnCompletionCallback();
    void OnErrorCallback(int code, string des);
    void OnStateChangedCallback(int status);
    void OnIndexChangedCallback(int index);
}
