/*
 * Looks up fragments on disk, from the bundle's own folder to the shared one to its other files,
 * and lists picture folders from the bundle's index, which must therefore be filled first.
 */
using StageEngine;

namespace ContentBuild;

/// <summary>Fragments and picture folders as a template of this bundle sees them: its own first, then the shared ones.</summary>
sealed class TemplateFiles(Workshop shop, BundleMaker bundle) : ITemplateFiles
{
    public (string File, string Xml)? Fragment(string name)
    {
        string own = Path.Combine(bundle.Plan.Source, "Fragments", name + ".xml"),
            shared = Path.Combine(shop.Root, "content", "fragments", name + ".xml");
        string file = File.Exists(own) ? own : File.Exists(shared) ? shared
            : bundle.Plan.Files.Find(f =>
                f.EndsWith(".xml") && (Path.GetFileNameWithoutExtension(f) == name || bundle.Plan.Below(f) == name + ".xml"));
        // Null when no place has it.
        return file == null ? null : (shop.Short(file), File.ReadAllText(file));
    }

    public IReadOnlyList<string> Pictures(string folder)
    {
        // The closing slash keeps "cards" from also matching "cardsback/one".
        string start = bundle.Plan.AssetPath(folder.Trim('/') + "/");
        return [.. bundle.Index.Entries.Where(e => e.Kind == BundleKind.Picture && e.Path.StartsWith(start)).Select(e => e.LoadPath)];
    }
}
