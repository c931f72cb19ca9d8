using com.quorble.MusicalNotation;
using StageEngine;
using StgComm;

/// <summary>Draws a measure with images of the canvas: with its number, in lines too, and for drums.</summary>
public sealed class MNMeasureNode() : com.quorble.MusicalNotation.MNMeasureNode(new ImagePen())
{
    public bool drawSplitLine = true;
    /// <summary>Told of each beat of a further voice: track (always -1), measure, voice from 1, beat, node.</summary>
    public Action<int, int, int, int, SceneObject> onVoiceBeatCreateDelegate;
    /// <summary>The score stands in lines; a measure at x 0 begins one.</summary>
    public bool verticalMode;
    /// <summary>Left edge of the last clef that began a line.</summary>
    public float clefLeft;

    protected override float KeyAlpha => 0.6f;
    protected override bool StartsLine => Index == 0 || verticalMode && measureRender.measureOffsetWidth <= 0;
    protected override bool EndsLine => verticalMode && !IsLast && measureRenderArr[Index + 1].measureOffsetWidth <= 0;

    /// <param name="scale">0 or less for the configured one.</param>
    public override void initMeasureNode(float scale) => base.initMeasureNode(scale > 0 ? scale : MusicNotationConfig.globalScale);

    /// <param name="x1">Of the bar line.</param>
    /// <param name="x2">Of the right end of what stands between it and the first note.</param>
    public float drawMeasureNode(float x1, float x2, bool isDrum)
    {
        if (drawSplitLine) drawSplit(x1, isDrum);
        float numberRight = StartsLine ? x2 - spaceHeight : x1;
        // The light over a drum's first beat reaches this far left.
        drawMeasureRenderIndex(isDrum ? MathF.Min(numberRight, -1.3f * spaceHeight) : numberRight);
        DrawGroups();
        drawTimeSignature(x2);
        if (isDrum) drawDrumFlag(x1);
        else
        {
            drawKeySignature(x2);
            clefLeft = drawClef(x1);
        }
        DrawRoute(x1);
        return clefLeft;
    }

    public float drawSplit(float x, bool isDrum)
    {
        // What begins a line has no bars, except for drums, whose left bar stands before their sign.
        bool startsRow = verticalMode && StartsLine;
        if (startsRow && !isDrum) return 0;
        DrawLeftBar(startsRow ? -100 : x, isDrum);
        if (IsLast || EndsLine) DrawBar(measureRender.measureWidth - LineWidth / 2);
        return 0;
    }

    /// <summary>While bar lines are switched off they are there unseen, for a game to show.</summary>
    void DrawLeftBar(float x, bool isDrum)
    {
        SceneObject bar = DrawBar(x);
        if (Index == 0 && !isDrum) Pen.Tint(bar, Color.clear);
        if (MusicNotationConfig.measureSplitActive) return;
        bar.Name = "skimageNode-split";
        if (hiddenMeasureIndexList?.Contains(Index) ?? Index > 0) Pen.Tint(bar, Color.clear);
    }

    /// <summary>The two bars that drums have in place of a clef.</summary>
    public void drawDrumFlag(float x)
    {
        if (!StartsLine) return;
        float left = -3 * spaceHeight - timeSignatureWidth, width = 0.8f * spaceHeight;
        Pen.Box(gameObject, left, spaceHeight, width, 2 * spaceHeight);
        Pen.Box(gameObject, left + width + 5, spaceHeight, width, 2 * spaceHeight);
    }

    protected override com.quorble.MusicalNotation.MNBeatNode NewBeatNode() => new MNBeatNode();

    protected override void OnVoiceBeat(int voice, int beat, SceneObject node)
    {
        node.Name = $"ccNode-{voice}-{beat}";
        onVoiceBeatCreateDelegate?.Invoke(-1, Index, voice + 1, beat, node);
    }
}
