using System.Globalization;
using System.Runtime.InteropServices;
using System.Text;
using System.Text.Json.Nodes;
using com.quorble.common;
using CSUtils;
using StageEngine;
using StgUtils;

namespace CSAppScripts;

// Colours, screen positions, arrays and certificate texts.
public static partial class UtilTools
{
    /// <summary>Clear white for no text, red for text that is no colour.</summary>
    public static Color hexToColor(string hex)
    {
        if (string.IsNullOrEmpty(hex)) return new Color(1, 1, 1, 0);
        try { return ColorUtil.hexToColor(hex); }
        catch (Exception e) when (e is FormatException or ArgumentException or OverflowException) { return Color.red; }
    }

    public static Color getColor(int r, int g, int b, int a = 255) => ColorUtil.rgb(r, g, b, a);

    public static string ColorToHex(Color c)
    {
        Color32 bytes = c;
        return $"{bytes.r:X2}{bytes.g:X2}{bytes.b:X2}{bytes.a:X2}";
    }

    // Relative positions are stored negated: a positive one lies left of and below its anchor at the upper right.
    public static Vector2 convertAbsPos(Vector2 pos) => new(-(pos.x * ScreenResolution.width), -(pos.y * ScreenResolution.height));
    public static Vector2 convertRelPos(Vector2 pos) => new(-(pos.x / ScreenResolution.width), -(pos.y / ScreenResolution.height));

    /// <summary>Thousandths of the screen to UI units, and back.</summary>
    public static Vector2 convertToAbsDrawPos(Vector2 pos) =>
        new(pos.x * ScreenResolution.width / 1000, pos.y * ScreenResolution.height / 1000);
    public static Vector2 convertToRelDrawPos(Vector2 pos) =>
        new(MathF.Floor(pos.x / ScreenResolution.width * 1000), MathF.Floor(pos.y / ScreenResolution.height * 1000));

    public static int[] byteArrToIntArr(byte[] bArr) => bArr == null ? null : Array.ConvertAll(bArr, b => (int)b);
    public static int[] sbyteArrToIntArr(sbyte[] bArr) => bArr == null ? null : Array.ConvertAll(bArr, b => (int)b);
    public static byte[] intArrToByteArr(int[] intArr) => intArr == null ? null : Array.ConvertAll(intArr, i => (byte)i);
    public static sbyte[] intArrToSByteArr(int[] intArr) => intArr == null ? null : Array.ConvertAll(intArr, i => (sbyte)i);

    public static byte[] floatArr2ByteArr(float[] datas) => MemoryMarshal.AsBytes<float>(datas).ToArray();
    public static byte[] intArr2ByteArr(int[] datas) => MemoryMarshal.AsBytes<int>(datas).ToArray();
    public static byte[] shortArr2ByteArr(short[] datas) => datas.Length == 0 ? new byte[1] : MemoryMarshal.AsBytes<short>(datas).ToArray();
    public static float[] byteArr2FloatArr(byte[] datas) =>
        MemoryMarshal.Cast<byte, float>(datas.AsSpan(0, datas.Length / 4 * 4)).ToArray();

    /// <summary>The signed 16-bit number at the start of each group of four bytes.</summary>
    public static int[] byteArr2IntArr(byte[] datas)
    {
        var result = new int[datas.Length / 4];
        for (int i = 0; i < result.Length; i++) result[i] = BitConverter.ToInt16(datas, i * 4);
        return result;
    }

    /// <summary>Every other sample.</summary>
    public static float[] convert32to16k(float[] bytes)
    {
        var result = new float[bytes.Length / 2];
        for (int i = 0; i < result.Length; i++) result[i] = bytes[i * 2];
        return result;
    }

    public static short[] SplitArray(short[] Source, int StartIndex, int EndIndex) =>
        Source.AsSpan(StartIndex, EndIndex - StartIndex + 1).ToArray();

    /// <summary>The table must hold whole numbers under the keys from 0 to its length.</summary>
    public static int[] ConvertLuaTableToIntArr(LuaTable table) =>
        [.. Enumerable.Range(0, LengthOf(table) + 1)
            .Select(key => int.Parse(FormattableString.Invariant($"{table[key]}"), CultureInfo.InvariantCulture))];

    /// <summary>As scripts count it: from key 1 up to the first gap.</summary>
    internal static int LengthOf(LuaTable table)
    {
        int length = 0;
        while (table[length + 1] != null) length++;
        return length;
    }

    public static int[] jsonArrToIntArr(JsonNode jsonArray) =>
        jsonArray is JsonArray ? [.. jsonArray.Items().Select(n => n.AsInt())] : null;
    public static string[] jsonArrToStringArr(JsonNode jsonArray) =>
        jsonArray is JsonArray ? [.. jsonArray.Items().Select(n => n.AsText())] : null;

    /// <summary>"[1,2,]"; the last comma belongs to the form.</summary>
    public static string arrToString<T>(T[] arr) => listToString(arr);

    public static string listToString<T>(IReadOnlyList<T> list)
    {
        var text = new StringBuilder("[");
        foreach (T item in list) text.Append(FormattableString.Invariant($"{item}")).Append(',');
        return text.Append(']').ToString();
    }

    public static ulong currentMillisecond() => (ulong)TimeUtil.TimeUtil.currentMillisecond();
    public static long Ticks() => DateTime.UtcNow.Ticks;

    /// <summary>Begin and end of a course as its certificate writes them; times in Unix seconds, shown in local time.</summary>
    public static string calDiplomaTime(long beginTime, long endTime, int type = 0)
    {
        DateTime begin = Local(beginTime);
        DateTime end = endTime < 1 || endTime < beginTime ? DateTime.Now : Local(endTime);
        return type switch
        {
            1 => Format("{0:MM/dd HH:mm} - {1:MM/dd HH:mm}"),
            2 => Format("{0:yyyy/MM/dd HH:mm}"),
            3 => Format("{0:HH:mm:ss}"),
            4 => Format("{0:yy/MM/dd HH:mm}"),
            5 => Format("{0:HH:mm}"),
            _ => Format("{0:yyyy年MM月dd日} - {1:yyyy年MM月dd日}"),
        };

        string Format(string pattern) => string.Format(CultureInfo.InvariantCulture, pattern, begin, end);
    }

    static DateTime Local(long unixSeconds) => DateTime.UnixEpoch.ToLocalTime().AddSeconds(unixSeconds);

    public static string getDiplomaNumber(int number, long endTime) =>
        string.Create(CultureInfo.InvariantCulture, $"10{Local(endTime):yyyyMMdd}{endTime % 601:000}");

    /// <summary>Whether a time signature can have this lower number.</summary>
    public static bool checkDen(int den) => den >= 1 && (den & (den - 1)) == 0;
}
