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

    /// <param name="hasSigns">Key and time are written here and not in another row.</param>
    public NumberedDrawers(in TrackRender track, float baseNoteWidth, float cursorOffset, float scale = 1, bool hasSigns = true)
    {
        (this.track, this.scale) = (track, scale);
        nsBeatNode = new() { beatRenderArr = track.beatRenderArr, cursorOffsetWidth = cursorOffset };
        nsChordNode = new() { cursorOffsetWidth = cursorOffset };
        nsMeasureNode = new()
        {
            beatRenderArr = track.beatRenderArr,
            measureRenderArr = track.measureRenderArr,
            signHeight = hasSigns ? SignHeight(track, scale) : null,
            measureCount = track.measureRenderArr.Length,
            baseNoteWidth = baseNoteWidth,
            cursorOffsetWidth = cursorOffset,
        };
        ccLyricsNode = new() { cursorOffsetWidth = cursorOffset - 0.5f * CCStaveSpriteSet.Instance.Radius };
        if (track.lyricsRenderArr == null) return;
        ccLyricsNode.calculation = new CCCalculationManager();
        ccLyricsNode.calculation.CalLyricsSpan(track.beatRenderArr, track.lyricsRenderArr);
    }

    /// <summary>Long words stand in two lines, and the lower one takes this much more.</summary>
    public float SecondLine => -(ccLyricsNode.calculation?.lyricsTopSpan.DefaultIfEmpty().Min() ?? 0);

    /// <summary>Above the bar lines, all digits with their dots, and the chords.</summary>
    static float SignHeight(in TrackRender track, float scale)
    {
        CCStaveSpriteSet set = CCStaveSpriteSet.Instance;
        float rise = 0;
        foreach (ref readonly BeatRender beat in track.beatRenderArr.AsSpan()) rise = MathF.Max(rise, NSBeatNode.RiseOf(set, beat));
        return MathF.Max(56, (30 + rise) * scale) + (track.hasChord == 1 ? 45 : 0) + 14;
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
