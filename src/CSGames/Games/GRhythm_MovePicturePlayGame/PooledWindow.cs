using CSNotation;

namespace CSGames;

/// <summary>Copies of one pattern along a strip; those that leave the view are drawn anew for the ones that come.</summary>
/// <param name="draw">Fills a copy for an element; false when that has nothing to show.</param>
public sealed class PooledWindow(SceneObject pattern, SceneObject content, Func<SceneObject, int, bool> draw) : StripWindow
{
    readonly Dictionary<int, SceneObject> shown = [];
    readonly Stack<SceneObject> spare = [];

    /// <summary>Null while the element is out of view.</summary>
    public SceneObject Find(int index) => shown.GetValueOrDefault(index);

    protected override void Add(int index)
    {
        SceneObject node = spare.Count > 0 ? spare.Pop() : EngineObject.Copy(pattern, content.Transform);
        (node.Name, node.Active, shown[index]) = (CCNode.NameOf(index), true, node);
        // Where they stand close, each lies over the one before.
        node.Transform.SetLast();
        if (shown.TryGetValue(index + 1, out SceneObject next)) node.Transform.SiblingIndex = next.Transform.SiblingIndex;
        if (!draw(node, index)) Remove(index);
    }

    protected override void Remove(int index)
    {
        if (!shown.Remove(index, out SceneObject node)) return;
        node.Active = false;
        spare.Push(node);
    }
}
