using com.quorble.MusicalNotation;
using StgComm;

/// <summary>Draws marks over several beats with images of the canvas.</summary>
public sealed class MNEffectNode() : com.quorble.MusicalNotation.MNEffectNode(new ImagePen())
{
    /// <param name="scale">0 or less for the configured one.</param>
    public override void initEffectNode(float scale) => base.initEffectNode(scale > 0 ? scale : MusicNotationConfig.globalScale);
}
