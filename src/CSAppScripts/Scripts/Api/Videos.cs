using StageEngine;
using StgUtils;

namespace CSAppScripts.ScriptApi;

public static class Videos
{
    /// <summary>
    /// Shows a video over the node. The function is called once: at the end, when the user leaves, or when it can't be played.
    /// </summary>
    public static void play(SceneObject parent, string url, LuaFunction ended)
    {
        bool isTold = false;
        void Tell()
        {
            if (isTold) return;
            isTold = true;
            ended?.Run();
        }
        bool isThere = WebCall.IsWebAddress(url) || File.Exists(url);
        if (!isThere)
        {
            Tween.Delay(0, Tell);
            return;
        }
        CSVideoPlayer player = CSVideoPlayer.GetInstance(parent.Transform);
        player.parameter.videoAdapt = EVideoAdapt.e1_longSideAdapt;
        player.Play(url, "", (state, _) =>
        {
            if (state is EVideoPlayerState.e05_quit or EVideoPlayerState.e10_playEnd or EVideoPlayerState.e12_error) Tell();
        });
    }
}
