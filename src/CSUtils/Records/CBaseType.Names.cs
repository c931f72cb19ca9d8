using System.Text.RegularExpressions;

namespace CSUtils;

// The names of types, as tables and generated source spell them. Names are looked up in any case.
public static partial class CBaseType
{
    const string unknownType = "致命错误._________.未知的文本类型....";

    static readonly Dictionary<string, EBaseType> typeStr_ebaseTypeDic = new(StringComparer.OrdinalIgnoreCase);
    static readonly Dictionary<string, Type> typeStr_typeDic = new(StringComparer.OrdinalIgnoreCase);
    static readonly Dictionary<Type, string> type_typeStrDic = [];
    static readonly Dictionary<EBaseType, Type> ebaseType_typeDic = [];

    /// <summary>The source of a value type's default, by the type's full name.</summary>
    public static readonly Dictionary<string, string> _structTypeName_structDefValueDic = new()
    {
        ["bool"] = "false",
        ["StageEngine.Vector2"] = "new Vector2(0,0)",
        ["System.Numerics.Vector2"] = "new Vector2()",
        ["StageEngine.Vector3"] = "new Vector3(0,0,0)",
        ["System.Numerics.Vector3"] = "new Vector3()",
        ["StageEngine.Vector4"] = "new Vector4(0,0,0,0)",
        ["System.Numerics.Vector4"] = "new Vector4()",
    };

    static readonly Dictionary<string, string> typeName1_typeName2Dic = new()
    {
        ["System.Action"] = "Action",
        ["System.Func"] = "Func",
        ["System.Int32"] = "int",
        ["System.Single"] = "float",
        ["System.String"] = "string",
        ["System.Boolean"] = "bool",
        ["System.Object"] = "object",
        ["System.Int64"] = "long",
        ["System.UInt64"] = "ulong",
        ["System.Type"] = "Type",
        ["System.Byte"] = "byte",
        ["System.Collections.Generic.List"] = "List",
        ["System.Collections.Generic.Dictionary"] = "Dictionary",
    };

    static CBaseType()
    {
        RegisterWithArrays("bool", e001_bool, e001_boolArr, e001_boolArrArr, EBaseType.e001_bool);
        RegisterWithArrays("sbyte", e002_sbyte, e002_sbyteArr, e002_sbyteArrArr, EBaseType.e002_sbyte);
        RegisterWithArrays("byte", e003_byte, e003_byteArr, e003_byteArrArr, EBaseType.e003_byte);
        RegisterWithArrays("short", e004_short, e004_shortArr, e004_shortArrArr, EBaseType.e004_short);
        RegisterWithArrays("ushort", e005_ushort, e005_ushortArr, e005_ushortArrArr, EBaseType.e005_ushort);
        RegisterWithArrays("int", e006_int, e006_intArr, e006_intArrArr, EBaseType.e006_int);
        RegisterWithArrays("uint", e007_uint, e007_uintArr, e007_uintArrArr, EBaseType.e007_uint);
        RegisterWithArrays("float", e008_float, e008_floatArr, e008_floatArrArr, EBaseType.e008_float);
        RegisterWithArrays("double", e009_double, e009_doubleArr, e009_doubleArrArr, EBaseType.e009_double);
        RegisterWithArrays("long", e010_long, e010_longArr, e010_longArrArr, EBaseType.e010_long);
        RegisterWithArrays("ulong", e011_ulong, e011_ulongArr, e011_ulongArrArr, EBaseType.e011_ulong);
        RegisterWithArrays("string", e012_string, e012_stringArr, e012_stringArrArr, EBaseType.e012_string);
        RegisterWithArrays("str", e012_string, e012_stringArr, e012_stringArrArr, EBaseType.e012_string);
        foreach (string name in (string[])["c_int4", "int4", "cint4"]) RegisterArrays(name, e014_Int4Arr, e014_Int4ArrArr);
    }

    static void RegisterWithArrays(string name, Type type, Type array, Type arrays, EBaseType code)
    {
        RegisterTxtType(name, type, code);
        RegisterArrays(name, array, arrays);
    }

    static void RegisterArrays(string name, Type array, Type arrays)
    {
        RegisterTxtType(name + "[]", array, array == e003_byteArr ? EBaseType.e030_bytes : EBaseType.e018_arr);
        RegisterTxtType(name + "[][]", arrays, EBaseType.e019_arrArr);
    }

    public static void RegisterTxtType(Type type, EBaseType code) => RegisterTxtType(type.Name, type, code);

    /// <summary>Under this name and the type's full name. The last one registered stands for its type and its code.</summary>
    public static void RegisterTxtType(string typeStr, Type type, EBaseType code)
    {
        type_typeStrDic[type] = typeStr.ToLowerInvariant();
        typeStr_typeDic[typeStr] = typeStr_typeDic[type.FullName] = ebaseType_typeDic[code] = type;
        typeStr_ebaseTypeDic[typeStr] = typeStr_ebaseTypeDic[type.FullName] = kinds[type] = code;
    }

    public static void AddWeType(WeProto weObj) => typeStr_typeDic[weObj.GetType().FullName] = weObj.GetType();

    public static EBaseType GetStrEType(string typeStr)
    {
        if (typeStr == null)
        {
            CLog.Ex(tag, "超级错误....参数为null.");
            return EBaseType.e020_obj;
        }
        if (typeStr_ebaseTypeDic.TryGetValue(typeStr, out EBaseType code)) return code;
        if (typeStr.Contains("[][]")) return EBaseType.e019_arrArr;
        if (typeStr.ToLowerInvariant().Split('[', StringSplitOptions.RemoveEmptyEntries) is [string head, _, ..])
            return head.Contains("list`1") ? EBaseType.e026_list : head.Contains("dictionary`2") ? EBaseType.e037_dic : EBaseType.e018_arr;
        bool isRecord = CBaseType_WeProtoExtend.GetType(typeStr)?.IsSubclassOf(type_WeProto) == true;
        return isRecord ? EBaseType.e021_WeProto : EBaseType.e020_obj;
    }

    public static Type GetTypeList(EBaseType code) => ebaseType_typeDic.GetValueOrDefault(code, type_Object);

    public static string GetTypeStr(EBaseType code)
    {
        if (ebaseType_typeDic.TryGetValue(code, out Type type)) return type.FullName.ToLowerInvariant();
        CLog.E(tag, $"{unknownType}.-->{code}");
        return null;
    }

    public static string GetTypeStr(Type type) => type_typeStrDic.GetValueOrDefault(type) ?? (type.IsEnum ? "int" : type.FullName);

    public static Type GetStrType(string typeStr)
    {
        Type found = null;
        if (!string.IsNullOrEmpty(typeStr) && !typeStr_typeDic.TryGetValue(typeStr, out found))
            found = typeStr.EndsWith("[]") ? TypeStr_GetTypeArr(typeStr, EBaseType.e020_obj) : CBaseType_WeProtoExtend.GetType(typeStr);
        if (found == null) CLog.E(tag, unknownType + typeStr);
        return found;
    }

    /// <summary>The element that the name holds, as an array where the code asks for one; null for an unknown element.</summary>
    public static Type TypeStr_GetTypeArr(string typeStr, EBaseType code)
    {
        if (code == EBaseType.e020_obj) code = GetStrEType(typeStr);
        string name = typeStr.Replace("[", "").Replace("]", "");
        Type element = typeStr_typeDic.GetValueOrDefault(name) ?? CBaseType_WeProtoExtend.GetType(name);
        return code switch
        {
            EBaseType.e019_arrArr => element?.MakeArrayType().MakeArrayType(),
            EBaseType.e018_arr => element?.MakeArrayType(),
            _ => element,
        };
    }

    /// <summary>The type as source names it; simplified, with the language's own words for the commonest types.</summary>
    public static string GetCSClassName(Type type, bool isSimplify = true)
    {
        string name = type.ToString().Replace('+', '.');
        name = Regex.Replace(name, @"`\d+\[", "<");
        name = Regex.Replace(name, @"(?<![\[,])\]", ">");
        // Whole names only: System.TypeCode is not the Type followed by Code.
        return isSimplify ? Regex.Replace(name, @"[\w.]+", word => typeName1_typeName2Dic.GetValueOrDefault(word.Value, word.Value)) : name;
    }

    /// <summary>The name of a generic type whose argument is generic too.</summary>
    public static string GetFFClassName0(Type type)
    {
        string text = type.ToString(), module = type.Assembly.FullName;
        if (!text.Contains("]]")) return text;
        string name = text.Replace(module, "").Replace("`1[[", "<").Replace(", ]]", ">");
        CLog.i(tag, $"{module}\n{text}\n{name}");
        return name;
    }

    /// <summary>The call with which generated source converts a simple value; null for other kinds.</summary>
    public static string GetConvert(EBaseType code) =>
        code is EBaseType.e001_bool or >= EBaseType.e003_byte and <= EBaseType.e012_string ? "Convert.To" + GetTypeList(code).Name : null;

    public static void test_GetDictionarySubType() => LogArguments(typeof(List<Dictionary<string, List<int>>>), "");

    static void LogArguments(Type type, string indent)
    {
        foreach (var (position, argument) in type.GetGenericArguments().Index())
        {
            CLog.i(tag, $"{indent}{position}...{argument.Name}");
            LogArguments(argument, indent + "______");
        }
    }
}
