using System.Globalization;
using CSUtils;
using StageEngine;

namespace StgUtils;

/// <summary>A table in block text: '█' starts an entry, '〓' ends its key, each line below is a value.</summary>
public abstract class AssetCfg
{
    const string tag = "AssetCfg";

    public string loadPath;
    public Dictionary<string, List<string>> dataDic = [];

    public abstract string fileName { get; }
    public virtual void Execute() { }

    public virtual AssetCfg LoadData(string dir)
    {
        loadPath = string.IsNullOrEmpty(dir) ? Platform.DataFolder + "/AssetBundles/" + fileName
            : dir.EndsWith(".txt", StringComparison.Ordinal) ? dir
            : dir + fileName;
        CLog.i(tag, "加载配置文件......." + loadPath);
        if (File.Exists(loadPath)) Read(CFile.ReadAllText(loadPath, null));
        else CLog.Ex(tag, "配置文件路径不存在......" + loadPath);
        return this;
    }

    void Read(string text)
    {
        dataDic = [];
        foreach (string entry in StgFile.DataPathFix(text).Replace("\t", "").Replace("\r", "").Split('█'))
        {
            int end = entry.IndexOf('〓');
            if (end < 0) continue;
            string key = entry[..end].Trim();
            List<string> lines =
                [.. entry[(end + 1)..].Split('\n', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries)];
            if (!dataDic.TryAdd(key.ToLowerInvariant(), lines)) CLog.Ex(tag, "超级错误....读取数据...key重复....." + key + "....." + loadPath);
        }
    }

    List<string> Lines(string key) => dataDic.GetValueOrDefault(key.ToLowerInvariant());

    public string GetStr(string key, string defValue = "") => Lines(key) is [string first, ..] ? first : defValue;
    public int GetInt(string key, int defValue = 0) => Number(key, defValue, "LoadInt", s => int.Parse(s, CultureInfo.InvariantCulture));
    public long GetLong(string key, long defValue = 0) =>
        Number(key, defValue, "LoadLong", s => long.Parse(s, CultureInfo.InvariantCulture));
    public float GetFloat(string key, float defValue = 0) =>
        Number(key, defValue, "LoadFloat", s => float.Parse(s, CultureInfo.InvariantCulture));
    public double GetDouble(string key, double defValue = 0) =>
        Number(key, defValue, "LoadDouble", s => double.Parse(s, CultureInfo.InvariantCulture));

    T Number<T>(string key, T defValue, string getter, Func<string, T> parse)
    {
        string text = GetStr(key, null);
        if (text == null) return defValue;
        try { return parse(text); }
        catch (Exception e) when (e is FormatException or OverflowException)
        {
            CLog.Ex(tag, $"解析...{getter}.出错", e);
            return defValue;
        }
    }

    public bool GetBool(string key, bool defValue = false) =>
        GetStr(key, null)?.ToLowerInvariant() is string text ? text is "true" or "1" : defValue;

    /// <summary>The default's entries first, each text once.</summary>
    public List<string> GetStringArr(string key, List<string> defValue = null, bool valueIsToLower = false)
    {
        if (Lines(key) is not List<string> lines) return defValue ?? [];
        List<string> result = [.. defValue ?? []];
        foreach (string line in lines)
        {
            string value = valueIsToLower ? line.ToLowerInvariant() : line;
            if (!result.Contains(line) && !result.Contains(value)) result.Add(value);
        }
        return result;
    }

    public List<List<string>> GetStringArrArr(string key, List<List<string>> defValue = null, bool valueIsToLower = false)
    {
        if (Lines(key) is not List<string> lines) return defValue ?? [];
        IEnumerable<List<string>> split = lines.Select(line =>
            (valueIsToLower ? line.ToLowerInvariant() : line).Split(
                'ↂ', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries)
                .Distinct()
                .ToList());
        return [.. defValue ?? [], .. split];
    }

    /// <summary>Longer keys come before those they extend. The default takes the entries too.</summary>
    public Dictionary<string, string> GetStringDic(string key, Dictionary<string, string> defValue = null, bool valueIsToLower = false)
    {
        defValue ??= [];
        if (Lines(key) is not List<string> lines) return defValue;
        foreach (string line in lines)
        {
            string[] pair = line.Split('=', StringSplitOptions.TrimEntries);
            if (pair[0] == "") continue;
            string value = pair.Length > 1 ? pair[1] : "";
            defValue[pair[0].ToLowerInvariant()] = valueIsToLower ? value.ToLowerInvariant() : value;
        }
        return new(defValue.OrderByDescending(p => p.Key, StringComparer.Ordinal));
    }

    public static List<string> DirExistsFix(List<string> pathArr) =>
        pathArr is not { Count: > 0 } ? pathArr : [.. pathArr.Select(p => p.Trim()).Where(p => File.Exists(p) || Directory.Exists(p))];
}
