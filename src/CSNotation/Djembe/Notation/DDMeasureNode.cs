using com.quorble.BGT.structs;
using CSAppScripts;
using StageEngine;

namespace CSNotation;

/// <summary>Draws a measure of djembe notation: bar line, flat beams, time signature and number.</summary>
public sealed class DDMeasureNode : DDNode
{
    static readonly Vector2 Middle = new(0.5f, 0.5f);

    public float baseNoteWidth;
    public MeasureRender measureRender;
    public MeasureRender[] measureRenderArr;

    int Index => measureRender.measureRenderIndex;

    public void initMeasureNode() => Begin(Index, measureRender.measureOffsetWidth);

    public void drawMeasureNode()
    {
        float x = drawSplit();
        drawNoteBar();
        drawTimeSignature();
        drawMeasureRenderIndex(x);
    }

    /// <summary>Halfway through the room that the beat before leaves after a head of this width.</summary>
    float GapMiddle(float headWidth) =>
        Index == 0 ? 0 : -MathF.Min(baseNoteWidth, (beatRenderArr[measureRender.beatOffsetLength - 1].beatWidth - headWidth) / 2);

    float drawSplit()
    {
        float x = GapMiddle(HeadWidth);
        Box(Middle, x, 0, 1, DDConfig.measureHeight);
        if (Index == measureRenderArr.Length - 1) Box(Middle, measureRender.measureWidth, 0, 1, DDConfig.measureHeight);
        return x;
    }

    // Beams

    void drawNoteBar()
    {
        int first = measureRender.beatOffsetLength;
        for (int group = 0; group < measureRender.lineGroupLength; group++)
        {
            int size = measureRender.lineGroupArr[group];
            if (size > 1) drawGroup(first, size);
            first += size;
        }
    }

    float StemOf(int beat) => HeadWidth + beatRenderArr[beat].beatOffsetMeasureWidth - stemWidth;

    void drawGroup(int first, int size)
    {
        int last = first + size - 1;
        Box(LeftMiddle, StemOf(first), DDConfig.beatEndY, StemOf(last) - StemOf(first) + stemWidth, spaceHeight / 2);
        float y = DDConfig.beatEndY;
        for (int level = 16; level <= 128; level *= 2)
        {
            y -= spaceHeight;
            for (int i = first; i <= last; i++)
            {
                if (beatRenderArr[i].duration < level) continue;
                if (i < last && beatRenderArr[i + 1].duration >= level) Beam(StemOf(i), StemOf(i + 1), y);
                else if (i == first || beatRenderArr[i - 1].duration < level)
                {
                    bool pointsRight = i == first || (i < last && beatRenderArr[i - 1].duration <= beatRenderArr[i + 1].duration);
                    Beam(StemOf(i), StemOf(i) + (pointsRight ? HeadWidth : -HeadWidth), y);
                }
            }
        }
    }

    void Beam(float from, float to, float y)
    {
        int length = (int)MathF.Abs(to - from + stemWidth);
        Box(LeftTop, (from + to - length + stemWidth) / 2, y + spaceHeight / 4, length, spaceHeight / 2);
    }

    // Numbers

    void drawTimeSignature()
    {
        (int numerator, int denominator) = (measureRender.numerator, measureRender.denominator);
        if (Index > 0 && measureRenderArr[Index - 1].numerator == numerator && measureRenderArr[Index - 1].denominator == denominator)
            return;

        Sprite[] upper = Digits(numerator, spriteSet.tempoSpriteMap), lower = Digits(denominator, spriteSet.tempoSpriteMap);
        float upperX = Indent(upper, lower), lowerX = Indent(lower, upper);
        float width = MathF.Max(upperX + upper.Sum(WidthOf), lowerX + lower.Sum(WidthOf));
        float x = Index == 0 ? -(width + 10) : GapMiddle(spriteSet.noteHeadBass.Pixels.width);
        Color ink = Color.black with { a = Index == 0 ? 0.8f : 0.5f };
        Write(upper, Vector2.zero, x + upperX, 2, ink);
        Write(lower, LeftTop, x + lowerX, -2, ink);
    }

    /// <summary>A single digit is centred on two.</summary>
    static float Indent(Sprite[] own, Sprite[] other) => own.Length == 1 && other.Length == 2 ? WidthOf(other[0]) - WidthOf(own[0]) / 2 : 0;

    void drawMeasureRenderIndex(float x) =>
        Write(Digits(Index, spriteSet.indexSpriteMap), new Vector2(0.5f, 0), x, DDConfig.measureHeight / 2 + 5, CCPieceNode.Gray);

    static Sprite[] Digits(int number, Dictionary<string, Sprite> pictures) =>
        [.. PracticeResults.Text(number).Select(digit => CCStaveSpriteSet.Of(pictures, digit))];

    static float WidthOf(Sprite digit) => digit.Pixels.width * Scale;

    void Write(Sprite[] digits, Vector2 pivot, float x, float y, Color color)
    {
        foreach (Sprite digit in digits)
        {
            Draw(digit, pivot, x, y).Get<Image>().Color = color;
            x += WidthOf(digit);
        }
    }
}
