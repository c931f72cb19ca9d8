/*
 * Loads an SVG, puts shared pictures in the place of its image elements and draws the result as
 * PNG. The constructor does all the reading: it fills the references recursively, takes size,
 * border, pivot, density and pieces from the attributes of the root, and keeps the finished XML in
 * Text. Rendering works from Text alone, so the source files are not read again. A wrong
 * reference, border or size throws a BuildException that names the file.
 */
using System.Globalization;
using System.Xml.Linq;
using SkiaSharp;
using StageEngine;

namespace ContentBuild;

/// <summary>A drawn picture. "art:name" in an image element stands for the shared picture of that name.</summary>
public sealed class SvgFile
{
    static readonly XNamespace Svg = "http://www.w3.org/2000/svg";
    /// <summary>Stored pixels for one canvas unit.</summary>
    public const int DefaultDensity = 2;
    readonly XElement root;

    public float Width { get; }
    public float Height { get; }
    /// <summary>Left, bottom, right and top border that is kept when the picture is stretched.</summary>
    public Vector4 Border { get; }
    public Vector2 Pivot { get; }
    public int Density { get; }
    /// <summary>For a loose picture that is also wanted in pieces; else 0.</summary>
    public int Columns { get; }
    public int Rows { get; }
    /// <summary>The text after all references are filled in: what the picture depends on.</summary>
    public string Text { get; }

    /// <summary>
    /// findArt gives the path of a shared picture, or null when there is none.
    /// </summary>
    public SvgFile(string file, Func<string, string> findArt)
    {
        root = XDocument.Load(file, LoadOptions.SetLineInfo).Root;
        Fill(root, file, findArt, 0);
        (Width, Height) = SizeOf(root, file);
        float[] nine = Numbers(root, "nine");
        Border = nine.Length switch
        {
            0 => default,
            1 => new(nine[0], nine[0], nine[0], nine[0]),
            4 => new(nine[0], nine[1], nine[2], nine[3]),
            _ => throw new BuildException($"{file}: nine takes one or four numbers")
        };
        float[] pivot = Numbers(root, "pivot");
        // A fraction of the size; unless there are exactly two numbers it is the middle.
        Pivot = pivot.Length == 2 ? new(pivot[0], pivot[1]) : new(0.5f, 0.5f);
        Density = Numbers(root, "density") is [var d] ? (int)d : DefaultDensity;
        if (Numbers(root, "pieces") is [var columns, var rows]) (Columns, Rows) = ((int)columns, (int)rows);
        Text = root.ToString(SaveOptions.DisableFormatting);
    }

    static void Fill(XElement element, string file, Func<string, string> findArt, int depth)
    {
        // The picture itself has depth 0, so eight levels of nesting pass and a ninth is taken for
        // a circle.
        if (depth > 8) throw new BuildException($"{file}: pictures refer to each other in a circle");
        // The list is a copy, because ReplaceWith changes the tree that Descendants walks.
        foreach (var image in element.Descendants(Svg + "image").ToList())
        {
            string name = image.Attribute("href")?.Value ?? "";
            if (!name.StartsWith("art:"))
                throw new BuildException($"{file}: only shared pictures can stand in an image element, as href=\"art:name\"");
            string source = findArt(name[4..]) ?? throw new BuildException($"{file}: there is no shared picture '{name[4..]}'");
            var art = XDocument.Load(source).Root;
            // The inner picture is filled first, so what gets placed has no open references left.
            Fill(art, source, findArt, depth + 1);
            image.ReplaceWith(Place(art, image, source));
        }
    }

    /// <summary>The inside of the other picture, moved and scaled into the given rectangle, its proportions kept.</summary>
    static XElement Place(XElement art, XElement image, string source)
    {
        var (width, height) = SizeOf(art, source);
        float[] view = Numbers(art, "viewBox") is { Length: 4 } v ? v : [0, 0, width, height];
        float x = One(image, "x"), y = One(image, "y"), w = One(image, "width", width), h = One(image, "height", height);
        // The smaller ratio fits the whole view in, and the space left over is halved to centre
        // it. A view of 100 by 50 in a rectangle of 200 by 200 at (10, 20) gets scale 2 and is
        // moved to (10, 70).
        float scale = Math.Min(w / view[2], h / view[3]);
        string move = FormattableString.Invariant(
            $"translate({x + (w - view[2] * scale) / 2 - view[0] * scale} {y + (h - view[3] * scale) / 2 - view[1] * scale}) scale({scale})");
        // Two groups, so that a transform on the image element acts on the picture after it has
        // been placed, and does not replace the placing.
        return new XElement(Svg + "g", image.Attributes().Where(a => a.Name.LocalName is "opacity" or "transform" or "id"),
            new XElement(Svg + "g", new XAttribute("transform", move), art.Elements()));
    }

    static (float, float) SizeOf(XElement root, string file)
    {
        // A missing width or height reads as 0, and then both come from the viewBox: "0 0 64 32"
        // means 64 by 32.
        float width = One(root, "width"), height = One(root, "height");
        if (width > 0 && height > 0) return (width, height);
        return Numbers(root, "viewBox") is { Length: 4 } view
            ? (view[2], view[3])
            : throw new BuildException($"{file}: the svg element needs width and height");
    }

    static float One(XElement element, string name, float otherwise = 0) => Numbers(element, name) is [var n, ..] ? n : otherwise;

    /// <summary>
    /// A missing attribute gives an empty array, which callers take as "not set". Units other than
    /// px make float.Parse throw a FormatException.
    /// </summary>
    static float[] Numbers(XElement element, string name) => [.. (element.Attribute(name)?.Value ?? "").Replace("px", "")
        .Split([' ', ','], StringSplitOptions.RemoveEmptyEntries).Select(n => float.Parse(n, CultureInfo.InvariantCulture))];

    public byte[] Render() => Render(0, 0, Width, Height);

    /// <summary>
    /// Column and row count from 0 at the top left. It needs the "pieces" attribute, as the size is
    /// divided by Columns and Rows.
    /// </summary>
    public byte[] RenderPiece(int column, int row) => Render(Width / Columns * column, Height / Rows * row, Width / Columns, Height / Rows);

    byte[] Render(float left, float top, float wide, float high)
    {
        using var svg = new Svg.Skia.SKSvg();
        svg.FromSvg(Text);
        // Rounded up before the density is applied: 10.5 units at density 2 give 22 pixels.
        int width = (int)MathF.Ceiling(wide) * Density, height = (int)MathF.Ceiling(high) * Density;
        using var surface = SKSurface.Create(new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Premul));
        surface.Canvas.Scale(Density);
        // Set after the scale, so the shift counts in canvas units and not in pixels.
        surface.Canvas.Translate(-left, -top);
        if (svg.Picture != null) surface.Canvas.DrawPicture(svg.Picture);
        using var image = surface.Snapshot();
        return image.Encode(SKEncodedImageFormat.Png, 100).ToArray();
    }
}

/// <summary>A fault in the sources; the message says where.</summary>
public sealed class BuildException(string message) : Exception(message);
