namespace CSUtils.Generators;

// The model as plain data, from which the C, C++ and Java generators work.

public sealed record Xml_Assembly(string o_savePath, string o_namespace, Xml_Class[] o_classList);

public sealed record Xml_Class(
    string o_name, string o_fullName, string o_namespace,
    ulong a_title4_objId, string a_title4_linkTypeFullName, int a_title4_genType, string a_title4_tag, CInt4 a_title4_onlyId,
    string BaseTypeName, string BaseTypeFullName, Xml_Field[] o_fields);

public sealed record Xml_Field(
    string o_name, string o_typeFullName, AField AField, EBaseType e_fieldType, string o_arraySubTypeName, EBaseType o_arraySubType);
