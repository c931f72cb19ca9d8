namespace CSUtils;

/// <summary>Finds the kind of a type, and the codecs of types that records don't know by themselves.</summary>
public static partial class CBaseType
{
    const string tag = "CBaseType";

    static readonly Dictionary<Type, EBaseType> kinds = [];
    static readonly Dictionary<string, IWeCustomType> codecs = new(StringComparer.OrdinalIgnoreCase);

    /// <summary>Under the full name of its type and its short names; a later codec replaces an earlier one.</summary>
    public static void RegisterWeCustomType(IWeCustomType codec)
    {
        if (codec?.o_customObj == null)
        {
            CLog.Ex(tag, "超级错误........" + codec);
            return;
        }
        foreach (string name in (codec.o_typeNameArr ?? []).Prepend(codec.o_type.FullName))
        {
            codecs[name] = codec;
            typeStr_ebaseTypeDic[name] = EBaseType.e022_weCustomType;
            typeStr_typeDic[name] = codec.o_type;
            type_typeStrDic[codec.o_type] = name;
        }
    }

    public static IWeCustomType GetWeCustomObj(string typeName) => typeName == null ? null : codecs.GetValueOrDefault(typeName);

    internal static IWeCustomType CodecOf(Type type) =>
        GetWeCustomObj(type.FullName)
            ?? throw new NotSupportedException($"Records have no form for {type.FullName}; register a codec for it");

    /// <summary>A type whose values are stored as the code says; the name counts for values with a codec only.</summary>
    internal static Type StoredType(EBaseType code, string typeStr) => code switch
    {
        // All enumerations are stored alike.
        EBaseType.e017_Enum => typeof(EBaseType),
        EBaseType.e021_WeProto => typeof(WeProto),
        EBaseType.e022_weCustomType => GetWeCustomObj(typeStr)?.o_type
            ?? throw new NotSupportedException("超级错误....无法获取自定义类型......" + typeStr),
        _ => IsSimpleType(code) ? GetTypeList(code) : typeof(object),
    };

    /// <summary>Kinds that the calls for one value don't take.</summary>
    internal static bool IsComposite(EBaseType code) =>
        code is EBaseType.e018_arr or EBaseType.e019_arrArr or EBaseType.e020_obj or EBaseType.e026_list or EBaseType.e037_dic;

    public static EBaseType GetEType(Type type)
    {
        if (type == null)
        {
            CLog.Ex(tag, "type == null");
            return EBaseType.e020_obj;
        }
        if (type.IsByRef) type = type.GetElementType();
        if (type.IsAssignableTo(typeof(WeProto))) return EBaseType.e021_WeProto;
        if (type.IsEnum) return EBaseType.e017_Enum;
        if (type.IsAssignableTo(type_delegate)) return EBaseType.e042_delegate;
        if (type.FullName == null) return EBaseType.e040_T;
        if (kinds.TryGetValue(type, out EBaseType kind)) return kind;
        if (GetWeCustomObj(type.FullName) != null) return EBaseType.e022_weCustomType;
        if (type.IsArray) return type.GetElementType().IsArray ? EBaseType.e019_arrArr : EBaseType.e018_arr;
        if (type.IsGenericType)
        {
            Type open = type.GetGenericTypeDefinition();
            return open == typeof(List<>) ? EBaseType.e026_list : open == typeof(Dictionary<,>) ? EBaseType.e037_dic : EBaseType.e018_arr;
        }
        return type.IsValueType ? EBaseType.e041_struct : EBaseType.e020_obj;
    }

    /// <summary>The innermost element of arrays, the element of a list, the key of a dictionary; null for others.</summary>
    public static Type GetSubType(Type type)
    {
        if (!type.IsArray) return type.IsGenericType ? type.GetGenericArguments()[0] : null;
        while (type.IsArray) type = type.GetElementType();
        return type;
    }

    public static void GetSubEType(Type fieldType, EBaseType eFieldType, out Type subType, out EBaseType eSubType)
    {
        subType = GetSubType(fieldType);
        eSubType = subType == null ? EBaseType.e000_null : GetEType(subType);
    }

    /// <summary>Null for kinds other than numbers, texts, enumerations and records.</summary>
    public static Array GetArrObj(EBaseType subType, int length) =>
        ElementOf(subType) is { } type ? Array.CreateInstance(type, length) : null;

    public static Array GetArrArrObj(EBaseType subType, int length) =>
        ElementOf(subType) is { } type ? Array.CreateInstance(type.MakeArrayType(), length) : null;

    static Type ElementOf(EBaseType code) => code switch
    {
        >= EBaseType.e001_bool and <= EBaseType.e012_string => GetTypeList(code),
        EBaseType.e017_Enum => typeof(Enum),
        EBaseType.e021_WeProto => typeof(WeProto),
        _ => null,
    };

    /// <summary>What an array or a list holds; null for others.</summary>
    internal static Type ItemType(Type type) =>
        type.IsArray ? type.GetElementType()
        : type.IsGenericType && type.GetGenericTypeDefinition() == typeof(List<>) ? type.GetGenericArguments()[0]
        : null;

    /// <summary>Elements of these kinds carry no mark for missing ones in binary files.</summary>
    public static bool IsSimpleType(EBaseType type) =>
        type is >= EBaseType.e001_bool and <= EBaseType.e012_string or EBaseType.e017_Enum or EBaseType.e030_bytes;
}
