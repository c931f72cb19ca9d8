using CSNotation;

namespace CSGames;

/// <summary>The nodes of one kind that a tab strip shows now, by their index in the score.</summary>
/// <param name="make">May answer null for an element that is not drawn.</param>
public sealed class FishRow(Func<int, SceneObject> make, Action<int, SceneObject> recycle) : StripWindow
{
    readonly Dictionary<int, SceneObject> nodes = [];

    /// <summary>Null while the element is out of view, or was taken away.</summary>
    public SceneObject Find(int index) => nodes.GetValueOrDefault(index);

    /// <summary>Gives a node back before it has left the view.</summary>
    public void TakeAway(int index)
    {
        if (nodes.Remove(index, out SceneObject node)) recycle(index, node);
    }

    protected override void Add(int index)
    {
        SceneObject node = make(index);
        if (node == null) return;
        // Chords that follow closely lie over the ones before them, also when the strip goes back.
        if (nodes.Count > 0 && index < nodes.Keys.Max()) node.Transform.SetFirst();
        else node.Transform.SetLast();
        nodes[index] = node;
    }

    protected override void Remove(int index) => TakeAway(index);
}
