using CSUtils;

namespace StgUtils;

/// <summary>Makes the engine's own values storable in records.</summary>
public static class Register_StgUtils
{
    public static void RegisterWeProtoType() => RegisterWeProtoType(WeProto.RegisterWeProtoType);

    public static void RegisterWeProtoType(Action<int, int, int, int, WeProto, string, object> register)
    {
        CLog.i("AutoCodeWeProto", "WeProto数据类型注册..........Register_StgUtils");
        WeProto.Register(register, new GenPrjCfg(), new CWeArr());
        CBaseType.RegisterWeCustomType(new We_Vector2());
        CBaseType.RegisterWeCustomType(new We_Vector3());
        CBaseType.RegisterWeCustomType(new We_Vector4());
        CBaseType.RegisterWeCustomType(new We_Vector2Int());
        CBaseType.RegisterWeCustomType(new We_Vector3Int());
        CBaseType.RegisterWeCustomType(new We_Bounds());
        CBaseType.RegisterWeCustomType(new We_Rect());
    }
}
