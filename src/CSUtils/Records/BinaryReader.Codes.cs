/*
 * Lets callers read values by an EBaseType code instead of a Type, and reports the position at
 * which each value began. The plain reads note offect through Mark and then call the method
 * without the out parameter. The generic ones turn the code into a Type with CBaseType.StoredType,
 * use the common ReadObj or ReadItems, and cast the boxed results to T with As.
 */
namespace CSUtils.Records;

// For callers that describe values by their codes, and want to know where each began.
public sealed partial class BinaryReader
{
    /// <summary>
    /// Returns the reader so that the position is taken before the chained read moves it.
    /// </summary>
    BinaryReader Mark(out int startPos)
    {
        startPos = offect;
        return this;
    }

    public bool ReadBoolean(out int startPos) => Mark(out startPos).ReadBoolean();
    public char ReadChar(out int startPos) => Mark(out startPos).ReadChar();
    public byte ReadByte(out int startPos) => Mark(out startPos).ReadByte();
    public short ReadInt16(out int startPos) => Mark(out startPos).ReadInt16();
    public ushort ReadUInt16(out int startPos) => Mark(out startPos).ReadUInt16();
    public int ReadInt32(out int startPos) => Mark(out startPos).ReadInt32();
    public uint ReadUInt32(out int startPos) => Mark(out startPos).ReadUInt32();
    public long ReadInt64(out int startPos) => Mark(out startPos).ReadInt64();
    public ulong ReadUInt64(out int startPos) => Mark(out startPos).ReadUInt64();
    public float ReadFloat(out int startPos) => Mark(out startPos).ReadFloat();
    public double ReadDouble(out int startPos) => Mark(out startPos).ReadDouble();
    public string ReadString(out int startPos) => Mark(out startPos).ReadString();
    public byte[] ReadBytes(out int startPos) => Mark(out startPos).ReadBytes();
    public CInt4 ReadCInt4(out int startPos) => Mark(out startPos).ReadCInt4();

    /// <summary>
    /// Reinterprets bits the caller already has and doesn't touch the buffer: 0x3F800000 gives 1.0.
    /// </summary>
    public static float ReadFloat(int bits) => BitConverter.Int32BitsToSingle(bits);
    public static double ReadDouble(long bits) => BitConverter.Int64BitsToDouble(bits);

    /// <param name="typeStr">Names the codec.</param>
    public T ReadObj<T>(EBaseType code, Dictionary<int, WeProto> records, out int startPos, string typeStr = "")
    {
        startPos = offect;
        // T must match the type read, since unboxing a short as int throws; enum values arrive as
        // int.
        if (!CBaseType.IsComposite(code)) return As<T>(ReadObj(CBaseType.StoredType(code, typeStr), records));
        CLog.Ex(tag, "---数组不能直接调用这个方法10");
        return default;
    }

    public T[] ReadArr<T>(EBaseType code, Dictionary<int, WeProto> records, out int startPos, string typeStr, bool isSimple) =>
        Array.ConvertAll(Mark(out startPos).ReadItems(CBaseType.StoredType(code, typeStr), false, records, isSimple), As<T>);

    public T[][] ReadArrArr<T>(EBaseType code, Dictionary<int, WeProto> records, out int startPos, string typeStr, bool isSimple)
    {
        // ReadItems expects the type of a row here and takes the element type from it, hence
        // MakeArrayType.
        object[] rows = Mark(out startPos).ReadItems(CBaseType.StoredType(code, typeStr).MakeArrayType(), true, records, isSimple);
        return Array.ConvertAll(rows, row => row == null ? null : Array.ConvertAll((object[])row, As<T>));
    }

    /// <summary>A code doesn't say which enumeration is meant, so its values come as numbers.</summary>
    static T As<T>(object value) => value == null ? default : (T)(value is Enum ? Convert.ToInt32(value) : value);
}
