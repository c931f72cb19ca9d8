/*
 * Shows and speaks a scene's explanation, then hands control back through a callback. Init must
 * run first, since Open and Clear both use root.
 */
namespace CrossTheRiver;

/// <summary>Plays a scene's explanation: by itself once for each kind of scene, and whenever the child asks.</summary>
public sealed class CrossTheRiverTips
{
    readonly Dictionary<EGameType, string> alreadyPlayGameTypeDic = [];
    UiRect root;

    public void Init(UiRect root)
    {
        this.root = root;
        Clear();
    }

    public void Open(CrossTheRiverScene scene, bool isClick, Action callback)
    {
        // An automatic call is recorded under its game type; a second one calls back at once
        // without sound. A click skips this test and records nothing.
        if (!isClick && !alreadyPlayGameTypeDic.TryAdd(scene.gameType, scene.tipsMp3Path))
        {
            callback?.Invoke();
            return;
        }
        if (!isClick) root.Object.Active = true;
        AudioManager.Instance.StopMp3();
        AudioManager.Instance.PlayMp3(CrossTheRiverData.LocalPath(scene.tipsMp3Path), null, End);

        void End()
        {
            if (root == null) return;
            Clear();
            callback?.Invoke();
        }
    }

    public void Clear() => root.Object.Active = false;
}
