/*
 * Holds a template as a tree of tags, attributes and child elements, each with the file and line
 * it came from, so that later errors can point there. The builder and the layout read attributes
 * through the indexer, where null means absent. Write and Read carry the whole tree through a
 * binary stream by calling themselves for the children.
 */
namespace StageEngine;

/// <summary>One element of a template after reading: a node, a component or a record in one.</summary>
public sealed class TemplateElement(string tag, string file, int line)
{
    public string Tag = tag;
    public string File = file;
    public int Line = line;
    /// <summary>
    /// A list keeps the written order, in which the builder applies the attributes. Where a name
    /// occurs twice, the indexer sees the first.
    /// </summary>
    public List<KeyValuePair<string, string>> Attributes = [];
    public List<TemplateElement> Children = [];

    /// <summary>
    /// The case of the first letter alone separates components and records from nodes, so the tag
    /// must not be empty.
    /// </summary>
    public bool IsComponent => char.IsUpper(Tag[0]);
    public string Name => this["name"] ?? Tag;

    public string this[string name]
    {
        get => IndexOf(name) is >= 0 and var i ? Attributes[i].Value : null;
        // Setting null removes the attribute; a new name goes to the end.
        set
        {
            int i = IndexOf(name);
            if (value == null) { if (i >= 0) Attributes.RemoveAt(i); }
            else if (i >= 0) Attributes[i] = new(name, value);
            else Attributes.Add(new(name, value));
        }
    }

    int IndexOf(string name)
    {
        for (int i = 0; i < Attributes.Count; i++)
            if (Attributes[i].Key == name) return i;
        return -1;
    }

    /// <summary>The node at "a/b/c" below this one, or null.</summary>
    public TemplateElement Find(string path)
    {
        // The first match at each level is final: if two children are called "a" and just the
        // second holds "b", "a/b" gives null.
        var at = this;
        foreach (string part in path.Split('/'))
            if ((at = at.Children.Find(c => !c.IsComponent && c.Name == part)) == null) return null;
        return at;
    }

    public TemplateException Error(string message) => new($"{File}({Line}): {message}");

    /// <summary>
    /// Fields go out in the order in which Read takes them in, so the two have to change together.
    /// </summary>
    public void Write(BinaryWriter to)
    {
        to.Write(Tag);
        to.Write(File);
        to.Write7BitEncodedInt(Line);
        to.Write7BitEncodedInt(Attributes.Count);
        foreach (var (name, value) in Attributes) { to.Write(name); to.Write(value); }
        to.Write7BitEncodedInt(Children.Count);
        foreach (var child in Children) child.Write(to);
    }

    public static TemplateElement Read(BinaryReader from)
    {
        // Arguments are evaluated from left to right, which keeps the reading order. File and
        // attribute names recur across elements, so interning lets them share one string.
        var element = new TemplateElement(from.ReadString(), string.Intern(from.ReadString()), from.Read7BitEncodedInt());
        for (int n = from.Read7BitEncodedInt(); n > 0; n--)
            element.Attributes.Add(new(string.Intern(from.ReadString()), from.ReadString()));
        for (int n = from.Read7BitEncodedInt(); n > 0; n--) element.Children.Add(Read(from));
        return element;
    }
}

/// <summary>A fault in a template; the message names file, line and node.</summary>
public sealed class TemplateException(string message) : Exception(message);
