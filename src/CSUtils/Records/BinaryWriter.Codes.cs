namespace CSUtils.Records;

// For callers that describe values by their codes, and want to know where each began.
public sealed partial class BinaryWriter
{
    BinaryWriter Mark(out int startPos)
    {
        startPos = offect;
        return this;
    }

    public void Write(bool value, out int startPos) => Mark(out startPos).Write(value);
    public void Write(char value, out int startPos) => Mark(out startPos).Write(value);
    public void Write(byte value, out int startPos) => Mark(out startPos).Write(value);
    public void Write(short value, out int startPos) => Mark(out startPos).Write(value);
    public void Write(ushort value, out int startPos) => Mark(out startPos).Write(value);
    public void Write(int value, out int startPos) => Mark(out startPos).Write(value);
    public void Write(uint value, out int startPos) => Mark(out startPos).Write(value);
    public void Write(long value, out int startPos) => Mark(out startPos).Write(value);
    public void Write(ulong value, out int startPos) => Mark(out startPos).Write(value);
    public void Write(float value, out int startPos) => Mark(out startPos).Write(value);
    public void Write(double value, out int startPos) => Mark(out startPos).Write(value);
    public void Write(string value, out int startPos) => Mark(out startPos).Write(value);
    public void Write(byte[] value, out int startPos) => Mark(out startPos).Write(value);
    public void Write(CInt4 value, out int startPos) => Mark(out startPos).Write(value);

    /// <param name="typeStr">Names the codec; when empty, the value's own type does.</param>
    public void WriteObj(object value, EBaseType code, out int startPos, string typeStr = "")
    {
        startPos = offect;
        if (CBaseType.IsComposite(code)) CLog.Ex(tag, "---数组不能直接调用这个方法4");
        else WriteObj(value, CBaseType.StoredType(code, string.IsNullOrEmpty(typeStr) ? value?.GetType().FullName : typeStr));
    }

    /// <param name="isSimple">No item can be missing, so none has a mark in front.</param>
    public void WriteArr(Array items, EBaseType code, out int startPos, string typeStr, bool isSimple) =>
        Mark(out startPos).WriteItems(items, CBaseType.StoredType(code, typeStr), false, isSimple);

    public void WriteArrArr(Array rows, EBaseType code, out int startPos, string typeStr, bool isSimple) =>
        Mark(out startPos).WriteItems(rows, CBaseType.StoredType(code, typeStr).MakeArrayType(), true, isSimple);

    /// <summary>For developers: logs each value, one of every width, that is read back as it was written.</summary>
    public static void test_002()
    {
        object[] values = [true, (byte)200, (short)-2, (ushort)65000, -3, 4000000000u, 1.5f, 0.1, long.MinValue, ulong.MaxValue, "音乐"];
        var writer = new BinaryWriter();
        foreach (object value in values) writer.WriteObj(value, value.GetType());
        var reader = new BinaryReader(writer.ToBytes());
        foreach (object value in values)
            if (value.Equals(reader.ReadObj(value.GetType(), null))) CLog.i(tag, $"{value.GetType().Name}={value}");
    }
}
