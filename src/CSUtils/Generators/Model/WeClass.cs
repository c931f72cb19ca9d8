/*
 * Describes one record class for the generators: its type, title, assembly and stored members.
 * Init fills the description and enters it in a static dictionary, where S_Find looks it up by
 * type. S_ToXml gives the plain form for C, C++ and Java, while the script writer reads the object
 * itself.
 */
namespace CSUtils.Generators;

/// <summary>One record class, with its stored members in the order of their indexes.</summary>
public sealed class WeClass
{
    const string tag = "WeClass";

    static readonly Dictionary<Type, WeClass> weObjType_weClassDic = [];

    public WeAssembly weAssembly;
    public Type weObjType;
    public ATitle4 title4;
    public EWeField[] weFieldArr;

    /// <summary>The order of field tables: layer by layer.</summary>
    internal EWeField[] FieldsByLayer => [.. weFieldArr.OrderBy(each => each.aField.Place)];

    public WeClass Init(Type type, ATitle4 title, WeAssembly assembly)
    {
        weObjType_weClassDic[type] = this;
        (weAssembly, weObjType, title4) = (assembly, type, title);
        object fresh = null;
        // Fails for an abstract class or one without a parameterless constructor. fresh then stays
        // null, and EWeField.Init takes the zero of each type as the default.
        try { fresh = Activator.CreateInstance(type); }
        catch (Exception) { CLog.Ex(tag, "没有无参构造方法......." + type.FullName); }

        weFieldArr = [.. StoredMember.Of(type)
            .Select(each => new EWeField().Init(each.Member.Info, each.Field, fresh))
            .OrderBy(each => each.Index)];
        // Clashes are only reported and all the fields stay; the index labels the cases of
        // generated switches, so it has to be unique.
        foreach (var shared in weFieldArr.GroupBy(each => each.Index).Where(group => group.Count() > 1))
            CLog.Ee(tag,
                $"{type.FullName} uses the field index {shared.Key} more than once: {string.Join(", ", shared.Select(each => each.Name))}");
        return this;
    }

    /// <summary>Takes the descriptions from a record's own field table, where it has them.</summary>
    public void FixNullFields(WeProto record)
    {
        foreach (EWeField field in weFieldArr)
            if (record.GetWeFieldDic().TryGetValue(field.Index, out WeField own)) field.aField = own.aField;
    }

    public static WeClass S_Find(Type type)
    {
        // A miss models the whole assembly of the type, with the usual claims. The type can still
        // be absent afterwards, for example when its genType is negative or its tag is taken, so
        // callers must expect null.
        if (!weObjType_weClassDic.ContainsKey(type)) new WeAssembly().Init(type.Assembly);
        if (weObjType_weClassDic.TryGetValue(type, out WeClass found)) return found;
        CLog.E(tag, $"错误.无法获取注册类型.......{type.FullName}.....CClass...");
        return null;
    }

    public Xml_Class S_ToXml() => new(
        weObjType.Name, weObjType.FullName, weObjType.Namespace,
        title4.o_objId, title4.linkType?.FullName ?? "", title4.genType, title4.o_tag, title4.o_onlyId,
        weObjType.BaseType.Name, CBaseType.GetCSClassName(weObjType.BaseType), [.. weFieldArr.Select(field => field.SetToXml())]);

    public override string ToString() => weObjType.FullName;
}
