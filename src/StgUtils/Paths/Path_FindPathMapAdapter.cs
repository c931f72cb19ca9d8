using CSUtils;
using StageEngine;

namespace StgUtils;

/// <summary>Hands the map and its obstacles to the installed path finder.</summary>
public static class Path_FindPathMapAdapter
{
    const string tag = "Path_FindPathMapAdapter";

    public static IFindPathMapAdapter o_mapAgent;
    public static IFindPathObstacle obstacleObj;

    static Path_FindPathMapAdapter() => FrameLoop.Beginning += () => (o_mapAgent, obstacleObj, bounds) = (null, null, default);

    public static Bounds bounds { get; private set; }

    public static void CreateGrid(byte gridType) => o_mapAgent.CreateGrid(gridType);

    public static void SetBounde(Bounds bounds, bool isBuildNavMesh)
    {
        CLog.i(tag, $"寻路.地形数据...生成......{bounds.center}.........{bounds.Size}", colorStr: "ff0099");
        Path_FindPathMapAdapter.bounds = bounds;
        o_mapAgent.SetBounde(bounds, isBuildNavMesh);
    }

    public static IFindPathObstacle GetNewObj(SceneObject go, EObcType type, Vector3 centerOffect, Vector3 areaScale)
    {
        if (obstacleObj == null) Platform.Log(LogKind.Error, "寻路障碍物无法创建........obstacleObj==null..");
        return obstacleObj?.GetNewObj(go, type, centerOffect, areaScale * 0.4f);
    }
}
