namespace CSGames;

/// <summary>One segment of a joint chain, measured as it stands when it is made.</summary>
public sealed class CJointPoint(Transform jointTf, Transform jointNextTf)
{
    public readonly Transform jointTf = jointTf, jointNextTf = jointNextTf;
    public readonly float len = Vector3.Distance(jointTf.Position, jointNextTf.Position);
    public readonly Vector3 initDirection = jointNextTf.Position - jointTf.Position;
    public readonly Quaternion initRotation = jointTf.Rotation;
    /// <summary>Where the next joint must go.</summary>
    public Vector3 targetPos;

    /// <summary>Points the joint at <see cref="targetPos"/>, twisted by so many degrees, and puts the next joint there.</summary>
    public void Swing(float angle)
    {
        Vector3 direction = targetPos - jointTf.Position;
        if (direction.Normalized != Vector3.zero)
            jointTf.Rotation = Quaternion.AngleAxis(angle, direction) * Quaternion.FromToRotation(initDirection, direction) * initRotation;
        jointNextTf.Position = targetPos;
    }
}
