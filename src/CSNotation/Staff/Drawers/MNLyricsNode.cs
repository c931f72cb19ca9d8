using com.quorble.BGT.structs;
using CSAppScripts;
using StageEngine;

namespace com.quorble.MusicalNotation;

/// <summary>Writes a syllable under its note.</summary>
public class MNLyricsNode : MNNode
{
    public static int LyricsFontSize = 26;

    /// <summary>The row that too wide syllables drop to lies this much lower.</summary>
    const float RowStep = 30;
    /// <summary>To the right, where that is enough.</summary>
    const float Shift = 12;

    public BeatRender[] beatRenderArr;
    public LyricsRender[] lyricsRenderArr;
    public LyricsRender lyricsRender;
    public int lyricsIndex;
    public Dictionary<int, int> beatResultDict;
    public Color rightColor;
    public Color textColor = Color.black;
    /// <summary>Width of the heads, whose middle the words stand under; with 0 they begin at the note.</summary>
    public float headWidth;
    public float radius;
    /// <summary>Right end of a note that reaches down into the words: its own stands beside it. 0 for all others.</summary>
    public float noteEnd;
    /// <summary>Height of the row, from the bottom line; null drops it with the size of the staff.</summary>
    public float? rowY;

    public MNLyricsNode() : base(new SpritePen()) { }
    protected MNLyricsNode(StaffPen pen) : base(pen) { }

    protected virtual float RowY => rowY ?? -2.2f * spaceHeight - 38;
    /// <summary>The upper edge of the words.</summary>
    public float Top => RowY + 34;

    public void initLyricsNode(float scale) =>
        Begin(NameOf(lyricsRender.lyricsRenderIndex), lyricsRender.lyricsOffsetWidth + cursorOffsetWidth, 0, scale);

    public void drawLyricsNode(bool clearMode, bool verticalMode)
    {
        if (lyricsRender.data == null) return;
        SceneObject text = Pen.TakeText(gameObject, "lyricsNode", clearMode ? ResultColor : textColor);

        // A word that reaches into this note's place pushes its neighbour right, or to the other row.
        int index = lyricsRender.lyricsRenderIndex, pushes = 0;
        while (IsPushedDown(text, index - pushes)) pushes++;
        float shift = pushes == 0 && Overhang(text, index - 1) > 0 ? Shift : 0;
        // Measuring writes into the text, so its own word comes last.
        float over = Overhang(text, index), width = Pen.Write(text, lyricsRender.data.Trim());
        float left = verticalMode ? -width / 2 : headWidth > 0 ? (headWidth - width) / 2 : 0;
        float beside = noteEnd + 6;
        // Only where it does not run into the next one.
        if (noteEnd > 0 && over + beside - left < 0) left = beside;
        text.setPosition(shift + radius + left, RowY - pushes % 2 * RowStep);
    }

    bool IsPushedDown(SceneObject text, int index)
    {
        float overhang = Overhang(text, index - 1);
        // A word in the middle of its place has little room to the right.
        return overhang >= 10 || overhang > 0 && headWidth > 0 && Overhang(text, index) > -Shift;
    }

    /// <summary>How far a word and the next one would be written over each other; below 0 there is room between them.</summary>
    float Overhang(SceneObject text, int index)
    {
        bool isLast = lyricsRenderArr == null || index + 1 >= lyricsRenderArr.Length;
        if (index < 0 || isLast || lyricsRenderArr[index] is not { data: not null } word) return float.MinValue;
        LyricsRender next = lyricsRenderArr[index + 1];
        float step = next.lyricsOffsetWidth - word.lyricsOffsetWidth;
        // The next one begins a line.
        if (step < 0) return float.MinValue;
        float width = Pen.Write(text, word.data.Trim());
        if (headWidth > 0 && next.data != null) width = (width + Pen.Write(text, next.data.Trim())) / 2;
        return width - MathF.Max(word.lyricsWidth, step);
    }

    Color ResultColor => beatResultDict == null || !beatResultDict.TryGetValue(lyricsRender.beatRenderIndex, out int result) ? Color.clear
        : result switch { 1 => rightColor, 0 => Color.red, _ => Color.clear };
}
