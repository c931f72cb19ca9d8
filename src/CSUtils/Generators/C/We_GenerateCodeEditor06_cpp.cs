/*
 * Turns each record class into a C++ header and source file, plus a registration pair that passes
 * one instance of each class to the run-time. S_GenerateCode has the folder emptied, groups the
 * classes by assembly, and writes the registration and then the records. S_GenHead declares what
 * S_GenClass defines, so a method added to one needs its twin in the other.
 */
using static CSUtils.EBaseType;
using static CSUtils.Generators.Source;

namespace CSUtils.Generators;

/// <summary>Writes each record class as a C++ skeleton: layout, identity, creation and clearing, but no serialisation.</summary>
public static class We_GenerateCodeEditor06_cpp
{
    const string tag = "We_GenerateCodeEditor06_cpp", e_BataBase = "WeProto::WeProto";
    const string ss_using0 = "#include <stdio.h>\n#include <iostream>\n\n#include ?../@WeProto.h?\n#include ?../@WeProtoTools.h?\n"
        + "#include ?../../@coo_util/CByte4.h?\n#include ?../../@coo_util/CInt4.h?\n#include ?../../@coo_util/A_Attribute.h?\n\n"
        + "using namespace std;\n";

    /// <summary>Made anew by each run. The run-time's headers lie one and two folders above it.</summary>
    public static string OutputFolder { get; set; }

    public static void S_GenerateCode(ECodeType codeType, WeAssembly[] assemblies)
    {
        if (NativeOutput.Open(OutputFolder, tag) is not { } output) return;

        // Arrays, since the groups are walked twice, for the registration and for the files; a
        // lazy query would build the records anew each time.
        Cpp_Class[][] groups = [.. NativeOutput.Describe(assemblies, tag)
            .Select(assembly => assembly.o_classList.Select(xml => new Cpp_Class(assembly, xml)).ToArray())];
        S_GenRegister(groups, output);
        foreach (Cpp_Class record in groups.SelectMany(group => group))
        {
            output.Write(record.Path + ".h", S_GenHead(record));
            output.Write(record.Path + ".cpp", S_GenClass(record, record.Name));
        }
    }

    static void S_GenRegister(Cpp_Class[][] groups, NativeOutput output)
    {
        output.Write(NativeOutput.RegisterHeader,
            "#pragma once",
            NativeOutput.Includes(ss_using0, ""),
            "namespace WeProto {\r\n\tclass WeProto_Register {\r\n\tpublic:\r\n\t\tstatic void S_RegisterWeProtoType();\r\n\t};\r\n}");
        // The generated new needs complete classes, so the record headers come first. The function
        // stands inside the namespace WeProto, so a class is named in full, as in My::Data::Item.
        output.Write("WeProto_Register.cpp",
            NativeOutput.RegisterIncludes(groups.Select(group => group.Select(record => record.Path))),
            "namespace WeProto {\r\n\tvoid WeProto_Register::S_RegisterWeProtoType(){\n\n",
            groups.Each(group =>
                $"\r\n\r\n\t\t//{TagList(group.Select(record => record.Tag))}\r\n\r\n"
                + group.Each(record =>
                    $"\t\t{e_BataBase}::S_RegisterWeProtoType({record.Id},new {record.FullName}(),{Quoted(record.Tag)},NULL);\r\n")),
            "\r\n\t}\r\n}");
    }

    /// <summary>
    /// A type name that starts with // turns the member into a comment: an array field called items
    /// is written as //bool items; and takes no room in the class. A dotted namespace such as
    /// My.Data opens as My::Data, a form that needs C++17.
    /// </summary>
    static string S_GenHead(Cpp_Class record) => string.Concat(
        "#pragma once",
        NativeOutput.Includes(ss_using0, "../"),
        $"namespace {record.Namespace} {{\r\n",
        $"\tclass {record.Name}:public {e_BataBase} {{\r\n",
        "\n\tpublic:\r\n",
        "\t\tcpp_util::CInt4* m_typeId();// { get { return m_TypeId; } }\r\n",
        $"\t\tstatic cpp_util::CInt4* m_TypeId;// = cpp_util::CInt4::Get({record.Id});\r\n",
        "\t\tconst char* m_typeTag();// { get { return m_TypeTag; } }\r\n",
        $"\t\tstatic const char* m_TypeTag;// = {Quoted(record.Tag)};\r\n",
        record.o_fields.Each(field => $"\t\t{field.o_typeName} {field.Name};\r\n"),
        $"\t\t{e_BataBase}*S_GetNewObj();\r\n",
        $"\t\t{e_BataBase}*S_GetClassObjs(int &len);\r\n",
        "\t\tA_Field *S_GetWeFields(int &len);\r\n",
        "\n\tprotected:\r\n",
        "\t\tvoid ClearData();\r\n\t\tvoid ClearData0();\r\n\t\tvoid SerializeData();\r\n\t\tvoid DeSerializationData();\r\n",
        "\n\tprivate:\r\n",
        "\n\t};\r\n}");

    /// <summary>
    /// The header only declares the two static members and shows their values in comments, so they
    /// have to be defined here, where they get those values. The resets of the fields go into
    /// ClearData0, not into ClearData.
    /// </summary>
    static string S_GenClass(Cpp_Class record, string name) => string.Concat(
        $"\n\n#include \"{name}.h\"\r\n\r\n",
        $"namespace {record.Namespace} {{\r\n\r\n",
        $"\tcpp_util::CInt4* {name}::m_TypeId = cpp_util::CInt4::Get({record.Id});\r\n",
        $"\tcpp_util::CInt4* {name}::m_typeId(){{return m_TypeId;  }}\r\n",
        $"\tconst char* {name}::m_TypeTag = {Quoted(record.Tag)};\r\n",
        $"\tconst char* {name}::m_typeTag() {{  return m_TypeTag; }}\r\n",
        $"\r\n\t{e_BataBase}* {name}::S_GetNewObj() {{\n\t\treturn new {name}();\n\t}}\r\n",
        $"\r\n\tvoid {name}::ClearData0() {{\r\n",
        record.o_fields.Each(Reset),
        "\t}\r\n",
        $"\tvoid {name}::ClearData(){{}}\r\n",
        $"\t{e_BataBase}* {name}::S_GetClassObjs(int &len){{ return NULL; }}\r\n",
        $"\tA_Field * {name}::S_GetWeFields(int &len){{ return NULL; }}\r\n",
        $"\tvoid {name}::SerializeData(){{}}\r\n",
        $"\tvoid {name}::DeSerializationData(){{}}\r\n",
        "}");

    /// <summary>
    /// Enums, arrays, records, lists and dictionaries give no line: Cpp_Field has made their
    /// members comments, and an assignment would not compile.
    /// </summary>
    static string Reset(Cpp_Field field) => field.Kind switch
    {
        e001_bool => $"\t\t{field.Name} = false;\n",
        >= e003_byte and <= e011_ulong => $"\t\t{field.Name} = 0;\n",
        e012_string => $"\t\t{field.Name} = NULL;// \"\";\n",
        _ => "",
    };
}
