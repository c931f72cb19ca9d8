/*
 * Holds the primitive encodings that the rest of the class builds on: varints, zigzag, fixed
 * widths, field keys and the skipping of unknown fields. Sizes are computed without writing, so
 * each size method must give exactly what its writer produces. The two varint readers share
 * ReadVarint, and the fixed widths share WriteFixed and ReadFixed. Reading moves the given stream
 * forward, and callers add up the returned counts to know where they stand.
 */
using System.Buffers.Binary;
using System.Numerics;

namespace common.miniproto;

/// <summary>
/// The wire format of messages. Every operation answers a count of bytes: needed, written or consumed.
/// The readers of single values take a stream that ends early as zeros; those of containers and messages fail.
/// </summary>
public static partial class ProtoTool
{
    /// <summary>
    /// Folds the sign into the lowest bit: 0, -1, 1, -2 become 0, 1, 2, 3. The right shift copies
    /// the sign, giving all ones for a negative number, and the XOR then flips the doubled value.
    /// </summary>
    public static uint Zigzag(int value) => (uint)((value << 1) ^ (value >> 31));
    public static ulong Zigzag(long value) => (ulong)((value << 1) ^ (value >> 63));
    /// <summary>
    /// Undoes Zigzag: 3 halves to 1, its low bit gives the mask -1, and 1 XOR -1 is -2.
    /// </summary>
    public static int DeZigzag(uint value) => (int)(value >> 1) ^ -(int)(value & 1);
    public static long DeZigzag(ulong value) => (long)(value >> 1) ^ -(long)(value & 1);

    public static ulong VarintByteSize(uint value) => VarintByteSize((ulong)value);
    /// <summary>
    /// Seven bits go into a byte. Log2 answers 0 for zero, which gives the one byte it needs; 127
    /// takes one, 128 two and the largest value ten.
    /// </summary>
    public static ulong VarintByteSize(ulong value) => (ulong)(BitOperations.Log2(value) / 7 + 1);
    public static ulong VarintCode(uint value, Stream buf) => VarintCode((ulong)value, buf);

    public static ulong VarintCode(ulong value, Stream buf)
    {
        ulong count = 1;
        // Low groups go first, and the high bit says that more follow. 300 gives AC and then 02.
        for (; value >= 0x80; value >>= 7, count++) buf.WriteByte((byte)(value | 0x80));
        buf.WriteByte((byte)value);
        return count;
    }

    public static ulong VarintDecode(ref uint value, Stream buf) => ReadVarint(out value, buf);
    public static ulong VarintDecode(ref ulong value, Stream buf) => ReadVarint(out value, buf);

    /// <summary>There is no limit on the length: the shift wraps at the width of the value.</summary>
    static ulong ReadVarint<T>(out T value, Stream buf) where T : IBinaryInteger<T>
    {
        value = T.Zero;
        ulong count = 0;
        // ReadByte answers -1 at the end of a plain stream. The loop then keeps what it has, and a
        // count of 0 means that nothing was there.
        for (int next; (next = buf.ReadByte()) >= 0;)
        {
            // AC 02 adds 44 and then 2 shifted by 7, which is 256, to make 300. The count rises
            // after its use in the shift.
            value |= T.CreateTruncating(next & 0x7F) << (int)(7 * count++);
            if (next < 0x80) break;
        }
        return count;
    }

    /// <summary>
    /// The argument's type picks the overload and so the width; its value plays no part.
    /// </summary>
    public static ulong FixedByteSize(uint value) => 4;
    public static ulong FixedByteSize(ulong value) => 8;
    public static ulong FixedByteSize(float value) => 4;
    public static ulong FixedByteSize(double value) => 8;

    public static ulong FixedCode(uint value, Stream buf) => WriteFixed(value, 4, buf);
    public static ulong FixedCode(ulong value, Stream buf) => WriteFixed(value, 8, buf);
    public static ulong FixedCode(float value, Stream buf) => WriteFixed(BitConverter.SingleToUInt32Bits(value), 4, buf);
    public static ulong FixedCode(double value, Stream buf) => WriteFixed(BitConverter.DoubleToUInt64Bits(value), 8, buf);

    /// <summary>
    /// The assignment is also the argument, so one expression stores the value and answers its
    /// width. That width is given even if the stream ended early.
    /// </summary>
    public static ulong FixedDecode(ref uint value, Stream buf) => FixedByteSize(value = (uint)ReadFixed(4, buf));
    public static ulong FixedDecode(ref ulong value, Stream buf) => FixedByteSize(value = ReadFixed(8, buf));
    public static ulong FixedDecode(ref float value, Stream buf) =>
        FixedByteSize(value = BitConverter.UInt32BitsToSingle((uint)ReadFixed(4, buf)));
    public static ulong FixedDecode(ref double value, Stream buf) =>
        FixedByteSize(value = BitConverter.UInt64BitsToDouble(ReadFixed(8, buf)));

    static ulong WriteFixed(ulong bits, int width, Stream buf)
    {
        Span<byte> bytes = stackalloc byte[8];
        // Little-endian order puts the low half first, so cutting to four bytes keeps a 32-bit
        // value whole.
        BinaryPrimitives.WriteUInt64LittleEndian(bytes, bits);
        buf.Write(bytes[..width]);
        return (ulong)width;
    }

    static ulong ReadFixed(int width, Stream buf)
    {
        Span<byte> bytes = stackalloc byte[8];
        // Whether the bytes all came is not reported. For a width of 4 the callers cast the upper
        // half away.
        Fill(bytes[..width], buf);
        return BinaryPrimitives.ReadUInt64LittleEndian(bytes);
    }

    /// <summary>False when the stream ended first. One read alone may deliver only a part.</summary>
    static bool Fill(Span<byte> bytes, Stream buf) => buf.ReadAtLeast(bytes, bytes.Length, throwOnEndOfStream: false) == bytes.Length;

    /// <summary>
    /// The low three bits hold the wire type: field 2 with PWT_LengthDelimited is 18. A field
    /// number of 2^29 or more would lose its top bits.
    /// </summary>
    public static ulong KeyByteSize(uint number, uint wireType) => VarintByteSize(number << 3 | wireType);
    public static ulong KeyCode(uint number, uint wireType, Stream buf) => VarintCode(number << 3 | wireType, buf);

    public static ulong KeyDecode(out uint number, out uint wireType, Stream buf)
    {
        // At the end of a plain stream the count, the number and the wire type are all 0.
        ulong count = ReadVarint(out uint key, buf);
        number = key >> 3;
        wireType = key & 7;
        return count;
    }

    /// <summary>Skips the value of a field that the message does not know.</summary>
    public static ulong UnknownDecode(uint wireType, Stream buf) => (ProtoWireType)wireType switch
    {
        ProtoWireType.PWT_Varint => ReadVarint(out ulong _, buf),
        ProtoWireType.PWT_64bit => Skip(8, buf),
        ProtoWireType.PWT_LengthDelimited => checked(ReadVarint(out ulong length, buf) + Skip(length, buf)),
        ProtoWireType.PWT_32bit => Skip(4, buf),
        _ => throw new Exception(ProtoDefine.UnknownWireTypeException),
    };

    static ulong Skip(ulong length, Stream buf)
    {
        // Skipping reads the bytes instead of seeking, as UncutStream cannot seek. 1300 bytes go
        // in pieces of 512, 512 and 276.
        Span<byte> piece = stackalloc byte[512];
        for (ulong left = length; left > 0;)
        {
            int wanted = (int)Math.Min(left, (ulong)piece.Length);
            // Without this exit a false length could keep the loop running long after a plain
            // stream has ended. The full length is answered all the same.
            if (!Fill(piece[..wanted], buf)) break;
            left -= (ulong)wanted;
        }
        return length;
    }

    /// <summary>
    /// A body of 300 bytes needs two more for its length, 302 in all.
    /// </summary>
    static ulong WithLength(ulong size) => VarintByteSize(size) + size;
}
