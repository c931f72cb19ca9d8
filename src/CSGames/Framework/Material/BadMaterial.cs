using MusicEngine.Scores;

namespace CSGames;

/// <summary>The one answer to a material that cannot be played, for all hosts: say so, post nothing, go back.</summary>
public static class BadMaterial
{
    /// <summary>Where the files could not be fetched, <see cref="APIRequest.TryLater"/> is said in their place.</summary>
    public const string Words = "这个练习的内容有问题，先玩别的吧";
    const string tag = "BadMaterial";
    /// <summary>Seconds; the host first ends the call in which it learnt of it.</summary>
    const float LeaveAfter = 0.1f;

    /// <summary>
    /// What is wrong with the files that a game cannot do without, or null. A damaged one is deleted, to be fetched anew.
    /// </summary>
    public static string FaultOf(int gameType, JsonNode content)
    {
        Dictionary<string, DFileType> files = [];
        DealGameData.DownloadAllHttpFileObj(content, files, "");
        string[] paths = [.. files.Keys.Select(url => LessonUtil.URLtoLessonPath(url, false))];
        string[] damaged = [.. paths.Where(DropIfDamaged)];
        string[] ornaments = [.. OrnamentsOf(content).Select(url => LessonUtil.URLtoLessonPath(url, false))];
        string[] needed = [.. paths.Except(ornaments)];
        string lacking = damaged.FirstOrDefault() ?? needed.FirstOrDefault(path => IsVital(gameType, path) && !File.Exists(path));
        if (LittleGameTypeList.Of(gameType).IsBand)
        {
            string[] sounds = [.. needed.Where(path => Path.GetExtension(path) == ".mp3")];
            if (!sounds.Any(File.Exists)) lacking ??= sounds.FirstOrDefault();
        }
        if (lacking != null) return "Missing or damaged: " + lacking;
        string[] scores = [.. paths.Where(path => Path.GetExtension(path) == ".bgt" && File.Exists(path))];
        return !LittleGameTypeList.Of(gameType).CountsRests && scores.Length > 0 && !scores.Any(HasNotes)
            ? "There are only rests in " + scores[0]
            : null;
    }

    /// <summary>
    /// A game keeps its own backdrop in place of one that did not arrive, and begins without its guide. What a voice asks stands there too.
    /// </summary>
    static IEnumerable<string> OrnamentsOf(JsonNode content) => content.At("game_data").Items()
        .Select(game => (Game: game, Material: game.At("material_data").At(0)))
        .SelectMany(at => (string[])[at.Game.Text("bgImg"), at.Material.Text("bg"), at.Material.Text("topic_voice")])
        .Append(content.Text("guide_audio"))
        .Where(url => url != "");

    /// <summary>A round with a score that has none would never end.</summary>
    public static bool HasNotes(string path) => File.Exists(path) && ScoreFile.Read(path).Tracks
        .SelectMany(track => track.Bars)
        .SelectMany(bar => bar.Voices.Prepend(bar.Beats))
        .Any(beats => beats.Exists(beat => !beat.IsRest || beat.Chord != null));

    /// <summary>
    /// A game does without an ornament that did not arrive, but not without what it asks about. Its own piece never stands for one that
    /// the service may have: the result would count for a song that was not played.
    /// </summary>
    static bool IsVital(int gameType, string path) => Path.GetExtension(path).ToLowerInvariant() switch
    {
        ".bgt" => !LittleGameTypeList.Of(gameType).HasOwnScore || LessonDownloadManager.Instance.IsCutShort,
        ".png" or ".jpg" or ".jpeg" => LittleGameTypeList.Of(gameType).AsksWithPictures,
        ".mp3" => LittleGameTypeList.Of(gameType).AsksWithSounds,
        _ => false,
    };

    /// <summary>Gives a game its content. One that does not refuse an empty one in words of its own is refused here.</summary>
    public static void Hand(LittleGameBase game)
    {
        bool isEmpty = !game.gameInfo.NeedsNoMaterial && game.Material.IsEmpty;
        // A caller that is no host may make a game first and give it its material later.
        bool isAwaited = isEmpty && game.Object.GetInParents<IMaterialHost>() == null;
        try { game.InitData(game.Material.Content); }
        catch (Exception e) when (isAwaited) { CLog.i(tag, "The game has no material yet: " + e.Message); }
        if (isEmpty && !isAwaited) throw new InvalidDataException("The material is empty.");
    }

    /// <summary>Deletes a score or picture that cannot be read, so that it is fetched anew. True when it was one.</summary>
    public static bool DropIfDamaged(string path)
    {
        if (!IsDamaged(path)) return false;
        CFile.DeleteFile(path, null);
        return true;
    }

    static bool IsDamaged(string path) => File.Exists(path) && Path.GetExtension(path).ToLowerInvariant() switch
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
            Refuse(game, e.ToString(), e is BadMaterialException ? e.Message : null);
            return false;
        }
    }

    /// <summary>Also for a game that finds the fault itself, later.</summary>
    public static void Refuse(LittleGameBase game, string reason, string words = null)
    {
        SceneObject parent = game.Transform.Parent == null ? null : game.Transform.Parent.Object;
        LittleGameBase.Remove(game.baseData.game_Type, true);
        Tell(parent, reason, words);
    }

    public static void Tell(SceneObject place, string reason, string words = null)
    {
        CLog.Ee(tag, reason);
        PanelManager.ShowToast(1, words ?? (LessonDownloadManager.Instance.IsCutShort ? APIRequest.TryLater : Words));
        if (place != null) place.Transform.After(LeaveAfter, () => place.GetInParents<IMaterialHost>()?.OnBadMaterial());
    }
}
