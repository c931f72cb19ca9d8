using com.quorble.BGT.structs;

namespace CSGames;

/// <summary>
/// Draws the bar lines of a measure, and its clef where that changes. The first clef stands still: see <see cref="BirdStaff"/>.
/// </summary>
public sealed class BGMeasureNode : CCNode
{
    /// <summary>What the owner leaves free before a measure that changes the clef.</summary>
    public const float ClefRoom = 130;
    const float Thickness = 3;

    public float spaceHeight, cursorOffsetWidth, baseNoteWidth;
    public MeasureRender measureRender;
    public MeasureRender[] measureRenderArr = [];
    public BeatRender[] beatRenderArr = [];

    public static bool ChangesClef(MeasureRender[] measures, int index) => index > 0 && measures[index].clef != measures[index - 1].clef;

    public void initMeasureNode() =>
        gameObject = BGSpriteSet.Holder(NameOf(measureRender.measureRenderIndex), measureRender.measureOffsetWidth + cursorOffsetWidth);

    public void drawMeasureNode()
    {
        int index = measureRender.measureRenderIndex;
        // Counted from the left edge of a figure.
        float x = -BGBeatNode.FigureSize / 2;
        if (index > 0) x -= MathF.Min(baseNoteWidth, (beatRenderArr[measureRender.beatOffsetLength - 1].beatWidth - 20) / 2);
        drawSplit(x);
        if (index == measureRenderArr.Length - 1) drawSplit(measureRender.measureWidth - BGBeatNode.FigureSize / 2);
        if (ChangesClef(measureRenderArr, index)) BirdNotation.DrawClef(gameObject, measureRender.clef, x - ClefRoom / 2, spaceHeight);
    }

    void drawSplit(float x) =>
        BGSpriteSet.Picture(gameObject, "splitNode", null, new(x, 2 * spaceHeight), new(Thickness, 4 * spaceHeight), BGSpriteSet.Ink);
}
