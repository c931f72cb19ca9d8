namespace CSUtils;

/// <summary>Makes the foundation's record types and codecs known, before the first record is read.</summary>
public static class Register_CSUtils
{
    public static void RegisterWeProtoType() => RegisterWeProtoType(WeProto.RegisterWeProtoType);

    public static void RegisterWeProtoType(Action<int, int, int, int, WeProto, string, object> register)
    {
        CLog.i("AutoCodeWeProto", "WeProto数据类型注册..........Register_CSUtils");
        WeProto.Register(register, new CmdPara());
        CBaseType.RegisterWeCustomType(new We_LimitF());
        CBaseType.RegisterWeCustomType(new We_LimitInt());
        CBaseType.RegisterWeCustomType(new We_C4Curve());
        CBaseType.RegisterWeCustomType(new We_CInt4());
    }
}
