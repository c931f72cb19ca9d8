namespace CSGames;

/// <summary>Makes the hands' records readable from files.</summary>
public static class Register_CSGames
{
    public static void RegisterWeProtoType() => RegisterWeProtoType(WeProto.RegisterWeProtoType);

    public static void RegisterWeProtoType(Action<int, int, int, int, WeProto, string, object> register)
    {
        CLog.i("AutoCodeWeProto", "WeProto数据类型注册..........Register_CSGames");
        foreach (WeProto prototype in (WeProto[])[new GestureAnimInfo(), new FingeringAnimInfo(), new HandAnimFrameData(), new FingerData()])
        {
            CInt4 id = prototype.m__typeId;
            register(id.a, id.b, id.c, id.d, prototype, prototype.m__typeTag, null);
        }
    }
}
