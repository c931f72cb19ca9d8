namespace com.quorble.BGT.structs;

/// <summary>A chord symbol over a beat.</summary>
public struct ChordRender
{
    public string markName;
    public byte baseFret;
    public sbyte[] fretArr, fingerArr;
    public int chordRenderIndex, beatRenderIndex;
    public float chordOffsetWidth, chordWidth;
}
