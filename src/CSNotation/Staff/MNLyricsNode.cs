using com.quorble.BGT.structs;
using CSAppScripts;
using StageEngine;

namespace com.quorble.MusicalNotation;

/// <summary>Writes a syllable under its note.</summary>
public sealed class MNLyricsNode() : MNNode(new SpritePen())
{
    public static int LyricsFontSize = 26;

    /// <summary>The row that too wide syllables drop to lies this much lower.</summary>
    const float RowStep = 30;

    public BeatRender[] beatRenderArr;
    public LyricsRender[] lyricsRenderArr;
    public LyricsRender lyricsRender;
    public int lyricsIndex;
    public Dictionary<int, int> beatResultDict;
    public Color rightColor;
    public Color textColor = Color.black;
    /// <summary>Width of the heads, whose middle the words stand under.</summary>
    public float headWidth;
    public float radius;

    public void initLyricsNode(float scale) => Begin(NameOf(lyricsRender.lyricsRenderIndex), lyricsRender.lyricsOffsetWidth + cursorOffsetWidth, 0, scale);

    public void drawLyricsNode(bool clearMode, bool verticalMode)
    {
        if (lyricsRender.data == null) return;
        SceneObject text = gameObject.clone<SceneObject>(true, "lyricsNode");
        if (text == null) return;
        gameObject.addChild(text);
        TextMesh mesh = text.Get<TextMesh>();
        mesh.Color = clearMode ? ResultColor : textColor;

        // A word that reaches into this note's place pushes its neighbour right, or down a row.
        float shift = 0, y = -2.2f * spaceHeight - 38;
        if (lyricsRender.lyricsRenderIndex >= 1 && lyricsRenderArr[lyricsRender.lyricsRenderIndex - 1] is { data: not null } before)
        {
            float beyond = Measure(mesh, before.data) - before.lyricsWidth;
            if (beyond is > 0 and < 10) shift = 12;
            else if (beyond > 0) y -= RowStep;
        }
        float width = Measure(mesh, lyricsRender.data);
        text.setPosition(shift + radius + (headWidth - width) / 2, y);
    }

    Color ResultColor => beatResultDict == null || !beatResultDict.TryGetValue(lyricsRender.beatRenderIndex, out int result) ? Color.clear
        : result switch { 1 => rightColor, 0 => Color.red, _ => Color.clear };

    static float Measure(TextMesh mesh, string words)
    {
        mesh.Value = words.AsSpan().Trim().Length == words.Length ? words : words.Trim();
        return mesh.PreferredWidth;
    }
}
