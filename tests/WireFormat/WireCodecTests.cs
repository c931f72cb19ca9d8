/*
 * Checks the ProtoTool codecs against literal bytes, one value, list or map at a time. Value, List
 * and Map each ask for the byte size, encode through Writes, which holds the size, the returned
 * count and the stream length to one number, and then decode the literal hex instead of the
 * written output. An encoder and decoder that share a mistake therefore can't pass together. The
 * remaining tests feed cut, oversized or mismatched input and pin the value, count or exception
 * that results. The message tests reuse Bytes and Writes.
 */
using common.miniproto;
using common.proto1;
using Xunit;
using static common.miniproto.ProtoDefine;
using static common.miniproto.ProtoTool;

namespace Tests.WireFormat;

public class WireCodecTests
{
    /// <summary>
    /// Listed appears only in a list and Mapped only as a map value, so neither case can lean on
    /// another having coded the same enum type before.
    /// </summary>
    enum Listed { Five = 5 }
    enum Mapped { Two = 2 }

    internal static MemoryStream Bytes(string hex) => new(Convert.FromHexString(hex.Replace(" ", "")));

    internal static void Writes(string hex, ulong size, Func<Stream, ulong> write)
    {
        MemoryStream stream = new();
        Assert.Equal(size, write(stream));
        Assert.Equal(Bytes(hex).ToArray(), stream.ToArray());
        Assert.Equal(size, (ulong)stream.Length);
    }

    static void Value<T, P>(T value, P type, string hex) where P : ProtoType
    {
        ulong size = EntryByteSize(value, type);
        Writes(hex, size, stream => EntryCode(value, stream, type));
        T read = default;
        // A decoder that expects a single Read to fill its buffer fails here: an eight-byte fixed
        // value arrives in eight reads.
        Assert.Equal(size, EntryDecode(ref read, new Trickle(Bytes(hex).ToArray()), type));
        Assert.Equal(value, read);
    }

    static void List<T, P>(List<T> values, P type, string hex) where P : ProtoType
    {
        ulong size = ArrayByteSize(values, type);
        Writes(hex, size, stream => ArrayCode(values, stream, type));
        List<T> read = [];
        Assert.Equal(size, ArrayDecode(read, Bytes(hex), type));
        Assert.Equal(values, read);
    }

    static void Map<K, V, KP, VP>(K key, V value, KP keyType, VP valueType, string hex) where KP : ProtoType where VP : ProtoType
    {
        Dictionary<K, V> values = new() { [key] = value }, read = [];
        ulong size = DictionaryByteSize(values, keyType, valueType);
        Writes(hex, size, stream => DictionaryCode(values, stream, keyType, valueType));
        Assert.Equal(size, DictionaryDecode(read, Bytes(hex), keyType, valueType));
        Assert.Equal(values, read);
    }

    /// <summary>Delivers one byte a read, as a socket may.</summary>
    sealed class Trickle(byte[] bytes) : MemoryStream(bytes)
    {
        public override int Read(byte[] buffer, int offset, int count) => base.Read(buffer, offset, Math.Min(count, 1));
    }

    [Fact]
    public void Every_kind_is_sized_written_and_read_as_its_known_bytes()
    {
        Value(true, CommonProtoBool, "01");
        // A negative int32 is encoded from its 32 bits and takes five bytes; it is not
        // sign-extended to the ten that -1L needs.
        Value(-300, CommonProtoInt32, "D4 FD FF FF 0F");
        Value(127, CommonProtoInt32, "7F");
        Value(16384, CommonProtoInt32, "80 80 01");
        // Zigzag maps n to 2n, or to -2n - 1 when negative, so -2 becomes 3 and int.MinValue
        // becomes the largest uint.
        Value(-2, CommonProtoSInt32, "03");
        Value(int.MinValue, CommonProtoSInt32, "FF FF FF FF 0F");
        Value(300u, CommonProtoUInt32, "AC 02");
        Value(-1, CommonProtoSFixed32, "FF FF FF FF");
        Value(1u, CommonProtoFixed32, "01 00 00 00");
        Value(-1L, CommonProtoInt64, "FF FF FF FF FF FF FF FF FF 01");
        Value(1L << 31, CommonProtoSInt64, "80 80 80 80 10");
        Value(-1L, CommonProtoSInt64, "01");
        Value(1UL << 63, CommonProtoUInt64, "80 80 80 80 80 80 80 80 80 01");
        Value(-2L, CommonProtoSFixed64, "FE FF FF FF FF FF FF FF");
        Value(258UL, CommonProtoFixed64, "02 01 00 00 00 00 00 00");
        Value(1f, CommonProtoFloat, "00 00 80 3F");
        Value(-2.5, CommonProtoDouble, "00 00 00 00 00 00 04 C0");
        Value("é", CommonProtoString, "02 C3 A9");
        // The prefix counts UTF-8 bytes: 2000 is 15 * 128 + 80, giving D0 (80 with the
        // continuation bit) and then 0F.
        Value(new string('a', 2000), CommonProtoString, "D0 0F" + string.Concat(Enumerable.Repeat("61", 2000)));
        Value((EnumTest)300, CommonProtoEnum, "AC 02");

        List([1, -1], CommonProtoSInt32, "02 02 01");
        List([1, -1], CommonProtoInt32, "06 01 FF FF FF FF 0F");
        List([1, -1], CommonProtoSFixed32, "08 01 00 00 00 FF FF FF FF");
        // One length covers the whole list, strings included, and each string keeps its own: 3 =
        // (1 + 1) + 1.
        List(["a", ""], CommonProtoString, "03 01 61 00");
        List([default, Listed.Five], CommonProtoEnum, "02 00 05");
        // With no element to encode, the int and string pairing raises no error and only the zero
        // length is written.
        List(new List<int>(), CommonProtoString, "00");

        // Total length, entry length, key under field 1, value under field 2: 8 = (1 + 5) + (1 +
        // 1), and 9 adds the entry's length byte. A false value is still written.
        Map(-1, false, CommonProtoInt32, CommonProtoBool, "09 08 08 FF FF FF FF 0F 10 00");
        Map(1u, -1L, CommonProtoFixed32, CommonProtoSFixed64, "0F 0E 0D 01 00 00 00 11 FF FF FF FF FF FF FF FF");
        Map(2, 1.5f, CommonProtoSFixed32, CommonProtoFloat, "0B 0A 0D 02 00 00 00 15 00 00 C0 3F");
        Map("a", Mapped.Two, CommonProtoString, CommonProtoEnum, "06 05 0A 01 61 10 02");
    }

    [Fact]
    public void Single_readers_wrap_long_varints_and_pad_cut_values()
    {
        int number = 0;
        uint word = 0;
        string text = null;
        // Tuple items are evaluated left to right, so number is read after decoding. The -8 fits
        // shift counts taken modulo 32: the sixth byte's seven ones, at shift 35, land on bits 3
        // to 9.
        Assert.Equal((10UL, -8), (Int32Decode(ref number, Bytes("80 FE FF FF FF FF FF FF FF 01")), number));
        Assert.Equal((0UL, 0u), (VarintDecode(ref word, Bytes("")), word));
        // Missing bytes read as zero yet are counted: 01 02 gives 0x0201 = 513 and a count of 4.
        Assert.Equal((4UL, 513u), (Fixed32Decode(ref word, Bytes("01 02")), word));
        Assert.Equal((4UL, "ab\0"), (StringDecode(ref text, Bytes("03 61 62")), text));
        Assert.Throws<OverflowException>(() => StringDecode(ref text, Bytes("FF FF FF FF FF FF FF FF FF 01")));
    }

    [Fact]
    public void A_pair_without_a_codec_fails_before_a_byte_is_written_or_read()
    {
        MemoryStream written = new(), entry = Bytes("04 08 01 10 01");
        int key = 0, value = 0;
        // This pairing works, which shows that coding one element type as an enum does not let int
        // through below.
        ArrayCode([EnumTest.EnumTest_1], new MemoryStream(), CommonProtoEnum);
        Dictionary<EnumTest, int> byEnum = new() { [EnumTest.EnumTest_1] = 1 };

        Assert.Throws<NotImplementedException>(() => ArrayCode([1], written, CommonProtoEnum));
        Assert.Throws<NotImplementedException>(() => DictionaryCode(byEnum, written, CommonProtoEnum, CommonProtoInt32));
        Assert.Throws<NotImplementedException>(() => EntryDecode(ref key, ref value, entry, CommonProtoInt32, CommonProtoString));
        Assert.Equal((0L, 0L), (written.Length, entry.Position));
    }

    [Fact]
    public void Entries_are_read_by_position_and_a_repeated_key_or_a_cut_is_an_error()
    {
        Dictionary<int, bool> map = [];
        ulong Read(string hex) => DictionaryDecode(map, Bytes(hex), CommonProtoInt32, CommonProtoBool);

        // Neither the entry length (7, with four bytes left) nor the tags (fields 3 and 4) are
        // checked; the first value is the key and the second the value.
        Assert.Equal(6UL, Read("05 07 18 01 20 01"));
        Assert.Throws<ArgumentException>(() => Read("05 04 08 01 10 00"));
        Assert.Throws<EndOfStreamException>(() => Read("05 04 08 02"));
        Assert.Throws<OverflowException>(() => Read("FF FF FF FF FF FF FF FF FF 01"));
        // The calls share one map, so this also proves that the repeated key did not overwrite
        // true and that the cut entry did not add key 2.
        Assert.Equal(new() { [1] = true }, map);
        // The prefix announces 2^28 - 1 bytes and none follow.
        Assert.Throws<EndOfStreamException>(() => ArrayDecode(new List<uint>(), Bytes("FF FF FF 7F"), CommonProtoFixed32));
    }
}
