using System.Runtime.InteropServices;
using SkiaSharp;

namespace StageEngine;

/// <summary>Pixels with (0, 0) at the lower left. Loose pictures live in shared pages on the graphics card.</summary>
public class Texture : EngineObject
{
    /// <summary>A file may promise any size; beyond this it is refused before a pixel is unpacked.</summary>
    const long MostPixels = 64 << 20;
    /// <summary>No screen shows more of a photo, and its pixels take four bytes each.</summary>
    const long MostUseful = 16_000_000;

    static Texture white;
    Color32[] pixels;
    /// <summary>The file that the pixels came from, until somebody changes them. It is far smaller than they are.</summary>
    byte[] packed;
    bool pointFilter, repeats;

    /// <summary>Starts clear.</summary>
    public Texture(int width, int height) : this(width, height, null) { }

    internal Texture(int width, int height, Color32[] pixels)
    {
        if (width <= 0 || height <= 0) throw new ArgumentException($"A texture of {width} x {height} pixels cannot be made.");
        Width = width;
        Height = height;
        this.pixels = pixels;
    }

    ~Texture() => Gpu.Forget(Place);

    public int Width { get; }
    public int Height { get; }
    /// <summary>Stored pixels for each pixel of the size, on both axes: more than one keeps a picture crisp in a large window.</summary>
    public int Density { get; private set; } = 1;

    /// <summary>Hard pixels when enlarged, in place of smooth ones.</summary>
    public bool PointFilter { get => pointFilter; set { if (pointFilter != value) { pointFilter = value; Replace(); } } }
    /// <summary>Coordinates beyond the picture show it again.</summary>
    public bool Repeats { get => repeats; set { if (repeats != value) { repeats = value; Replace(); } } }

    /// <summary>Its pixels change many times a second: it gets a texture of its own without reduced copies.</summary>
    public bool Streams { get; init; }

    internal TexturePlace Place { get; set; }
    /// <summary>Known to hold no transparent pixel.</summary>
    internal bool IsOpaque { get; set; }
    /// <summary>The pixels differ from those on the graphics card.</summary>
    internal bool Changed { get; set; } = true;
    internal int StoredWidth => Width * Density;
    internal int StoredHeight => Height * Density;
    internal ReadOnlySpan<Color32> StoredPixels => pixels ??= packed == null ? new Color32[Width * Height] : Unpack(packed, Name);

    /// <summary>The graphics card has them; they are unpacked again should somebody ask.</summary>
    internal void DropPixels()
    {
        if (packed != null) pixels = null;
    }

    void Replace()
    {
        Gpu.Forget(Place);
        Place = null;
        Changed = true;
    }

    protected override void OnReleased()
    {
        Replace();
        (pixels, packed) = (null, null);
    }

    /// <summary>Shared pictures are copied before someone paints into them.</summary>
    protected override EngineObject CopyAsset() => new Texture(Width, Height, GetPixels()) { PointFilter = PointFilter, Repeats = Repeats };

    public static Texture White
    {
        get
        {
            if (white == null)
            {
                white = new Texture(4, 4) { Name = "white" };
                white.Fill(Color.white);
            }
            return white;
        }
    }

    /// <summary>
    /// PNG, JPEG, GIF (first frame) or WebP. With a density of 2, a file of 200 x 100 pixels gives a texture of 100 x 50.
    /// </summary>
    public static Texture Decode(byte[] file, string name = null, int density = 1)
    {
        Texture texture = DecodeLater(file, name, density);
        texture.pixels = Unpack(file, name);
        return texture;
    }

    /// <summary>For the program's own pictures, many of which a template names and nobody ever sees: unpacked when first needed.</summary>
    internal static Texture DecodeLater(byte[] file, string name, int density)
    {
        using SKCodec codec = Open(file, name);
        SKSizeI size = SizeOf(codec);
        (int width, int height) = (size.Width, size.Height);
        if (IsTurned(codec.EncodedOrigin)) (width, height) = (height, width);
        if ((long)width * height > MostPixels)
            throw new InvalidDataException($"{name ?? "The picture"} is too large: {width} x {height} pixels.");
        if (density < 1 || width % density != 0 || height % density != 0) density = 1;
        return new Texture(width / density, height / density) { Name = name, Density = density, packed = file };
    }

    /// <summary>What is unpacked of a file, before it is turned upright: a very large photo in half its width and height.</summary>
    public static SKSizeI SizeOf(SKCodec codec) =>
        (long)codec.Info.Width * codec.Info.Height > MostUseful ? codec.GetScaledDimensions(0.5f) : codec.Info.Size;

    static SKCodec Open(byte[] file, string name) =>
        SKCodec.Create(new MemoryStream(file ?? []))
        ?? throw new InvalidDataException($"{name ?? "The picture"} is not a PNG, JPEG, GIF or WebP picture.");

    static Color32[] Unpack(byte[] file, string name)
    {
        using SKCodec codec = Open(file, name);
        SKSizeI size = SizeOf(codec);
        var info = new SKImageInfo(size.Width, size.Height, SKColorType.Rgba8888, SKAlphaType.Unpremul);
        var rows = new Color32[info.Width * info.Height];
        SKCodecResult result;
        unsafe
        {
            fixed (Color32* to = rows) result = codec.GetPixels(info, (nint)to);
        }
        // A file cut short still shows what arrived.
        if (result is not (SKCodecResult.Success or SKCodecResult.IncompleteInput or SKCodecResult.ErrorInInput))
            throw new InvalidDataException($"{name ?? "The picture"} cannot be decoded: {result}.");
        SKEncodedOrigin origin = codec.EncodedOrigin;
        if (origin != SKEncodedOrigin.TopLeft) rows = PutUpright(rows, info.Width, origin);
        FlipRows(rows, IsTurned(origin) ? info.Height : info.Width);
        return rows;
    }

    /// <summary>A telephone keeps a photo as its lens saw it, and notes how it was held.</summary>
    static bool IsTurned(SKEncodedOrigin origin) => origin >= SKEncodedOrigin.LeftTop;

    static Color32[] PutUpright(Color32[] rows, int width, SKEncodedOrigin origin)
    {
        int height = rows.Length / width, newWidth = IsTurned(origin) ? height : width;
        bool fromRight = origin is SKEncodedOrigin.TopRight or SKEncodedOrigin.BottomRight or SKEncodedOrigin.RightBottom or SKEncodedOrigin.LeftBottom;
        bool fromBelow = origin is SKEncodedOrigin.BottomRight or SKEncodedOrigin.BottomLeft or SKEncodedOrigin.RightTop or SKEncodedOrigin.RightBottom;
        var upright = new Color32[rows.Length];
        for (int i = 0; i < upright.Length; i++)
        {
            (int y, int x) = Math.DivRem(i, newWidth);
            if (IsTurned(origin)) (x, y) = (y, x);
            upright[i] = rows[(fromBelow ? height - 1 - y : y) * width + (fromRight ? width - 1 - x : x)];
        }
        return upright;
    }

    public virtual Color32[] GetPixels() => Density == 1 ? StoredPixels.ToArray() : Reduce();

    Color32[] Reduce()
    {
        var reduced = new Color32[Width * Height];
        ReadOnlySpan<Color32> stored = StoredPixels;
        int n = Density * Density;
        for (int y = 0; y < Height; y++)
            for (int x = 0; x < Width; x++)
            {
                int r = 0, g = 0, b = 0, a = 0;
                for (int i = 0; i < n; i++)
                {
                    Color32 c = stored[(y * Density + i / Density) * StoredWidth + x * Density + i % Density];
                    (r, g, b, a) = (r + c.r * c.a, g + c.g * c.a, b + c.b * c.a, a + c.a);
                }
                if (a > 0)
                    reduced[y * Width + x] = new Color32(
                        (byte)((r + a / 2) / a), (byte)((g + a / 2) / a), (byte)((b + a / 2) / a), (byte)((a + n / 2) / n));
            }
        return reduced;
    }

    public virtual void SetPixels(ReadOnlySpan<Color32> source)
    {
        if (source.Length != Width * Height) throw new ArgumentException($"{source.Length} pixels do not fill {Width} x {Height}.");
        if (pixels == null || Density > 1) NewPixels();
        source.CopyTo(pixels);
        (IsOpaque, packed) = (false, null);
        Changed = true;
    }

    /// <summary>Takes over an array of opaque pixels as it is. The one shown until now comes back, free for the next picture.</summary>
    public Color32[] Exchange(Color32[] opaque)
    {
        if (opaque.Length != StoredWidth * StoredHeight)
            throw new ArgumentException($"{opaque.Length} pixels do not fill {Width} x {Height}.");
        Color32[] shown = pixels;
        (pixels, packed) = (opaque, null);
        IsOpaque = Changed = true;
        return shown;
    }

    public void Fill(Color color)
    {
        if (pixels == null || Density > 1) NewPixels();
        Array.Fill(pixels, color);
        (IsOpaque, packed) = (false, null);
        Changed = true;
    }

    void NewPixels()
    {
        pixels = new Color32[Width * Height];
        if (Density == 1) return;
        Density = 1;
        Replace();
    }

    public byte[] ToPng()
    {
        Color32[] rows = GetPixels();
        FlipRows(rows, Width);
        var info = new SKImageInfo(Width, Height, SKColorType.Rgba8888, SKAlphaType.Unpremul);
        using var image = SKImage.FromPixelCopy(info, MemoryMarshal.AsBytes(rows.AsSpan()));
        using SKData png = image.Encode(SKEncodedImageFormat.Png, 100);
        return png.ToArray();
    }

    internal static void FlipRows(Color32[] rows, int width)
    {
        var held = new Color32[width];
        int height = rows.Length / width;
        for (int y = 0; y < height / 2; y++)
        {
            Span<Color32> low = rows.AsSpan(y * width, width), high = rows.AsSpan((height - 1 - y) * width, width);
            low.CopyTo(held);
            high.CopyTo(low);
            held.CopyTo(high);
        }
    }
}
