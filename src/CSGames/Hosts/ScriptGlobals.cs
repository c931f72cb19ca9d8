namespace CSGames;

/// <summary>The table through which screens and scripts leave each other word.</summary>
static class ScriptGlobals
{
    public static LuaTable Table => LuaManager.Instance.GetLuaEnv()?["Global"] as LuaTable;

    public static void Raise(string flag)
    {
        if (Table is { } table) table[flag] = true;
    }
}
