namespace CSNotation;

/// <summary>A view with a row of chords, whose marks and places anybody may change.</summary>
public interface IChordStrip
{
    ChordRow Row { get; }
}

public static class ChordStripCells
{
    public static void setHighLight(this IChordStrip strip, int index, bool isOn) => strip.Row.setHighLight(index, isOn);
    public static void switchHighLight(this IChordStrip strip, int index) => strip.Row.switchHighLight(index);
    public static void clearAlpha(this IChordStrip strip) => strip.Row.clearAlpha();
    public static void clearFlag(this IChordStrip strip) => strip.Row.clearFlag();
    public static void clearStatusFlag(this IChordStrip strip) => strip.Row.clearStatusFlag();
    public static void resetStatus(this IChordStrip strip) => strip.Row.clearFlag();
    public static void scrollTo(this IChordStrip strip, int index) => strip.Row.scrollTo(index);

    public static void setLayout(this IChordStrip strip, int left, int right, int top, int bottom, float spacing) =>
        strip.Row.setLayout(left, right, top, bottom, spacing);
}
