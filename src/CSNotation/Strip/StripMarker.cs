using CSAppScripts;
using StageEngine;

namespace CSNotation;

/// <summary>The green bar on a chosen beat. Choosing the same beat again takes it away.</summary>
/// <param name="make">A new marker, of the right look and size.</param>
public sealed class StripMarker(Func<SceneObject> make)
{
    public static readonly Color Green = new(0, 1, 0, 0.5f);

    /// <summary>Null while nothing is chosen.</summary>
    public SceneObject Node { get; private set; }

    /// <summary>Puts the marker there; false when it stood there already and is gone now.</summary>
    public bool Toggle(SceneObject container, float x, float y = 0)
    {
        if (Node != null && Node.getParent() == container && MathF.Abs(Node.getPosition().x - x) < 0.01f)
        {
            Remove();
            return false;
        }
        if (Node == null) Node = make();
        Node.Name = "selectedNode";
        container.addChild(Node);
        Node.setPosition(x, y);
        return true;
    }

    public void Remove()
    {
        if (Node != null) EngineObject.DestroyNow(Node);
        Node = null;
    }
}
