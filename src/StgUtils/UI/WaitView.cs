/*
 * Drives the waiting screen that belongs to a SystemTipsUI. Init must come first: it finds the
 * parts by name and hides the screen. Open then sets title, colour and indicator and may start a
 * timer; LoadProgre and SetTitle change the text while it is up; Close hides it and stops the
 * timers. Pictures given through SetWaitSpriteArrAnim decide which indicators Open can show.
 */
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
    CSpriteArrAnim spriteArrAnim;
    /// <summary>
    /// Close stops all of these, so that the timer of a wait that ended early cannot close the next
    /// one.
    /// </summary>
    readonly List<CDelay> timeouts = [];
    Transform arrow;
    Action stop;
    public bool isOpen { get; private set; }

    internal void Init(SystemTipsUI owner, Transform waitRoot)
    {
        tips = owner;
        root = (UiRect)waitRoot;
        // The parts named here must exist in the prefab; only "Stop" may be missing.
        m_text = root.Find("m_text").Get<Text>();
        m_rotateImage = root.Find("m_rotateImage").Get<Image>();
        m_rotateLoding = root.Find("m_rotateLoding").Get<Image>();
        m_pointArrRt = (UiRect)root.Find("m_pointArrRt");
        m_progressSlider = root.Find("m_progressSlider").Get<Slider>();
        m_rootImage = root.Get<Image>();
        bgDefColor = m_rootImage.Color;
        arrow = root.Find("Stop");
        // Hooked up once, and reads the field at the click, so it runs the action of the present
        // wait. The click does not close the screen itself; that is left to the action.
        if (arrow != null) arrow.Get<Button>().Clicked.Add(() => stop?.Invoke());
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
        // Takes away the action of the wait before. OfferWayOut therefore has to be called after
        // Open, not before it.
        OfferWayOut(null);
        ShowIndicator();
        // Zero or less means no time limit.
        if (timeout <= 0) return;

        CDelay delay = CDelay.Delay(timeout);
        delay.onDelayCallback = _ => Close();
        timeouts.Add(delay);
    }

    /// <summary>An arrow for a child who does not want to wait any longer. The next wait has none.</summary>
    public void OfferWayOut(Action stop)
    {
        this.stop = stop;
        if (arrow != null) arrow.Object.Active = stop != null;
    }

    static Color ColorOr(string hex, Color fallback)
    {
        // An empty or unreadable colour falls back to the one the prefab had at Init.
        try { return string.IsNullOrEmpty(hex) ? fallback : Color.Parse(hex); }
        catch (FormatException) { return fallback; }
    }

    /// <summary>The kinds only count once the app has brought pictures of its own; until then the dots serve for all.</summary>
    void ShowIndicator()
    {
        EWaitType kind = spriteArrAnim != null ? eWaitAnimType : EWaitType.e03_pointArr;
        // At most one indicator is on. With e00_null, once pictures are there, none is and only
        // the title shows.
        m_rotateImage.Object.Active = kind == EWaitType.e01_rotateBox;
        m_progressSlider.Object.Active = kind == EWaitType.e02_ProgressBar;
        m_pointArrRt.Object.Active = kind == EWaitType.e03_pointArr;
        m_rotateLoding.Object.Active = kind == EWaitType.e04_rotateLoding;
        if (spriteArrAnim != null) ShowPictures(kind == EWaitType.e05_spriteArrAnim);
        if (kind == EWaitType.e02_ProgressBar) m_progressSlider.Value = 0;
    }

    /// <summary>They take the mascot's place.</summary>
    void ShowPictures(bool isShown)
    {
        spriteArrAnim.Object.Active = isShown;
        Transform mascot = root.Find("Zaze");
        if (mascot != null) mascot.Object.Active = !isShown;
    }

    /// <summary>Takes over the pictures, their speed and their size.</summary>
    public void SetWaitSpriteArrAnim(CSpriteArrAnim saAnim)
    {
        // The widget is made once and hidden; later calls only exchange its content. Nothing is
        // switched on here, so a wait that is already open keeps its indicator until the next
        // Open.
        if (spriteArrAnim == null)
        {
            Image image = StgUI_NewUtils.GetNewUI<Image>(root, "spriteArrAnimImg");
            image.Type = ImageType.Simple;
            image.Object.Active = false;
            spriteArrAnim = image.Object.Add<CSpriteArrAnim>();
        }
        // The source may not have looked up its image yet, and the size is read from it below.
        if (saAnim.image == null) saAnim.image = saAnim.Get<Image>();
        spriteArrAnim.Rect.SizeDelta = saAnim.image.Rect.Size;
        (spriteArrAnim.spriteArr, spriteArrAnim.speed) = (saAnim.spriteArr, saAnim.speed);
    }

    public void Close()
    {
        CLog.i(tag, "关闭等待框....." + m_text.Value, false);
        root.Object.Active = false;
        isOpen = false;
        foreach (CDelay delay in timeouts) delay.isStopDelay = true;
        timeouts.Clear();
    }

    public void LoadProgre(float progre, string msg)
    {
        // progre is a fraction: title "Load", message "map" and 0.25 give "Load..map(25.00%)". The
        // percent sign stands outside the number format, where it would multiply by a hundred once
        // more. Each call starts from title, so messages do not pile up.
        m_text.Value = string.Create(CultureInfo.InvariantCulture, $"{title}..{msg}({progre * 100:0.00}%)");
        if (eWaitAnimType == EWaitType.e02_ProgressBar) m_progressSlider.Value = progre;
    }

    public void SetTitle(string waitTitle)
    {
        CLog.i(tag, "设置等待框....." + waitTitle, false);
        // Also becomes the base for LoadProgre; a message and percentage on show are gone until
        // its next call.
        title = m_text.Value = waitTitle;
    }
}
