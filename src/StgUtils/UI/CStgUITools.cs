/*
 * Helpers for touch and UI: the first finger's phase as an event kind, dragging set up through
 * UIDrag, and a pass that fits text sizes to their width.
 */
using StageEngine;

namespace StgUtils;

public static class CStgUITools
{
    public static EFingerEvent GetFingerEventType()
    {
        if (Touches.Count == 0) return EFingerEvent.e00_null;
        // A finger resting still counts as a drag, and e04_click is never returned.
        return Touches.At(0).Phase switch
        {
            TouchPhase.Began => EFingerEvent.e01_press,
            TouchPhase.Moved or TouchPhase.Stationary => EFingerEvent.e02_drag,
            TouchPhase.Ended => EFingerEvent.e03_lift,
            _ => EFingerEvent.e00_null,
        };
    }

    public static UIDrag SetUIDrag(Transform eventObj, Transform dragObj) => UIDrag.SetUIDrag(eventObj, dragObj);

    /// <summary>Brings each text that may choose its size to the largest one that fits its width.</summary>
    public static void BatchRefreshTextSize()
    {
        foreach (Text text in SceneObject.FindComponents<Text>())
        {
            if (!text.BestFit || text.Wrap || text.Truncate) continue;
            // Shrinks first, down to 1 at the least, then grows while more than 10 units are free:
            // in 200 units a text 185 wide grows, one 195 wide stays.
            float width = text.Rect.Size.x;
            while (width < text.PreferredWidth && text.Size > 1) text.Size--;
            while (width - text.PreferredWidth > 10 && text.Size < text.MaxSize) text.Size++;
        }
    }
}
