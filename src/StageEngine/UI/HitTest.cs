/*
 * Cast sorts the canvases that draw alone into drawing order and sends a Search down the tree of
 * each. Visit adds a parent before its children and earlier siblings before later ones, just as
 * they are painted, and Cast finally reverses the hits so that the topmost comes first. The list
 * of canvases is shared and refilled by each Cast, so one must not start inside another.
 */
namespace StageEngine;

/// <summary>Finds what lies under a point of the screen, in the reverse of the drawing order.</summary>
static class HitTest
{
    static readonly List<Canvas> canvases = [];

    public static void Cast(Vector2 point, List<PointerHit> into)
    {
        // Hits already in the list keep their places; only those added from here on are reversed.
        int first = into.Count;
        canvases.Clear();
        foreach (Canvas canvas in Canvas.All) if (canvas.DrawsAlone) canvases.Add(canvas);
        canvases.Sort(DrawOrder);
        foreach (Canvas canvas in canvases)
        {
            Camera viewer = canvas.Viewer;
            // The walk starts at the canvas, so what the groups above it allow has to be asked for
            // beforehand.
            new Search(point, viewer, new ScreenRay(point, viewer), canvas, into)
                .Visit(canvas.Rect, CanvasGroup.AllowsHits(canvas.Rect.Parent), null);
        }
        into.Reverse(first, into.Count - first);
    }

    static readonly Comparison<Canvas> DrawOrder = SortedItems.Compare;

    readonly struct Search(Vector2 point, Camera viewer, ScreenRay ray, Canvas canvas, List<PointerHit> into)
    {
        readonly bool isFlat = canvas.Sight != Area.Everything;

        /// <param name="open">No group on the way down lets hits through.</param>
        /// <param name="taker">The nearest canvas, when it takes hits.</param>
        public void Visit(Transform node, bool open, Canvas taker)
        {
            if (node is UiRect rect)
            {
                if (rect.canvas is { } own)
                {
                    // A nested canvas with its own sorting does not belong in this canvas's order,
                    // so its whole branch is left out.
                    if (own.OverrideSorting && !ReferenceEquals(own, canvas)) return;
                    // Without a running caster the graphics below take no hits, but the walk goes
                    // on, as a deeper canvas may have one.
                    taker = own.Get<PointerCaster>() is { IsRunning: true } ? own : null;
                }
                // A group that does not block closes its branch. One that blocks keeps what came
                // from above, or opens a closed branch again if it ignores its parents.
                if (rect.group is { } group) open = group.BlocksHits && (open || group.IgnoreParents);

                Vector2 local = default;
                // Remembers whether the rect was already tested, so that the clip check below need
                // not do it twice.
                bool known = false, inside = false;
                if (taker is not null && open && rect.graphic is { CatchesPointer: true } graphic)
                {
                    inside = Holds(rect, out local);
                    known = true;
                    if (inside && graphic.HitFilter(point, viewer) && !(taker.Get<PointerCaster>().IgnoresBacks && ray.MeetsBackOf(rect)))
                        into.Add(new PointerHit(rect.Object, graphic, taker));
                }
                bool cuts = rect.clip is not null || rect.shape is not null;
                // Outside a clip or shape nothing further down can be seen, so the branch ends
                // here even if a child reaches beyond it.
                if (cuts && !(known ? inside : Holds(rect, out local))) return;
            }
            int count = node.ChildCount;
            if (count == 0) return;
            // Seen straight on, a point is the same for all that stand in one plane or behind it.
            Area spot = isFlat ? new Area(ray.Origin.x, ray.Origin.y, ray.Origin.x, ray.Origin.y).Into(node.ToWorld) : Area.Everything;
            for (int i = 0; i < count; i++)
            {
                Transform child = node.Child(i);
                // A child whose reach misses the point is skipped with all that lies below it,
                // which spares most of a large tree.
                if (child.Object.Active && !spot.Misses(Reach.InParent(child))) Visit(child, open, taker);
            }
        }

        bool Holds(UiRect rect, out Vector2 local) => ray.Meets(rect, out local, out _) && rect.LocalRect.Contains(local);
    }
}
