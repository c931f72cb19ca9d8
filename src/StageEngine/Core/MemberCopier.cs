/*
 * Builds compiled delegates that carry member values from one instance to another. Members picks
 * the members by reflection, and Steps turns each into an assignment or a fill; ForComponent
 * compiles these for a component class, ValueCopier for a data type. Values that are not plain go
 * through the ValueCopier of their declared type, so the work descends into arrays, lists and data
 * classes. Engine objects are not cloned here: a reference becomes the twin if one is set, so
 * Copying must pair all objects before it runs these delegates.
 */
using System.Linq.Expressions;
using System.Reflection;
using System.Runtime.CompilerServices;

namespace StageEngine;

/// <summary>
/// Takes over what templates can set: public and marked members that hold plain values, texts, engine objects, data classes
/// marked with <see cref="TemplateFieldAttribute"/>, and lists and arrays of these. Everything else keeps its constructor value.
/// </summary>
public static class MemberCopier
{
    const BindingFlags Declared = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;

    /// <summary>The members of a class that templates can set and copies take over, derived classes first.</summary>
    public static IEnumerable<MemberInfo> Members(Type type)
    {
        // Stops below Component and Transform, so what these two declare themselves is not taken
        // over here.
        for (Type t = type; t != typeof(Component) && t != typeof(Transform) && t != typeof(object) && t != null; t = t.BaseType)
            foreach (MemberInfo m in t.GetMembers(Declared))
            {
                if (m.IsDefined(typeof(NotCopiedAttribute)) || m.IsDefined(typeof(CompilerGeneratedAttribute))) continue;
                bool marked = m.IsDefined(typeof(TemplateFieldAttribute));
                if (m is FieldInfo f && (marked || f.IsPublic)) yield return m;
                // The last condition drops overrides. A property declared virtual in a base class
                // and overridden below is yielded once, at the base, and reading or setting it
                // there still reaches the override.
                if (m is PropertyInfo { GetMethod: { } get } p
                    && p.GetIndexParameters().Length == 0
                    && (marked || get.IsPublic)
                    && get.GetBaseDefinition() == get)
                    yield return m;
            }
    }

    /// <summary>
    /// The delegate takes plain Components so that one signature serves all classes; the casts to
    /// the real type are done once, into two locals.
    /// </summary>
    internal static Action<Component, Component> ForComponent(Type type)
    {
        ParameterExpression from = Expression.Parameter(typeof(Component)), to = Expression.Parameter(typeof(Component));
        ParameterExpression source = Expression.Variable(type), copy = Expression.Variable(type);
        return Expression.Lambda<Action<Component, Component>>(Expression.Block([source, copy],
            [
                Expression.Assign(source, Expression.Convert(from, type)),
                Expression.Assign(copy, Expression.Convert(to, type)),
                .. Steps(type, source, copy)
            ]), from, to)
            .Compile();
    }

    internal static IEnumerable<Expression> Steps(Type type, Expression source, Expression copy)
    {
        foreach (MemberInfo m in Members(type))
        {
            Type kind = m is FieldInfo field ? field.FieldType : ((PropertyInfo)m).PropertyType;
            if (!IsCopied(kind)) continue;
            // A field must not be readonly. A property needs a setter, and a setter that is not
            // public counts only if the property is marked.
            bool writable = m is FieldInfo f ? !f.IsInitOnly
                : ((PropertyInfo)m).SetMethod is { } set && (set.IsPublic || m.IsDefined(typeof(TemplateFieldAttribute)));
            Expression old = Expression.MakeMemberAccess(source, m), target = Expression.MakeMemberAccess(copy, m);
            Type copier = typeof(ValueCopier<>).MakeGenericType(kind);
            // Plain values are assigned directly, others through Copy. A member that can't be set
            // is filled in place if it is a list or a data class; a readonly array, engine object
            // or struct is passed over.
            if (writable) yield return Expression.Assign(target, IsPlain(kind) ? old : Expression.Call(copier, "Copy", null, old));
            else if (IsList(kind) || IsData(kind) && !kind.IsValueType) yield return Expression.Call(copier, "Fill", null, old, target);
        }
    }

    static bool IsCopied(Type t) => t == typeof(object) || IsPlain(t) || t.IsAssignableTo(typeof(EngineObject)) || IsData(t)
        || t.IsSZArray && IsCopied(t.GetElementType()) || IsList(t);

    /// <summary>
    /// A struct without any reference inside is plain, since assigning it copies all of it: (int,
    /// float) is plain, while (int, string) is not and counts as data through ITuple.
    /// </summary>
    internal static bool IsPlain(Type t) =>
        t == typeof(string) || t.IsPrimitive || t.IsEnum || t.IsValueType && !t.IsByRefLike && !HoldsReferences(t);
    internal static bool IsList(Type t) =>
        t.IsGenericType && t.GetGenericTypeDefinition() == typeof(List<>) && IsCopied(t.GetGenericArguments()[0]);
    internal static bool IsData(Type t) =>
        t.IsDefined(typeof(TemplateFieldAttribute), true) || t.IsValueType && t.IsAssignableTo(typeof(ITuple));
    static bool HoldsReferences(Type t) => (bool)typeof(RuntimeHelpers)
        .GetMethod(nameof(RuntimeHelpers.IsReferenceOrContainsReferences)).MakeGenericMethod(t).Invoke(null, null);
}

/// <summary>Copies values of one type. References into the source of the running copy come out as references into the copy.</summary>
static class ValueCopier<T>
{
    /// <summary>
    /// The target goes by reference so that the members of a struct are written into the caller's
    /// value and not into a temporary.
    /// </summary>
    delegate void MemberStep(in T from, ref T to);

    /// <summary>
    /// Chosen once for each T, when its ValueCopier is first used.
    /// </summary>
    static readonly Func<T, T> copy = Choose();
    /// <summary>
    /// Null until the first data value of this type has its members copied.
    /// </summary>
    static MemberStep members;

    public static T Copy(T from) => copy(from);

    /// <summary>For members that can't be replaced, only filled.</summary>
    public static void Fill(T from, T to)
    {
        // With null on either side the target keeps what its constructor gave it.
        if (from is null || to is null) return;
        if (to is System.Collections.IList list)
        {
            // Nothing to do if both are empty. Otherwise the target ends up with the items of the
            // source alone: [1, 2] filled into [9] gives [1, 2].
            if (list.Count == 0 && ((System.Collections.IList)from).Count == 0) return;
            list.Clear();
            foreach (object item in (System.Collections.IList)copy(from)) list.Add(item);
        }
        else CopyMembers(from, ref to);
    }

    /// <summary>
    /// The order decides: a plain struct that is also a tuple or marked is caught by the first test
    /// and needs no member steps.
    /// </summary>
    static Func<T, T> Choose()
    {
        Type t = typeof(T);
        if (MemberCopier.IsPlain(t)) return v => v;
        // An engine object outside the running copy has no twin and stays shared, as does any
        // other value held as object.
        if (t == typeof(object) || t.IsAssignableTo(typeof(EngineObject)))
            return v => (object)v is EngineObject { twin: T twin } ? twin : v;
        if (t.IsSZArray) return Make(nameof(CopyArray), t.GetElementType());
        if (MemberCopier.IsList(t)) return Make(nameof(CopyList), t.GetGenericArguments()[0]);
        return CopyData;
    }

    /// <summary>
    /// Closes the generic method over the item type so that its signature fits T: for int[] it
    /// binds CopyArray with int.
    /// </summary>
    static Func<T, T> Make(string method, Type item) =>
        typeof(ValueCopier<T>)
            .GetMethod(method, BindingFlags.Static | BindingFlags.NonPublic)
            .MakeGenericMethod(item)
            .CreateDelegate<Func<T, T>>();

    /// <summary>
    /// Null stays null, and an empty array gives a new empty one. Each item goes through the copier
    /// of the item type, so nested arrays are copied as well.
    /// </summary>
    static TItem[] CopyArray<TItem>(TItem[] from)
    {
        if (from == null) return null;
        TItem[] to = new TItem[from.Length];
        for (int i = 0; i < to.Length; i++) to[i] = ValueCopier<TItem>.Copy(from[i]);
        return to;
    }

    static List<TItem> CopyList<TItem>(List<TItem> from)
    {
        if (from == null) return null;
        List<TItem> to = new(from.Count);
        foreach (TItem item in from) to.Add(ValueCopier<TItem>.Copy(item));
        return to;
    }

    /// <summary>
    /// Creates the class the value really has, which therefore needs a public constructor without
    /// parameters, then copies the members found on T.
    /// </summary>
    static T CopyData(T from)
    {
        if (from is null) return default;
        T to = (T)Activator.CreateInstance(from.GetType());
        CopyMembers(from, ref to);
        return to;
    }

    static void CopyMembers(in T from, ref T to)
    {
        if (members == null)
        {
            // By-reference types match the in and ref parameters of MemberStep.
            ParameterExpression source = Expression.Parameter(typeof(T).MakeByRefType()),
                target = Expression.Parameter(typeof(T).MakeByRefType());
            // The closing empty expression leaves a body that does nothing when T has no members
            // to copy.
            members = Expression.Lambda<MemberStep>(
                Expression.Block([.. MemberCopier.Steps(typeof(T), source, target), Expression.Empty()]), source, target)
                .Compile();
        }
        members(from, ref to);
    }
}
