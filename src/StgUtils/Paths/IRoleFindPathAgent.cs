using StageEngine;

namespace StgUtils;

// What a path finder has to offer. The program has none of its own; one is installed into the adapters.

public enum EObcType { Rectangle = 1, Circle = 2, CustomMesh = 3 }

/// <summary>Finds the ways of one character.</summary>
public interface IRoleFindPathAgent
{
    IRoleFindPathAgent GetNewObj();
    void SetRoleRoot(Transform roleRoot, Transform rotateRoot);
    /// <summary>The answer may come in a later frame, but on the main thread.</summary>
    void StartFindPath(Vector3 startPoint, Vector3 targetPoint);
    Vector3 GetWallReboundOffect(Vector3 startPoint, Vector3 targetPoint, float safetyDistance, float roleFrameSpeed);
    /// <summary>A path begins where the character stands and ends as near the target as the map allows.</summary>
    void GetPathCallback(Action<Vector3[]> onGetPathsEvent);
    void Romove();
}

public interface IFindPathMapAdapter
{
    void CreateGrid(byte gridType);
    void SetBounde(Bounds bounds, bool isBuildNavMesh);
}

public interface IFindPathObstacle
{
    IFindPathObstacle GetNewObj(SceneObject go, EObcType type, Vector3 centerOffect, Vector3 areaScale);
    void SetCorePos(Vector3 pos);
}
