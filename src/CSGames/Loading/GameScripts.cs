/*
 * Registers what scripts can reach of the downloads, the uploads and two game hosts. Offer fills
 * the tables of LuaCustomExport and so has to run before a script asks for one of these names.
 * Check and Downloads forward to the singletons, while Uploads filters what it is given first. The
 * public method names of the nested classes are what scripts call, so renaming one breaks them.
 */
namespace CSGames;

/// <summary>What scripts may ask of the lesson downloads and the hosts.</summary>
static class GameScripts
{
    public static void Offer()
    {
        LuaCustomExport.Classes["CheckLessonFiles"] = typeof(Check);
        LuaCustomExport.Classes["LessonDownloadManager"] = typeof(Downloads);
        LuaCustomExport.Classes["UploadVideoManager"] = typeof(Uploads);
        // Without what opens any file.
        LuaCustomExport.Offered[nameof(CreativeMSPlayer)] = new(typeof(CreativeMSPlayer))
        {
            Only = [ScriptClass.Constructor, "Init", "PlayBeatMidi", "ChangeMSToRepeatMeasure", "ChangeMSToRepeatAll"],
        };
        // The list names what is offered of the class; a further member that scripts need has to
        // be added to it.
        LuaCustomExport.Offered[nameof(RhythmCreation_Counterpoint)] = new(typeof(RhythmCreation_Counterpoint))
        {
            Only = ["Create", "registerGameResultCallback", "InitData", "BranchPlay", "BranchPause", "BranchBack", "Object"],
        };
    }

    public static class Check
    {
        /// <summary>
        /// Without a courseType the empty default differs from "1", so a lesson that lacks a film
        /// yields NoVideo.
        /// </summary>
        public static string DealLessonData(string answer, string lessonId, string courseType = "") =>
            CheckLessonFiles.Instance.DealLessonData(answer, lessonId, courseType);
    }

    public static class Downloads
    {
        static LessonDownloadManager Manager => LessonDownloadManager.Instance;

        public static void DownloadLessonDataSimple(string description) => Manager.DownloadLessonDataSimple(description);
        public static void Cancel() => Manager.Cancel();
        public static bool isDownloading() => Manager.isDownloading;
        public static bool CheckIsDownLoad(string lessonId, string courseId) => Manager.CheckIsDownLoad(lessonId, courseId);
        public static void deleteLesson(string lessonId, string courseId) => Manager.deleteLesson(lessonId, courseId);
        public static void clearList() => Manager.clearList();

        /// <summary>
        /// IncludeFields keeps public fields in the node; the serializer would drop them by
        /// default.
        /// </summary>
        public static JsonNode getDownloadList() =>
            System.Text.Json.JsonSerializer.SerializeToNode(Manager.getDownloadList(),
                new System.Text.Json.JsonSerializerOptions { IncludeFields = true });
    }

    public static class Uploads
    {
        /// <summary>Only films that were recorded here are sent.</summary>
        public static void UpLoadVideoToWX(string json, LuaFunction done)
        {
            // Drops null entries, missing paths and paths outside the data folder. The ending is
            // compared by exact case, so "a.MP4" is dropped as well.
            static bool IsFilm(VideoInfo video) =>
                video?.path is { } path && path.EndsWith(".mp4", StringComparison.Ordinal) && SafePath.IsInside(Platform.DataFolder, path);
            // If the filter leaves nothing, the empty list is still handed to the upload manager.
            List<VideoInfo> films = [.. JsonReading.Parse(json).Items().Select(VideoInfo.FromJson).Where(IsFilm)];
            UploadVideoManager.Get().UpLoadVideoToWX(films, 0, isUploaded => done?.Run(isUploaded));
        }
    }
}
