namespace StageEngine;

/// <summary>Where a texture lies on the graphics card: a part of a page, or a texture of its own.</summary>
class TexturePlace
{
    public uint Handle { get; set; }
    public int Context { get; init; }
    /// <summary>Null for a texture of its own.</summary>
    public AtlasPage Page { get; init; }
    /// <summary>The size of a texture of its own.</summary>
    public int PixelsAlone { get; init; }
    public int CellX { get; init; }
    public int CellY { get; init; }
    public int CellWidth { get; init; }
    /// <summary>From the picture's own coordinates to those of what is bound: offset, then scale.</summary>
    public float U { get; init; }
    public float V { get; init; }
    public float ScaleU { get; init; } = 1;
    public float ScaleV { get; init; } = 1;
    /// <summary>None of its pixels lets anything through.</summary>
    public bool IsOpaque { get; set; }
    /// <summary>The frame in which it was last drawn.</summary>
    public int LastUse { get; set; }
}

/// <summary>Premultiplied pixels on their way to the graphics card.</summary>
readonly record struct PixelPatch(int Level, int X, int Y, int Width, int Height, byte[] Rgba);

/// <summary>
/// One large texture that holds many small pictures or glyphs, so that they are drawn together.
/// Cells are multiples of 4 pixels and carry a border of repeated edge pixels: neighbours stay apart in both reduced copies.
/// </summary>
sealed class AtlasPage
{
    public const int Size = 2048, Levels = 3;
    readonly ShelfPacker packer = new(Size, Size);

    public AtlasPage(bool pointFilter)
    {
        PointFilter = pointFilter;
        Surface = new Texture(Size, Size) { Name = "page", Changed = false, Place = new TexturePlace { Page = this } };
    }

    public bool PointFilter { get; }
    /// <summary>The whole page as a texture, for meshes that know their place in it.</summary>
    public Texture Surface { get; }
    public uint Handle { get => Surface.Place.Handle; set => Surface.Place.Handle = value; }
    public List<PixelPatch> Waiting { get; } = [];
    public bool IsEmpty => packer.IsEmpty;

    static int CellSide(int pixels, int border) => (pixels + 2 * border + 3) & ~3;

    public bool TryPlace(int width, int height, int border, out int x, out int y) =>
        packer.TryPlace(CellSide(width, border), CellSide(height, border), out x, out y);

    public void Free(int x, int y, int width, int border) => packer.Free(x, y, CellSide(width, border));

    /// <summary>Sends a picture and its reduced copies to a cell; the border repeats the edge, or stays clear for glyphs.</summary>
    public void Write(int cellX, int cellY, int width, int height, int border, ReadOnlySpan<byte> premultiplied, bool repeatEdge)
    {
        int w = CellSide(width, border), h = CellSide(height, border);
        var cell = new byte[w * h * 4];
        for (int y = 0; y < h; y++)
        {
            int fromY = y - border;
            if (!repeatEdge && (fromY < 0 || fromY >= height)) continue;
            ReadOnlySpan<byte> row = premultiplied.Slice(Math.Clamp(fromY, 0, height - 1) * width * 4, width * 4);
            Span<byte> to = cell.AsSpan(y * w * 4, w * 4);
            row.CopyTo(to[(border * 4)..]);
            if (!repeatEdge) continue;
            for (int x = 0; x < border; x++) row[..4].CopyTo(to[(x * 4)..]);
            for (int x = border + width; x < w; x++) row[^4..].CopyTo(to[(x * 4)..]);
        }
        Waiting.Add(new PixelPatch(0, cellX, cellY, w, h, cell));
        for (int level = 1; level < Levels && !PointFilter; level++)
        {
            cell = Halve(cell, w, h);
            w /= 2;
            h /= 2;
            Waiting.Add(new PixelPatch(level, cellX >> level, cellY >> level, w, h, cell));
        }
    }

    static byte[] Halve(byte[] from, int width, int height)
    {
        int w = width / 2, h = height / 2;
        var to = new byte[w * h * 4];
        for (int y = 0; y < h; y++)
            for (int x = 0; x < w * 4; x++)
            {
                int at = y * 2 * width * 4 + (x >> 2) * 8 + (x & 3);
                to[y * w * 4 + x] = (byte)((from[at] + from[at + 4] + from[at + width * 4] + from[at + width * 4 + 4] + 2) >> 2);
            }
        return to;
    }
}
