using CSUtils;
using StgComm;

namespace CSAppScripts;

// The settings: sound, blinking, torch.
public sealed partial class Metronome
{
    void onCoverClick() => CLog.i(tag, "当前模式不可以更改设置............");
    void onSettingClick() => ShowSettings(true);
    void onSettingBackClick() => ShowSettings(false);
    void settingDropdownClick() => ShowSettings(!settingObj.Active);

    void ShowSettings(bool isOpen)
    {
        settingObj.Active = isOpen;
        checkLoginMask.Active = !UserHelper.Instance.isLogin;
    }

    void onCheckLogin()
    {
        if (UserHelper.Instance.isLogin) checkLoginMask.Active = false;
        else PanelManager.ShowPanel("LoginPanel", Transform.Parent);
    }

    void onToneItemClick(int k)
    {
        tone = k;
        ShowTone();
        Retune();
        saveCfg();
    }

    void ShowTone()
    {
        dropDown.SetSilently(tone);
        toneModeText.Value = "Tone" + (tone + 1);
        settingDropdownBtnText.Value = "音色 Tone" + (tone + 1);
        toneWord.Value = toneWords[tone];
        for (int k = 0; k < flagList.Count; k++) flagList[k].Active = k == tone;
    }

    void setBlinkingMode(int mode)
    {
        blinking = mode;
        ShowBlinkingMode();
        saveCfg();
    }

    void ShowBlinkingMode()
    {
        defaultBlinkingFlagObj.Active = blinking == 0;
        mutilBlinkingFlagObj.Active = blinking != 0;
        blinkingModeText.Value = blinking == 1 ? "复合方式" : "默认方式";
    }

    void SwitchFlashMode()
    {
        needOpenFlashLight = !needOpenFlashLight;
        ShowFlashMode();
        if (needOpenFlashLight) UtilTools.initFlashLight();
        else UtilTools.releaseAndroidCamera();
    }

    void ShowFlashMode() => flashModeText.Value = needOpenFlashLight ? "开启" : "关闭";
}
