using System.Reflection;

namespace StageEngine;

/// <summary>A call that a template bound to an event by the method's name.</summary>
[TemplateField]
public sealed class TemplateBinding
{
    public Component Target;
    public string Method;
    /// <summary>Handed over in place of the event's value when the template names one.</summary>
    public object Argument;
    Delegate call;

    /// <summary>A public method, or one marked for templates, with at most one parameter.</summary>
    public static MethodInfo Find(Type type, string name)
    {
        for (; type != null && type != typeof(Component); type = type.BaseType)
            foreach (var method in type.GetMethods(
                BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly))
                if (method.Name == name
                    && method.GetParameters().Length < 2
                    && (method.IsPublic || method.IsDefined(typeof(TemplateFieldAttribute))))
                    return method;
        return null;
    }

    public void Invoke() => Invoke<object>(null);

    public void Invoke<T>(T value)
    {
        if (!Target.IsAlive()) return;
        // A copy of the template has this binding with another target.
        if (call == null || !ReferenceEquals(call.Target, Target)) call = MakeCall();

        if (call is Action plain) plain();
        else if (Argument == null && call is Action<T> typed) typed(value);
        else call.Method.Invoke(Target, BindingFlags.DoNotWrapExceptions, null, [Argument ?? value], null);
    }

    Delegate MakeCall()
    {
        var method = Find(Target.GetType(), Method);
        var parameters = method.GetParameters().Select(p => p.ParameterType).Append(method.ReturnType).ToArray();
        return method.CreateDelegate(System.Linq.Expressions.Expression.GetDelegateType(parameters), Target);
    }
}
