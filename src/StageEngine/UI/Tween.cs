/*
 * Moves properties of objects, or numbers behind a getter and setter, toward an end value over
 * time. The constructor enters each tween in the static list all, from which StepAll advances
 * those that run, aren't paused, have no owner and weren't made in this frame. Step adds the time,
 * Seek splits it into a loop and a place within it, Show eases that into a value, and Write stores
 * it in the target. A TweenSequence replaces Show and drives the tweens it owns through SeekPart,
 * StepPart, EndPart and RewindPart.
 */
using Numbers = System.Numerics.Vector4;

namespace StageEngine;

public enum LoopKind { Restart, ThereAndBack }

/// <summary>
/// A timed change. Runs on inactive objects too, waits while another screen covers that of its target, and dies silently
/// with it. Two on one property both write, the later one last. A handle on a finished one does nothing.
/// </summary>
public class Tween
{
    /// <summary>
    /// Chooses the property in both Read and Write, so a new member needs a case in each. Nothing
    /// is for delays and sequences, which write no value themselves.
    /// </summary>
    enum Part { Nothing, Position, LocalPosition, Anchored, AnchoredX, AnchoredY, Scale, Angles, Alpha, Color, Size, Fill, Number, Path }

    static readonly List<Tween> all = [];
    static readonly Random chance = new(1);

    readonly Part part;
    readonly object target;
    readonly Func<float> get;
    readonly Action<float> set;
    Numbers from, to;
    /// <summary>Offsets that a shake, a punch or a path runs through.</summary>
    Vector3[] points;
    bool byDistance, snaps, hasStart, isUnscaled, isPaused;
    int bornIn = Time.Frame;
    float delay, elapsed;
    Ease ease = Ease.OutQuad;
    Func<float, float> curve;
    object id;
    Action onStep, onEnd;
    private protected float length;
    private protected int loops = 1;
    private protected LoopKind loopKind;
    /// <summary>The sequence that drives it.</summary>
    internal TweenSequence owner;

    private protected Tween(float seconds) : this(Part.Nothing, null, default, seconds) { }

    Tween(Part part, object target, Numbers to, float seconds, Func<float> get = null, Action<float> set = null)
    {
        (this.part, this.target, this.to, this.get, this.set) = (part, target, to, get, set);
        length = MathF.Max(0, seconds);
        IsRunning = true;
        all.Add(this);
    }

    static Tween On(EngineObject target, Part part, Numbers to, float seconds) =>
        new(part, target ?? throw new ArgumentNullException(nameof(target), "A tween needs something to change."), to, seconds);

    static Numbers Wide(Vector3 v) => new(v.x, v.y, v.z, 0);
    static Numbers Wide(Color c) => new(c.r, c.g, c.b, c.a);

    public static Tween Move(Transform t, Vector3 to, float seconds) => On(t, Part.Position, Wide(to), seconds);
    public static Tween MoveLocal(Transform t, Vector3 to, float seconds) => On(t, Part.LocalPosition, Wide(to), seconds);
    public static Tween MoveAnchored(UiRect t, Vector2 to, float seconds) => On(t, Part.Anchored, Wide((Vector3)to), seconds);
    public static Tween MoveAnchoredX(UiRect t, float to, float seconds) => On(t, Part.AnchoredX, new(to, 0, 0, 0), seconds);
    public static Tween MoveAnchoredY(UiRect t, float to, float seconds) => On(t, Part.AnchoredY, new(to, 0, 0, 0), seconds);
    public static Tween Scale(Transform t, Vector3 to, float seconds) => On(t, Part.Scale, Wide(to), seconds);
    public static Tween Scale(Transform t, float to, float seconds) => Scale(t, new Vector3(to, to, to), seconds);
    /// <summary>Local angles, the short way round; 360 and more, and <see cref="By"/>, turn as far as they say.</summary>
    public static Tween Rotate(Transform t, Vector3 toDegrees, float seconds) => On(t, Part.Angles, Wide(toDegrees), seconds);
    /// <summary>Alpha of a graphic, sprite renderer or canvas group.</summary>
    public static Tween Fade(Component target, float to, float seconds)
    {
        if (target is not (CanvasGroup or IColored))
            throw new ArgumentException($"A {target?.GetType().Name ?? "missing component"} cannot be faded.");
        return On(target, Part.Alpha, new(to, 0, 0, 0), seconds);
    }
    public static Tween Color(Component target, Color to, float seconds)
    {
        if (target is not IColored) throw new ArgumentException($"A {target?.GetType().Name ?? "missing component"} has no colour.");
        return On(target, Part.Color, Wide(to), seconds);
    }
    public static Tween Size(UiRect t, Vector2 to, float seconds) => On(t, Part.Size, Wide((Vector3)to), seconds);
    public static Tween Fill(Image image, float to, float seconds) => On(image, Part.Fill, new(to, 0, 0, 0), seconds);
    /// <summary>Ends with the target, when one is named.</summary>
    public static Tween Value(Func<float> get, Action<float> set, float to, float seconds, object target = null) =>
        new(Part.Number, target, new(to, 0, 0, 0), seconds, get, set);
    public static Tween Delay(float seconds, Action then, object target = null) =>
        new Tween(Part.Nothing, target, default, seconds).OnEnd(then);

    public static Tween ShakePosition(Transform t, float seconds, Vector3 strength, int vibrato = 10, float randomness = 90,
        bool fadeOut = true) =>
        On(t, Part.LocalPosition, default, seconds).Through(ShakePoints(seconds, strength, vibrato, randomness, fadeOut));

    public static Tween ShakeRotation(Transform t, float seconds, Vector3 strength, int vibrato = 10, float randomness = 90,
        bool fadeOut = true) =>
        On(t, Part.Angles, default, seconds).Through(ShakePoints(seconds, strength, vibrato, randomness, fadeOut));

    public static Tween ShakeScale(Transform t, float seconds, Vector3 strength, int vibrato = 10, float randomness = 90,
        bool fadeOut = true) =>
        On(t, Part.Scale, default, seconds).Through(ShakePoints(seconds, strength, vibrato, randomness, fadeOut));
    public static Tween PunchScale(Transform t, Vector3 by, float seconds, int vibrato = 10, float elasticity = 1) =>
        On(t, Part.Scale, default, seconds).Through(PunchPoints(seconds, by, vibrato, elasticity));
    /// <summary>In a soft curve through these local places.</summary>
    public static Tween Path(Transform t, IReadOnlyList<Vector3> places, float seconds)
    {
        Tween tween = On(t, Part.Path, default, seconds).SetEase(Ease.Linear);
        // The first place is only kept free here: Begin puts the target's own position there when
        // the path starts.
        tween.points = [default, .. places];
        return tween;
    }

    Tween Through(Vector3[] offsets)
    {
        points = offsets;
        // Linear, because Offset already eases between each two points.
        ease = Ease.Linear;
        return this;
    }

    static Vector3[] ShakePoints(float seconds, Vector3 strength, int vibrato, float randomness, bool fadeOut)
    {
        // The first and last point stay zero, so the shake starts and ends at the resting value.
        // Vibrato 10 over 0.5 seconds makes 6 points, 4 of them offsets, which fade by 1, 0.8, 0.6
        // and 0.4.
        var points = new Vector3[Math.Max(3, (int)(vibrato * seconds) + 1)];
        float angle = chance.NextSingle() * 360;
        for (int i = 1; i < points.Length - 1; i++)
        {
            // To the other side each time, more or less.
            angle += 180 + (chance.NextSingle() * 2 - 1) * randomness;
            float radians = angle * MathF.PI / 180, left = fadeOut ? 1 - (i - 1f) / (points.Length - 1) : 1;
            points[i] =
                new Vector3(strength.x * MathF.Cos(radians), strength.y * MathF.Sin(radians), strength.z * MathF.Cos(radians))
                * left;
        }
        return points;
    }

    static Vector3[] PunchPoints(float seconds, Vector3 by, int vibrato, float elasticity)
    {
        // Odd points go the given way and even ones back by elasticity, while both shrink: with 6
        // points and elasticity 1, by is multiplied by 0, 1, -0.8, 0.6, -0.4 and 0.
        var points = new Vector3[Math.Max(2, (int)(vibrato * seconds)) + 1];
        for (int i = 1; i < points.Length - 1; i++)
            points[i] = by * ((1 - (i - 1f) / (points.Length - 1)) * (i % 2 == 1 ? 1 : -elasticity));
        return points;
    }

    /// <summary>The given end becomes the start, applied at once.</summary>
    public Tween From()
    {
        // Alpha 1 faded to 0 jumps to 0 and then runs to 1. After By the given end counts from the
        // present value: at 10 with 5, it runs from 15 to 10. hasStart keeps Begin from reading
        // the start anew, so By must come before From.
        Numbers now = Read();
        from = byDistance ? now + to : to;
        to = now;
        (byDistance, hasStart) = (false, true);
        Write(from);
        return this;
    }

    /// <summary>The end is relative to the start.</summary>
    public Tween By() { byDistance = true; return this; }
    public Tween SetEase(Ease ease) { this.ease = ease; curve = null; return this; }
    public Tween SetEase(Func<float, float> curve) { this.curve = curve; return this; }
    /// <summary>-1 for endless.</summary>
    public Tween Loops(int count, LoopKind kind = LoopKind.Restart) { (loops, loopKind) = (count == 0 ? 1 : count, kind); return this; }
    /// <summary>
    /// Waited once, before the first loop and not between loops.
    /// </summary>
    public Tween SetDelay(float seconds) { delay = seconds; return this; }
    /// <summary>
    /// Has no effect on a tween in a sequence, whose own clock drives its parts.
    /// </summary>
    public Tween Unscaled() { isUnscaled = true; return this; }
    public Tween SetId(object id) { this.id = id; return this; }
    /// <summary>Whole numbers only.</summary>
    public Tween Snap() { snaps = true; return this; }
    public Tween OnStep(Action call) { onStep += call; return this; }
    /// <summary>
    /// After the exact end value is written, at the earliest in the next frame. Not when it is killed or its target goes.
    /// </summary>
    public Tween OnEnd(Action call) { onEnd += call; return this; }

    /// <summary>Neither finished nor killed.</summary>
    public bool IsRunning { get; private protected set; }
    public void Pause() => isPaused = true;
    public void Resume() => isPaused = false;

    /// <summary>Jumps to the end; an endless one goes back to its start.</summary>
    public void Complete(bool runEnd = true)
    {
        if (!IsRunning) return;
        IsRunning = false;
        // Where the end lies depends on the loops: two of ThereAndBack end at the start value.
        if (IsTargetAlive) Guard(static t => t.Seek(t.loops < 0 ? 0 : t.length * t.loops));
        if (runEnd) Guard(static t => t.onEnd?.Invoke());
    }

    public void Kill() => IsRunning = false;

    internal static void StepAll()
    {
        float game = Time.Delta, real = Time.RealDelta;
        // Those made on the way begin in the next frame.
        int count = all.Count;
        for (int i = 0; i < count; i++)
        {
            Tween tween = all[i];
            if (tween.IsRunning && !tween.isPaused && tween.owner is null && tween.bornIn != Time.Frame)
                tween.Step(tween.isUnscaled ? real : game);
        }
        // A paused one whose target is gone would hold on to it for ever.
        all.RemoveAll(static t => !t.IsRunning || t.owner is not null || (t.isPaused && !t.IsTargetAlive));
    }

    internal static void Reset() => all.Clear();

    void Step(float seconds)
    {
        if (!IsTargetAlive) { IsRunning = false; return; }
        // Covered time isn't added up, so delay and change go on later from where they stood.
        if (IsTargetCovered) return;
        elapsed += seconds;
        if (elapsed < delay) return;
        // After days a float no longer grows by a frame. A sequence counts its loops.
        if (loops < 0 && length > 0 && this is not TweenSequence) elapsed = delay + (elapsed - delay) % (2 * length);
        // Two loops at a time are dropped above, which keeps loop % 2 and so the direction of
        // ThereAndBack: without delay, length 3 and 7 seconds become 1 second, loop 0 in place of
        // loop 2.
        float time = elapsed - delay;
        bool isOver = loops >= 0 && time >= length * loops;
        if (isOver) IsRunning = false;
        if (!Guard(static t => t.Seek(t.elapsed - t.delay))) return;
        if (onStep != null) Guard(static t => t.onStep());
        if (isOver && onEnd != null) Guard(static t => t.onEnd());
    }

    /// <summary>A fault ends this tween and no other.</summary>
    bool Guard(Action<Tween> action)
    {
        try { action(this); return true; }
        catch (Exception fault)
        {
            IsRunning = false;
            Platform.Log(LogKind.Exception,
                $"A tween of '{(target as EngineObject)?.Name ?? id ?? "nothing"}' failed: {fault.Message}", fault);
            return false;
        }
    }

    /// <summary>Shows the state at this time after the delay.</summary>
    internal void Seek(float time)
    {
        // At or past the end the last loop is shown in full, not a next one at its beginning: with
        // length 2 and 3 loops, time 6 gives loop 2 and 2 seconds, where the division would give
        // loop 3 and 0.
        bool isOver = loops >= 0 && time >= length * loops;
        int loop = isOver ? loops - 1 : length > 0 ? (int)(time / length) : 0;
        float within = isOver || length <= 0 ? length : time - loop * length;
        Show(loop, loopKind == LoopKind.ThereAndBack && loop % 2 == 1 ? length - within : within);
    }

    private protected virtual void Show(int loop, float within)
    {
        if (part == Part.Nothing) return;
        // Not before the delay is over: in a sequence a tween thus starts from what the ones
        // before it left behind.
        if (!hasStart) Begin();
        // Without length there is nothing to divide by, so the tween stands at its end at once, or
        // at its start on a way back.
        float t = length > 0 ? within / length : loop % 2 == 1 && loopKind == LoopKind.ThereAndBack ? 0 : 1;
        float k = curve != null ? curve(t) : Easing.At(ease, t);
        // At k == 1 the end is written as given, since from + (to - from) can miss it by rounding.
        if (points != null) Write(part == Part.Path ? Wide(AlongPath(k)) : from + Wide(Offset(k)));
        else Write(k == 1 ? to : from + (to - from) * k);
    }

    void Begin()
    {
        hasStart = true;
        from = Read();
        if (part == Part.Path) points[0] = new Vector3(from.X, from.Y, from.Z);
        if (byDistance) to = from + to;
        else if (part == Part.Angles && points == null) to = new(Near(from.X, to.X), Near(from.Y, to.Y), Near(from.Z, to.Z), 0);
    }

    /// <summary>
    /// IEEERemainder brings the way into -180 to 180: from 350 to 10 becomes 350 + 20 = 370, not a
    /// turn back by 340.
    /// </summary>
    static float Near(float from, float to) => MathF.Abs(to) >= 360 ? to : from + MathF.IEEERemainder(to - from, 360);

    Vector3 Offset(float t)
    {
        // With 6 points, t = 0.5 gives 2.5: between point 2 and point 3. The clamp keeps i + 1 in
        // range at t = 1 and for curves that leave 0 to 1.
        float at = t * (points.Length - 1);
        int i = Math.Clamp((int)at, 0, points.Length - 2);
        return points[i] + (points[i + 1] - points[i]) * Easing.At(Ease.InOutSine, at - i);
    }

    Vector3 AlongPath(float t)
    {
        // A Catmull-Rom curve, which passes through each point; at the ends the outermost point
        // stands in for the missing neighbour. Each stretch gets an equal share of t, whatever its
        // length.
        int last = points.Length - 1;
        if (last == 0) return points[0];
        float at = t * last;
        int i = Math.Clamp((int)at, 0, last - 1);
        float u = at - i;
        Vector3 a = points[Math.Max(0, i - 1)], b = points[i], c = points[i + 1], d = points[Math.Min(last, i + 2)];
        return b + ((c - a) * u + (a * 2 - b * 5 + c * 4 - d) * (u * u) + (b * 3 - a - c * 3 + d) * (u * u * u)) * 0.5f;
    }

    Numbers Read() => part switch
    {
        Part.Position => Wide(((Transform)target).Position),
        Part.LocalPosition or Part.Path => Wide(((Transform)target).LocalPosition),
        Part.Anchored => Wide((Vector3)((UiRect)target).AnchoredPosition),
        Part.AnchoredX => new(((UiRect)target).AnchoredPosition.x, 0, 0, 0),
        Part.AnchoredY => new(((UiRect)target).AnchoredPosition.y, 0, 0, 0),
        Part.Scale => Wide(((Transform)target).LocalScale),
        Part.Angles => Wide(((Transform)target).LocalEulerAngles),
        Part.Alpha => new(target is CanvasGroup group ? group.Alpha : ((IColored)target).Color.a, 0, 0, 0),
        Part.Color => Wide(((IColored)target).Color),
        Part.Size => Wide((Vector3)((UiRect)target).SizeDelta),
        Part.Fill => new(((Image)target).FillAmount, 0, 0, 0),
        Part.Number => new(get(), 0, 0, 0),
        _ => default,
    };

    void Write(Numbers v)
    {
        // W stays as it is, so a colour's alpha isn't rounded. Halves go to the even number: 2.5
        // becomes 2.
        if (snaps) v = new(MathF.Round(v.X), MathF.Round(v.Y), MathF.Round(v.Z), v.W);
        switch (part)
        {
            case Part.Position: ((Transform)target).Position = new(v.X, v.Y, v.Z); break;
            case Part.LocalPosition or Part.Path: ((Transform)target).LocalPosition = new(v.X, v.Y, v.Z); break;
            case Part.Anchored: ((UiRect)target).AnchoredPosition = new(v.X, v.Y); break;
            // The other coordinate is read afresh, so a tween of X and one of Y can run on the
            // same rect.
            case Part.AnchoredX: ((UiRect)target).AnchoredPosition = ((UiRect)target).AnchoredPosition with { x = v.X }; break;
            case Part.AnchoredY: ((UiRect)target).AnchoredPosition = ((UiRect)target).AnchoredPosition with { y = v.X }; break;
            case Part.Scale: ((Transform)target).LocalScale = new(v.X, v.Y, v.Z); break;
            case Part.Angles: ((Transform)target).LocalEulerAngles = new(v.X, v.Y, v.Z); break;
            case Part.Alpha when target is CanvasGroup group: group.Alpha = v.X; break;
            case Part.Alpha: ((IColored)target).Color = ((IColored)target).Color.WithAlpha(v.X); break;
            case Part.Color: ((IColored)target).Color = new(v.X, v.Y, v.Z, v.W); break;
            case Part.Size: ((UiRect)target).SizeDelta = new(v.X, v.Y); break;
            case Part.Fill: ((Image)target).FillAmount = v.X; break;
            case Part.Number: set(v.X); break;
        }
    }

    /// <summary>
    /// A target that is no EngineObject, or none at all, counts as alive. The pattern has already
    /// ruled out a null reference, so != asks EngineObject's own operator.
    /// </summary>
    internal virtual bool IsTargetAlive => target is not EngineObject o || o != null;
    internal virtual bool IsTargetCovered =>
        (target is Component c ? c.Object : target as SceneObject) is { ActiveInScene: false } o && o.IsCovered;
    /// <summary>
    /// A target has to be the same object, an id only an equal one. Naming a scene object also
    /// reaches tweens of its components.
    /// </summary>
    internal virtual bool Concerns(object targetOrId) =>
        ReferenceEquals(target, targetOrId)
        || id != null && id.Equals(targetOrId)
        || target is Component c && ReferenceEquals(c.Object, targetOrId);

    // What a sequence needs of its parts.
    internal float WholeLength => delay + length * Math.Max(1, loops);
    internal void SeekPart(float time) { if (time >= delay && IsTargetAlive) Seek(time - delay); }
    /// <summary>
    /// hasStart stays set, so the next loop runs from the same start value again.
    /// </summary>
    internal void RewindPart() { if (hasStart && IsTargetAlive) Seek(0); }
    internal void EndPart() { if (IsTargetAlive) onEnd?.Invoke(); }
    internal void StepPart() { if (IsTargetAlive) onStep?.Invoke(); }

    // By target or id: each answers how many it reached.
    public static int KillAll() => ForEach(null, static t => t.Kill());
    public static int Kill(object targetOrId) => ForEach(Named(targetOrId), static t => t.Kill());
    public static int Complete(object targetOrId, bool runEnd = true) =>
        ForEach(Named(targetOrId), runEnd ? static t => t.Complete() : static t => t.Complete(false));
    public static int Pause(object targetOrId) => ForEach(Named(targetOrId), static t => t.Pause());
    public static int Resume(object targetOrId) => ForEach(Named(targetOrId), static t => t.Resume());
    public static bool Running(object targetOrId) => ForEach(Named(targetOrId), static _ => { }) > 0;

    /// <summary>
    /// ForEach takes null for all tweens, so a lost reference must not get that far.
    /// </summary>
    static object Named(object targetOrId) =>
        targetOrId ?? throw new ArgumentNullException(nameof(targetOrId), "Name what the tweens change, or their id.");

    static int ForEach(object targetOrId, Action<Tween> action)
    {
        int reached = 0, count = all.Count;
        // count leaves out tweens that the action adds, and all.Count is asked again in case it
        // empties the list.
        for (int i = 0; i < count && i < all.Count; i++)
        {
            Tween tween = all[i];
            // A part is reached here only by way of its sequence, so killing what one part changes
            // kills the whole sequence.
            if (!tween.IsRunning || tween.owner is not null || targetOrId != null && !tween.Concerns(targetOrId)) continue;
            reached++;
            action(tween);
        }
        return reached;
    }
}

/// <summary>Tweens, waits and calls one after another or together.</summary>
public sealed class TweenSequence : Tween
{
    readonly record struct Item(float At, Tween Tween, Action Call)
    {
        public float End => At + (Tween?.WholeLength ?? 0);
    }

    readonly List<Item> items = [];
    /// <summary>
    /// shown is the time up to which this loop has been run. It starts at -1, as at 0 Run would
    /// take a call at the very beginning for done.
    /// </summary>
    float lastStart, shown = -1;
    int shownLoop;

    public TweenSequence() : base(0) { }

    public TweenSequence Append(Tween tween) => Add(tween, length);
    /// <summary>
    /// Together with the tween or wait added last; a Call doesn't move lastStart.
    /// </summary>
    public TweenSequence Join(Tween tween) => Add(tween, lastStart);
    public TweenSequence Call(Action call)
    {
        items.Add(new(length, null, call));
        return this;
    }
    public TweenSequence Wait(float seconds)
    {
        lastStart = length;
        length += seconds;
        return this;
    }

    TweenSequence Add(Tween tween, float at)
    {
        tween.owner = this;
        lastStart = at;
        items.Add(new(at, tween, null));
        // A shorter joined tween doesn't shorten the whole. The length is taken here, so delay and
        // loops must be set before the tween is added; an endless one counts as one loop.
        length = MathF.Max(length, at + tween.WholeLength);
        return this;
    }

    private protected override void Show(int loop, float within)
    {
        // A long frame can pass the end of a loop, which is then run out first so that its calls
        // and end values aren't lost. shownLoop only grows, which is why Step doesn't wrap the
        // time of an endless sequence.
        while (shownLoop < loop)
        {
            if (IsBackward(shownLoop)) RunBack(0); else Run(length);
            shownLoop++;
            shown = -1;
            // From last to first, so where several parts change one property, the earliest writes
            // last and its start value stays.
            if (loopKind == LoopKind.Restart) for (int i = items.Count - 1; i >= 0; i--) items[i].Tween?.RewindPart();
        }
        if (IsBackward(loop)) RunBack(within);
        else Run(within);
    }

    bool IsBackward(int loop) => loopKind == LoopKind.ThereAndBack && loop % 2 == 1;

    void Run(float to)
    {
        for (int i = 0; i < items.Count; i++)
        {
            Item item = items[i];
            // Skips what hasn't begun and what was finished before. With shown 1 and to 2.5, a
            // tween from 0 to 1 is passed over, one from 1 to 2 is set to its end and ended, and
            // one from 2 to 3 gets 0.5 seconds.
            if (item.At > to || item.End <= shown) continue;
            if (item.Tween == null) { item.Call?.Invoke(); continue; }
            item.Tween.SeekPart(to - item.At);
            item.Tween.StepPart();
            if (item.End <= to) item.Tween.EndPart();
        }
        shown = to;
    }

    void RunBack(float to)
    {
        // Last to first, so the earlier of two tweens on one property wins. Those not begun at
        // this time are sought at 0, and neither calls nor OnStep and OnEnd of the parts run on
        // the way back.
        for (int i = items.Count - 1; i >= 0; i--)
            if (items[i].End > to) items[i].Tween?.SeekPart(MathF.Max(0, to - items[i].At));
    }

    internal override bool IsTargetAlive
    {
        get
        {
            bool hasTweens = false;
            foreach (Item item in items)
            {
                if (item.Tween == null) continue;
                // One living target is enough to go on, as SeekPart skips the dead ones. With
                // calls and waits alone there is no target to lose.
                if (item.Tween.IsTargetAlive) return true;
                hasTweens = true;
            }
            return !hasTweens;
        }
    }

    /// <summary>
    /// One covered part holds up the whole sequence; parts whose target is gone don't count.
    /// </summary>
    internal override bool IsTargetCovered => items.Exists(item => item.Tween is { IsTargetAlive: true, IsTargetCovered: true });

    internal override bool Concerns(object targetOrId)
    {
        if (base.Concerns(targetOrId)) return true;
        foreach (Item item in items) if (item.Tween != null && item.Tween.Concerns(targetOrId)) return true;
        return false;
    }
}
