/*
 * Sizes, writes and reads collections whose elements stand side by side in one blob. The public
 * methods choose a codec, Row for a marker or Nested for messages, and hand it to one shared
 * sizing, writing or reading routine. Sets take the same path as lists. The key of the field
 * itself is neither written nor counted here.
 */
namespace common.miniproto;

// A list or set is one blob: the count of its bytes, then the elements without keys. Reading adds to what is there.
public static partial class ProtoTool
{
    public static ulong ArrayByteSize<T, P>(ICollection<T> values, P type) where P : ProtoType =>
        WithLength(ArrayByteSizeWithoutLength(values, new Row<T, P>(type)));

    public static ulong ArrayCode<T, P>(ICollection<T> values, Stream buf, P type) where P : ProtoType =>
        WriteElements(values, buf, new Row<T, P>(type));

    public static ulong ArrayDecode<T, P>(ICollection<T> values, Stream buf, P type) where P : ProtoType =>
        ReadElements(values, buf, new Row<T, P>(type));

    /// <summary>
    /// A ProtoMessage argument selects this overload, as it is more specific than the generic
    /// marker.
    /// </summary>
    public static ulong ArrayByteSize<T>(ICollection<T> values, ProtoMessage type) where T : ProtoBase, new() =>
        WithLength(ArrayByteSizeWithoutLength(values, new Nested<T>()));

    public static ulong ArrayCode<T>(ICollection<T> values, ProtoMessage type, Stream buf) where T : ProtoBase, new() =>
        WriteElements(values, buf, new Nested<T>());

    public static ulong ArrayDecode<T>(ICollection<T> values, ProtoMessage type, Stream buf) where T : ProtoBase, new() =>
        ReadElements(values, buf, new Nested<T>());

    public static ulong SetByteSize<T, P>(ISet<T> values, P type) where P : ProtoType => ArrayByteSize(values, type);
    public static ulong SetCode<T, P>(ISet<T> values, Stream buf, P type) where P : ProtoType => ArrayCode(values, buf, type);
    /// <summary>
    /// Elements are added through ICollection, so a HashSet drops repeats, though their bytes still
    /// count as consumed.
    /// </summary>
    public static ulong SetDecode<T, P>(ISet<T> values, Stream buf, P type) where P : ProtoType => ArrayDecode(values, buf, type);

    static ulong ArrayByteSizeWithoutLength<T, C>(ICollection<T> values, C codec) where C : ICodec<T>
    {
        ulong size = 0;
        foreach (T value in values) size += codec.ByteSize(value);
        return size;
    }

    static ulong WriteElements<T, C>(ICollection<T> values, Stream buf, C codec) where C : ICodec<T>
    {
        // The length precedes the elements, so the collection is walked twice and must not change
        // in between. The ints 1 and 300 under ProtoInt32 give 03 01 AC 02 and the answer 4. An
        // empty collection gives a single zero byte.
        ulong count = VarintCode(ArrayByteSizeWithoutLength(values, codec), buf);
        foreach (T value in values) count += codec.Code(value, buf);
        return count;
    }

    static ulong ReadElements<T, C>(ICollection<T> values, Stream buf, C codec) where C : ICodec<T>
    {
        // The count already includes the bytes of the length, as does the end. For 03 01 AC 02 it
        // goes 1, 2, 4 and stops at the end of 4.
        ulong count = OpenBlob(ref buf, out ulong end);
        while (count < end)
        {
            T value = codec.Fresh();
            count += codec.Decode(ref value, buf);
            values.Add(value);
        }
        return count;
    }

    /// <summary>Reads a blob's length. From here on the end of the stream is an error, or zeros would be read for ever.</summary>
    static ulong OpenBlob(ref Stream buf, out ulong end)
    {
        buf = UncutStream.Over(buf);
        ulong count = ReadVarint(out ulong length, buf);
        // Without the check, a huge length would wrap to a small end and the blob would pass for
        // an empty one.
        end = checked(count + length);
        return count;
    }
}
