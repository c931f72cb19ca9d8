using StageEngine;
using StgComm;

namespace CSAppScripts.ScriptApi;

/// <summary>Objects on the screen. A path leads from the node to one below it; "" is the node itself.</summary>
public static class Nodes
{
    static SceneObject At(SceneObject node, string path) =>
        find(node, path) ?? throw new ScriptException($"'{node}' has no part '{path}'.");

    public static SceneObject find(SceneObject node, string path)
    {
        if (node == null) throw new ScriptException($"There is no node to look for '{path}' in: it is gone.");
        if (string.IsNullOrEmpty(path)) return node;
        Transform found = node.Transform.Find(path);
        return found == null ? null : found.Object;
    }

    static T Part<T>(SceneObject node, string path) where T : Component =>
        At(node, path).Get<T>() ?? throw new ScriptException($"'{path}' of '{node}' is no {typeof(T).Name}.");

    /// <summary>A fresh copy of a template.</summary>
    public static SceneObject create(string template, SceneObject parent = null)
    {
        SceneObject made = MainAssetsManager.LoadGo(template, parent == null ? null : parent.Transform);
        if (made == null) throw new ScriptException($"There is no template '{template}'.");
        made.Active = true;
        return made;
    }

    /// <summary>Beside the node, or under another parent.</summary>
    public static SceneObject copy(SceneObject node, SceneObject parent = null)
    {
        SceneObject made = EngineObject.Copy(node, parent == null ? node.Transform.Parent : parent.Transform);
        made.Active = true;
        return made;
    }

    public static void destroy(SceneObject node)
    {
        if (node != null) EngineObject.Destroy(node);
    }

    public static void clear(SceneObject node, string path = "")
    {
        Transform parent = At(node, path).Transform;
        for (int i = parent.ChildCount - 1; i >= 0; i--) EngineObject.Destroy(parent.Child(i).Object);
    }

    public static bool isAlive(SceneObject node) => node != null;
    public static string name(SceneObject node) => node.Name;
    public static void rename(SceneObject node, string name) => node.Name = name;
    public static SceneObject parent(SceneObject node) => node.Transform.Parent == null ? null : node.Transform.Parent.Object;
    public static void show(SceneObject node, string path, bool isShown) => At(node, path).Active = isShown;
    public static bool isShown(SceneObject node) => node != null && node.ActiveInScene;
    public static void toFront(SceneObject node) => node.Transform.SetLast();
    public static void toBack(SceneObject node) => node.Transform.SetFirst();

    // Look

    public static void text(SceneObject node, string path, string value) => Part<Text>(node, path).Value = value ?? "";

    /// <summary>By the picture's short name; without one the place stays empty.</summary>
    public static void picture(SceneObject node, string path, string picture)
    {
        Image image = Part<Image>(node, path);
        // One that is still on its way from an address hides the place, and would take it.
        ImageLoader.Instance.LoadImage(null, image);
        image.Enabled = true;
        Sprite sprite = string.IsNullOrEmpty(picture) ? null : MainAssetsManager.Load<Sprite>(picture);
        image.Object.Active = sprite != null;
        image.Sprite = sprite;
    }

    public static void color(SceneObject node, string path, string color) => At(node, path).setColor(Color.Parse(color));
    public static void fill(SceneObject node, string path, float amount) => Part<Image>(node, path).FillAmount = amount;

    // Place

    public static void place(SceneObject node, float x, float y) => node.setPosition(x, y);

    /// <summary>Hangs the upper edge's middle at this distance from that of the parent.</summary>
    public static void placeTop(SceneObject node, float x, float y)
    {
        UiRect rect = node.Rect;
        rect.AnchorMin = rect.AnchorMax = rect.Pivot = new Vector2(0.5f, 1);
        rect.AnchoredPosition = new Vector2(x, y);
    }

    public static void size(SceneObject node, float width, float height) => node.setContentSize(width, height);
    public static (float, float) sizeOf(SceneObject node) => (node.getContentRectSize().x, node.getContentRectSize().y);

    /// <summary>The size that a grid gives its children.</summary>
    public static void cells(SceneObject node, string path, float width, float height) =>
        Part<GridLayout>(node, path).CellSize = new Vector2(width, height);

    /// <summary>Fills the parent.</summary>
    public static void stretch(SceneObject node)
    {
        UiRect rect = node.Rect;
        (rect.AnchorMin, rect.AnchorMax) = (Vector2.zero, Vector2.one);
        (rect.OffsetMin, rect.OffsetMax) = (Vector2.zero, Vector2.zero);
    }

    // Movement

    /// <summary>Grows to its size with a little overshoot.</summary>
    public static void arrive(SceneObject node, string path = "", float delay = 0)
    {
        Transform t = At(node, path).Transform;
        Vector3 scale = t.LocalScale;
        t.LocalScale = Vector3.zero;
        Tween.Scale(t, scale, 0.3f).SetEase(Ease.OutBack).SetDelay(delay).Unscaled();
    }

    public static void leave(SceneObject node, string path, LuaFunction whenGone) =>
        Tween.Scale(At(node, path).Transform, 0, 0.2f).SetEase(Ease.InBack).Unscaled().OnEnd(() => whenGone?.Run());

    public static void hop(SceneObject node, string path = "") => Liveliness.Hop(At(node, path).Transform).Unscaled();

    /// <summary>Up and down a little, for ever.</summary>
    public static void breathe(SceneObject node, string path)
    {
        UiRect rect = At(node, path).Rect;
        Tween.MoveAnchoredY(rect, rect.AnchoredPosition.y + 8, 1.6f).SetEase(Ease.InOutSine).Loops(-1, LoopKind.ThereAndBack).Unscaled();
    }

    public static void shake(SceneObject node, string path = "") => Liveliness.Shake(At(node, path).Transform).Unscaled();

    // Input

    static T Heard<T>(SceneObject node, string path, LuaFunction by) where T : Component
    {
        T part = Part<T>(node, path);
        by?.EndWith(part);
        return part;
    }

    public static void clicked(SceneObject node, string path, LuaFunction function)
    {
        UiEvent clicks = Heard<Button>(node, path, function).Clicked;
        clicks.RemoveAll();
        clicks.Add(() => function.Run());
    }

    public static string input(SceneObject node, string path) => Part<InputField>(node, path).Value;
    /// <summary>Lets the learner write here.</summary>
    public static void focus(SceneObject node, string path)
    {
        if (PointerDispatcher.Current is { } dispatcher) dispatcher.Selected = At(node, path);
    }

    /// <summary>Hears each letter that the learner writes or takes away.</summary>
    public static void written(SceneObject node, string path, LuaFunction function) =>
        Heard<InputField>(node, path, function).Changed.Add(text => function.Run(text));

    /// <summary>Hears the Return key.</summary>
    public static void submitted(SceneObject node, string path, LuaFunction function) =>
        Heard<InputField>(node, path, function).Submitted.Add(text => function.Run(text));
}
