/*
 * Packs pictures into one square texture and tells where each ended up. The constructor does the
 * work: it tries to place the pictures at ever smaller scales, then paints them into one pixel
 * array. Afterwards UvOf turns a part's place into texture coordinates, which the merges use to
 * repaint their corners.
 */
using StageEngine;

namespace StgUtils;

/// <summary>The pictures of some parts on one texture, made smaller until they fit. Parts without one get a clear spot.</summary>
sealed class PartAtlas
{
    const int Side = CMeshMerge.const_texLen, Spacing = 10;

    /// <summary>
    /// Keyed by picture and not by part, so a part cut anew from the same solid finds its place. A
    /// failed attempt may leave entries behind, but the one that succeeds overwrites them all.
    /// </summary>
    readonly Dictionary<Sprite, Rect> places = [];

    public PartAtlas(IEnumerable<MeshPart> parts)
    {
        Sprite[] pictures = [.. parts.Select(part => part.Picture).Where(picture => picture != null).Distinct()];
        if (pictures.Length == 0) return;
        float scale = 1;
        while (!TryPlace(pictures, scale))
        {
            scale /= 2;
            // Shrinking alone may never succeed, as a picture takes at least 11 by 11 pixels with
            // its spacing. The last scale tried is 1/1024.
            if (scale < 1f / Side) throw new InvalidOperationException($"{pictures.Length} pictures don't fit on one texture");
        }
        var pixels = new Color32[Side * Side];
        foreach (Sprite picture in pictures) Paint(picture, places[picture], pixels);
        var texture = new Texture(Side, Side);
        texture.SetPixels(pixels);
        Picture = new Sprite(texture);
    }

    /// <summary>Null when no part has one.</summary>
    public Sprite Picture { get; }

    /// <summary>
    /// A picture must have been among the constructor's parts, or the lookup throws. Without one,
    /// both corners fall on (1, 1), outside the margin of 5 pixels that precedes a picture.
    /// </summary>
    public Vector4 UvOf(MeshPart part)
    {
        Rect place = part.Picture == null ? new Rect(1, 1, 0, 0) : places[part.Picture];
        return new(place.xMin / Side, place.yMin / Side, place.xMax / Side, place.yMax / Side);
    }

    bool TryPlace(Sprite[] pictures, float scale)
    {
        var packer = new ShelfPacker(Side, Side);
        foreach (Sprite picture in pictures)
        {
            int width = Math.Max(1, (int)(picture.Pixels.width * scale)), height = Math.Max(1, (int)(picture.Pixels.height * scale));
            if (!packer.TryPlace(width + Spacing, height + Spacing, out int x, out int y)) return false;
            places[picture] = new Rect(x + Spacing / 2, y + Spacing / 2, width, height);
        }
        return true;
    }

    /// <summary>With its edge repeated once around it, so that filtering takes in nothing clear.</summary>
    static void Paint(Sprite picture, Rect place, Color32[] atlas)
    {
        Color32[] source = picture.Texture.GetPixels();
        Rect from = picture.Pixels;
        // Takes the source pixel under the middle of the target pixel. Shrinking 8 pixels to 4,
        // pixel 0 reads 1 and pixel 3 reads 7; -1 and 4 are clamped to these, which repeats the
        // edge.
        static int Sample(int at, float length, float start, float size) =>
            (int)(start + (Math.Clamp(at, 0, length - 1) + 0.5f) / length * size);
        for (int y = -1; y <= place.height; y++)
        {
            int row = Sample(y, place.height, from.y, from.height) * picture.Texture.Width;
            for (int x = -1; x <= place.width; x++)
                atlas[((int)place.y + y) * Side + (int)place.x + x] = source[row + Sample(x, place.width, from.x, from.width)];
        }
    }
}
