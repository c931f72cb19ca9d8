/*
 * Shared pointer handling for controls with a handle on a track. A press sets grip, and Follow
 * turns the pointer's place into a share of the track, which it hands to the derived class through
 * MoveTo. Show is the way back: the derived class lays out its parts there, with Span to set their
 * anchors.
 */
namespace StageEngine;

public enum BarDirection { LeftToRight, RightToLeft, BottomToTop, TopToBottom }

/// <summary>A handle that a finger pushes along a track.</summary>
public abstract class Bar : Selectable, IDrag, IDragAhead
{
    BarDirection direction;
    UiRect handleRect;
    /// <summary>From the handle's middle to where the finger took it.</summary>
    Vector2 grip;

    public BarDirection Direction { get => direction; set { direction = value; Show(); } }
    public UiRect HandleRect { get => handleRect; set { handleRect = value; Show(); } }

    /// <summary>
    /// Called by the property setters, so it must cope with a handle that is still null.
    /// </summary>
    private protected abstract void Show();
    private protected abstract void MoveTo(float alongTrack);
    /// <summary>
    /// Null without a handle or a UiRect above it; Follow then does nothing.
    /// </summary>
    private protected virtual UiRect Track => handleRect != null ? handleRect.Parent as UiRect : null;

    bool IsUpright => direction is BarDirection.BottomToTop or BarDirection.TopToBottom;
    bool IsReversed => direction is BarDirection.RightToLeft or BarDirection.TopToBottom;

    /// <summary>Only along the bar: across it a template may stretch the part or give it a size.</summary>
    private protected void Span(UiRect rect, float from, float to)
    {
        if (rect == null) return;
        // Mirrors the stretch: 0.2 to 0.5 becomes 0.5 to 0.8, still in rising order.
        if (IsReversed) (from, to) = (1 - to, 1 - from);
        Vector2 min = rect.AnchorMin, max = rect.AnchorMax;
        if (IsUpright) (min.y, max.y) = (from, to); else (min.x, max.x) = (from, to);
        if (min == rect.AnchorMin && max == rect.AnchorMax) return;
        rect.AnchorMin = min;
        rect.AnchorMax = max;
    }

    public void OnDragAhead(PointerEvent e) => e.waitsForThreshold = false;

    public override void OnPointerDown(PointerEvent e)
    {
        base.OnPointerDown(e);
        if (!CanBeUsed) return;
        // A press on the handle keeps the offset and moves nothing yet. A press elsewhere leaves
        // grip at zero, so the handle's middle goes to the pointer.
        grip = Vector2.zero;
        if (handleRect != null
            && UiSpace.ScreenToLocal(handleRect, e.Position, e.PressCamera, out Vector2 at)
            && handleRect.LocalRect.Contains(at))
            grip = at - handleRect.LocalRect.Center;
        else Follow(e);
    }

    public void OnDrag(PointerEvent e) { if (CanBeUsed) Follow(e); }

    void Follow(PointerEvent e)
    {
        if (Track is not { } track || !UiSpace.ScreenToLocal(track, e.Position, e.PressCamera, out Vector2 local)) return;
        Rect box = track.LocalRect;
        Vector2 from = local - grip - new Vector2(box.x, box.y);
        // With box.x -100, width 200, no grip and the pointer at 50, this is 150 / 200 = 0.75, or
        // 0.25 when reversed.
        float part = IsUpright ? from.y / box.height : from.x / box.width;
        // A track without length gives no finite share and is ignored. Beyond the track's ends the
        // share falls below 0 or above 1, and MoveTo gets it unclamped.
        if (float.IsFinite(part)) MoveTo(IsReversed ? 1 - part : part);
    }
}
