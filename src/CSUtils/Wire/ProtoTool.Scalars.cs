/*
 * Maps each scalar kind to a varint or to a fixed width of four or eight bytes. Every kind has
 * three methods, for size, writing and reading, which must agree on the encoding because lengths
 * are computed before the bytes are written. Signed numbers are passed on as the unsigned value
 * with the same bits, or through Zigzag for the SInt kinds. The static constructor registers these
 * methods for containers, and they can also be called directly.
 */
using System.Runtime.CompilerServices;

namespace common.miniproto;

// The scalar kinds, each as its bit pattern in one of the primitive encodings.
public static partial class ProtoTool
{
    /// <summary>
    /// True and false are the varints 1 and 0, and both fit in one byte.
    /// </summary>
    public static ulong BoolByteSize(bool value) => 1;
    public static ulong BoolCode(bool value, Stream buf) => VarintCode(value ? 1u : 0u, buf);

    public static ulong BoolDecode(ref bool value, Stream buf)
    {
        // The number goes through a variable of its own, since a bool must not receive its raw
        // bits. Whatever is not zero counts as true, so a 2 is true.
        uint bits = 0;
        ulong count = VarintDecode(ref bits, buf);
        value = bits != 0;
        return count;
    }

    /// <summary>
    /// A negative number becomes a large unsigned one and takes five bytes: -1 is sent as
    /// 4294967295.
    /// </summary>
    public static ulong Int32ByteSize(int value) => VarintByteSize((uint)value);
    public static ulong Int32Code(int value, Stream buf) => VarintCode((uint)value, buf);
    /// <summary>
    /// The int's own storage is viewed as a uint, so the reader writes straight into the caller's
    /// variable. It is set to zero first, and an old value does not survive an early end.
    /// </summary>
    public static ulong Int32Decode(ref int value, Stream buf) => VarintDecode(ref Unsafe.As<int, uint>(ref value), buf);

    /// <summary>
    /// Small negative numbers stay short: -64 becomes 127 and takes one byte, while 64 becomes 128
    /// and takes two.
    /// </summary>
    public static ulong SInt32ByteSize(int value) => VarintByteSize(Zigzag(value));
    public static ulong SInt32Code(int value, Stream buf) => VarintCode(Zigzag(value), buf);

    public static ulong SInt32Decode(ref int value, Stream buf)
    {
        // The bits read are still in zigzag order, so they are held apart until they are turned
        // back.
        uint bits = 0;
        ulong count = VarintDecode(ref bits, buf);
        value = DeZigzag(bits);
        return count;
    }

    public static ulong UInt32ByteSize(uint value) => VarintByteSize(value);
    public static ulong UInt32Code(uint value, Stream buf) => VarintCode(value, buf);
    public static ulong UInt32Decode(ref uint value, Stream buf) => VarintDecode(ref value, buf);

    /// <summary>
    /// Four bytes whatever the value, which is shorter than a varint from 268435456 upwards and for
    /// negative numbers.
    /// </summary>
    public static ulong SFixed32ByteSize(int value) => FixedByteSize((uint)value);
    public static ulong SFixed32Code(int value, Stream buf) => FixedCode((uint)value, buf);
    public static ulong SFixed32Decode(ref int value, Stream buf) => FixedDecode(ref Unsafe.As<int, uint>(ref value), buf);

    public static ulong Fixed32ByteSize(uint value) => FixedByteSize(value);
    public static ulong Fixed32Code(uint value, Stream buf) => FixedCode(value, buf);
    public static ulong Fixed32Decode(ref uint value, Stream buf) => FixedDecode(ref value, buf);

    /// <summary>
    /// Negative numbers have the top bit set and take ten bytes, the longest varint written.
    /// </summary>
    public static ulong Int64ByteSize(long value) => VarintByteSize((ulong)value);
    public static ulong Int64Code(long value, Stream buf) => VarintCode((ulong)value, buf);
    public static ulong Int64Decode(ref long value, Stream buf) => VarintDecode(ref Unsafe.As<long, ulong>(ref value), buf);

    public static ulong SInt64ByteSize(long value) => VarintByteSize(Zigzag(value));
    public static ulong SInt64Code(long value, Stream buf) => VarintCode(Zigzag(value), buf);

    public static ulong SInt64Decode(ref long value, Stream buf)
    {
        ulong bits = 0;
        ulong count = VarintDecode(ref bits, buf);
        value = DeZigzag(bits);
        return count;
    }

    public static ulong UInt64ByteSize(ulong value) => VarintByteSize(value);
    public static ulong UInt64Code(ulong value, Stream buf) => VarintCode(value, buf);
    public static ulong UInt64Decode(ref ulong value, Stream buf) => VarintDecode(ref value, buf);

    /// <summary>
    /// The cast keeps the bits, so the sign returns when SFixed64Decode views the long as a ulong.
    /// </summary>
    public static ulong SFixed64ByteSize(long value) => FixedByteSize((ulong)value);
    public static ulong SFixed64Code(long value, Stream buf) => FixedCode((ulong)value, buf);
    public static ulong SFixed64Decode(ref long value, Stream buf) => FixedDecode(ref Unsafe.As<long, ulong>(ref value), buf);

    public static ulong Fixed64ByteSize(ulong value) => FixedByteSize(value);
    public static ulong Fixed64Code(ulong value, Stream buf) => FixedCode(value, buf);
    public static ulong Fixed64Decode(ref ulong value, Stream buf) => FixedDecode(ref value, buf);

    /// <summary>
    /// The bits are stored and not a rounded number, so a negative zero keeps its sign.
    /// </summary>
    public static ulong FloatByteSize(float value) => FixedByteSize(value);
    public static ulong FloatCode(float value, Stream buf) => FixedCode(value, buf);
    public static ulong FloatDecode(ref float value, Stream buf) => FixedDecode(ref value, buf);

    public static ulong DoubleByteSize(double value) => FixedByteSize(value);
    public static ulong DoubleCode(double value, Stream buf) => FixedCode(value, buf);
    public static ulong DoubleDecode(ref double value, Stream buf) => FixedDecode(ref value, buf);
}
