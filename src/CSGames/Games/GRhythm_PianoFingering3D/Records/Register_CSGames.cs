namespace CSGames;

/// <summary>Makes the hands' records readable from files.</summary>
public static class Register_CSGames
{
    public static void RegisterWeProtoType() => RegisterWeProtoType(WeProto.RegisterWeProtoType);

    public static void RegisterWeProtoType(Action<int, int, int, int, WeProto, string, object> register)
    {
        CLog.i("AutoCodeWeProto", "WeProto数据类型注册..........Register_CSGames");
        WeProto.Register(register, new GestureAnimInfo(), new FingeringAnimInfo(), new HandAnimFrameData(), new FingerData());
    }
}
