using com.quorble.MusicalNotation;

/// <summary>Writes a syllable with a text of the canvas.</summary>
public sealed class MNLyricsNode() : com.quorble.MusicalNotation.MNLyricsNode(new ImagePen())
{
    public static new int LyricsFontSize = 35;

    /// <summary>Height of the words, from the bottom line.</summary>
    public float lyricsTopSpan = -100;

    protected override float RowY => lyricsTopSpan;
}
