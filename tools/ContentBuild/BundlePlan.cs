using System.Text.RegularExpressions;

namespace ContentBuild;

/// <summary>Which source folders make which bundle, and under which paths code finds their files.</summary>
public sealed class BundlePlan
{
    /// <summary>Where the sample service finds the art sets that it hands out.</summary>
    public const string ArtSets = "abs/";
    /// <summary>Folders of a game or of the common folder that hold content; the rest of a game folder is code.</summary>
    static readonly string[] GameFolders = ["Prefabs", "Sprites", "Images", "Media", "Scenes", "Texts", "Data", "*.atlas"];
    static readonly string[] NoAssets = ["Fragments", "Font"];

    public string Name { get; private init; }
    /// <summary>"AssetBundles", "AssetBundle_LittleGames" or an art set's "abs/NAME" in the packaged folder.</summary>
    public string Output { get; private init; }
    /// <summary>What stands before each asset's path in the index.</summary>
    public string AssetsFolder { get; private init; }
    /// <summary>Between the assets folder and the path below the source folder.</summary>
    public string Prefix { get; private init; } = "";
    public string Source { get; private init; }
    public List<string> Files { get; } = [];
    public bool IsGame => Output == "AssetBundle_LittleGames";
    public string OutputFile => $"{Output}/{Name}.ab";

    public static List<BundlePlan> For(string root)
    {
        string content = Path.Combine(root, "content");
        List<BundlePlan> plans =
        [
            Shared("art", Path.Combine(content, "art"), "Art/"),
            Shared("main", Path.Combine(content, "main"), ""),
            Shared("lua", Path.Combine(content, "lua"), "Lua/", "Assets/"),
            Game("Common", Path.Combine(content, "common"), false),
        ];
        string games = Path.Combine(root, "src", "CSGames", "Games");
        foreach (string folder in Directory.EnumerateDirectories(games).Order(StringComparer.Ordinal))
            if (GameFolders.Any(f => Directory.EnumerateDirectories(folder, f).Any()))
                plans.Add(Game(Path.GetFileName(folder), folder, true));
        string artSets = Path.Combine(content, "artsets");
        if (Directory.Exists(artSets)) plans.AddRange(Directory.EnumerateDirectories(artSets).Order(StringComparer.Ordinal).Select(ArtSet));
        plans.RemoveAll(p => p.Files.Count == 0);
        return plans;
    }

    static BundlePlan Shared(string name, string source, string prefix, string assetsFolder = "Assets/ResourcesAB/") =>
        new BundlePlan
        {
            Name = name,
            Output = "AssetBundles",
            AssetsFolder = assetsFolder,
            Prefix = prefix,
            Source = source,
        }.Collect(false);

    static BundlePlan ArtSet(string source) => new BundlePlan
    {
        Name = Path.GetFileName(source).ToLowerInvariant(),
        Output = ArtSets + Path.GetFileName(source),
        AssetsFolder = "Assets/ResourcesAB/",
        Prefix = Path.GetFileName(source) + "/",
        Source = source,
    }.Collect(false);

    static BundlePlan Game(string folder, string source, bool hasCode) => new BundlePlan
    {
        Name = folder.ToLowerInvariant(),
        Output = "AssetBundle_LittleGames",
        AssetsFolder = $"Assets/Games/{folder}/ResourcesAB/",
        Prefix = folder + "/",
        Source = source,
    }.Collect(hasCode);

    BundlePlan Collect(bool hasCode)
    {
        if (!Directory.Exists(Source)) return this;
        foreach (string folder in hasCode ? GameFolders.SelectMany(f => Directory.EnumerateDirectories(Source, f)) : [Source])
            Files.AddRange(Directory.EnumerateFiles(folder, "*", SearchOption.AllDirectories).Where(IsAsset));
        Files.Sort(StringComparer.Ordinal);
        return this;
    }

    bool IsAsset(string file)
    {
        string path = Below(file);
        return !NoAssets.Any(f => path.StartsWith(f + "/")) && Path.GetFileName(file)[0] != '.' && !file.EndsWith(".md");
    }

    /// <summary>The path below the source folder, with "/".</summary>
    public string Below(string file) => Path.GetRelativePath(Source, file).Replace('\\', '/');

    public string AssetPath(string below) => AssetsFolder + Prefix + below;

    /// <summary>Other game folders whose assets the code in this one asks for by path.</summary>
    public IEnumerable<string> FoldersNamedInCode(IReadOnlyCollection<string> folders)
    {
        if (!IsGame || Name == "common") return [];
        return Directory.EnumerateFiles(Source, "*.cs", SearchOption.AllDirectories)
            .SelectMany(f => Regex.Matches(File.ReadAllText(f), "\"(\\w+)/(?:Prefabs|Sprites|Media|Scenes|Texts)/")
                .Select(m => m.Groups[1].Value.ToLowerInvariant()))
            .Where(f => f != Name && folders.Contains(f)).Distinct();
    }
}
