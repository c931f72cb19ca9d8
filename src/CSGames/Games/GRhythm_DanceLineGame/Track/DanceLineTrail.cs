/*
 * Draws the way of its own Transform as stretched copies of prefab. While isPlaying, each late
 * frame stretches currentLineTrail from its start to the present place, and a change of heading
 * begins the next bar. lineList holds the bars in use, oldest first; Clear moves them to
 * lineUnUseList or destroys them. SetParent comes before the first bar, as every bar is hung
 * there.
 */
namespace DanceLineGame;

/// <summary>The line behind its head: one bar for each straight stretch.</summary>
public sealed class DanceLineTrail : Component
{
    /// <summary>Within one frame, a turn changes the direction of a long bar only a little.</summary>
    const float SameHeading = 0.0001f;
    /// <summary>
    /// Applied at each turn, so the line behind the head stays short.
    /// </summary>
    const float KeptDistance = 10;

    public sealed class HeroLineTrail
    {
        public Vector3 startPos, endPos, pos, dir;
        public float length;
        public SceneObject obj;
    }

    public bool isPlaying;
    public SceneObject prefab;
    public float scaler = 0.5f;
    public int recycleNum = 6;
    Transform parent;
    HeroLineTrail currentLineTrail;
    readonly List<HeroLineTrail> lineList = [], lineUnUseList = [];

    public void SetParent(Transform parent) => this.parent = parent;

    protected override void OnLateFrame()
    {
        if (AppConfig.isDebug && Keys.WentDown("A")) CreateNewTrail();
        if (isPlaying) SetCurrentTrailPos();
    }

    public void SetCurrentTrailPos()
    {
        if (currentLineTrail == null)
        {
            CreateNewTrail();
            return;
        }
        Vector3 here = Transform.Position;
        Vector3 heading = (here - currentLineTrail.startPos).Normalized;
        // A fresh bar has no dir yet, so its first movement sets the heading and is no turn. On a
        // bar 50 long, 0.1 sideways shifts the heading by about 0.002, well over the limit.
        if (currentLineTrail.dir != Vector3.zero && Vector3.Distance(currentLineTrail.dir, heading) > SameHeading)
        {
            CreateNewTrail();
            Clear(KeptDistance, false, false);
            // The new bar starts right here and has no direction yet; zero keeps it hidden until
            // the head has moved.
            heading = Vector3.zero;
        }

        HeroLineTrail bar = currentLineTrail;
        bar.endPos = here;
        // Longer by scaler, half of it at each end, which fills the corner: 3 units of way give
        // 3.5, centred at 1.5.
        bar.length = Vector3.Distance(bar.startPos, here) + scaler;
        bar.pos = (bar.startPos + here) / 2;
        bar.obj.Transform.LocalScale = new(scaler, scaler, bar.length);
        bar.obj.Transform.Position = bar.pos;
        bar.obj.Active = heading != Vector3.zero;
        if (!bar.obj.Active) return;
        bar.dir = heading;
        bar.obj.Transform.Forward = heading;
    }

    public void CreateNewTrail()
    {
        HeroLineTrail bar = lineUnUseList.FirstOrDefault() ?? new() { obj = Copy(prefab) };
        lineUnUseList.Remove(bar);
        // A reused bar still has its old heading, which would make its first movement look like a
        // turn.
        bar.dir = Vector3.zero;
        bar.startPos = bar.endPos = Transform.Position;
        bar.obj.Active = false;
        bar.obj.Transform.SetParent(parent, false);
        bar.obj.Transform.LocalScale = Vector3.one * scaler;
        lineList.Add(bar);
        currentLineTrail = bar;
    }

    /// <summary>Takes away the bars that end at least so far behind, or all.</summary>
    public void Clear(float dis, bool clearAll, bool isDestroy)
    {
        while (lineList.Count > 0 && (clearAll || Vector3.Distance(lineList[0].endPos, Transform.Position) >= dis))
        {
            HeroLineTrail bar = lineList[0];
            lineList.RemoveAt(0);
            // The next SetCurrentTrailPos then begins a bar at the head instead of stretching one
            // that is gone.
            if (bar == currentLineTrail) currentLineTrail = null;
            bar.obj.Active = false;
            if (!isDestroy && lineUnUseList.Count < recycleNum) lineUnUseList.Add(bar);
            else Destroy(bar.obj);
        }
        if (!isDestroy) return;
        foreach (HeroLineTrail bar in lineUnUseList) Destroy(bar.obj);
        lineUnUseList.Clear();
    }
}
