extern alias Cecil;

using System.Diagnostics;
using System.Reflection;
using CSUtils;
using Cecil::Mono.Cecil;
using StageEngine;

namespace CSAppScripts;

/// <summary>
/// Where hot-fix modules add and look for components: on an object that is gone they get nothing, and the log tells from where.
/// </summary>
public static class ModuleComponents
{
    const string tag = nameof(StgHotFixManage);

    /// <summary>The method here that takes the place of <see cref="SceneObject"/>'s own; null for any other call.</summary>
    internal static GenericInstanceMethod InPlaceOf(GenericInstanceMethod called, ModuleDefinition module)
    {
        if (called.DeclaringType.FullName != typeof(SceneObject).FullName || called.Parameters.Count > 0) return null;
        MethodInfo handler = typeof(ModuleComponents).GetMethod(called.Name, BindingFlags.Public | BindingFlags.Static);
        if (handler == null) return null;
        GenericInstanceMethod made = new(module.ImportReference(handler));
        foreach (TypeReference type in called.GenericArguments) made.GenericArguments.Add(type);
        return made;
    }

    public static T Add<T>(SceneObject instance) where T : Component => IsThere(instance, "AddComponent") ? instance.Add<T>() : null;
    public static T Get<T>(SceneObject instance) where T : class => IsThere(instance, "GetComponent") ? instance.Get<T>() : null;

    static bool IsThere(SceneObject instance, string call)
    {
        if (instance != null) return true;
        CLog.Ex(tag, $"超级错误...{call}()..instance == null\n{new StackTrace(2, true)}");
        return false;
    }
}
