using System.Collections;
using StageEngine;

namespace CSNotation;

/// <summary>What the first finger did last.</summary>
public enum TouchMode { NULL = -1, Down, Move, UP }

/// <summary>
/// Moves the camera between the places from which the hand on the neck is seen, or lets a finger turn it around the hand.
/// </summary>
public sealed class CameraPointSet : Component
{
    public const int Top = 0, Free = 1, Front = 2, Follow = 3, Back = 4, Distance = 5, LeftTop = 6;
    /// <summary>Degrees for each pixel of a drag.</summary>
    const float RspeedX = 0.1f;

    public float moveTime = 1;
    /// <summary>Degrees a frame by which the free view turns by itself.</summary>
    public float x, y;
    /// <summary>The lower left corner of where a drag may begin, in shares of the screen.</summary>
    public Vector2 dragAreaVec2 = new(0.4f, 0.45f);
    [NotCopied] public bool isFreedom, isFollow;

    [TemplateField] Transform cameraTrans, finger0TipTrans, front, topFollow, right, top, back, distance;
    [TemplateField] Vector3 topPointDis;
    [TemplateField] float camHeight, aroundDistance;
    [TemplateField] LeftHandGestureMgr lefthandMgr;

    GuitaBodyCtr hiddenBody;
    Vector2 localDragAreaVec2, dragStart;
    Vector3 freedomStartRot;
    TouchMode touchMode = TouchMode.NULL;
    bool isbegintouch;

    protected override void OnCreated() => localDragAreaVec2 = dragAreaVec2;

    /// <param name="toggleGp">Each is named with the number of its view.</param>
    public void FollowToggles(Toggle[] toggleGp)
    {
        foreach (Toggle toggle in toggleGp)
            toggle.Changed.Add(isOn =>
            {
                if (isOn) ChangeCameraPoint(int.Parse(toggle.Object.Name, null));
            });
    }

    public void SetFullScreenClick(bool isAnywhere) => localDragAreaVec2 = isAnywhere ? Vector2.zero : dragAreaVec2;
    public void SetDragArea(Vector2 corner) => dragAreaVec2 = corner;
    public void ChangeGuita(Dropdown list) => lefthandMgr.SetGuitaType(list.Value == 0 ? GuitaType.Guita : GuitaType.Ukulele);

    public void ChangeCameraPoint(int view)
    {
        (isFollow, isFreedom) = (false, view == Free);
        if (hiddenBody != null) hiddenBody.HideTheBody(true);
        hiddenBody = view == Back ? lefthandMgr.Object.GetInChildren<GuitaBodyCtr>(false) : null;
        if (hiddenBody != null) hiddenBody.HideTheBody(false);
        lefthandMgr.HideHandOnly(view == Back);
        if (view == Follow) topFollow.Position = finger0TipTrans.Position + topPointDis;

        StopRoutines(nameof(MoveTo));
        Transform place = view switch
        {
            Top => top,
            Front => front,
            Follow => topFollow,
            Back => back,
            Distance => distance,
            LeftTop => right,
            _ => null,
        };
        if (place != null) StartRoutine(MoveTo(place), nameof(MoveTo));
    }

    IEnumerator MoveTo(Transform place)
    {
        for (float seconds = 0; seconds < moveTime; seconds += Time.Delta)
        {
            Approach(place.Position, place.Rotation, seconds / moveTime);
            yield return Wait.NextFrame;
        }
        Approach(place.Position, place.Rotation, 1);
        cameraTrans.SetParent(place, true);
        isFollow = place == topFollow;
    }

    void Approach(Vector3 position, Quaternion rotation, float share) =>
        (cameraTrans.Position, cameraTrans.Rotation) =
        (Vector3.Lerp(cameraTrans.Position, position, share), Quaternion.Slerp(cameraTrans.Rotation, rotation, share));

    // The free view

    protected override void OnFrame()
    {
        CameraRotate();
        if (isFollow) topFollow.Position = Vector3.Lerp(cameraTrans.Position, finger0TipTrans.Position + topPointDis, 5 * Time.Delta);
    }

    void ReadTouch()
    {
        if (Touches.Count == 0) return;
        touchMode = Touches.At(0).Phase switch
        {
            TouchPhase.Began => TouchMode.Down,
            TouchPhase.Moved => TouchMode.Move,
            TouchPhase.Ended => TouchMode.UP,
            _ => touchMode,
        };
    }

    void CameraRotate()
    {
        ReadTouch();
        Vector2 pointer = Touches.PointerPosition;
        if (touchMode == TouchMode.Down)
        {
            if (pointer.x < localDragAreaVec2.x * Platform.ScreenWidth || pointer.y < localDragAreaVec2.y * Platform.ScreenHeight) return;
            (dragStart, freedomStartRot, isbegintouch) = (pointer, cameraTrans.EulerAngles, true);
            return;
        }
        if (touchMode != TouchMode.Move) isbegintouch = false;
        if (!isFreedom) return;
        Vector2 dragged = (pointer - dragStart) * RspeedX;
        Vector3 angles = isbegintouch
            ? freedomStartRot + new Vector3(dragged.y, -dragged.x, 0)
            : cameraTrans.EulerAngles + new Vector3(y, x, 0);
        Quaternion turn = Quaternion.Euler(angles);
        Approach(finger0TipTrans.Position + turn * new Vector3(0, camHeight, -aroundDistance), turn, isbegintouch ? 20 * Time.Delta : 0.2f);
    }
}
