using static CSUtils.EBaseType;

namespace CSUtils.Generators;

/// <summary>A record class as a C++ class, in the namespace and the folder of its assembly.</summary>
sealed class Cpp_Class(Xml_Assembly parent, Xml_Class xml) : DescribedClass(xml)
{
    public readonly string Name = Source.Identifier(xml.o_name), Namespace = parent.o_namespace.Replace(".", "::");
    public readonly Cpp_Field[] o_fields = [.. xml.o_fields.Select(field => new Cpp_Field(field))];

    public string FullName => $"{Namespace}::{Name}";
    /// <summary>Of its two files, without the extension.</summary>
    public string Path => $"{parent.o_namespace}/{Name}";
}

sealed class Cpp_Field(Xml_Field xml) : DescribedField(xml)
{
    /// <summary>Only numbers, flags and texts become members; the other lines are comments.</summary>
    public string o_typeName => Kind switch
    {
        >= e001_bool and <= e011_ulong => Kind.ToString()[5..],
        e012_string => "char*",
        e017_Enum => "//int",
        >= e018_arr and <= e021_WeProto or e026_list or e037_dic => "//bool",
        _ => "",
    };
}
