using com.quorble.MusicalNotation;

/// <summary>Writes a chord's name with a text of the canvas.</summary>
public sealed class MNChordNode() : com.quorble.MusicalNotation.MNChordNode(new ImagePen())
{
    public void initChordNode() => initChordNode(1);

    /// <summary>Of the row of chord names.</summary>
    public static float getHeight(float spaceHeight) => spaceHeight + 40;
}
