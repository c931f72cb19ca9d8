namespace CSUtils;

/// <summary>Developer commands by name, called with key=value arguments or files that hold them.</summary>
public static class Command
{
    const string tag = "Command";
    static readonly Dictionary<string, Action<Dictionary<string, object>>> commands = [];

    /// <summary>Registers the handler under each name, as given and in lower case.</summary>
    public static void Register(Action<Dictionary<string, object>> fun, params string[] cmdFunArr)
    {
        foreach (string name in cmdFunArr) commands[name] = commands[name.ToLowerInvariant()] = fun;
    }

    public static void Cmd(params string[] paraArr)
    {
        if (!GetCmd_ParaArr(paraArr, 1, out List<string> paraList)) _Invoke(paraList);
    }

    /// <summary>
    /// Takes the first texts as they are and splits the others into key, value, key, value. After the word cfg they are
    /// files with one argument a line. True when there is nothing to split.
    /// </summary>
    public static bool GetCmd_ParaArr(IReadOnlyList<string> paraArr, int indexStart, out List<string> paraList)
    {
        paraList = [];
        if (paraArr == null || paraArr.Count == 0)
        {
            CLog.E(tag, "命令参数==null...." + CString.ToStr(paraArr?.ToArray()));
            return true;
        }
        paraList.AddRange(paraArr.Take(indexStart));
        string[] rest = [.. paraArr.Skip(indexStart)];
        if (rest.Length > 0 && rest[0].Trim().Equals("cfg", StringComparison.OrdinalIgnoreCase))
        {
            foreach (var (key, value) in ReadFiles(rest.Skip(1))) paraList.AddRange([key, value]);
            return false;
        }
        foreach (string argument in rest)
            if (argument.Split(['〓', '='], StringSplitOptions.RemoveEmptyEntries) is [string key, string value, ..])
                paraList.AddRange([CString.STrim(key), CString.STrim(value)]);
        return false;
    }

    static OrderedDictionary<string, string> ReadFiles(IEnumerable<string> paths)
    {
        OrderedDictionary<string, string> arguments = [];
        foreach (string path in paths)
            foreach (string line in CFile.ReadAllLines(File.Exists(path) ? path : AppContext.BaseDirectory + "/" + path) ?? [])
                if (line.Split(['〓', '=', ' '], StringSplitOptions.RemoveEmptyEntries) is [string key, string value, ..])
                    arguments[key.Trim().ToLowerInvariant()] = value.Trim();
        return arguments;
    }

    /// <summary>False when there is no such command.</summary>
    public static bool _Invoke(List<string> paraArr)
    {
        if (paraArr == null || paraArr.Count == 0)
        {
            CLog.E(tag, "超级错误.....paramArr == null || paramArr.Length == 0");
            return false;
        }
        // After the name come key, value, key, value.
        string shown = CString.ToStr(
            paraArr.Select((text, i) => i > 0 && i % 2 == 0 ? Secrets.Shown(paraArr[i - 1], text) : text).ToList());
        CLog.i(tag, "执行命名....." + shown);
        if (!commands.TryGetValue(paraArr[0], out var fun))
        {
            CLog.E(tag, "超级错误.不存在的方法名.." + paraArr[0] + ".." + shown);
            return false;
        }
        fun(FieldGet_DictionarySO.ToDicSO(paraArr, 1));
        return true;
    }
}
