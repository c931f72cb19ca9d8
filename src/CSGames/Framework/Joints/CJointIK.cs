namespace CSGames;

/// <summary>A chain of joints that reaches for a target and bends towards an anchor.</summary>
[TemplateField]
public sealed class CJointIK
{
    const float Tiny = 1e-6f;

    /// <summary>From base to tip; at least two.</summary>
    public Transform[] jointGoArr = [];
    public Transform targetGo, anchorGo;
    /// <summary>The tip takes the target's rotation.</summary>
    public bool topIsFixedRotate;
    /// <summary>How short the two outer segments of three may become, taken as one.</summary>
    public float bendRatio = 0.96f;
    /// <summary>Twist of every joint about its segment, in degrees.</summary>
    public float angle;

    [NotCopied] public float jointRatio, totalLength;
    [NotCopied] public CJointPoint[] m_jointPointArr = [];
    Vector3 lastNormal = Vector3.right;

    public Transform bone1 => jointGoArr[0];
    public Vector3 bone1Pos => bone1.Position;
    public Vector3 IKPosition => targetGo.Position;

    public void Init(Transform crtParent)
    {
        targetGo.SetParent(crtParent, true);
        anchorGo.SetParent(crtParent, true);
        m_jointPointArr = [.. jointGoArr.Zip(jointGoArr.Skip(1), (joint, next) => new CJointPoint(joint, next))];
        totalLength += m_jointPointArr.Sum(segment => segment.len);
    }

    public void Update()
    {
        Vector3 start = bone1Pos, target = IKPosition;
        Vector3 normal = Vector3.Cross((anchorGo.Position - start).Normalized, (target - start).Normalized);
        // An anchor in line with the target names no plane: the chain goes on bending as it did.
        if (normal.Length > 1e-3f) lastNormal = normal.Normalized;
        CalcJointPoint(start, target, lastNormal);
        foreach (CJointPoint segment in m_jointPointArr) segment.Swing(angle);
        if (topIsFixedRotate) jointGoArr[^1].Rotation = targetGo.Rotation;
    }

    /// <summary>Works out where each segment ends.</summary>
    public void CalcJointPoint(Vector3 startPos, Vector3 targetPos, Vector3 normal)
    {
        CJointPoint[] chain = m_jointPointArr;
        float distance = Vector3.Distance(startPos, targetPos);
        if (distance >= totalLength)
        {
            float reached = 0;
            foreach (CJointPoint segment in chain)
            {
                reached += segment.len;
                segment.targetPos = Vector3.Lerp(startPos, targetPos, reached / MathF.Max(distance, Tiny));
            }
            return;
        }

        jointRatio = distance / totalLength;
        chain[^1].targetPos = targetPos;
        if (chain.Length == 3)
        {
            float outer = (chain[1].len + chain[2].len) * MathF.Max(jointRatio, bendRatio);
            Vector3 knuckle = chain[0].targetPos = startPos + _CalcJointPoint(startPos, targetPos, normal, outer, chain[0].len);
            chain[1].targetPos = knuckle + _CalcJointPoint(knuckle, targetPos, normal, chain[2].len, chain[1].len);
            return;
        }
        for (int last = chain.Length - 1; last >= 1; last--)
        {
            float inner = last > 1 ? distance - chain[last].len * jointRatio : chain[0].len;
            chain[last - 1].targetPos = startPos + _CalcJointPoint(startPos, chain[last].targetPos, normal, chain[last].len, inner);
        }
    }

    /// <summary>
    /// The middle joint, seen from the start, of a first segment of lenB and a second of lenA. Too near a target folds them.
    /// </summary>
    public Vector3 _CalcJointPoint(Vector3 startPos, Vector3 targetPos, Vector3 normal, float lenA, float lenB)
    {
        Vector3 way = targetPos - startPos;
        float distance = way.Length;
        Vector3 along = distance > Tiny ? way / distance : Vector3.forward;
        float cosine = Math.Clamp((lenB * lenB + distance * distance - lenA * lenA) / MathF.Max(2 * lenB * distance, Tiny * Tiny), -1, 1);
        return (along * cosine - Vector3.Cross(normal, along).Normalized * MathF.Sqrt(1 - cosine * cosine)) * lenB;
    }
}
