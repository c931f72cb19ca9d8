/*
 * Reads big-endian values, collections and whole records from a byte array, moving offect forward
 * with each call. ReadWeProto takes index bytes up to a given end, finds the field for each, reads
 * its value by the declared type and logs the bytes it took. Take checks the bounds for every
 * read, and ReadCount checks counts before anything is allocated. The caller supplies the
 * dictionary that turns stored ids into records.
 */
using System.Buffers.Binary;
using System.Text;

namespace CSUtils.Records;

/// <summary>Reads what a <see cref="BinaryWriter"/> wrote. Damaged bytes end in an exception, never in a large allocation.</summary>
public sealed partial class BinaryReader(byte[] buf)
{
    const string tag = "BinaryReader";

    public int offect;

    ReadOnlySpan<byte> Take(int count)
    {
        // Subtracting avoids the overflow that offect + count could have with a damaged count; a
        // negative count is refused as well.
        if (count < 0 || count > buf.Length - offect)
            throw new EndOfStreamException($"The record data ends at byte {buf.Length}, {count} more were expected at {offect}");
        offect += count;
        return buf.AsSpan(offect - count, count);
    }

    /// <summary>A number of items that take at least so many bytes each.</summary>
    public int ReadCount(int itemSize)
    {
        int count = ReadInt32();
        if (count < 0 || (long)count * itemSize > buf.Length - offect)
            throw new InvalidDataException($"{count} items can't follow byte {offect} of {buf.Length}");
        return count;
    }

    public byte ReadByte() => Take(1)[0];
    public bool ReadBoolean() => ReadByte() == 1;
    /// <summary>
    /// A char is a single byte here, so only codes 0 to 255 can come back.
    /// </summary>
    public char ReadChar() => (char)ReadByte();
    public short ReadInt16() => BinaryPrimitives.ReadInt16BigEndian(Take(2));
    public ushort ReadUInt16() => BinaryPrimitives.ReadUInt16BigEndian(Take(2));
    public int ReadInt32() => BinaryPrimitives.ReadInt32BigEndian(Take(4));
    public uint ReadUInt32() => BinaryPrimitives.ReadUInt32BigEndian(Take(4));
    public long ReadInt64() => BinaryPrimitives.ReadInt64BigEndian(Take(8));
    public ulong ReadUInt64() => BinaryPrimitives.ReadUInt64BigEndian(Take(8));
    public float ReadFloat() => BinaryPrimitives.ReadSingleBigEndian(Take(4));
    public double ReadDouble() => BinaryPrimitives.ReadDoubleBigEndian(Take(8));
    public string ReadString() => Encoding.UTF8.GetString(Take(ReadUInt16()));
    public byte[] ReadBytes() => Take(ReadInt32()).ToArray();

    public CInt4 ReadCInt4()
    {
        int count = ReadByte();
        // A first byte of up to 4 counts the single bytes that follow, and the missing leading
        // parts stay 0; a larger one means four full ints, read in order.
        if (count > 4) return CInt4.Get(ReadInt32(), ReadInt32(), ReadInt32(), ReadInt32());
        int[] parts = new int[4];
        for (int i = 4 - count; i < 4; i++) parts[i] = ReadByte();
        return CInt4.Get(parts);
    }

    public void ReadWeProto(WeProto record, Dictionary<int, WeProto> records, out int startPos, long end, string typeTag = "")
    {
        startPos = offect;
        record.Clear();
        Dictionary<int, WeField> fields = record.GetWeFieldDic();
        // Runs after Clear, so tempInitValue holds the cleared value for a field the data leaves
        // out, and the value read for the others.
        foreach (WeField each in fields.Values) each.tempInitValue = each.value;
        while (offect < end)
        {
            byte index = ReadByte();
            if (!fields.TryGetValue(index, out WeField field))
                throw Damaged($"超级错误....startPos={startPos}....{typeTag}->{record.m__typeTag}...{index}....offect={offect}");
            int start = LogStart();
            // The index byte is already consumed: if it stood at 40, start is 40 and writeStartPos
            // 41.
            field.writeStartPos = offect;
            field.value = field.tempInitValue = ReadField(field.aField, records);
            LogEnd(start, BinaryWriter.LogTagOf(typeTag, field), field.tempInitValue, field.aField.eFieldType);
        }
    }

    /// <summary>Fields have no length, so nothing can be found behind one that has no binary form.</summary>
    object ReadField(AField field, Dictionary<int, WeProto> records)
    {
        // ReadObj gives null for codes from e040_T on without consuming a byte, and the next byte
        // would then be taken for a field index. So these fields stop the reading here.
        if (field.eFieldType < EBaseType.e040_T) return ReadObj(field.fieldType, records);
        CLog.E(tag, field.UnsupportedText);
        throw new InvalidDataException(field.UnsupportedText);
    }

    /// <summary>
    /// Logs and returns the exception instead of throwing it, so the throw stands at the caller and
    /// the compiler knows that the path ends there.
    /// </summary>
    static InvalidDataException Damaged(string text)
    {
        CLog.Ex(tag, text);
        return new(text);
    }

    /// <summary>Where the field began whose index was just read.</summary>
    public int LogStart() => offect - 1;
    /// <summary>
    /// To be called right after the value is read, as offect marks the end of the logged bytes.
    /// </summary>
    public void LogEnd(int start, string logTag, object value, EBaseType code) =>
        BinaryWriter.LogValue(tag, buf, start, offect, logTag, value, code);

    /// <summary>
    /// Has to consume exactly what the writer produced for the same type. For a record, the id is
    /// read by a pattern that holds for any int, so its four bytes are consumed even when records
    /// is null; the result is null then.
    /// </summary>
    public object ReadObj(Type type, Dictionary<int, WeProto> records) => CBaseType.GetEType(type) switch
    {
        EBaseType.e001_bool => ReadBoolean(),
        EBaseType.e002_sbyte => (sbyte)ReadByte(),
        EBaseType.e003_byte => ReadByte(),
        EBaseType.e004_short => ReadInt16(),
        EBaseType.e005_ushort => ReadUInt16(),
        EBaseType.e006_int => ReadInt32(),
        EBaseType.e007_uint => ReadUInt32(),
        EBaseType.e008_float => ReadFloat(),
        EBaseType.e009_double => ReadDouble(),
        EBaseType.e010_long => ReadInt64(),
        EBaseType.e011_ulong => ReadUInt64(),
        EBaseType.e012_string => ReadString(),
        EBaseType.e017_Enum => Enum.ToObject(type, ReadInt16()),
        EBaseType.e021_WeProto => ReadInt32() is int id ? records?.GetValueOrDefault(id) : null,
        EBaseType.e022_weCustomType => CBaseType.CodecOf(type).ReadByteObj(this),
        EBaseType.e030_bytes => ReadBytes(),
        EBaseType.e020_obj or EBaseType.e037_dic or >= EBaseType.e040_T => null,
        EBaseType.e018_arr or EBaseType.e019_arrArr or EBaseType.e026_list when CBaseType.ItemType(type) is { } item =>
            ReadItems(item, type.IsArray && item.IsArray, records),
        _ => throw new NotSupportedException($"Records have no binary form for {type.FullName}"),
    };

    /// <summary>
    /// With isSimple null the item type decides whether marks are expected; a caller's value
    /// overrides it and is passed down to the rows. It must equal what was used in writing, or mark
    /// bytes are read as data.
    /// </summary>
    object[] ReadItems(Type type, bool areArrays, Dictionary<int, WeProto> records, bool? isSimple = null)
    {
        int count = ReadCount(1);
        // Nothing follows a count of 0, not even a byte length.
        if (count == 0) return [];
        int end = ReadCount(1) + offect;
        bool isMarked = !areArrays && !(isSimple ?? CBaseType.IsSimpleType(CBaseType.GetEType(type)));
        var items = new object[count];
        for (int i = 0; offect < end; i++)
        {
            // Checked before storing, since the byte length drives the loop and may reach further
            // than the count.
            if (i == count) throw Damaged($"错误..越界_____________{CBaseType.GetEType(type)}._____{type.FullName}");
            if (areArrays) items[i] = ReadItems(type.GetElementType(), type.GetElementType().IsArray, records, isSimple);
            else if (!isMarked || ReadBoolean()) items[i] = ReadObj(type, records);
        }
        return items;
    }
}
