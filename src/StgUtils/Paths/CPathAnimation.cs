using System.Collections;
using StageEngine;

namespace StgUtils;

/// <summary>Flies an object along curves through three or more waypoints, again and again.</summary>
public sealed class CPathAnimation : Component
{
    const int PointsPerArc = 10;

    public SceneObject m_flyGo;
    public SceneObject[] m_targetArr = [];
    /// <summary>Tenths of a unit a step, up to 10.</summary>
    public float flySpeed = 1;

    protected override void OnFirstFrame()
    {
        if (m_targetArr.Length >= 3) StartRoutine(IFlyAnim(GenPathPosArr(m_targetArr), 0, m_flyGo));
    }

    /// <summary>The first arc turns about the third waypoint, each later one about the end of the arc before it.</summary>
    public static Vector3[] GenPathPosArr(SceneObject[] targetArr)
    {
        Vector3[] way = Array.ConvertAll(targetArr, target => target.Transform.Position);
        List<Vector3> path = [];
        for (int arc = 0; arc + 1 < way.Length; arc++)
        {
            Vector3 pivot = arc == 0 ? way[2] : path[^1];
            for (int i = 0; i < PointsPerArc; i++)
                path.Add(pivot + Vector3.Slerp(way[arc] - pivot, way[arc + 1] - pivot, (i + 0.9f) / PointsPerArc));
        }
        return [.. path];
    }

    public IEnumerator IFlyAnim(Vector3[] _pathPosArr, int ii, SceneObject flyGo)
    {
        for (; flyGo != null; ii++)
        {
            if (ii < 0 || ii > _pathPosArr.Length - 2) ii = 0;
            flySpeed = Math.Clamp(flySpeed, 0, 10);
            while (flySpeed <= 0) yield return null;
            (Vector3 from, Vector3 to) = (_pathPosArr[ii], _pathPosArr[ii + 1]);
            int steps = Math.Max(1, (int)(Vector3.Distance(from, to) / (flySpeed * 0.1f)));
            for (int i = 0; i < steps && flyGo != null; i++)
            {
                flyGo.Transform.LookAt(to);
                flyGo.Transform.Position = Vector3.Lerp(from, to, (i + 0.01f) / steps);
                yield return null;
            }
        }
    }
}
