/*
 * Lends out copies of named templates and takes them back for reuse. Templates come in through
 * RegisterAddChild or CheckAdd and have to be there before GetObj is called for their name. The
 * constructor gives the base pool its handlers for creating, putting away and destroying copies.
 * Names without a template are logged and refused by Known before the base pool is reached.
 */
using CSUtils;
using StageEngine;

namespace StgUtils;

/// <summary>Copies of the named children of a hidden holder.</summary>
public sealed class RectTransformPool : StgObjectPool<string, UiRect>
{
    const string _tag = "RectTransformPool";
    readonly Dictionary<string, UiRect> nameKey_prefabDic = [];

    public RectTransformPool()
    {
        onObjCreateEvent = key =>
            nameKey_prefabDic.TryGetValue(key, out UiRect prefab) ? EngineObject.Copy(prefab.Object, poolParent).Rect : null;
        onObjDeathEvent = (_, rect) =>
        {
            // A returned copy moves below poolParent and is hidden, so it no longer depends on the
            // parent it was used under.
            rect.SetParent(poolParent, false);
            rect.LocalPosition = Vector3.zero;
            rect.Object.Active = false;
        };
        onObjDestroyEvent = (_, rect) => CObject.SetDestroy(rect.Object);
    }

    public UiRect RegisterAddChild(UiRect holder)
    {
        for (int i = 0; i < holder.ChildCount; i++)
        {
            var child = (UiRect)holder.Child(i);
            child.Object.Active = false;
            CheckAdd(child.Name, child);
        }
        holder.Object.Active = false;
        return holder;
    }

    /// <summary>
    /// A name registered again replaces its template; copies made before keep their old look.
    /// </summary>
    public void CheckAdd(string name, UiRect template) => nameKey_prefabDic[name] = template;
    public bool ContainsKey(string name) => nameKey_prefabDic.ContainsKey(name);

    bool Known(string name, string call)
    {
        if (nameKey_prefabDic.ContainsKey(name)) return true;
        CLog.E(_tag, $"{call}..对象池不存在的nameKey.........{name}");
        return false;
    }

    public override UiRect GetObj(string name, int batchCreateNumber = 1)
    {
        // Callers must expect null for an unknown name.
        if (!Known(name, "GetObj")) return null;
        UiRect rect = base.GetObj(name, batchCreateNumber);
        rect.LocalPosition = Vector3.zero;
        // Putting a copy away does not reset its scale, so a reused one could otherwise come back
        // with that of its last use.
        rect.LocalScale = Vector3.one;
        return rect;
    }

    public override void SetToDeathList(string name, UiRect rect, bool repeatDeathIsError = true)
    {
        if (!Known(name, "SetToDeathList")) return;
        if (rect == null) CLog.E(_tag, "空物体无法设置到对象池......." + name);
        else base.SetToDeathList(name, rect, repeatDeathIsError);
    }

    /// <summary>
    /// Reads the size from the template, so no copy is made; an unknown name gives a zero
    /// rectangle.
    /// </summary>
    public Rect GetRect(string name) => Known(name, "GetObj") ? nameKey_prefabDic[name].LocalRect : Rect.zero;

    public static void CheckAddChildSprite(UiRect holder, Dictionary<string, Sprite> sprites)
    {
        holder.Object.Active = false;
        for (int i = 0; i < holder.ChildCount; i++)
        {
            Image image = holder.Child(i).Get<Image>();
            image.Object.Active = false;
            // Keyed by the child's name; of two children with the same name the later one stays.
            sprites[image.Object.Name] = image.Sprite;
        }
    }
}
