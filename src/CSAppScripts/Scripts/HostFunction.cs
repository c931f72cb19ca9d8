/*
 * Calls a .NET method, constructor or delegate with the loose argument list of a script. Call
 * settles the object to call on, lets Distance pick the overload and Arguments convert the values,
 * has ScriptPaths check them if there is an owner, and only then invokes. Arguments and Distance
 * walk the parameters alike, skipping out parameters, so a change in how one of them uses up the
 * given values belongs in the other too.
 */
using System.Reflection;
using StageEngine;

namespace CSAppScripts;

/// <summary>What a script calls under one name: the overload that fits its arguments best.</summary>
/// <param name="owner">The listed class that offers it; null for functions that were written for scripts.</param>
/// <param name="target">Without one, a method of an object takes that as its first argument.</param>
sealed class HostFunction(MethodBase[] overloads, ScriptClass owner = null, object target = null)
{
    /// <summary>The result, followed by what the method left in its ref and out parameters.</summary>
    public sealed record Several(object[] Values);

    /// <summary>
    /// The method is Invoke of the delegate's type, so parameter names and defaults come from that
    /// type, not from the function behind the delegate.
    /// </summary>
    public static HostFunction Of(Delegate function, ScriptClass owner = null) =>
        new([function.GetType().GetMethod("Invoke")], owner, function);

    public object Call(object[] given)
    {
        object self = target;
        if (self == null && overloads[0] is MethodInfo { IsStatic: false } first)
        {
            // The pattern has already ruled out a null reference, so "o == null" can only hold
            // through an equality that EngineObject defines itself.
            if (given.Length == 0 || !first.DeclaringType.IsInstanceOfType(given[0]) || (given[0] is EngineObject o && o == null))
                throw new ScriptException($"'{first.Name}' needs a living {first.DeclaringType.Name}, and a colon after it.");
            (self, given) = (given[0], given[1..]);
        }

        // On a tie MinBy keeps the earlier overload. A lone overload is not scored at all.
        MethodBase method = overloads.Length == 1 ? overloads[0] : overloads.MinBy(each => Distance(each, given));
        ParameterInfo[] parameters = method.GetParameters();
        object[] arguments = Arguments(parameters, given);
        if (owner != null) ScriptPaths.Check(owner, target is Delegate hook ? hook.Method : method, arguments);
        if (method is ConstructorInfo constructor) return constructor.Invoke(BindingFlags.DoNotWrapExceptions, null, arguments, null);

        object result = method.Invoke(self, BindingFlags.DoNotWrapExceptions, null, arguments, null);
        if (!Array.Exists(parameters, p => p.ParameterType.IsByRef)) return result;
        // Invoke writes ref and out values back into the arguments array. A bool method with one
        // out parameter gives [true, x], a void one just [x].
        IEnumerable<object> left = parameters.Where(p => p.ParameterType.IsByRef).Select(p => arguments[p.Position]);
        return new Several(((MethodInfo)method).ReturnType == typeof(void) ? [.. left] : [result, .. left]);
    }

    static bool IsRest(ParameterInfo parameter) => parameter.IsDefined(typeof(ParamArrayAttribute));
    static Type TypeOf(ParameterInfo parameter) =>
        parameter.ParameterType.IsByRef ? parameter.ParameterType.GetElementType() : parameter.ParameterType;

    /// <summary>
    /// For (int a, out int b, int c = 5) and the given [1] the slots become 1, null, 5. A null
    /// takes the default too, and surplus values are dropped unless a params array gathers them.
    /// </summary>
    static object[] Arguments(ParameterInfo[] parameters, object[] given)
    {
        object[] arguments = new object[parameters.Length];
        int next = 0;
        foreach (ParameterInfo parameter in parameters.Where(p => !p.IsOut))
        {
            object value = next < given.Length ? given[next] : null;
            if (IsRest(parameter))
                value = ScriptValues.ToArray([.. given.Skip(next)], parameter.ParameterType.GetElementType(), parameter.Name);
            else if (value == null && parameter.HasDefaultValue) value = parameter.DefaultValue;
            else value = ScriptValues.To(value, TypeOf(parameter), parameter.Name);
            arguments[parameter.Position] = value;
            next++;
        }
        return arguments;
    }

    static int Distance(MethodBase method, object[] given)
    {
        int distance = 0, next = 0;
        foreach (ParameterInfo parameter in method.GetParameters().Where(p => !p.IsOut))
        {
            // The extra 1 lets an overload without a params array win when both fit equally well.
            if (IsRest(parameter))
                return distance + 1 + given.Skip(next).Sum(value => ScriptValues.Distance(value, parameter.ParameterType.GetElementType()));
            if (next < given.Length) distance += ScriptValues.Distance(given[next++], TypeOf(parameter));
            else distance += parameter.HasDefaultValue ? 0 : ScriptValues.Unfit / 2;
        }
        // Each value left over costs a full Unfit, a missing one without a default half of that.
        return distance + (given.Length - next) * ScriptValues.Unfit;
    }
}
