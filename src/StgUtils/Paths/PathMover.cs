using System.Collections;
using CSUtils;
using StageEngine;

namespace StgUtils;

/// <summary>Carries an object through points, a step a frame, until the last one, a newer play or the object's end.</summary>
public abstract class PathMover
{
    const int HighestId = 1000000;
    protected Transform root;
    protected Vector3 currentStateStartPosi;
    protected float currentStateDistance;

    public int o_PathId { get; private set; }
    protected string tag => GetType().Name;

    /// <summary>Without the end callback.</summary>
    public void S_Stop() => o_PathId++;

    protected static float[] Each(Vector3[] points, float value) => points == null ? null : Array.ConvertAll(points, _ => value);

    protected bool CanPlay(Vector3[] points, float[] speeds, float[] lerps)
    {
        if (points is null or [] || speeds == null || lerps == null) CLog.E(tag, "Error-数组不能为null-----");
        else if (speeds.Length != points.Length || lerps.Length != points.Length) CLog.E(tag, "Error-长度不相等-----");
        else return true;
        return false;
    }

    /// <param name="step">Moves towards the point of this index; true once it is reached.</param>
    protected void Run(int count, Func<int, bool> step, Action ended)
    {
        o_PathId = o_PathId >= HighestId ? 0 : o_PathId + 1;
        CMono.mono.StartRoutine(I_PathAnimction(o_PathId, count, step, ended));
    }

    IEnumerator I_PathAnimction(int pathId, int count, Func<int, bool> step, Action ended)
    {
        for (int index = 0; index < count;)
        {
            yield return null;
            if (pathId != o_PathId || root == null) yield break;
            if (step(index)) index++;
        }
        ended();
    }

    /// <summary>How much of the leg lies behind.</summary>
    protected float Progress =>
        currentStateDistance > 0 ? Vector3.Distance(currentStateStartPosi, root.Position) / currentStateDistance : 1;

    /// <summary>Slower, where the way would take fewer steps than these.</summary>
    protected float SpeedFor(Vector3 targetPoint, float speed, float deltaTime, int steps)
    {
        float distance = Vector3.Distance(root.Position, targetPoint), share = distance / (speed * deltaTime * steps);
        CLog.E(tag, $"----------------------------------{distance}-----{speed * deltaTime}-----{share}");
        return share < 1 ? share * speed : speed;
    }
}
