using CSUtils;
using StageEngine;

namespace StgUtils;

/// <summary>An array of records under an id.</summary>
[ATitle4(4, 8, 11, 5, "CWeArr")]
public sealed class CWeArr : WeProto
{
    [AField(72, "onlyPath")] public CInt4 onlyPath = CInt4.zero;
    [AField(75, "WeProtoArr")] public WeProto[] WeProtoArr = [];
    public override string ToString() => onlyPath?.strId;
}

/// <summary>Makes the engine's own values storable in records.</summary>
public static class Register_StgUtils
{
    public static void RegisterWeProtoType()
    {
        CLog.i("AutoCodeWeProto", "WeProto数据类型注册..........Register_StgUtils");
        WeProto.Register<CWeArr>();
        CBaseType.RegisterWeCustomType(new We_Numbers<Vector2>("ff", default, v => [v.x, v.y], n => new((float)n[0], (float)n[1])));
        CBaseType.RegisterWeCustomType(new We_Numbers<Vector3>("fff", default, v => [v.x, v.y, v.z], n => new((float)n[0], (float)n[1], (float)n[2])));
        CBaseType.RegisterWeCustomType(new We_Numbers<Vector4>(
            "ffff", default, v => [v.x, v.y, v.z, v.w], n => new((float)n[0], (float)n[1], (float)n[2], (float)n[3])));
        CBaseType.RegisterWeCustomType(new We_Numbers<Vector2Int>("ii", default, v => [v.x, v.y], n => new((int)n[0], (int)n[1])));
        CBaseType.RegisterWeCustomType(new We_Numbers<Vector3Int>("iii", default, v => [v.x, v.y, v.z], n => new((int)n[0], (int)n[1], (int)n[2])));
        CBaseType.RegisterWeCustomType(new We_Numbers<Bounds>("ffffff", default,
            b => [b.center.x, b.center.y, b.center.z, b.Size.x, b.Size.y, b.Size.z],
            n => new(new((float)n[0], (float)n[1], (float)n[2]), new((float)n[3], (float)n[4], (float)n[5]))));
        CBaseType.RegisterWeCustomType(new We_Numbers<Rect>(
            "ffff",
            default,
            r => [r.x, r.y, r.width, r.height],
            n => new((float)n[0], (float)n[1], (float)n[2], (float)n[3])));
    }
}
