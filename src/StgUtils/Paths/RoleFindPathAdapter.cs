using StageEngine;

namespace StgUtils;

/// <summary>Asks its agent for a way and walks a character along it.</summary>
public sealed class RoleFindPathAdapter
{
    /// <summary>For so many seconds an unanswered request keeps new ones out.</summary>
    const float Patience = 3, NonePending = float.NegativeInfinity;

    /// <summary>The installed agent, from which each adapter gets its own.</summary>
    public static IRoleFindPathAgent findPathAgent;

    IRoleFindPathAgent o_agent;
    Transform roleRoot, rotateRoot;
    bool isOnlyCalcPath_NoMove;
    Vector3 __targetPoint;
    double _calcPathStartTime = NonePending, stageStartTime;
    float stageTotalTime;
    int roleRunStageIndex;
    Quaternion targetRotation;
    Vector3[] pathPosArr;

    static RoleFindPathAdapter() => FrameLoop.Beginning += () => findPathAgent = null;

    public RoleFindPathAdapter() => parameter = new(this);

    public sealed class CParameter(RoleFindPathAdapter employer)
    {
        public float rotationSpeed = 10;
        public bool isCanUpdateMove = true;
        /// <summary>How near counts as there; it grows where a path ends farther from its target.</summary>
        public float stopDistance = 0.2f;
        /// <summary>With how far the path ended from the target.</summary>
        public Action<float> onReachedTarget;
        /// <summary>For a new path and at every change of segment: path, segment, and that distance.</summary>
        public Action<Vector3[], int, float> onPathCalcEnd;
        public Action<Vector3[], int> onRuningUpdateEvent;

        public float moveSpeed
        {
            get;
            set
            {
                if (employer.IsRuning && field > 0 && value > 0) employer.Stretch(field / value);
                field = value;
            }
        } = 4;
    }

    public CParameter parameter { get; }
    public float findPathMinDistance { get; set; }
    public bool IsRuning { get; private set; }
    public Vector3 TargetPoint => pathPosArr is [_, .., Vector3 last] ? last : roleRoot.Position;
    public float remainingDistance => Vector3.Distance(roleRoot.Position, TargetPoint);
    bool IsNearTarget => Vector3.Distance(roleRoot.Position, __targetPoint) <= parameter.stopDistance;

    public static RoleFindPathAdapter GetNewObj()
    {
        var adapter = new RoleFindPathAdapter { o_agent = findPathAgent.GetNewObj() };
        adapter.o_agent.GetPathCallback(path =>
        {
            adapter._calcPathStartTime = NonePending;
            if (!adapter.isOnlyCalcPath_NoMove) adapter.StartRun(path);
        });
        return adapter;
    }

    public void SetRoleRoot(Transform roleRoot, Transform rotateRoot)
    {
        (this.roleRoot, this.rotateRoot) = (roleRoot, rotateRoot);
        o_agent.SetRoleRoot(roleRoot, rotateRoot);
    }

    public void Romove() => o_agent.Romove();
    public void SetStopRun() => IsRuning = false;

    public Vector3 GetWallReboundOffect(Vector3 startPoint, Vector3 targetPoint, float safetyDistance, float roleSpeed) =>
        o_agent.GetWallReboundOffect(startPoint, targetPoint, safetyDistance, roleSpeed);

    public void StartFindPath(Vector3 targetPoint, bool isOnlyCalcPath_NoMove = false)
    {
        __targetPoint = targetPoint;
        if (!parameter.isCanUpdateMove || Time.RealNow - _calcPathStartTime is > 0 and < Patience) return;
        (this.isOnlyCalcPath_NoMove, _calcPathStartTime) = (isOnlyCalcPath_NoMove, Time.RealNow);
        o_agent.StartFindPath(roleRoot.Position, targetPoint);
    }

    public void StartRun(Vector3[] pathPosArr)
    {
        _calcPathStartTime = NonePending;
        if (pathPosArr is not { Length: >= 2 })
        {
            parameter.onReachedTarget?.Invoke(1);
            return;
        }
        findPathMinDistance = Vector3.Distance(__targetPoint, pathPosArr[^1]);
        parameter.stopDistance = Math.Max(parameter.stopDistance, findPathMinDistance);
        (this.pathPosArr, IsRuning) = (pathPosArr, true);
        BeginSegment(0);
    }

    void BeginSegment(int index)
    {
        Vector3[] path = pathPosArr;
        roleRunStageIndex = index;
        if (index + 1 < path.Length)
        {
            (stageStartTime, stageTotalTime) = (Time.Now, Vector3.Distance(path[index], path[index + 1]) / parameter.moveSpeed);
            Quaternion facing = rotateRoot.Rotation;
            rotateRoot.LookAt(path[index + 1]);
            (targetRotation, rotateRoot.Rotation) = (rotateRoot.Rotation, facing);
        }
        else
        {
            IsRuning = false;
            if (!IsNearTarget) roleRoot.Position = Vector3.MoveTowards(roleRoot.Position, __targetPoint, 0.95f * parameter.stopDistance);
            parameter.onReachedTarget?.Invoke(findPathMinDistance);
        }
        parameter.onPathCalcEnd?.Invoke(path, index, findPathMinDistance);
    }

    /// <summary>For its owner to call once a frame.</summary>
    public void IUpdate()
    {
        if (!IsRuning || !parameter.isCanUpdateMove) return;
        int index = roleRunStageIndex;
        float time = (float)(Time.Now - stageStartTime);
        if (time >= stageTotalTime || index + 2 == pathPosArr.Length && IsNearTarget)
        {
            BeginSegment(index + 1);
            return;
        }
        roleRoot.Position = Vector3.Lerp(pathPosArr[index], pathPosArr[index + 1], time / stageTotalTime);
        bool isTurning = Quaternion.Angle(rotateRoot.Rotation, targetRotation) > 5;
        rotateRoot.Rotation = isTurning
            ? Quaternion.Slerp(rotateRoot.Rotation, targetRotation, Time.Delta * parameter.rotationSpeed)
            : targetRotation;
        parameter.onRuningUpdateEvent?.Invoke(pathPosArr, index);
    }

    /// <summary>The share of the segment that is walked stays.</summary>
    void Stretch(float ratio)
    {
        stageStartTime = Time.Now - (Time.Now - stageStartTime) * ratio;
        stageTotalTime *= ratio;
    }
}
