namespace StageEngine;

// How a template names other nodes, what is packaged, and the methods that an event calls.
sealed partial class TemplateBuilder
{
    object Refer(string text, Type type, TemplateElement element, SceneObject node)
    {
        if (text is "" or "none") return null;
        if (type == typeof(Font)) return Font.Get(text == "title" ? "ZCOOL KuaiLe" : text);

        bool isNode = type == typeof(SceneObject) || typeof(Component).IsAssignableFrom(type) || type.IsInterface;
        if (isNode && FindNode(text, node) is { } found)
            return type == typeof(SceneObject)
                ? found.Object
                : found.Object.Get(type) ?? throw element.Error($"node '{PathOf(found.Object)}' has no {type.Name}");

        if (type == typeof(SceneObject) || !isNode)
            if (assets?.Get(text, type) is { } asset) return asset;
        // A picture of a component on a template: the copy's own component.
        if (typeof(Component).IsAssignableFrom(type)
            && assets?.Get(text, typeof(SceneObject)) is SceneObject template
            && template.Get(type) is { } part)
            return part;

        throw isNode ? Missing(text, element, node) : element.Error($"node '{PathOf(node)}': there is no {type.Name} named '{text}'");
    }

    TemplateException Missing(string path, TemplateElement element, SceneObject node)
    {
        string last = path[(path.LastIndexOf('/') + 1)..];
        var alike = made.Where(m => m.Object.Name == last).Select(m => PathOf(m.Object)).ToList();
        return element.Error($"node '{PathOf(node)}': there is no node or template '{path}'"
            + (alike.Count > 0 ? $"; did you mean {string.Join(" or ", alike)}?" : ""));
    }

    /// <summary>From the node itself, from the root, or by the end of a path that occurs once: "Arm", "Left/Arm".</summary>
    Transform FindNode(string path, SceneObject from)
    {
        if (path == ".") return from.Transform;
        if (path == root.Name) return root.Transform;
        if ((from.Transform.FindQuietly(path) ?? root.Transform.FindQuietly(path)) is { } found) return found;
        // Most are ruled out by their name alone; a path has to be put together first.
        var named = made.FindAll(m =>
            path.EndsWith(m.Object.Name, StringComparison.Ordinal)
                && ("/" + PathOf(m.Object)).EndsWith("/" + path, StringComparison.Ordinal));
        // A fragment that is used twice means its own.
        if (named.Count > 1) named = named.FindAll(m => m.Object.Transform.IsChildOf(from.Transform));
        return named.Count == 1 ? named[0].Object.Transform : null;
    }

    /// <summary>"Method", "Method(value)" or "Node/Path:Method".</summary>
    TemplateBinding Bind(string text, TemplateElement element, SceneObject node)
    {
        string argument = null;
        if (text.EndsWith(')') && text.IndexOf('(') is > 0 and var bracket) (text, argument) = (text[..bracket], text[(bracket + 1)..^1]);
        var from = node.Transform;
        if (text.IndexOf(':') is >= 0 and var colon)
        {
            from = FindNode(text[..colon], node) ?? throw Missing(text[..colon], element, node);
            text = text[(colon + 1)..];
        }
        for (var at = from; at != null; at = at.Parent)
            foreach (var component in at.Object.Components.ToArray())
                if (TemplateBinding.Find(component.GetType(), text) is { } method)
                    return new()
                    {
                        Target = component,
                        Method = text,
                        Argument = string.IsNullOrEmpty(argument)
                            ? null
                            : Read(argument, method.GetParameters()[0].ParameterType, element, node),
                    };
        throw element.Error($"node '{PathOf(node)}': no component from here upwards has a public method '{text}'");
    }
}
