using System.Runtime.InteropServices;
using SkiaSharp;

namespace StageEngine;

/// <summary>Pixels with (0, 0) at the lower left. Loose pictures live in shared pages on the graphics card.</summary>
public class Texture : EngineObject
{
    /// <summary>A file may promise any size; beyond this it is refused before a pixel is unpacked.</summary>
    const long MostPixels = 64 << 20;

    static Texture white;
    Color32[] pixels;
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

    /// <summary>Hard pixels when enlarged, in place of smooth ones.</summary>
    public bool PointFilter { get => pointFilter; set { if (pointFilter != value) { pointFilter = value; Replace(); } } }
    /// <summary>Coordinates beyond the picture show it again.</summary>
    public bool Repeats { get => repeats; set { if (repeats != value) { repeats = value; Replace(); } } }

    /// <summary>Its pixels change many times a second: it gets a texture of its own without reduced copies.</summary>
    public bool Streams { get; init; }

    internal TexturePlace Place { get; set; }
    /// <summary>The pixels differ from those on the graphics card.</summary>
    internal bool Changed { get; set; } = true;
    internal ReadOnlySpan<Color32> Pixels => pixels ??= new Color32[Width * Height];

    void Replace()
    {
        Gpu.Forget(Place);
        Place = null;
        Changed = true;
    }

    protected override void OnReleased() => Replace();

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

    /// <summary>PNG, JPEG, GIF (first frame) or WebP.</summary>
    public static Texture Decode(byte[] file, string name = null)
    {
        using var codec = SKCodec.Create(new MemoryStream(file ?? []));
        string what = name ?? "The picture";
        if (codec == null) throw new InvalidDataException($"{what} is not a PNG, JPEG, GIF or WebP picture.");
        var info = new SKImageInfo(codec.Info.Width, codec.Info.Height, SKColorType.Rgba8888, SKAlphaType.Unpremul);
        if ((long)info.Width * info.Height > MostPixels) throw new InvalidDataException($"{what} is too large: {info.Width} x {info.Height} pixels.");

        var rows = new Color32[info.Width * info.Height];
        SKCodecResult result;
        unsafe
        {
            fixed (Color32* to = rows) result = codec.GetPixels(info, (nint)to);
        }
        // A file cut short still shows what arrived.
        if (result is not (SKCodecResult.Success or SKCodecResult.IncompleteInput or SKCodecResult.ErrorInInput))
            throw new InvalidDataException($"{what} cannot be decoded: {result}.");
        FlipRows(rows, info.Width);
        return new Texture(info.Width, info.Height, rows) { Name = name };
    }

    public virtual Color32[] GetPixels() => Pixels.ToArray();

    public virtual void SetPixels(ReadOnlySpan<Color32> source)
    {
        if (source.Length != Width * Height) throw new ArgumentException($"{source.Length} pixels do not fill {Width} x {Height}.");
        pixels ??= new Color32[source.Length];
        source.CopyTo(pixels);
        Changed = true;
    }

    public void Fill(Color color)
    {
        pixels ??= new Color32[Width * Height];
        Array.Fill(pixels, color);
        Changed = true;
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
