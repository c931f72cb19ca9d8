namespace CSUtils;

// The types that have names from the start, each with its arrays.
public static partial class CBaseType
{
    public static readonly Type type_Object = typeof(object), type_WeProto = typeof(WeProto), type_delegate = typeof(Delegate);
    public static readonly Type e001_bool = typeof(bool), e001_boolArr = typeof(bool[]), e001_boolArrArr = typeof(bool[][]);
    public static readonly Type e002_sbyte = typeof(sbyte), e002_sbyteArr = typeof(sbyte[]), e002_sbyteArrArr = typeof(sbyte[][]);
    public static readonly Type e003_byte = typeof(byte), e003_byteArr = typeof(byte[]), e003_byteArrArr = typeof(byte[][]);
    public static readonly Type e004_short = typeof(short), e004_shortArr = typeof(short[]), e004_shortArrArr = typeof(short[][]);
    public static readonly Type e005_ushort = typeof(ushort), e005_ushortArr = typeof(ushort[]), e005_ushortArrArr = typeof(ushort[][]);
    public static readonly Type e006_int = typeof(int), e006_intArr = typeof(int[]), e006_intArrArr = typeof(int[][]);
    public static readonly Type e007_uint = typeof(uint), e007_uintArr = typeof(uint[]), e007_uintArrArr = typeof(uint[][]);
    public static readonly Type e008_float = typeof(float), e008_floatArr = typeof(float[]), e008_floatArrArr = typeof(float[][]);
    public static readonly Type e009_double = typeof(double), e009_doubleArr = typeof(double[]), e009_doubleArrArr = typeof(double[][]);
    public static readonly Type e010_long = typeof(long), e010_longArr = typeof(long[]), e010_longArrArr = typeof(long[][]);
    public static readonly Type e011_ulong = typeof(ulong), e011_ulongArr = typeof(ulong[]), e011_ulongArrArr = typeof(ulong[][]);
    public static readonly Type e012_string = typeof(string), e012_stringArr = typeof(string[]), e012_stringArrArr = typeof(string[][]);
    public static readonly Type e014_Int4 = typeof(CInt4), e014_Int4Arr = typeof(CInt4[]), e014_Int4ArrArr = typeof(CInt4[][]);
}
