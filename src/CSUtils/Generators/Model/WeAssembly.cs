/*
 * Models one assembly by reflection for the generators. SetAssemblySavaPath comes before Init,
 * which looks the folder up, and RegisterType has to run for all assemblies before any Init,
 * because the kind of a field can depend on a codec. Init collects the exported record classes
 * that pass Claim, and S_ToXml turns them into plain data. The two registers are static and shared
 * by all instances; We_GenerateCode_Editor clears them when a run starts.
 */
using System.Reflection;
using System.Runtime.CompilerServices;

namespace CSUtils.Generators;

/// <summary>The record classes and codecs of one assembly. Within a run, the first class to claim an id or a tag keeps it.</summary>
public sealed class WeAssembly
{
    const string tag = "CAssembly";

    public static readonly Dictionary<CInt4, Type> o_byte4_register = [];
    public static readonly Dictionary<string, Type> o_tag_register = [];
    /// <summary>
    /// Keyed by the lower-case result of NameOf. Nothing clears it, so a folder stays set for later
    /// runs until it is set again.
    /// </summary>
    static readonly Dictionary<string, string> m_assemblySavaPathDic = [];

    public string o_name, o_namespace, o_savePath;
    public List<WeClass> o_classList = [];
    public readonly List<Type> weCustomTypeList = [];

    public static void SetAssemblySavaPath(string assemblyName, string folder)
    {
        string key = NameOf(assemblyName).ToLowerInvariant();
        m_assemblySavaPathDic[key] = Path.GetFullPath(folder);
        CLog.i(tag, $"设置程序集路径......{key}....{m_assemblySavaPathDic[key]}");
    }

    /// <summary>Empty when none was set.</summary>
    public static string GetAssemblySavePath(Assembly assembly, out string name, out string space)
    {
        name = NameOf(assembly.ManifestModule.ScopeName);
        space = assembly.GetName().Name.Replace('-', '_');
        string key = name.ToLowerInvariant();
        if (m_assemblySavaPathDic.TryGetValue(key, out string folder)) return folder;
        CLog.E(tag, $"程序集....{key}....保存路径不存在........");
        return "";
    }

    /// <summary>
    /// The ending goes first, or its dot would become an underscore too: "Game.Core.dll" gives
    /// "Game_Core".
    /// </summary>
    static string NameOf(string fileName) => fileName.Replace(".dll", "").Replace('.', '_');

    public void RegisterType(Assembly assembly)
    {
        foreach ((int position, Type type) in assembly.GetExportedTypes().Index())
        {
            if (!type.IsSubclassOf(typeof(IWeCustomType))) continue;
            weCustomTypeList.Add(type);
            try
            {
                // No constructor runs, so a codec needs none without parameters, but its field
                // initializers do not run either. A type that cannot be made, such as an abstract
                // one, is logged and the loop goes on; it stays in weCustomTypeList.
                var codec = (IWeCustomType)RuntimeHelpers.GetUninitializedObject(type);
                CLog.E(tag, $"自定义类型..______{position}________{type.FullName}");
                CBaseType.RegisterWeCustomType(codec);
            }
            catch (Exception e) { CLog.Ex(tag, "获取自定义对象  出错", e); }
        }
    }

    public void Init(Assembly assembly)
    {
        o_savePath = GetAssemblySavePath(assembly, out o_name, out o_namespace);
        Type[] types = assembly.GetExportedTypes();
        CLog.E(tag, $"初始化Assembly.........{assembly.FullName}.....{types.Length}.....{o_savePath}");
        foreach (Type type in types.Where(type => type.IsSubclassOf(typeof(WeProto))))
        {
            // Claim stands last because it records the id and tag: a class with a negative genType
            // must not take them.
            if (type.GetCustomAttributes<ATitle4>(true).FirstOrDefault() is { genType: >= 0 } title && Claim(type, title))
                o_classList.Add(new WeClass().Init(type, title, this));
        }
        // Sorted by ordinal comparison, so the output order depends on neither culture nor
        // reflection. Claims are already settled by then, in the order of the exported types.
        o_classList = [.. o_classList.OrderBy(each => each.title4.o_onlyId.orderId, StringComparer.Ordinal)];
    }

    /// <summary>
    /// Both look-ups come before either entry, so a class refused for its tag does not leave its id
    /// taken.
    /// </summary>
    static bool Claim(Type type, ATitle4 title)
    {
        if (o_byte4_register.TryGetValue(title.o_onlyId, out Type holder))
        {
            CLog.Ee(tag, $"WeProto.注册出错,CByte4重复___.{title.o_onlyId}.___.{type.FullName}..........{holder.FullName}");
            return false;
        }
        // Only a null tag is replaced by the full name, and before the look-up, so that this name
        // is checked for clashes too.
        if (title.o_tag == null) title.SetTag(type.FullName);
        if (o_tag_register.TryGetValue(title.o_tag, out holder))
        {
            CLog.Ee(tag, $"WeProto.注册出错,tag重复___.{title.o_tag}.___.{type.FullName}........重复程序集=={holder.Assembly.FullName}");
            return false;
        }
        // An id with a negative first number is not recorded, so several classes may share it;
        // their tags must still differ.
        if (title.o_onlyId.a >= 0) o_byte4_register[title.o_onlyId] = type;
        o_tag_register[title.o_tag] = type;
        return true;
    }

    public Xml_Assembly S_ToXml() => new(o_savePath, o_namespace, [.. o_classList.Select(each => each.S_ToXml())]);
    public override string ToString() => o_namespace;
}
