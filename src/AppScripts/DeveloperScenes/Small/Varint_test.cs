/*
 * Sends a fixed list of integers through the varint helpers and logs value, encoded length, bytes
 * and decoded number for a reader to compare; nothing is asserted.
 */
using CSUtils;

namespace AppScripts;

/// <summary>Writes numbers as varints, reads them back and logs the bytes.</summary>
public static class Varint_test
{
    const string tag = "Varint_test";

    public static void VarintTests()
    {
        foreach (int value in (int[])[12, 128, 100028, 2361028, 659851028, 1023654528]) VarintTest(value);
    }

    public static void VarintTest(int value)
    {
        int length = VarintUtil.ComputeRawVarint32Size(value);
        // Five bytes hold the longest 32-bit varint; a shorter one leaves zeros behind it.
        byte[] bytes = VarintUtil.WriteRawVarint32(value, length), buffer = new byte[5];
        bytes.CopyTo(buffer, 0);
        CLog.E(tag,
            $"...:.{value}/{length}....{CString.ToStr(bytes)},...........{VarintUtil.GetVarintValue(buffer)}......{CString.ToStr(buffer)}");
    }
}
