/*
 * Simulates boxes in the plane, one StepAll at a time. Every body is moved first and looks up its
 * box; then each pair is tested, and Part changes the speeds and places of those that overlap.
 * Listeners are told last, from a comparison of this step's touching pairs with those of the step
 * before. The static lists are shared by all bodies, and a body is in them only while it is
 * enabled. Angular speeds are kept in degrees and turned into radians for the contact sums.
 */
namespace StageEngine;

public enum ContactPhase { Began, Stays, Ended }

/// <summary>On the object of a <see cref="Body2D"/>: told in every step in which it touches another, and once after.</summary>
public interface IContact { void OnContact(SceneObject other, ContactPhase phase); }

/// <summary>
/// Moves its object by velocity, forces and drag, once a frame, and keeps boxes out of each other: those of an
/// <see cref="OverlapBox"/> beside it. Depth does not count. A kinematic body only pushes.
/// </summary>
public sealed class Body2D : Component
{
    const float gravity = -9.81f, friction = 0.2f, toRadians = MathF.PI / 180;
    /// <summary>Boxes that rest on each other stay a hair inside, so that they don't tremble.</summary>
    const float slack = 0.002f;

    static readonly List<Body2D> all = [];
    static readonly List<IContact> listeners = [];
    static List<(Body2D, Body2D)> touching = [], touchedBefore = [];

    /// <summary>
    /// The other list of pairs may keep its contents, as StepAll swaps it in and clears it before
    /// use.
    /// </summary>
    static Body2D() => FrameLoop.Beginning += () =>
    {
        all.Clear();
        touching.Clear();
    };

    public Vector2 Velocity { get; set; }
    /// <summary>Degrees a second, against the clock.</summary>
    public float AngularVelocity { get; set; }
    public float Mass { get; set; } = 1;
    public float Drag { get; set; }
    public float AngularDrag { get; set; } = 0.05f;
    public float GravityScale { get; set; } = 1;
    public bool IsKinematic { get; set; }
    public bool FreezeRotation { get; set; }

    Vector2 force;
    OverlapBox box;

    /// <summary>Acts in the next step only, and not on a body that is switched off.</summary>
    public void AddForce(Vector2 force)
    {
        if (IsRunning) this.force += force;
    }

    public void MoveTo(Vector2 position) => Transform.Position = new(position.x, position.y, Transform.Position.z);
    public void TurnTo(float degrees) => Transform.EulerAngles = new(0, 0, degrees);

    protected override void OnEnabled() => all.Add(this);
    protected override void OnDisabled() => all.Remove(this);

    /// <summary>
    /// Zero stands for a mass that nothing can move: pushes and shifts are multiplied by it. Masses
    /// under 0.0001 count as 0.0001.
    /// </summary>
    float InverseMass => IsKinematic ? 0 : 1 / MathF.Max(Mass, 1e-4f);
    /// <summary>
    /// A rectangle's inertia is its mass times the sum of its squared half sides, divided by 3.
    /// Mass 1 and half sides of 1 give 1.5 here.
    /// </summary>
    float InverseInertia => IsKinematic || FreezeRotation ? 0 : 3 * InverseMass / (box.alongX.LengthSquared + box.alongY.LengthSquared);

    internal static void StepAll()
    {
        // Pairs left over from the last step still need their Ended, even when no body remains.
        // While time stands still nothing is told and the pairs are kept.
        if (all.Count == 0 && touching.Count == 0 || Time.Delta <= 0) return;
        (touching, touchedBefore) = (touchedBefore, touching);
        touching.Clear();
        foreach (Body2D body in all) body.Move(Time.Delta);
        // Each pair comes up once. Two kinematic bodies are passed over, which also keeps the sum
        // of inverse masses in Part above zero.
        for (int i = 1; i < all.Count; i++)
            for (int k = 0; k < i; k++)
                if (all[i].box != null && all[k].box != null && (!all[i].IsKinematic || !all[k].IsKinematic)) Part(all[i], all[k]);
        // Told after the loops over the bodies, so that a listener may switch bodies on or off
        // without disturbing them.
        foreach (var pair in touching) Tell(pair, touchedBefore.Contains(pair) ? ContactPhase.Stays : ContactPhase.Began);
        foreach (var pair in touchedBefore)
            if (!touching.Contains(pair)) Tell(pair, ContactPhase.Ended);
    }

    static void Tell((Body2D A, Body2D B) pair, ContactPhase phase)
    {
        pair.A.Tell(pair.B, phase);
        pair.B.Tell(pair.A, phase);
    }

    void Tell(Body2D other, ContactPhase phase)
    {
        if (this == null || other == null) return;
        listeners.Clear();
        Object.GetAll(listeners);
        foreach (IContact listener in listeners)
        {
            // One failing listener is logged and must not keep the others from being told.
            try { listener.OnContact(other.Object, phase); }
            catch (Exception fault) { Platform.Log(LogKind.Exception, $"A contact of '{Name}' failed: {fault.Message}", fault); }
        }
    }

    void Move(float seconds)
    {
        if (!IsKinematic)
        {
            Velocity += (force * InverseMass + new Vector2(0, gravity * GravityScale)) * seconds;
            // Dividing slows without ever reversing, however long the step: a drag of 2 over half
            // a second halves the speed.
            Velocity /= 1 + Drag * seconds;
            AngularVelocity /= 1 + AngularDrag * seconds;
        }
        // Cleared for kinematic bodies too, or their forces would pile up until they are kinematic
        // no longer.
        force = Vector2.zero;
        if (Velocity != Vector2.zero) Transform.Position += (Vector3)(Velocity * seconds);
        if (AngularVelocity != 0 && !FreezeRotation) Transform.Rotate(new(0, 0, AngularVelocity * seconds), true);
        box = Get<OverlapBox>();
        // Without a running box the body still moves, but StepAll leaves it out of the pairs.
        if (box != null && !box.IsRunning) box = null;
        if (box != null) box.Update();
    }

    /// <summary>Pushes two boxes apart the shortest way and takes the speed out of the blow.</summary>
    static void Part(Body2D a, Body2D b)
    {
        float depth = float.MaxValue;
        Vector2 way = default;
        // Boxes are apart as soon as one of their four side directions shows a gap. Otherwise the
        // shallowest overlap stays in depth and way, which points from b to a. Upright unit boxes
        // 0.9 apart in x and 0.2 in y overlap by 0.1 and 0.8, so they part along x.
        if (!Overlap(a.box.alongX) || !Overlap(a.box.alongY) || !Overlap(b.box.alongX) || !Overlap(b.box.alongY)) return;
        // Noted before the slack is looked at, so that boxes at rest go on touching.
        touching.Add((a, b));
        if (depth <= slack) return;

        Vector2 at = Meeting(a, b, way);
        Vector2 fromA = at - a.box.middle, fromB = at - b.box.middle;
        Vector2 speed = a.SpeedAt(fromA) - b.SpeedAt(fromB);
        float into = Vector2.Dot(speed, way);
        // Below zero they are closing in; boxes already separating are only shifted.
        if (into < 0)
        {
            // Just enough to stop the approach, without a bounce: two bodies of mass 1 closing at
            // 4, with no turning, have a weight of 2 and get a blow of 2.
            float blow = -into / Weight(way);
            Push(way, blow);
            Vector2 along = new(-way.y, way.x);
            float slide = Vector2.Dot(speed, along);
            // Friction stops the sliding, but with no more than a fifth of the blow.
            Push(along, Math.Clamp(-slide / Weight(along), -blow * friction, blow * friction));
        }
        // The lighter body gives way more: at a depth of 0.102, masses 1 and 3 move by 0.075 and
        // 0.025.
        float share = (depth - slack) / (a.InverseMass + b.InverseMass);
        a.Shift(way * (share * a.InverseMass));
        b.Shift(way * (-share * b.InverseMass));

        bool Overlap(Vector2 half)
        {
            float length = half.Length;
            // A side without length has no direction, so such a box touches nothing.
            if (length == 0) return false;
            Vector2 axis = half / length;
            float between = Vector2.Dot(a.box.middle - b.box.middle, axis);
            float inside = a.Reach(axis) + b.Reach(axis) - MathF.Abs(between);
            if (inside < depth) (depth, way) = (inside, between < 0 ? -axis : axis);
            return inside > 0;
        }

        float Weight(Vector2 axis)
        {
            // The change of speed at the contact for an impulse of one; the further off centre it
            // acts, the more goes into turning.
            float turnA = Cross(fromA, axis), turnB = Cross(fromB, axis);
            return a.InverseMass + b.InverseMass + turnA * turnA * a.InverseInertia + turnB * turnB * b.InverseInertia;
        }

        void Push(Vector2 axis, float impulse)
        {
            a.Velocity += axis * (impulse * a.InverseMass);
            b.Velocity -= axis * (impulse * b.InverseMass);
            a.AngularVelocity += Cross(fromA, axis) * impulse * a.InverseInertia / toRadians;
            b.AngularVelocity -= Cross(fromB, axis) * impulse * b.InverseInertia / toRadians;
        }
    }

    static float Cross(Vector2 a, Vector2 b) => a.x * b.y - a.y * b.x;
    /// <summary>
    /// Half the box's extent along the axis: a unit box turned by 45 degrees reaches 0.707 along x.
    /// </summary>
    float Reach(Vector2 axis) => MathF.Abs(Vector2.Dot(box.alongX, axis)) + MathF.Abs(Vector2.Dot(box.alongY, axis));
    Vector2 SpeedAt(Vector2 arm) => Velocity + new Vector2(-arm.y, arm.x) * (AngularVelocity * toRadians);

    /// <summary>Where the boxes touch: the middle of what their nearest corners or sides have in common.</summary>
    static Vector2 Meeting(Body2D a, Body2D b, Vector2 way)
    {
        Vector2 along = new(-way.y, way.x);
        (Vector2 cornerA, float sideA) = a.Nearest(-way);
        (Vector2 cornerB, float sideB) = b.Nearest(way);
        float placeA = Vector2.Dot(cornerA, along), placeB = Vector2.Dot(cornerB, along);
        // The stretch both have in common; a corner is a stretch of no length. A box from 4.3 to
        // 5.3 on a floor that ends at 5 meets it at 4.65.
        float from = MathF.Max(placeA - sideA, placeB - sideB), to = MathF.Min(placeA + sideA, placeB + sideB);
        return along * ((from + to) / 2) + way * (Vector2.Dot(cornerA + cornerB, way) / 2);
    }

    /// <summary>The corner that lies furthest that way, or the middle and half the length of a side that faces it.</summary>
    (Vector2 Place, float HalfSide) Nearest(Vector2 way)
    {
        float side = 0;
        // The order matters: both calls of Along run before side is read, and they may set it.
        return (box.middle + Along(box.alongX) + Along(box.alongY), side);

        Vector2 Along(Vector2 half)
        {
            float length = half.Length, reach = Vector2.Dot(half, way);
            // A side within about one degree of square to the way counts as facing it, and its
            // middle is taken in place of a corner.
            if (MathF.Abs(reach) >= length * 0.02f) return half * MathF.Sign(reach);
            side = length;
            return Vector2.zero;
        }
    }

    void Shift(Vector2 distance)
    {
        if (distance == Vector2.zero) return;
        Transform.Position += (Vector3)distance;
        // Later pairs of the same step read the box, which is not updated again until the next
        // Move.
        box.middle += distance;
    }
}
