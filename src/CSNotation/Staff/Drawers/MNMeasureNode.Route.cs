/*
 * Draws the jumps, volta brackets and repeat signs of one measure when isNolinear is 1.
 * drawMeasureNode calls DrawRoute last, after drawTimeSignature has set timeSignatureWidth, from
 * which drawRepeat places an opening repeat at a line's start. The drawing goes through Write for
 * words, Pen.Box for brackets and DrawRepeatSign for repeats. On a combined track jumps and
 * brackets are left out, but repeat signs are still drawn.
 */
using com.quorble.BGT.structs;
using CSAppScripts;
using StageEngine;

namespace com.quorble.MusicalNotation;

// Repeats and jumps, for scores that are not played out.
public partial class MNMeasureNode
{
    /// <summary>Room for chord names between the staff and the brackets.</summary>
    public float voltaLift;

    /// <summary>
    /// Adds up the parts that DrawRepeatSign lays out. SignatureWidth, LineStartWidth and
    /// drawTimeSignature reserve this room, so a change to the sign's layout must be made here too.
    /// </summary>
    float OpeningRepeatWidth =>
        isNolinear == 1 && measureRender.isBeginRepeat == 1 ? ThickBar + 2 * BarGap + LineWidth + Width(spriteSet.dotted) : 0;

    protected void DrawRoute(float x1)
    {
        if (isNolinear != 1) return;
        drawJump();
        drawAlternate(x1);
        drawRepeat(x1);
    }

    public Sprite jumpSprite(int flag) => flag switch
    {
        1 => spriteSet.jump_l_1,
        2 => spriteSet.jump_l_2,
        3 => spriteSet.jump_l_3,
        4 => spriteSet.jump_l_4,
        5 => spriteSet.jump_l_5,
        _ => null,
    };

    public string jumpString(int flag) => flag switch
    {
        1 => "Da Capo",
        2 => "Da Segno",
        3 => "Da Segno Segno",
        4 => "Da Coda",
        5 => "Da Double Coda",
        11 => "D.C. al Coda",
        12 => "D.S. al Coda",
        13 => "D.S.S. al Coda",
        21 => "D.C. al Double Coda",
        22 => "D.S. al Double Coda",
        23 => "D.S.S. al Double Coda",
        31 => "D.C. al Fine",
        32 => "D.S. al Fine",
        33 => "D.S.S. al Fine",
        _ => "",
    };

    /// <summary>
    /// holdX is the share of the text's width that lies left of x: 0 starts the words at x, 1 ends
    /// them there. The words are written first because that yields their width.
    /// </summary>
    void Write(string words, float x, float y, FontStyle style, float holdX)
    {
        SceneObject text = Pen.TakeText(gameObject, "lyricsNode", Color.black, style);
        text.setPosition(x - holdX * Pen.Write(text, words), y);
    }

    public void drawJump()
    {
        if (isCombineTrack) return;
        float yEnd = 6 * spaceHeight, yStart = 7 * spaceHeight;
        float end = measureRender.measureWidth - beatRenderArr[measureRender.beatOffsetLength + measureRender.length - 1].beatWidth / 2;
        for (int i = 0; i < measureRender.jumpStartLength; i++)
        {
            int flag = measureRender.jumpStartArr[i];
            if (jumpSprite(flag) is not { } picture) continue;
            // The ref makes the step below move the chosen stack. Flag 1 shares yEnd with the
            // words that follow: with spaceHeight 10 and a picture 30 high, the first words stand
            // at 60 + 35 = 95, the next at 135.
            ref float y = ref flag == 1 ? ref yEnd : ref yStart;
            Draw(picture, flag == 1 ? end : 10, y, flag == 1 ? 1 : 0, 0);
            y += Height(picture) + 5;
        }
        for (int i = 0; i < measureRender.jumpEndLength; i++, yEnd += 40)
            Write(jumpString(measureRender.jumpEndArr[i]), end, yEnd, FontStyle.Italic, 1);
    }

    public void drawAlternate(float x1)
    {
        if (isCombineTrack || measureRender.alternateNumLength == 0) return;
        float y = 7 * spaceHeight + voltaLift;
        Write(string.Concat(measureRender.alternateNumArr.Take(measureRender.alternateNumLength).Select(n => n + ". ")),
            x1 + 5, y, FontStyle.Normal, 0);
        Pen.Box(gameObject, x1, y + 10, LineWidth, 30);
        // Stops 3.5 spaces short of the measure's end: with x1 -30, width 200 and spaceHeight 10
        // it is 195 long and ends at 165.
        Pen.Box(gameObject, x1, y + 40, measureRender.measureWidth - x1 - 3.5f * spaceHeight, LineWidth);
    }

    /// <summary>A measure's end repeat is drawn with the bar line of the next one, unless it ends its line.</summary>
    public void drawRepeat(float x1)
    {
        // At a line's start it stands behind the signatures.
        if (measureRender.isBeginRepeat == 1)
            DrawRepeatSign(StartsLine ? TimeWidth + Gap - timeSignatureWidth : x1 - ThickBar / 2, 1, true);
        if ((IsLast || EndsLine) && measureRender.endRepeatNum > 0)
            _drawEndRepeat(measureRender, measureRender.measureWidth - ThickBar / 2);
        // StartsLine is true for measure 0, so Before is not read there.
        if (!StartsLine && Before.endRepeatNum >= 1) _drawEndRepeat(Before, x1);
    }

    public void _drawEndRepeat(MeasureRender drawMeasureRender, float rightX)
    {
        // An opening repeat at x1 has already drawn the thick bar over the same span, x1 ±
        // ThickBar / 2.
        bool sharesBar = drawMeasureRender.measureRenderIndex + 1 == Index && measureRender.isBeginRepeat == 1;
        DrawRepeatSign(rightX + ThickBar / 2, -1, !sharesBar);
        if (drawMeasureRender.endRepeatNum <= 2) return;
        Write(drawMeasureRender.endRepeatNum + "x", rightX - spaceHeight, (CountsBelow ? -3.5f : 4.5f) * spaceHeight, FontStyle.Bold, 1);
    }

    /// <summary>Thick bar, thin bar and dots, from the thick bar's outer edge to the right (1) or the left (-1).</summary>
    void DrawRepeatSign(float edge, int side, bool hasThickBar)
    {
        if (hasThickBar) DrawBar(side > 0 ? edge : edge - ThickBar, ThickBar);
        // For edge 100, side -1, spaceHeight 10 and LineWidth 2, the thick bar spans 95 to 100,
        // the thin one 89 to 91, and the dots end at 86.
        float thin = edge + side * (ThickBar + BarGap + LineWidth / 2);
        DrawBar(thin);
        Draw(spriteSet.dotted, thin + side * BarGap, 1.5f * spaceHeight, side > 0 ? 0 : 1);
        Draw(spriteSet.dotted, thin + side * BarGap, 2.5f * spaceHeight, side > 0 ? 0 : 1);
    }
}
