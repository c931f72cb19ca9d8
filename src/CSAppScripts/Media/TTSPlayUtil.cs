using StageEngine;

namespace CSAppScripts;

/// <summary>The spoken prompts of score practice, unless the learner has switched them off.</summary>
public static class TTSPlayUtil
{
    /// <summary>Named as their files.</summary>
    public enum PlayType
    {
        vq_endTip_A,
        vq_endTip_C,
        vq_endTip_F,
        vq_enter,
        vq_enter_pingce,
        vq_enter_shipu,
        vq_enter_tisheng,
        vq_tip_pingce,
        vq_tip_shipu,
        vq_tip_tisheng,
        vq_tip_warning,
    }

    const string Switch = "ttsPlayToggle";

    public static void Play(PlayType type, Action endCallback = null)
    {
        if (!Preferences.Has(Switch)) Preferences.Set(Switch, 1);
        if (Preferences.GetInt(Switch) == 0) endCallback?.Invoke();
        else AudioManager.Instance.PlayMp3($"{Platform.PackagedFolder}/mp3/Zir_AvudoZo3/{type}.mp3", null, endCallback, 1);
    }
}
