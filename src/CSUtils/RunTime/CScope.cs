/*
 * Defines the tree that CSParse builds and the text dump of it. Each scope owns its children by
 * name and points back to its parent, and NewScope in CSParse sets parent, type, name and depth
 * together.
 */
using System.Text;

namespace CSRunTime;

public enum EScopeType
{
    Unknown = 0, NameSpace = 1, Class = 2, Fun = 3, GetSet = 4, TryCatch = 5, If = 6, For = 7, Foreach = 9,
    WhileDo = 18, Delegate = 20, Null1 = 100,
}

/// <summary>A pair of braces and what it holds. Scopes of one name in one parent are one scope.</summary>
public class CScope
{
    public string name;
    public int depth;
    public CScope parent;
    public EScopeType type;
    /// <summary>
    /// Ordered, so the dump lists children in the order they were first opened.
    /// </summary>
    public readonly OrderedDictionary<string, CScope> name_scopeDic = [];
    public readonly Dictionary<string, int> usingDic = [];

    public override string ToString() => $"{name}({type})_{GetHashCode()}";

    /// <summary>
    /// tag is the indent: each level adds "___.", so an empty if under the root prints as
    /// ___.if(.If.){ }.
    /// </summary>
    public void ToString(StringBuilder ssb, string tag)
    {
        if (name_scopeDic.Count == 0)
        {
            ssb.Append($"{tag}{name}(.{type}.){{ }}\r\n");
            return;
        }
        ssb.Append($"{tag}{name}(..{type}..){{\r\n");
        foreach (CScope child in name_scopeDic.Values) child.ToString(ssb, tag + "___.");
        ssb.Append(tag).Append("}\r\n");
    }
}

public sealed class CNamespace : CScope;

public sealed class CClass : CScope
{
    public CClass(string className) => name = className;
}

public sealed class CFun : CScope
{
    public CFun(string name) => (this.name, type) = (name, EScopeType.Fun);
}
