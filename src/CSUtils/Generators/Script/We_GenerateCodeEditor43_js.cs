/*
 * Writes the record classes of all assemblies into one JavaScript file, replacing its content.
 * S_GenerateCode joins three parts in an order the script needs, since it runs from top to bottom:
 * the namespace objects, the classes from ScriptClassWriter that are assigned into them, and the
 * registrations that construct those classes.
 */
namespace CSUtils.Generators;

/// <summary>Writes all record classes into one script: namespaces, prototypes, field tables and the registration.</summary>
public static class We_GenerateCodeEditor43_js
{
    internal const string tag = "We_GenerateCodeEditor43_js";

    /// <summary>Its folder must exist.</summary>
    public static string OutputFile { get; set; }

    public static void S_GenerateCode(ECodeType codeType, WeAssembly[] assemblies)
    {
        if (!Source.IsSet(OutputFile, tag)) return;

        // Assemblies without records are dropped first, so no namespace object is emitted for
        // them.
        WeAssembly[] filled = [.. assemblies.Where(assembly => assembly.o_classList.Count > 0)];
        string classes = filled.SelectMany(assembly => assembly.o_classList).Each(record => new ScriptClassWriter(record).Write());
        File.WriteAllText(OutputFile, S_gen_namespace(filled) + classes + S_Gen_RegisterWeObj(filled));
        CLog.i(tag, "js.生成完成......." + OutputFile);
    }

    /// <summary>The shorter first, so that each parent stands before its children.</summary>
    static string S_gen_namespace(WeAssembly[] assemblies) => assemblies
        .Select(assembly => assembly.o_namespace.Split('.'))
        .SelectMany(steps => steps.Select((_, last) => string.Join('.', steps[..(last + 1)])))
        .Distinct()
        .OrderBy(prefix => prefix.Length)
        .Each(prefix => $"{(prefix.Contains('.') ? "" : "let ")}{prefix} = {{}}\n");

    static string S_Gen_RegisterWeObj(WeAssembly[] assemblies) =>
        "\n\n\n" + assemblies.Each(assembly => assembly.o_classList.Each(Registration) + "\n") + "\n\n\n";

    /// <summary>
    /// The key is the same text that the prototype returns as m_typeId. The output does not declare
    /// WeProtoDic, so it must exist before the script runs.
    /// </summary>
    static string Registration(WeClass record) =>
        $"WeProtoDic[\"{record.title4.o_onlyId}\"] = new {record.weAssembly.o_namespace}.{record.weObjType.Name}();\n";
}
