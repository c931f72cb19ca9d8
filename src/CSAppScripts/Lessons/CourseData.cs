/*
 * Keeps the course as plain fields that are filled from outside; texts start empty and the teacher
 * object exists from the start, so reading them before that meets no null.
 */
using StgComm;

namespace CSAppScripts;

/// <summary>The course that the learner is in.</summary>
public sealed class CourseData
{
    public static bool isShowDownloadLog;

    public string courseId = "", courseName = "";
    public UserData teacherUserData = new();
    public long started_at, graduated_at;
    public string certificate_no = "";
    public int lessons_count, course_typeInt;
    public bool is_tutorial;
    public string type = "", share_url = "", share_content = "";
    public int level, completed_lessons_count;
    public bool allcompleted, diploma;
    /// <summary>
    /// Three slots, each null until it is filled.
    /// </summary>
    public string[] game_audio_list = new string[3];
    public string course_complete_guide_video = "", clockin_guide_video = "", currentClassId = "";
}
