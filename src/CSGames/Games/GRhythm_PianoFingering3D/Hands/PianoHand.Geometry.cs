namespace CSGames;

// Where the fingertips and the wrist belong for one fingering.
public sealed partial class PianoHand
{
    /// <summary>How far each finger lies up its key, in finger spacings, for a closed, an open and a stretched hand.</summary>
    static readonly float[][] FingerDepths = [[0, 0.7f, 1, 0.9f, 0.4f], [0, 2.7f, 2.2f, 1.4f, 0.4f], [0, 3.7f, 2.8f, 1.9f, 0.4f]];

    /// <summary>One finger towards the thumb.</summary>
    Vector3 Spacing => fingerHDirection * fingerHDistance;

    static int[] Pressing(int[] keysArr) => [.. Enumerable.Range(0, Fingers).Where(finger => keysArr[finger] != 0)];

    public EKeyType _GetKeyType(int[] keysArr)
    {
        int pressed = 0, whites = 0, blacks = 0;
        foreach (int key in keysArr.Where(key => key != 0))
        {
            pressed++;
            if (m_piano.key_whiteKeysDic.ContainsKey(key)) whites++;
            else if (m_piano.key_blackKeysDic.ContainsKey(key)) blacks++;
            else CLog.Ee("超级错误", $" 钢琴不存在的key........{key}");
        }
        return whites == pressed ? EKeyType.e01_whiteKey : blacks == pressed ? EKeyType.e02_blackKey : EKeyType.e03_all;
    }

    public static EFingerType GetPressIsThumb(int[] keysArr) => Pressing(keysArr) switch
    {
        [Thumb] => EFingerType.e01_thumb,
        [not Thumb, ..] => EFingerType.e02_noThumb,
        _ => EFingerType.e03_all,
    };

    public static bool IsSingleFinger(int[] keysArr) => Pressing(keysArr).Length == 1;

    /// <summary>White keys between the thumb and the next pressing finger, beyond one for each finger.</summary>
    public float _CalcPalmOpenUnitLen(int[] keysArr, EFingerType currPressIsThumb)
    {
        if (currPressIsThumb != EFingerType.e03_all) return 0;
        float PlaceOf(int finger) => m_piano.key_objDic[keysArr[finger]].startKeyToCurrKeyOffectUnitLen;
        int next = Pressing(keysArr)[1];
        return (PlaceOf(next) - PlaceOf(Thumb)) * (isRight ? 1 : -1) - next;
    }

    public Vector3[] _CalculationFingerTargetPos(int[] keysArr, EFingerType currPressIsThumb,
        EKeyType currKeyType, float currPalmOpenUnitLen)
    {
        int[] pressing = Pressing(keysArr);
        Vector3[] targets = SpreadOnFrontEdge(keysArr, pressing);
        if (currPressIsThumb == EFingerType.e03_all) thumbIsCrossInPalm(keysArr, pressing, targets);

        Vector3 lift = (Vector3.up - handVDirection) * (palmLen * 0.1f), thumbGap = Spacing * thunbOffectRatio;
        Vector3 pressDepth = currKeyType == EKeyType.e01_whiteKey
            ? m_piano.whitePressPos_PianoStartOffect
            : m_piano.blackPressPos_PianoStartOffect;
        float[] depths = FingerDepths[currPalmOpenUnitLen switch { < 1 => 0, < 4 => 1, _ => 2 }];
        for (int i = 0; i < Fingers; i++)
        {
            if (keysArr[i] == 0) targets[i] += lift;
            if (i == Thumb && currPressIsThumb == EFingerType.e02_noThumb) targets[i] += thumbGap;
            if (i != Thumb && currPressIsThumb == EFingerType.e01_thumb) targets[i] -= thumbGap;
            targets[i] += handVDirection * (fingerHDistance * depths[i]) + pressDepth;
        }
        return targets;
    }

    /// <summary>Free fingers line up beside the pressing ones, and share the room between them evenly.</summary>
    Vector3[] SpreadOnFrontEdge(int[] keysArr, int[] pressing)
    {
        var targets = new Vector3[Fingers];
        foreach (int finger in pressing) targets[finger] = m_piano.key_objDic[keysArr[finger]].pianoStartPos;
        for (int i = pressing[0] - 1; i >= 0; i--) targets[i] = targets[i + 1] + Spacing;
        for (int i = pressing[^1] + 1; i < Fingers; i++) targets[i] = targets[i - 1] - Spacing;
        foreach ((int low, int high) in pressing.Zip(pressing.Skip(1)))
            for (int i = low + 1; i < high; i++) targets[i] = Vector3.Lerp(targets[low], targets[high], (float)(i - low) / (high - low));
        return targets;
    }

    /// <summary>The free fingers after the thumb keep beside a pressing finger, so that the thumb can pass under them.</summary>
    void thumbIsCrossInPalm(int[] keysArr, int[] pressing, Vector3[] targets)
    {
        Vector3 farOutside = fingerHDirection * -1000;
        float Inward(int finger) => Vector3.Distance(targets[finger], farOutside);

        int leader = pressing[1];
        foreach (int finger in pressing.Skip(2))
        {
            bool isCrossed = isRight ? Inward(Thumb) < Inward(leader) : Inward(Thumb) > Inward(leader);
            if (isCrossed && Inward(finger) > Inward(leader)) leader = finger;
        }
        for (int i = Index; i < leader; i++)
            if (keysArr[i] == 0) targets[i] = targets[leader] + Spacing * (leader - i);
    }

    /// <summary>On the front edge, where the middle finger would be.</summary>
    public Vector3 _GetWristPosH(int[] keysArr, EFingerType currPressIsThumb)
    {
        int[] pressing = Pressing(keysArr);
        Vector3 sum = Vector3.zero;
        foreach (int finger in pressing) sum += m_piano.key_objDic[keysArr[finger]].pianoStartPos + Spacing * (finger - Middle);
        Vector3 mean = sum / pressing.Length;
        return currPressIsThumb == EFingerType.e01_thumb ? mean - Spacing * thunbOffectRatio : mean;
    }

    /// <summary>Above and before the keys, and as far in as the pressing fingers need.</summary>
    public Vector3 _CalcWristVOffect(Vector3 currWristPosH, Vector3[] fingerTargetPosArr,
        int[] keysArr, EKeyType currKeyType, out bool isNeedMoveWrist)
    {
        float Beyond(Vector3 wrist, int finger) =>
            Vector3.Distance(wrist, fingerTargetPosArr[finger]) - o_fingerArr[finger].wristFingerLength;
        bool Leaves(int finger) =>
            Beyond(lastWristCtrsPos, finger) > 0
                || MathF.Abs(fingerTargetPosArr[finger].x - lastFingerTargetPosArr[finger].x) > fingerHDistance;

        Vector3 offset = (Vector3.up * 0.3f - m_piano.pianoVDirection * 1.0002f) * palmLen;
        isNeedMoveWrist = lastKeyType != EKeyType.e01_whiteKey || lastFingerTargetPosArr == null
            || Enumerable.Range(Index, Fingers - 1).Any(Leaves);
        // Small steps add up: in the end a pressing thumb would land beside its key.
        isNeedMoveWrist |= keysArr[Thumb] != 0 && Beyond(lastWristCtrsPos, Thumb) > fingerHDistance / 2;
        if (!isNeedMoveWrist) return offset;

        if (currKeyType != EKeyType.e01_whiteKey) offset += m_piano.whiteToBlackV;
        float over = Pressing(keysArr).Max(finger => Beyond(currWristPosH + offset, finger));
        return offset + m_piano.pianoVDirection * MathF.Max(over, 0);
    }
}
