/*
 * Draws the bar lines, key and time, underlines and tuplet arcs of one measure into a node of its
 * own. The caller fills the public fields, then calls initMeasureNode, which makes the node and
 * the scaled sizes, and then drawMeasureNode. Beats are addressed by their index in beatRenderArr,
 * where the measure's own begin at beatOffsetLength.
 */
using com.quorble.BGT;
using com.quorble.BGT.structs;
using StageEngine;

/// <summary>Draws what belongs to a measure in numbered notation: bar lines, the underlines of short notes, tuplets.</summary>
public sealed class NSMeasureNode : CCPieceNode
{
    /// <summary>
    /// Centred on 20, a bar line reaches from -16 to 56.
    /// </summary>
    const float BarLineY = 20, BarLineHeight = 72, LineThickness = 3;

    public float baseNoteWidth;
    public int measureCount;
    public MeasureRender measureRender;
    public MeasureRender[] measureRenderArr;
    public BeatRender[] beatRenderArr;
    /// <summary>How high above the digits key and time stand; null leaves them to another row.</summary>
    public float? signHeight;
    /// <summary>The size of a digit.</summary>
    public float numWidth, numHeight;

    float nodeScale = 1;

    /// <summary>Where the underlines lie, from 0 for that of an eighth.</summary>
    public static float UnderlineY(int level, float scale) => -9.5f - 6 * level * scale;

    public void initMeasureNode(float scale)
    {
        Begin(measureRender.measureRenderIndex, measureRender.measureOffsetWidth);
        Sprite eight = spriteSet.getFretSprite(8);
        (numWidth, numHeight, nodeScale) = (Width(eight), Height(eight), scale);
        // This node is not scaled, unlike a beat's, so sizes are multiplied by hand. Begin sets
        // radius anew, so a repeated call does not scale it twice.
        radius *= scale;
    }

    /// <summary>
    /// The scale must be the one given to initMeasureNode: the underlines take their widths from
    /// the stored one and their heights from this one.
    /// </summary>
    public void drawMeasureNode(float scale)
    {
        float x = drawSplit(scale);
        if (signHeight is { } height) DrawSigns(x, height);
        drawNoteBar(scale);
        drawTuplet();
    }

    /// <summary>Returns where the opening bar line stands.</summary>
    public float drawSplit(float scale)
    {
        // Looks at the last beat of the measure before; the index is tested first because the
        // first measure has none. If half that beat's width is enough, the line moves off the
        // measure's edge by baseNoteWidth less the scaled radius.
        bool hasRoom = measureRender.measureRenderIndex > 0
            && beatRenderArr[measureRender.beatOffsetLength - 1].beatWidth / 2 >= baseNoteWidth;
        float x = hasRoom ? spriteSet.Radius * scale - baseNoteWidth : 0;
        Bar(x, BarLineY, LineThickness, BarLineHeight, Color.black.WithAlpha(0.6f));
        if (measureRender.measureRenderIndex + 1 != measureCount) return x;

        Color ink = Color.black.WithAlpha(0.8f);
        // A short last note would stand under it.
        float end = MathF.Max(measureRender.measureWidth, DigitMiddle(measureRender.beatOffsetLength + measureRender.length - 1) + radius + 16);
        Bar(end, BarLineY, 4.2f, BarLineHeight, ink);
        Bar(end - 10, BarLineY, LineThickness, BarLineHeight, ink);
        return x;
    }

    /// <summary>The key and the time, at the start and where they change: without them the digits would mean other notes.</summary>
    void DrawSigns(float x, float y)
    {
        int index = measureRender.measureRenderIndex;
        // The first measure is compared with itself, which is why index 0 is tested separately
        // below.
        ref MeasureRender before = ref measureRenderArr[Math.Max(0, index - 1)];
        // Writing the key moves x on, so the time follows it after a gap of 14; otherwise the time
        // starts at x itself.
        if (index == 0 || before.key != measureRender.key) x = Write(KeyName(measureRender.key)) + 14;
        if (index == 0 || (before.numerator, before.denominator) != (measureRender.numerator, measureRender.denominator))
            Write($"{measureRender.numerator}/{measureRender.denominator}");

        // A minor key counts from the major one with the same signs.
        static string KeyName(int key) => BGTUtil.GetKeyName(key < 0 ? -20 - -key % 10 : 20 + key % 10);

        float Write(string text)
        {
            Dictionary<string, Sprite> letters = spriteSet.littleLetterSpriteMap;
            // drawNum puts the middle of the first character on the point, so half its width is
            // added to make the text begin at x.
            float half = Width(CCStaveSpriteSet.Of(letters, text[0])) / 2;
            return x + drawNum(gameObject, text, new Vector2(x + half, y), Color.black, letters, 0, 1);
        }
    }

    public void drawNoteBar(float scale)
    {
        int first = measureRender.beatOffsetLength;
        // The lengths count beats and follow one another: from beat 8, lengths 1 and 3 give a
        // single at 8 and a group from 9 to 11.
        foreach (int length in measureRender.lineGroupArr.AsSpan(0, measureRender.lineGroupLength))
        {
            if (length == 1) drawSingle(first, scale);
            else drawGroup(first, length, scale);
            first += length;
        }
    }

    public void drawSingle(int index, float scale)
    {
        for (int level = 0; level < TabRhythm.FlagsOf(beatRenderArr[index].duration); level++) Underline(index, index, level, scale);
    }

    public void drawGroup(int index, int length, float scale)
    {
        int last = index + length - 1;
        Underline(index, last, 0, scale);
        // Levels 1 to 3 need durations of at least 16, 32 and 64. Each unbroken run gets one line:
        // durations 8, 16, 16, 8 give a second line under the middle two only.
        for (int level = 1; level <= 3; level++)
            for (int beat = index; beat <= last; beat++)
            {
                if (beatRenderArr[beat].duration < 8 << level) continue;
                int first = beat;
                while (beat < last && beatRenderArr[beat + 1].duration >= 8 << level) beat++;
                Underline(first, beat, level, scale);
            }
    }

    float DigitMiddle(int beat) => beatRenderArr[beat].beatOffsetMeasureWidth + radius + numWidth * nodeScale / 2;

    void Underline(int first, int last, int level, float scale)
    {
        float left = DigitMiddle(first) - radius, right = DigitMiddle(last) + radius;
        Bar((left + right) / 2, UnderlineY(level, scale), right - left, LineThickness);
    }

    public void drawTuplet()
    {
        for (int i = 0; i < measureRender.tupletLength; i++)
        {
            // tupletIndexArr counts from the measure's first beat: with an offset of 8, index 2
            // and count 3 cover beats 10 to 12.
            int first = measureRender.beatOffsetLength + measureRender.tupletIndexArr[i];
            int last = first + measureRender.tupletCountArr[i] - 1;
            float rise = 0;
            for (int beat = first; beat <= last; beat++) rise = MathF.Max(rise, NSBeatNode.RiseOf(spriteSet, beatRenderArr[beat]));

            float left = DigitMiddle(first), span = DigitMiddle(last) - left;
            // Digit height and rise are unscaled, but radius already is scaled, so it stays
            // outside the product.
            var top = new Vector2(left + span / 2, (numHeight + rise) * nodeScale + radius);
            ArcAbove(left, span, top.y);
            // Drawn after the arc and before the number, the white disc opens a gap in the arc for
            // the number.
            Draw(spriteSet.noteBackgroundSprite, top.x, top.y, 0.6f, Color.white);
            Number(measureRender.tupletArr[i], top, Color.black, spriteSet.tupletNumSpriteMap, 1, 0.8f);
        }
    }
}
