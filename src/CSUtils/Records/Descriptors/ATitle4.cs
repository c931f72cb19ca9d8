namespace CSUtils;

public enum EFileType { e00_form = 0, e02_config = 2 }

/// <summary>Gives a record type the id and the tag under which files name it.</summary>
[AttributeUsage(AttributeTargets.Class)]
public class ATitle4(
    int a, int b, int c, int d, string tag,
    Type linkType = null, string assetFilePath = "", int genType = 1, EFileType fileType = EFileType.e00_form) : ATable4(a, b, c, d)
{
    public ATitle4(int a, int b, int c, int d, EFileType fileType, string tag, int genType)
        : this(a, b, c, d, tag, null, "", genType, fileType) { }

    public ATitle4(WeProto weObj, int a, int b, int c, int d, string tag, Type linkType, string assetFilePath, int genType,
        EFileType fileType)
        : this(a, b, c, d, tag, linkType, assetFilePath, genType, fileType) => this.weObj = weObj;

    /// <summary>The record that first asked for the title.</summary>
    public WeProto weObj { get; internal set; }
    /// <summary>The generators' descriptions carry it; no title sets it.</summary>
    public ulong o_objId { get; }
    public Type objType => weObj?.GetType();
    public string o_tag { get; private set; } = tag;
    public Type linkType { get; } = linkType;
    public string assetFilePath { get; set; } = assetFilePath;
    /// <summary>The code generators pass over types where it is negative.</summary>
    public int genType { get; } = genType;
    public EFileType fileType { get; } = fileType;

    public void SetTag(string tag) => o_tag = tag;
}

/// <summary>Marks a type as a record type without a full id of its own.</summary>
public sealed class AWeProto : ATitle4
{
    public AWeProto() : base(-1, -1, -1, -1, null) { }
    public AWeProto(int type) : base(1, 1, type, 1, null) { }
    public AWeProto(int typeId, string tag, Type linkType = null, string path = null) : base(1, 1, typeId, 0, tag, linkType) { }
}
