/*
 * Sizes, writes and reads dictionaries, and single entries of them. The public overloads differ in
 * whether the value has a marker or is a message; they pick the codec and pass it to shared
 * routines. Those for a whole map loop over the ones for an entry, so the layout of an entry is
 * settled in SizeEntry, WriteEntry and ReadEntry, which must stay in step. Keys get their codec
 * from KeyRow, which refuses enumerations.
 */
namespace common.miniproto;

// A map is one blob of entries. Each has its own length, the key as field 1 and the value as field 2.
public static partial class ProtoTool
{
    public static ulong DictionaryByteSize<K, V, KP, VP>(Dictionary<K, V> values, KP keyType, VP valueType)
        where KP : ProtoType where VP : ProtoType => WithLength(SizeEntries(values, keyType, new Row<V, VP>(valueType)));

    public static ulong DictionaryByteSize<K, V, KP>(Dictionary<K, V> values, KP keyType, ProtoMessage valueType)
        where KP : ProtoType where V : ProtoBase, new() => WithLength(SizeEntries(values, keyType, new Nested<V>()));

    public static ulong DictionaryCode<K, V, KP, VP>(Dictionary<K, V> values, Stream buf, KP keyType, VP valueType)
        where KP : ProtoType where VP : ProtoType => WriteEntries(values, buf, keyType, new Row<V, VP>(valueType));

    public static ulong DictionaryCode<K, V, KP>(Dictionary<K, V> values, Stream buf, KP keyType, ProtoMessage valueType)
        where KP : ProtoType where V : ProtoBase, new() => WriteEntries(values, buf, keyType, new Nested<V>());

    public static ulong DictionaryDecode<K, V, KP, VP>(Dictionary<K, V> values, Stream buf, KP keyType, VP valueType)
        where KP : ProtoType where VP : ProtoType => ReadEntries(values, buf, keyType, new Row<V, VP>(valueType));

    public static ulong DictionaryDecode<K, V, KP>(Dictionary<K, V> values, Stream buf, KP keyType, ProtoMessage valueType)
        where KP : ProtoType where V : ProtoBase, new() => ReadEntries(values, buf, keyType, new Nested<V>());

    /// <summary>
    /// The sum of the entries with their own lengths, but without the length in front of the whole
    /// blob.
    /// </summary>
    public static ulong DictionaryByteSizeWithoutLength<K, V, KP, VP>(Dictionary<K, V> values, KP keyType, VP valueType)
        where KP : ProtoType where VP : ProtoType => SizeEntries(values, keyType, new Row<V, VP>(valueType));

    public static ulong DictionaryByteSizeWithoutLength<K, V, KP>(Dictionary<K, V> values, KP keyType, ProtoMessage valueType)
        where KP : ProtoType where V : ProtoBase, new() => SizeEntries(values, keyType, new Nested<V>());

    /// <summary>
    /// Counts both field keys and both contents, but not the entry's own length, which
    /// EntryByteSize adds.
    /// </summary>
    public static ulong EntryByteSizeWithoutLength<K, V, KP, VP>(K key, V value, KP keyType, VP valueType)
        where KP : ProtoType where VP : ProtoType => SizeEntry(key, value, keyType, new Row<V, VP>(valueType));

    public static ulong EntryByteSizeWithoutLength<K, V, KP>(K key, V value, KP keyType, ProtoMessage valueType)
        where KP : ProtoType where V : ProtoBase, new() => SizeEntry(key, value, keyType, new Nested<V>());

    public static ulong EntryByteSize<K, V, KP, VP>(K key, V value, KP keyType, VP valueType)
        where KP : ProtoType where VP : ProtoType => WithLength(SizeEntry(key, value, keyType, new Row<V, VP>(valueType)));

    public static ulong EntryByteSize<K, V, KP>(K key, V value, KP keyType, ProtoMessage valueType)
        where KP : ProtoType where V : ProtoBase, new() => WithLength(SizeEntry(key, value, keyType, new Nested<V>()));

    /// <summary>
    /// Writes the entry's length as well, so its answer matches EntryByteSize and not
    /// EntryByteSizeWithoutLength.
    /// </summary>
    public static ulong EntryCode<K, V, KP, VP>(K key, V value, Stream buf, KP keyType, VP valueType)
        where KP : ProtoType where VP : ProtoType => WriteEntry(key, value, buf, keyType, new Row<V, VP>(valueType));

    public static ulong EntryCode<K, V, KP>(K key, V value, Stream buf, KP keyType, ProtoMessage valueType)
        where KP : ProtoType where V : ProtoBase, new() => WriteEntry(key, value, buf, keyType, new Nested<V>());

    /// <summary>
    /// The stream is used as it comes, without the wrapper that ReadEntries gets from OpenBlob. A
    /// scalar cut short in a plain stream is therefore read as zeros.
    /// </summary>
    public static ulong EntryDecode<K, V, KP, VP>(ref K key, ref V value, Stream buf, KP keyType, VP valueType)
        where KP : ProtoType where VP : ProtoType => ReadEntry(ref key, ref value, buf, keyType, new Row<V, VP>(valueType));

    /// <summary>
    /// The caller supplies the message to be filled, since no fresh one is made here as it is in
    /// ReadEntries.
    /// </summary>
    public static ulong EntryDecode<K, V, KP>(ref K key, ref V value, Stream buf, KP keyType, ProtoMessage valueType)
        where KP : ProtoType where V : ProtoBase, new() => ReadEntry(ref key, ref value, buf, keyType, new Nested<V>());

    static ulong SizeEntries<K, V, KP, C>(Dictionary<K, V> values, KP keyType, C codec) where KP : ProtoType where C : ICodec<V>
    {
        ulong size = 0;
        foreach ((K key, V value) in values) size += WithLength(SizeEntry(key, value, keyType, codec));
        return size;
    }

    static ulong WriteEntries<K, V, KP, C>(Dictionary<K, V> values, Stream buf, KP keyType, C codec)
        where KP : ProtoType
        where C : ICodec<V>
    {
        // Entries are measured here for the length of the map and again in WriteEntry for their
        // own. The map of 1 to "a" under ProtoInt32 and ProtoString becomes 06 05 08 01 12 01 61,
        // seven bytes in all. An empty map is a single zero byte.
        ulong count = VarintCode(SizeEntries(values, keyType, codec), buf);
        foreach ((K key, V value) in values) count += WriteEntry(key, value, buf, keyType, codec);
        return count;
    }

    static ulong ReadEntries<K, V, KP, C>(Dictionary<K, V> values, Stream buf, KP keyType, C codec) where KP : ProtoType where C : ICodec<V>
    {
        ulong count = OpenBlob(ref buf, out ulong end);
        while (count < end)
        {
            K key = default;
            V value = codec.Fresh();
            count += ReadEntry(ref key, ref value, buf, keyType, codec);
            // Add throws on a key that is there already, whether from earlier in the blob or from
            // before the read. Unlike a list, a map thus cannot be read twice into the same
            // dictionary unless it is empty.
            values.Add(key, value);
        }
        return count;
    }

    static ulong SizeEntry<K, V, KP, C>(K key, V value, KP keyType, C codec) where KP : ProtoType where C : ICodec<V>
    {
        Row<K, KP> keys = KeyRow<K, KP>(keyType);
        // The field numbers 1 and 2 and the order must match WriteEntry, or the lengths written
        // would be wrong.
        return KeyByteSize(1, keys.WireType) + keys.ByteSize(key) + KeyByteSize(2, codec.WireType) + codec.ByteSize(value);
    }

    static ulong WriteEntry<K, V, KP, C>(K key, V value, Stream buf, KP keyType, C codec) where KP : ProtoType where C : ICodec<V>
    {
        Row<K, KP> keys = KeyRow<K, KP>(keyType);
        ulong count = VarintCode(SizeEntry(key, value, keyType, codec), buf);
        // Operands are evaluated from left to right, so the order of the sum is the order of the
        // bytes: field key first, then content.
        count += KeyCode(1, keys.WireType, buf) + keys.Code(key, buf);
        return count + KeyCode(2, codec.WireType, buf) + codec.Code(value, buf);
    }

    /// <summary>Goes by position alone: the entry's length and the two field keys are read and not looked at.</summary>
    static ulong ReadEntry<K, V, KP, C>(ref K key, ref V value, Stream buf, KP keyType, C codec) where KP : ProtoType where C : ICodec<V>
    {
        // Both decoders are fetched before a byte is read, so a missing codec throws while the
        // stream still stands at the start of the entry.
        FunDecode<K, ulong> readKey = KeyRow<K, KP>(keyType).Decode;
        FunDecode<V, ulong> readValue = codec.Decode;
        // The length is read for its own bytes, which the caller's count needs. An entry must
        // therefore hold both fields, key first, as WriteEntry leaves them.
        ulong count = ReadVarint(out ulong _, buf);
        count += KeyDecode(out _, out _, buf) + readKey(ref key, buf);
        return count + KeyDecode(out _, out _, buf) + readValue(ref value, buf);
    }
}
