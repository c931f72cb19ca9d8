/*
 * Builds a tree of prototypes from a parsed template. Make creates nodes recursively and records
 * them in a shared list, which Build then walks, calling Fill to set component members, the node's
 * own attributes and finally the layout. Values pass through SetMember, which either reads the
 * text by the member's type or binds it as an event call. Steps run inside Try, which notes a
 * failure in Problems and lets the build go on, so a caller that gets a tree back still has to
 * look at Problems.
 */
using System.Collections;
using System.Reflection;

namespace StageEngine;

/// <summary>
/// Makes the objects of one template: first all objects with their components, then
/// their values, so that every reference finds its target.
/// </summary>
sealed partial class TemplateBuilder(IAssetSource assets)
{
    /// <summary>Faults that still leave something to show.</summary>
    public readonly List<string> Problems = [];
    /// <summary>
    /// Parents stand before their children, as Make adds a node before it descends. Lookups by name
    /// search this list too.
    /// </summary>
    readonly List<(TemplateElement Element, SceneObject Object)> made = [];
    /// <summary>
    /// Assigned when the first pass has ended. FindNode reads it, so references can be resolved in
    /// the second pass but not while nodes are being made.
    /// </summary>
    SceneObject root;

    static readonly HashSet<string> LayoutWords =
        ["name", "at", "size", "anchor", "stretch", "margin", "pivot", "scale", "angle", "active", "fontSize", "anchorMin",
        "anchorMax", "sizeDelta", "offsetMin", "offsetMax", "anchoredPosition"];

    public SceneObject Build(TemplateElement element)
    {
        // The node list starts afresh with each build, whereas Problems keeps what earlier builds
        // added.
        made.Clear();
        root = Make(element, null);
        // Nothing that Fill runs may add to this list, because changing a list during its
        // enumeration throws.
        foreach (var (from, node) in made) Try(from, () => Fill(from, node));
        return root;
    }

    SceneObject Make(TemplateElement element, Transform parent)
    {
        // The tag decides the starting components. An unknown tag is no error here: it gives a
        // node with a UiRect alone, and "object" is the one tag that goes without.
        Type[] first = element.Tag switch
        {
            "object" => [],
            "image" => [typeof(UiRect), typeof(Image)],
            "text" => [typeof(UiRect), typeof(Text)],
            _ => [typeof(UiRect)],
        };
        var made = SceneObject.NewPrototype(element.Name, first);
        if (parent != null) made.Transform.SetParent(parent, false);
        // The local variable hides the field of the same name, hence "this".
        this.made.Add((element, made));

        foreach (var child in element.Children)
            if (child.IsComponent) Try(child, () => AddComponent(made, child)); else Make(child, made.Transform);
        return made;
    }

    static void AddComponent(SceneObject node, TemplateElement element)
    {
        var type = TemplateLoader.FindType(element.Tag)
            ?? throw element.Error($"there is no component class '{element.Tag}'; is its assembly known to TemplateLoader.AddTypes?");
        // A component that is already there is kept, so an Image element inside an "image" node
        // sets up the Image that came with the tag.
        if (node.Get(type) == null) node.Add(type);
    }

    void Fill(TemplateElement element, SceneObject node)
    {
        // Text defaults are written before the attributes, which can then override them. Image
        // defaults wait until after the attributes, because they depend on which sprite and type
        // were set.
        if (node.Get<Text>() is { } text && element.Tag == "text") SetTextDefaults(text, element);

        // Component elements are applied before the node's own attributes, so where both set the
        // same member, the node's attribute wins.
        foreach (var component in element.Children.Where(c => c.IsComponent))
        {
            var target = TemplateLoader.FindType(component.Tag) is { } type ? node.Get(type) : null;
            if (target != null) Try(component, () => SetMembers(target, component, node));
        }
        // A value is clamped to limits that may stand behind it.
        foreach (var (name, value) in element.Attributes.OrderBy(a => a.Key == "value"))
            if (!LayoutWords.Contains(name)) Try(element, () => SetOnNode(element, node, name, value));

        if (element.Tag == "image" && node.Get<Image>() is { } image) SetImageDefaults(image, element);
        if (element["active"] is { } active) node.Active = ReadBool(active);
        // Layout comes last because the default size is taken from the text size or the sprite,
        // which have to be set by now.
        if (node.Rect is { } rect) TemplateLayout.Apply(rect, element);
        else TemplateLayout.Apply(node.Transform, element);
    }

    static void SetTextDefaults(Text text, TemplateElement element)
    {
        // Name falls back to the tag, so a text node without a name starts empty, while one named
        // "Start" shows "Start".
        text.Value = element.Name == "text" ? "" : element.Name;
        // This is a layout word, which the attribute loop skips, so it has to be read here.
        text.Size = element["fontSize"] is { } size ? (int)ReadFloat(size) : 32;
        text.Color = Color.Parse("#33415C");
        text.Align = TextAlign.MiddleCenter;
        text.CatchesPointer = false;
    }

    void SetImageDefaults(Image image, TemplateElement element)
    {
        // An image without a sprite looks for one under its own name; finding none is no fault.
        if (element["sprite"] == null && image.Sprite == null && assets?.Get(element.Name, typeof(Sprite)) is Sprite own)
            image.Sprite = own;
        // A sprite with a border is drawn sliced, unless the template names a type or the image
        // has already left Simple.
        if (image.Sprite != null && element["type"] == null && image.Type == ImageType.Simple && image.Sprite.Border != default)
            image.Type = ImageType.Sliced;
    }

    void SetOnNode(TemplateElement element, SceneObject node, string name, string value)
    {
        // The transform comes last of the components: its members are asked for the least.
        Component[] components = [.. node.Components[1..], node.Transform];
        // The first target with a member of that name takes the value: components in their order,
        // then the transform, then the object itself. Two components with a like-named member
        // therefore need component elements to tell them apart.
        foreach (object target in (object[])[.. components, node])
        {
            if (TemplateMember.Find(target.GetType(), name) is not { } member) continue;
            SetMember(target, member, value, element, node);
            return;
        }
        // Event names are tried after members, so a member of the same name hides the event.
        if (Enum.TryParse<EventTrigger.Kind>(name, true, out var kind))
        {
            node.GetOrAdd<EventTrigger>().Bindings.Add((kind, Bind(value, element, node)));
            return;
        }
        throw element.Error(
            $"node '{PathOf(node)}': none of {string.Join(", ", components.Select(t => t.GetType().Name))} has a member '{name}'");
    }

    void SetMembers(object target, TemplateElement element, SceneObject node)
    {
        var type = target.GetType();
        // False sorts before true and the sort is stable, so "value" moves to the end and the
        // others keep their written order. Each attribute has its own Try, so a bad one does not
        // stop the next.
        foreach (var (name, value) in element.Attributes.OrderBy(a => a.Key == "value"))
            Try(element, () =>
            {
                if (target is EventTrigger trigger && Enum.TryParse<EventTrigger.Kind>(name, true, out var kind))
                {
                    trigger.Bindings.Add((kind, Bind(value, element, node)));
                    return;
                }
                var member = TemplateMember.Find(type, name)
                    ?? throw element.Error($"{type.Name} has no member '{name}'{Hint(type, name)}");
                SetMember(target, member, value, element, node);
            });

        // Grouping by tag hands repeated elements to SetRecords together, so that they fill one
        // list instead of replacing each other.
        foreach (var records in element.Children.GroupBy(c => c.Tag))
            Try(element, () => SetRecords(target, records.Key, [.. records], node));
    }

    void SetMember(object target, TemplateMember member, string value, TemplateElement element, SceneObject node)
    {
        // A member counts as an event if its type has a Bindings list of the right type. The call
        // is added to that list, and calls bound before stay.
        if (member.Type.GetProperty(nameof(UiEvent.Bindings)) is { } bindings && bindings.PropertyType == typeof(List<TemplateBinding>))
        {
            ((List<TemplateBinding>)bindings.GetValue(member.Get(target))).Add(Bind(value, element, node));
            return;
        }
        object read = Read(value, member.Type, element, node);
        // A member with a setter is replaced. Without one, it must hold a list, which keeps its
        // items and gets the new ones appended.
        if (member.Set != null) { member.Set(target, read); return; }
        if (member.Get(target) is not IList list) throw element.Error($"'{member.Name}' can only be read");
        foreach (object item in (IEnumerable)read) list.Add(item);
    }

    /// <summary>Elements in a component are one record, or a list of them, named as the member.</summary>
    void SetRecords(object target, string name, List<TemplateElement> elements, SceneObject node)
    {
        var member = TemplateMember.Find(target.GetType(), name)
            ?? throw elements[0].Error($"{target.GetType().Name} has no member '{name}'{Hint(target.GetType(), name)}");
        // Null for a member that is a single record; the checks below then look at the member's
        // own type.
        var item = ItemType(member.Type);
        if (!MemberCopier.IsPlain(item ?? member.Type)
            && !(item ?? member.Type).IsDefined(typeof(TemplateFieldAttribute), true)
            && !(item ?? member.Type).IsAssignableTo(typeof(EngineObject)))
            throw elements[0]
                .Error($"the class {(item ?? member.Type).Name} needs [TemplateField], or copies of the template lose '{name}'");
        var records = elements.Select(e =>
        {
            // A lone "value" attribute is read as the item itself, unless the record has a member
            // of that name: three elements with the values 1, 2 and 3 can fill a list of int.
            if (e.Attributes is [{ Key: "value" }] && TemplateMember.Find(item ?? member.Type, "value") == null)
                return Read(e["value"], item ?? member.Type, e, node);
            object record = Activator.CreateInstance(item ?? member.Type);
            SetMembers(record, e, node);
            return record;
        }).ToList();

        if (item == null) { member.Set(target, records[0]); return; }
        if (member.Set == null) { foreach (object record in records) ((IList)member.Get(target)).Add(record); return; }
        member.Set(target, MakeList(member.Type, item, records));
    }

    /// <summary>
    /// A hidden member of exactly that name is the likeliest cause, so it is looked for first.
    /// Reflection does not return a base class's private members from a derived type, hence the
    /// walk upwards. Otherwise up to three similar names are offered; comparing without the first
    /// letter lets "backColor" lead to "Color".
    /// </summary>
    static string Hint(Type type, string name)
    {
        const BindingFlags hidden = BindingFlags.Instance | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;
        for (Type at = type; at != null; at = at.BaseType)
            if (at.GetField(name, hidden) != null || at.GetProperty(name, hidden) != null) return $"; '{name}' needs [TemplateField]";
        var near = TemplateMember.All(type).Select(m => m.Name).Distinct()
            .Where(m => m.StartsWith(name, StringComparison.OrdinalIgnoreCase)
                || name.StartsWith(m, StringComparison.OrdinalIgnoreCase)
                || m.Length > 3 && name.Contains(m[1..]))
            .Take(3)
            .ToList();
        return near.Count > 0 ? $"; did you mean {string.Join(" or ", near)}?" : "";
    }

    /// <summary>
    /// Parent names are put in front on the way up, giving "Root/Left/Arm".
    /// </summary>
    static string PathOf(SceneObject node)
    {
        string path = node.Name;
        for (var t = node.Transform.Parent; t != null; t = t.Parent) path = t.Object.Name + "/" + path;
        return path;
    }

    /// <summary>
    /// A TemplateException already carries its place, so its message is kept as it is. For other
    /// exceptions the inner one is preferred, since reflection wraps the real cause.
    /// </summary>
    void Try(TemplateElement element, Action step)
    {
        try { step(); }
        catch (TemplateException e) { Problems.Add(e.Message); }
        // A setter may fail in any way; what is wrong with the template is told with its place.
        catch (Exception e)
        {
            Problems.Add(element.Error($"'{element.Name}': {(e.InnerException ?? e).Message}").Message);
        }
    }
}
