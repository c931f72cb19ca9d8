using System.Reflection;

namespace CSUtils.Generators;

/// <summary>One stored field or property of a record class.</summary>
public sealed class EWeField
{
    public MemberInfo m_fieldInfo;
    public AField aField;
    public bool isPublic;
    /// <summary>What a new record holds; the type's zero when no record could be made.</summary>
    public object value;
    public Type o_fieldType;
    public EBaseType eFieldType;
    public string typeFullName;
    // Of the element; of the member itself when it has none.
    public Type o_fieldSubType;
    public EBaseType efieldSubType;
    public string subTypeFullName;

    internal string Name => m_fieldInfo.Name;
    internal int Index => aField.o_index;
    internal ATableShow Hints => aField.tableShow ?? new();

    public EWeField Init(MemberInfo member, AField attribute, object fresh)
    {
        StoredMember stored = new(member);
        attribute.Bind(stored, fresh);
        (m_fieldInfo, aField, o_fieldType, eFieldType) = (member, attribute, stored.Type, attribute.eFieldType);
        isPublic = member is not FieldInfo { IsPublic: false };
        value = fresh != null ? stored.GetValue(fresh) : o_fieldType.IsValueType ? Activator.CreateInstance(o_fieldType) : null;
        typeFullName = CBaseType.GetCSClassName(o_fieldType);
        o_fieldSubType = CBaseType.GetSubType(o_fieldType) ?? o_fieldType;
        efieldSubType = CBaseType.GetEType(o_fieldSubType);
        subTypeFullName = CBaseType.GetCSClassName(o_fieldSubType);
        return this;
    }

    public Xml_Field SetToXml()
    {
        // Descriptions name no element for generic types.
        bool hasElement = !o_fieldType.FullName.Contains("[[");
        return new(Name, o_fieldType.FullName, aField, eFieldType, hasElement ? o_fieldSubType.FullName : "null",
            hasElement ? efieldSubType : eFieldType);
    }

    public override string ToString() => m_fieldInfo.ToString();
}
