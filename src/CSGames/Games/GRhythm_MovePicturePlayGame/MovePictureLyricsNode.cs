using com.quorble.BGT.structs;

namespace CSGames;

/// <summary>Writes the words of a song below the picture strip, one syllable after another.</summary>
public sealed class MovePictureLyricsNode : CCNode
{
    const float Indent = 30, Gap = 12;

    public float cursorOffsetWidth;

    /// <summary>False when the syllable is blank.</summary>
    /// <param name="next">Where the next one begins, in the score.</param>
    public bool drawLyricsNode(in LyricsRender lyric, float next)
    {
        gameObject.setPositionX(lyric.lyricsOffsetWidth + cursorOffsetWidth + Indent);
        gameObject.setContentSizeX(next - lyric.lyricsOffsetWidth - Gap);
        gameObject.Get<Text>().Value = lyric.data?.Trim() ?? "";
        return !string.IsNullOrWhiteSpace(lyric.data);
    }
}
