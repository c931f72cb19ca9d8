/*
 * Turns a list of transforms a little each frame while rotation is allowed, each part by its own
 * vector of degrees times one common factor. OnCreated draws the direction and takes the reference
 * radius once; OnFrame reads the switches and rates afresh, so callers may change them while it
 * runs.
 */
using StageEngine;

namespace StgUtils;

/// <summary>Spins parts about their own axes, each at its own rate.</summary>
public sealed class CObjRotaction : Component
{
    [TemplateField]
    public sealed class RotactInfo
    {
        public Transform root;
        /// <summary>Degrees a second.</summary>
        public Vector3 rotactionAngle;
    }

    /// <summary>Shared by all.</summary>
    public static float gamePalySpeedPercentage = 1;

    public RotactInfo[] rotactionArray = [];
    /// <summary>Three in ten then run backwards.</summary>
    public bool isCanReverse = true;
    public bool isCanRotation = true;
    public float rotationSpeedRatio = 1;
    int ii = 1;
    float originRadius;

    protected override void OnCreated()
    {
        if (isCanReverse && RandomSource.Range(0, 10) >= 7) ii = -1;
        // Mean of half the width and half the height: a 100 by 60 rect gives 40. SetRedius divides
        // by it, so radius 80 scales that object by 2.
        if (Rect != null) originRadius = (Rect.Size.x + Rect.Size.y) * 0.25f;
    }

    protected override void OnFrame()
    {
        if (!isCanRotation) return;
        float turn = Time.Delta * ii * gamePalySpeedPercentage * rotationSpeedRatio;
        foreach (RotactInfo part in rotactionArray)
            if (part.root != null) part.root.Rotate(part.rotactionAngle * turn);
    }

    public void SetRotation(int imageIndex, float angle)
    {
        if (rotactionArray[imageIndex].root is var part && part != null) part.EulerAngles = new(0, 0, angle);
    }

    public void SetRedius(int redius)
    {
        float scale = redius / originRadius;
        Transform.LocalScale = new(scale, scale, scale);
    }

    public void SetPartShowOrHide(bool isShow)
    {
        foreach (RotactInfo part in rotactionArray)
            if (part.root != null) part.root.Object.Active = isShow;
    }
}
