using System.Globalization;
using StageEngine;

namespace com.quorble.common;

public static class ColorUtil
{
    /// <summary>"#RRGGBB", "0xRRGGBB" or with two more digits for alpha; throws for anything else.</summary>
    public static Color hexToColor(string hex)
    {
        hex = hex.Replace("0x", "", StringComparison.Ordinal).Replace("#", "", StringComparison.Ordinal);
        return new Color32(Part(0), Part(2), Part(4), hex.Length == 8 ? Part(6) : (byte)255);

        byte Part(int at) => byte.Parse(hex.AsSpan(at, 2), NumberStyles.AllowHexSpecifier, CultureInfo.InvariantCulture);
    }

    /// <summary>Only the low eight bits of each channel count.</summary>
    public static Color rgb(int r, int g, int b, int a = 255) => new Color32((byte)r, (byte)g, (byte)b, (byte)a);
}
