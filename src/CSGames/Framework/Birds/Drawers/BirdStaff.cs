using com.quorble.BGT.structs;
using com.quorble.MusicalNotation;

namespace CSGames;

/// <summary>
/// The five lines with clef and key, which stand still. Its own place is the middle of the lowest line. A scene that has lines of its own
/// gives it a lineWidth of 0.
/// </summary>
public sealed class BirdStaff : Component
{
    const int Lines = 5;

    public float spaceHeight = 40;
    [TemplateField] float lineWidth = 1800, lineThickness = 4, clefX = -570;
    [TemplateField] Color clefColor = BGSpriteSet.Ink;
    [TemplateField] bool showsKey = true;

    /// <summary>Where clef and key end.</summary>
    public float KeyEnd(in MeasureRender measure) => clefX + (2 + 0.75f * Math.Abs(BirdNotation.Fifths(measure))) * spaceHeight;

    public void Show(in MeasureRender measure)
    {
        BGSpriteSet.Clear(Object);
        for (int k = 0; k < Lines && lineWidth > 0; k++)
        {
            (float height, float thickness) = StripStaff.LineAt(Object, k * spaceHeight, lineThickness);
            BGSpriteSet.Picture(Object, "lineNode" + k, null, new(0, height), new(lineWidth, thickness), BGSpriteSet.Ink);
        }
        BirdNotation.DrawClef(Object, measure.clef, clefX, spaceHeight).Color = clefColor;
        if (showsKey) BirdNotation.DrawKey(Object, measure, clefX + 2 * spaceHeight, spaceHeight, clefColor);
    }
}
