using System.Reflection;

namespace CSUtils;

/// <summary>
/// Runs a static method by name. The names must be the program's or its tools' own, never from the network or a download.
/// </summary>
public static class CAssembly
{
    /// <summary>The loaded modules by file name, such as CSUtils.dll. Modules load late, so it is never kept.</summary>
    public static Dictionary<string, Assembly> assemblyDic =>
        AppDomain.CurrentDomain.GetAssemblies()
            .DistinctBy(module => module.GetName().Name)
            .ToDictionary(module => module.GetName().Name + ".dll");

    public static void LoadAssembly_RunFuc(string assemblyName, string className, string funName, params object[] paramsArr)
    {
        CLog.i("", $"调用并运行方法......{assemblyName}..{className}.{funName} ( )");
        if (!assemblyDic.TryGetValue(assemblyName, out Assembly module))
        {
            CLog.E("", "程序集不存在....." + assemblyName);
            return;
        }
        if (module.GetType(className) is not { } type)
        {
            CLog.E("", $"类型不存在.....{assemblyName}..{className}");
            return;
        }
        try { type.InvokeMember(funName, BindingFlags.InvokeMethod | BindingFlags.Public | BindingFlags.Static, null, null, paramsArr); }
        catch (Exception e) { CLog.Ex("", $"运行错误.....{assemblyName}..{className}.{funName}()", e.InnerException ?? e); }
    }
}
