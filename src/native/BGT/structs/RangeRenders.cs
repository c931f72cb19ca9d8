namespace com.quorble.BGT.structs;

// Marks over a run of beats, all of one shape; value 0 is a gap between marks.

/// <summary>8va, 8vb, 15ma or 15mb.</summary>
public struct OctaveABRender
{
    public byte value;
    public int index, beatRenderStartIndex, beatRenderEndIndex;
    public float offsetWidth, width;
}

/// <summary>Louder or softer.</summary>
public struct CrescendoRender
{
    public byte value;
    public int index, beatRenderStartIndex, beatRenderEndIndex;
    public float offsetWidth, width;
}

/// <summary>Let it ring.</summary>
public struct LetRingRender
{
    public byte value;
    public int index, beatRenderStartIndex, beatRenderEndIndex;
    public float offsetWidth, width;
}

/// <summary>Vibrato.</summary>
public struct VibratoRender
{
    public byte value;
    public int index, beatRenderStartIndex, beatRenderEndIndex;
    public float offsetWidth, width;
}

/// <summary>Trill.</summary>
public struct TrillRender
{
    public byte value;
    public int index, beatRenderStartIndex, beatRenderEndIndex;
    public float offsetWidth, width;
}

/// <summary>A slur.</summary>
public struct TorusRender
{
    public byte value;
    public int index, beatRenderStartIndex, beatRenderEndIndex;
    public float offsetWidth, width;
}
