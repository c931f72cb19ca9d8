/*
 * Turns template XML into a tree of TemplateElement in two passes. Parse builds the raw tree and
 * notes file and line for each element; Expand then walks it and swaps in results. A tag outside
 * Kinds goes to Use, which parses and caches the fragment, has Fill copy it through Substitute,
 * expands that copy in turn and applies the change elements last, while a sprites element goes to
 * PictureSet. The cache and the stack of open names are shared by the whole recursion within one
 * instance. Faults are thrown at once, not collected.
 */
using System.Text.RegularExpressions;
using System.Xml;

namespace StageEngine;

/// <summary>What a template may ask for while its text is read.</summary>
public interface ITemplateFiles
{
    /// <summary>The text of a fragment or of another template by name, or null.</summary>
    (string File, string Xml)? Fragment(string name);
    /// <summary>The load paths of all pictures in a folder, for a picture set.</summary>
    IReadOnlyList<string> Pictures(string folder);
}

/// <summary>Reads template text and replaces fragments by what they stand for.</summary>
public sealed partial class TemplateSource(ITemplateFiles files)
{
    static readonly HashSet<string> Kinds = ["node", "image", "text", "object", "scene"];
    /// <summary>
    /// Parsed but not expanded, by name. Substitute copies an entry for each use, so filling in or
    /// changing one use leaves the cached tree as it was.
    /// </summary>
    readonly Dictionary<string, TemplateElement> fragments = [];
    /// <summary>
    /// Names of the fragments being expanded now, innermost on top; Use checks it to stop endless
    /// recursion.
    /// </summary>
    readonly Stack<string> open = [];

    /// <summary>Nodes of the built-in kinds, their components, and nothing else.</summary>
    public TemplateElement Read(string xml, string fileName) => Expand(Parse(xml, fileName));

    public static TemplateElement Parse(string xml, string fileName)
    {
        using var reader = XmlReader.Create(new StringReader(xml), new() { IgnoreComments = true, IgnoreWhitespace = true });
        var lines = (IXmlLineInfo)reader;
        var open = new Stack<TemplateElement>();
        TemplateElement root = null;
        try
        {
            // The stack holds the elements whose end tag is still to come, so its top is the
            // parent of whatever is read next.
            while (reader.Read())
            {
                if (reader.NodeType == XmlNodeType.EndElement) open.Pop();
                if (reader.NodeType == XmlNodeType.Text)
                    throw open.Peek().Error($"stray text '{reader.Value.Trim()}'; texts stand in attributes");
                if (reader.NodeType != XmlNodeType.Element) continue;

                var element = new TemplateElement(reader.LocalName, fileName, lines.LineNumber);
                if (open.Count > 0) open.Peek().Children.Add(element); else root = element;
                // Must be read before the attributes: once the reader stands on an attribute it no
                // longer tells this of the element.
                bool empty = reader.IsEmptyElement;
                while (reader.MoveToNextAttribute()) element.Attributes.Add(new(reader.LocalName, reader.Value));
                // A self-closing element brings no EndElement. Pushed, it would stay open and take
                // its following siblings as children.
                if (!empty) open.Push(element);
            }
        }
        catch (XmlException e)
        {
            throw new TemplateException($"{fileName}({e.LineNumber}): {e.Message}");
        }
        return root;
    }

    TemplateElement Expand(TemplateElement element)
    {
        // A component is returned with its children untouched; only nodes can stand for fragments.
        if (element.IsComponent) return element;
        if (element.Tag == "sprites") return PictureSet(element);
        if (!Kinds.Contains(element.Tag)) return Use(element);

        // Children are replaced in place, so their order stays. Those tagged change or content are
        // passed over, because Expand would take the tag for a fragment's name.
        for (int i = 0; i < element.Children.Count; i++)
            if (element.Children[i].Tag is not ("change" or "content")) element.Children[i] = Expand(element.Children[i]);
        return element;
    }

    TemplateElement Use(TemplateElement use)
    {
        // <use template="panel"> and <panel> ask for the same fragment.
        string name = use.Tag == "use" ? use["template"] ?? throw use.Error("'use' needs the attribute template") : use.Tag;
        if (!fragments.TryGetValue(name, out var fragment))
        {
            var text = files?.Fragment(name) ?? throw use.Error($"'{name}' is neither a kind of node nor a fragment");
            fragments[name] = fragment = Parse(text.Xml, text.File);
        }
        if (open.Contains(name)) throw use.Error($"fragment '{name}' contains itself: {string.Join(" < ", open)}");

        // The name stays open while the filled copy is expanded, so a fragment that leads back to
        // itself through others is caught too.
        open.Push(name);
        var root = Expand(Fill(fragment, use));
        open.Pop();

        // Changes wait until the copy is expanded, so their paths can also reach nodes that came
        // from nested fragments.
        foreach (var change in use.Children.Where(c => c.Tag == "change")) Change(root, change);
        return root;
    }

    /// <summary>A copy of the fragment with the attributes and children of this use.</summary>
    static TemplateElement Fill(TemplateElement fragment, TemplateElement use)
    {
        // Collects the attributes used up as parameters. Substitute must run first, since the loop
        // below writes the rest onto the root; name is written even when it also served as a
        // parameter.
        var taken = new HashSet<string> { "template" };
        var root = Substitute(fragment, use, taken) ?? throw use.Error("the fragment's root is switched off by its 'if'");
        // Errors about the root then point to the place of use, not into the fragment's text.
        root.File = use.File;
        root.Line = use.Line;
        root["name"] ??= use.Tag;
        foreach (var (name, value) in use.Attributes)
            if (!taken.Contains(name) || name == "name") root[name] = value;

        // Components come first: they move the place of the content.
        foreach (var component in use.Children.Where(c => c.IsComponent)) AddComponent(root, component);
        // Each insert moves the placeholder one on, and index with it. With content at 1 and two
        // children, these land at 1 and 2, and RemoveAt(3) takes the placeholder away. Without a
        // placeholder the children go to the end of the root.
        var place = FindContent(root, out int index);
        foreach (var child in use.Children)
        {
            if (child.Tag == "change" || child.IsComponent) continue;
            if (place != null) place.Children.Insert(index++, child);
            else root.Children.Add(child);
        }
        place?.Children.RemoveAt(index);
        return root;
    }

    static void AddComponent(TemplateElement node, TemplateElement component)
    {
        // A component the node already has is merged: given attributes win, the others stay,
        // children are appended. A new one goes behind the leading components, ahead of the nodes.
        var same = node.Children.Find(c => c.Tag == component.Tag);
        if (same == null) { node.Children.Insert(node.Children.TakeWhile(c => c.IsComponent).Count(), component); return; }
        foreach (var (name, value) in component.Attributes) same[name] = value;
        same.Children.AddRange(component.Children);
    }

    static TemplateElement FindContent(TemplateElement element, out int index)
    {
        // Looks among the direct children before going deeper, and returns the placeholder's
        // parent, with index as its position there. Null means there is none.
        index = element.Children.FindIndex(c => c.Tag == "content");
        if (index >= 0) return element;
        foreach (var child in element.Children)
            if (FindContent(child, out index) is { } found) return found;
        return null;
    }

    static void Change(TemplateElement root, TemplateElement change)
    {
        string path = change["node"] ?? throw change.Error("'change' needs the attribute node");
        var node = root.Find(path) ?? throw change.Error($"there is no node '{path}' in '{root.Name}' to change");
        // The attribute node only names the target, so it isn't copied onto it.
        foreach (var (name, value) in change.Attributes)
            if (name != "node") node[name] = value;
        foreach (var child in change.Children)
            if (child.IsComponent) AddComponent(node, child); else node.Children.Add(child);
    }

    /// <summary>
    /// In {width=100} the first group is width and the second the default 100; in {width} the
    /// second group doesn't take part.
    /// </summary>
    [GeneratedRegex(@"\{(\w+)(?:=([^{}]*))?\}")]
    private static partial Regex Parameter();

    static TemplateElement Substitute(TemplateElement element, TemplateElement use, HashSet<string> taken)
    {
        if (element["if"] is { } condition)
        {
            // if="icon" keeps the element when the use gives icon, if="!icon" when it doesn't. The
            // parameter counts as taken even if the element is dropped.
            string parameter = condition.TrimStart('!');
            taken.Add(parameter);
            if ((use[parameter] != null) == condition.StartsWith('!')) return null;
        }
        var copy = new TemplateElement(element.Tag, element.File, element.Line);
        foreach (var (name, value) in element.Attributes)
        {
            if (name == "if") continue;
            // One parameter with neither a value nor a default drops the whole attribute, so what
            // is built keeps its own default for it.
            bool missing = false;
            string filled = Parameter().Replace(value, m =>
            {
                taken.Add(m.Groups[1].Value);
                string given = use[m.Groups[1].Value];
                // A fault in it is mended where it was given.
                if (given != null) (copy.File, copy.Line) = (use.File, use.Line);
                given ??= m.Groups[2].Success ? m.Groups[2].Value : null;
                missing |= given == null;
                return given;
            });
            if (missing) continue;
            // Lets a parameter choose the component type: the filled value becomes the tag instead
            // of an attribute.
            if (name == "class" && copy.IsComponent) copy.Tag = filled;
            else copy.Attributes.Add(new(name, filled));
        }
        // Children switched off by their own if come back as null and are left out, with all below
        // them.
        foreach (var child in element.Children)
            if (Substitute(child, use, taken) is { } filled) copy.Children.Add(filled);
        return copy;
    }

    /// <summary>One child per picture of a folder, named after it: how code looks pictures up by name.</summary>
    TemplateElement PictureSet(TemplateElement element)
    {
        string folder = element["from"] ?? throw element.Error("'sprites' needs the attribute from: a folder of pictures");
        var pictures = files.Pictures(folder);
        if (pictures.Count == 0) throw element.Error($"no pictures in '{folder}'");

        var set = new TemplateElement("object", element.File, element.Line);
        foreach (var (name, value) in element.Attributes)
            if (name != "from") set[name] = value;
        // Order in the result: components, then one child per picture, then the element's other
        // children, expanded.
        set.Children.AddRange(element.Children.Where(c => c.IsComponent));
        foreach (string picture in pictures)
        {
            // "icons/star" gives the name star; a path without a slash is used whole, as
            // LastIndexOf then returns -1. The sprite attribute keeps the full path.
            var child = new TemplateElement("object", element.File, element.Line) { ["name"] = picture[(picture.LastIndexOf('/') + 1)..] };
            child.Children.Add(new("SpriteRenderer", element.File, element.Line) { ["sprite"] = picture });
            set.Children.Add(child);
        }
        set.Children.AddRange(element.Children.Where(c => !c.IsComponent).Select(Expand));
        return set;
    }
}
