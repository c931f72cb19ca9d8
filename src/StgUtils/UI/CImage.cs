/*
 * Scales a picture's shape against the UI size held by CCanvas, which must have been calculated
 * before. UIFullScreenAdapter applies the result to a component's rect, taking the shape from the
 * sprite's pixels or, without a sprite, from the rect's present size.
 */
using CSUtils;
using StageEngine;

namespace StgUtils;

/// <summary>Sizes that cover the UI screen, or fit into it, and keep a picture's shape.</summary>
public static class CImage
{
    public static Vector2 GetUIFullScreenSize(Vector2 originSize, bool isShortSideFullScreen)
    {
        Vector2 screen = CCanvas.m_currUIScreenSize;
        float shape = originSize.x / originSize.y;
        // True when the screen is wider than the picture and it should cover, or not wider and it
        // should fit. A square picture on 1920x1080 becomes 1920x1920 when covering and 1080x1080
        // when fitting.
        bool byWidth = screen.x / screen.y > shape == isShortSideFullScreen;
        return byWidth ? new Vector2(screen.x, screen.x / shape) : new Vector2(shape * screen.y, screen.y);
    }

    public static Vector2 UIFullScreenAdapter(Component component, bool isShortSideFullScreen, bool isFixAnchor = true)
    {
        if (component == null || component.Rect == null) return CCanvas.m_currUIScreenSize;

        UiRect rect = component.Rect;
        Image image = component.Get<Image>();
        Vector2 origin = image != null && image.Sprite != null ? image.Sprite.Pixels.Size : rect.Size;
        if (isFixAnchor) rect.AnchorMin = rect.AnchorMax = rect.Pivot = new Vector2(0.5f, 0.5f);
        rect.SizeDelta = GetUIFullScreenSize(origin, isShortSideFullScreen);
        CLog.i("CImage", "UIFullScreenAdapter..." + rect.SizeDelta, false);
        return rect.SizeDelta;
    }
}
