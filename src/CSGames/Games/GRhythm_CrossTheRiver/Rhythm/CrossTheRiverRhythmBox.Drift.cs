/*
 * Moves a rhythm box in the water. Drift hands the body to physics with a starting velocity and
 * starts IDrift, which works once a frame: it turns the box back at the banks, reports once when
 * it has settled, rights its tilt and adds the buoyancy. The state goes from falling to in the
 * water to settled, and is kept in a DriftData that the helpers change by reference. The loop ends
 * when another move takes a new id or the body is gone.
 */
using System.Collections;
using static CrossTheRiver.CrossTheRiverData;
using static CrossTheRiver.CrossTheRiverRhythmScene;

namespace CrossTheRiver;

public enum DriftType { e01_fall = 2, e02_isEnterWater = 4, e03_end = 8 }

// A box in the water: it falls, splashes, bobs, keeps off the banks and rights itself. All lengths are world units.
public sealed partial class CrossTheRiverRhythmBox
{
    /// <summary>
    /// Within 0.1 degrees of upright, on either side, the box counts as upright.
    /// </summary>
    const float rotateZmin = 0.1f, rotateZMax = 359.9f;
    const float BankGap = 0.05f, SettledSpeed = 0.2f, Current = 0.03f;

    struct DriftData
    {
        public int moveId;
        /// <summary>Where the middle of the box may be.</summary>
        public float wideMin, wideMax;
        /// <summary>
        /// The spin of the last frame, 0 at first, shows whether the turning is dying down.
        /// </summary>
        public float waterHigh, lastAngularVelocity;
        public DriftType state;
        public bool isFixingDirection, endIsPlayAudio;

        public override readonly string ToString() =>
            $"state={state}..........lastAngularVelocity={lastAngularVelocity}..........isFixingDirection={isFixingDirection}";
    }

    /// <summary>
    /// Does nothing, and never calls endEvrnt, if the box or its body is gone.
    /// </summary>
    void Drift(Vector2 velocity, bool endIsPlayAudio, Action endEvrnt)
    {
        if (root == null || m_rigidbody2D == null) return;
        SetPhysics(true, "节奏.水中开始 漂泊");
        m_rigidbody2D.Velocity = velocity;
        // Half the width of the whole box, which grows with its length in quarters. It keeps the
        // edges, not just the middle, between the banks.
        float halfWidth = boxDefRadiusSize.x * data.boxLength;
        var drift = new DriftData
        {
            moveId = CTransform.ResetMoveId(root),
            wideMin = _scene.o_boxBgStartPos.x + halfWidth,
            wideMax = _scene.o_boxBgEndPos.x - halfWidth,
            waterHigh = _scene.o_boxBgStartPos.y,
            state = DriftType.e01_fall,
            endIsPlayAudio = endIsPlayAudio,
        };
        (string parent, Vector3 target) = (root.Parent.Name, new(velocity.x, drift.waterHigh));
        Trace(tag,
            $"Drift.....动力学移动.. 开始.........{root.Name}.......animId={drift.moveId}.....parent={parent}.....targetPosi={target}....velocity={velocity}");
        root.StartRoutine(IDrift(drift, endEvrnt));
    }

    /// <summary>Goes on after the box has settled, until something else moves it.</summary>
    IEnumerator IDrift(DriftData drift, Action settled)
    {
        while (IsStillMoving(drift.moveId, "moveId不相等..........", isAlwaysTold: false) && m_rigidbody2D != null)
        {
            Vector2 place = root.Position;
            if (place.x > drift.wideMax) LeaveBank(drift, -1);
            if (place.x < drift.wideMin) LeaveBank(drift, 1);

            bool isLevel = place.y > crossTheRiver_boxHighMin && place.y < crossTheRiver_boxHighMax;
            // Settled means at the right height, slow and not being righted. The state then keeps
            // settled from being called again, while the box goes on bobbing.
            if (drift.state != DriftType.e03_end && isLevel && !drift.isFixingDirection && m_rigidbody2D.Velocity.Length < SettledSpeed)
            {
                drift.state = DriftType.e03_end;
                settled?.Invoke();
            }
            // Runs before Buoyancy, which sets the state on entering the water, so righting starts
            // a frame after the splash at the earliest.
            FixingDirection(m_rigidbody2D, ref drift);
            m_rigidbody2D.AddForce(Buoyancy(place, ref drift));
            yield return null;
        }
    }

    /// <summary>
    /// way is the direction back to the middle: -1 from the right bank, 1 from the left.
    /// </summary>
    void LeaveBank(in DriftData drift, int way)
    {
        Vector2 speed = m_rigidbody2D.Velocity;
        float bank = way < 0 ? drift.wideMax : drift.wideMin;
        string tail = $"{root.Position}.....velocity={speed}....dta={drift}...";
        if (way < 0)
            Trace(tag, $"IDrift......位置限制..太大..........{root.Name}.........animId={drift.moveId}....parent={root.Parent.Name}...........currPos={tail}");
        else Trace(tag, $"IDrift......位置限制..太小..........{root.Name}......animId={drift.moveId}....parent={root.Parent.Name}.........currPos={tail}");
        m_rigidbody2D.MoveTo(new(bank + way * BankGap, root.Position.y));
        // At least 0.05 away from the bank, so that a box that has come to rest there still leaves
        // it. The vertical speed is kept.
        m_rigidbody2D.Velocity = new(way * MathF.Max(MathF.Abs(speed.x), BankGap), speed.y);
    }

    /// <summary>
    /// Gives the force for this frame and sets the drag, which is stronger in the water than in the
    /// air.
    /// </summary>
    Vector2 Buoyancy(Vector2 place, ref DriftData drift)
    {
        float depth = drift.waterHigh - place.y;
        (m_rigidbody2D.Drag, m_rigidbody2D.AngularDrag) = depth < 0 ? (0.5f, 0.2f) : (2, 1);
        // Above the water the force points down: 0.1 above gives -0.1, and more than 0.2 above
        // gives -1.
        if (depth < 0) return new(0, depth < -0.2f ? -1 : depth);
        // The first frame at or below the surface splashes and sounds; the change of state keeps
        // it from happening twice.
        if (drift.state == DriftType.e01_fall)
        {
            drift.state = DriftType.e02_isEnterWater;
            ClickEffect(drift.endIsPlayAudio, CrossTheRiverAssetManage.effect_waterSpray, 1.5f);
        }
        float toMiddle = place.x <= (drift.wideMin + drift.wideMax) / 2 ? Current : -Current;
        // The deeper, the stronger the lift: at 0.3 deep in the left half the force is (0.045,
        // 0.45). Near the surface the pull to the middle stops.
        return new Vector2(depth > 0.1f ? toMiddle : 0, depth) * 1.5f;
    }

    /// <summary>Takes back a little of the tilt: much while it is large, hardly any near upright.</summary>
    static void FixingDirection(Body2D body, ref DriftData drift)
    {
        float angle = (body.Transform.EulerAngles.z + 360) % 360;
        // The distance from upright on either side: 350 degrees is a tilt of 10.
        float tilt = angle <= 180 ? angle : 360 - angle;
        bool isAfloat = MathF.Abs(body.Transform.Position.y - drift.waterHigh) < boxDefRadiusSize.y;
        bool isSlowing = MathF.Abs(drift.lastAngularVelocity) > MathF.Abs(body.AngularVelocity) || drift.lastAngularVelocity == 0;
        // Righting waits until the spin slackens, so that it does not work against a turn that is
        // still growing.
        bool begins = drift.state != DriftType.e01_fall && tilt > 2 && isSlowing;
        bool isWatched = body.Object == testCurrBoxGo;
        if (isWatched)
            CLog.i(tag, $"旋转..检查.......rotateZ={angle}...._rotateZ={tilt}......dta={drift}.....angularVelocity={body.AngularVelocity}");
        if (isWatched && begins && isAfloat && !drift.isFixingDirection) Report($"旋转.开始... ..............rotationZ={angle}");
        // Once begun, righting goes on without the starting conditions, but stops if the box
        // leaves the surface.
        drift.isFixingDirection = isAfloat && (drift.isFixingDirection || begins);
        if (drift.isFixingDirection && angle is > rotateZmin and < rotateZMax)
        {
            // A tilt of 40 becomes 36.4, 4 becomes 2, and 1 becomes 0.2.
            float less = tilt * tilt / (tilt + 4);
            // Turns back to the side it came from: 320 degrees, a tilt of 40, becomes 323.6.
            body.TurnTo(angle > 180 ? 360 - less : less);
            if (isWatched) CLog.i(tag, $"旋转..............._rotateZ={less}.........lerp={tilt / (tilt + 4)}");
        }
        else if (drift.isFixingDirection)
        {
            (drift.isFixingDirection, body.AngularVelocity) = (false, 0);
            // Ends exactly upright and without spin, which also lets IDrift report the box as
            // settled.
            body.TurnTo(0);
            if (isWatched) CLog.i(tag, "旋转..结束..... ......");
        }
        drift.lastAngularVelocity = body.AngularVelocity;
    }
}
