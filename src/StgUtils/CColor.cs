using System.Globalization;
using StageEngine;

namespace StgUtils;

/// <summary>Colours from numbers and texts.</summary>
public static class CColor
{
    // Channels are divided by 256: "FF" is a little less than 1, as in every palette of the app.
    const float c1_256 = 1 / 256f;
    static readonly Dictionary<int, Color> colorDic = [];

    /// <summary>A rainbow by sine waves.</summary>
    public static Color GetColor(float value) => new(Wave(value), Wave(value + 2), Wave(value + 4));
    static float Wave(float value) => (MathF.Sin(value) + 1) * 0.5f;

    /// <summary>Degrees below 360, and 0 to 1.</summary>
    public static Color HSVToRGB(float h, float s, float v)
    {
        float sector = h / 60, c = s * v, x = c * (1 - Math.Abs(sector % 2 - 1)), m = v - c;
        (float r, float g, float b) = sector switch
        {
            < 1 => (c, x, 0f),
            < 2 => (x, c, 0f),
            < 3 => (0f, c, x),
            < 4 => (0f, x, c),
            < 5 => (x, 0f, c),
            < 6 => (c, 0f, x),
            _ => (0f, 0f, 0f),
        };
        return new(r + m, g + m, b + m);
    }

    /// <summary>Any whole degrees, and percent.</summary>
    public static Color HSVToRGB(int h, byte s, byte v) => HSVToRGB((float)Hue(h), s / 100f, v / 100f);

    public static Color HSVToRGB(int h)
    {
        h = Hue(h);
        if (!colorDic.TryGetValue(h, out Color color)) colorDic[h] = color = HSVToRGB((float)h, 1, 1);
        return color;
    }

    static int Hue(int h) => (h % 360 + 360) % 360;

    public static Color GetRandomColor() => HSVToRGB(RandomSource.Range(0, 256));

    /// <summary>"#RRGGBB" or "#RRGGBBAA", the mark may be missing; the given colour for anything else.</summary>
    public static Color SetColor(Color defColor, string colorStr)
    {
        string text = (colorStr ?? "").Trim();
        if (text.StartsWith('#')) text = text[1..];
        if (text.Length < 6) return defColor;
        bool hasAlpha = text.Length >= 8;
        if (!uint.TryParse(text.AsSpan(0, hasAlpha ? 8 : 6), NumberStyles.AllowHexSpecifier, null, out uint value)) return defColor;
        float alpha = hasAlpha ? (value & 255) * c1_256 : 1;
        if (hasAlpha) value >>= 8;
        return new((value >> 16) * c1_256, (value >> 8 & 255) * c1_256, (value & 255) * c1_256, alpha);
    }

    /// <summary>At most eight characters, each moved to the nearest hexadecimal digit.</summary>
    public static string ColorStrLimit(string colorStr) =>
        string.IsNullOrEmpty(colorStr)
            ? "000000ff"
            : string.Concat(colorStr.Take(8)
                .Select(c =>
                    c switch
                    {
                        < '0' => '0',
                        > '9' and < 'A' => '9',
                        > 'F' and < 'a' => 'F',
                        > 'f' => 'f',
                        _ => c,
                    }));

    public static Color FixA(Color color, float a) => color.WithAlpha(a);
}
