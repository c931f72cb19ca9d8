using CSUtils;

namespace StgComm;

/// <summary>Makes the common services' record types known.</summary>
public static class Register_StageCommon
{
    public static void RegisterWeProtoType() => RegisterWeProtoType(WeProto.RegisterWeProtoType);

    public static void RegisterWeProtoType(Action<int, int, int, int, WeProto, string, object> register)
    {
        CLog.i("AutoCodeWeProto", "WeProto数据类型注册..........Register_StageCommon");
        WeProto.Register(register, new WeProto_AppInfo());
    }
}
