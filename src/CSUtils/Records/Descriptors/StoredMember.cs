using System.Reflection;

namespace CSUtils;

/// <summary>A field or a property of a record.</summary>
sealed class StoredMember(MemberInfo info)
{
    public MemberInfo Info => info;
    public Type Type => info is FieldInfo stored ? stored.FieldType : ((PropertyInfo)info).PropertyType;

    /// <summary>Those that carry an <see cref="AField"/>, in the order of field tables and files.</summary>
    public static IEnumerable<(StoredMember Member, AField Field)> Of(Type type) =>
        from member in type.GetMembers(BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic)
        let attribute = member is FieldInfo or PropertyInfo ? member.GetCustomAttribute<AField>() : null
        where attribute != null
        orderby attribute.Place, member.MetadataToken
        select (new StoredMember(member), attribute);

    public object GetValue(object record) => info is FieldInfo field ? field.GetValue(record) : ((PropertyInfo)info).GetValue(record);

    public void SetValue(object record, object value)
    {
        if (info is FieldInfo field) field.SetValue(record, value);
        else ((PropertyInfo)info).SetValue(record, value);
    }
}
