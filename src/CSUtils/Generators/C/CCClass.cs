using static CSUtils.EBaseType;

namespace CSUtils.Generators;

/// <summary>A record class as a C structure.</summary>
sealed class CCClass(Xml_Class xml) : DescribedClass(xml)
{
    /// <summary>By full name: the classes of this run and of earlier ones.</summary>
    public static readonly Dictionary<string, CCClass> o_dic = [];

    public readonly string o_FullName = StructName(xml.o_fullName), o_namespace = FolderName(xml.o_fullName);
    public readonly CCField[] o_fields = [.. xml.o_fields.Select(field => new CCField(field))];

    /// <summary>Of its two files, without the extension.</summary>
    public string Path => $"{o_namespace}/{o_FullName}";

    /// <summary>The class's own name loses every capital C.</summary>
    public static string StructName(string fullName) =>
        FolderName(fullName) + "_" + Source.Identifier(Source.Split(fullName).Name.Replace("C", ""));

    static string FolderName(string fullName) =>
        Source.Split(fullName).Space is [_, ..] space ? Source.Identifier(space.Replace('.', '_')) : "Global";
}

sealed class CCField(Xml_Field xml) : DescribedField(xml)
{
    public string o_原始类型 => xml.o_typeFullName.Replace("C", "").Replace('.', '_');
    public string HeldStruct => HoldsRecords ? CCClass.StructName(xml.o_arraySubTypeName) : null;

    public string o_typeName => Kind switch
    {
        e001_bool => "cp_bool",
        e007_uint => "cp_uint",
        e011_ulong => "cp_ulong",
        >= e002_sbyte and <= e010_long => Kind.ToString()[5..],
        e012_string => "char*",
        e017_Enum => "int",
        e018_arr => "Array*",
        e019_arrArr => "ArrayArray*",
        e020_obj => "//obj",
        e021_WeProto => $"struct {HeldStruct}*",
        e026_list => "void*",
        e037_dic => "//dic",
        _ => "",
    };
}
