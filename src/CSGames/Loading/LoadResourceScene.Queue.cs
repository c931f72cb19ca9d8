/*
 * Decides for each address in a material whether it must be fetched and where it will lie. The
 * methods for materials, questions and tuners walk the JSON and end in addDownloadQueue, which
 * skips files that are present and whole. A missing file is queued by creating a DFile, and
 * LessonDownloadManager later takes over that queue. Lesson files go into the lesson's folder,
 * while scores, sounds and game bundles have places of their own.
 */
namespace CSGames;

// Which files a material needs. What is on the device already is not fetched again.
public sealed partial class LoadResourceScene
{
    /// <summary>Queues a file into a lesson's folder; answers where it will lie.</summary>
    public static string addDownloadQueue(string lessonId, string url, DFileType type)
    {
        // One that was copied may have blanks around it, or a field holds only a blank.
        url = url?.Trim();
        // Materials often leave fields out, so empty text is an ordinary case, and callers need
        // not check first.
        if (string.IsNullOrEmpty(url)) return "";
        string path = LessonUtil.URLtoLessonPath(url, lessonId, type == DFileType.Video);
        // The path is returned for a present file too, so the caller can use it without knowing
        // whether a download is due.
        if (IsWhole(url, path)) return path;
        // An archive with a .dat file beside its path is not fetched again; the empty answer says
        // that nothing was queued.
        if (type == DFileType.Zip && File.Exists(path + ".dat")) return "";
        // Creating the object is what queues it, so the reference is not kept.
        _ = new DFile(url, path, type);
        return path;
    }

    /// <summary>
    /// Damage is looked for only if the file is there. A damaged one counts as missing and is
    /// queued again.
    /// </summary>
    static bool IsWhole(string url, string path) => WebStore.Has(url, path) && !BadMaterial.DropIfDamaged(path);

    /// <summary>The files that a lesson's document names.</summary>
    internal static void AddDocumentFiles(string lessonId, string document)
    {
        // Keyed by address, so a file named several times in the document is queued once.
        var files = new Dictionary<string, DFileType>();
        DealGameData.dealLessResource_eventData(document, files);
        foreach ((string url, DFileType type) in files) addDownloadQueue(lessonId, url, type);
    }

    public static string addDownloadQueue(string lessonId, string url, bool isMp4) =>
        addDownloadQueue(lessonId, url, isMp4 ? DFileType.Video : DFileType.Other);

    // Scores and their sounds are shared by all lessons.
    public static string addDownloadBgt(string url) => AddShared("bgt", url, DFileType.Bgt);
    public static string addDownloadAudio(string url) => AddShared("audio", url, DFileType.Audio);

    /// <summary>
    /// The path does not depend on a lesson, so a score used by two lessons is fetched once.
    /// </summary>
    static string AddShared(string folder, string url, DFileType type)
    {
        if (string.IsNullOrEmpty(url)) return "";
        string path = LessonUtil.SharedPath(folder, url);
        if (!IsWhole(url, path)) _ = new DFile(url, path, type);
        return path;
    }

    /// <summary>Empty also for a file that is there already.</summary>
    public static string AddQuestionResToDownList(string questionId, string downloadUrl, bool isMp4)
    {
        if (string.IsNullOrEmpty(downloadUrl)) return "";
        string path = QuestionBankUtils.URLtoQuestionPath(downloadUrl, questionId, isMp4);
        // Only presence is checked here, not damage. The path returned is that of the new DFile.
        return WebStore.Has(downloadUrl, path) ? "" : new DFile(downloadUrl, path, isMp4 ? DFileType.Video : DFileType.Other).savePath;
    }

    /// <summary>
    /// All keys share one file type, so fields of different kinds need separate calls. Empty fields
    /// are passed over by addDownloadQueue.
    /// </summary>
    static void Add(string lessonId, JsonNode node, DFileType type, params string[] keys)
    {
        foreach (string key in keys) addDownloadQueue(lessonId, node.Text(key), type);
    }

    public static void dealLessResource(string lessonId, JsonArray materials)
    {
        foreach (JsonNode material in materials.Items())
        {
            // Audio is handled here because dealResource has no case for it; an audio material
            // passed there directly would queue nothing.
            if (material.Text("type") == "audio") Add(lessonId, material, DFileType.Other, "url");
            else dealResource(lessonId, material);
        }
    }

    /// <summary>
    /// Picks the fields to fetch by the material's type; an unknown type is ignored.
    /// </summary>
    public static void dealResource(string lessonId, JsonNode material)
    {
        switch (material.Text("type"))
        {
            case "score" or "jianpu":
                Add(lessonId, material, DFileType.Other, "url", "original_url", "accompaniment_url");
                break;
            case "demo" or "jianpu_demo":
                Add(lessonId, material, DFileType.Video, "url");
                // The score of a demo is a nested object with the same three fields as a plain
                // score.
                Add(lessonId, material.At("score"), DFileType.Other, "url", "original_url", "accompaniment_url");
                break;
            case "image" or "image_voice":
                Add(lessonId, material, DFileType.Other, "url", "image_url", "voice_url");
                break;
            case "video":
                Add(lessonId, material, DFileType.Video, "url");
                break;
            case "tuner" or "kalimba_tuner":
                AddTuner(lessonId, material.At("video_arr"), material.At("voices"));
                break;
            case "game":
                // A game's content lies in game_group, while its type and guides are read from the
                // material itself.
                DealGameData.Instance.SetDataForGame(material.At("game_group"), lessonId, material.Int("game_type"), true, true);
                AddBundles(material.Int("game_type"));
                AddGuides(lessonId, material);
                break;
            case "choice_group":
                AddQuestions(lessonId, material);
                break;
        }
    }

    /// <summary>
    /// Both lists hold plain addresses, not objects, so they do not go through Add.
    /// </summary>
    static void AddTuner(string lessonId, JsonNode videos, JsonNode voices)
    {
        foreach (JsonNode video in videos.Items()) addDownloadQueue(lessonId, video.AsText(), DFileType.Video);
        foreach (JsonNode voice in voices.Items()) addDownloadQueue(lessonId, voice.AsText(), DFileType.Other);
    }

    static void AddGuides(string lessonId, JsonNode material)
    {
        Add(lessonId, material, DFileType.Other, "guide_audio");
        Add(lessonId, material, DFileType.Video, "guide_video");
    }

    static void AddQuestions(string lessonId, JsonNode material)
    {
        if (material.Flag("has_bgt")) Add(lessonId, material, DFileType.Other, "url");
        Add(lessonId, material, DFileType.Other, "tip_audio_url");
        // The program's own quizzes; "question" is the older form.
        DealGameData.Instance.SetDataForGame(material.At("questions"), lessonId, 0, true, true);
        foreach (JsonNode question in material.At("question").Items())
        {
            // Skips the question together with its answers.
            if (question.Flag("from_bgt")) continue;
            // A question in words queues nothing but does not end the round, because its answers
            // may still be media. With question_type 1 and answer_type 2 only the items' files are
            // queued.
            if (MediaOf(question.Int("question_type")) is DFileType type) Add(lessonId, question, type, "url");
            if (MediaOf(question.Int("answer_type")) is not DFileType answerType) continue;
            foreach (JsonNode answer in question.At("item").Items()) Add(lessonId, answer, answerType, "url");
        }
    }

    /// <summary>2 and 3 are pictures and sounds, 6 is a video; the others are texts.</summary>
    static DFileType? MediaOf(int kind) => kind switch { 2 or 3 => DFileType.Other, 6 => DFileType.Video, _ => null };

    /// <summary>
    /// Here the whole document is the game's content. The bundles are left to the caller.
    /// </summary>
    public static void dealMiniGameResource(string lessonId, JsonNode material)
    {
        DealGameData.Instance.SetDataForGame(material, lessonId, material.Int("game_type"), true, true);
        AddGuides(lessonId, material);
    }

    /// <summary>
    /// Bundles depend on the type of game and not on the lesson, so the bundle folder is passed in
    /// place of a lesson id. A type without a list queues nothing.
    /// </summary>
    static void AddBundles(int gameType)
    {
        foreach (string url in LittleGameAssetsTools.HandleDownloadABData.GetABDownloadInfoArr(gameType, false) ?? [])
            addDownloadQueue(LittleGameAssetsTools.HandleDownloadABData.dewnloadDir, url, DFileType.Other);
    }

    /// <summary>The bundles of a screen that comes with the games.</summary>
    public static void dealBundlesSceneLoad(string sceneName)
    {
        // A scene that does not come with the games has no game type to look up, so it is passed
        // over.
        if (LittleGameAssetsTools.HasScene(sceneName)) AddBundles(LittleGameTypeList.GetGameType(sceneName));
    }
}
