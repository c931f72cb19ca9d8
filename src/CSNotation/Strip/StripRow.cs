using CSAppScripts;
using StageEngine;

namespace CSNotation;

/// <summary>A window whose elements are children of one container, found again by their names.</summary>
/// <param name="kind">Tells apart the rows that share a container; empty for beats, measures, chords and words.</param>
/// <param name="make">Draws an element; its object must bear <see cref="CCNode.NameOf"/>.</param>
public class StripRow(SceneObject content, string kind, Func<int, SceneObject> make) : StripWindow
{
    public SceneObject Content => content;
    public string Kind => kind;

    protected virtual string NameAt(int index) => CCNode.NameOf(index, kind);

    /// <summary>Null while the element is out of view.</summary>
    public SceneObject Find(int index)
    {
        if (index < 0) return null;
        string name = NameAt(index);
        Transform parent = content.Transform;
        for (int i = 0; i < parent.ChildCount; i++)
            if (parent.Child(i).Object.Name == name) return parent.Child(i).Object;
        return null;
    }

    protected override void Add(int index)
    {
        SceneObject node = make(index);
        if (node != null) content.addChild(node);
    }

    protected override void Remove(int index)
    {
        SceneObject node = Find(index);
        if (node != null) node.removeFromParent();
    }
}
