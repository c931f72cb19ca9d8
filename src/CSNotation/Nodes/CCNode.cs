using StageEngine;
using StgComm;

/// <summary>
/// Base of the drawers of every notation. A drawer is no element itself: its owner fills it for one element after
/// another and takes the object that it has drawn.
/// </summary>
public class CCNode
{
    static readonly Dictionary<string, List<string>> names = [];

    public SceneObject gameObject;

    public SceneObject getGameObject() => gameObject;

    /// <summary>"ccNode-7", or "ccNode-TrillRender7" with a kind; each is made once.</summary>
    public static string NameOf(int index, string kind = "")
    {
        if (!names.TryGetValue(kind, out List<string> made)) names[kind] = made = [];
        for (int i = made.Count; i <= index; i++) made.Add("ccNode-" + kind + i);
        return made[index];
    }

    public sealed class _SpriteNode
    {
        public static _SpriteNode node;
        public SceneObject spriteNode;

        /// <summary>The template itself, not a copy.</summary>
        public static SceneObject getSpriteNode()
        {
            node ??= new _SpriteNode();
            if (node.spriteNode == null) node.spriteNode = MainAssetsManager.Load<SceneObject>("Prefabs/spriteNode", "", true);
            return node.spriteNode;
        }
    }
}
