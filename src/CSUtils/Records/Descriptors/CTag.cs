namespace CSUtils;

// Labels for declarations: one or two texts, with up to two indexes in front.

public sealed class CTag(string tag) : CAttribute
{
    public readonly string o_tag = tag;
}

public sealed class CTag2(string tag, string tag2) : CAttribute
{
    public readonly string o_tag = tag, o_tag2 = tag2;
}

public sealed class CIndexTag(byte index, string tag) : CAttribute
{
    public readonly byte o_index = index;
    public readonly string o_tag = tag;
}

public sealed class CIndex2Tag(byte index, byte index2, string tag) : CAttribute
{
    public readonly byte o_index = index, o_index2 = index2;
    public readonly string o_tag = tag;
}

public sealed class CIndexTag2(byte index, string tag, string tag2) : CAttribute
{
    public readonly byte o_index = index, o_index2;
    public readonly string o_tag = tag, o_tag2 = tag2;
}

public sealed class CIndex2Tag2(byte index, byte index2, string tag, string tag2) : CAttribute
{
    public readonly byte o_index = index, o_index2 = index2;
    public readonly string o_tag = tag, o_tag2 = tag2;
}
