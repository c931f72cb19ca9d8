/*
 * Encodes the values that carry a length, texts and messages, and enumerations, which are plain
 * varints. Texts are UTF-8 and are read by one of two routines according to their length. Messages
 * measure, write and read their own fields through ProtoBase, while the methods here put the
 * length in front or take it off.
 */
using System.Runtime.CompilerServices;
using System.Text;

namespace common.miniproto;

// Texts, enumerations and nested messages.
public static partial class ProtoTool
{
    /// <summary>Texts up to this many bytes pass through the stack; a longer one gets room only as its bytes arrive.</summary>
    const int ShortText = 512;
    /// <summary>
    /// Far enough below the limit of int that the cast in StringDecode and the doubling in
    /// ReadLongText cannot overflow.
    /// </summary>
    const int LongestText = 1 << 29;

    public static ulong StringByteSize(string value) => WithLength((ulong)Encoding.UTF8.GetByteCount(value));

    public static ulong StringCode(string value, Stream buf)
    {
        // The length counts UTF-8 bytes and not characters, so "é" counts as 2. A null text throws
        // here, before anything is written.
        int length = Encoding.UTF8.GetByteCount(value);
        Span<byte> bytes = length <= ShortText ? stackalloc byte[length] : new byte[length];
        Encoding.UTF8.GetBytes(value, bytes);
        ulong count = VarintCode((uint)length, buf);
        buf.Write(bytes);
        return count + (ulong)length;
    }

    public static ulong StringDecode(ref string value, Stream buf)
    {
        ulong count = ReadVarint(out ulong length, buf);
        // Must come before the casts to int below, and before room is made for the text.
        if (length > LongestText) throw new OverflowException($"A text of {length} bytes is too long to read.");

        value = length <= ShortText ? ReadShortText((int)length, buf) : ReadLongText((int)length, buf);
        return count + length;
    }

    static string ReadShortText(int length, Stream buf)
    {
        Span<byte> bytes = stackalloc byte[length];
        // The result is not looked at: in a plain stream that ends early the missing bytes stay
        // zero, while an UncutStream throws.
        Fill(bytes, buf);
        return Encoding.UTF8.GetString(bytes);
    }

    static string ReadLongText(int length, Stream buf)
    {
        byte[] bytes = [];
        while (bytes.Length < length)
        {
            int filled = bytes.Length;
            // Room doubles as bytes arrive, so a false length cannot claim much memory at once. A
            // text of 1300 bytes is read in steps to 512, 1024 and 1300. ReadExactly throws if the
            // stream ends first.
            Array.Resize(ref bytes, Math.Min(length, Math.Max(ShortText, filled * 2)));
            buf.ReadExactly(bytes.AsSpan(filled));
        }
        return Encoding.UTF8.GetString(bytes);
    }

    public static ulong EnumByteSize<E>(E value) => VarintByteSize(NumberOf(value));
    public static ulong EnumCode<E>(E value, Stream buf) => VarintCode(NumberOf(value), buf);

    public static ulong EnumDecode<E>(ref E value, Stream buf)
    {
        ulong count = ReadVarint(out uint number, buf);
        // A number without a name in the enumeration is kept as it is.
        value = IsOverInt32<E>() ? Unsafe.As<uint, E>(ref number) : (E)Enum.ToObject(typeof(E), number);
        return count;
    }

    /// <summary>A negative value overflows. The common width is taken without boxing.</summary>
    static uint NumberOf<E>(E value) => IsOverInt32<E>() ? checked((uint)Unsafe.As<E, int>(ref value)) : Convert.ToUInt32(value);
    /// <summary>
    /// Guards the reinterpreting casts, which need a width of exactly four bytes. A type that is no
    /// enumeration throws here.
    /// </summary>
    static bool IsOverInt32<E>() => typeof(E).GetEnumUnderlyingType() == typeof(int);

    public static ulong MessageByteSize<M>(M value) where M : ProtoBase => WithLength(value.ByteSize());

    public static ulong MessageCode<M>(M value, Stream buf) where M : ProtoBase
    {
        // Measured once for both uses: the length in front and the size that the message's own
        // Code is given.
        ulong size = value.ByteSize();
        return VarintCode(size, buf) + value.Code(buf, size);
    }

    /// <summary>Adds the fields read to those that the message has.</summary>
    public static ulong MessageDecode<M>(ref M value, Stream buf) where M : ProtoBase =>
        checked(ReadVarint(out ulong size, buf) + value.Decode(buf, size));
}
