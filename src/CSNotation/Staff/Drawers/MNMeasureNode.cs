using com.quorble.BGT.structs;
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
    public List<int> hiddenMeasureIndexList;
    public SceneObject measureContentNode;
    /// <summary>The line that the measure stands in; null in a scrolling strip.</summary>
    public MultipleLineRender lineRender;
    public int[] voiceShowArr;
    /// <summary>More room behind the first time signature and the first key signature.</summary>
    public float measureOffset, measureRenderOffset;
    public float endYScale = 1;
    /// <summary>Over a video the bar lines are splitHeight tall.</summary>
    public bool isHaveVideo;
    public float splitWidth = 1, splitHeight = 100;
    /// <summary>So far below the staff the bar lines go on, to the other staff of a piano.</summary>
    public float barDrop;
    /// <summary>The bar lines come down from the staff above.</summary>
    public bool isBarredFromAbove;
    public Color celfColor = Color.black;
    public float timeSignatureWidth, keySignatureWidth;
    /// <summary>Words are sung between the staves, where the lower one's numbers would stand.</summary>
    public bool hasLyrics;

    public MNMeasureNode() : base(new SpritePen()) { }
    protected MNMeasureNode(StaffPen pen) : base(pen) { }

    float Gap => 0.6f * spaceHeight;
    protected int Index => measureRender.measureRenderIndex;
    ref MeasureRender Before => ref measureRenderArr[Index - 1];
    protected float LineWidth => MathF.Max(splitWidth, 1.5f);
    /// <summary>The words would cover what stands above the lower staff; under its bar lines there is room.</summary>
    bool CountsBelow => isCombineTrack && hasLyrics;
    protected bool IsLast => Index == measureCount - 1;
    /// <summary>Clef and key are written here in any case.</summary>
    protected virtual bool StartsLine => Index == 0 || lineRender?.measureStartIndex == Index;
    protected virtual bool EndsLine => lineRender?.measureEndIndex == Index;

    public virtual void initMeasureNode(float scale)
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
        if (!hiddenEffect) DrawGroups();
        float clefLeft = 0;
        if (!hiddenKeyAndTimeSignature)
        {
            drawTimeSignature(x2);
            drawKeySignature(x2);
            clefLeft = drawClef(x1);
        }
        DrawRoute(x1);
        return clefLeft;
    }

    public float drawSplit(float x)
    {
        if (Index > 0 && hiddenMeasureIndexList?.Contains(Index) != true) DrawBar(x);
        if (IsLast) DrawFinalBar();
        else if (EndsLine) DrawBar(measureRender.measureWidth - LineWidth / 2);
        return 0;
    }

    protected SceneObject DrawBar(float middle) => DrawBar(middle - LineWidth / 2, LineWidth);

    SceneObject DrawBar(float left, float width)
    {
        float height = isHaveVideo ? splitHeight : 4 * spaceHeight + barDrop, bottom = isHaveVideo ? 60 - height / 2 : -barDrop;
        return Inked(Pen.Box(gameObject, left, bottom, width, height));
    }

    float ThickBar => 0.5f * spaceHeight;
    float BarGap => 0.4f * spaceHeight;

    void DrawFinalBar()
    {
        float left = measureRender.measureWidth - ThickBar;
        DrawBar(left, ThickBar);
        DrawBar(left - BarGap - LineWidth, LineWidth);
    }

    /// <summary>Counted from the first measure after the lead-in; a minus is not written.</summary>
    public void drawMeasureRenderIndex(float x)
    {
        int number = Math.Abs(Index - headNum + 1);
        float width = DigitsWidth(number, spriteSet.indexSpriteMap) * 0.8f, left = x - (isBarredFromAbove ? width + 0.25f * spaceHeight : width / 2);
        DrawDigits(gameObject, number, spriteSet.indexSpriteMap, left, (CountsBelow ? -0.9f : 4.9f) * spaceHeight,
            0.8f, new Color(0.5f, 0.5f, 0.5f));
    }

    /// <summary>From x on, their middles at one height; returns where they end.</summary>
    float DrawDigits(SceneObject into, int number, Dictionary<string, Sprite> pictures,
        float x, float y, float scale, Color color, int order = 0)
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

    // Time, key and clef

    /// <summary>Signatures are paler than the notes, and changes on the way paler still.</summary>
    Color Ink(float alpha) => celfColor with { a = alpha };
    protected virtual float KeyAlpha => StartsLine ? 0.8f : 0.6f;

    bool HasNewTime => Index == 0 || Before.numerator != measureRender.numerator || Before.denominator != measureRender.denominator;
    bool HasNewKey => StartsLine || Before.key != measureRender.key;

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
        if (width > 0) width += Gap;
        return width + OpeningRepeatWidth;
    }

    /// <summary>Room that clef, key and time take before the first note of a line.</summary>
    public float LineStartWidth() => Width(spriteSet.lowF4) + DrawKey(null) + TimeWidth + OpeningRepeatWidth + 4 * Gap;

    public void drawTimeSignature(float x)
    {
        if (!HasNewTime && !StartsLine) return;
        float width = TimeWidth;
        x -= Gap + (Index == 0 ? measureOffset : 0) + (StartsLine ? OpeningRepeatWidth : 0);
        // From the first note to its far side. A line without one keeps the room, so that all clefs stand below each other.
        timeSignatureWidth = width + Gap - x;
        if (!HasNewTime) return;
        Color ink = Ink(Index == 0 ? 0.8f : 0.5f);
        SceneObject group = Pen.Group(gameObject, null, x - Gap / 2 - width, 0);
        DrawDigits(
            group, measureRender.numerator, spriteSet.tempoSpriteMap,
            (width - DigitsWidth(measureRender.numerator, spriteSet.tempoSpriteMap)) / 2, 3 * spaceHeight, 1, ink);
        DrawDigits(
            group, measureRender.denominator, spriteSet.tempoSpriteMap,
            (width - DigitsWidth(measureRender.denominator, spriteSet.tempoSpriteMap)) / 2, spaceHeight, 1, ink);
    }

    public void drawKeySignature(float x = 0)
    {
        if (!HasNewKey) return;
        curCelf = measureRender.clef;
        float right = (HasNewTime || StartsLine ? -timeSignatureWidth : x - Gap) - Gap / 2 - (Index == 0 ? measureRenderOffset : 0),
            width = DrawKey(null);
        if (width > 0) DrawKey(Pen.Group(gameObject, null, right - width, 0));
        if (StartsLine) keySignatureWidth = width > 0 ? width + Gap + measureRenderOffset : measureRenderOffset;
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
            if (arrIndexBlock(oldOrder[i], order, count) >= 0) continue;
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
                sign.Name = Pen.KeyName;
                Pen.Tint(sign, Ink(KeyAlpha));
            }
            x += width + 0.12f * spaceHeight;
        }
    }

    /// <summary>At a line's start at its full size, later small before its bar line. Returns a full one's left edge, else 0.</summary>
    public float drawClef(float x)
    {
        if (!StartsLine && Before.clef == measureRender.clef) return 0;
        curCelf = measureRender.clef;
        // Heights of the pictures' middles: the G clef winds round the second line, the F clef's dots lie about the fourth.
        (Sprite picture, float middle, float line) = measureRender.clef switch
        {
            2 => (spriteSet.lowF4, 2.25f, 3f),
            3 => (spriteSet.centerC3, 2, 2),
            4 => (spriteSet.centerC3, 3, 3),
            _ => (spriteSet.highG2, 1.88f, 1),
        };
        float scale = StartsLine ? 1 : 0.7f, width = Width(picture) * scale;
        float left = StartsLine ? -timeSignatureWidth - keySignatureWidth - Gap / 2 - width : x - 0.4f * spaceHeight - width;
        SceneObject clef = Pen.Picture(gameObject, picture, left, (line + (middle - line) * scale) * spaceHeight,
            globalScale * scale, globalScale * scale, 0);
        clef.Name = Pen.ClefName;
        Pen.Tint(clef, Ink(StartsLine ? 1 : 0.2f));
        return StartsLine ? left : 0;
    }

    public int arrIndexBlock(int value, int[] arr, int length) => Array.IndexOf(arr, value, 0, length);
}
