/*
 * Gives objects colliders and bodies, switches a 2D body between floating and parked, and moves
 * such a body along a straight line. Rigidbody2DFixedMove parks the body, works out all points
 * beforehand and starts _Rigidbody2DFixedMove, which sets one point a frame and frees the body at
 * the end. The run takes its id from ResetMoveId, so it shares the rule of one run per object with
 * the other moves of CTransform.
 */
using System.Collections;
using StageEngine;

namespace StgUtils;

// Bodies and their boxes.
public static partial class CTransform
{
    /// <summary>The object's box, as large as its rect.</summary>
    public static OverlapBox AddBoxCollider2D(UiRect root)
    {
        // An existing box is reused, so a second call only resizes it; later changes of the rect
        // are not followed.
        OverlapBox box = root.Object.GetOrAdd<OverlapBox>();
        box.Size = root.Size;
        return box;
    }

    public static BoxCollider AddBoxCollider(Transform root, bool isTrigger)
    {
        BoxCollider box = root.Object.GetOrAdd<BoxCollider>();
        box.IsTrigger = isTrigger;
        return box;
    }

    public static Body3D AddRigidbody(Transform root, bool isCanRotation)
    {
        Body3D body = root.Object.GetOrAdd<Body3D>();
        body.FreezeRotation = !isCanRotation;
        return body;
    }

    public static void TestPos(UiRect root) => TestPos(root.Position, root.Name);

    /// <summary>Leaves a marker there, for debugging.</summary>
    public static void TestPos(Vector3 position, string name)
    {
        BoxShape marker = CVector3_Test.Mark("TestPos_" + name, position, new(0.3f, 0.3f, 1));
        Platform.Log(LogKind.Error, $"TestPos....{marker.Name}.........{position}...");
    }

    public static Body2D AddRigidbody2D(UiRect root, bool isCanRotation)
    {
        Body2D body = root.Object.GetOrAdd<Body2D>();
        body.FreezeRotation = !isCanRotation;
        return body;
    }

    /// <summary>Floats freely, or is parked: held in place and touched by nothing.</summary>
    public static void SetColliderEnabled(Body2D rigidbody2D, OverlapBox boxCollider2D, bool isEnabled, string log = "")
    {
        if (rigidbody2D != null)
        {
            rigidbody2D.GravityScale = 0;
            rigidbody2D.Drag = isEnabled ? 0.2f : 0;
            rigidbody2D.Mass = isEnabled ? 0.1f : 0;
            // Old motion is dropped on parking and on release, so a freed body starts from rest.
            rigidbody2D.Velocity = Vector2.zero;
            rigidbody2D.IsKinematic = rigidbody2D.FreezeRotation = !isEnabled;
        }
        // Either argument may be null: the body is handled above even when there is no box.
        if (boxCollider2D == null) return;
        boxCollider2D.Enabled = isEnabled;
        Log(() => $"SetColliderEnabled....{isEnabled}....{boxCollider2D.Name}....{boxCollider2D.Enabled}...{log}.");
    }

    public static void MovePosition(Transform root, Body2D rigidbody2D, Vector3 pos)
    {
        if (rigidbody2D == null) root.Position = pos;
        else rigidbody2D.MoveTo(pos);
    }

    /// <summary>One point a frame, parked on the way. A newer run leaves the body parked.</summary>
    public static void Rigidbody2DFixedMove(Transform root, Body2D rigidbody2D, OverlapBox boxCollider2D, Vector3 targetPos,
        float speed, Action endCall = null)
    {
        Vector3 start = root.Position;
        // The way over the speed gives seconds, and times the frame rate gives frames: 6 units at
        // speed 3 and a rate of 60 pass 120 to Steps.
        float[] ratios = Middles(CDelay.Steps(Vector3.Distance(start, targetPos) * CVector3.targetFrameRate / speed));
        Log(() => $"Move.....节奏.水中漂泊--箱子交换...开始.......new ArrLength={ratios.Length}...{root.Name}......"
            + $"parent={ParentName(root)}....currPosi={start}....targetPos={targetPos}");
        SetColliderEnabled(rigidbody2D, boxCollider2D, false, "节奏.水中漂泊--箱子交换..开始");
        // Taking a new id here makes a run already under way on this root stop at its next check.
        CMono.mono.StartRoutine(_Rigidbody2DFixedMove(
            ResetMoveId(root), root, rigidbody2D, boxCollider2D,
            Array.ConvertAll(ratios, f => start + (targetPos - start) * f), 0, endCall));
    }

    public static IEnumerator _Rigidbody2DFixedMove(
        int moveId, Transform root, Body2D rigidbody2D, OverlapBox boxCollider2D, Vector3[] posArr, int index,
        Action endCall)
    {
        for (; index < posArr.Length; index++)
        {
            // Leaving here skips both the release below and endCall.
            if (!MoveIdIsEqual(root, moveId) || root == null) yield break;
            MovePosition(root, rigidbody2D, posArr[index]);
            yield return null;
        }
        // With no points the loop is skipped, and the body is freed and endCall invoked without a
        // move.
        SetColliderEnabled(rigidbody2D, boxCollider2D, true, "节奏.水中漂泊--箱子交换...结束");
        Log(() =>
            $"Move.....节奏.水中漂泊--箱子交换....结束........{root.Name}......parent={ParentName(root)}....currPosi={root.Position}....index={posArr.Length - 1}");
        endCall?.Invoke();
    }
}
