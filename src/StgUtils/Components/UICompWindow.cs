/*
 * Builds a titled, draggable window and keeps its parts in step with one rectangle. Init creates
 * the body first and then hangs the title, menu and two corner buttons on it, leaving the window
 * hidden. The drag handlers remember the rectangle at the press and work out a new one from the
 * finger's total travel. RefreshWinSize then stores that rectangle and lays the body, title and
 * size handle out from it.
 */
using StageEngine;
using StgUtils;

namespace UI00;

/// <summary>A window with a title, a menu bar and a close button. It is moved by its body and sized by its corner.</summary>
public class UICompWindow : UICompBase
{
    public enum DragViewSizeType { e00_null, e01_dragX, e02_dragY, e03_dragXY }

    const float SmallestSide = 140;

    public Image m_rootImage;
    public CButton m_closeBtn, m_dragViewSizeBtn;
    public Text m_title;
    public UIMenu m_menu = new();
    /// <summary>
    /// Written at the press by both gestures. Later events add the travel since the press to it, so
    /// steps do not pile up.
    /// </summary>
    Rect pressRect;

    /// <summary>
    /// A subclass overrides this to lock one axis, or with e00_null to have RefreshWinSize apply
    /// nothing, position included.
    /// </summary>
    public virtual DragViewSizeType dragViewSizeType => DragViewSizeType.e03_dragXY;
    public virtual void IUpdate() { }

    static int Line => UICconst.cLineHgit;

    public override void Init(UiRect parent, string name, Rect rect)
    {
        base.Init(parent, name, rect);
        m_rootImage = StgUI_NewUtils.GetNewUI<Image, Outline>(parent, "Window_" + name).SetRect(EAnchorType.e01_左上, rect);
        m_rootImage.Sprite = null;
        m_rootImage.Color = UICconst.color_view;
        m_rootRt = m_rootImage.Rect;
        m_rootRt.Object.Active = false;
        CStgUITools.SetUIDrag(m_rootRt, m_rootRt).onFingerDragEvent = OnMoved;

        m_title = UIComponentEx.NewLabel(m_rootRt, "m_title", TextAlign.UpperLeft);
        m_title.Rect.SetRect(EAnchorType.e01_左上, rect.width, Line);
        m_title.Value = name;

        // A window that is built again after its destruction needs a menu that stands in the new body.
        if (m_menu.isInitEnd) m_menu = new UIMenu();
        m_menu.Init(m_rootRt, new Vector2(0, -Line));

        m_closeBtn = CornerButton("关闭", EAnchorType.e02_右上);
        m_closeBtn.onClickEvent = () => Close();
        m_dragViewSizeBtn = CornerButton("拖拽视图", EAnchorType.e03_右下);
        CStgUITools.SetUIDrag(m_dragViewSizeBtn.rootRt, m_dragViewSizeBtn.rootRt).onFingerDragEvent = OnResized;
    }

    CButton CornerButton(string label, EAnchorType corner)
    {
        CButton button = UIComponentEx.GetNewBtn(m_rootRt, label, Rect.zero);
        PutInCorner(button, corner);
        return button;
    }

    static void PutInCorner(CButton button, EAnchorType corner) => button.rootRt.SetRect(corner, 2 * Line, Line);

    public override void RefreshWinSize(Rect rect)
    {
        if (dragViewSizeType == DragViewSizeType.e00_null) return;
        // The locked side is taken from the last stored rectangle, so this must run before m_rect
        // is overwritten.
        if (dragViewSizeType == DragViewSizeType.e02_dragY) rect.width = m_rect.width;
        if (dragViewSizeType == DragViewSizeType.e01_dragX) rect.height = m_rect.height;
        m_rect = rect;
        m_rootRt.SetRect(EAnchorType.e01_左上, rect);
        m_title.Rect.SizeDelta = new Vector2(rect.width, Line);
        PutInCorner(m_dragViewSizeBtn, EAnchorType.e03_右下);
    }

    void OnMoved(EFingerEvent finger, Vector3 pressedAt, Vector3 now)
    {
        if (finger == EFingerEvent.e01_press)
        {
            pressRect = m_rect;
            SetCompBg(true, m_rootRt);
        }
        else if (finger is EFingerEvent.e03_lift or EFingerEvent.e04_click)
        {
            // Stored here as well because RefreshWinSize returns early for e00_null. Pressed at
            // (400, 300) and lifted at (450, 280), a window at (100, -50) goes to (150, -70).
            m_rect = pressRect with { x = pressRect.x + now.x - pressedAt.x, y = pressRect.y + now.y - pressedAt.y };
            RefreshWinSize(m_rect);
        }
    }

    void OnResized(EFingerEvent finger, Vector3 pressedAt, Vector3 now)
    {
        if (finger == EFingerEvent.e01_press)
        {
            pressRect = m_rect;
            m_rootRt.SetLast();
        }
        else if (finger == EFingerEvent.e02_drag)
        {
            float width = Math.Max(SmallestSide, pressRect.width + now.x - pressedAt.x);
            // Y grows upwards, so pulling down makes the window taller: a height of 200 with y
            // going from 300 to 250 gives 250. Neither side falls below SmallestSide.
            float height = Math.Max(SmallestSide, pressRect.height - (now.y - pressedAt.y));
            RefreshWinSize(pressRect with { width = width, height = height });
        }
        else PutInCorner(m_dragViewSizeBtn, EAnchorType.e03_右下);
    }
}
