using System.Collections;
using System.Collections.Concurrent;
using System.Globalization;
using System.Reflection;

namespace CSUtils;

/// <summary>
/// Base of the records that are stored in files, as text or as bytes, together with all records they hold. A type carries
/// an <see cref="ATitle4"/>, its stored fields an <see cref="AField"/>, and it is registered before the first file is read.
/// </summary>
public abstract partial class WeProto
{
    const string tag = "WeProto";

    /// <summary>Its number within the file that it was read from or last written to.</summary>
    public int m__serializeId { get; set; } = NoNumber;
    const int NoNumber = -1;
    /// <summary>What a reference to this record says; 0 leads nowhere.</summary>
    internal int ReferenceId => Math.Max(0, m__serializeId);
    public virtual CInt4 m__typeId => GetTitle4()?.o_onlyId;
    public virtual string m__typeTag => GetTitle4()?.o_tag;

    // What the attributes of each type say, read once.
    static readonly ConcurrentDictionary<Type, ATitle4> titles = new();
    static readonly ConcurrentDictionary<Type, AField[]> fields = new();
    // Generated members fill these two; without them the attributes do.
    protected Dictionary<int, WeField> __fieldIndex_fieldDic => field ??= [];
    protected Dictionary<string, WeField> __fieldName_fieldDic => field ??= [];

    public virtual ATitle4 GetTitle4() => titles.GetOrAdd(GetType(), static (type, asker) =>
    {
        var title = type.GetCustomAttribute<ATitle4>();
        title?.weObj = asker;
        return title;
    }, this);

    public void SetSerializableId(int id) => m__serializeId = id;

    /// <summary>Gives the usual table hints to the fields that have none.</summary>
    public virtual void GetTableShowData()
    {
        foreach (AField field in GetAFieldArr()) field.tableShow ??= new(field, EFieldShowType.e03_canModiry, "0", "100", null, 0, "");
    }

    public AField[] GetAFieldArr()
    {
        if (fields.TryGetValue(GetType(), out AField[] known)) return known;
        WeProto fresh = GetNewObj();
        List<AField> found = [];
        foreach ((StoredMember member, AField field) in StoredMember.Of(GetType()))
        {
            field.Bind(member, fresh);
            found.Add(field);
        }
        return fields[GetType()] = [.. found];
    }

    public virtual Dictionary<int, WeField> GetWeFieldDic()
    {
        if (__fieldIndex_fieldDic.Count > 0) return __fieldIndex_fieldDic;
        foreach (AField field in GetAFieldArr())
            __fieldIndex_fieldDic.Add(field.o_index, __fieldName_fieldDic[field.fieldName] = new WeField(this, field));
        return __fieldIndex_fieldDic;
    }

    public WeField[] GetWeFieldArr() => [.. GetWeFieldDic().Values];

    /// <summary>By its declared name, or by that name in lower case.</summary>
    public WeField GetWeField(string name)
    {
        if (string.IsNullOrEmpty(name)) return null;
        GetWeFieldDic();
        return __fieldName_fieldDic.GetValueOrDefault(name) ?? __fieldName_fieldDic.GetValueOrDefault(name.ToLowerInvariant());
    }

    public virtual WeProto GetNewObj() => (WeProto)Activator.CreateInstance(GetType());
    /// <summary>Before the record is written: puts run-time values into stored fields.</summary>
    public virtual void SerializeData() { }
    /// <summary>After all records were read: rebuilds run-time values.</summary>
    public virtual void DeSerializationData() { }

    public void Clear()
    {
        ClearData();
        ClearData0();
    }

    /// <summary>Drops run-time values.</summary>
    public virtual void ClearData() { }
    protected virtual void ClearData0() => InitData();

    /// <summary>Gives every stored field its initial value.</summary>
    public virtual void InitData()
    {
        WeProto fresh = GetNewObj();
        foreach (AField field in GetAFieldArr()) field.member.SetValue(this, field.member.GetValue(fresh));
    }

    /// <summary>The records that this one holds, in the order of its fields' indexes.</summary>
    public virtual WeProto[] GetClassObjArr()
    {
        List<WeProto> held = [];
        void Add(object value)
        {
            if (value is WeProto record) held.Add(record);
            else if (value is IList items) foreach (object item in items) Add(item);
        }
        foreach (AField field in GetAFieldArr().OrderBy(each => each.o_index))
            if (field.eFieldType == EBaseType.e021_WeProto || field.eFieldSubType == EBaseType.e021_WeProto)
                Add(field.member.GetValue(this));
        return [.. held];
    }

    /// <summary>An index that the record doesn't have reads as 0 and ignores writes. Arrays are copied in.</summary>
    public virtual object this[int index]
    {
        get => GetWeFieldDic().TryGetValue(index, out WeField field) ? field.aField.member.GetValue(this) : 0;
        set
        {
            if (!GetWeFieldDic().TryGetValue(index, out WeField field)) return;
            try { field.aField.member.SetValue(this, Fit(value, field.aField.fieldType)); }
            catch (Exception e) when (e is InvalidCastException or FormatException or OverflowException or ArgumentException)
            {
                CLog.Ex(GetType().Name, $"设置数据错误......field={field}.....value={value}", e);
            }
        }
    }

    /// <summary>Writing takes a path through held records too: "defStartPos.rootData".</summary>
    public object this[string name]
    {
        get => GetWeField(name)?.value;
        set
        {
            WeProto owner = this;
            string[] steps = name.Split('.', StringSplitOptions.TrimEntries);
            foreach (string step in steps[..^1])
            {
                owner = owner[step] as WeProto;
                if (owner == null) return;
            }
            if (owner.GetWeField(steps[^1]) is { } field) field.value = value;
        }
    }

    /// <summary>Readers and copies hand a list over as an array, and a generated indexer takes only the list itself.</summary>
    internal void Store(AField field, object value) =>
        this[field.o_index] = field.eFieldType == EBaseType.e026_list && value is object[]? Fit(value, field.fieldType) : value;

    static object Fit(object value, Type type)
    {
        if (value == null) return type.IsValueType ? throw new InvalidCastException($"{type.Name} can't be missing") : null;
        if (CBaseType.ItemType(type) is { } element)
        {
            if (value is not ICollection items) throw new InvalidCastException($"{value.GetType().Name} is no collection");
            Array copy = Array.CreateInstance(element, items.Count);
            int i = 0;
            foreach (object item in items) copy.SetValue(item == null ? null : Fit(item, element), i++);
            return type.IsArray ? copy : Activator.CreateInstance(type, copy);
        }
        if (type.IsInstanceOfType(value)) return value;
        return type.IsEnum ? Enum.ToObject(type, value) : Convert.ChangeType(value, type, CultureInfo.InvariantCulture);
    }

    // The registry

    static readonly Dictionary<CInt4, WeProto> m_onlyType_WeProtoDic = [];
    static readonly Dictionary<string, WeProto> m_tag_WeProtoDic = [];
    static readonly Dictionary<Type, string> m_type_tagDic = [];
    static readonly Dictionary<string, object> m_tag_linkObjDic = [];
    public static event Action<WeProto, object> onRegisterEvent;

    public static int m_onlyType_WeProtoDicCount => m_onlyType_WeProtoDic.Count;

    /// <summary>The numbers are those of the prototype; its own id counts. Ids that begin below zero are found by tag only.</summary>
    public static void RegisterWeProtoType(int aa, int bb, int cc, int dd, WeProto weObj, string weTag, object linkObj = null)
    {
        if (weObj.m__typeId.isNull() || string.IsNullOrEmpty(weTag))
        {
            CLog.E(weTag,
                $"WeProto.注册出错,{(weObj.m__typeId.isNull() ? "类型" : "tag")}==null___.{weObj.m__typeId}.___.{weObj.GetType().FullName}..........");
            return;
        }
        onRegisterEvent?.Invoke(weObj, linkObj);
        CBaseType.AddWeType(weObj);
        CBaseType_WeProtoExtend.AddAssembly(weObj.GetType().Assembly);
        m_tag_WeProtoDic[weTag] = weObj;
        m_tag_linkObjDic[weTag] = linkObj;
        m_type_tagDic[weObj.GetType()] = weTag;
        if (weObj.m__typeId.a >= 0) m_onlyType_WeProtoDic[weObj.m__typeId] = weObj;
    }

    /// <summary>Under the id and the tag of its title.</summary>
    public static void Register<T>() where T : WeProto, new() => Register(RegisterWeProtoType, new T());

    /// <summary>Hands each prototype to a registrar's callback, with the id and the tag of its title.</summary>
    public static void Register(Action<int, int, int, int, WeProto, string, object> register, params WeProto[] prototypes)
    {
        foreach (WeProto prototype in prototypes)
        {
            CInt4 id = prototype.m__typeId;
            register(id.a, id.b, id.c, id.d, prototype, prototype.m__typeTag, null);
        }
    }

    public static WeProto GetWeProtoObj(CInt4 typeId, bool isNewObj)
    {
        if (typeId == null || m_onlyType_WeProtoDic.Count == 0) return null;
        if (m_onlyType_WeProtoDic.TryGetValue(typeId, out WeProto prototype)) return isNewObj ? prototype.GetNewObj() : prototype;
        CLog.E(tag, $"We注册表.不存在dataType......{typeId}");
        return null;
    }

    public static WeProto GetWeProtoObj(string weTag, bool isNewObj) =>
        weTag == null || m_onlyType_WeProtoDic.Count == 0 || !m_tag_WeProtoDic.TryGetValue(weTag, out WeProto prototype) ? null
            : isNewObj ? prototype.GetNewObj() : prototype;

    public static WeProto GetNewObj(Type type) => GetWeProtoObj(GetDataTag(type), true);

    public static string GetDataTag(Type type)
    {
        if (m_type_tagDic.TryGetValue(type, out string found)) return found;
        CLog.E(tag, "We注册表.不存在dataType......" + type.FullName);
        return null;
    }

    public static WeProto[] FindRegisterTypeB(int bb) => [.. m_onlyType_WeProtoDic.Values.Where(prototype => prototype.m__typeId.b == bb)];

    public static void ForeachWeDic(Action<WeProto, string, object> visit)
    {
        foreach (WeProto prototype in m_onlyType_WeProtoDic.Values.ToArray())
            if (m_tag_linkObjDic.TryGetValue(prototype.m__typeTag ?? "", out object linkObj))
                visit?.Invoke(prototype, prototype.m__typeTag, linkObj);
            else CLog.E(tag, "WeProto.注册出错,___" + prototype.m__typeTag);
    }

    // The graph

    /// <summary>A record, or an array of them, with all they hold, each once and with a number of its own.</summary>
    public static List<WeProto> RecursionGenAllWeObj(object obj, Type[] ignoreTypeArr, out bool weObjIsArr, bool isResetId)
    {
        List<WeProto> found = [];
        HashSet<WeProto> seen = new(ReferenceEqualityComparer.Instance);
        weObjIsArr = obj is Array;
        if (obj is Array roots) foreach (WeProto root in roots.OfType<WeProto>()) Collect(root);
        else Collect((WeProto)obj);

        // Records from several files may share numbers; references would lead to the wrong one.
        if (isResetId || found.DistinctBy(record => record.m__serializeId).Count() < found.Count)
            for (int i = 0; i < found.Count; i++) found[i].m__serializeId = i + 1;
        return found;

        void Collect(WeProto record)
        {
            if (record == null)
            {
                CLog.W(tag, "数据对象==null");
                return;
            }
            if (ignoreTypeArr != null && Array.Find(ignoreTypeArr, type => type.IsInstanceOfType(record)) is { } ignored)
            {
                CLog.E(tag, $"无法序列化的类型..........data={record.GetType().FullName}..........ignoreType={ignored.FullName}");
                // Its number of an earlier file may be another record's in this one.
                record.m__serializeId = NoNumber;
                return;
            }
            if (!seen.Add(record)) return;
            record.SerializeData();
            found.Add(record);
            if (record.m__serializeId < 0) record.m__serializeId = found.Count;
            foreach (WeProto held in record.GetClassObjArr()) Collect(held);
        }
    }

    // Copies

    public WeProto CloneAndCopy()
    {
        WeProto copy = GetNewObj();
        CopyTo(copy);
        return copy;
    }

    /// <summary>Into a record of the same type: held records and arrays are copied too, other objects shared.</summary>
    /// <param name="isCopyNull">Missing arrays and records replace those of the target.</param>
    /// <param name="isTempInitValue">Takes the values as the last binary file gave them.</param>
    public void CopyTo(WeProto targetWeObj, bool isCopyNull = false, bool isTempInitValue = false) =>
        CopyTo(targetWeObj, isCopyNull, isTempInitValue, new(ReferenceEqualityComparer.Instance));

    void CopyTo(WeProto target, bool isCopyNull, bool isTempInitValue, Dictionary<WeProto, WeProto> copies)
    {
        if (target == null || target == this) return;
        copies[this] = target;
        foreach (AField field in GetAFieldArr())
        {
            object value = isTempInitValue ? GetWeFieldDic()[field.o_index].tempInitValue : field.member.GetValue(this);
            if (value == null
                && !isCopyNull
                && field.eFieldType is EBaseType.e018_arr or EBaseType.e019_arrArr or EBaseType.e026_list or EBaseType.e021_WeProto)
                continue;
            target.Store(field, Copy(value));
        }
        target.DeSerializationData();

        object Copy(object value)
        {
            if (value is IList items and not byte[]) return items.Cast<object>().Select(Copy).ToArray();
            if (value is not WeProto record) return value;
            if (copies.TryGetValue(record, out WeProto known)) return known;
            WeProto copy = record.GetNewObj();
            record.CopyTo(copy, isCopyNull, isTempInitValue, copies);
            return copy;
        }
    }
}
