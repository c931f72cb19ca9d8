using System.Globalization;
using System.Text;
using CSUtils;

namespace ContentBuild;

/// <summary>The lists around the bundles, in the forms that the app's asset managers read.</summary>
sealed class IndexFiles(Workshop shop)
{
    const string Main = "AssetBundles", Games = "AssetBundle_LittleGames";
    static readonly string[] GameTexts = ["ab-fileList.txt", "ab-rely.txt", "LittleGame_routingTable.txt", "LittleGame_routingABRely.txt"];

    /// <summary>Paths by which callers ask for a template that lies elsewhere, in lower case.</summary>
    static readonly (string Asked, string Used)[] routes =
    [
        ("rhythmcreation/prefabs/panelrhythmcreation_counterpoint", "gsimple_rhythmcreation/prefabs/panelrhythmcreation_counterpoint"),
    ];

    public static bool IsOwn(string name) => name == "BuildInfo.txt"
        || name.StartsWith(BundlePlan.ArtSets) && !name.EndsWith(".ab")
        || (name.StartsWith(Main + "/") || name.StartsWith(Games + "/"))
            && (Path.GetFileName(name).StartsWith("ab-")
                || GameTexts.Contains(Path.GetFileName(name))
                || name.EndsWith("/fileList.txt"));

    public void Write()
    {
        string[] artSets = [.. shop.Bundles.Select(b => b.Plan.Output).Where(folder => folder.StartsWith(BundlePlan.ArtSets))];
        foreach (string folder in artSets)
        {
            // A set needs no other bundle, and adds no prefix to those of the main folder.
            Text(folder + "/ab-rely.txt", "");
            Text(folder + "/ABLoadCfg.txt", "█loadOmitPrefixArr〓\r\nresourcesab/\r\n");
        }
        foreach (string folder in artSets.Prepend(Main)) WriteFileList(folder, b => $"█{b.Plan.Name}.ab█{b.Plan.AssetsFolder}");
        // The second field once held the game types; they follow from the folder now.
        WriteFileList(Games, b => $"██{b.Plan.Name}█{b.Plan.AssetsFolder}");
        WriteDependencies();
        Text(Games + "/LittleGame_routingTable.txt", string.Concat(routes.Select(route => $"{route.Asked}█{route.Used}\r\n")));
        Text(Games + "/LittleGame_routingABRely.txt", "");
        Text($"{Games}/fileList.txt", string.Concat(Directory.EnumerateFiles(Path.Combine(shop.Output, Games)).Select(Path.GetFileName)
            .Where(f => f != "fileList.txt" && !f.EndsWith(".xen")).Order(StringComparer.Ordinal).Select(f => $"/{f}\n")));
        // Last, for they cover all files of the folder.
        foreach (string folder in (string[])[Main, Games, .. artSets])
            AssetsUpdateTools.FileMd5Util.GenFileMd5List(Path.Combine(shop.Output, folder));
        WriteBuildInfo();
    }

    IEnumerable<BundleMaker> In(string folder) => shop.Bundles.Where(b => b.Plan.Output == folder);

    void Text(string name, string text, bool withMark = false)
    {
        string file = Path.Combine(shop.Output, name);
        Directory.CreateDirectory(Path.GetDirectoryName(file));
        File.WriteAllText(file, text, new UTF8Encoding(withMark));
    }

    void WriteFileList(string folder, Func<BundleMaker, string> header)
    {
        var text = new StringBuilder();
        foreach (var bundle in In(folder))
        {
            text.Append(header(bundle)).Append("\r\n");
            foreach (var entry in bundle.Index.Entries)
                text.Append('\t').Append(entry.Path[bundle.Plan.AssetsFolder.Length..]).Append("\r\n");
        }
        Text(folder + "/ab-fileList.txt", text.ToString());
    }

    /// <summary>From the templates and from the paths that stand in a game's code.</summary>
    void WriteDependencies()
    {
        var games = In(Games).Select(b => b.Plan.Name).ToHashSet();
        foreach (string folder in (string[])[Main, Games])
        {
            var text = new StringBuilder();
            string suffix = folder == Main ? ".ab" : "";
            foreach (var bundle in In(folder))
            {
                var needs = bundle.Uses.Concat(bundle.Plan.FoldersNamedInCode(games))
                    .Where(n => In(folder).Any(b => b.Plan.Name == n))
                    .Distinct()
                    .ToList();
                if (needs.Count == 0) continue;
                text.Append('➜').Append(bundle.Plan.Name).Append(suffix).Append("\r\n");
                foreach (string need in needs) text.Append('\t').Append(need).Append(suffix).Append("\r\n");
            }
            Text(folder + "/ab-rely.txt", text.ToString());
        }
    }

    /// <summary>A new stamp makes the program take over the new content at its next start.</summary>
    void WriteBuildInfo()
    {
        string file = Path.Combine(shop.Output, "BuildInfo.txt");
        int number = File.Exists(file) && File.ReadAllText(file).Split('▅') is [_, _, var last] && int.TryParse(last, out int n) ? n : 0;
        Text("BuildInfo.txt", string.Create(CultureInfo.InvariantCulture, $"classroom▅{DateTime.Now:yy-MM-dd::HH-mm-ss}▅{number + 1}"));
    }
}
