/*
 * Decides what a script reaches on an object or class when it reads, writes or calls it. Get, Set
 * and Make all ask Find, which keeps the answers of Search by type, static side and name. Search
 * goes from the object's class up through its listed bases, then tries extension methods. It
 * yields a HostFunction for methods, a Slot for a field or property, or null, which the callers
 * turn into a ScriptException.
 */
using System.Reflection;

namespace CSAppScripts;

/// <summary>
/// Reads, writes and finds the members of the listed classes for scripts. An object of any other class stays a closed box.
/// </summary>
sealed class ScriptMembers
{
    readonly Dictionary<Type, ScriptClass> classes = [];
    /// <summary>
    /// Failed searches are kept too, as null, and Add clears nothing, so classes have to be added
    /// before scripts ask for their names.
    /// </summary>
    readonly Dictionary<(Type Type, bool IsStatic, string Name), object> found = [];

    /// <summary>A field or property, and the class through which it was reached.</summary>
    sealed record Slot(ScriptClass Owner, MemberInfo Member);

    public void Add(ScriptClass listed) => classes[listed.Type] = listed;

    /// <summary>
    /// The first case must stay ahead of the plain field case, which would hand out the bare
    /// delegate without its owner. Getters run with DoNotWrapExceptions, so the script is told the
    /// getter's own error and not a reflection wrapper.
    /// </summary>
    public object Get(object target, string name) => Find(target, name) switch
    {
        // A hook that is read from its field has its paths checked like a method.
        Slot { Owner.OpensFiles: true, Member: FieldInfo field } slot
            when field.GetValue(field.IsStatic ? null : target) is Delegate hook => HostFunction.Of(hook, slot.Owner),
        Slot { Member: FieldInfo field } => field.GetValue(field.IsStatic ? null : target),
        Slot { Member: PropertyInfo { GetMethod: { IsPublic: true } getter } } =>
            getter.Invoke(getter.IsStatic ? null : target, BindingFlags.DoNotWrapExceptions, null, null, null),
        HostFunction function => function,
        _ => throw Missing(target, name),
    };

    public void Set(object target, string name, object value)
    {
        // A text set here does not pass through ScriptPaths.Check, so string members of a class
        // that opens files are refused unless NoFiles names them.
        object ValueFor(Slot slot, Type type) => slot.Owner.OpensFiles && type == typeof(string) && !slot.Owner.NoFiles.Contains(name)
            ? throw new ScriptException($"Scripts may not set '{name}'.")
            : ScriptValues.To(value, type, name);

        switch (Find(target, name))
        {
            // Constants and readonly fields don't match and end in the error below, as do
            // properties without a public setter.
            case Slot { Member: FieldInfo { IsInitOnly: false, IsLiteral: false } field } slot:
                field.SetValue(field.IsStatic ? null : target, ValueFor(slot, field.FieldType));
                break;
            case Slot { Member: PropertyInfo { SetMethod: { IsPublic: true } setter } property } slot:
                object[] arguments = [ValueFor(slot, property.PropertyType)];
                setter.Invoke(setter.IsStatic ? null : target, BindingFlags.DoNotWrapExceptions, null, arguments, null);
                break;
            default: throw new ScriptException($"'{target}' has no '{name}' that could be set.");
        }
    }

    /// <summary>A script called a class to make an object of it.</summary>
    public object Make(object target, params object[] arguments) =>
        target is ScriptClass && Find(target, ScriptClass.Constructor) is HostFunction made
            ? made.Call(arguments)
            : throw new ScriptException($"'{target}' can't be called.");

    static ScriptException Missing(object target, string name) => new($"'{target}' has no '{name}' for scripts.");

    /// <summary>
    /// A ScriptClass as target stands for the static side of its type, any other target for the
    /// instance side, so one name can have two answers.
    /// </summary>
    object Find(object target, string name)
    {
        (Type, bool, string) key = target is ScriptClass listed ? (listed.Type, true, name) : (target.GetType(), false, name);
        if (!found.TryGetValue(key, out object member)) found[key] = member = Search(key.Item1, key.Item2, name);
        return member;
    }

    object Search(Type type, bool isStatic, string name)
    {
        List<ScriptClass> line = [];
        // Runs from the derived class to its bases; unlisted classes in between are skipped.
        for (Type each = type; each != null; each = each.BaseType)
            if (classes.TryGetValue(each, out ScriptClass listed)) line.Add(listed);
        // A name in Without of one listed class is hidden for its derived classes too, and
        // extensions can't bring it back.
        if (line.Count == 0 || line.Exists(c => c.Without.Contains(name))) return null;

        foreach (ScriptClass owner in line)
        {
            MemberInfo[] named = [.. owner.Members(name).Where(m => IsStatic(m) == isStatic)];
            // The nearest class with the name wins, and only its overloads are offered.
            if (named.Length > 0)
                return named[0] is MethodBase ? new HostFunction([.. named.OfType<MethodBase>()], owner) : new Slot(owner, named[0]);
            // Constructors are not inherited: a class without one must not build its base instead.
            if (name == ScriptClass.Constructor) return null;
        }
        return isStatic ? null : Extension(type, name);
    }

    HostFunction Extension(Type type, string name)
    {
        // Abstract and sealed together is how reflection shows a static class.
        foreach (ScriptClass owner in classes.Values.Where(c => c.Type is { IsAbstract: true, IsSealed: true }
            && !c.Without.Contains(name)))
        {
            IEnumerable<MethodBase> extensions = owner.Members(name).Where(ScriptClass.IsExtension).Cast<MethodBase>();
            MethodBase[] fitting = [.. extensions.Where(m => type.IsAssignableTo(m.GetParameters()[0].ParameterType))];
            if (fitting.Length > 0) return new(fitting, owner);
        }
        return null;
    }

    /// <summary>
    /// Constructors fall to the last case and count as static, which is how Make finds them through
    /// a ScriptClass.
    /// </summary>
    static bool IsStatic(MemberInfo member) => member switch
    {
        FieldInfo field => field.IsStatic,
        PropertyInfo property => (property.GetMethod ?? property.SetMethod).IsStatic,
        MethodInfo method => method.IsStatic,
        _ => true,
    };
}
