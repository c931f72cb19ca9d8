using System.Text.Json.Nodes;
using CSAppScripts;
using CSUtils;
using StageEngine;

namespace CSNotation;

/// <summary>
/// A recorded run that has not been handed in, with the result that was played in it. The preferences keep its path under the lesson's id;
/// the folder tells whose it is.
/// </summary>
public sealed record KeptRecording(string Path, PracticeGrade Grade)
{
    static string GradeKey(string gameName) => gameName + "_drumGrade";

    /// <summary>Null when there is none that can be played, none of this user, or when it is on its way to the teacher.</summary>
    public static KeptRecording Find(string gameName)
    {
        Take left = Take.Left(gameName);
        if (!left.IsWhole || left.IsOnItsWay) return null;
        JsonNode kept = JsonReading.Parse(Preferences.GetText(GradeKey(gameName), "{}"));
        float Share(string name) => (float)kept.Number(name);
        return new(left.Path, new(kept.Int("score"), kept.Int("level"), Share("early"), Share("late"), Share("perfect"), Share("right")));
    }

    /// <summary>In place of an earlier one, whose file goes.</summary>
    public void Keep(string gameName)
    {
        if (Preferences.GetText(gameName ?? "") != Path) Forget(gameName);
        var kept = new JsonObject
        {
            ["score"] = Grade.Score,
            ["level"] = Grade.Index,
            ["early"] = Grade.Early,
            ["late"] = Grade.Late,
            ["perfect"] = Grade.Perfect,
            ["right"] = Grade.Right,
        };
        Preferences.Set(gameName ?? "", Path);
        Preferences.Set(GradeKey(gameName), kept.ToJsonString());
        Preferences.Save();
    }

    /// <summary>Deletes its file too.</summary>
    public static void Forget(string gameName)
    {
        Take.Left(gameName).Delete();
        Preferences.Delete(gameName ?? "");
        Preferences.Delete(GradeKey(gameName));
    }
}
