using System.Buffers.Binary;
using System.Text;

namespace CSUtils;

/// <summary>
/// The T2L4 frame, in which a byte stream carries whole messages: D2, D2 + n, n bytes of length, the payload, C9, C8.
/// By convention a payload begins with a module byte and a message type. Beside it, small helpers for byte arrays.
/// </summary>
public static class CBytes
{
    const string tag = "CBytes";
    public const byte c210 = 0xD2, c201 = 0xC9, c200 = 0xC8;
    /// <summary>A peer that announces more is not believed; nothing it sends is kept.</summary>
    public const int LongestPayload = 4 << 20;
    const int Wrapping = 4, ShortestFrame = 6, MostShownBytes = 5, MostReportedBytes = 21;

    // Frames

    public static byte[] MessageSerialize(string msg) => MessageSerialize([Encoding.UTF8.GetBytes(msg)]);
    public static byte[] MessageSerialize(byte moduleType, byte msgType, byte[] bytes) => MessageSerialize([[moduleType, msgType], bytes]);

    public static byte[] MessageSerialize(byte moduleType, byte msgType, string msg) =>
        MessageSerialize(moduleType, msgType, Encoding.UTF8.GetBytes(msg));

    public static byte[] MessageSerialize(byte[][] bytess)
    {
        int length = bytess.Sum(part => part.Length);
        byte[] lengthField = S_10进制到256进制(length);
        var frame = new byte[length + lengthField.Length + Wrapping];
        int at = 2;
        foreach (byte[] part in bytess.Prepend(lengthField))
        {
            part.CopyTo(frame, at);
            at += part.Length;
        }
        (frame[0], frame[1]) = (c210, (byte)(c210 + lengthField.Length));
        (frame[^2], frame[^1]) = (c201, c200);
        return frame;
    }

    /// <summary>Looks at both ends only.</summary>
    public static bool L3BytesIsSerialize(byte[] bytes) =>
        bytes is { Length: >= ShortestFrame } and [c210, >= 0xD3 and <= 0xDB, .., c201, c200];

    /// <summary>A finished frame as it is; anything else as the payload of one.</summary>
    public static byte[] Framed(byte[] bytes) => L3BytesIsSerialize(bytes) ? bytes : MessageSerialize([bytes]);

    /// <summary>
    /// Joins a chunk to what was kept, hands over each whole payload and keeps the rest. After an error nothing is kept, and
    /// the next chunk has to begin with a frame.
    /// </summary>
    public static void RecvCuttingBytes(byte[] newBytes, int usefulLength, ref byte[] oldData, Action<byte[]> onMsgHande)
    {
        if (newBytes == null)
        {
            CLog.i(tag, "错误...newBytes == null.");
            return;
        }
        ReadOnlySpan<byte> rest = newBytes.AsSpan(0, usefulLength);
        if (oldData != null) rest = (byte[])[.. oldData, .. rest];
        oldData = null;
        if (rest is not ([] or [c210] or [c210, >= 0xD3 and <= 0xDC, ..]))
        {
            CLog.i(tag, "超级错误...协议开头对不上....." + string.Join("...", rest[..Math.Min(3, rest.Length)].ToArray()));
            return;
        }
        if (rest.Length is > 0 and < ShortestFrame) _MsgError(rest.ToArray(), 0);

        while (rest.Length >= ShortestFrame)
        {
            if (!ReadHead(rest, out int head, out int length)) return;
            int end = head + length + 2;
            if (end > rest.Length) break;
            if (rest[end - 2] != c201 || rest[end - 1] != c200)
            {
                CLog.i(tag, $"超级错误..协议结束对不上.....{rest[end - 2]}...{rest[end - 1]}");
                return;
            }
            onMsgHande(rest.Slice(head, length).ToArray());
            rest = rest[end..];
        }
        if (rest.Length > 0) oldData = rest.ToArray();
    }

    static bool ReadHead(ReadOnlySpan<byte> frame, out int head, out int length)
    {
        int width = frame[1] - c210;
        head = 2 + width;
        length = width is >= 1 and <= 4 ? BigEndian(frame[2..head]) : -1;
        if (length is >= 0 and <= LongestPayload) return true;
        CLog.i(tag, $"超级错误..长度不对........{frame[1]}.");
        return false;
    }

    static void _MsgError(byte[] newBytes, int loopCount)
    {
        CLog.i(tag, $" TCP接收到错误的消息____ {loopCount}____ {newBytes.Length}....{Encoding.UTF8.GetString(newBytes)}");
        CLog.i(tag, $"提示---(消息不满足T2L4协议)    {loopCount}   {newBytes.Length}  {Listed(newBytes.Take(MostReportedBytes))}");
    }

    // Numbers, the highest byte first

    /// <summary>Without leading zero bytes.</summary>
    public static byte[] S_10进制到256进制(int number)
    {
        Span<byte> bytes = stackalloc byte[4];
        BinaryPrimitives.WriteInt32BigEndian(bytes, number);
        return bytes.TrimStart((byte)0).ToArray();
    }

    public static byte[] S_10进制到256进制(int number, int length) =>
        [.. Enumerable.Range(0, length).Select(i => (byte)(number >> Shift(i, length)))];

    public static int S_256进制到10进制(byte[] bytes, int startIndex, int length) => BigEndian(bytes.AsSpan(startIndex, length));
    public static uint S_256进制到10进制(byte[] bytes) => (uint)BigEndian(bytes);

    static int BigEndian(ReadOnlySpan<byte> bytes)
    {
        int number = 0;
        for (int i = 0; i < bytes.Length; i++) number += bytes[i] << Shift(i, bytes.Length);
        return number;
    }

    static int Shift(int index, int length) => 8 * ((length - 1 - index) % 4);

    // Arrays, streams and files

    public static byte[] SubBytes(byte[] bytes, int startIndex, int length) => bytes.AsSpan(startIndex, length).ToArray();
    public static byte[] Cut(byte[] bytes, int startIndex, int length) => SubBytes(bytes, startIndex, length);
    public static byte[] Intercept(byte[] bytes, int startPos, int len) => SubBytes(bytes, startPos, len);
    public static byte[] Add(byte[] bytes1, byte[] bytes2) => [.. bytes1, .. bytes2];

    public static byte[] StreamToBytes(MemoryStream stream) => stream.ToArray();
    public static MemoryStream BytesToStream(byte[] bytes) => new(bytes);
    public static MemoryStream FileToStream(string fileName) => new(File.ReadAllBytes(fileName));

    /// <summary>From the stream's position on; afterwards it stands at its start.</summary>
    public static void StreamToFile(Stream stream, string fileName)
    {
        using (FileStream file = File.Create(fileName)) stream.CopyTo(file);
        stream.Position = 0;
    }

    /// <summary>Five bytes at most, whatever the length asked for: "(1_2_3_4_5_...)".</summary>
    public static string ToStr(byte[] bytes, byte length = 0, uint startPos = 0)
    {
        long unshown = bytes.Length - startPos - MostShownBytes;
        string end = unshown > 1 ? "...)" : unshown == 1 ? ")" : "";
        return "(" + Listed(bytes.Skip((int)startPos).Take(MostShownBytes)) + end;
    }

    static string Listed(IEnumerable<byte> bytes) => string.Concat(bytes.Select(b => b + "_"));
}
