namespace StgUtils;

/// <summary>A line between two points of an outline; its direction doesn't count.</summary>
public class CLineNode
{
    public int o_index1, o_index2;
    public float o_distance;
    /// <summary>It is part of the cut.</summary>
    public bool o_isComfirm;

    public bool Equals(int _index1, int _index2) =>
        (o_index1, o_index2) == (_index1, _index2) || (o_index2, o_index1) == (_index1, _index2);
    public override bool Equals(object obj) => obj is CLineNode line && Equals(line.o_index1, line.o_index2);
    public override int GetHashCode() => o_index1 ^ o_index2;
}

/// <summary>Three points of an outline, in any order.</summary>
public sealed class CTriangle : CLineNode
{
    public int o_index3;

    IEnumerable<int> Corners => ((int[])[o_index1, o_index2, o_index3]).Order();

    public override bool Equals(object obj) => obj is CTriangle triangle && Corners.SequenceEqual(triangle.Corners);
    public override int GetHashCode() => o_index1 ^ o_index2 ^ o_index3;
}
