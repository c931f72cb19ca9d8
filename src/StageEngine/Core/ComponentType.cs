using System.Collections.Concurrent;
using System.Globalization;
using System.Linq.Expressions;
using System.Reflection;

namespace StageEngine;

[Flags]
enum Steps
{
    None = 0, Created = 1, Enabled = 2, FirstFrame = 4, FixedStep = 8, Frame = 16, LateFrame = 32,
    Disabled = 64, Destroyed = 128, AppPause = 256, AppFocus = 512, AppQuit = 1024, Left = 2048,
}

/// <summary>What is known of a component class, found out once.</summary>
sealed class ComponentType
{
    static readonly ConcurrentDictionary<Type, ComponentType> Known = new();
    const BindingFlags Instance = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic;

    readonly Type type;
    readonly Steps steps;
    readonly Dictionary<string, MethodInfo> methods = [];
    Func<Component> make;
    Action<Component, Component> copyMembers;
    FieldInfo[] ownPlaces;

    public readonly Type[] Required;

    ComponentType(Type type)
    {
        this.type = type;
        foreach (Steps step in Enum.GetValues<Steps>())
            if (step != Steps.None && type.GetMethod("On" + step, Instance).DeclaringType != typeof(Component)) steps |= step;
        Required = type.GetCustomAttribute<RequiresAttribute>(true)?.Types ?? [];
    }

    public static ComponentType Of(Type type) =>
        Known.TryGetValue(type, out ComponentType known) ? known : Known.GetOrAdd(type, t => new ComponentType(t));

    public bool Has(Steps step) => (steps & step) != 0;
    /// <summary>False for plain data, which needs no visit when its object goes on and off.</summary>
    public bool HasLife => steps != Steps.None;

    public Component Make()
    {
        make ??= Expression.Lambda<Func<Component>>(Expression.New(type)).Compile();
        return make();
    }

    public void CopyMembers(Component from, Component to)
    {
        copyMembers ??= MemberCopier.ForComponent(type);
        copyMembers(from, to);
    }

    /// <summary>
    /// Many classes keep their one object in a static field, for others to find. A destroyed one leaves it, or a closed screen would
    /// stay in memory until the next of its kind.
    /// </summary>
    public void LeaveOwnPlaces(Component destroyed)
    {
        foreach (FieldInfo place in ownPlaces ??= FindOwnPlaces())
            if (ReferenceEquals(place.GetValue(null), destroyed)) place.SetValue(null, null);
    }

    FieldInfo[] FindOwnPlaces()
    {
        List<FieldInfo> found = [];
        for (Type t = type; t != typeof(Component); t = t.BaseType)
            found.AddRange(t.GetFields(BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly)
                .Where(f => !f.IsInitOnly && f.FieldType.IsSubclassOf(typeof(Component)) && f.FieldType.IsAssignableFrom(type)));
        return [.. found];
    }

    /// <summary>Calls a public or marked method with at most one argument; false when there is none of that name.</summary>
    public bool Call(Component target, string name, object argument)
    {
        MethodInfo method;
        lock (methods)
            if (!methods.TryGetValue(name, out method)) methods[name] = method = FindMethod(name);
        if (method == null) return false;
        ParameterInfo[] parameters = method.GetParameters();
        method.Invoke(target, BindingFlags.DoNotWrapExceptions, null,
            parameters.Length == 0 ? null : [Fit(argument, parameters[0].ParameterType)], null);
        return true;
    }

    MethodInfo FindMethod(string name)
    {
        for (Type t = type; t != typeof(Component) && t != null; t = t.BaseType)
            foreach (MethodInfo m in t.GetMethods(Instance | BindingFlags.DeclaredOnly))
                if (m.Name == name
                    && m.GetParameters().Length <= 1
                    && !m.IsGenericMethod
                    && (m.IsPublic || m.IsDefined(typeof(TemplateFieldAttribute), true)))
                    return m;
        return null;
    }

    static object Fit(object argument, Type wanted)
    {
        if (argument == null) return wanted.IsValueType ? Activator.CreateInstance(wanted) : null;
        if (wanted.IsInstanceOfType(argument)) return argument;
        if (wanted.IsEnum) return Enum.Parse(wanted, argument.ToString(), true);
        return Convert.ChangeType(argument, wanted, CultureInfo.InvariantCulture);
    }
}
