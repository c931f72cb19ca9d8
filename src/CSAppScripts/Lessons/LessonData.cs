using System.Text.Json.Nodes;
using CSUtils;
using StageEngine;

namespace CSAppScripts;

/// <summary>The lesson that is open now.</summary>
public sealed class LessonData : Singleton<LessonData>
{
    static LessonData current;

    static LessonData() => FrameLoop.Beginning += () =>
    {
        current?._Release();
        current = null;
    };

    public override void _Init() => current = this;

    public JsonNode materialsJsonNode;
    /// <summary>The service's answer with the lesson: <c>LoadResourceScene</c> leaves it here for <c>BITPlayer</c>, which else asks again.</summary>
    public string responseTextStr = "";
    public string lessonId = "", lessonName = "", instrument_type = "";
    public bool completed;
    public string video_url = "", caption_url = "", event_data = "";
    public string previous_lesson_id = "", next_lesson_id = "";
    public string teacher_avatar = "", share_title = "", sub_share_title = "", share_slogan = "";
    public int order;
    public string cover_url = "", profile_video = "";
    public string hint_upgrade = "恭喜，能力提升至  <color=red>Lv.1</color>\n累计学习 50天\n<size=10>\n</size>累计学习时长 320小时\n不积跬步，无以至千里";
    public int hint_level;
    public bool is_level_updated;
    public CourseData courseData = new();
    /// <summary>Other than 0: one of several lessons that are taught as one.</summary>
    public int type;
    public string[] ids = [];
    public bool is_next_combine;
    public string currentLessonId = "", org_classId = "";

    /// <summary>The id under which the files of the running lesson lie.</summary>
    public string getCurrentLessonId() => type != 0 ? currentLessonId : lessonId;
    public string getCourserId() => courseData?.courseId ?? "";
    public string getClassId() => org_classId;

    static bool IsVideoMaterial(MaterialType type) => (int)type is >= 11 and <= 18;

    public static void GetLessonMaterialtype(string lessonId, MaterialType type, ref string url)
    {
        if (IsVideoMaterial(type)) url = $"lessons/get_video_material?lesson_id={lessonId}&material_new_types={(int)type}";
    }

    public string GetLessonCompletePort(string materialId, MaterialType type) =>
        IsVideoMaterial(type) ? "students/play_score/" + materialId : "students/complete_lesson/" + lessonId;
}
