/*
 * Holds the object at the target's local position plus a fixed offset, easing toward it at each
 * Update by the owner. SetData must come before SetEnable(true), which reads the target.
 */
namespace DanceLineGame;

/// <summary>Looks down the stair path from above and trails softly behind the line.</summary>
public sealed class FollowCamera : VDComponent
{
    public Transform targetTrans, lookTargetTrans;
    public float smoothTime = 1;
    public Vector3 vector = new(-3, 10, 0), rotation = new(60, 45, 0), velocity;
    public bool enable;

    public override void Init() => lookTargetTrans = transRoot.Find("LookTarget");

    public void SetData(Transform target)
    {
        targetTrans = target;
        transRoot.EulerAngles = rotation;
        SetEnable(true);
    }

    public void SetEnable(bool isFollowing)
    {
        // Jumps to the place at once and drops the old velocity: a target at (5, 0, 2) puts the
        // camera at (2, 10, 2).
        if (isFollowing) (transRoot.LocalPosition, velocity) = (targetTrans.LocalPosition + vector, Vector3.zero);
        enable = isFollowing;
    }

    public void SetLookTTarget(Vector3 target) => lookTargetTrans.LocalPosition = target;

    public override void OnUpdate()
    {
        // Without elapsed time there is nothing to ease.
        if (!enable || Time.Delta <= 0) return;
        Vector3 wanted = targetTrans.LocalPosition + vector;
        transRoot.LocalPosition = Vector3.SmoothDamp(transRoot.LocalPosition, wanted, ref velocity, smoothTime, Time.Delta);
    }
}
