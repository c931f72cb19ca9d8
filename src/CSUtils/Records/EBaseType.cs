namespace CSUtils;

/// <summary>What kind of value a field or an element holds. The numbers stand in files.</summary>
public enum EBaseType
{
    e000_null = 0, e001_bool = 1, e002_sbyte = 2, e003_byte = 3, e004_short = 4, e005_ushort = 5, e006_int = 6, e007_uint = 7, e008_float = 8,
    e009_double = 9, e010_long = 10, e011_ulong = 11, e012_string = 12, e017_Enum = 17, e018_arr = 18, e019_arrArr = 19, e020_obj = 20,
    e021_WeProto = 21, e022_weCustomType = 22, e026_list = 26, e030_bytes = 30, e037_dic = 37, e040_T = 40, e041_struct = 41, e042_delegate = 42,
}

/// <summary>Finds the kind of a type, and the codecs of types that records don't know by themselves.</summary>
public static class CBaseType
{
    const string tag = "CBaseType";

    static readonly Dictionary<Type, EBaseType> kinds = new()
    {
        [typeof(bool)] = EBaseType.e001_bool,
        [typeof(sbyte)] = EBaseType.e002_sbyte,
        [typeof(byte)] = EBaseType.e003_byte,
        [typeof(short)] = EBaseType.e004_short,
        [typeof(ushort)] = EBaseType.e005_ushort,
        [typeof(int)] = EBaseType.e006_int,
        [typeof(uint)] = EBaseType.e007_uint,
        [typeof(float)] = EBaseType.e008_float,
        [typeof(double)] = EBaseType.e009_double,
        [typeof(long)] = EBaseType.e010_long,
        [typeof(ulong)] = EBaseType.e011_ulong,
        [typeof(string)] = EBaseType.e012_string,
        [typeof(byte[])] = EBaseType.e030_bytes,
    };
    static readonly Dictionary<string, IWeCustomType> codecs = new(StringComparer.OrdinalIgnoreCase);

    /// <summary>Under the full name of its type and its short names; a later codec replaces an earlier one.</summary>
    public static void RegisterWeCustomType(IWeCustomType codec)
    {
        if (codec?.o_customObj == null)
        {
            CLog.Ex(tag, "超级错误........" + codec);
            return;
        }
        foreach (string name in (codec.o_typeNameArr ?? []).Prepend(codec.o_type.FullName)) codecs[name] = codec;
    }

    public static IWeCustomType GetWeCustomObj(string typeName) => typeName == null ? null : codecs.GetValueOrDefault(typeName);

    internal static IWeCustomType CodecOf(Type type) =>
        GetWeCustomObj(type.FullName)
            ?? throw new NotSupportedException($"Records have no form for {type.FullName}; register a codec for it");

    public static EBaseType GetEType(Type type)
    {
        if (type == null)
        {
            CLog.Ex(tag, "type == null");
            return EBaseType.e020_obj;
        }
        if (type.IsAssignableTo(typeof(WeProto))) return EBaseType.e021_WeProto;
        if (type.IsEnum) return EBaseType.e017_Enum;
        if (type.IsAssignableTo(typeof(Delegate))) return EBaseType.e042_delegate;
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

    /// <summary>What an array or a list holds; null for others.</summary>
    internal static Type ItemType(Type type) =>
        type.IsArray ? type.GetElementType() : type.IsGenericType && type.GetGenericTypeDefinition() == typeof(List<>) ? type.GetGenericArguments()[0] : null;

    /// <summary>Elements of these kinds carry no mark for missing ones in binary files.</summary>
    public static bool IsSimpleType(EBaseType type) =>
        type is >= EBaseType.e001_bool and <= EBaseType.e012_string or EBaseType.e017_Enum or EBaseType.e030_bytes;
}
