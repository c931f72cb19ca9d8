namespace StageEngine;

/// <summary>Hands out rectangles of a page in rows of similar height, and takes them back.</summary>
public sealed class ShelfPacker(int width, int height)
{
    sealed class Shelf { public int Y, Height; public readonly List<(int X, int Width)> Gaps = []; }

    readonly List<Shelf> shelves = [];
    int top;

    public bool TryPlace(int w, int h, out int x, out int y)
    {
        // A row more than a third too high is wasteful while the page still has room for a fitting one.
        Shelf best = FindShelf(w, h, h + h / 3 + 4);
        if (best == null && w <= width && top + h <= height)
        {
            best = new Shelf { Y = top, Height = h };
            best.Gaps.Add((0, width));
            shelves.Add(best);
            top += h;
        }
        best ??= FindShelf(w, h, height);
        if (best == null) { x = y = 0; return false; }

        int gap = best.Gaps.FindIndex(g => g.Width >= w);
        (x, int free) = best.Gaps[gap];
        y = best.Y;
        if (free == w) best.Gaps.RemoveAt(gap); else best.Gaps[gap] = (x + w, free - w);
        return true;
    }

    Shelf FindShelf(int w, int h, int tallest)
    {
        Shelf best = null;
        foreach (Shelf shelf in shelves)
        {
            if (shelf.Height < h || shelf.Height > tallest || best != null && shelf.Height >= best.Height) continue;
            foreach ((_, int free) in shelf.Gaps)
                if (free >= w) { best = shelf; break; }
        }
        return best;
    }

    public void Free(int x, int y, int w)
    {
        int index = shelves.FindIndex(s => s.Y == y);
        List<(int X, int Width)> gaps = shelves[index].Gaps;
        int at = gaps.FindIndex(g => g.X > x);
        if (at < 0) at = gaps.Count;
        gaps.Insert(at, (x, w));
        if (at + 1 < gaps.Count && x + w == gaps[at + 1].X) { gaps[at] = (x, w + gaps[at + 1].Width); gaps.RemoveAt(at + 1); }
        if (at > 0 && gaps[at - 1].X + gaps[at - 1].Width == x)
        {
            gaps[at - 1] = (gaps[at - 1].X, gaps[at - 1].Width + gaps[at].Width);
            gaps.RemoveAt(at);
        }

        // Empty rows at the end go back to the page, so another height may use them.
        while (shelves.Count > 0 && shelves[^1].Gaps is [(0, var free)] && free == width)
        {
            top = shelves[^1].Y;
            shelves.RemoveAt(shelves.Count - 1);
        }
    }

    public bool IsEmpty => shelves.Count == 0;
}
