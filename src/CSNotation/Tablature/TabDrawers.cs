using com.quorble.BGT.structs;
using CSAppScripts;
using StageEngine;

/// <summary>How a tablature is to look.</summary>
public sealed record TabStyle(float SpaceHeight, float BaseNoteWidth)
{
    /// <summary>The room before the first beat.</summary>
    public float CursorOffset { get; init; }
    public bool HasSmallBeats { get; init; }
    public bool HasSmallMeasures { get; init; }
    public float DiscSize { get; init; } = 30;
    /// <summary>Below 1 the chords take their small style too.</summary>
    public float ChordScale { get; init; } = 1;
    public bool IsGuitar { get; init; }
    /// <summary>The track is broken into lines.</summary>
    public bool IsOnLines { get; init; }
    /// <summary>From the bar line that begins a line to its first beat.</summary>
    public float LineMargin { get; init; }
    /// <summary>A few measures for a question: no meshes, no tempo, key or tuning.</summary>
    public bool IsFragment { get; init; }
}

/// <summary>The four drawers of a tablature, set up for one track in one style. Each call gives a node without a parent.</summary>
public sealed class TabDrawers
{
    public readonly CCBeatNode ccBeatNode = new();
    public readonly CCMeasureNode ccMeasureNode = new();
    public readonly CCChordNode ccChordNode = new();
    public readonly CCLyricsNode ccLyricsNode = new();
    public readonly CCCalculationManager calculation;
    public readonly float[] stringYArr;

    readonly TrackRender track;
    readonly TabStyle style;

    public TabDrawers(in TrackRender track, TabStyle style)
    {
        (this.track, this.style) = (track, style);
        stringYArr = TabRhythm.StringRows(track.stringNum, style.SpaceHeight);
        if (!style.IsFragment) calculation = Calculate();

        foreach (CCPieceNode node in new CCPieceNode[] { ccBeatNode, ccMeasureNode, ccChordNode, ccLyricsNode })
            node.cursorOffsetWidth = style.CursorOffset;
        SetUp(ccBeatNode, style.HasSmallBeats);
        SetUp(ccMeasureNode, style.HasSmallMeasures);
        ccBeatNode.beatCount = track.beatRenderArr.Length;
        ccBeatNode.uiType = style.IsGuitar ? 1 : 0;
        ccMeasureNode.measureCount = track.measureRenderArr.Length;
        ccChordNode.curStringNum = track.stringNum;
        ccChordNode.scaleSizeFlag = style.ChordScale < 1;
        ccLyricsNode.calculation = calculation;
    }

    CCCalculationManager Calculate()
    {
        var tables = new CCCalculationManager
        {
            radius = CCStaveSpriteSet.Instance.Radius,
            spaceHeight = style.SpaceHeight,
            stringNum = track.stringNum,
            stringYArr = stringYArr,
            noteBackgroundSize = new Vector2(style.DiscSize, style.DiscSize),
        };
        tables.CalNoteBackNodeUVI(track.beatRenderArr);
        tables.CalMeasureNodeUVI(track.measureRenderArr, track.beatRenderArr, style.BaseNoteWidth, style.IsOnLines, style.LineMargin);
        if (track.lyricsRenderArr != null) tables.CalLyricsSpan(track.beatRenderArr, track.lyricsRenderArr);
        return tables;
    }

    void SetUp(CCTabNode node, bool isSmall)
    {
        (node.spaceHeight, node.baseNoteWidth, node.lineMargin) = (style.SpaceHeight, style.BaseNoteWidth, style.LineMargin);
        (node.stringNum, node.yArr) = (track.stringNum, stringYArr);
        (node.beatRenderArr, node.measureRenderArr) = (track.beatRenderArr, track.measureRenderArr);
        (node.scaleSizeFlag, node.noShader, node.calculation) = (isSmall, style.IsFragment, calculation);
    }

    public SceneObject createBeatNode(int index)
    {
        ccBeatNode.beatRender = track.beatRenderArr[index];
        ccBeatNode.initBeatNode();
        ccBeatNode.drawBeatNode(style.IsOnLines);
        return ccBeatNode.gameObject;
    }

    public SceneObject createMeasureNode(int index)
    {
        ccMeasureNode.measureRender = track.measureRenderArr[index];
        ccMeasureNode.initMeasureNode();
        ccMeasureNode.drawMeasureNode(style.IsOnLines, style.IsFragment);
        if (index == 0 && !style.IsFragment)
            ccMeasureNode.drawCapoTune(track.capo, track.tuneArr, track.instrument, track.stringNum, style.IsOnLines ? 0 : style.CursorOffset);
        return ccMeasureNode.gameObject;
    }

    public SceneObject createChordNode(int index)
    {
        (ccChordNode.chordRender, ccChordNode.chordRenderIndex) = (track.chordRenderArr[index], index);
        ccChordNode.initChordNode();
        ccChordNode.drawChordNode(style.IsOnLines);
        ccChordNode.gameObject.setScale1(style.ChordScale);
        return ccChordNode.gameObject;
    }

    public SceneObject createLyricsNode(int index)
    {
        ccLyricsNode.lyricsRender = track.lyricsRenderArr[index];
        ccLyricsNode.initLyricsNode();
        ccLyricsNode.drawLyricsNode(verticalMode: false);
        return ccLyricsNode.gameObject;
    }

    /// <summary>Replaces the children of a node by the strings, which begin at its origin.</summary>
    public static void DrawStrings(SceneObject into, int strings, float spaceHeight, float width, Color color)
    {
        into.removeAllChildren();
        Sprite bar = CCStaveSpriteSet.Instance.unitBarSprite;
        if (bar == null) return;
        var scale = new Vector2(width / bar.Pixels.width, 2 / bar.Pixels.height);
        for (int i = 0; i < strings; i++)
            NotationPools.Draw(into, NotationPools.Bar, bar, new(width / 2, spaceHeight * (i + 0.5f)), scale, color);
    }
}
