using StageEngine;

namespace StgUtils;

/// <summary>Turns gently towards each point and slows down in bends. The points move with the offset object.</summary>
public sealed class CPathAnimction : PathMover
{
    readonly Transform offsetObj;
    Vector3 offsetObjOriginPosi;
    float speedScale;

    public CPathAnimction(Transform root, Transform offsetObj = null) => (this.root, this.offsetObj) = (root, offsetObj);

    public Transform Root => root;
    public Action d_AnimEndEvent { get; set; }

    public void S_Play(Vector3[] targetPointArr, float speed, float lerp) =>
        S_Play(targetPointArr, Each(targetPointArr, speed), Each(targetPointArr, lerp));

    /// <summary>A point that is reached is written back as it was reached, with the offset.</summary>
    public void S_Play(Vector3[] targetPointArr, float[] speedArr, float[] lerpArr)
    {
        if (offsetObj != null) offsetObjOriginPosi = offsetObj.Position;
        if (!CanPlay(targetPointArr, speedArr, lerpArr)) return;
        root.LookAt(targetPointArr[0]);
        BeginLeg(root.Position, targetPointArr[0], speedArr[0]);
        Run(targetPointArr.Length, index => Step(targetPointArr, speedArr, index), () => d_AnimEndEvent?.Invoke());
    }

    public float S_ModifySpeedScale(float currentStateDistance, float currentSpeed) =>
        currentStateDistance < currentSpeed * 0.15f ? currentStateDistance / (currentSpeed * 0.15f) : 1;

    public float S_ModifySpeed(Vector3 targetPoint, float speed, float deltaTime) => SpeedFor(targetPoint, speed, deltaTime, 5);

    void BeginLeg(Vector3 from, Vector3 to, float speed)
    {
        (currentStateStartPosi, currentStateDistance) = (from, Vector3.Distance(from, to));
        speedScale = S_ModifySpeedScale(currentStateDistance, speed);
    }

    bool Step(Vector3[] points, float[] speeds, int index)
    {
        Vector3 target = points[index] + (offsetObj == null ? Vector3.zero : offsetObj.Position - offsetObjOriginPosi);
        float stride = speeds[index] * CVector3.Clamp(Time.Delta);
        if (Vector3.Distance(root.Position, target) <= speedScale * stride * 1.5f)
        {
            points[index] = target;
            if (index + 1 < points.Length) BeginLeg(target, points[index + 1], speeds[index + 1]);
            return true;
        }
        Quaternion before = root.Rotation;
        root.LookAt(target);
        root.Rotation = Quaternion.Slerp(before, root.Rotation, Progress + 0.1f);
        float ease = currentStateDistance * currentStateDistance + 3;
        speedScale = Math.Clamp(ease / (Quaternion.Angle(before, root.Rotation) + ease), 0.01f, 1);
        root.Translate(Vector3.forward * (stride * speedScale));
        return false;
    }
}

public static class CExtend_Anim
{
    public static CPathAnimction S_PathAnimction(this Transform root, Vector3[] targetArr, int speed, float lerp,
        Transform offsetObj = null)
    {
        var mover = new CPathAnimction(root, offsetObj);
        mover.S_Play(targetArr, speed, lerp);
        return mover;
    }
}

public sealed class MoveAnimKey(Vector3 pos)
{
    public Vector3 pos = pos;
}
