using com.quorble.BGT.structs;
using StageEngine;

/// <summary>Writes a syllable under its beat.</summary>
public sealed class CCLyricsNode : CCPieceNode
{
    public static int LyricsFontSize = 26;

    public LyricsRender lyricsRender;
    /// <summary>Knows which syllables give way to their neighbours; without it none does.</summary>
    public CCCalculationManager calculation;

    public void initLyricsNode() => Begin(lyricsRender.lyricsRenderIndex, lyricsRender.lyricsOffsetWidth);

    public void drawLyricsNode(bool verticalMode)
    {
        if (lyricsRender.data == null) return;
        int index = lyricsRender.lyricsRenderIndex;
        float left = radius + (calculation?.lyricsLeftSpan?[index] ?? 0);
        float bottom = calculation?.lyricsTopSpan?[index] ?? 0;

        Text text = Write(NotationPools.Lyric, lyricsRender.data.Trim(), LyricsFontSize, Vector2.zero, Vector2.zero, Vector2.zero);
        float width = text.PreferredWidth;
        text.Rect.SizeDelta = new Vector2(width, 40);
        text.Transform.LocalPosition = new Vector3(verticalMode ? left - width / 2 : left, bottom);
    }
}
