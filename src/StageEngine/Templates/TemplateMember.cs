using System.Collections.Concurrent;
using System.Reflection;

namespace StageEngine;

/// <summary>A field or property that a template may set, found by name.</summary>
public sealed class TemplateMember
{
    public string Name { get; private init; }
    public Type Type { get; private init; }
    public Func<object, object> Get { get; private init; }
    /// <summary>Null for a collection or an event that is filled in place.</summary>
    public Action<object, object> Set { get; private init; }

    static readonly ConcurrentDictionary<(Type, string), TemplateMember> found = new();

    /// <summary>As written, else with its first letter in the other case, else without regard to case.</summary>
    public static TemplateMember Find(Type type, string name) => found.GetOrAdd((type, name), static key =>
    {
        var all = All(key.Item1).ToList();
        string other =
            (char.IsUpper(key.Item2[0]) ? char.ToLowerInvariant(key.Item2[0]) : char.ToUpperInvariant(key.Item2[0]))
            + key.Item2[1..];
        var member = all.Find(m => m.Name == key.Item2) ?? all.Find(m => m.Name == other)
            ?? all.Find(m => m.Name.Equals(key.Item2, StringComparison.OrdinalIgnoreCase));
        return member switch
        {
            FieldInfo f => new() { Name = f.Name, Type = f.FieldType, Get = f.GetValue, Set = f.IsInitOnly ? null : f.SetValue },
            PropertyInfo p => new() { Name = p.Name, Type = p.PropertyType, Get = p.GetValue, Set = CanSet(p) ? p.SetValue : null },
            _ => null,
        };
    });

    static bool CanSet(PropertyInfo p) => p.SetMethod is { } set && (set.IsPublic || p.IsDefined(typeof(TemplateFieldAttribute)));

    /// <summary>What copies of a template take over; of objects and their transforms all that can be written.</summary>
    public static IEnumerable<MemberInfo> All(Type type) =>
        type == typeof(SceneObject) || type.IsAssignableTo(typeof(Transform)) ? type.GetProperties().Where(CanSet)
        : type.IsAssignableTo(typeof(Component))
        ? MemberCopier.Members(type).Concat(typeof(Component).GetProperties().Where(p => p.Name == nameof(Component.Enabled)))
        : MemberCopier.Members(type);
}
