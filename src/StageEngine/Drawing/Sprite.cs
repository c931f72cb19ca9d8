namespace StageEngine;

/// <summary>A named part of a texture.</summary>
public sealed class Sprite : EngineObject
{
    public Sprite(Texture texture, Rect pixels, Vector2 pivot, float pixelsPerUnit = 100, Vector4 border = default)
    {
        Texture = texture ?? throw new ArgumentNullException(nameof(texture), "A sprite needs a texture.");
        Name = texture.Name;
        Pixels = pixels;
        Pivot = pivot;
        PixelsPerUnit = pixelsPerUnit;
        Border = border;
        Uv = new Vector4(pixels.xMin / texture.Width, pixels.yMin / texture.Height, pixels.xMax / texture.Width,
            pixels.yMax / texture.Height);
        Vector2 size = pixels.Size / pixelsPerUnit;
        LocalRect = new Rect(-pivot.x * size.x, -pivot.y * size.y, size.x, size.y);
    }

    /// <summary>All of a texture, held by its middle.</summary>
    public Sprite(Texture texture) : this(texture, new Rect(0, 0, texture.Width, texture.Height), new Vector2(0.5f, 0.5f)) { }

    public Texture Texture { get; }
    public Rect Pixels { get; }
    /// <summary>0 to 1 on both axes.</summary>
    public Vector2 Pivot { get; }
    public float PixelsPerUnit { get; }
    /// <summary>Left, bottom, right, top, in pixels.</summary>
    public Vector4 Border { get; }
    /// <summary>Lower left and upper right texture coordinates.</summary>
    public Vector4 Uv { get; }
    /// <summary>In world units, seen from the pivot.</summary>
    public Rect LocalRect { get; }

    protected override EngineObject CopyAsset() => new Sprite(Texture, Pixels, Pivot, PixelsPerUnit, Border);
}

/// <summary>Sprites by name; "(Clone)" behind a name is ignored.</summary>
public sealed class SpriteAtlas : EngineObject
{
    readonly Dictionary<string, Sprite> byName = [];
    readonly List<Sprite> all = [];

    public SpriteAtlas(string name, IEnumerable<Sprite> sprites)
    {
        Name = name;
        foreach (Sprite sprite in sprites)
        {
            if (!byName.TryAdd(Bare(sprite.Name), sprite))
                throw new ArgumentException($"The atlas '{name}' has two pictures named '{sprite.Name}'.");
            all.Add(sprite);
        }
    }

    public Sprite Get(string name) => name == null ? null : byName.GetValueOrDefault(Bare(name));
    public IReadOnlyList<Sprite> All => all;

    static string Bare(string name)
    {
        while (name.EndsWith("(Clone)", StringComparison.Ordinal)) name = name[..^7];
        return name;
    }
}
