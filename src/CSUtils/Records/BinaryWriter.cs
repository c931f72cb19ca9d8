using System.Buffers.Binary;
using System.Collections;

// Apart from the other helpers: the platform has types of the same names.
namespace CSUtils.Records;

/// <summary>Appends values, the most significant byte first.</summary>
public sealed partial class BinaryWriter
{
    const string tag = "BinaryWriter";
    /// <summary>Logs every field that is written or read.</summary>
    public static bool isDebugLog;

    byte[] buf = new byte[256];
    public int offect { get; private set; }

    Span<byte> Take(int count)
    {
        if (offect + count > buf.Length) Array.Resize(ref buf, (offect + count) * 2);
        offect += count;
        return buf.AsSpan(offect - count, count);
    }

    public void Write(byte value) => Take(1)[0] = value;
    public void Write(bool value) => Write((byte)(value ? 1 : 0));
    public void Write(char value) => Write((byte)value);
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
        ReadOnlySpan<byte> bytes = BytesUtils.Utf8(value, ushort.MaxValue);
        Write((ushort)bytes.Length);
        bytes.CopyTo(Take(bytes.Length));
    }

    public void Write(byte[] value)
    {
        Write(value?.Length ?? 0);
        value?.CopyTo(Take(value.Length));
    }

    public void Write(CInt4 value)
    {
        if (value.isNull()) Write((byte)0);
        else if (value.o_lenType == EInt4Type.e04_byte4)
        {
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

    /// <summary>Leaves room for the length of what follows, which <see cref="WriterByteEnd"/> fills in.</summary>
    public int WriterByteHead()
    {
        Write(0);
        return offect - 4;
    }

    public void WriterByteEnd(int start) => BinaryPrimitives.WriteInt32BigEndian(buf.AsSpan(start), offect - start - 4);

    public void WriteWeProto(WeProto record, out int startPos, string typeTag = "")
    {
        startPos = offect;
        Write(record.m__typeId);
        Write(record.m__serializeId);
        int head = WriterByteHead();
        foreach (WeField link in record.GetWeFieldDic().Values)
        {
            AField field = link.aField;
            object value = link.value;
            if (value == null || field.o_index > 255 || field.eFieldWeType == EFieldWeType.localNoSerialize) continue;
            if (field.eFieldType >= EBaseType.e040_T) continue;
            if (field.startsAtZero && !_CheckIsAdd(value)) continue;
            int start = LogStart();
            string logTag = LogTagOf(typeTag, link);
            if (isDebugLog && field.eFieldType is EBaseType.e018_arr or EBaseType.e026_list)
                CLog.E(tag, logTag + "...物体子类型......." + field.fieldSubType.FullName);
            Write((byte)field.o_index);
            link.writeStartPos = offect;
            WriteObj(value, field.fieldType);
            LogEnd(start, logTag, value, field.eFieldType);
        }
        WriterByteEnd(head);
    }

    public int LogStart() => offect;
    public void LogEnd(int start, string logTag, object value, EBaseType code) => LogValue(tag, buf, start, offect, logTag, value, code);

    internal static string LogTagOf(string typeTag, WeField field) =>
        isDebugLog ? $"{typeTag}->{field.weProto.m__typeTag}->{field.index}_{field.aField.fieldName}" : "";

    internal static void LogValue(string tag, byte[] buf, int start, int end, string logTag, object value, EBaseType code)
    {
        if (isDebugLog)
            CLog.i(tag,
                $"start={start}...curr={end - 1}....{logTag}.({code})/({value})......{CBytes.ToStr(buf, 0, (uint)start)}");
    }

    /// <summary>False for a zero, which a file need not hold. Of an enumeration it has the low 16 bits.</summary>
    public static bool _CheckIsAdd(object value) => value is Enum e ? (short)Convert.ToInt64(e) != 0 : !AField.IsZero(value);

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
            case EBaseType.e017_Enum: Write((short)Convert.ToInt64(value)); break;
            case EBaseType.e021_WeProto: Write((value as WeProto)?.ReferenceId ?? 0); break;
            case EBaseType.e022_weCustomType: CBaseType.CodecOf(type).WriteByteObj(this, value); break;
            case EBaseType.e030_bytes: Write((byte[])value); break;
            case EBaseType.e020_obj or EBaseType.e037_dic or >= EBaseType.e040_T: break;
            case EBaseType.e018_arr or EBaseType.e019_arrArr or EBaseType.e026_list when CBaseType.ItemType(type) is { } item:
                WriteItems((ICollection)value, item, type.IsArray && item.IsArray);
                break;
            default: throw new NotSupportedException($"Records have no binary form for {type.FullName}");
        }
    }

    void WriteItems(ICollection items, Type type, bool areArrays, bool? isSimple = null)
    {
        Write(items?.Count ?? 0);
        if (items == null || items.Count == 0) return;
        bool isMarked = !areArrays && !(isSimple ?? CBaseType.IsSimpleType(CBaseType.GetEType(type)));
        int head = WriterByteHead();
        foreach (object item in items)
        {
            if (isMarked) Write(item != null);
            if (areArrays) WriteItems((ICollection)item, type.GetElementType(), type.GetElementType().IsArray, isSimple);
            else if (item != null || !isMarked) WriteObj(item, type);
        }
        WriterByteEnd(head);
    }

    public byte[] ToBytes() => buf[..offect];
}
