using System.Collections;
using StageEngine;

namespace StgUtils;

/// <summary>Whether two fingers move apart or together.</summary>
public sealed class FingerScalePart
{
    public float scaleSpeed = 1;
    Vector2 lastFinger1, lastFinger2;

    public float Run(float frameTime)
    {
        if (Touches.Count < 2 || (Touches.At(0).Phase != TouchPhase.Moved && Touches.At(1).Phase != TouchPhase.Moved)) return 0;
        return FingerScaleJudge(ref lastFinger1, ref lastFinger2) * frameTime * scaleSpeed;
    }

    public static float FingerScaleJudge(ref Vector2 last1, ref Vector2 last2)
    {
        Vector2 now1 = Touches.At(0).Position, now2 = Touches.At(1).Position;
        int growth = MathF.Sign(Vector2.Distance(now1, now2) - Vector2.Distance(last1, last2));
        (last1, last2) = (now1, now2);
        return growth;
    }
}

/// <summary>Moves one object by a drag on another.</summary>
public sealed class UIDrag
{
    /// <summary>Kind, the object's place at the press, its place now.</summary>
    public Action<EFingerEvent, Vector3, Vector3> onFingerDragEvent;
    public bool isDragReverse, isXZPlane;
    public Action<float> onScale;
    public float dragSpeed = 1;
    public CStgUI cstgui { get; set; }
    Transform eventObj, dragObj;
    Vector3 _objPressPos, _fingerPressPos;
    bool _isPress;
    readonly FingerScalePart _fingerScalePart = new();

    public static UIDrag SetUIDrag(Transform eventObj, Transform dragObj)
    {
        var drag = new UIDrag();
        drag._Init(eventObj, dragObj);
        return drag;
    }

    public void _Init(Transform eventTransform, Transform dragged)
    {
        (eventObj, dragObj) = (eventTransform, dragged);
        cstgui = CStgUI.Get(eventObj);
        cstgui.onPress = _ => Press();
        cstgui.onLift = _ => Lift();
    }

    void Press()
    {
        _isPress = true;
        _objPressPos = dragObj.Position;
        _fingerPressPos = CCanvas.mousePosition;
        onFingerDragEvent?.Invoke(EFingerEvent.e01_press, _objPressPos, dragObj.Position);
        dragObj.SetLast();
        CMono.mono.StartRoutine(Follow());
    }

    IEnumerator Follow()
    {
        while (_isPress && dragObj != null && eventObj != null)
        {
            onScale?.Invoke(_fingerScalePart.Run(Time.Delta));
            Vector3 way = CCanvas.mousePosition - _fingerPressPos, ratio = CCanvas.uiScreenRatio;
            if (isDragReverse) way = -way;
            var moved = new Vector3(way.x * ratio.x, isXZPlane ? 0 : way.y * ratio.y, isXZPlane ? way.y * ratio.y : way.z * ratio.z);
            dragObj.Position = _objPressPos + moved;
            onFingerDragEvent?.Invoke(EFingerEvent.e02_drag, _objPressPos, dragObj.Position);
            yield return Wait.NextFrame;
        }
    }

    void Lift()
    {
        _isPress = false;
        bool isClick = Vector3.Distance(CCanvas.mousePosition, _fingerPressPos) < 10;
        onFingerDragEvent?.Invoke(isClick ? EFingerEvent.e04_click : EFingerEvent.e03_lift, _objPressPos, dragObj.Position);
    }
}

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
