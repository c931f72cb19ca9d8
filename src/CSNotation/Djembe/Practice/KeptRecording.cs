using System.Text.Json.Nodes;
using CSUtils;
using StageEngine;
using StgComm;

namespace CSNotation;

/// <summary>A recorded run that has not been handed in, with the result that was played in it. One for each user and lesson.</summary>
public sealed record KeptRecording(string Path, PracticeGrade Grade)
{
    static string KeyOf(string gameName) => $"drumRecording_{UserHelper.Instance.UID}_{gameName}";

    /// <summary>Null when there is none, or its file is gone or is no recording of ours.</summary>
    public static KeptRecording Find(string gameName)
    {
        JsonNode kept = JsonReading.Parse(Preferences.GetText(KeyOf(gameName), "{}"));
        string path = kept.Text("path");
        if (!File.Exists(path) || !SafePath.IsInside(Platform.DataFolder + "/VideoRecord", path)) return null;
        float Share(string name) => (float)kept.Number(name);
        return new(path, new(kept.Int("score"), kept.Int("level"), Share("early"), Share("late"), Share("perfect"), Share("right")));
    }

    /// <summary>In place of an earlier one, whose file goes.</summary>
    public void Keep(string gameName)
    {
        if (Find(gameName) is { } earlier && earlier.Path != Path) Forget(gameName);
        var kept = new JsonObject
        {
            ["path"] = Path,
            ["score"] = Grade.Score,
            ["level"] = Grade.Index,
            ["early"] = Grade.Early,
            ["late"] = Grade.Late,
            ["perfect"] = Grade.Perfect,
            ["right"] = Grade.Right,
        };
        Preferences.Set(KeyOf(gameName), kept.ToJsonString());
        Preferences.Save();
    }

    /// <summary>Deletes its file too.</summary>
    public static void Forget(string gameName)
    {
        if (Find(gameName) is { } kept) CFile.DeleteFile(kept.Path, null);
        Preferences.Delete(KeyOf(gameName));
    }
}
