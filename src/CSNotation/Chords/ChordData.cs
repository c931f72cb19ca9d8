namespace CSNotation;

/// <summary>One chord of a practice guide, the first string first.</summary>
public struct ChordData
{
    public int baseFret;
    /// <summary>Frets, not frequencies.</summary>
    public sbyte[] freArr;
    public sbyte[] fingerArr;
    public string chordName;

    public override readonly string ToString() => chordName;
}
