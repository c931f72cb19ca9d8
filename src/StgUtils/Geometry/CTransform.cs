/*
 * Moves objects along precomputed points, and offers helpers that search, name, place, turn and
 * clear parts of the transform tree. The Move_ and RoleJump_ methods work out positions with due
 * times and hand them to Begin, which takes a new id from ResetMoveId, starts the clock and runs
 * _Move as a routine. _Move shows at most one point a frame and gives up when its id is no longer
 * the current one for the transform. The ids lie in one static manager that Rigidbody2DFixedMove
 * uses too, so the two kinds of run also displace each other.
 */
using System.Collections;
using CSUtils;
using StageEngine;

namespace StgUtils;

/// <summary>
/// A move reports e02_run for each point it shows and e03_end once, after the object has been put
/// on the target.
/// </summary>
public enum EAnimState { e01_start = 1, e02_run = 2, e03_end = 3 }

/// <summary>
/// Scripted movement and small helpers on transforms. A new run on an object silences every older one, also runs of games
/// that take their ids here.
/// </summary>
public static partial class CTransform
{
    const string tag = "CTransform";
    /// <summary>
    /// Filled once, when the class is initialised; to switch the log later, set this field itself.
    /// </summary>
    public static bool isShowLog = CLogCat.isShowTestLog;
    static readonly CLoopIdManager _loopIdManager = new();

    /// <summary>A movement under way: points with their due times, shown one a frame.</summary>
    public sealed class MoveData
    {
        public int moveId { get; set; }
        public Transform root { get; set; }
        public Vector3 targetPos { get; set; }
        /// <summary>
        /// The next point to show; _Move advances it both for points shown and for points skipped.
        /// </summary>
        public int index { get; set; }
        public bool isLocal { get; set; }
        public Vector3[] posArr { get; set; }
        /// <summary>
        /// Seconds after startTime at which the point with the same index falls due. They must
        /// ascend, since _Move stops skipping at the first one that is not overdue.
        /// </summary>
        public float[] timeArr { get; set; }
        public double startTime { get; set; }
        /// <summary>Set by the caller: the object stays where it is, and no end is reported.</summary>
        public bool isStopDelay;
        public Action<EAnimState, Vector3> callback;

        public void Init(int moveId, Transform root, Vector3 targetPos, bool isLocal) =>
            (this.moveId, this.root, this.targetPos, this.isLocal, index) = (moveId, root, targetPos, isLocal, 0);
        /// <summary>
        /// The clock starts here and not at the first point shown, so the wait for the routine's
        /// first step already counts.
        /// </summary>
        public void Init2(Vector3[] posArr, float[] timeArr, Action<EAnimState, Vector3> call) =>
            (this.posArr, this.timeArr, callback, startTime) = (posArr, timeArr, call, Time.RealNow);

        internal Vector3 Place
        {
            set { if (isLocal) root.LocalPosition = value; else root.Position = value; }
        }
    }

    // Runs

    public static int ResetMoveId(Transform root) =>
        root == null ? RandomSource.Range(int.MinValue, int.MaxValue) : _loopIdManager.ResetLoopId(root.Id);
    /// <summary>
    /// A null root matches no id, so the random number that ResetMoveId returns for it never passes
    /// as a current run.
    /// </summary>
    public static bool MoveIdIsEqual(Transform root, int moveId) => root is not null && _loopIdManager.isEqual(root.Id, moveId);
    public static void ClearMoveId() => _loopIdManager.Clear();

    // Movement

    public static MoveData Move_FixedTime(Transform root, Vector3 targetPos, float time, bool isLocal,
        Action<EAnimState, Vector3> call = null)
    {
        Vector3 start = PlaceOf(root, isLocal);
        Log(() => $"Move.....移动动画.开始......new ArrLength={CDelay.Steps(time * CVector3.targetFrameRate)}...."
            + $"{root.Name}........parent={ParentName(root)}......isLocal={isLocal}...currLPos={root.LocalPosition}...."
            + $"currPos={root.Position}....targetPos={targetPos}");
        int count = CDelay.Steps(time * CVector3.targetFrameRate);
        // Places and due times come from the same ratios and so stay in step: 4 points over 2
        // seconds lie at 0.125, 0.375, 0.625 and 0.875 of the way and fall due at 0.25, 0.75, 1.25
        // and 1.75 seconds.
        float[] ratios = Middles(count);
        return Begin(root, targetPos, isLocal, Array.ConvertAll(ratios, f => start + (targetPos - start) * f),
            Array.ConvertAll(ratios, f => time * f), call);
    }

    /// <summary>
    /// The distance is measured in the space that isLocal selects, so targetPos and speed must be
    /// given in that space too.
    /// </summary>
    public static MoveData Move_FixedSpeed(Transform root, Vector3 targetPos, float speed, bool isLocal,
        Action<EAnimState, Vector3> call = null) =>
        Move_FixedTime(root, targetPos, Vector3.Distance(PlaceOf(root, isLocal), targetPos) / speed, isLocal, call);

    /// <summary>Through key points, each reached at its share of the time.</summary>
    public static MoveData Move_FixedTime(
        Transform root, Vector3[] keyPosArr, float[] keyPosTimeRatioArr, float time, bool isLocal,
        Action<EAnimState, Vector3> call = null)
    {
        Log(() => $"Move.....移动动画.开始..... ..{root.Name}........parent={ParentName(root)}......isLocal={isLocal}");
        // At least two key points are needed, with one ratio each; otherwise nothing moves and the
        // caller gets null instead of a MoveData.
        if (keyPosArr.Length < 2 || keyPosArr.Length != keyPosTimeRatioArr.Length)
        {
            CLog.Ex(tag, "超级错误.....");
            return null;
        }
        List<Vector3> points = [];
        List<float> times = [];
        Vector3 from = PlaceOf(root, isLocal);
        float ratio = 0, startTime = 0;
        for (int key = 0; key < keyPosArr.Length; key++)
        {
            // The ratios are cumulative shares of the whole time, not lengths: with a time of 2
            // seconds, 0.25 and 1 give segments of 0.5 and 1.5 seconds.
            float segment = (keyPosTimeRatioArr[key] - ratio) * time;
            // The cast drops part frames, so a segment shorter than one frame adds no points. Its
            // key point still serves as the start of the next segment.
            foreach (float f in Middles((int)(segment * CVector3.targetFrameRate)))
            {
                points.Add(from + (keyPosArr[key] - from) * f);
                times.Add(startTime + segment * f);
            }
            startTime += segment;
            ratio = keyPosTimeRatioArr[key];
            from = keyPosArr[key];
        }
        // After the loop, from holds the last key point, which thereby becomes the target that
        // _Move sets at the end.
        return Begin(root, from, isLocal, [.. points], [.. times], call);
    }

    /// <summary>A jump arc, as high as it is wide.</summary>
    public static MoveData RoleJump_FixedTime(
        Transform root, Vector3 targetPos, bool isLocal, float time, float highRatio = 1,
        Action<EAnimState, Vector3> call = null)
    {
        int count = (int)(time * CVector3.targetFrameRate);
        Vector3[] arc = CVector3.RoleJumpHigh(PlaceOf(root, isLocal), targetPos, count, highRatio, false);
        return Begin(root, targetPos, isLocal, arc, Array.ConvertAll(Middles(count), f => time * f), call);
    }

    /// <summary>
    /// The time is twice what the straight way would take: 3 units at speed 2 last 3 seconds.
    /// </summary>
    public static MoveData RoleJump_FixedSpeed(
        Transform root, Vector3 targetPos, bool isLocal, float speed, float highRatio = 1,
        Action<EAnimState, Vector3> call = null) =>
        RoleJump_FixedTime(root, targetPos, isLocal, 2 * Vector3.Distance(PlaceOf(root, isLocal), targetPos) / speed, highRatio, call);

    static MoveData Begin(Transform root, Vector3 targetPos, bool isLocal, Vector3[] points, float[] times,
        Action<EAnimState, Vector3> call)
    {
        var data = new MoveData();
        // The new id must be taken before the routine starts, as _Move compares against it at its
        // first check. This also ends the older run on the same root.
        data.Init(ResetMoveId(root), root, targetPos, isLocal);
        data.Init2(points, times, call);
        CMono.mono.StartRoutine(_Move(data));
        return data;
    }

    /// <summary>Points that are overdue are skipped; none is waited for. Another screen over the object holds it, hiding it does not.</summary>
    public static IEnumerator _Move(MoveData data)
    {
        while (true)
        {
            // Waiting at least one frame first lets the caller receive the MoveData, and set
            // isStopDelay, before any point is shown. The clock runs on while the object is held,
            // so points that fell due meanwhile are skipped afterwards.
            do yield return null;
            while (data.root != null && !data.root.Object.ActiveInScene && data.root.IsPresent);
            // Checked after the wait, because a newer run, the loss of the object or a stop may
            // have come during it. The object is then not put on the target.
            if (!MoveIdIsEqual(data.root, data.moveId) || data.root == null || data.isStopDelay) yield break;

            // With due times 0.25, 0.75, 1.25 and 1.75 and 0.8 seconds elapsed, the first two are
            // skipped, the third is shown now and the fourth is next.
            float elapsed = (float)(Time.RealNow - data.startTime);
            while (data.index < data.timeArr.Length && data.timeArr[data.index] < elapsed) data.index++;
            if (data.index >= data.posArr.Length) break;
            Vector3 point = data.posArr[data.index++];
            data.Place = point;
            data.callback?.Invoke(EAnimState.e02_run, point);
        }
        // The points are middles of slices and stop short of the end, so the exact target is set
        // here. A move without points jumps to it after its first wait.
        data.Place = data.targetPos;
        Log(() =>
            $"Move.....移动动画..结束.......{data.root.Name}.........parent={ParentName(data.root)}.....isLocal={data.isLocal}....targetPos={data.targetPos}");
        data.callback?.Invoke(EAnimState.e03_end, data.targetPos);
    }

    /// <summary>The middles of equal slices of the way.</summary>
    static float[] Middles(int count) => [.. Enumerable.Range(0, Math.Max(count, 0)).Select(i => (i + 0.5f) / count)];

    static Vector3 PlaceOf(Transform root, bool isLocal) => isLocal ? root.LocalPosition : root.Position;
    static string ParentName(Transform root) => root.Parent == null ? "" : root.Parent.Name;

    static void Log(Func<string> text)
    {
        // The text comes as a function, so that it is put together only when the log is on.
        if (isShowLog) CLog.i(tag, text());
    }

    // The tree

    /// <summary>The first descendant whose name contains the text; direct children go first.</summary>
    public static Transform SearchPoint(Transform roleRoot, string searchName)
    {
        for (int i = 0; i < roleRoot.ChildCount; i++)
            if (roleRoot.Child(i).Name.Contains(searchName, StringComparison.Ordinal)) return roleRoot.Child(i);
        // Goes depth first: all that lies below one child is searched before the next child's
        // descendants.
        for (int i = 0; i < roleRoot.ChildCount; i++)
            if (SearchPoint(roleRoot.Child(i), searchName) is { } found) return found;
        return null;
    }

    /// <summary>"Panel/Button" up to, and without, the given ancestor.</summary>
    public static string GetToParentPath(Transform currTr, Transform rootParent) => PathOf(currTr, rootParent, parent => parent.Name);
    /// <summary>"Canvas=True/Panel=False/Button": with the own active flags of the ancestors.</summary>
    public static string GetToParentPathIsShow(Transform currTr, Transform rootParent) =>
        PathOf(currTr, rootParent, parent => parent.Name + "=" + parent.Object.Active);

    static string PathOf(Transform currTr, Transform rootParent, Func<Transform, string> write)
    {
        if (currTr == null)
        {
            Platform.Log(LogKind.Error, "CTransform.GetToParentPath..错误....参数为null.....");
            return "";
        }
        string path = currTr.Name;
        // If rootParent is null or no ancestor, the walk goes on to the top of the tree.
        for (Transform parent = currTr.Parent; parent != null && parent != rootParent; parent = parent.Parent)
            path = write(parent) + "/" + path;
        return path;
    }

    public static void DestroyAllChildren(Component tran, bool isDestroyImmediate = false)
    {
        foreach (Transform child in Children(tran))
            if (isDestroyImmediate) CObject.DestroyImmediate(child.Object);
            else CObject.Destroy(child.Object);
    }

    public static void SetIsShowAllChildren(Component tran, bool isShow)
    {
        foreach (Transform child in Children(tran)) child.Object.Active = isShow;
    }

    /// <summary>
    /// Returns a copy, so that destroying children while looping cannot shift the indexes of those
    /// still to come. A null component gives an empty array.
    /// </summary>
    static Transform[] Children(Component tran) =>
        tran == null ? [] : [.. Enumerable.Range(0, tran.Transform.ChildCount).Select(tran.Transform.Child)];

    /// <summary>Keeps y and sets z to 0.</summary>
    public static void SetPositionX(Component component, float x, bool isLocalPos = false)
    {
        if (component != null) SetPosition(component.Transform, new(x, PlaceOf(component.Transform, isLocalPos).y, 0), isLocalPos);
    }

    /// <summary>Keeps x and sets z to 0.</summary>
    public static void SetPositionY(Component component, float y, bool isLocalPos = false)
    {
        if (component != null) SetPosition(component.Transform, new(PlaceOf(component.Transform, isLocalPos).x, y, 0), isLocalPos);
    }

    static void SetPosition(Transform transform, Vector3 position, bool isLocal)
    {
        if (isLocal) transform.LocalPosition = position;
        else transform.Position = position;
    }

    /// <summary>Faces the target, then rolls towards the point that is to be above.</summary>
    public static void LookAt(Transform root, Vector3 target, Vector3 up)
    {
        root.Rotation = CVector3.Turn(Vector3.forward, target - root.Position);
        Vector3 place = root.Position;
        // Angle gives degrees and Cos takes radians. The angle is the one at the target, between
        // the ways to up and to the object; it must not be 90 degrees, and up must differ from the
        // target.
        float cos = MathF.Cos(Vector3.Angle(up - target, place - target) * (MathF.PI / 180));
        // Finds where the line from target through up crosses the plane through the object square
        // to its view, as a direction from the object. With the object at 0, target (0,0,2) and up
        // (0,2,0), the angle is 45 degrees, the factor 1 and level (0,2,0).
        Vector3 level = target + (up - target) * (Vector3.Distance(place, target) / cos / Vector3.Distance(target, up)) - place;
        float roll = Vector3.Angle(root.Up, level);
        // Angle has no sign, so the side is read from root.Right: under 90 degrees means level
        // leans to the right, and the roll is negative.
        root.Rotate(new(0, 0, Vector3.Angle(root.Right, level) < 90 ? -roll : roll));
    }
}
