using StageEngine;
using StgUtils;

namespace UI00;

/// <summary>A panel that is built in code. While one is open, a shared dim backdrop lies right behind it.</summary>
public abstract class UICompBase : UIBase
{
    static readonly Rect DefaultRect = new(300, -100, 600, 800);
    static Image m_bgImg;

    public UiRect parent;
    public string name;
    /// <summary>From the parent's upper left corner to the panel's own.</summary>
    public Rect m_rect;

    protected override void _Init() { }
    protected override void _Open(Dictionary<string, object> paraDic) => SetCompBg(true, m_rootRt);
    protected override void _Close() => SetCompBg(false, m_rootRt);

    protected override UiRect _LoadUI(string path, Transform parent)
    {
        if (m_rootRt != null) return m_rootRt;
        string shape = FormattableString.Invariant($"({m_rect.x}, {m_rect.y}, {m_rect.width}, {m_rect.height})");
        Init(uiLayer3_ui, "UIComp_" + shape, DefaultRect);
        return m_rootRt;
    }

    /// <summary>Panels override this to build their view; it is all that one opened by name is given.</summary>
    public virtual void Init(UiRect parent, string name, Rect rect) => Remember(parent, name, rect);

    protected void Remember(UiRect parent, string name, Rect rect)
    {
        (this.parent, this.name, m_rect) = (parent, name, rect);
        _Init();
    }

    public virtual void RefreshWinSize(Rect rect) { }

    public static void SetCompBg(bool isShow, Transform uiRoot)
    {
        if (!isShow)
        {
            if (m_bgImg != null) m_bgImg.Object.Active = false;
            return;
        }
        if (m_bgImg == null) m_bgImg = NewBackdrop();
        m_bgImg.Object.Active = true;
        m_bgImg.Transform.SetParent(uiRoot.Parent, true);
        m_bgImg.Transform.SetLast();
        uiRoot.SetLast();
    }

    static Image NewBackdrop()
    {
        Image backdrop = StgUI_NewUtils.GetNewUI<Image>(uiLayer3_ui, "m_bg").SetRectParentFull();
        backdrop.Sprite = null;
        backdrop.Color = Color.black.WithAlpha(0.7f);
        backdrop.CatchesPointer = false;
        return backdrop;
    }
}
