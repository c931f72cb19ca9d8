namespace CSGames;

/// <summary>One finger of a <see cref="PianoHand"/>: its joint chain and the node that the chain reaches for.</summary>
public sealed class PianoFinger
{
    const float Straight = 0.999f, Landing = 0.08f;

    public readonly int index;
    public bool isPress;
    public Vector3 currFingerTargetPos;
    /// <summary>How far it reaches from the wrist.</summary>
    public readonly float wristFingerLength;
    public readonly CJointIK mFinger;
    public readonly PianoHand emploer;
    public readonly Vector3 fingerLiftOffect;
    public bool isMoveing;
    public readonly float thumbLen;
    public Vector3 currPos;
    long last_updateCall = -1;

    public PianoFinger(PianoHand emploer, int index, CJointIK mFinger)
    {
        (this.emploer, this.index, this.mFinger) = (emploer, index, mFinger);
        fingerLiftOffect = (Vector3.up * 0.4f - emploer.fingerHDirection * 0.15f) * emploer.palmLen;
        wristFingerLength = Vector3.Distance(emploer.m_wristCtr.Position, mFinger.bone1Pos) + mFinger.totalLength;
        if (!IsThumb) return;
        thumbLen = mFinger.totalLength * Straight;
        mFinger.bendRatio = Straight;
    }

    public Transform ctr => mFinger.targetGo;
    bool IsThumb => index == 0;

    /// <summary>
    /// A finger lands exactly at the end of its movement. The thumb stays long: it slides up the key in place of bending.
    /// </summary>
    public void UpdateCall(byte callType, bool isFingerCallback, Vector3 currPos)
    {
        bool isEnd = callType == CAnim.Finished;
        if (!isEnd && (last_updateCall == Time.Frame || isMoveing && !isFingerCallback)) return;
        last_updateCall = Time.Frame;
        if (!IsThumb)
        {
            if (isEnd) ctr.Position = currPos;
            return;
        }
        float shortfall = thumbLen - Vector3.Distance(currPos, mFinger.bone1Pos);
        if (shortfall > 0) ctr.Position = currPos + emploer.handVDirection * shortfall;
    }

    /// <summary>Moves this finger by itself: nearly there and lifted, then down.</summary>
    public void SetPos(Vector3 currFingerTargetPos, float animTime, bool isLocal, bool isPress)
    {
        (this.currFingerTargetPos, this.isPress, isMoveing) = (currFingerTargetPos, isPress, true);
        if (IsThumb && !isPress)
        {
            CTrans.Move_FixedTime(ctr, currFingerTargetPos, animTime, isLocal, _Move_call);
            return;
        }
        float pressTime = MathF.Min(animTime * 0.3f, 0.3f), landing = pressTime > Landing ? Landing : 0;
        Vector3 above = Vector3.Lerp(ctr.Position, currFingerTargetPos, 0.95f) + fingerLiftOffect;
        CTrans.Move_FixedTime(ctr, above, animTime - pressTime, isLocal, (_, _, _) =>
        {
            CTrans.Move_FixedTime(ctr, currFingerTargetPos, landing, isLocal, _Move_call);
            landing = 0;
        });
    }

    public void _Move_call(byte callType, int index, Vector3 currPos)
    {
        this.currPos = currPos;
        UpdateCall(callType, true, currPos);
        if (callType == CAnim.Finished) isMoveing = false;
    }
}
