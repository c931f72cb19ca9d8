using StageEngine;

namespace UI00;

/// <summary>The pieces of a scroll view that was built in code.</summary>
public sealed class UIScrollRect
{
    public UiRect m_root, m_bottom;
    public Image m_rootImage, m_bottomImage;
    public ScrollView m_scrollRect;
    public ScrollBar m_horizontalScrollbar, m_verticalScrollbar;
    /// <summary>The content is never lower than it was built.</summary>
    public float o_bottomDefHight;

    public void SetBottomHigh(float high) => m_bottom.SizeDelta = m_bottom.SizeDelta with { y = Math.Max(high, o_bottomDefHight) };
}
