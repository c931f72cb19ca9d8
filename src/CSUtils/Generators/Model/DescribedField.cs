namespace CSUtils.Generators;

/// <summary>A field as the templates of C, C++ and Java need it; each language adds its type.</summary>
abstract class DescribedField(Xml_Field xml)
{
    public readonly Xml_Field xml = xml;
    public readonly string Name = Source.Identifier(xml.o_name);

    public int Index => xml.AField.o_index;
    public EBaseType Kind => xml.e_fieldType;
    public EBaseType ElementKind => xml.o_arraySubType;
    /// <summary>A record, or arrays of records.</summary>
    public bool HoldsRecords => ElementKind == EBaseType.e021_WeProto;
    public string Label => xml.AField.chineseName;
    public string Explanation => xml.AField.chineseExplain;
}

abstract class DescribedClass(Xml_Class xml)
{
    public readonly Xml_Class xml = xml;

    public string Tag => xml.a_title4_tag;
    /// <summary>The four numbers, as arguments.</summary>
    public string Id => xml.a_title4_onlyId.ToString(",");
}
