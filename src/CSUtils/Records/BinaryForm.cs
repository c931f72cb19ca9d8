/*
 * Turns records into bytes and back, with numbers in big-endian order. WriteWeProto writes the
 * type id, the record's own id and a byte length, then an index byte and a value for each field
 * worth storing; WriteObj picks the form by the declared type, and WriteItems handles collections.
 * BinaryReader mirrors this, but its ReadWeProto starts behind that header, which the caller reads
 * first. Both sides move a position, offect, with each call, so reads must follow the order and
 * types of the writes. Records refer to each other by id, and the reader resolves ids through a
 * dictionary its caller provides.
 */
using System.Buffers.Binary;
using System.Collections;
using System.Text;

// Apart from the other helpers: the platform has types of the same names.
namespace CSUtils.Records;

/// <summary>Appends values, the most significant byte first.</summary>
public sealed class BinaryWriter
{
    byte[] buf = new byte[256];
    public int offect { get; private set; }

    /// <summary>
    /// Reserves the next bytes and returns them to be filled. Growth doubles the size needed: at
    /// 250 of 256, taking 10 gives an array of 520. The span points into the present array, so it
    /// must be filled before another Take can replace that array.
    /// </summary>
    Span<byte> Take(int count)
    {
        if (offect + count > buf.Length) Array.Resize(ref buf, (offect + count) * 2);
        offect += count;
        return buf.AsSpan(offect - count, count);
    }

    public void Write(byte value) => Take(1)[0] = value;
    public void Write(bool value) => Write((byte)(value ? 1 : 0));
    public void Write(short value) => BinaryPrimitives.WriteInt16BigEndian(Take(2), value);
    public void Write(ushort value) => BinaryPrimitives.WriteUInt16BigEndian(Take(2), value);
    public void Write(int value) => BinaryPrimitives.WriteInt32BigEndian(Take(4), value);
    public void Write(uint value) => BinaryPrimitives.WriteUInt32BigEndian(Take(4), value);
    public void Write(long value) => BinaryPrimitives.WriteInt64BigEndian(Take(8), value);
    public void Write(ulong value) => BinaryPrimitives.WriteUInt64BigEndian(Take(8), value);
    public void Write(float value) => BinaryPrimitives.WriteSingleBigEndian(Take(4), value);
    public void Write(double value) => BinaryPrimitives.WriteDoubleBigEndian(Take(8), value);

    /// <summary>At most 65,535 bytes; a longer text is cut between two characters.</summary>
    public void Write(string value)
    {
        byte[] bytes = Encoding.UTF8.GetBytes(value ?? "");
        // The length has to fit the two bytes in front. If the first byte left out is a
        // continuation byte (10xxxxxx), the cut is inside a character and moves back to its start:
        // one ASCII letter and 21,845 three-byte characters make 65,536 bytes, and the cut goes
        // from 65,535 to 65,533.
        int length = Math.Min(bytes.Length, ushort.MaxValue);
        while (length < bytes.Length && (bytes[length] & 0xC0) == 0x80) length--;
        Write((ushort)length);
        bytes.AsSpan(0, length).CopyTo(Take(length));
    }

    /// <summary>
    /// A null array is written as length 0 and so comes back as an empty one.
    /// </summary>
    public void Write(byte[] value)
    {
        Write(value?.Length ?? 0);
        value?.CopyTo(Take(value.Length));
    }

    /// <summary>
    /// The first byte tells the reader which form follows: up to 4 it is a number of single bytes,
    /// above 4 it announces four full ints. The values of o_lenType that reach the last branch must
    /// therefore be above 4.
    /// </summary>
    public void Write(CInt4 value)
    {
        if (value.isNull()) Write((byte)0);
        else if (value.o_lenType == EInt4Type.e04_byte4)
        {
            // Leading zeros are left out and the reader puts them back: 0, 0, 7, 9 is written as
            // 2, 7, 9.
            int zeros = Array.FindIndex(value.array, p => p != 0);
            Write((byte)(4 - zeros));
            foreach (int p in value.array[zeros..]) Write((byte)p);
        }
        else
        {
            Write((byte)value.o_lenType);
            foreach (int p in value.array) Write(p);
        }
    }

    /// <summary>Writes the length of what follows once it is known.</summary>
    void Measured(Action write)
    {
        // Reserves four bytes and fills them in afterwards, not counting themselves: from start 20
        // with 10 bytes of content, offect ends at 34, and 34 - 20 - 4 = 10. Calls can nest, since
        // each keeps its own start. buf is looked up after write(), which may have replaced it.
        int start = offect;
        Write(0);
        write();
        BinaryPrimitives.WriteInt32BigEndian(buf.AsSpan(start), offect - start - 4);
    }

    public void WriteWeProto(WeProto record)
    {
        Write(record.m__typeId);
        Write(record.m__serializeId);
        Measured(() =>
        {
            foreach (AField field in record.GetAFieldArr())
            {
                object value = field.member.GetValue(record);
                // A field left out keeps, on reading, what the record's Clear gave it. That is why
                // a zero may be dropped only if the field starts at zero. An index above 255
                // doesn't fit the single index byte.
                if (value == null
                    || field.o_index > 255
                    || field.eFieldWeType == EFieldWeType.localNoSerialize
                    || field.startsAtZero && AField.IsZero(value))
                    continue;
                Write((byte)field.o_index);
                WriteObj(value, field.fieldType);
            }
        });
    }

    /// <summary>
    /// The declared type decides, not the value's own, because the reader has only the declared
    /// type to go by. Each case must consume in ReadObj exactly the bytes it writes here, as values
    /// carry no type or length of their own.
    /// </summary>
    public void WriteObj(object value, Type type)
    {
        switch (CBaseType.GetEType(type))
        {
            case EBaseType.e001_bool: Write((bool)value); break;
            case EBaseType.e002_sbyte: Write((byte)(sbyte)value); break;
            case EBaseType.e003_byte: Write((byte)value); break;
            case EBaseType.e004_short: Write((short)value); break;
            case EBaseType.e005_ushort: Write((ushort)value); break;
            case EBaseType.e006_int: Write((int)value); break;
            case EBaseType.e007_uint: Write((uint)value); break;
            case EBaseType.e008_float: Write((float)value); break;
            case EBaseType.e009_double: Write((double)value); break;
            case EBaseType.e010_long: Write((long)value); break;
            case EBaseType.e011_ulong: Write((ulong)value); break;
            case EBaseType.e012_string: Write((string)value); break;
            // An enum travels as a short, so members of an int-based enum must lie between -32,768
            // and 32,767 to come back unchanged.
            case EBaseType.e017_Enum: Write((short)Convert.ToInt64(value)); break;
            // Only the id is stored, not the record's content; the referenced record has to be
            // written by its own WriteWeProto call.
            case EBaseType.e021_WeProto: Write((value as WeProto)?.m__serializeId ?? 0); break;
            case EBaseType.e022_weCustomType: CBaseType.CodecOf(type).WriteByteObj(this, value); break;
            case EBaseType.e030_bytes: Write((byte[])value); break;
            case EBaseType.e020_obj or EBaseType.e037_dic: break;
            case EBaseType.e018_arr or EBaseType.e019_arrArr or EBaseType.e026_list when CBaseType.ItemType(type) is { } item:
                WriteItems((ICollection)value, item, type.IsArray && item.IsArray);
                break;
            default: throw new NotSupportedException($"Records have no binary form for {type.FullName}");
        }
    }

    /// <summary>
    /// Writes the count, the byte length of the items, then the items: two ints without marks take
    /// 4 + 4 + 8 = 16 bytes. Arrays inside arrays repeat the form for each row, and a null row
    /// becomes a count of 0, which reads back as empty.
    /// </summary>
    void WriteItems(ICollection items, Type type, bool areArrays)
    {
        Write(items?.Count ?? 0);
        // An empty collection ends after its count; ReadItems relies on that and reads no length
        // then.
        if (items == null || items.Count == 0) return;
        // Items of types that aren't simple get a byte in front, 1 if present and 0 if null; a
        // null item is that byte alone.
        bool isMarked = !areArrays && !CBaseType.IsSimpleType(CBaseType.GetEType(type));
        Measured(() =>
        {
            foreach (object item in items)
            {
                if (isMarked) Write(item != null);
                if (areArrays) WriteItems((ICollection)item, type.GetElementType(), type.GetElementType().IsArray);
                else if (item != null || !isMarked) WriteObj(item, type);
            }
        });
    }

    public byte[] ToBytes() => buf[..offect];
}

/// <summary>Reads what a <see cref="BinaryWriter"/> wrote. Damaged bytes end in an exception, never in a large allocation.</summary>
public sealed class BinaryReader(byte[] buf)
{
    public int offect;

    ReadOnlySpan<byte> Take(int count)
    {
        // Compares with what is left instead of adding to offect, because a huge count from
        // damaged data would overflow the sum and pass the test.
        if (count < 0 || count > buf.Length - offect)
            throw new EndOfStreamException($"The record data ends at byte {buf.Length}, {count} more were expected at {offect}");
        offect += count;
        return buf.AsSpan(offect - count, count);
    }

    /// <summary>A number of items that take at least so many bytes each.</summary>
    public int ReadCount(int itemSize)
    {
        int count = ReadInt32();
        // Calculated as long: 1,073,741,824 items of 4 bytes would wrap to 0 as int. The position
        // is already behind the count here, so only the bytes after it are compared.
        if (count < 0 || (long)count * itemSize > buf.Length - offect)
            throw new InvalidDataException($"{count} items can't follow byte {offect} of {buf.Length}");
        return count;
    }

    public byte ReadByte() => Take(1)[0];
    public bool ReadBoolean() => ReadByte() == 1;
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
        if (count > 4) return CInt4.Get(ReadInt32(), ReadInt32(), ReadInt32(), ReadInt32());
        int[] parts = new int[4];
        // The bytes fill the end of the array: count 2 starts at index 2, so 7 and 9 give 0, 0, 7,
        // 9.
        for (int i = 4 - count; i < 4; i++) parts[i] = ReadByte();
        return CInt4.Get(parts);
    }

    /// <summary>
    /// The caller has read the header and passes as end the position behind the record's fields.
    /// Records that may be referred to must be in the dictionary already, though they can still be
    /// unfilled, since the field only takes the reference; an unknown id gives null.
    /// </summary>
    public void ReadWeProto(WeProto record, Dictionary<int, WeProto> records, int end)
    {
        record.Clear();
        Dictionary<int, WeField> fields = record.GetWeFieldDic();
        while (offect < end)
        {
            byte index = ReadByte();
            // Without a known field the type, and so the length, of the value is unknown, so
            // reading can't skip it and go on.
            if (!fields.TryGetValue(index, out WeField field))
                throw new InvalidDataException($"{record.GetType().Name} has no field {index}, found at byte {offect - 1}");
            field.value = ReadObj(field.aField.fieldType, records);
        }
    }

    /// <summary>
    /// Collections come back as object[], whatever the declared array or list type is.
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
        EBaseType.e021_WeProto => records.GetValueOrDefault(ReadInt32()),
        EBaseType.e022_weCustomType => CBaseType.CodecOf(type).ReadByteObj(this),
        EBaseType.e030_bytes => ReadBytes(),
        EBaseType.e020_obj or EBaseType.e037_dic => null,
        EBaseType.e018_arr or EBaseType.e019_arrArr or EBaseType.e026_list when CBaseType.ItemType(type) is { } item =>
            ReadItems(item, type.IsArray && item.IsArray, records),
        _ => throw new NotSupportedException($"Records have no binary form for {type.FullName}"),
    };

    object[] ReadItems(Type type, bool areArrays, Dictionary<int, WeProto> records)
    {
        // Each item counts as at least one byte, so the array allocated below can't have more
        // places than bytes are left.
        int count = ReadCount(1);
        if (count == 0) return [];
        int end = ReadCount(1) + offect;
        bool isMarked = !areArrays && !CBaseType.IsSimpleType(CBaseType.GetEType(type));
        var items = new object[count];
        // The byte length ends the loop and the count bounds it: with count 2 and 12 bytes of
        // ints, the third item throws. If the bytes end sooner, the remaining places stay null.
        for (int i = 0; offect < end; i++)
        {
            if (i == count) throw new InvalidDataException($"More than {count} items before byte {end}");
            if (areArrays) items[i] = ReadItems(type.GetElementType(), type.GetElementType().IsArray, records);
            else if (!isMarked || ReadBoolean()) items[i] = ReadObj(type, records);
        }
        return items;
    }
}
