namespace StageEngine;

/// <summary>
/// Finds what differs from the picture before. The screen is cut into tiles, and each keeps a digest of all that is drawn on it,
/// in order. Without a graphics card, painting only the tiles whose digest changed saves most of a frame's work.
/// </summary>
sealed class Damage
{
    const int Columns = 48, Rows = 32;
    /// <summary>Painting so many sound tiles is cheaper than one more pass over all triangles.</summary>
    const int TilesForAPass = 12;
    const ulong Prime = 0x9E3779B97F4A7C15;

    readonly List<ClipBox> boxes = [];
    ulong[] now = new ulong[Columns * Rows], before = new ulong[Columns * Rows];
    int width, height;

    public static ulong Mix(ulong digest, ulong value)
    {
        digest = (digest ^ value) * Prime;
        return digest ^ digest >> 29;
    }

    /// <summary>A new picture. All of it differs when <paramref name="ground"/> does.</summary>
    public void Begin(int screenWidth, int screenHeight, ulong ground)
    {
        (now, before, width, height) = (before, now, screenWidth, screenHeight);
        Array.Fill(now, Mix(ground, (ulong)width << 32 | (uint)height));
    }

    /// <summary>The screen was drawn on in another way, so nothing of the picture before can be relied on.</summary>
    public void Forget() => Array.Clear(now);

    public void AddEverywhere(ulong digest) => Add(-1, -1, 1, 1, digest);

    /// <summary>Something within these bounds, which run from -1 to 1 across the screen.</summary>
    public void Add(float left, float bottom, float right, float top, ulong digest)
    {
        // A pixel more, since tiles end at whole pixels.
        float padX = 2f / width, padY = 2f / height;
        if (right < -1 - padX || left > 1 + padX || top < -1 - padY || bottom > 1 + padY) return;
        int first = Tile(left - padX, Columns), last = Tile(right + padX, Columns), lastRow = Tile(top + padY, Rows);
        for (int row = Tile(bottom - padY, Rows); row <= lastRow; row++)
            foreach (ref ulong tile in now.AsSpan(row * Columns + first, Math.Max(0, last + 1 - first))) tile = Mix(tile, digest);
    }

    static int Tile(float at, int count) => Math.Clamp((int)((at + 1) * 0.5f * count), 0, count - 1);

    /// <summary>Boxes of pixels that cover all changed tiles; none when the picture is the same.</summary>
    public List<ClipBox> Find(int mostBoxes)
    {
        boxes.Clear();
        for (int row = 0; row < Rows; row++)
            for (int column = 0; column < Columns; column++)
            {
                int first = column;
                while (column < Columns && now[row * Columns + column] != before[row * Columns + column]) column++;
                if (column > first) Join(new ClipBox(first, row, column - first, 1), mostBoxes);
            }
        for (int i = 0; i < boxes.Count; i++)
        {
            ClipBox tiles = boxes[i];
            int x = tiles.X * width / Columns, y = tiles.Y * height / Rows;
            boxes[i] = new(x, y, (tiles.X + tiles.Width) * width / Columns - x, (tiles.Y + tiles.Height) * height / Rows - y);
        }
        return boxes;
    }

    void Join(ClipBox run, int mostBoxes)
    {
        int nearest = -1, leastWaste = boxes.Count < mostBoxes ? TilesForAPass : int.MaxValue;
        for (int i = 0; i < boxes.Count; i++)
        {
            int waste = boxes[i].Around(run).Area - boxes[i].Area - run.Area;
            if (waste < leastWaste) (nearest, leastWaste) = (i, waste);
        }
        if (nearest < 0)
        {
            boxes.Add(run);
            return;
        }
        // The grown box may now reach another.
        ClipBox grown = boxes[nearest].Around(run);
        boxes.RemoveAt(nearest);
        Join(grown, mostBoxes);
    }
}
