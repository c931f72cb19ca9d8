/*
 * Turns clip tracks into poses and writes them to nodes. On first enabling, tracks that name the
 * same node are tied to one shared Part, which keeps the node's own place, scale, rotation, alpha
 * and sprite. StepAll then steps the enabled players: time advances, calls and Completed go out,
 * and Apply builds each pose afresh from rest, the main clip and the overlays, mixes it with the
 * pose held at the last change and puts it on the node. A change of clip goes through StartMix,
 * which freezes the old pose and wakes a player that has stopped moving.
 */
namespace StageEngine;

/// <summary>
/// Moves the nodes below it by named clips, started by name or chosen by flags.
/// One clip passes into the next over the mixing time; nodes that a clip does not name go back to their own place.
/// </summary>
public sealed class ClipPlayer : Component
{
    struct Pose
    {
        public Vector2 Move, Scale;
        public float Turn, Alpha;
        public static Pose Rest => new() { Scale = Vector2.one, Alpha = 1 };
        public static Pose Mix(in Pose a, in Pose b, float t) => new()
        {
            Move = Vector2.Lerp(a.Move, b.Move, t),
            Scale = Vector2.Lerp(a.Scale, b.Scale, t),
            Turn = a.Turn + (b.Turn - a.Turn) * t,
            Alpha = a.Alpha + (b.Alpha - a.Alpha) * t,
        };
    }

    sealed class Part
    {
        public Transform Node;
        public IColored Colored;
        public Vector3 Place, Scale;
        public Quaternion Rotation;
        public float Alpha;
        public Sprite Sprite;
        /// <summary>
        /// Now is the pose last put on the node, mixing included; Before is the copy of it that
        /// StartMix took and that the current mix starts from.
        /// </summary>
        public Pose Now, Before;
        public bool HasSprites;
    }

    sealed class Overlay(int layer, Clip clip, bool loops)
    {
        public readonly int Layer = layer;
        public readonly Clip Clip = clip;
        public readonly bool Loops = loops;
        public float Time;
    }

    static readonly List<ClipPlayer> running = [];
    static ClipPlayer() => FrameLoop.Beginning += running.Clear;

    readonly List<Part> parts = [];
    readonly Dictionary<ClipTrack, Part> partOf = [];
    readonly Dictionary<string, bool> flags = [];
    readonly List<(string Name, bool Loop)> queue = [];
    readonly List<Overlay> overlays = [];
    Clip clip;
    ClipRule rule;
    /// <summary>
    /// Once isMoving is false, Step does nothing, so whatever changes the pose has to set it again.
    /// </summary>
    bool loops, isReady, isMoving;
    float mixed;
    /// <summary>Since its start, also of one that repeats for days.</summary>
    double time;

    public List<Clip> Clips { get; set; } = [];
    public List<ClipRule> Rules { get; set; } = [];
    /// <summary>Plays from the start and whenever no rule holds.</summary>
    public string StartClip { get; set; }
    public float MixSeconds { get; set; } = 0.15f;
    /// <summary>0 holds still.</summary>
    public float Speed { get; set; } = 1;

    /// <summary>The clip that plays or has ended last; empty at rest.</summary>
    public string Current => clip?.Name ?? "";
    /// <summary>Passes so far: 0.5 in the middle of the first, 1 at its end.</summary>
    public float NormalizedTime => clip == null ? 0 : (float)(time / clip.Seconds);
    /// <summary>With the clip's name at each end of a pass, also of one that repeats.</summary>
    public event Action<string> Completed;

    /// <summary>
    /// When set, leaving forgets only the rule; clip, time, queue, overlays and flags stay.
    /// </summary>
    internal bool KeepsState { get; set; }

    public bool Has(string name) => Find(name) != null;
    Clip Find(string name) => Clips.Find(c => c.Name == name);

    /// <summary>From its start, at once. False when there is no such clip.</summary>
    public bool Play(string name, bool? loop = null)
    {
        // The queue is dropped even when no clip has this name.
        queue.Clear();
        return Begin(name, loop);
    }

    /// <summary>Beside the clip of layer 0: where two move the same thing, the higher layer holds.</summary>
    public bool PlayOnLayer(int layer, string name, bool loop)
    {
        if (layer <= 0) return Play(name, loop);
        if (Find(name) is not { } next) return false;
        StartMix();
        overlays.RemoveAll(o => o.Layer == layer);
        // Keeps overlays in rising order of layer, since Apply lets later ones overwrite earlier
        // ones. With layers 1 and 3 present, layer 2 has one below it and goes in at index 1.
        overlays.Insert(overlays.Count(o => o.Layer < layer), new Overlay(layer, next, loop));
        return true;
    }

    /// <summary>After the present clip has ended its pass.</summary>
    public void PlayNext(string name, bool loop = false)
    {
        if (clip == null) Play(name, loop);
        else queue.Add((name, loop));
    }

    /// <summary>Everything goes back to its own place.</summary>
    public void Rest()
    {
        queue.Clear();
        overlays.Clear();
        // The nodes glide back over the mixing time, as Apply then finds no clip to read and mixes
        // from the frozen pose towards rest.
        StartMix();
        clip = null;
    }

    public bool GetFlag(string name) => flags.GetValueOrDefault(name);
    public void SetFlag(string name, bool value)
    {
        flags[name] = value;
        // Before the first enabling the flag is only stored; OnEnabled follows the rules once the
        // parts are known.
        if (isReady) FollowRules();
    }

    void FollowRules()
    {
        // A flag that was not set counts as false, so a rule with Value false holds from the
        // beginning.
        ClipRule next = Rules.Find(r => GetFlag(r.Flag) == r.Value);
        // The same rule does not start its clip again, so a clip begun by Play in the meantime
        // goes on until a different rule holds.
        if (ReferenceEquals(next, rule)) return;
        rule = next;
        if ((next?.Clip ?? StartClip) is { } name) Play(name); else Rest();
    }

    protected override void OnEnabled()
    {
        running.Add(this);
        if (!isReady) FindParts();
        isReady = true;
        // FollowRules returns early when no rule holds and none held before, so the start clip has
        // to be played here.
        if (clip == null && StartClip != null) Play(StartClip);
        FollowRules();
        // Play has set this to 0; counting the mix as finished makes the first pose appear at
        // once. It has to come after the calls above and before Apply.
        mixed = MixSeconds;
        Apply();
    }

    protected override void OnDisabled() => running.Remove(this);

    /// <summary>What comes out of a pool begins anew.</summary>
    protected override void OnLeft()
    {
        // Forgotten even when state is kept, so that the next enabling starts the clip of the rule
        // that then holds.
        rule = null;
        if (KeepsState) return;
        queue.Clear();
        overlays.Clear();
        flags.Clear();
        clip = null;
        foreach (Part part in parts) part.Now = Pose.Rest;
    }

    void FindParts()
    {
        foreach (Clip one in Clips)
            foreach (ClipTrack track in one.Tracks)
            {
                Transform node = track.Part is "." or "" ? Transform : Transform.Find(track.Part);
                if (node == null)
                {
                    Platform.Log(LogKind.Error, $"The clip '{one.Name}' of '{Name}' moves '{track.Part}', which is not there.");
                    continue;
                }
                Part part = parts.Find(p => ReferenceEquals(p.Node, node));
                if (part == null) parts.Add(part = NewPart(node));
                part.HasSprites |= track.Sprites.Count > 0;
                // Tracks are looked up by reference, and only those present at the first enabling
                // are entered; Read passes over others.
                partOf[track] = part;
            }
    }

    static Part NewPart(Transform node)
    {
        var colored = node.Object.Get<IColored>();
        return new Part
        {
            Node = node,
            Colored = colored,
            Place = node is UiRect rect ? rect.AnchoredPosition3D : node.LocalPosition,
            Scale = node.LocalScale,
            Rotation = node.LocalRotation,
            Alpha = colored?.Color.a ?? 1,
            Sprite = SpriteOn.Get(node.Object),
            Now = Pose.Rest,
            Before = Pose.Rest,
        };
    }

    bool Begin(string name, bool? loop)
    {
        Clip next = Find(name);
        if (next == null) return false;
        StartMix();
        clip = next;
        loops = loop ?? next.Loop;
        time = 0;
        return true;
    }

    void StartMix()
    {
        // Now may itself be half mixed, so a change in the middle of a mix goes on from what is
        // seen, without a jump.
        foreach (Part part in parts) part.Before = part.Now;
        mixed = 0;
        isMoving = true;
    }

    /// <summary>After tweens and before the late steps, so that code has the last word.</summary>
    internal static void StepAll()
    {
        // Backwards and with the index checked again, because a step calls out through Deliver and
        // Completed, and those may disable players and shorten the list. Players added meanwhile
        // go to the end and wait for the next frame.
        for (int i = running.Count - 1; i >= 0; i--)
            if (i < running.Count) running[i].Step(Time.Delta * running[i].Speed);
    }

    void Step(float delta)
    {
        if (!isMoving || delta <= 0) return;
        mixed += delta;
        if (clip != null) Advance(delta);
        bool isOverlayMoving = false;
        // By index, since a Completed handler may change the list, which would make a foreach
        // throw.
        for (int i = 0; i < overlays.Count; i++) isOverlayMoving |= Advance(overlays[i], delta);
        Apply();
        // Runs on while an overlay, the mix or the main clip still has something to change; after
        // that the last pose stays without further work.
        isMoving = isOverlayMoving || mixed < MixSeconds || clip != null && (loops || time < clip.Seconds);
    }

    /// <summary>False once it has ended.</summary>
    bool Advance(Overlay overlay, float delta)
    {
        float length = MathF.Max(overlay.Clip.Seconds, 0.001f);
        // An ended overlay stays in the list and holds its last moment until its layer is replaced
        // or the overlays are cleared.
        if (overlay.Time >= length) return false;
        overlay.Time += delta;
        if (overlay.Time < length) return true;
        // Wraps, unlike the main clip's time: at length 1, 0.9 plus 0.2 becomes 0.1.
        overlay.Time = overlay.Loops ? overlay.Time % length : length;
        Completed?.Invoke(overlay.Clip.Name);
        return true;
    }

    void Advance(float delta)
    {
        Clip playing = clip;
        float length = MathF.Max(playing.Seconds, 0.001f);
        double before = time;
        if (before >= length && !loops) return;
        // A repeating clip's time is not wrapped, so whole passes can be counted below; Read wraps
        // it for the pose.
        time = loops ? before + delta : Math.Min(before + delta, length);

        foreach (ClipCall call in playing.Calls)
        {
            // Counted in passes, so that a call at the very end or start is made once for each.
            double first = Math.Floor((before - call.At) / length), last = Math.Floor((time - call.At) / length);
            // With length 2 and a call at 0.5, going from 0.4 to 0.6 moves the floor from -1 to 0,
            // so the call is made. A call at 0 has floor 0 on both sides in the first step and
            // needs the second condition. A step over several passes makes it once.
            if (last > first || before == 0 && call.At == 0) Object.Deliver(call.Method, call.Argument);
            // The call may have started another clip; the remaining calls and the end of the pass
            // belong to the old one.
            if (!ReferenceEquals(clip, playing)) return;
        }
        // Goes on only when a pass has ended: at length 2, from 3.9 to 4.1 the count rises from 1
        // to 2.
        if (Math.Floor(time / length) <= Math.Floor(before / length)) return;

        Completed?.Invoke(playing.Name);
        // A handler may also have restarted the same clip; its time is then 0, and the queue must
        // not cut it off.
        if (!ReferenceEquals(clip, playing) || time < length) return;
        if (queue.Count > 0)
        {
            (string name, bool loop) = queue[0];
            queue.RemoveAt(0);
            Begin(name, loop);
        }
        else if (!loops && playing.Then != null) Begin(playing.Then, null);
    }

    void Apply()
    {
        // Starting from rest is what sends nodes that no clip names back to their own place.
        foreach (Part part in parts) part.Now = Pose.Rest;
        if (clip != null) Read(clip, time, loops);
        foreach (Overlay overlay in overlays) Read(overlay.Clip, overlay.Time, overlay.Loops);
        // No mixing time means the new pose at once, and avoids a division by zero.
        float mix = MixSeconds <= 0 ? 1 : MathF.Min(1, mixed / MixSeconds);
        foreach (Part part in parts)
        {
            if (mix < 1) part.Now = Pose.Mix(part.Before, part.Now, mix);
            Put(part);
        }
    }

    void Read(Clip from, double seconds, bool repeats)
    {
        // The remainder is taken as a double before narrowing, so long-running loops stay smooth.
        // The minimum length keeps a clip of 0 seconds from dividing by zero.
        float length = MathF.Max(from.Seconds, 0.001f), at = (float)(repeats ? seconds % length : seconds);
        foreach (ClipTrack track in from.Tracks)
            if (partOf.TryGetValue(track, out Part part)) Read(track, part, at, length);
    }

    static void Read(ClipTrack track, Part part, float at, float length)
    {
        // Only what the track has keys for is overwritten, so a higher layer can turn a node while
        // a lower one still moves it.
        ref Pose pose = ref part.Now;
        if (track.Move.Count > 0) pose.Move = At(track.Move, at, track.Ease);
        if (track.Scale.Count > 0) pose.Scale = At(track.Scale, at, track.Ease);
        if (track.Turn.Count > 0) pose.Turn = At(track.Turn, at, track.Ease);
        if (track.Fade.Count > 0) pose.Alpha = At(track.Fade, at, track.Ease);
        // Sprites are set directly and take no part in mixing. Of 4 sprites, half the length shows
        // index 2; the very end would give 4 and is held at 3.
        if (track.Sprites.Count > 0)
            SpriteOn.Set(part.Node.Object,
                track.Sprites[Math.Min((int)(at / length * track.Sprites.Count), track.Sprites.Count - 1)]);
    }

    static Vector2 At(List<Vector3> keys, float time, Ease ease)
    {
        // Keys must be in order of time and there must be at least one. Before the first key or
        // after the last, both ends are the same key, so t is 1 and its value holds. With keys at
        // 0 and 2, time 1 eases from 0.5.
        int next = 0;
        while (next < keys.Count && keys[next].x <= time) next++;
        Vector3 to = keys[Math.Min(next, keys.Count - 1)], from = keys[Math.Max(0, next - 1)];
        float t = to.x > from.x ? Easing.At(ease, (time - from.x) / (to.x - from.x)) : 1;
        return new Vector2(from.y + (to.y - from.y) * t, from.z + (to.z - from.z) * t);
    }

    static float At(List<Vector2> keys, float time, Ease ease)
    {
        int next = 0;
        while (next < keys.Count && keys[next].x <= time) next++;
        Vector2 to = keys[Math.Min(next, keys.Count - 1)], from = keys[Math.Max(0, next - 1)];
        float t = to.x > from.x ? Easing.At(ease, (time - from.x) / (to.x - from.x)) : 1;
        return from.y + (to.y - from.y) * t;
    }

    void Put(Part part)
    {
        if (part.Node == null) return;
        ref Pose pose = ref part.Now;
        Vector3 place = part.Place + (Vector3)pose.Move;
        if (part.Node is UiRect rect) rect.AnchoredPosition3D = place; else part.Node.LocalPosition = place;
        part.Node.LocalScale = new Vector3(part.Scale.x * pose.Scale.x, part.Scale.y * pose.Scale.y, part.Scale.z);
        part.Node.LocalRotation = part.Rotation * Quaternion.AngleAxis(pose.Turn, Vector3.forward);
        // Only alpha is written, so a colour that other code gives the node is kept.
        if (part.Colored != null) part.Colored.Color = part.Colored.Color.WithAlpha(part.Alpha * pose.Alpha);
        // Read has already set the sprite if a current clip pictures this node; otherwise its own
        // comes back. Nodes without any sprite track are left alone.
        if (part.HasSprites && !IsPictured(part)) SpriteOn.Set(part.Node.Object, part.Sprite);
    }

    bool IsPictured(Part part)
    {
        // Ended overlays count too, as they still hold their last sprite.
        foreach (Overlay overlay in overlays)
            if (Pictures(overlay.Clip, part)) return true;
        return clip != null && Pictures(clip, part);
    }

    bool Pictures(Clip from, Part part)
    {
        foreach (ClipTrack track in from.Tracks)
            if (track.Sprites.Count > 0 && ReferenceEquals(partOf.GetValueOrDefault(track), part)) return true;
        return false;
    }
}
