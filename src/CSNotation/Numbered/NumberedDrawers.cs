using com.quorble.BGT.structs;
using StageEngine;

/// <summary>The drawers of numbered notation, set up for one track. Each call gives a node without a parent.</summary>
public sealed class NumberedDrawers
{
    readonly NSBeatNode nsBeatNode;
    readonly NSMeasureNode nsMeasureNode;
    readonly NSChordNode nsChordNode;
    readonly CCLyricsNode ccLyricsNode;
    readonly TrackRender track;
    readonly float scale;

    public NumberedDrawers(in TrackRender track, float baseNoteWidth, float cursorOffset, float scale = 1)
    {
        (this.track, this.scale) = (track, scale);
        nsBeatNode = new() { beatRenderArr = track.beatRenderArr, cursorOffsetWidth = cursorOffset };
        nsChordNode = new() { cursorOffsetWidth = cursorOffset };
        nsMeasureNode = new()
        {
            beatRenderArr = track.beatRenderArr,
            measureCount = track.measureRenderArr.Length,
            baseNoteWidth = baseNoteWidth,
            cursorOffsetWidth = cursorOffset,
        };
        ccLyricsNode = new() { cursorOffsetWidth = cursorOffset - 0.5f * CCStaveSpriteSet.Instance.Radius };
        if (track.lyricsRenderArr == null) return;
        ccLyricsNode.calculation = new CCCalculationManager();
        ccLyricsNode.calculation.CalLyricsSpan(track.beatRenderArr, track.lyricsRenderArr);
    }

    public SceneObject createBeatNode(int index) => createBeatNode(index, true);

    /// <param name="isDrawn">False for an empty node, where a host puts a picture of its own.</param>
    public SceneObject createBeatNode(int index, bool isDrawn)
    {
        nsBeatNode.beatRender = track.beatRenderArr[index];
        nsBeatNode.initBeatNode(scale);
        if (isDrawn) nsBeatNode.drawBeatNode();
        return nsBeatNode.gameObject;
    }

    public SceneObject createMeasureNode(int index)
    {
        nsMeasureNode.measureRender = track.measureRenderArr[index];
        nsMeasureNode.initMeasureNode(scale);
        nsMeasureNode.drawMeasureNode(scale);
        return nsMeasureNode.gameObject;
    }

    public SceneObject createChordNode(int index)
    {
        (nsChordNode.chordRender, nsChordNode.chordRenderIndex) = (track.chordRenderArr[index], index);
        nsChordNode.initChordNode(0);
        nsChordNode.drawChordNode(false);
        return nsChordNode.gameObject;
    }

    public SceneObject createLyricsNode(int index)
    {
        ccLyricsNode.lyricsRender = track.lyricsRenderArr[index];
        ccLyricsNode.initLyricsNode();
        ccLyricsNode.drawLyricsNode(false);
        return ccLyricsNode.gameObject;
    }
}
