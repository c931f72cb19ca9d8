namespace CSUtils;

/// <summary>Carries log lines of foundation code to the scripts' own stack log.</summary>
public static class CSCommParameter
{
    public static Action<string, string, bool> onLuaManager_StackLog;

    public static void LuaLog(string tag, string log, bool isError = false)
    {
        if (onLuaManager_StackLog != null) onLuaManager_StackLog(tag, log, isError);
        else if (isError) CLog.E(tag, log);
        else CLog.i(tag, log);
    }
}
