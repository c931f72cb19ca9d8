using System.Globalization;
using System.Text;
using CSUtils;
using StageEngine;

namespace StgUtils;

/// <summary>
/// Small persistent values of each player, in a text file a player. They reach the disk when the program goes to the
/// background or ends, when a key is deleted, and on <see cref="Save()"/>.
/// </summary>
public sealed class CPlayerPrefs
{
    const string tag = "CPlayerPrefs";
    public const string cPlayerId = "c_playerId", cDeviceId = "c_deviceId", c_playerGrade = "c_playerGrade", e_startData = "defData";

    static CPlayerPrefs _instance;
    static readonly Dictionary<string, CM4Data> dataDic = [];
    static bool isNamed;

    static CPlayerPrefs() => FrameLoop.Beginning += () =>
    {
        _instance = null;
        dataDic.Clear();
        currentPlayerId = e_startData;
        isNamed = isNewDevice = false;
    };

    CPlayerPrefs()
    {
        CLog.i(tag, "CPlayerPrefs____注册保存事件____");
        CMonoMonitor.RegisterAppIsBackRunEvent(tag, isBack => { if (isBack) Save(); });
        CMonoMonitor.RegisterAppQuitEvent(tag, Save);
    }

    public static CPlayerPrefs GetInstance => _instance ??= new();
    public static string currentPlayerId { get; private set; } = e_startData;
    /// <summary>Nobody has played here before.</summary>
    public static bool isNewDevice { get; private set; }

    public static CM4Data currentData
    {
        get
        {
            _ = GetInstance;
            return dataDic.TryGetValue(currentPlayerId, out CM4Data data) ? data : ReadData();
        }
    }

    public void _Init() => _ = currentData;

    public static long GetLong(string key, long defaultValue = 0) => currentData.longDic.GetValueOrDefault(key, defaultValue);
    public static double GetDouble(string key, double defaultValue = 0) => currentData.doubleDic.GetValueOrDefault(key, defaultValue);
    public static string GetString(string key, string defaultValue = "") => currentData.stringDic.GetValueOrDefault(key, defaultValue);
    public static void SetLong(string key, long value) => currentData.longDic[key] = value;
    public static void SetDouble(string key, double value) => currentData.doubleDic[key] = value;

    public static void SetString(string key, string value)
    {
        if (CM4Data.IsBroken(key) || CM4Data.IsBroken(value))
            CLog.E(tag, $"The text under '{key}' holds a separator or a line break and will not be read back unchanged");
        currentData.stringDic[key] = value;
    }

    public static bool HasKey(string key) =>
        currentData is var data
            && (data.longDic.ContainsKey(key) || data.doubleDic.ContainsKey(key) || data.stringDic.ContainsKey(key));

    public static void DeleteKey(string key)
    {
        CM4Data data = currentData;
        data.longDic.Remove(key);
        data.doubleDic.Remove(key);
        data.stringDic.Remove(key);
        Save();
    }

    public static void DeleteAll()
    {
        currentData.Clear();
        Save();
    }

    public static void Save()
    {
        // Who has just wiped the device must not find it all there again.
        if (!Directory.Exists(CBaseInfo.userDataDir)) return;
        foreach (string id in dataDic.Keys.ToArray()) Save(id);
    }

    public static void Save(string _playerId)
    {
        if (!dataDic.TryGetValue(_playerId, out CM4Data data))
        {
            CLog.E(tag, _playerId + "..无法保存数据.玩家数据不存在...");
            return;
        }
        if (S_GetDataPath(_playerId) is not { } path) return;
        CLog.i(tag, "CPlayerPrefs保存路径___" + path);
        CFile.WriteToDisk(path, data.S_GetDataString());
    }

    /// <summary>Merges the player's file into what is in memory.</summary>
    public static CM4Data ReadData(string _playerId = null)
    {
        _playerId ??= currentPlayerId;
        CM4Data data = dataDic.GetValueOrDefault(_playerId) ?? new();
        if (S_GetDataPath(_playerId) is { } path && File.Exists(path))
        {
            string text = File.ReadAllText(path);
            CLog.i(tag, "CPlayerPrefs读取数据___" + text);
            data.S_Read(text);
        }
        // Only now: a file that could not be read must not be overwritten by an empty record.
        return dataDic[_playerId] = data;
    }

    /// <summary>Null when the program keeps nothing on disk.</summary>
    public static string S_GetDataPath(string _playerId = null)
    {
        if (CBaseInfo.userDataDir == null) return null;
        string folder = SafePath.In(CBaseInfo.userDataDir, CBaseInfo.currGameName + "/CPlayerPrefs");
        string path = folder + "/" + SafePath.Name(_playerId ?? currentPlayerId) + ".txt";
        if (isNamed) return path;
        isNamed = true;
        isNewDevice |= !Directory.Exists(folder);
        Directory.CreateDirectory(folder);
        CLog.i(tag, $"当前设备____isNewDevice={isNewDevice}____{path}");
        return path;
    }

    public static void SetPlayerId(string playerId)
    {
        _ = currentData;
        if (playerId == currentPlayerId) return;
        currentPlayerId = playerId;
        CLog.i(tag, "CPlayerPrefs___切换玩家Id_____________" + playerId);
        isNamed = false;
        S_GetDataPath();
    }

    public static void SetDefaultPlayerId(string playerId)
    {
        if (!dataDic.TryGetValue(e_startData, out CM4Data data)) data = ReadData(e_startData);
        data.stringDic[cPlayerId] = playerId;
        Save(e_startData);
    }

    public static string GetDefaultPlayerId() => ReadData(e_startData).stringDic.GetValueOrDefault(cPlayerId, "0");
}

/// <summary>One player's values and their text form: key➜value▌ in three sections parted by █: whole numbers, decimals, texts.</summary>
public sealed class CM4Data
{
    public Dictionary<string, long> longDic = [];
    public Dictionary<string, double> doubleDic = [];
    public Dictionary<string, string> stringDic = [];

    const char field = CString.cSplit02, entry = CString.cSplit04, section = CString.cSplit07;

    internal static bool IsBroken(string text) => text.AsSpan().IndexOfAny($"{field}{entry}{section}\r\n") >= 0;

    public void Clear()
    {
        longDic.Clear();
        doubleDic.Clear();
        stringDic.Clear();
    }

    public string S_GetDataString() => S_GetLongString() + section + S_GetDoubleString() + section + S_GetStringString();
    public string S_GetLongString() => Write(longDic, "\r\n");
    public string S_GetDoubleString() => Write(doubleDic, "\r\n");
    public string S_GetStringString() => Write(stringDic, "");

    static string Write<T>(Dictionary<string, T> values, string lineEnd)
    {
        var text = new StringBuilder();
        foreach (var (key, value) in values)
            text.Append(key).Append(field).Append(CultureInfo.InvariantCulture, $"{value}").Append(entry).Append(lineEnd);
        return text.ToString();
    }

    /// <summary>What does not read is left out.</summary>
    public void S_Read(string ss)
    {
        string[] sections = ss.Replace("\r", "").Replace("\n", "").Split(section);
        S_ReadLongData(sections[0].Split(entry));
        if (sections.Length > 1) S_ReadDoubleData(sections[1].Split(entry));
        if (sections.Length > 2) S_ReadStringData(sections[2].Split(entry));
    }

    public void S_ReadLongData(string[] entries) =>
        Read(entries, (key, text) =>
        {
            if (long.TryParse(text, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out long value)) longDic[key] = value;
        });
    public void S_ReadDoubleData(string[] entries) =>
        Read(entries, (key, text) =>
        {
            if (double.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out double value)) doubleDic[key] = value;
        });
    public void S_ReadStringData(string[] entries) => Read(entries, (key, text) => stringDic[key] = text);

    static void Read(string[] entries, Action<string, string> store)
    {
        foreach (string item in entries)
            if (item.Split(field) is [string key, string value]) store(key, value);
    }
}
