using com.quorble.BGT.structs;

namespace CSGames;

/// <summary>Writes the words of a song below the picture strip, one syllable after another.</summary>
public sealed class MovePictureLyricsNode : CCNode
{
    const float Indent = 30;

    public float cursorOffsetWidth;

    /// <summary>False when the syllable is blank.</summary>
    public bool drawLyricsNode(in LyricsRender lyric)
    {
        gameObject.setPositionX(lyric.lyricsOffsetWidth + cursorOffsetWidth + Indent);
        gameObject.Get<Text>().Value = lyric.data?.Trim() ?? "";
        return !string.IsNullOrWhiteSpace(lyric.data);
    }
}
