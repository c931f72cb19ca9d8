/*
 * Loads a table of texts for one language and finds texts in it. The shorter LcadData overloads
 * fill in the directory or the language, the next fetches the file through UIParemer.onLoadEvent,
 * and the last parses it and hands the table to the subclass, from which FindLanguage reads it
 * back. The language code is static and so shared by all subclasses.
 */
using CSUtils;
using StageEngine;

namespace UI00;

/// <summary>Reads one text file for each language into records of keys and texts. A subclass keeps the table.</summary>
public abstract class CLanguageBase
{
    public const string tag = "CLanguageBase";
    public const string sSplitKey2Value = " )#=>( ", sSplitField = " )#&--#", sSplitGroup = "@#*-+@";
    const int NotAsked = 1200, Chinese = 6, English = 10, SimplifiedChinese = 40, Undetermined = 42;

    /// <summary>The field whose text names a record.</summary>
    public static string unitName = "#unit*#";
    static int LanguageType = NotAsked;

    /// <summary>
    /// When a frame loop begins the stored code is dropped, including one set by hand, and the next
    /// read asks the platform again.
    /// </summary>
    static CLanguageBase() => FrameLoop.Beginning += () => LanguageType = NotAsked;

    public static int S_GetSystemLanguageType
    {
        get
        {
            // Codes up to 1000 count as known. NotAsked lies above that limit, which is what
            // triggers the query.
            if (LanguageType <= 1000) return LanguageType;
            return LanguageType = Platform.SystemLanguage switch
            {
                SimplifiedChinese => Chinese,
                Undetermined => English,
                int code => code,
            };
        }
        set => LanguageType = value;
    }

    public abstract string GetLanguageDataPath();
    public abstract Dictionary<string, Dictionary<string, string>> GetDataDicDic();
    public abstract void S_LcadLanguageData(int LanguageType, Dictionary<string, Dictionary<string, string>> dataDic);
    public abstract void S_SettingDefaultLanguage(Transform root);

    public void LcadData() => LcadData(GetLanguageDataPath());
    public void LcadData(int LanguageType) => LcadData(GetLanguageDataPath(), LanguageType);
    public void LcadData(string pathDir) => LcadData(pathDir, S_GetSystemLanguageType);

    public void LcadData(string pathDir, int LanguageType)
    {
        string path = $"{pathDir}/{LanguageType}.txt".Replace('\\', '/');
        // A missing file or a bad record ends in the log before S_LcadLanguageData is reached, so
        // the subclass never gets a half-read table. The overload that takes the text throws to
        // its caller instead.
        try
        {
            if (UIParemer.onLoadEvent?.Invoke(path, typeof(TextAsset), true) is not TextAsset file) throw new FileNotFoundException(path);
            LcadData(LanguageType, file.Text);
        }
        catch (Exception e)
        {
            CLog.Ex(tag, "错误________代码过时引起的错误.__", e);
        }
    }

    /// <exception cref="FormatException">A record has no name.</exception>
    public void LcadData(int LanguageType, string data)
    {
        var table = new Dictionary<string, Dictionary<string, string>>();
        // Line breaks are removed before splitting, so a file may wrap anywhere but a text cannot
        // contain a break.
        foreach (string record in data.Replace("\r", "").Replace("\n", "").Split(sSplitGroup))
        {
            var fields = new Dictionary<string, string>();
            // The fields "#unit*# )#=>( menu" and "ok )#=>( OK" make table["menu"]["ok"] = "OK".
            // Entries without the separator are skipped, and a repeated key keeps its last text.
            foreach (string entry in record.Split(sSplitField))
                if (entry.Split(sSplitKey2Value) is [string key, string text, ..]) fields[key.Trim()] = text.Trim();
            if (fields.Count == 0) continue;
            if (!fields.TryGetValue(unitName, out string unit)) throw new FormatException($"This record has no field {unitName}: {record}");
            // A later record of the same name replaces the earlier one whole; their fields are not
            // merged.
            table[unit] = fields;
        }
        S_LcadLanguageData(LanguageType, table);
    }

    /// <summary>By the record's name and a key; "null" when there is no such text.</summary>
    public string FindLanguage(params string[] tagArr)
    {
        // Takes exactly two tags; any other number, or a table not loaded yet, gives "null"
        // without a log entry.
        if (tagArr is not [string unit, string key] || GetDataDicDic() is not { } table) return "null";
        if (table.TryGetValue(unit, out var fields) && fields.TryGetValue(key, out string text)) return text;
        CLog.E(tag, $"文字语言找不到___{unit}__{key}__");
        return "null";
    }
}
