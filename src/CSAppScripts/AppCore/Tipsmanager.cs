/*
 * Turns the older tip types into PanelManager toasts: TipType_none becomes kind 1 and TipType_wait
 * kind 2, while TipType_succeed shows nothing.
 */
using StageEngine;

namespace CSAppScripts;

public enum TipType { TipType_none = 0, TipType_succeed = 1, TipType_wait = 5 }

/// <summary>The older way to ask for a toast.</summary>
public static class Tipsmanager
{
    public static void ShowTips(TipType type, SceneObject parent, string content)
    {
        if (type is TipType.TipType_none or TipType.TipType_wait)
            PanelManager.ShowToast(type == TipType.TipType_none ? 1 : 2, content, parent);
    }

    public static void HideTips() => PanelManager.HideToast();
}
