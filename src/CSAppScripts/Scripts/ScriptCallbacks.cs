/*
 * Turns a LuaFunction into a delegate of any type asked for. For first looks for a living delegate
 * in made, and otherwise has Compile build a maker for the type, which is kept in makers. Every
 * delegate made this way ends in Run, which calls the script and converts its result.
 */
using System.Linq.Expressions;
using System.Reflection;

namespace CSAppScripts;

/// <summary>Lets a script's function stand where the program takes a delegate.</summary>
sealed class ScriptCallbacks
{
    const int FirstSweep = 256;

    /// <summary>
    /// Shared by all instances, since a maker depends on the delegate type alone and gets the
    /// function as its argument.
    /// </summary>
    static readonly Dictionary<Type, Func<LuaFunction, Delegate>> makers = [];

    /// <summary>
    /// The same function gives the same delegate for as long as somebody holds that, so that a script can remove a listener.
    /// </summary>
    readonly Dictionary<(nint Function, Type Kind), WeakReference<Delegate>> made = [];
    int sweepAt = FirstSweep;

    public Delegate For(LuaFunction function, Type kind)
    {
        if (made.TryGetValue((function.Address, kind), out var known) && known.TryGetTarget(out Delegate callback)) return callback;
        // Entries outlive their delegates, so dead ones are cleared out once the count reaches
        // sweepAt.
        if (made.Count >= sweepAt) Sweep();
        if (!makers.TryGetValue(kind, out var make)) makers[kind] = make = Compile(kind);
        callback = make(function);
        made[(function.Address, kind)] = new(callback);
        return callback;
    }

    void Sweep()
    {
        foreach (var entry in made)
            if (!entry.Value.TryGetTarget(out _)) made.Remove(entry.Key);
        // With 300 entries left the next sweep comes at 600, with 100 at 256, so sweeps stay rare
        // as the table grows.
        sweepAt = Math.Max(FirstSweep, made.Count * 2);
    }

    /// <summary>
    /// For Action&lt;int&gt; the maker amounts to f =&gt; x =&gt; Run(f, [x], typeof(void)), with x
    /// boxed.
    /// </summary>
    static Func<LuaFunction, Delegate> Compile(Type kind)
    {
        MethodInfo invoke = kind.GetMethod("Invoke");
        ParameterExpression function = Expression.Parameter(typeof(LuaFunction));
        ParameterExpression[] parameters = [.. invoke.GetParameters().Select(p => Expression.Parameter(p.ParameterType))];

        // An event's list of values arrives as the function's arguments.
        Expression arguments = parameters is [{ } only] && only.Type == typeof(object[])
            ? only
            : Expression.NewArrayInit(typeof(object), parameters.Select(p => Expression.Convert(p, typeof(object))));
        Func<LuaFunction, object[], Type, object> run = Run;
        Expression body = Expression.Call(run.Method, function, arguments, Expression.Constant(invoke.ReturnType, typeof(Type)));
        if (invoke.ReturnType != typeof(void)) body = Expression.Convert(body, invoke.ReturnType);
        return Expression.Lambda<Func<LuaFunction, Delegate>>(Expression.Lambda(kind, body, parameters), function).Compile();
    }

    /// <summary>
    /// A null list of values counts as no arguments, and a void delegate drops the script's result
    /// unconverted.
    /// </summary>
    static object Run(LuaFunction function, object[] arguments, Type wanted)
    {
        object result = function.Run(arguments ?? []);
        return wanted == typeof(void) ? null : ScriptValues.To(result, wanted, "result");
    }
}
