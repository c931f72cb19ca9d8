using System.Text.Json.Nodes;
using CSUtils;
using StageEngine;

namespace MultiScore;

/// <summary>Which drums of the score a kit's pad plays. Kits differ, so the learner can change it, and it is kept.</summary>
public sealed class JazzDrumKeyMap : Singleton<JazzDrumKeyMap>
{
    public const string DrumKeyMapSettins = "DrumKeyMapSettins";

    static readonly JDKey[] Kit =
    [
        new(1, "左吊镲", 55),
        new(3, "闭镲", 42),
        new(2, "开镲", 42),
        new(5, "军鼓", 38),
        new(6, "底鼓", 36),
        new(7, "高音嗵鼓", 50),
        new(8, "低音嗵鼓", 48),
        new(9, "落地嗵鼓", 45),
        new(10, "叮叮镲", 51),
        new(11, "右吊镲", 57),
    ];

    /// <summary>
    /// What most kits mean by further notes: an open hi-hat, rims, edges and bells, other drums of a kind. The foot that shuts the hi-hat
    /// is no stroke.
    /// </summary>
    static readonly Dictionary<int, int> usualDrums = new()
    {
        [46] = 42,
        [22] = 42,
        [23] = 42,
        [26] = 42,
        [40] = 38,
        [37] = 38,
        [35] = 36,
        [49] = 55,
        [52] = 57,
        [47] = 48,
        [43] = 45,
        [41] = 45,
        [59] = 51,
        [53] = 51,
    };

    readonly Dictionary<int, JDKey> jdKeyDict = Kit.ToDictionary(drum => drum.index);
    Dictionary<int, List<JDKey>> noteKeyMapDict = [];

    public void Init() =>
        noteKeyMapDict = _restoreSettings() ?? Kit.GroupBy(drum => drum.pitch).ToDictionary(pad => pad.Key, pad => pad.ToList());

    /// <summary>No pad plays any other drum, so nobody is asked for one.</summary>
    public static bool IsInKit(int pitch) => Kit.Any(drum => drum.pitch == pitch);

    public JDKey getJDKey(int index) => jdKeyDict.GetValueOrDefault(index, new JDKey(index, "未知", 0));

    /// <summary>Null for a note that no drum was given.</summary>
    public List<JDKey> getPitchMapJDKey(int note) => noteKeyMapDict.GetValueOrDefault(note);

    public int[] getPitchMap(int note)
    {
        if (getPitchMapJDKey(note) is { } drums) return [.. drums.Select(drum => drum.pitch)];
        return usualDrums.TryGetValue(note, out int usual) ? [usual] : [];
    }

    /// <summary>From now on this note plays the drum, and no other does.</summary>
    public void setNoteJDKeyMap(int note, JDKey jdKey)
    {
        foreach ((int other, List<JDKey> drums) in noteKeyMapDict)
        {
            drums.Remove(jdKey);
            if (drums.Count == 0) noteKeyMapDict.Remove(other);
        }
        noteKeyMapDict.TryAdd(note, []);
        noteKeyMapDict[note].Add(jdKey);
        _saveSettings();
    }

    /// <summary>Null when nothing readable is stored.</summary>
    Dictionary<int, List<JDKey>> _restoreSettings()
    {
        if (JsonReading.Parse(Preferences.GetText(DrumKeyMapSettins)) is not JsonObject { Count: > 0 } stored) return null;
        Dictionary<int, List<JDKey>> map = [];
        foreach ((string key, JsonNode drums) in stored)
        {
            if (!int.TryParse(key, null, out int note) || drums is not JsonArray || drums.Items().Any(drum => drum.AsInt(-1) < 0))
                return null;
            map[note] = [.. drums.Items().Select(drum => getJDKey(drum.AsInt()))];
        }
        return map;
    }

    void _saveSettings()
    {
        var stored = new JsonObject();
        foreach ((int note, List<JDKey> drums) in noteKeyMapDict)
            stored[note.ToString()] = new JsonArray([.. drums.Select(drum => (JsonNode)drum.index)]);
        Preferences.Set(DrumKeyMapSettins, stored.ToJsonString());
        Preferences.Save();
        CLog.i(nameof(JazzDrumKeyMap), stored.ToJsonString());
    }
}
