namespace CSUtils;

/// <summary>Base of the descriptors that are attached to declarations.</summary>
public class CAttribute : Attribute;

/// <summary>A place in a table, by a small or a large index.</summary>
public class ATable : CAttribute
{
    public readonly byte _byteIndex;
    public readonly int _intIndex;

    public ATable(int index) => _intIndex = index;
    public ATable(byte index) => _byteIndex = index;

    public int o_index => _intIndex != 0 ? _intIndex : _byteIndex;
}

public class ATable2(byte index, byte index2) : CAttribute
{
    public readonly byte o_index = index, o_index2 = index2;
}

public class ATable3(byte index, byte index2, byte index3) : ATable2(index, index2)
{
    public readonly byte o_index3 = index3;
}

public class ATable4(int a, int b, int c, int d) : CAttribute
{
    public CInt4 o_onlyId { get; } = CInt4.Get(a, b, c, d);
}

public sealed class AUI(params string[] tagArr) : Attribute
{
    public readonly string[] tagArr = tagArr;
}

public sealed class ACommandEvent(params string[] tagArr) : Attribute
{
    public readonly string[] tagArr = tagArr;
}
