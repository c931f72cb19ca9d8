/*
 * Moves the hand's root, wrist and finger controls towards a recorded pose, by a share of the way,
 * at once or over time. SetHandAction drives it: root first, then wrist, then fingers, with
 * SetAnchor, Bring and Turn doing the writing for each part. SetHandInitDefState uses the same
 * path to put the hand in its start pose, and Capture goes the other way, reading a standing rig
 * into pose data.
 */
using System.Collections;

namespace CSGames;

// Recorded poses.
public sealed partial class PianoHand
{
    /// <summary>Asks for a share of the way to a pose. A time of 0 or less sets it at once.</summary>
    public sealed class HandActionData(HandAnimFrameData afData, float animTime = -1, float lerp = 1)
    {
        public HandAnimFrameData afData = afData;
        /// <summary>With one, the wrist moves by the difference between the two poses.</summary>
        public HandAnimFrameData afOffectStartData;
        /// <summary>
        /// SetHandAction clamps lerp to 0..1, so the default of 1 goes the whole way.
        /// </summary>
        public float animTime = animTime, lerp = lerp;
        /// <summary>
        /// The root is left out unless asked for, so a pose does not move the hand's base.
        /// </summary>
        public bool isSetWristPos = true, isSetWristRotate = true, isSetFingerPos = true, isSetFingerRotate = true, isSetRoot;

        public void SetTran(bool isSetWristPos, bool isSetWristRotate, bool isSetFingerPos, bool isSetFingerRotate, bool isSetRoot)
        {
            (this.isSetWristPos, this.isSetWristRotate) = (isSetWristPos, isSetWristRotate);
            (this.isSetFingerPos, this.isSetFingerRotate, this.isSetRoot) = (isSetFingerPos, isSetFingerRotate, isSetRoot);
        }
    }

    public void SetHandInitDefState()
    {
        // Finger places are written as local positions, so the controls, thumb included, must hang
        // under the wrist first.
        FingerSetParent(m_wristCtr, null);
        var start = new HandActionData(animData.defStartPos);
        start.SetTran(true, true, true, true, true);
        SetHandAction(start);
    }

    public void SetHandAction(HandActionData _data)
    {
        float share = Math.Clamp(_data.lerp, 0, 1), time = _data.animTime;
        HandAnimFrameData pose = _data.afData;
        // Set at once, the root carries its child the wrist along, so wristWay below starts from
        // where that leaves it.
        if (_data.isSetRoot) Bring(root, Vector3.Lerp(root.Position, pose.rootData.pos, share), time, isLocal: false);

        // Anchors jump the whole way at once, whatever the share, time or flags.
        SetAnchor(m_hand.arm, pose.wristData);
        // With a start pose at x 2, a pose at 5, a wrist at 10 and a share of 0.5, the wrist goes
        // to 11.5; without a start pose it would go to 7.5.
        Vector3 wristWay = pose.wristData.pos - (_data.afOffectStartData?.wristData.pos ?? m_wristCtr.Position);
        if (_data.isSetWristPos) Bring(m_wristCtr, m_wristCtr.Position + wristWay * share, time, isLocal: false);
        // Turned before the fingers, whose rotations are in world space: a wrist set later would
        // swing its children off them.
        if (_data.isSetWristRotate) Turn(m_wristCtr, pose.wristData, share, time);

        foreach ((PianoFinger finger, FingerData part) in o_fingerArr.Zip(pose.fingerDataArr))
        {
            SetAnchor(finger.mFinger, part);
            if (_data.isSetFingerPos) Bring(finger.ctr, Vector3.Lerp(finger.ctr.LocalPosition, part.lPos, share), time, isLocal: true);
            if (_data.isSetFingerRotate) Turn(finger.ctr, part, share, time);
        }
    }

    /// <summary>The pose in which a rig stands, for a hand data file.</summary>
    public static HandAnimFrameData Capture(CHand hand)
    {
        // Zip fills only the finger entries this new pose already holds; it adds none.
        var pose = new HandAnimFrameData();
        pose.rootData.SetData(hand.Transform, null);
        pose.wristData.SetData(hand.arm.targetGo, hand.arm.anchorGo);
        foreach ((CJointIK finger, FingerData part) in hand.fingers.Zip(pose.fingerDataArr)) part.SetData(finger.targetGo, finger.anchorGo);
        return pose;
    }

    static void SetAnchor(CJointIK chain, FingerData part)
    {
        // Zero counts as no recorded anchor and leaves the present one alone.
        if (part.anchorTf_lPos != Vector3.zero) chain.anchorGo.LocalPosition = part.anchorTf_lPos;
    }

    static void Bring(Transform node, Vector3 place, float time, bool isLocal)
    {
        if (time > 0) CTrans.Move_FixedTime(node, place, time, isLocal, null);
        else if (isLocal) node.LocalPosition = place;
        else node.Position = place;
    }

    static void Turn(Transform node, FingerData part, float share, float time)
    {
        Quaternion from = node.Rotation, to = Quaternion.Slerp(from, Quaternion.Euler(part.eulerAngles), share);
        if (time > 0) node.StartRoutine(TurnOver(node, from, to, time));
        else node.Rotation = to;
    }

    static IEnumerator TurnOver(Transform node, Quaternion from, Quaternion to, float time)
    {
        // The wait comes first, so turning starts a frame later. Capping the share at 1 ends
        // exactly on the goal: with a time of 0.1 and frames of 0.04, the shares are 0.4, 0.8 and
        // 1.
        for (float passed = 0; passed < time;)
        {
            yield return null;
            passed += Time.Delta;
            node.Rotation = Quaternion.Slerp(from, to, MathF.Min(passed / time, 1));
        }
    }
}
