using System.Reflection;
using System.Runtime.Loader;
using System.Security.Cryptography;
using CSUtils;
using StageEngine;
using StgUtils;

namespace CSAppScripts;

/// <summary>
/// Runs compiled modules that came with the bundles. They run as the app's own code does, so only those are loaded
/// that were signed for the key in the package.
/// </summary>
public sealed class StgHotFixManage : StgSingleton<StgHotFixManage>
{
    const string tag = "StgHotFixManage", KeyFile = "/hotfix.pem";
    const BindingFlags Callable =
        BindingFlags.InvokeMethod | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DoNotWrapExceptions;

    /// <summary>Called at the start, before any module is loaded.</summary>
    public static Action<AssemblyLoadContext> onRegister;

    AssemblyLoadContext appdomain;

    static StgHotFixManage() => FrameLoop.Beginning += () => onRegister = null;

    public void StartRun()
    {
        if (appdomain != null) return;
        appdomain = new AssemblyLoadContext(tag);
        onRegister?.Invoke(appdomain);
        ABLoadCfg settings = new();
        settings.LoadData("");
        foreach (string name in settings.hoxfix_dllNameArr)
        {
            try { Load(name); }
            catch (Exception e) { CLog.Ex(tag, $"The module {name} was not loaded", e); }
        }
        // Each module that failed is in the log already.
        if (appdomain.Assemblies.Any()) Invoke("StgHotFixMain", "Init", null);
    }

    void Load(string name)
    {
        byte[] Read(string ending) => File.ReadAllBytes(SafePath.In(Platform.DataFolder + "/AssetBundles/ui_cfg", name + ending));
        (byte[] code, byte[] symbols) = (Read(".ui"), Read(".ad"));
        if (code.Length == 0)
        {
            CLog.E(tag, $"The module {name} is empty.");
            return;
        }
        // Never from the settings: the service can change those.
        using ECDsa key = ECDsa.Create();
        key.ImportFromPem(File.ReadAllText(Platform.PackagedFolder + KeyFile));
        byte[] signed = [.. code, .. symbols];
        if (!key.VerifyData(signed, Read(".sig"), HashAlgorithmName.SHA256, DSASignatureFormat.Rfc3279DerSequence))
            throw new CryptographicException("Its signature does not fit.");

        (code, symbols) = FLog.RegisterCrossBinding(code, symbols);
        appdomain.LoadFromStream(new MemoryStream(code), new MemoryStream(symbols));
    }

    /// <summary>Calls a method of a module's class; a static one when there is no instance.</summary>
    public object Invoke(string classFullName, string method, object instance, params object[] p)
    {
        string call = $"{classFullName}....{method}....{instance}...{string.Join(",_", p ?? [])}";
        if (appdomain == null)
        {
            CLog.E(tag, "热更新代码调用失败..." + call);
            return null;
        }
        CLog.i(tag, "调用热更新代码..." + call);
        Type type = appdomain.Assemblies.SelectMany(module => module.GetTypes()).FirstOrDefault(t => t.FullName == classFullName)
            ?? throw new TypeLoadException($"No module has a class {classFullName}.");
        // What a class inherits from the app is not the module's to offer.
        BindingFlags kind = BindingFlags.DeclaredOnly | (instance == null ? BindingFlags.Static : BindingFlags.Instance);
        return type.InvokeMember(method, Callable | kind, null, instance, p);
    }

    /// <summary>The component of exactly this class on the host's own object.</summary>
    public Component GetComponent(Type type)
    {
        List<Component> all = [];
        Object.GetAll(all);
        return all.Find(component => component.GetType() == type);
    }
}
