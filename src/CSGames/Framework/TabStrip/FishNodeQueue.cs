namespace CSGames;

/// <summary>Hidden nodes of one kind; the one given back longest ago is used first.</summary>
public sealed class FishNodeQueue
{
    readonly Queue<SceneObject> nodes = [];

    public int Count => nodes.Count;

    public SceneObject Take(SceneObject template)
    {
        SceneObject node = nodes.Count > 0 ? nodes.Dequeue() : EngineObject.Copy(template);
        node.Active = true;
        return node;
    }

    public void Put(SceneObject node)
    {
        node.Active = false;
        nodes.Enqueue(node);
    }

    /// <summary>Makes nodes ahead of time.</summary>
    public void Fill(SceneObject template, Transform parent, int count)
    {
        for (int i = 0; i < count; i++) Put(EngineObject.Copy(template, parent));
    }

    /// <summary>Forgets the nodes without destroying them.</summary>
    public void Clear() => nodes.Clear();
}
