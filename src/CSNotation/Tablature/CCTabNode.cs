using com.quorble.BGT.structs;
using StageEngine;

/// <summary>What the drawers of beats and measures know of the strings and of the track.</summary>
public abstract class CCTabNode : CCPieceNode
{
    protected const float dottedScale = 0.6f;

    /// <summary>Distance of two strings.</summary>
    public float spaceHeight;
    public float baseNoteWidth;
    /// <summary>From the bar line that begins a line to its first beat.</summary>
    public float lineMargin;
    public int stringNum;
    /// <summary>Height of each string, the last string first.</summary>
    public float[] yArr;
    public BeatRender[] beatRenderArr;
    public MeasureRender[] measureRenderArr;
    /// <summary>The small style, for half a screen.</summary>
    public bool scaleSizeFlag;
    /// <summary>Single pictures in place of meshes, and beats may ask for a colour in their text.</summary>
    public bool noShader;
    /// <summary>The meshes of the track; without them single pictures are drawn.</summary>
    public CCCalculationManager calculation;
    public bool verticalMode;

    protected bool HasMeshes => !noShader && calculation != null;
    protected float StringsHeight => spaceHeight * stringNum;
    protected float Row(int stringIndex) => TabRhythm.RowOf(yArr, stringIndex);

    protected float BarLineX(in MeasureRender measure) =>
        TabRhythm.BarLineX(measure, beatRenderArr, baseNoteWidth, 2 * radius, verticalMode, lineMargin);

    /// <summary>An empty mesh in the node, to be shown something.</summary>
    protected NotationMesh AddMesh(string pool)
    {
        SceneObject node = NotationPools.Take(pool);
        node.Transform.SetParent(gameObject.Transform, false);
        node.Transform.LocalPosition = Vector3.zero;
        return node.Get<NotationMesh>();
    }
}
