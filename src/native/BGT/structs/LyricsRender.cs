namespace com.quorble.BGT.structs;

/// <summary>A syllable under a beat.</summary>
public struct LyricsRender
{
    public string data;
    public int lyricsRenderIndex, beatRenderIndex;
    public float lyricsOffsetWidth, lyricsWidth;
}
