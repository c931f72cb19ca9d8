/*
 * Turns each assembly that holds record classes into Java sources below OutputFolder: one
 * registration class in the assembly's package, and one file for each record at the path of its
 * full Java name. S_GenerateCode passes the plain description of each assembly to S_gen_assembly,
 * which wraps the records as Java_Class objects, reports name clashes and saves the texts. Each
 * text is Head plus the result of S_GenRegister or of a JavaClassWriter. OutputFolder has to be
 * set first, or the run only logs and returns.
 */
using static CSUtils.Generators.Source;

namespace CSUtils.Generators;

/// <summary>Writes one complete Java class for each record class, and a registration for each assembly.</summary>
public static class We_GenerateCodeEditor13_java
{
    internal const string tag = "BinaryReader";
    const string ss_using = "\n\n\n" + Banner + "\n \n"
        + "import java_util.coo_util.*;\nimport java_util.coo_util.A_Attribute.*;\nimport java_util.WeProto.*;\n\nimport java.util.*;\n\n";

    /// <summary>The root of the Java sources, for all assemblies.</summary>
    public static string OutputFolder { get; set; }

    public static void S_GenerateCode(ECodeType codeType, WeAssembly[] assemblies)
    {
        if (!IsSet(OutputFolder, tag)) return;

        string root = Directory.CreateDirectory(OutputFolder).FullName;
        foreach ((int i, WeAssembly assembly) in assemblies.Index()) CLog.i(tag, $"程序集__{i}_____{assembly.o_savePath}__ ");
        // The filter stands before Index, so these numbers count only assemblies with records: if
        // the first and third of three hold some, they are logged here as 0 and 1, but above as 0
        // and 2.
        foreach ((int i, WeAssembly assembly) in assemblies.Where(each => each.o_classList.Count > 0).Index())
        {
            CLog.i(tag, $"程序集__{i}_____{assembly.o_savePath} ");
            S_gen_assembly(assembly.S_ToXml(), root);
        }
    }

    static void S_gen_assembly(Xml_Assembly assembly, string root)
    {
        Java_Class[] records = [.. assembly.o_classList.Select(xml => new Java_Class(xml))];
        // Namesakes lead to the same file path below, where the later text would replace the
        // earlier.
        foreach (var namesakes in records.GroupBy(record => record.FullName).Where(group => group.Count() > 1))
            CLog.Ee(tag,
                $"{string.Join(" and ", namesakes.Select(record => record.xml.o_fullName))} share the Java name {namesakes.Key}. Rename one.");
        string package = Java_Class.PackageOf(assembly.o_namespace), folder = $"{root}/{package.Replace('.', '/')}";
        CLog.i(tag, "生成路径....." + folder);
        // The registration names records by their simple names, so every record is imported,
        // whatever its package.
        Save(folder + "/WeProto_RegisterWeProto.java", Head(package, records.Select(record => record.FullName)) + S_GenRegister(records));
        foreach (Java_Class record in records)
        {
            var held = record.o_fields.Where(field => field.HoldsRecords)
                .Select(field => Java_Class.FullNameOf(field.xml.o_arraySubTypeName));
            Save($"{root}/{record.FullName.Replace('.', '/')}.java", Head(record.o_namespace, held) + new JavaClassWriter(record).Write());
        }
    }

    /// <summary>Records are imported, because behind the imports the class WeProto hides the package of that name.</summary>
    static string Head(string package, IEnumerable<string> records) =>
        $"package {package};\n{ss_using}{records.Distinct().Each(name => $"import {name};\n")}";

    /// <summary>
    /// Id expands to four comma-separated numbers and so fills four arguments of the emitted call.
    /// </summary>
    static string S_GenRegister(Java_Class[] records) => string.Concat(
        "public class WeProto_RegisterWeProto {\n",
        "\tpublic static void S_RegisterWeProtoType() {\n\n\n",
        $"\n\n\t\t//{TagList(records.Select(record => record.Tag))}\n\n",
        records.Each(record => $"\t\tWeProto.S_RegisterWeProtoType({record.Id},new {record.Name}(),{Quoted(record.Tag)},null);\n"),
        "\n\t}\n}\n\n\n\n\n\n");
}
