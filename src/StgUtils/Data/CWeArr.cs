using CSUtils;

namespace StgUtils;

/// <summary>An array of records under an id.</summary>
[ATitle4(4, 8, 11, 5, "CWeArr")]
public sealed class CWeArr : WeProto
{
    [AField(72, "onlyPath")] public CInt4 onlyPath = CInt4.zero;
    [AField(75, "WeProtoArr")] public WeProto[] WeProtoArr = [];
    public override string ToString() => onlyPath?.strId;
}
