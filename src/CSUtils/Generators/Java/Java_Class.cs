/*
 * Gives a described record class and its fields their Java names and types. Java_Class derives
 * package and class names through static helpers, and Java_Field uses the same NameOf for fields
 * that hold records, so references match declarations. The type texts are computed on request,
 * with the element type worked out first and built into that of the container.
 */
using static CSUtils.EBaseType;

namespace CSUtils.Generators;

/// <summary>A record class as a Java class; a nested one stands beside the others of its namespace.</summary>
sealed class Java_Class(Xml_Class xml) : DescribedClass(xml)
{
    public readonly string Name = NameOf(xml.o_fullName), FullName = FullNameOf(xml.o_fullName), o_namespace = PackageOf(xml.o_namespace);
    public readonly Java_Field[] o_fields = [.. xml.o_fields.Select(field => new Java_Field(field))];

    /// <summary>
    /// Null or empty gives WeProto.dto alone, and empty steps are dropped, so A..B and A.B share a
    /// package.
    /// </summary>
    public static string PackageOf(string space) =>
        "WeProto.dto" + (space ?? "").Split('.', StringSplitOptions.RemoveEmptyEntries).Each(step => "." + Source.Identifier(step));

    public static string NameOf(string fullName) => Source.Identifier(Source.Split(fullName).Name);
    public static string FullNameOf(string fullName) => $"{PackageOf(Source.Split(fullName).Space)}.{NameOf(fullName)}";
}

sealed class Java_Field(Xml_Field xml) : DescribedField(xml)
{
    /// <summary>
    /// Parameters and locals of the generated methods. A name newly used there belongs in this
    /// list, or a field of that name would be hidden.
    /// </summary>
    static readonly string[] Variables =
    [
        "a", "b", "i", "index", "list", "obj", "obj0", "fieldIndex", "isGet", "isAddExplain", "ssb", "sss", "sss0",
        "binaryWriter", "binaryReader", "startPosition", "endPosition", "uintObjDic",
    ];

    /// <summary>Its name within methods. A field named like one of their variables would be hidden by it, and its value lost.</summary>
    public string Own => Variables.Contains(Name) ? "this." + Name : Name;
    public string o_arraySubTypeName => S_getTypeName(ElementKind, xml.o_arraySubTypeName, null);
    public string o_typeFullName => S_getTypeName(Kind, xml.o_typeFullName, o_arraySubTypeName);

    /// <summary>
    /// Number types are boxed because the generated writer calls shortValue() and intValue() on
    /// them. A ushort needs Integer, as 65535 exceeds Short's 32767. An int element gives Integer[]
    /// for an array and List&lt;Integer[]&gt; for an array of arrays.
    /// </summary>
    static string S_getTypeName(EBaseType kind, string typeName, string element) => kind switch
    {
        e001_bool => "Boolean",
        e002_sbyte or e003_byte => "Byte",
        e004_short => "Short",
        e005_ushort or e006_int or e017_Enum => "Integer",
        e007_uint or e010_long or e011_ulong => "Long",
        e008_float => "Float",
        e009_double => "Double",
        e012_string => "String",
        e018_arr => element + "[]",
        e019_arrArr => $"List<{element}[]>",
        e020_obj => "错误的obj类型",
        e021_WeProto => Java_Class.NameOf(typeName),
        e026_list => $"List<{typeName}>",
        e037_dic => "错误的类型Map",
        _ => "",
    };
}
