/*
 * Finds components by path below an object and tells whether the pointer is over UI. The
 * GetControl overloads lead to the one for a Component, which can make what is missing by way of
 * MakePath. The click tests cast from the pointer into a shared list and search the hits.
 */
using CSUtils;
using StageEngine;

namespace StgUtils;

/// <summary>A wrapper around a piece of UI, bound to its root.</summary>
public interface IUI { void Init(UiRect root); }

public static class UITools
{
    const string tag = "UITools";

    /// <summary>The component on the child at the path; path and component are made when asked for.</summary>
    public static T GetControl<T>(Component component, string pathName = "", bool isCheckAdd = false) where T : Component
    {
        if (component == null)
        {
            CLog.E(tag, "调用代码错误.........tt==null");
            return null;
        }
        Transform target = string.IsNullOrEmpty(pathName) ? component.Transform : component.Transform.Find(pathName);
        if (target == null && !isCheckAdd)
        {
            CLog.E(tag, $"获取UI组件错误____组件==null___{pathName}____{typeof(T).Name}");
            return null;
        }
        if (target == null) target = MakePath(component.Transform, pathName);
        T found = target.Object.Get<T>();
        // A child that lacks the component gives null without a log entry; only a missing child is
        // logged.
        return found == null && isCheckAdd ? target.Object.Add<T>() : found;
    }

    public static T GetControl<T>(SceneObject go, string pathName = "", bool isCheckAdd = false) where T : Component
    {
        if (go != null) return GetControl<T>(go.Transform, pathName, isCheckAdd);
        CLog.E(tag, "调用代码错误.........go==null");
        return null;
    }

    public static T GetControl<T>(Component component, string name) where T : class, IUI, new()
    {
        if (component == null) return null;
        var wrapper = new T();
        // Init is called even when the child is missing, and then gets null, so a wrapper has to
        // cope with that.
        wrapper.Init(GetControl<UiRect>(component, name));
        return wrapper;
    }

    static Transform MakePath(Transform from, string path)
    {
        foreach (string part in path.Split('/'))
        {
            // Parts that exist are reused: for "a/b/c" with only "a" there, "b" and "c" are made.
            Transform next = from.Find(part);
            from = next != null ? next : StgUI_NewUtils.GetNewUI(from, part);
        }
        return from;
    }

    /// <summary>
    /// Refilled by each test, so a predicate must not start another one while the list is being
    /// searched.
    /// </summary>
    static readonly List<PointerHit> hits = [];

    public static bool IsClickUI(params int[] layers)
    {
        if (layers.Length == 0) layers = [StgUI_NewUtils.UiLayer];
        return IsClickUIObj(hit => layers.Contains(hit.Layer));
    }

    public static bool IsClickUIObj(Predicate<SceneObject> predicate)
    {
        if (predicate == null || PointerDispatcher.Current == null) return false;
        hits.Clear();
        PointerDispatcher.Current.CastAll(CCanvas.mousePosition, hits);
        // Any hit under the pointer will do, not just the topmost. Without a dispatcher the answer
        // is false.
        return hits.Exists(hit => predicate(hit.Object));
    }
}
