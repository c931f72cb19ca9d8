namespace CSUtils;

/// <summary>Whether a field is written.</summary>
public enum EFieldWeType { Requisite = 1, Optional = 2, localNoSerialize = 10 }

/// <summary>The kind of media that a field refers to.</summary>
public enum EMatType { e00_null, e01_audio, e02_video, e03_img, e04_colorStr, e05_file, e06_jsonData }

/// <summary>Makes a field of a record part of its stored form, under an index that never changes.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class AField : ATable
{
    internal StoredMember member;
    /// <summary>New records hold the kind's zero here, so a zero need not be written.</summary>
    internal bool startsAtZero;

    public AField(
        int index, string chineseName = "", string chineseExplain = "",
        EFieldWeType eFieldWeType = EFieldWeType.Optional, EMatType eMatType = EMatType.e00_null) : base(index)
    {
        (this.chineseName, this.chineseExplain) = (chineseName, chineseExplain);
        (this.eFieldWeType, this.eMatType) = (eFieldWeType, eMatType);
    }

    /// <summary>For who describes a field without attaching to it.</summary>
    public AField(
        int index, Type fieldType, EBaseType eFieldType, string chineseName, string explain, string fieldName,
        Type fieldSubType, EBaseType eFieldSubType, EFieldWeType eFieldWeType, EMatType eMatType)
        : this(index, chineseName, explain, eFieldWeType, eMatType)
    {
        (this.fieldName, this.fieldType, this.eFieldType) = (fieldName, fieldType, eFieldType);
        (this.fieldSubType, this.eFieldSubType) = (fieldSubType, eFieldSubType);
    }

    // With one hint for tables each.

    public AField(int index, string chineseName, string chineseExplain, int o_tableColumeMinWidth)
        : this(index, chineseName, OneLine(chineseExplain)) =>
        tableShow = new() { o_tableColumeMinWidth = o_tableColumeMinWidth };

    public AField(int index, string chineseName, string chineseExplain, string o_excelDefValue)
        : this(index, chineseName, OneLine(chineseExplain)) => tableShow = new() { o_excelDefValue = o_excelDefValue };

    public AField(int index, string chineseName, float o_valueMin, float o_valueMax, byte o_sortLayer) : this(index, chineseName) =>
        tableShow = new() { o_valueMin = o_valueMin, o_valueMax = o_valueMax, o_sortLayer = o_sortLayer };

    public AField(int index, string chineseName, byte o_sortLayer)
        : this(index, chineseName) => tableShow = new() { o_sortLayer = o_sortLayer };
    public AField(int index, string chineseName, EFieldShowType o_showType)
        : this(index, chineseName) => tableShow = new() { o_showType = o_showType };
    public AField(byte index, EFieldShowType showType, string chineseName) : this(index, chineseName, showType) { }

    public string chineseName { get; }
    public string chineseExplain { get; internal set; }
    public EFieldWeType eFieldWeType { get; }
    public EMatType eMatType { get; }
    public ATableShow tableShow { get; set; }
    public string fieldName { get; private set; }
    public Type fieldType { get; private set; }
    /// <summary>The element of an array or a list; of a held record or a value with a codec, its own type.</summary>
    public Type fieldSubType { get; private set; }
    public EBaseType eFieldType { get; private set; }
    public EBaseType eFieldSubType { get; private set; }
    public bool fieldTypeIsSimpleType => fieldType != null && CBaseType.IsSimpleType(eFieldType);
    public bool fieldSubTypeIsSimpleType => fieldSubType != null && CBaseType.IsSimpleType(eFieldSubType);

    /// <summary>Field tables and files go layer by layer, and by index within a layer.</summary>
    internal int Place => o_index + 256 * (tableShow?.o_sortLayer ?? 0);

    internal string UnsupportedText => $"错误.....;//未知..不支持的类型....{fieldName}....{chineseName}....{fieldType.FullName}";

    static string OneLine(string text) => text.Replace("\r\n", "//").Replace("\n", "//");

    /// <summary>A generated description learns from the declared one where the value lies and how it starts.</summary>
    internal AField BoundTo(WeProto record)
    {
        if (member == null && Array.Find(record.GetAFieldArr(), each => each.o_index == o_index) is { } declared)
            (startsAtZero, member) = (declared.startsAtZero, declared.member);
        return this;
    }

    /// <param name="fresh">A new record; null where none can be made.</param>
    internal void Bind(StoredMember member, object fresh)
    {
        this.member = member;
        (fieldName, fieldType) = (member.Info.Name, member.Type);
        eFieldType = CBaseType.GetEType(fieldType);
        fieldSubType = eFieldType is EBaseType.e021_WeProto or EBaseType.e022_weCustomType ? fieldType : CBaseType.GetSubType(fieldType);
        if (fieldSubType != null) eFieldSubType = CBaseType.GetEType(fieldSubType);
        startsAtZero = fresh == null || IsZero(member.GetValue(fresh));
    }

    internal static bool IsZero(object value) => value switch
    {
        null or "" or false => true,
        float f => MathF.Abs(f) <= 0.000001f,
        double d => Math.Abs(d) <= 0.000001,
        ValueType v => v.Equals(Activator.CreateInstance(v.GetType())),
        _ => false,
    };

    public override string ToString() => chineseName == "" ? fieldName : chineseName;
}
