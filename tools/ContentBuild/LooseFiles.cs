using System.Text.Json;
using CSUtils;
using SkiaSharp;

namespace ContentBuild;

/// <summary>Files that lie beside the program as they are: sounds, scores, the SoundFont, configuration, fonts, sample materials.</summary>
sealed class LooseFiles(Workshop shop)
{
    readonly HashSet<string> written = new(StringComparer.OrdinalIgnoreCase);

    public void Write()
    {
        string packaged = Path.Combine(shop.Root, "content", "packaged");
        foreach (string file in Files(packaged)) shop.Try(() => Write(file, Path.GetRelativePath(packaged, file).Replace('\\', '/')));
        string fonts = Path.Combine(shop.Root, "content", "main", "Font");
        foreach (string file in Files(fonts)) Copy(file, "Font/" + Path.GetFileName(file));
        foreach (string name in (string[])["CREDITS.md", "OFL.txt", "GPL-3.txt", "Apache-2.0.txt", "NET-Library.txt"])
            if (Path.Combine(shop.Root, "content", name) is var file && File.Exists(file)) Copy(file, name);
        foreach (var game in shop.Bundles.Where(b => b.Plan.IsGame)) WriteSample(game.Plan);
        RemoveOthers();
    }

    /// <summary>Without hidden ones, such as a Mac's "._photo.jpg".</summary>
    static IEnumerable<string> Files(string folder) => Directory.Exists(folder)
        ? Directory.EnumerateFiles(folder, "*", SearchOption.AllDirectories).Where(file => Path.GetFileName(file)[0] != '.')
        : [];

    void Write(string file, string name)
    {
        string folder = Path.GetDirectoryName(name).Replace('\\', '/') is { Length: > 0 } f ? f + "/" : "";
        switch (Path.GetExtension(file))
        {
            // Asked for as .mp3; players go by the first bytes, and not every machine can make that format.
            case ".sounds":
                Parallel.ForEach(SoundRecipe.ReadList(file), recipe => shop.Try(() =>
                    Save(folder + (recipe.Name.EndsWith('.') ? recipe.Name.TrimEnd('.') : recipe.Name + ".mp3"), Play(recipe))));
                break;
            case ".sound":
                Save(Path.ChangeExtension(name, ".mp3"), Play(SoundRecipe.ReadOne(file)));
                break;
            case ".svg":
                SavePicture(new SvgFile(file, shop.FindArt), Path.ChangeExtension(name, null));
                break;
            case ".bgt":
                Scores.Check(file, shop.Short(file));
                Copy(file, name);
                break;
            // The film beside it was made from it by the film maker.
            case ".film": break;
            default: Copy(file, name); break;
        }
    }

    byte[] Play(SoundRecipe recipe) =>
        shop.Cache.Get(
            "wav" + SoundRecipe.Version + shop.SoundFontStamp,
            recipe.Source,
            () => Waves.ToWav(recipe.Play(shop)));

    /// <summary>The whole, and its pieces as name-1, name-2 ... row by row when the picture asks to be cut.</summary>
    void SavePicture(SvgFile svg, string name)
    {
        byte[] picture = shop.Cache.Get("svg" + BundleMaker.Version + svg.Density, svg.Text, svg.Render);
        Save(name + ".png", picture);
        // Windows knows a picture of 256 pixels as a program's icon by the 22 bytes before it.
        if (name == "icon")
            Save("icon.ico", [0, 0, 1, 0, 1, 0, 0, 0, 0, 0, 1, 0, 32, 0, .. BitConverter.GetBytes(picture.Length), 22, 0, 0, 0, .. picture]);
        for (int i = 0; i < svg.Columns * svg.Rows; i++)
        {
            int piece = i;
            Save(
                $"{name}-{i + 1}.png",
                shop.Cache.Get(
                    $"piece{piece}" + BundleMaker.Version + svg.Density,
                    svg.Text,
                    () => svg.RenderPiece(piece % svg.Columns, piece / svg.Columns)));
        }
    }

    /// <summary>
    /// A game's sample material with the media that only it uses. A folder of two games has "sample-66.json" for the second.
    /// </summary>
    void WriteSample(BundlePlan game)
    {
        string folder = Path.GetFileName(game.Source);
        foreach (string sample in Directory.EnumerateFiles(game.Source, "sample*.json"))
            shop.Try(() => Copy(sample, $"samples/{folder}{Path.GetFileName(sample)["sample".Length..]}"));
        foreach (string file in Files(Path.Combine(game.Source, "Sample")))
            shop.Try(() => Write(file, $"samples/{folder}/{Path.GetFileName(file)}"));
    }

    /// <summary>What the program can't read it leaves out without a word.</summary>
    void Check(string file)
    {
        switch (Path.GetExtension(file).ToLowerInvariant())
        {
            case ".json": CheckJson(file); break;
            case ".png" or ".jpg" or ".jpeg" or ".webp" or ".gif" or ".bmp" or ".heic" or ".heif" or ".avif" or ".tif" or ".tiff":
                using (SKCodec picture = SKCodec.Create(file))
                    if (picture == null)
                        throw new BuildException($"{shop.Short(file)} can't be shown. Save it as a JPEG or PNG picture.");
                break;
        }
    }

    void CheckJson(string file)
    {
        // Where a member stands twice, the program finds none of its neighbours either.
        JsonDocumentOptions options = JsonReading.Lenient with { AllowDuplicateProperties = false };
        try { JsonDocument.Parse(File.ReadAllText(file), options).Dispose(); }
        catch (JsonException e)
        {
            // Its own words count lines from 0.
            string line = e.LineNumber is { } number ? $", line {number + 1}" : "";
            throw new BuildException($"{shop.Short(file)}{line}: {e.Message.Split(" LineNumber:")[0]}");
        }
    }

    void Copy(string file, string name)
    {
        Check(file);
        string to = Path.Combine(shop.Output, name);
        lock (written) written.Add(Path.GetFullPath(to));
        var (source, target) = (new FileInfo(file), new FileInfo(to));
        if (target.Exists && target.Length == source.Length && target.LastWriteTimeUtc == source.LastWriteTimeUtc) return;
        target.Directory.Create();
        source.CopyTo(to, true);
        File.SetLastWriteTimeUtc(to, source.LastWriteTimeUtc);
    }

    void Save(string name, byte[] bytes)
    {
        string to = Path.Combine(shop.Output, name);
        // Two names that differ only in case are one file on some systems.
        lock (written)
        {
            written.Add(Path.GetFullPath(to));
            if (File.Exists(to) && File.ReadAllBytes(to).AsSpan().SequenceEqual(bytes)) return;
            Directory.CreateDirectory(Path.GetDirectoryName(to));
            File.WriteAllBytes(to, bytes);
        }
    }

    /// <summary>What an earlier build left and no source makes now.</summary>
    void RemoveOthers()
    {
        foreach (string file in Directory.EnumerateFiles(shop.Output, "*", SearchOption.AllDirectories))
        {
            string name = Path.GetRelativePath(shop.Output, file).Replace('\\', '/');
            bool isIndex = IndexFiles.IsOwn(name) || shop.Bundles.Any(b => b.Plan.OutputFile == name);
            if (!isIndex && !written.Contains(Path.GetFullPath(file))) File.Delete(file);
        }
    }
}
