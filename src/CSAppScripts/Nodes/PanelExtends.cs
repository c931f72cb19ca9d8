/*
 * Arranges scene objects in a tree, hands them back to pools and takes copies out again. Removal
 * runs downwards: removeFromParent asks the shared handler, empties the children through
 * removeAllChildren, which calls it again for them, and then GiveBack files the object under the
 * key that PoolKey makes from its name. clone goes the other way and asks the pools in the same
 * order, ObjectPool before StgObjPool. An object in use must therefore keep a name that leads
 * PoolKey to its own pool.
 */
using com.quorble.common;
using CSUtils;
using StageEngine;
using StgComm;

namespace CSAppScripts;

/// <summary>
/// Small operations that build and change on-screen objects, in the manner of a 2D node tree. Each works on the
/// first suitable component and does nothing without one. World sprites are drawn at 100 scale units per UI unit.
/// </summary>
public static partial class PanelExtends
{
    /// <summary>
    /// True lets removeFromParent go on; false ends it before the children or the object are
    /// touched.
    /// </summary>
    public delegate bool ExtendsHandle(SceneObject obj);

    /// <summary>Set by a screen while it lives; false means that it has dealt with the removed object itself.</summary>
    public static ExtendsHandle onRevemoFromParentHandle;

    /// <summary>
    /// Paths, from a line down, to the nodes whose children are cleared when the line is reused.
    /// reuseLineNode empties the one at index 0, so the order counts.
    /// </summary>
    static readonly string[] LineParts =
    [
        "contentNode/part1ContentNode/measureContentNode", "contentNode/part1ContentNode/beatContentNode",
        "contentNode/part2ContentNode/measureContentNode", "contentNode/part2ContentNode/beatContentNode",
    ];

    // Tree

    public static void addChild(this SceneObject gameObj, SceneObject child) => child.Transform.SetParent(gameObj.Transform, false);

    public static void setParent(this SceneObject gameObj, SceneObject parent) =>
        gameObj.Transform.SetParent(parent == null ? null : parent.Transform, false);

    public static SceneObject getParent(this SceneObject gameObj) => ObjectOf(gameObj.Transform.Parent);

    public static SceneObject getChildByName(this SceneObject gameObj, string name) => ObjectOf(gameObj.Transform.Find(name));

    static SceneObject ObjectOf(Transform transform) => transform == null ? null : transform.Object;

    /// <summary>
    /// The list is a copy, so callers can remove children while they walk it without skipping any.
    /// </summary>
    public static List<SceneObject> getChildren(this SceneObject gameObj)
    {
        Transform parent = gameObj.Transform;
        var children = new List<SceneObject>(parent.ChildCount);
        for (int i = 0; i < parent.ChildCount; i++) children.Add(parent.Child(i).Object);
        return children;
    }

    /// <summary>Gives a list as many copies of its first child as asked for, and draws each.</summary>
    public static void FillWith(this SceneObject list, int count, Action<SceneObject, int> draw) =>
        UtilTools.InitChildByTransform(list.Transform.Child(0).Object, list.Transform, count, draw);

    public static int getChildrenCount(this SceneObject gameObj) => gameObj.Transform.ChildCount;

    public static void removeAllChildren(this SceneObject gameObj)
    {
        if (gameObj == null) return;
        // Each removal brings the next child to index 0. The count taken at the start ends the
        // loop even if the handler answers false and the child stays there; the second test covers
        // a handler that takes away several at once.
        for (int left = gameObj.Transform.ChildCount; left > 0 && gameObj.Transform.ChildCount > 0; left--)
            gameObj.Transform.Child(0).Object.removeFromParent();
    }

    /// <summary>
    /// Compares the exact names of direct children and takes the first match, whereas
    /// getChildByName also follows a path.
    /// </summary>
    public static void removeChildByName(this SceneObject gameObj, string name)
    {
        SceneObject child = gameObj.getChildren().Find(c => c.Name == name);
        if (child == null) return;
        // Other children are emptied before the handler is asked about them; a line reaches it
        // with its contents still in place.
        if (!name.StartsWith("lineNode", StringComparison.Ordinal)) child.removeAllChildren();
        child.removeFromParent();
    }

    public static void removeChildByTag(this SceneObject gameObj, string tag)
    {
        foreach (SceneObject child in gameObj.getChildren())
            if (child.Tag == tag) child.removeFromParent();
    }

    /// <summary>Gives the object and everything below it back to the pools, or destroys what no pool knows.</summary>
    public static void removeFromParent(this SceneObject gameObj)
    {
        if (gameObj == null) return;
        if (onRevemoFromParentHandle != null && !onRevemoFromParentHandle(gameObj)) return;

        // Children go first, so that each is filed in its own pool and the object returns empty.
        gameObj.removeAllChildren();
        GiveBack(gameObj, PoolKey(gameObj, skewToo: true));
    }

    /// <summary>
    /// Does not ask the handler about the object itself, though its children still pass through
    /// removeFromParent and so through the handler. The object must not be null.
    /// </summary>
    public static void removeFromParentAI(this SceneObject gameObj)
    {
        if (gameObj.Name.StartsWith("lineNode", StringComparison.Ordinal))
        {
            // Clearing these parts alone keeps the line's inner nodes for its next use. A path
            // that finds nothing gives null, which removeAllChildren ignores.
            foreach (string part in LineParts) gameObj.getChildByName(part).removeAllChildren();
            GiveBack(gameObj, "lineNode");
            return;
        }
        gameObj.removeAllChildren();
        GiveBack(gameObj, PoolKey(gameObj, skewToo: false));
    }

    /// <summary>
    /// Empties just the first part of a line. Anything else goes back with its children, under its
    /// full name and without a question to the handler.
    /// </summary>
    public static void reuseLineNode(this SceneObject gameObj)
    {
        bool isLine = gameObj.Name.StartsWith("lineNode", StringComparison.Ordinal);
        if (isLine) gameObj.getChildByName(LineParts[0]).removeAllChildren();
        GiveBack(gameObj, isLine ? "lineNode" : gameObj.Name);
    }

    /// <summary>
    /// A prefix is enough, so numbered copies share a pool: "ccNode7" gives "ccNode". Other names
    /// are keys as they stand, and so is "skimageNode7" when skewToo is false.
    /// </summary>
    static string PoolKey(SceneObject gameObj, bool skewToo)
    {
        string name = gameObj.Name;
        if (name.StartsWith("ccNode", StringComparison.Ordinal)) return "ccNode";
        if (name.StartsWith("imageNode", StringComparison.Ordinal)) return PictureKey(gameObj);
        return skewToo && name.StartsWith("skimageNode", StringComparison.Ordinal) ? "skimageNode" : name;
    }

    /// <summary>A staff keeps world sprites as "imageNode"; images of the canvas with that name then belong to "skimageNode".</summary>
    public static string PictureKey(SceneObject picture) =>
        picture.Get<UISkewImage>() == null || ObjectPool.getInstance().templateOf("imageNode") is SceneObject { Rect: not null }
            ? "imageNode"
            : "skimageNode";

    /// <summary>
    /// An object whose key neither pool knows is detached and destroyed, so callers must not use it
    /// afterwards.
    /// </summary>
    static void GiveBack(SceneObject gameObj, string key)
    {
        ObjectPool pool = ObjectPool.getInstance();
        StgObjPool templates = StgObjPool.getInstance();
        if (pool.hasPool(key))
        {
            gameObj.Transform.SetParent(pool.getPoolRootObject().Transform, false);
            pool[key] = gameObj;
        }
        else if (templates.hasPool(key))
        {
            gameObj.Transform.SetParent(templates.getPoolRootObject().Transform, false);
            templates[key] = gameObj;
        }
        else
        {
            gameObj.Transform.SetParent(null, false);
            EngineObject.DestroyNow(gameObj);
        }
    }

    /// <summary>A copy from the pool of this name, or, without a name, a copy of the object itself.</summary>
    public static T clone<T>(this EngineObject obj, bool clear = true, string objName = "") where T : EngineObject
    {
        EngineObject copy;
        if (string.IsNullOrEmpty(objName))
        {
            copy = EngineObject.Copy(obj);
            objName = obj.Name;
        }
        else
        {
            ObjectPool pool = ObjectPool.getInstance();
            // The same order as in GiveBack, so that a copy comes from the pool to which it will
            // return.
            copy = pool.hasPool(objName) ? pool[objName] : StgObjPool.getInstance()[objName];
            if (copy == null)
            {
                CLog.Ex("", "要克隆的对象不在对象池当中......" + objName);
                return null;
            }
        }
        // PoolKey reads this name on removal, so it has to match the pool that the copy came from.
        copy.Name = objName;
        if (clear && copy is SceneObject go) ResetPlace(go);
        return copy as T;
    }

    /// <summary>
    /// GiveBack leaves turn, scale and position as they were, so those of the last use are cleared
    /// here.
    /// </summary>
    static void ResetPlace(SceneObject go)
    {
        Transform t = go.Transform;
        t.LocalEulerAngles = Vector3.zero;
        t.LocalScale = Vector3.one;
        t.LocalPosition = Vector3.zero;
        if (t is UiRect rect) rect.AnchoredPosition = Vector2.zero;
    }

    /// <summary>
    /// The receiver is not read, since a named clone comes from a pool. Order, colour and sprite
    /// are set because GiveBack resets none of them. A node without a SpriteRenderer is logged and
    /// still returned.
    /// </summary>
    public static SceneObject createWithSprite(this SceneObject gameObj, Sprite sprite)
    {
        SceneObject node = gameObj.clone<SceneObject>(true, "imageNode");
        if (node == null) return null;

        WorldRenderer renderer = node.Get<WorldRenderer>();
        if (renderer != null) renderer.Order = 0;
        if (renderer is SpriteRenderer drawn)
        {
            drawn.Color = Color.black;
            drawn.Sprite = sprite;
        }
        else
        {
            CLog.E("PanelExtends", "what the fuck?");
        }
        return node;
    }

    /// <summary>The pool "imageNode" must hold skew images for this one.</summary>
    public static SceneObject createWithSpriteFrame(this SceneObject gameObj, Sprite sprite, bool setNativeSize = true) =>
        gameObj.createWithSpriteFrameAI(sprite, setNativeSize);

    public static SceneObject createWithSpriteFrameAI(this SceneObject gameObj, Sprite sprite, bool setNativeSize = true) =>
        gameObj.createSkewImageWithSprite(sprite, "imageNode", setNativeSize, Color.black);

    /// <summary>
    /// Destroys at once, past the handler and both pools.
    /// </summary>
    public static void destroy(this EngineObject obj) => EngineObject.DestroyNow(obj);
    public static bool IsNull(this EngineObject obj) => obj == null;

    public static void setVisible(this SceneObject gameObj, bool visible)
    {
        if (gameObj != null) gameObj.Active = visible;
    }

    public static bool isVisible(this SceneObject gameObj) => gameObj.Active;
}
