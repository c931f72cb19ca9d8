using com.quorble.BGT.structs;
using CSAppScripts;
using StageEngine;

namespace com.quorble.MusicalNotation;

/// <summary>
/// Draws what belongs to a measure and not to one note: bar lines, clef, key and time, beams, tuplets, further voices, repeats.
/// The node stands at the first note; what comes before that note lies at negative x.
/// </summary>
public partial class MNMeasureNode : MNNode
{
    // In the order in which they are written; positions for the treble clef.
    static readonly int[] SharpOrder = [4, 1, 5, 2, 6, 3, 7], FlatOrder = [7, 3, 6, 2, 5, 1, 4];
    static readonly int[] SharpPositions = [8, 5, 9, 6, 3, 7, 4], FlatPositions = [4, 7, 3, 6, 2, 5, 1];

    public bool isCombineTrack;
    public int combineTrackIndex = -1;
    public bool isGameMode;
    public float stemWidth = 2;
    public float baseNoteWidth;
    public int curCelf;
    public BeatRender[] beatRenderArr;
    public int beatCount;
    public MeasureRender measureRender;
    public MeasureRender[] measureRenderArr;
    public int measureCount;
    public int headNum;
    /// <summary>1 when repeats and jumps are written instead of played out.</summary>
    public int isNolinear;
    /// <summary>Measures without the bar line before them.</summary>
    public List<int> hiddenMeasureIndexList = [];
    public SceneObject measureContentNode;
    public int[] voiceShowArr;
    /// <summary>More room behind the first time signature and the first key signature.</summary>
    public float measureOffset, measureRenderOffset;
    public float endYScale = 1;
    /// <summary>Over a video the bar lines are splitHeight tall.</summary>
    public bool isHaveVideo;
    public float splitWidth = 1, splitHeight = 100;
    public Color celfColor = Color.black;
    public float timeSignatureWidth, keySignatureWidth;
    /// <summary>How far below the staff bar lines go on, to meet those of the next staff.</summary>
    public float splitDrop;

    public MNMeasureNode() : base(new SpritePen()) { }
    protected MNMeasureNode(StaffPen pen) : base(pen) { }

    float Gap => 0.6f * spaceHeight;
    int Index => measureRender.measureRenderIndex;
    ref MeasureRender Before => ref measureRenderArr[Index - 1];
    float LineWidth => MathF.Max(splitWidth, 1.5f);

    public void initMeasureNode(float scale)
    {
        globalScale = scale;
        stemWidth = isGameMode ? 10 : 2;
        endYScale = isGameMode ? 0.7f : 1;
        Begin(NameOf(Index), measureRender.measureOffsetWidth + cursorOffsetWidth, 0, 1);
    }

    /// <param name="x1">Of the bar line.</param>
    /// <param name="x2">Of the right end of what stands between it and the first note.</param>
    public float drawMeasureNode(float x1, float x2, bool hiddenSplit, bool hiddenEffect, bool hiddenKeyAndTimeSignature)
    {
        if (!hiddenSplit) drawSplit(x1);
        if (!hiddenEffect)
        {
            drawNoteBar(measureRender.beatOffsetLength, beatRenderArr, measureRender.lineGroupArr, measureRender.lineGroupLength);
            drawTuplet(
                measureRender.beatOffsetLength,
                beatRenderArr,
                measureRender.tupletArr,
                measureRender.tupletIndexArr,
                measureRender.tupletCountArr,
                measureRender.tupletLength);
            drawVoiceArr();
        }
        float clefLeft = 0;
        if (!hiddenKeyAndTimeSignature)
        {
            drawTimeSignature(x2);
            drawKeySignature(x2);
            clefLeft = drawClef(x1);
        }
        if (isNolinear == 1)
        {
            drawJump();
            drawAlternate(x1);
            drawRepeat(x1);
        }
        return clefLeft;
    }

    public float drawSplit(float x)
    {
        float height = isHaveVideo ? splitHeight : 4 * spaceHeight, bottom = isHaveVideo ? 60 - height / 2 : 0;
        bottom -= splitDrop;
        height += splitDrop;
        if (Index > 0 && !hiddenMeasureIndexList.Contains(Index)) Pen.Box(gameObject, x - LineWidth / 2, bottom, LineWidth, height);
        if (Index != measureCount - 1) return 0;
        float thick = 0.5f * spaceHeight, end = measureRender.measureWidth;
        Pen.Box(gameObject, end - thick, bottom, thick, height);
        Pen.Box(gameObject, end - thick - 0.4f * spaceHeight - LineWidth, bottom, LineWidth, height);
        return 0;
    }

    /// <summary>Lead-in measures have no number.</summary>
    public void drawMeasureRenderIndex(float x)
    {
        int number = Index - headNum + 1;
        if (number > 0) DrawDigits(gameObject, number, spriteSet.indexSpriteMap, x, 4.7f * spaceHeight, 0.8f, new Color(0.5f, 0.5f, 0.5f));
    }

    /// <summary>From x on, their middles at one height; returns where they end.</summary>
    float DrawDigits(SceneObject into, int number, Dictionary<string, Sprite> pictures, float x, float y, float scale, Color color, int order = 0)
    {
        int tens = 1;
        while (number / tens >= 10) tens *= 10;
        for (; tens > 0; tens /= 10)
        {
            if (!pictures.TryGetValue(Digits[number / tens % 10], out Sprite picture)) continue;
            SceneObject digit = Pen.Picture(into, picture, x, y, globalScale * scale, globalScale * scale, 0);
            Pen.Tint(digit, color);
            Pen.Order(digit, order);
            x += Width(picture) * scale;
        }
        return x;
    }

    float DigitsWidth(int number, Dictionary<string, Sprite> pictures)
    {
        float width = 0;
        for (int rest = number; ; rest /= 10)
        {
            if (pictures.TryGetValue(Digits[rest % 10], out Sprite picture)) width += Width(picture);
            if (rest < 10) return width;
        }
    }

    static readonly string[] Digits = ["0", "1", "2", "3", "4", "5", "6", "7", "8", "9"];

    // ---- time, key and clef ----

    bool HasNewTime => Index == 0 || Before.numerator != measureRender.numerator || Before.denominator != measureRender.denominator;
    bool HasNewKey => Index == 0 || Before.key != measureRender.key;

    float TimeWidth =>
        MathF.Max(
            DigitsWidth(measureRender.numerator, spriteSet.tempoSpriteMap),
            DigitsWidth(measureRender.denominator, spriteSet.tempoSpriteMap));

    /// <summary>Room that new signatures take between the bar line and what comes before the first note.</summary>
    public float SignatureWidth()
    {
        float width = 0;
        if (HasNewTime) width += TimeWidth + Gap;
        if (HasNewKey && DrawKey(null) is > 0 and var key) width += key + Gap;
        return width > 0 ? width + Gap : 0;
    }

    public void drawTimeSignature(float x)
    {
        if (!HasNewTime) return;
        float width = TimeWidth;
        x -= Gap + (Index == 0 ? measureOffset : 0);
        SceneObject group = Pen.Group(gameObject, null, x - Gap / 2 - width, 0);
        DrawDigits(
            group, measureRender.numerator, spriteSet.tempoSpriteMap,
            (width - DigitsWidth(measureRender.numerator, spriteSet.tempoSpriteMap)) / 2, 3 * spaceHeight, 1, celfColor);
        DrawDigits(
            group, measureRender.denominator, spriteSet.tempoSpriteMap,
            (width - DigitsWidth(measureRender.denominator, spriteSet.tempoSpriteMap)) / 2, spaceHeight, 1, celfColor);
        // From the first note to its far side.
        timeSignatureWidth = width + Gap - x;
    }

    public void drawKeySignature(float x)
    {
        if (!HasNewKey) return;
        curCelf = measureRender.clef;
        float right = (HasNewTime ? -timeSignatureWidth : x - Gap) - Gap / 2 - (Index == 0 ? measureRenderOffset : 0), width = DrawKey(null);
        if (width > 0) DrawKey(Pen.Group(gameObject, null, right - width, 0));
        if (Index == 0) keySignatureWidth = width > 0 ? width + Gap + measureRenderOffset : measureRenderOffset;
    }

    /// <summary>Naturals for what the last key had and this one lacks, then its own signs. Without a node it only measures.</summary>
    float DrawKey(SceneObject into)
    {
        int key = measureRender.key;
        int before = Index == 0 ? 0 : Before.key;
        int count = Math.Min(7, Math.Abs(key) % 10);
        int oldCount = Math.Min(7, Math.Abs(before) % 10);
        int shift = measureRender.clef switch { 2 => -2, 3 => -1, 4 => 1, _ => 0 };
        int[] order = key < 0 ? FlatOrder : SharpOrder;
        int[] oldOrder = before < 0 ? FlatOrder : SharpOrder;
        int[] oldPositions = before < 0 ? FlatPositions : SharpPositions;
        float x = 0;
        for (int i = 0; i < oldCount; i++)
        {
            if (Array.IndexOf(order, oldOrder[i], 0, count) >= 0) continue;
            Sign(spriteSet.inflexionReset, oldPositions[i]);
        }
        if (x > 0) x += 0.3f * spaceHeight;
        for (int i = 0; i < count; i++)
        {
            if (key > 0) Sign(spriteSet.inflexionAsc, SharpPositions[i]);
            else Sign(spriteSet.inflexionDesc, FlatPositions[i]);
        }
        return x;

        void Sign(Sprite picture, int position)
        {
            float width = Width(picture);
            if (into != null)
            {
                // The belly of a flat lies on its line.
                float y = Y(position + shift) + (picture == spriteSet.inflexionDesc ? spaceHeight / 2 : 0);
                SceneObject sign = Pen.Picture(into, picture, x, y, globalScale, globalScale, 0);
                sign.Name = "imageNode-key";
                Pen.Tint(sign, celfColor);
            }
            x += width + 0.12f * spaceHeight;
        }
    }

    /// <summary>The clef of the first measure at its full size, a later one small before its bar line. Returns the first one's left edge, else 0.</summary>
    public float drawClef(float x)
    {
        if (Index > 0 && Before.clef == measureRender.clef) return 0;
        curCelf = measureRender.clef;
        // Heights of the pictures' middles: the G clef winds round the second line, the F clef's dots lie about the fourth.
        (Sprite picture, float middle, float line) = measureRender.clef switch
        {
            2 => (spriteSet.lowF4, 2.25f, 3f),
            3 => (spriteSet.centerC3, 2, 2),
            4 => (spriteSet.centerC3, 3, 3),
            _ => (spriteSet.highG2, 1.88f, 1),
        };
        float scale = Index == 0 ? 1 : 0.7f, width = Width(picture) * scale;
        float left = Index == 0 ? -timeSignatureWidth - keySignatureWidth - Gap / 2 - width : x - 0.4f * spaceHeight - width;
        SceneObject clef = Pen.Picture(gameObject, picture, left, (line + (middle - line) * scale) * spaceHeight, globalScale * scale, globalScale * scale, 0);
        clef.Name = "imageNode-celfNode";
        Pen.Tint(clef, celfColor);
        return Index == 0 ? left : 0;
    }

    // ---- repeats and jumps, for scores that are not played out ----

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

    SceneObject Write(string words, float x, float y, FontStyle style, float holdX)
    {
        SceneObject text = gameObject.clone<SceneObject>(true, "lyricsNode");
        gameObject.addChild(text);
        TextMesh mesh = text.Get<TextMesh>();
        (mesh.Value, mesh.Style, mesh.Color) = (words, style, Color.black);
        text.setPosition(x - holdX * mesh.PreferredWidth, y);
        return text;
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
            ref float y = ref flag == 1 ? ref yEnd : ref yStart;
            Draw(picture, flag == 1 ? end : 10, y, flag == 1 ? 1 : 0, 0);
            y += Height(picture) + 5;
        }
        for (int i = 0; i < measureRender.jumpEndLength; i++, yEnd += 40) Write(jumpString(measureRender.jumpEndArr[i]), end, yEnd, FontStyle.Italic, 1);
    }

    public void drawAlternate(float x1)
    {
        if (isCombineTrack || measureRender.alternateNumLength == 0) return;
        Write(
            string.Concat(measureRender.alternateNumArr.Take(measureRender.alternateNumLength).Select(n => n + ". ")),
            x1 + 5,
            7 * spaceHeight,
            FontStyle.Normal,
            0);
        Pen.Box(gameObject, x1, 7 * spaceHeight + 10, LineWidth, 30);
        Pen.Box(gameObject, x1, 7 * spaceHeight + 40, measureRender.measureWidth - 10, LineWidth);
    }

    /// <summary>A measure's end repeat is drawn with the bar line of the next one.</summary>
    public void drawRepeat(float x1)
    {
        if (measureRender.isBeginRepeat == 1)
        {
            Pen.Box(gameObject, x1, 0, 5, 4 * spaceHeight);
            Pen.Box(gameObject, x1 + 9, 0, 1.5f, 4 * spaceHeight);
            RepeatDots(x1 + 13, 0);
        }
        if (Index == measureRenderArr.Length - 1 && measureRender.endRepeatNum > 0) _drawEndRepeat(measureRender, measureRender.measureWidth);
        if (Index >= 1 && Before.endRepeatNum >= 1) _drawEndRepeat(Before, x1);
    }

    public void _drawEndRepeat(MeasureRender drawMeasureRender, float rightX)
    {
        RepeatDots(rightX - 5, 1);
        int next = drawMeasureRender.measureInforIndex + 1;
        if (next >= measureRenderArr.Length || measureRenderArr[next].isBeginRepeat != 1) Pen.Box(gameObject, rightX, 0, 5, 4 * spaceHeight);
        if (drawMeasureRender.endRepeatNum > 2) Write(drawMeasureRender.endRepeatNum + "x", rightX, 5 * spaceHeight, FontStyle.Bold, 0.5f);
    }

    void RepeatDots(float x, float hold)
    {
        Draw(spriteSet.dotted, x, 1.5f * spaceHeight, hold);
        Draw(spriteSet.dotted, x, 2.5f * spaceHeight, hold);
    }

    public int arrIndexBlock(int value, int[] arr, int length) => Array.IndexOf(arr, value, 0, length);
}
