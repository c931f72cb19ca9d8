namespace CSGames;

/// <summary>
/// Plays a rigged hand on the 3D piano. A fingering is five MIDI numbers, thumb first, with 0 for a finger that does not press.
/// </summary>
public sealed partial class PianoHand
{
    public const string tag = "PianoHand";
    public const float thunbOffectRatio = 0.0003f;
    const int Fingers = 5, Thumb = 0, Index = 1, Middle = 2, Little = 4;

    public enum EKeyType { e01_whiteKey = 1, e02_blackKey, e03_all }
    public enum EFingerType { e01_thumb = 1, e02_noThumb, e03_all }

    public Transform root;
    public CHand m_hand;
    public Transform m_wristCtr;
    public readonly PianoFinger[] o_fingerArr = new PianoFinger[Fingers];
    public bool isRight;
    public Vector3 wristToRootOffect;
    public string nameStr;
    public Vector3[] lastFingerTargetPosArr;
    public bool isNeedMoveWrist;
    /// <summary>From one finger to the next.</summary>
    public float fingerHDistance;
    public PianoMono m_piano;
    public GestureAnimInfo animData;
    public Vector3 lastWristCtrsPos;
    /// <summary>On the keyboard's front edge; zero until the first posing.</summary>
    public Vector3 lastWristPosH;
    public EFingerType currPressIsThumb;
    public EKeyType lastKeyType;
    public bool currIsSingleFinger;
    public float currPalmOpenUnitLen;
    CDelay _delay;
    public PianoKey[] lastPressPianoKey;

    /// <summary>From the little finger towards the thumb.</summary>
    public Vector3 fingerHDirection { get; private set; }
    /// <summary>From the wrist towards the fingers.</summary>
    public Vector3 handVDirection { get; private set; }
    public float palmLen { get; private set; }

    public void Init(Transform root, bool isRight, GestureAnimInfo animData, PianoMono piano)
    {
        (this.root, this.isRight, this.animData, m_piano) = (root, isRight, animData, piano);
        m_hand = root.Get<CHand>();
        m_wristCtr = m_hand.arm.targetGo;
        m_wristCtr.SetParent(root, true);
        nameStr = root.Name + (isRight ? ".右手" : ".左手");
        for (int i = 0; i < Fingers; i++) o_fingerArr[i] = new PianoFinger(this, i, m_hand.fingers[i]);
        FingerSetParent(m_wristCtr, null);

        Vector3 palm = o_fingerArr[Index].mFinger.bone1Pos - m_wristCtr.Position;
        palmLen = palm.Length;
        handVDirection = palm.Axis().Normalized;
        fingerHDirection = (TargetOf(Thumb) - TargetOf(Little)).Axis().Normalized;
        wristToRootOffect = (root.Position - m_wristCtr.Position) * 0.9f + fingerHDirection * palmLen;
        fingerHDistance = Vector3.Distance(TargetOf(Index), TargetOf(Little)) / 3;
        SetHandInitDefState();
    }

    Vector3 TargetOf(int finger) => o_fingerArr[finger].ctr.Position;

    public void FingerSetParent(Transform fingerParent, Transform thumbParent)
    {
        foreach (PianoFinger finger in o_fingerArr)
            finger.ctr.SetParent(finger.index == Thumb && thumbParent != null ? thumbParent : fingerParent, true);
    }

    public void _WristAimRefresh2(byte callType, int index, Vector3 currPos) =>
        AimWrist(towardsMiddle: 0.5f, rise: 1.107f, mostSlack: 0.998f);

    public void _WristAimRefresh(byte callType, int index, Vector3 currPos)
    {
        AimWrist(towardsMiddle: 0.7f, rise: 0.7f, mostSlack: 0.8f);
        // Each finger is told its own place: given the wrist's, the fingertips would land on the wrist.
        foreach (PianoFinger finger in o_fingerArr) finger.UpdateCall(callType, false, finger.ctr.Position);
    }

    /// <summary>The more the index and middle fingers have to curl, the higher the knuckles rise.</summary>
    void AimWrist(float towardsMiddle, float rise, float mostSlack)
    {
        float Slack(int finger)
        {
            float reach = Vector3.Distance(m_wristCtr.Position, TargetOf(finger)) - palmLen;
            return MathF.Min(1 - reach / o_fingerArr[finger].mFinger.totalLength, mostSlack);
        }

        float slack = float.Lerp(Slack(Index), Slack(Middle), towardsMiddle);
        m_wristCtr.LookAt(Vector3.Lerp(TargetOf(Index), TargetOf(Middle), towardsMiddle) + Vector3.up * (palmLen * rise * slack));
    }
}
