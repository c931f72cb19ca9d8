using System.Text;
using static System.Buffers.Binary.BinaryPrimitives;

namespace CSUtils;

/// <summary>
/// Values at a position of the caller's array, the most significant byte first. Every call moves the position past its value.
/// </summary>
public static class BytesUtils
{
    static Span<byte> Take(byte[] buf, ref uint pos, uint count)
    {
        Span<byte> taken = buf.AsSpan((int)pos, (int)count);
        pos += count;
        return taken;
    }

    public static void Write(byte[] buf, ref uint pos, byte value) => Take(buf, ref pos, 1)[0] = value;
    public static void Write(byte[] buf, ref uint pos, bool value) => Write(buf, ref pos, (byte)(value ? 1 : 0));
    public static void Write(byte[] buf, ref uint pos, char value) => Write(buf, ref pos, (byte)value);
    public static void Write(byte[] buf, ref uint pos, short value) => WriteInt16BigEndian(Take(buf, ref pos, 2), value);
    public static void Write(byte[] buf, ref uint pos, ushort value) => WriteUInt16BigEndian(Take(buf, ref pos, 2), value);
    public static void Write(byte[] buf, ref uint pos, int value) => WriteInt32BigEndian(Take(buf, ref pos, 4), value);
    public static void Write(byte[] buf, ref uint pos, uint value) => WriteUInt32BigEndian(Take(buf, ref pos, 4), value);
    public static void Write(byte[] buf, ref uint pos, long value) => WriteInt64BigEndian(Take(buf, ref pos, 8), value);
    public static void Write(byte[] buf, ref uint pos, ulong value) => WriteUInt64BigEndian(Take(buf, ref pos, 8), value);
    public static void Write(byte[] buf, ref uint pos, float value) => WriteSingleBigEndian(Take(buf, ref pos, 4), value);
    public static void Write(byte[] buf, ref uint pos, double value) => WriteDoubleBigEndian(Take(buf, ref pos, 8), value);

    public static byte ReadByte(byte[] buf, ref uint pos) => Take(buf, ref pos, 1)[0];
    public static bool ReadBoolean(byte[] buf, ref uint pos) => ReadByte(buf, ref pos) == 1;
    public static char ReadChar(byte[] buf, ref uint pos) => (char)ReadByte(buf, ref pos);
    public static short ReadInt16(byte[] buf, ref uint pos) => ReadInt16BigEndian(Take(buf, ref pos, 2));
    public static ushort ReadUInt16(byte[] buf, ref uint pos) => ReadUInt16BigEndian(Take(buf, ref pos, 2));
    public static int ReadInt32(byte[] buf, ref uint pos) => ReadInt32BigEndian(Take(buf, ref pos, 4));
    public static uint ReadUInt32(byte[] buf, ref uint pos) => ReadUInt32BigEndian(Take(buf, ref pos, 4));
    public static long ReadInt64(byte[] buf, ref uint pos) => ReadInt64BigEndian(Take(buf, ref pos, 8));
    public static ulong ReadUInt64(byte[] buf, ref uint pos) => ReadUInt64BigEndian(Take(buf, ref pos, 8));
    public static float ReadFloat(byte[] buf, ref uint pos) => ReadSingleBigEndian(Take(buf, ref pos, 4));
    public static double ReadDouble(byte[] buf, ref uint pos) => ReadDoubleBigEndian(Take(buf, ref pos, 8));
    public static float ReadFloat(int bits) => BitConverter.Int32BitsToSingle(bits);
    public static double ReadDouble(long bits) => BitConverter.Int64BitsToDouble(bits);

    // Fields of a fixed size: two bytes of length, then as much of the value as fits.

    public static void Write(byte[] buf, ref uint pos, uint lengthLimit, string value) =>
        Write(buf, ref pos, lengthLimit, Utf8(value, (int)lengthLimit - 2));

    public static void Write(byte[] buf, ref uint pos, uint lengthLimit, ReadOnlySpan<byte> value)
    {
        Span<byte> field = Take(buf, ref pos, lengthLimit);
        int length = Math.Min(value.Length, field.Length - 2);
        WriteUInt16BigEndian(field, (ushort)length);
        value[..length].CopyTo(field[2..]);
    }

    public static string ReadString(byte[] buf, ref uint pos, ushort lengthLimit) =>
        Encoding.UTF8.GetString(ReadBytes(buf, ref pos, lengthLimit));

    public static byte[] ReadBytes(byte[] buf, ref uint pos, ushort lengthLimit)
    {
        Span<byte> field = Take(buf, ref pos, lengthLimit);
        return field.Slice(2, Math.Min(ReadUInt16BigEndian(field), lengthLimit - 2)).ToArray();
    }

    /// <summary>A longer text is cut between two characters.</summary>
    internal static ReadOnlySpan<byte> Utf8(string text, int mostBytes)
    {
        byte[] bytes = Encoding.UTF8.GetBytes(text ?? "");
        int length = Math.Min(bytes.Length, mostBytes);
        while (length < bytes.Length && (bytes[length] & 0xC0) == 0x80) length--;
        return bytes.AsSpan(0, length);
    }
}
