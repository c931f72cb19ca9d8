using System.Globalization;
using System.Text;
using CSUtils;

namespace StgUtils;

/// <summary>Text as escapes and digests.</summary>
public sealed partial class CUnCode
{
    /// <summary>Everything beyond ASCII as \uXXXX.</summary>
    public static string StringToUnicode(string inputText) => Escape(inputText, c => c > 127);
    public static string StringToUnicode00(string inputText) => Escape(inputText, _ => true);

    static string Escape(string text, Func<char, bool> isEscaped) =>
        string.Concat(text.Select(c => isEscaped(c) ? $"\\u{(int)(char.IsSurrogate(c) ? '\uFFFD' : c):X4}" : c.ToString()));

    public static string UnicodeToString(string srcText)
    {
        var text = new StringBuilder();
        for (int i = 0; i < srcText.Length; i++)
        {
            if (i + 6 <= srcText.Length && srcText[i] == '\\' && srcText[i + 1] == 'u')
            {
                text.Append((char)ushort.Parse(srcText.AsSpan(i + 2, 4), NumberStyles.AllowHexSpecifier, CultureInfo.InvariantCulture));
                i += 5;
            }
            else text.Append(srcText[i]);
        }
        return text.ToString();
    }

    /// <summary>Characters that the old Chinese code page lacks become question marks.</summary>
    public static string GB2312ToUTF8(string srcText) => Gb2312.GetString(Gb2312.GetBytes(srcText));
    public static string UTF8ToGB2312(string srcText) => GB2312ToUTF8(srcText);
    static Encoding Gb2312 => CodePagesEncodingProvider.Instance.GetEncoding("GB2312");

    public static string GetMD532(string content) => CString.GetMD5(content).ToUpperInvariant();
}
