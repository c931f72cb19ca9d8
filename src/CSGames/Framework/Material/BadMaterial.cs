using MusicEngine.Scores;

namespace CSGames;

/// <summary>The one answer to a material that cannot be played, for all hosts: say so, post nothing, go back.</summary>
public static class BadMaterial
{
    public const string Words = "这个练习的内容有问题，先玩别的吧";
    const string tag = "BadMaterial";
    /// <summary>Seconds; the host first ends the call in which it learnt of it.</summary>
    const float LeaveAfter = 0.1f;

    /// <summary>What can be seen before a game tries it; null when nothing is wrong. A damaged file is deleted, to be fetched anew.</summary>
    public static string FaultOf(int gameType, JsonNode content)
    {
        if (NeedsMaterial(gameType) && content.At("game_data") is JsonArray games && games.All(IsEmpty)) return "The material is empty.";
        Dictionary<string, DFileType> files = [];
        DealGameData.DownloadAllHttpFileObj(content, files, "");
        string[] paths = [.. files.Keys.Select(url => LessonUtil.URLtoLessonPath(url, false))];
        string[] damaged = [.. paths.Where(DropIfDamaged)];
        string lacking = damaged.FirstOrDefault() ?? paths.FirstOrDefault(path => IsVital(gameType, path) && !File.Exists(path));
        return lacking == null ? null : "Missing or damaged: " + lacking;
    }

    /// <summary>A few games bring all that they play.</summary>
    public static bool NeedsMaterial(int gameType) => gameType is not (22 or 32 or 49 or 111 or 118);

    /// <summary>A game does without a sound or an ornament that did not arrive, but not without what it asks about.</summary>
    static bool IsVital(int gameType, string path) => Path.GetExtension(path) switch
    {
        ".bgt" => !HasDemoScore(gameType),
        ".png" or ".jpg" or ".jpeg" => AsksWithPictures(gameType),
        _ => false,
    };

    /// <summary>Without their pictures these show empty cards, or nothing.</summary>
    static bool AsksWithPictures(int gameType) =>
        gameType is 3 or 7 or 8 or 16 or 19 or 25 or 26 or 35 or 38 or 40 or 44 or 55 or 66 or 102 or 104 or 121 or 125 or 126;

    /// <summary>These play a packaged score in place of one that did not arrive.</summary>
    static bool HasDemoScore(int gameType) => gameType is 13 or 15 or 33 or 85;

    static bool IsEmpty(JsonNode game) =>
        game == null || game.At("material_data") is JsonArray entries && entries.All(entry => entry is null or JsonObject { Count: 0 });

    /// <summary>Deletes a score or picture that cannot be read, so that it is fetched anew. True when it was one.</summary>
    public static bool DropIfDamaged(string path)
    {
        if (!IsDamaged(path)) return false;
        CFile.DeleteFile(path, null);
        return true;
    }

    static bool IsDamaged(string path) => File.Exists(path) && Path.GetExtension(path) switch
    {
        ".bgt" => !IsScore(path),
        ".png" or ".jpg" or ".jpeg" => !IsPicture(path),
        _ => false,
    };

    public static bool IsScore(string path)
    {
        try { return ScoreFile.Read(path) != null; }
        catch (Exception e) when (e is not OutOfMemoryException) { return false; }
    }

    static bool IsPicture(string path)
    {
        using var codec = SkiaSharp.SKCodec.Create(path);
        return codec != null;
    }

    /// <summary>Runs a step in which a game works on its material. False when it failed, and the game was given up.</summary>
    public static bool Guard(LittleGameBase game, Action step)
    {
        try
        {
            step();
            return true;
        }
        catch (Exception e)
        {
            Refuse(game, e.ToString(), e is BadMaterialException ? e.Message : Words);
            return false;
        }
    }

    /// <summary>Also for a game that finds the fault itself, later.</summary>
    public static void Refuse(LittleGameBase game, string reason, string words = Words)
    {
        SceneObject parent = game.Transform.Parent == null ? null : game.Transform.Parent.Object;
        LittleGameBase.Remove(game.baseData.game_Type, true);
        Tell(parent, reason, words);
    }

    public static void Tell(SceneObject place, string reason, string words = Words)
    {
        CLog.Ee(tag, reason);
        PanelManager.ShowToast(1, words);
        CSTimer.AddTimer(LeaveAfter).OnCompleted(() =>
        {
            if (place != null && place.ActiveInScene) place.GetInParents<IMaterialHost>()?.OnBadMaterial();
        });
    }
}
