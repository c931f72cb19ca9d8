/*
 * Adds a handler to the scene manager's open event: in state 1 it stops and frees AI audio that is
 * playing, in state 2 it logs the scene's name.
 */
using CSAppScripts;
using CSUtils;
using StgComm;

namespace CSAdapter;

/// <summary>What else happens when a screen opens.</summary>
public static class AISceneManagerAdapter
{
    const int IsAsked = 1, IsLoading = 2;

    public static void _Init() => CSceneManager.onOpenSceneEvent += (state, sceneName, _) =>
    {
        if (state == IsAsked && AIAudioPlayer.IsPlaying())
        {
            AIAudioPlayer.Stop();
            AIAudioPlayer.Free();
            CEventManager.Instance.Send("RefreshPlayState");
        }
        if (state == IsLoading) LuaManager.StackLog("", "CSceneManager.加载场景...." + sceneName, true);
    };
}
