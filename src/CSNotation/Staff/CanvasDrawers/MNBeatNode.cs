using com.quorble.MusicalNotation;
using StageEngine;
using StgComm;

/// <summary>Draws a beat with images of the canvas, and can show stored results on it.</summary>
public class MNBeatNode() : com.quorble.MusicalNotation.MNBeatNode(new ImagePen())
{
    /// <summary>Above 1 a status alone colours a head.</summary>
    public int inLiveMode;
    /// <summary>For the upper and the lower staff, by beat. Set them after <see cref="initBeatNode"/>, which drops them.</summary>
    public new Dictionary<int, int>[] beatPitchResultDict;
    public Dictionary<int, int>[] beatStatusResultDict;

    /// <param name="scale">0 or less for the configured one.</param>
    public override void initBeatNode(float scale)
    {
        base.initBeatNode(scale > 0 ? scale : MusicNotationConfig.globalScale);
        beatPitchResultDict = beatStatusResultDict = null;
    }

    protected override void ShowResult(SceneObject head, float x, float y)
    {
        if (ResultIn(beatStatusResultDict) is not { } status) return;
        if (inLiveMode > 1) Pen.Tint(head, status < 1 ? Color.red : Color.green);
        else if (ResultIn(beatPitchResultDict) is { } pitch) ShowPitch(head, x, y, status < 1 ? WrongPitch : pitch, Color.green, Color.red);
    }

    int? ResultIn(Dictionary<int, int>[] results)
    {
        Dictionary<int, int> ofStaff = results?.ElementAtOrDefault(isCombineTrack ? 1 : 0);
        return ofStaff != null && ofStaff.TryGetValue(beatRender.beatRenderIndex, out int result) ? result : null;
    }
}
