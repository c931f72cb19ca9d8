using System.Collections.Concurrent;
using SkiaSharp;
using StageEngine;

namespace ContentBuild;

/// <summary>Makes the assets of one bundle from its sources.</summary>
public sealed class BundleMaker(Workshop shop, BundlePlan plan)
{
    /// <summary>Raised when the same source is to look different.</summary>
    public const string Version = "4";
    static readonly string[] Data = [".txt", ".json", ".bytes", ".lua"];
    static readonly string[] Drawn = [".svg", ".png", ".jpg", ".jpeg"];

    readonly ConcurrentBag<BundleEntry> made = [];
    public BundlePlan Plan => plan;
    public BundleIndex Index { get; } = new();
    /// <summary>Bundles whose pictures, sounds or templates stand in ours.</summary>
    public SortedSet<string> Uses { get; } = new(StringComparer.Ordinal);

    /// <summary>Pictures, sounds and data: everything that templates may name.</summary>
    public void MakeAssets()
    {
        Parallel.ForEach(plan.Files.Where(f => AtlasOf(f) == null), file => shop.Try(() => Make(file)));
        foreach (var atlas in plan.Files.GroupBy(AtlasOf).Where(g => g.Key != null)) shop.Try(() => MakeAtlas(atlas.Key, [.. atlas]));
        foreach (var entry in made.OrderBy(e => e.Path, StringComparer.Ordinal)) Index.Add(entry);
        var twice = Index.Entries.GroupBy(e => e.Path, StringComparer.OrdinalIgnoreCase).FirstOrDefault(g => g.Count() > 1);
        if (twice != null) shop.Report($"{plan.Source}: two sources make '{twice.Key}'");
    }

    public void MakeTemplates()
    {
        var templates = new List<BundleEntry>();
        foreach (string file in plan.Files.Where(f => f.EndsWith(".xml")))
            shop.Try(() =>
            {
                var files = new TemplateFiles(shop, this);
                var element = new TemplateSource(files).Read(File.ReadAllText(file), shop.Short(file));
                bool isScene = element.Tag == "scene";
                shop.Checker.Check(element, this);
                var stream = new MemoryStream();
                using (var writer = new BinaryWriter(stream)) element.Write(writer);
                templates.Add(new()
                {
                    Path = Named(file, isScene ? ".scene" : ".xml"),
                    Kind = isScene ? BundleKind.Scene : BundleKind.Template,
                    Data = stream.ToArray()
                });
            });
        foreach (var template in templates) Index.Add(template);
    }

    string Named(string file, string suffix) => plan.AssetPath(Path.ChangeExtension(plan.Below(file), suffix));

    string AtlasOf(string file)
    {
        string below = plan.Below(file);
        int end = below.IndexOf(".atlas/", StringComparison.Ordinal);
        return end < 0 ? null : below[..end];
    }

    void Make(string file)
    {
        string suffix = Path.GetExtension(file);
        if (Drawn.Contains(suffix)) MakePictures(file);
        else if (suffix == ".glyphs") MakeGlyphs(file);
        else if (suffix == ".sound") AddSound(SoundRecipe.ReadOne(file), Named(file, ".wav"));
        else if (suffix == ".sounds")
            foreach (var recipe in SoundRecipe.ReadList(file))
                AddSound(recipe, plan.AssetPath(Folder(file) + recipe.Name + ".wav"));
        else if (suffix == ".wav") made.Add(new() { Path = Named(file, ".wav"), Kind = BundleKind.Sound, Data = Recorded.Read(file) });
        // The fonts themselves lie beside the program; here stand the names under which code knows them.
        else if (suffix == ".fonts")
            foreach (string name in File.ReadLines(file))
                made.Add(new() { Path = plan.AssetPath(Folder(file) + name + ".ttf"), Kind = BundleKind.Font, Data = [] });
        else if (Data.Contains(suffix))
            made.Add(
                new()
                {
                    Path = Named(file, suffix),
                    Kind = BundleKind.Data,
                    Data = File.ReadAllBytes(file),
                });
        else if (suffix != ".xml") throw new BuildException($"{shop.Short(file)}: nothing is known about files that end in '{suffix}'");
    }

    string Folder(string file) => Path.GetDirectoryName(plan.Below(file)).Replace('\\', '/') is { Length: > 0 } folder ? folder + "/" : "";

    void AddSound(SoundRecipe recipe, string path) =>
        made.Add(new()
        {
            Path = path,
            Kind = BundleKind.Sound,
            Data = shop.Cache.Get("sound" + SoundRecipe.Version + shop.SoundFontStamp, recipe.Source, () =>
                SoundData.Write(recipe.Play(shop), 1, SoundRecipe.Rate))
        });

    /// <summary>One, or the pieces of a sheet: name-1, name-2 ...</summary>
    void MakePictures(string file)
    {
        if (Path.GetExtension(file) != ".svg" || new SvgFile(file, shop.FindArt) is not { Columns: > 0 } sheet)
        {
            made.Add(MakePicture(file));
            return;
        }
        Parallel.For(0, sheet.Columns * sheet.Rows, i =>
        {
            byte[] png = shop.Cache.Get($"piece{i}" + Version + sheet.Density, sheet.Text, () =>
                sheet.RenderPiece(i % sheet.Columns, i / sheet.Columns));
            made.Add(Picture(
                Named(file, null) + $"-{i + 1}.png", png, sheet.Density, sheet.Width / sheet.Columns,
                sheet.Height / sheet.Rows, default, sheet.Pivot));
        });
    }

    BundleEntry MakePicture(string file)
    {
        if (Path.GetExtension(file) != ".svg")
        {
            using var codec = SKCodec.Create(file) ?? throw new BuildException($"{shop.Short(file)} is no picture");
            SKSizeI size = Texture.SizeOf(codec);
            return Picture(Named(file, ".png"), File.ReadAllBytes(file), 1, size.Width, size.Height, default, new(0.5f, 0.5f));
        }
        var svg = new SvgFile(file, shop.FindArt);
        byte[] png = shop.Cache.Get("svg" + Version + svg.Density, svg.Text, svg.Render);
        return Picture(Named(file, ".png"), png, svg.Density, svg.Width, svg.Height, svg.Border, svg.Pivot);
    }

    static BundleEntry Picture(string path, byte[] png, int density, float width, float height, Vector4 border, Vector2 pivot) => new()
    {
        Path = path,
        Kind = BundleKind.Picture,
        Data = png,
        Density = density,
        Pictures = [new(Path.GetFileNameWithoutExtension(path), new(0, 0, width, height), border, pivot)],
    };

    void MakeGlyphs(string file)
    {
        var list = new GlyphList(file, shop.FindFont);
        foreach (var glyph in list.Read())
            shop.Try(() =>
            {
                byte[] png = shop.Cache.Get("glyph" + Version + SvgFile.DefaultDensity, glyph.Recipe, () =>
                    list.Render(glyph, SvgFile.DefaultDensity));
                using var codec = SKCodec.Create(new MemoryStream(png));
                made.Add(Picture(
                    plan.AssetPath(Path.ChangeExtension(plan.Below(file), null) + "/" + glyph.Name + ".png"),
                    png,
                    SvgFile.DefaultDensity,
                    codec.Info.Width / SvgFile.DefaultDensity,
                    codec.Info.Height / SvgFile.DefaultDensity,
                    default,
                    new(0.5f, 0.5f)));
            });
    }

    void MakeAtlas(string name, List<string> files)
    {
        var pictures = files.Where(f => Drawn.Contains(Path.GetExtension(f))).Select(MakePicture).ToList();
        var (page, places) = AtlasPacker.Pack([.. pictures.Select(p => p.Data)]);
        made.Add(new()
        {
            Path = plan.AssetPath(name + ".spriteatlas"),
            Kind = BundleKind.Atlas,
            Data = page,
            Density = SvgFile.DefaultDensity,
            // The packer measures stored pixels.
            Pictures = [.. pictures.Select((p, i) => p.Pictures[0] with { Place = Scaled(places[i]) })],
        });
    }

    static Rect Scaled(Rect r) =>
        new(
            r.x / SvgFile.DefaultDensity,
            r.y / SvgFile.DefaultDensity,
            r.width / SvgFile.DefaultDensity,
            r.height / SvgFile.DefaultDensity);

    public void Write(string folder)
    {
        string file = Path.Combine(folder, plan.OutputFile);
        Directory.CreateDirectory(Path.GetDirectoryName(file));
        // The shared ones last: they are asked for whatever the others lack.
        string[] shared = plan.IsGame ? ["common", "art"] : ["art"];
        foreach (string name in Uses.Except(shared).Concat(shared))
            if (shop.Bundles.Find(b => b.Plan.Name == name && b != this) is { } other)
                Index.Needs.Add(Path.GetRelativePath(plan.Output, other.Plan.OutputFile).Replace('\\', '/'));
        Index.Write(file);
    }
}
