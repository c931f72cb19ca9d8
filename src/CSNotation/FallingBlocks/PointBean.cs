using com.quorble.BGT.structs;
using StageEngine;

namespace CSNotation;

/// <summary>
/// All beats that reach the judging line together. In them beatRenderIndex is the hand, and isEmpty 1 marks an extra voice.
/// </summary>
public sealed record PointBean
{
    /// <summary>How far the stream has fallen when the lower edges, and the last upper edge, are at the line.</summary>
    public float startPiont, endPiont;
    /// <summary>Units a second from here on, and seconds of the score; both 0 where only the left hand plays.</summary>
    public float speed, startTime;
    public int pitchArrLength;
    /// <summary>Beat by beat and pitch by pitch. Only the copy that a stream has loaded has them.</summary>
    public SceneObject[] pitchGameObjectArr = [];
    /// <summary>Left edges of its outermost visible blocks on the zoomed keyboard.</summary>
    public float minPositionX = float.MaxValue, maxPositionX;
    public List<BeatRender> beatRenderArr = [];
    /// <summary>The beats that end here.</summary>
    public List<BeatRender> preBeatRenderArr = [];
    /// <summary>One of its blocks was visible when it was loaded.</summary>
    public bool isActive;

    /// <summary>Each pitch with its beat, in the order of the blocks.</summary>
    public IEnumerable<(BeatRender Beat, int Pitch)> Notes =>
        beatRenderArr.SelectMany(beat => beat.pitchArr ?? [], (beat, pitch) => (beat, pitch));
}
