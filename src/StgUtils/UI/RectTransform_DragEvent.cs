using System.Collections;
using StageEngine;

namespace StgUtils;

/// <summary>Drags a rectangle under the finger, seen by a camera; a short one springs back and counts as a click.</summary>
public static class RectTransform_DragEvent
{
    const float ClickDistance = 0.2f;
    static Vector3 currDragPos, _objPressPosi, _fingerPressOffect;
    static bool _isPress;

    public static CStgUI AddDragEvent(UiRect eventRect, UiRect dragRect, Camera camera, Action<EFingerEvent, Vector3, Vector3> callback)
    {
        CStgUI ui = CStgUI.Get(eventRect);
        ui.onPress = _ =>
        {
            _isPress = true;
            currDragPos = _objPressPosi = dragRect.Position;
            _fingerPressOffect = _objPressPosi - GetFingerPressPos(camera);
            callback?.Invoke(EFingerEvent.e01_press, _objPressPosi, dragRect.Position);
            CMono.mono.StartRoutine(Follow(dragRect, camera, callback));
            dragRect.SetLast();
        };
        ui.onLift = _ =>
        {
            _isPress = false;
            bool isClick = Vector2.Distance(_objPressPosi, currDragPos) < ClickDistance;
            if (isClick) dragRect.Position = _objPressPosi;
            callback?.Invoke(isClick ? EFingerEvent.e04_click : EFingerEvent.e03_lift, _objPressPosi, currDragPos);
        };
        return ui;
    }

    static IEnumerator Follow(UiRect dragRect, Camera camera, Action<EFingerEvent, Vector3, Vector3> callback)
    {
        while (_isPress && dragRect != null && camera != null)
        {
            dragRect.Position = currDragPos = GetFingerPressPos(camera) + _fingerPressOffect;
            callback?.Invoke(EFingerEvent.e02_drag, _objPressPosi, currDragPos);
            yield return Wait.NextFrame;
        }
    }

    public static Vector3 GetFingerPressPos(Camera camera)
    {
        Vector3 world = camera.ScreenToWorld(CCanvas.mousePosition);
        return new Vector3(world.x, world.y, 0);
    }
}
