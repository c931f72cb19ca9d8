using CSUtils;
using StageEngine;

namespace StgUtils;

/// <summary>Blends its facing from one leg into the next, and is put exactly on each point that it reaches.</summary>
public sealed class CPathAnimction2 : PathMover
{
    Vector3 frontStateVect, currentStateVect;

    public Action<CPathAnimction2> onEndEvent { get; set; }

    public void S_Init(Transform root) => this.root = root;
    public void S_Play(Transform[] targets, float speed) => Play(Array.ConvertAll(targets, target => target.Position), speed, 0.5f);
    public void Play(Vector3[] targetPoints, float speed, float lerp) =>
        Play(targetPoints, Each(targetPoints, speed), Each(targetPoints, lerp));

    /// <summary>The speeds of short legs are lowered in the caller's array.</summary>
    public void Play(Vector3[] targetPoints, float[] speeds, float[] lerps)
    {
        if (!CanPlay(targetPoints, speeds, lerps)) return;
        currentStateVect = targetPoints[0] - root.Position;
        BeginLeg(targetPoints[0], ref speeds[0], 0.04f);
        Run(targetPoints.Length, index => Step(targetPoints, speeds, index), () => onEndEvent?.Invoke(this));
    }

    public float S_ModifySpeed(Vector3 targetPoint, float speed, float deltaTime) => SpeedFor(targetPoint, speed, deltaTime, 10);

    void BeginLeg(Vector3 target, ref float speed, float deltaTime)
    {
        (currentStateStartPosi, frontStateVect, currentStateVect) = (root.Position, currentStateVect, target - root.Position);
        currentStateDistance = currentStateVect.Length;
        speed = S_ModifySpeed(target, speed, deltaTime);
    }

    bool Step(Vector3[] points, float[] speeds, int index)
    {
        float deltaTime = Math.Clamp(Time.Delta, 0.02f, 0.04f), distance = Vector3.Distance(root.Position, points[index]);
        if (distance > deltaTime * speeds[index] * 1.5f)
        {
            Steer(deltaTime * speeds[index]);
            return false;
        }
        CLog.E(tag, $"--------{speeds[index]}-----{root.Position}-----{index}---{deltaTime}");
        root.Position = points[index];
        if (index + 1 < points.Length) BeginLeg(points[index + 1], ref speeds[index + 1], deltaTime);
        else CLog.i(tag, $"到达目标点--distance=={distance}___{deltaTime}");
        return true;
    }

    void Steer(float stride)
    {
        Quaternion before = root.Rotation;
        root.LookAt(currentStateStartPosi + Vector3.Lerp(frontStateVect, currentStateVect, Progress));
        float turn = Quaternion.Angle(before, root.Rotation), scale = 10 / (turn * turn + 10);
        CLog.i(tag, $"--------{root.EulerAngles}----{scale}------{turn}---------");
        root.Translate(Vector3.forward * (stride * scale));
    }
}
