using System.Collections;
using StageEngine;

namespace StgUtils;

/// <summary>
/// Drags a rectangle under the finger, seen by a camera; a short one springs back and counts as a click.
/// One is followed at a time: a second finger on another rectangle takes over, and the first one stays where it is.
/// </summary>
public static class RectTransform_DragEvent
{
    const float ClickDistance = 0.2f;
    static UiRect held;
    static PointerEvent finger;

    public static CStgUI AddDragEvent(UiRect eventRect, UiRect dragRect, Camera camera, Action<EFingerEvent, Vector3, Vector3> callback)
    {
        CStgUI ui = CStgUI.Get(eventRect);
        Vector3 pressed = default, current = default, offset = default;
        ui.onPress = _ =>
        {
            (held, finger) = (dragRect, ui.o_PointerEventData);
            current = pressed = dragRect.Position;
            offset = pressed - GetFingerPressPos(camera);
            callback?.Invoke(EFingerEvent.e01_press, pressed, dragRect.Position);
            CMono.mono.StartRoutine(Follow());
            dragRect.SetLast();
        };
        ui.onLift = _ =>
        {
            if (held == dragRect) held = null;
            bool isClick = Vector2.Distance(pressed, current) < ClickDistance;
            if (isClick) dragRect.Position = pressed;
            callback?.Invoke(isClick ? EFingerEvent.e04_click : EFingerEvent.e03_lift, pressed, current);
        };
        return ui;

        IEnumerator Follow()
        {
            while (dragRect != null && held == dragRect && camera != null)
            {
                dragRect.Position = current = GetFingerPressPos(camera) + offset;
                callback?.Invoke(EFingerEvent.e02_drag, pressed, current);
                yield return Wait.NextFrame;
            }
        }
    }

    /// <summary>Where the finger is that drags.</summary>
    public static Vector3 GetFingerPressPos(Camera camera)
    {
        Vector3 world = camera.ScreenToWorld(held != null && finger != null ? finger.Position : CCanvas.mousePosition);
        return new Vector3(world.x, world.y, 0);
    }
}
