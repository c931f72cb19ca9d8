/*
 * Lets a press on one object move another. Press notes where the object and the pointer are and
 * starts Follow, which places the object anew each frame until Lift clears _isPress or one of the
 * two objects is gone. Listeners hear of the press, each step and the end.
 */
using System.Collections;
using StageEngine;

namespace StgUtils;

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
        // The handlers are assigned, not added, so they replace what the CStgUI held there before.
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
            // Without a listener the finger part does not run either, since ?. skips the argument.
            onScale?.Invoke(_fingerScalePart.Run(Time.Delta));
            Vector3 way = CCanvas.mousePosition - _fingerPressPos, ratio = CCanvas.uiScreenRatio;
            if (isDragReverse) way = -way;
            // The way is counted from the press, so no error adds up. With a ratio of 2, a way of
            // (30, 20) moves the object by (60, 40), or by 60 in x and 40 in z on the XZ plane.
            var moved = new Vector3(way.x * ratio.x, isXZPlane ? 0 : way.y * ratio.y, isXZPlane ? way.y * ratio.y : way.z * ratio.z);
            dragObj.Position = _objPressPos + moved;
            onFingerDragEvent?.Invoke(EFingerEvent.e02_drag, _objPressPos, dragObj.Position);
            yield return Wait.NextFrame;
        }
    }

    void Lift()
    {
        _isPress = false;
        // Only the two end points count, in unscaled pointer units: a long drag that returns to
        // within 10 is a click too.
        bool isClick = Vector3.Distance(CCanvas.mousePosition, _fingerPressPos) < 10;
        onFingerDragEvent?.Invoke(isClick ? EFingerEvent.e04_click : EFingerEvent.e03_lift, _objPressPos, dragObj.Position);
    }
}
