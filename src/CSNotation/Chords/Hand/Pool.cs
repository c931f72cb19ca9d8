using StageEngine;

namespace CSNotation;

/// <summary>Copies of one template. Who takes one activates it, and gives it back by making it inactive.</summary>
public sealed class Pool : Component
{
    /// <summary>The one that was created last.</summary>
    public static Pool current { get; private set; }

    public SceneObject poolObj;
    public int amount = 3;
    /// <summary>It grows when all copies are in use.</summary>
    public bool willCreate = true;

    [NotCopied] readonly List<SceneObject> objs = [];

    protected override void OnCreated() => current = this;
    protected override void OnFirstFrame() => Fill();

    void Fill()
    {
        while (objs.Count < amount)
        {
            objs.Add(Copy(poolObj, Transform));
            objs[^1].Active = false;
        }
    }

    public SceneObject GetPoolObject()
    {
        Fill();
        SceneObject spare = objs.Find(copy => !copy.Active);
        if (spare != null || !willCreate) return spare;
        amount++;
        Fill();
        return objs[^1];
    }

    public void HideAll() => objs.ForEach(copy => copy.Active = false);
}
