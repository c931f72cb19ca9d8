using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;

namespace CSAppScripts;

public enum CourseLevel { template = -1, tutorial, advanced }

/// <summary>The course the learner is in.</summary>
public sealed class CourseData
{
    public static bool isShowDownloadLog;
    public string courseId, courseName, type, currentClassId;
    public string certificate_no, share_url, share_content;
    public string course_complete_guide_video, clockin_guide_video;
    public UserData teacherUserData = new();
    public long started_at, graduated_at;
    public int lessons_count, course_typeInt, completed_lessons_count;
    public CourseLevel level;
    public bool is_tutorial, allcompleted, diploma;
    public string[] game_audio_list = new string[3];
}

/// <summary>Which way led to a screen object.</summary>
public sealed class CoursePath : Component
{
    public string coursePath;

    static SceneObject ObjectOf(object target) => target switch { SceneObject o => o, Component c => c.Object, _ => null };

    public static void SetCoursePath(object target, string path)
    {
        if (ObjectOf(target) is SceneObject o) o.GetOrAdd<CoursePath>().coursePath = path;
    }

    public static string GetCoursePath(object target) => ObjectOf(target) is SceneObject o ? o.GetOrAdd<CoursePath>().coursePath : "";
}

/// <summary>One entry of a list.</summary>
public class DataBase
{
    public string itemPath = "1111";
    public virtual string GetItemPath() => itemPath;
}

/// <summary>A lesson in the list of downloads.</summary>
public sealed class DownloadItemData : DataBase
{
    public int stateInt, type;
    public string lessonId, coursenameStr, sizeStr, instrumentype, courseid;
    public string[] ids;
    public float progress;
    public float Progress { get => progress; set => progress = value; }

    /// <summary>For rows that were saved.</summary>
    [System.Text.Json.Serialization.JsonConstructor]
    public DownloadItemData() { }

    public DownloadItemData(string name, int state, float progress, string size)
    {
        (coursenameStr, stateInt, this.progress, sizeStr) = (name, state, progress, size);
        itemPath = "Prefabs/UIBuild/DownloadItem";
        instrumentype = ApplicationData.Instance.instrumentTypeString;
    }
}

public class ItemBase : Component
{
    public virtual void Init(SceneObject go) { }
    public virtual void Refresh<T>(T data) where T : DataBase => Object.Active = true;
    public void Close() => Object.Active = false;
}

/// <summary>How games are loaded. Taken from the settings when first asked for.</summary>
public static class GamesConfig
{
    public static bool isUseAssetBundleLoad = AppConfig.isUseAssetBundleLoad;
    public static bool isUseNetworkUpdate = AppConfig.isUseNetworkUpdate;
    public static bool littleGame_editor_isUseLocalRouting = true;
}

/// <summary>The room of a live class, kept for the scripts.</summary>
public sealed class LiveRoomData : Singleton<LiveRoomData>
{
    const string NoToken = "_no_need_token";
    public int teacher_id, teacher_aid_pc, teacher_aid_pad, sex, start_time, end_time, lesson_id;
    public string agora_live_token = NoToken, agora_rtm_token = NoToken, agora_sig_token = NoToken;
    public string avatar_url, nickname, room_id, room_name, cover_url, desc;
    public List<int> appointment_users = [];
}

public sealed class ORGCourseDropDown : Component
{
    public SceneObject dropDownObj;
    public Dropdown dropDown;
    public List<string> optionDataList = [];

    protected override void OnCreated()
    {
        dropDownObj = Transform.Find("Dropdown").Object;
        dropDown = dropDownObj.Get<Dropdown>();
    }

    public void OnSetDropDownOptionsData(List<string> options)
    {
        optionDataList = [.. options];
        dropDown.Options.Clear();
        dropDown.Options.AddRange(optionDataList);
    }
}
