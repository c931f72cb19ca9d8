namespace CSNotation;

/// <summary>One way to play a chord. Strings run from the first, the highest, on; fret -1 is a silent string, 0 an open one.</summary>
public struct ChordNodeInfor
{
    public string name;
    /// <summary>The fret of a diagram's first row.</summary>
    public int baseFret;
    public int[] fretArr, fingerArr;
    public string[] toneNameArr;
}
