/*
 * Writes two C# files for an assembly that has record classes or custom types: a registration
 * class and the completed partial classes. GenerateCode picks the folder and the two switches,
 * _GenRegister builds the first file, and one CSharpClassWriter per record appends to the text of
 * the second. Both files start with the same head of using lines.
 */
using System.Text;
using static CSUtils.Generators.Source;

namespace CSUtils.Generators;

/// <summary>Completes partial record classes with members that need no reflection, and writes each assembly's registration.</summary>
public static class We_GenerateCodeEditor12_cs
{
    internal const string tag = "We_GenerateCodeEditor12_cs";
    /// <summary>
    /// The generated code uses short names such as Action, so these using lines must stand ahead of
    /// the namespace block that follows them.
    /// </summary>
    const string usingHeadStr = "\n\n\n\n\n" + Banner + "\n\n\n"
        + "using System;\nusing System.Linq;\nusing System.Collections;\nusing System.Collections.Generic;\n//using System.IO;\n"
        + "using System.Text;\n//using CSUtils.CS;\nusing CSUtils;\nusing CSUtils.WeProtoCore;\n\n";

    /// <summary>
    /// Either name list may be null. Their entries are compared with the namespace after its dots
    /// became underscores, so Game.Data must be listed as Game_Data.
    /// </summary>
    public static void GenerateCode(ECodeType codeType, WeAssembly[] assemblies, string[] initRegisterIgnoreArr, string[] ilRuntimeArr)
    {
        foreach (WeAssembly assembly in assemblies.Where(each => each.o_classList.Count + each.weCustomTypeList.Count > 0))
        {
            // A missing folder is logged and the work goes on; an empty path is logged here too,
            // then skipped before Path.GetFullPath, which would throw on it.
            if (!Directory.Exists(assembly.o_savePath)) CLog.E(tag, $"路径错误...............{assembly.o_namespace}....{assembly.o_savePath}");
            if (string.IsNullOrEmpty(assembly.o_savePath)) continue;

            string folder = Path.GetFullPath(assembly.o_savePath) + "/AutoGenCode", name = assembly.o_namespace.Replace('.', '_');
            bool isHot = ilRuntimeArr?.Contains(name) == true, isMuted = isHot || initRegisterIgnoreArr?.Contains(name) == true;
            CFile.WriteAllText($"{folder}/RegisterWeProto_{assembly.o_namespace}.cs", _GenRegister(assembly, name, isMuted, isHot));

            StringBuilder text = new(usingHeadStr);
            foreach (WeClass record in assembly.o_classList) new CSharpClassWriter(record, text).Write(codeType);
            CFile.WriteAllText($"{folder}/WeProto_{assembly.o_namespace}_Assistant.cs", text.ToString());
        }
    }

    /// <summary>
    /// A muted assembly gets its ModuleInitializer line commented out, so its registration runs
    /// only when called. A hot one is also muted and registers a second time through
    /// ILWeProtoUtils. Records with an empty tag are not registered, and abstract codecs are left
    /// out because new cannot create them.
    /// </summary>
    static string _GenRegister(WeAssembly assembly, string name, bool isMuted, bool isHot) => string.Concat(
        usingHeadStr,
        "namespace AutoCodeWeProto {\n",
        $"\tpublic class Register_{name} {{\n",
        "\t\t#if NET\n",
        $"\t\t{(isMuted ? "//" : "")}[System.Runtime.CompilerServices.ModuleInitializer]\n",
        "\t\t#endif\n",
        "\t\tpublic static void RegisterWeProtoType(){\n",
        "\t\t    RegisterWeProtoType(WeProto.RegisterWeProtoType);\n",
        isHot ? "\t\t    RegisterWeProtoType(ILWeProtoUtils.RegisterWeProtoType);\n" : "",
        "\t\t}\n\n\n",
        "\t\tpublic static void RegisterWeProtoType(Action<int, int, int, int, WeProto, string, object> onRegisterWeProtoType){\n\n\n",
        $"\t\t\tCLog.i(\"AutoCodeWeProto\", \"WeProto数据类型注册..........Register_{name}\" );\n\n",
        $"\n\n\t\t\t//{TagList(assembly.o_classList.Select(record => record.title4.o_tag))}\n\n",
        assembly.o_classList.Where(record => record.title4.o_tag != "").Each(Registration),
        "\n\n\n",
        assembly.weCustomTypeList.Where(codec => !codec.IsAbstract)
            .Each(codec => $"\t\t\tCBaseType.RegisterWeCustomType(new {Dotted(codec)}());\n"),
        "\n\n\t\t}\n\t}\n}\n\n\n\n\n\n");

    /// <summary>
    /// The id must print as four comma-separated numbers, since they fill the four leading int
    /// parameters of the callback.
    /// </summary>
    static string Registration(WeClass record)
    {
        ATitle4 title = record.title4;
        string link = title.linkType == null ? "null" : $"new {Dotted(title.linkType)}()";
        return $"\t\t\tonRegisterWeProtoType({title.o_onlyId.ToString(",")}, new {Dotted(record.weObjType)}(), {Quoted(title.o_tag)}, {link});\n";
    }
}
