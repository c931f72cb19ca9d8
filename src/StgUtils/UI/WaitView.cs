using System.Globalization;
using CSUtils;
using StageEngine;

namespace StgUtils;

public enum EWaitType { e00_null, e01_rotateBox, e02_ProgressBar, e03_pointArr, e04_rotateLoding, e05_spriteArrAnim }

/// <summary>Covers the screen with a title and something that moves, until it is closed or times out.</summary>
public sealed class WaitView
{
    const string tag = "SystemTipsUI.TipsWait";

    SystemTipsUI tips;
    UiRect root, m_pointArrRt;
    Text m_text;
    Image m_rotateImage, m_rotateLoding, m_rootImage;
    Slider m_progressSlider;
    string title = "";
    EWaitType eWaitAnimType;
    Color bgDefColor;
    CDelay _cDelay;
    public bool isOpen { get; private set; }

    internal void Init(SystemTipsUI owner, Transform waitRoot)
    {
        tips = owner;
        root = (UiRect)waitRoot;
        m_text = root.Find("m_text").Get<Text>();
        m_rotateImage = root.Find("m_rotateImage").Get<Image>();
        m_rotateLoding = root.Find("m_rotateLoding").Get<Image>();
        m_pointArrRt = (UiRect)root.Find("m_pointArrRt");
        m_progressSlider = root.Find("m_progressSlider").Get<Slider>();
        m_rootImage = root.Get<Image>();
        bgDefColor = m_rootImage.Color;
        root.Object.Active = false;
    }

    public void Open(string waitTitle, EWaitType waitAnimType = EWaitType.e00_null, string bgColor = "", float timeout = -1)
    {
        CLog.i(tag, "打开等待框....." + waitTitle, false);
        tips.ToFront();
        title = m_text.Value = waitTitle;
        eWaitAnimType = waitAnimType;
        isOpen = true;
        root.Object.Active = true;
        m_rootImage.Color = ColorOr(bgColor, bgDefColor);
        ShowIndicator();
        if (timeout <= 0) return;

        _cDelay = CDelay.Delay(timeout);
        _cDelay.onDelayCallback = _ => Close();
    }

    static Color ColorOr(string hex, Color fallback)
    {
        try { return string.IsNullOrEmpty(hex) ? fallback : Color.Parse(hex); }
        catch (FormatException) { return fallback; }
    }

    void ShowIndicator()
    {
        m_rotateImage.Object.Active = eWaitAnimType == EWaitType.e01_rotateBox;
        m_progressSlider.Object.Active = eWaitAnimType == EWaitType.e02_ProgressBar;
        m_pointArrRt.Object.Active = eWaitAnimType is EWaitType.e03_pointArr or EWaitType.e05_spriteArrAnim;
        m_rotateLoding.Object.Active = eWaitAnimType == EWaitType.e04_rotateLoding;
        if (eWaitAnimType == EWaitType.e02_ProgressBar) m_progressSlider.Value = 0;
    }

    public void Close()
    {
        CLog.i(tag, "关闭等待框....." + m_text.Value, false);
        root.Object.Active = false;
        isOpen = false;
        if (_cDelay != null) _cDelay.isStopDelay = true;
        _cDelay = null;
    }

    public void LoadProgre(float progre, string msg)
    {
        m_text.Value = string.Create(CultureInfo.InvariantCulture, $"{title}..{msg}({progre * 100:0.00}%)");
        if (eWaitAnimType == EWaitType.e02_ProgressBar) m_progressSlider.Value = progre;
    }

    public void SetTitle(string waitTitle)
    {
        CLog.i(tag, "设置等待框....." + waitTitle, false);
        title = m_text.Value = waitTitle;
    }
}
