/*
 * Walks a template's elements and compares each attribute with the member it sets, to learn which
 * assets and which other bundles the template needs. Check calls itself for the children; Find
 * looks a name up in the bundle's own index and then in the others, and Need notes a bundle that
 * is used. The indexes must hold their assets before this runs, or things that exist count as
 * missing.
 */
using System.Collections.Concurrent;
using StageEngine;

namespace ContentBuild;

/// <summary>Finds pictures and sounds that templates name and nobody has made. A missing picture becomes a labelled box.</summary>
public sealed class TemplateChecker(Workshop shop)
{
    /// <summary>Missing asset to the first place that names it.</summary>
    public ConcurrentDictionary<string, string> Missing { get; } = new();

    public void Check(TemplateElement element, BundleMaker bundle)
    {
        var type = element.Tag switch
        {
            "image" => typeof(Image),
            "text" => typeof(Text),
            _ => element.IsComponent ? TemplateLoader.FindType(element.Tag) : null
        };
        foreach (var (name, value) in element.Attributes)
        {
            var asked = type == null ? null : TemplateMember.Find(type, name)?.Type;
            // The type of the member decides, not the look of the value. Other values count only
            // when the part before the slash names a game: with a game "memory", "Memory/start"
            // makes the bundle use "memory".
            if (asked == typeof(Sprite) || asked == typeof(Texture) || asked == typeof(AudioClip)) Find(value, asked, element, bundle);
            else if (value.IndexOf('/') is > 0 and var slash
                && shop.Bundles.Any(b => b.Plan.IsGame && b.Plan.Name.Equals(value[..slash], StringComparison.OrdinalIgnoreCase)))
                Need(value[..slash].ToLowerInvariant(), bundle);
        }
        foreach (var child in element.Children) Check(child, bundle);
    }

    void Find(string name, Type type, TemplateElement element, BundleMaker bundle)
    {
        if (name is "" or "none" || bundle.Index.Find(name, type) != null) return;
        // Another bundle's asset counts only by its full load path; the "art" bundle may also be
        // asked by whatever shorter name its index accepts.
        foreach (var other in shop.Bundles)
            if (other != bundle
                && other.Index.Find(name, type) is { } found
                && (other.Plan.Name == "art" || found.LoadPath.Equals(name, StringComparison.OrdinalIgnoreCase)))
            {
                Need(other.Plan.Name, bundle);
                return;
            }
        // The key holds the bundle's name, so two bundles lacking the same picture give two
        // entries, while TryAdd keeps the first place within one.
        Missing.TryAdd($"{bundle.Plan.Name}: {(type == typeof(AudioClip) ? "sound" : "picture")} '{name}'",
            $"{element.File}({element.Line})");
        if (type != typeof(AudioClip)) bundle.Index.Add(Placeholder.For(name, bundle.Plan.AssetPath(name + ".png")));
    }

    static void Need(string name, BundleMaker bundle)
    {
        if (name != bundle.Plan.Name) bundle.Uses.Add(name);
    }
}
