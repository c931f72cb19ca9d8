using StageEngine;

namespace CSNotation;

/// <summary>
/// Makes the bones of the hand on a neck follow their targets. Bones run along their y and bend about their z.
/// A finger keeps the bend of its middle joint for as long as the end joint can make up the distance.
/// </summary>
public sealed class NeckHandRig : Component
{
    const float MostEndBend = 70, MostMiddleBend = 128, TipRadius = 0.007f;
    /// <summary>How much the palm gives way to the wrist's target; the rest of it stays under the fingers.</summary>
    const float Sway = 0.15f;
    /// <summary>How far the palm spreads for a finger that is too short.</summary>
    const float MostStretch = 0.012f;
    /// <summary>A barre that ends beyond the middle of the neck lies flat, and its knuckle gives way further for that.</summary>
    const float FlatBarreFrom = 0.008f, FlatBend = 12, BarreStretch = 0.04f;
    const float ShortBarreBend = 108, ShortBarreEndBend = -42;

    [TemplateField] LeftHandGestureMgr grip;
    [TemplateField] Transform palm, wristTarget, wrist, follower;
    /// <summary>The thumb first. Below each knuckle lie the middle joint, its correction, the end joint and the tip.</summary>
    [TemplateField] Transform[] knuckles, targets;
    /// <summary>The thumb stays below and behind this, so that it does not pass through the neck.</summary>
    [TemplateField] Vector3 thumbLimit;

    Vector3 palmFromTarget, restPlace;
    Quaternion palmFromWrist, restTurn;
    Vector3[] knucklePlaces;

    protected override void OnCreated()
    {
        knucklePlaces = Array.ConvertAll(knuckles, knuckle => knuckle.LocalPosition);
        (restPlace, restTurn) = (palm.Position, palm.Rotation);
        (palmFromTarget, palmFromWrist) = (restPlace - wristTarget.Position, Quaternion.Inverse(wrist.Rotation) * restTurn);
    }

    public Vector3 TipOf(int finger) => knuckles[finger].Child(0).Child(0).Child(0).Child(0).Position;

    /// <summary>Where the finger touches a string.</summary>
    public Vector3 PadOf(int finger) => TipOf(finger) - Vector3.forward * TipRadius;

    protected override void OnLateFrame()
    {
        float along = 0;
        for (int k = 1; k < targets.Length; k++) along += targets[k].Position.x / (targets.Length - 1);
        palm.Position = Vector3.Lerp(restPlace with { x = along }, wristTarget.Position + palmFromTarget, Sway);
        palm.Rotation = Quaternion.Slerp(restTurn, wrist.Rotation * palmFromWrist, Sway);
        follower.Position = follower.Position with { x = palm.Position.x };

        Vector3 thumb = targets[0].Position;
        Reach(0, new Vector3(thumb.x, MathF.Min(thumb.y, thumbLimit.y), MathF.Min(thumb.z, thumbLimit.z)), -palm.Forward);
        for (int k = 1; k < targets.Length; k++) Reach(k, targets[k].Position + Vector3.forward * TipRadius, palm.Forward);
    }

    void Reach(int finger, Vector3 target, Vector3 axis)
    {
        Transform knuckle = knuckles[finger], middle = knuckle.Child(0), correction = middle.Child(0), end = correction.Child(0);
        knuckle.LocalPosition = knucklePlaces[finger];
        Vector3 way = target - knuckle.Position;
        float wanted = middle.LocalEulerAngles.z, straight = -1, curled = 2;
        for (int step = 0; step < 12; step++)
        {
            float curl = (straight + curled) / 2;
            float bend = curl < 0 ? wanted * (1 + curl) : float.Lerp(wanted, MostMiddleBend, MathF.Max(0, curl - 1));
            correction.LocalEulerAngles = new Vector3(0, 0, bend - wanted);
            end.LocalEulerAngles = new Vector3(0, 0, MostEndBend * Math.Clamp(curl, 0, 1));
            if (Vector3.Distance(TipOf(finger), knuckle.Position) > way.Length) straight = curl;
            else curled = curl;
        }
        bool isBarre = finger == 1 && grip._hasPressureFinger, isFlat = isBarre && target.y > FlatBarreFrom;
        if (isBarre && !isFlat)
        {
            LayEndFlat(knuckle, target, axis);
            return;
        }
        if (isFlat)
        {
            (correction.LocalEulerAngles, end.LocalEulerAngles) = (new Vector3(0, 0, FlatBend - wanted), Vector3.zero);
            way.z = 0;
        }
        Vector3 tip = knuckle.ToLocalPoint(TipOf(finger));
        float lean = float.RadiansToDegrees(MathF.Atan2(tip.x, tip.y));
        Vector3 side = axis - Vector3.Project(axis, way);
        knuckle.Rotation = Quaternion.LookRotation(side, way) * Quaternion.Euler(0, 0, lean);
        if (finger == 0) return;
        knuckle.Position += Vector3.MoveTowards(Vector3.zero, target - TipOf(finger), isFlat ? BarreStretch : MostStretch);
    }

    /// <summary>A short barre: the end joint gives way, so that the last bone lies across the strings.</summary>
    static void LayEndFlat(Transform knuckle, Vector3 target, Vector3 axis)
    {
        Transform middle = knuckle.Child(0), correction = middle.Child(0), end = correction.Child(0), tip = end.Child(0);
        correction.LocalEulerAngles = new Vector3(0, 0, ShortBarreBend - middle.LocalEulerAngles.z);
        end.LocalEulerAngles = new Vector3(0, 0, ShortBarreEndBend);
        float lean = FlatBend - ShortBarreBend - ShortBarreEndBend;
        Vector3 across = (target - knuckle.Position) with { z = 0 };
        knuckle.Rotation = Quaternion.LookRotation(axis - Vector3.Project(axis, across), across) * Quaternion.Euler(0, 0, lean);
        knuckle.Position += target - tip.Position;
    }
}
