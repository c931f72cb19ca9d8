using System.Numerics;

namespace CSUtils;

/// <summary>Numbers in groups of seven bits, the lowest first; every byte but the last has its high bit set.</summary>
public static class VarintUtil
{
    const int MostBytes = 5;

    public static int ComputeRawVarint32Size(int value) => BitOperations.Log2((uint)value) / 7 + 1;
    public static bool IsVarintEnd(byte value) => value < 0x80;

    /// <summary>At the start of a new array of this length.</summary>
    public static byte[] WriteRawVarint32(int value, int length)
    {
        var bytes = new byte[length];
        uint rest = (uint)value;
        int at = 0;
        for (; rest >= 0x80; rest >>= 7) bytes[at++] = (byte)(rest | 0x80);
        bytes[at] = (byte)rest;
        return bytes;
    }

    public static int GetVarintValue(byte[] buffer)
    {
        int value = 0;
        for (int i = 0; i < Math.Min(buffer.Length, MostBytes); i++)
        {
            value |= (buffer[i] & 0x7F) << 7 * i;
            if (IsVarintEnd(buffer[i])) break;
        }
        return value;
    }
}
