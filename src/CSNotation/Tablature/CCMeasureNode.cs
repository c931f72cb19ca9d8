/*
 * Draws one measure from measureRender, which must be set before initMeasureNode, since that reads
 * it and sets the bottomY on which stems, dots and tuplets rest. drawMeasureNode then runs the
 * steps: drawSplit comes first because its result places the number, the tempo and the key. Bar
 * lines and stems are either separate bars or, when UsesMesh holds, left to one mesh; the
 * remaining signs are drawn one by one in both cases.
 */
using com.quorble.BGT;
using com.quorble.BGT.structs;
using StageEngine;

/// <summary>Draws what belongs to a measure of a tablature: bar lines, rhythm, tuplets, number, tempo and key.</summary>
public sealed partial class CCMeasureNode : CCTabNode
{
    const float measureIndexScale = 0.5f, tupleNumScale = 0.8f;
    static readonly Color LineColor = Color.Parse("949494");

    /// <summary>
    /// Working lists, reused so that a redraw needs no new ones.
    /// </summary>
    readonly List<(int First, int Count)> groups = [];
    readonly List<Rect> boxes = [];

    public MeasureRender measureRender;
    public int measureCount;
    /// <summary>Where stems that are single pictures end.</summary>
    public float bottomY;
    /// <summary>The number written at the first measure.</summary>
    public int firstNumber;
    /// <summary>Moves tempo and key out of the way of a chord's diagram.</summary>
    public Vector2 tempoShift;

    bool UsesMesh => HasMeshes && CCCalculationManager.useMeasureShader;
    /// <summary>
    /// Built anew at each use, so it follows the current bottomY.
    /// </summary>
    TabRhythm Rhythm => new(beatRenderArr, yArr, radius, bottomY, Overhang: 0, Stub: radius);

    public void initMeasureNode()
    {
        Begin(measureRender.measureRenderIndex, measureRender.measureOffsetWidth);
        bottomY = -0.8f * spaceHeight;
    }

    /// <param name="topicMode">A fragment counts its measures from 1 and shows neither tempo nor key.</param>
    public void drawMeasureNode(bool vMode, bool topicMode)
    {
        // Must come before drawSplit, which chooses the place of the opening line by it.
        verticalMode = vMode;
        float x = drawSplit();
        drawNoteBar();
        drawTuplet();
        drawMeasureRenderIndex(x, topicMode);
        if (topicMode) return;
        drawTempo(x);
        drawKeySignature(x);
    }

    /// <summary>Returns where the opening bar line stands.</summary>
    public float drawSplit()
    {
        if (UsesMesh)
        {
            AddMesh(NotationPools.MeasureMesh).Show(calculation.LinesOf(measureRender.measureRenderIndex), null, LineColor);
            // With a mesh the vertical mode makes no difference to the returned place.
            return BarLineX(measureRender);
        }
        float x = verticalMode ? 0 : BarLineX(measureRender);
        float height = StringsHeight - spaceHeight;
        Bar(x, StringsHeight / 2, 3, height);
        // The last measure alone closes itself: of 12 measures, the one with index 11. Elsewhere
        // the next measure's opening line does it.
        if (measureCount == measureRender.measureRenderIndex + 1) Bar(measureRender.measureWidth, StringsHeight / 2, 3, height);
        return x;
    }

    public void drawNoteBar()
    {
        TabRhythm.Group(measureRender, beatRenderArr, groups);
        foreach ((int first, int count) in groups)
        {
            // An empty beat is left out when it stands alone; inside a group it is not tested
            // here.
            if (count > 1) drawGroup(first, count);
            else if (beatRenderArr[first].isEmpty != 1) drawSingle(first);
        }
    }

    public void drawSingle(int beat)
    {
        DrawStems(beat, 1);
        DrawDot(beat, leansLeft: false, Color.black);
    }

    public void drawGroup(int first, int count)
    {
        DrawStems(first, count);
        int last = first + count - 1;
        for (int beat = first; beat <= last; beat++) DrawDot(beat, Rhythm.LeansLeft(beat, first, last), Gray);
    }

    void DrawStems(int first, int count)
    {
        if (UsesMesh) return;
        boxes.Clear();
        Rhythm.Trace(first, count, boxes);
        // A box may have a negative width: x 10 and width -4 give the middle 8 and a bar 4 wide.
        foreach (Rect box in boxes) Bar(box.x + box.width / 2, box.y + box.height / 2, MathF.Abs(box.width), box.height);
    }

    /// <summary>Beside the stem, above its flags or beams.</summary>
    void DrawDot(int index, bool leansLeft, Color color)
    {
        ref BeatRender beat = ref beatRenderArr[index];
        // A beat marked both ways gets the single dot.
        if (beat.isDotted != 1 && beat.isDoubleDotted != 1) return;
        (Sprite dots, string pool) = beat.isDotted == 1
            ? (spriteSet.dottedSprite, "dottedNode")
            : (spriteSet.doubleDottedSprite, "doubleDottedNode");
        // Half of the extra width is added, so the inner edge of the wider picture keeps its
        // distance from the stem: at scale 1, widths 6 and 10 move the middle out by 2.
        float distance = radius / 2 + (Width(dots) - Width(spriteSet.dottedSprite)) * dottedScale / 2;
        float y = bottomY + TabRhythm.BeamStep * TabRhythm.FlagsOf(beat.duration);
        Draw(dots, Rhythm.StemX(index) + (leansLeft ? -distance : distance), y, dottedScale, color, pool);
    }

    public void drawTuplet()
    {
        // Below the lowest beam, which lies lower in a mesh.
        float y = (UsesMesh ? -spaceHeight - 2 : bottomY) - 12;
        for (int i = 0; i < measureRender.tupletLength; i++)
        {
            // The tuplet's index counts from the start of the measure, beatRenderArr from the
            // start of the piece: offset 40, index 2 and count 3 mean beats 42 to 44.
            int first = measureRender.beatOffsetLength + measureRender.tupletIndexArr[i];
            float left = Rhythm.StemX(first), right = Rhythm.StemX(first + measureRender.tupletCountArr[i] - 1);
            Bar(left, y, 2, 10, Gray);
            Bar(right, y, 2, 10, Gray);
            var middle = new Vector2((left + right) / 2, y - 1);
            float gap = Number(measureRender.tupletArr[i], middle, Gray, spriteSet.tupletNumSpriteMap, 1, tupleNumScale) + 4;
            // The two lines share what the number leaves free. From 0 to 60 with a gap of 16 each
            // is 22 long; moved outward by 1, they reach from -1 to 21 and from 39 to 61, flush
            // with the outer edges of the 2 wide end strokes.
            float length = (right - left - gap) / 2;
            Bar(left + length / 2 - 1, y - 5, length, 2, Gray);
            Bar(right - length / 2 + 1, y - 5, length, 2, Gray);
        }
    }

    public void drawMeasureRenderIndex(float x, bool topicMode)
    {
        // The first one stands beside the waiting cursor.
        float gap = measureRender.measureRenderIndex == 0 ? 1.4f * radius : 5;
        // In a fragment clear of a fret on the first string.
        var point = new Vector2(x + gap, StringsHeight + (topicMode ? 9 : 5 - spaceHeight / 6));
        float scale = measureIndexScale * (scaleSizeFlag ? 0.8f : 1);
        Number(measureRender.measureRenderIndex + (topicMode ? 1 : firstNumber), point, Gray, spriteSet.measureNumSpriteMap, 0, scale);
    }

    public void drawTempo(float x)
    {
        int index = measureRender.measureRenderIndex;
        // Written at the first measure and wherever the tempo changes. Testing the index first
        // keeps the look back inside the array.
        if (index > 0 && measureRenderArr[index - 1].tempo == measureRender.tempo) return;
        Sprite note = spriteSet.littleLetterSpriteMap.GetValueOrDefault("music");
        // This is the right edge of the note picture, from which WriteEquals goes on.
        float left = radius / 2 + x + tempoShift.x, y = StringsHeight + 32 + tempoShift.y;
        Draw(note, left - Width(note) / 2, y);
        WriteEquals(measureRender.tempo, left, y);
    }

    /// <summary>An equals sign and a number, a little right of what they belong to.</summary>
    void WriteEquals(int value, float end, float y)
    {
        Dictionary<string, Sprite> letters = spriteSet.littleLetterSpriteMap;
        // The point is the middle of the equals sign, hence half its width after the gap of 3. The
        // capo is written this way too.
        Number(value, new(end + 3 + Width(CCStaveSpriteSet.Of(letters, '=')) / 2, y), Color.black, letters, 0, 1, hasEquals: true);
    }

    public void drawKeySignature(float x)
    {
        int index = measureRender.measureRenderIndex;
        // The same rule as for the tempo; the key stands 25 above it and takes the same shift.
        if (index > 0 && measureRenderArr[index - 1].key == measureRender.key) return;
        Vector2 point = new Vector2(radius / 2 + x, StringsHeight + 32 + 25) + tempoShift;
        drawNum(gameObject, BGTUtil.GetKeyName(measureRender.key), point, Color.black, spriteSet.littleLetterSpriteMap, 0, 1);
    }
}
