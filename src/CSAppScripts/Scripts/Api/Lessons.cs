using StageEngine;
using StgComm;

namespace CSAppScripts.ScriptApi;

/// <summary>The open lesson.</summary>
public static class Lessons
{
    public static string id() => LessonData.Instance.lessonId;
    public static string name() => LessonData.Instance.lessonName;
    public static string courseName() => LessonData.Instance.courseData.courseName;
    public static string classId() => LessonData.Instance.org_classId;

    /// <summary>A sound: from the lesson's folder when it was fetched, else from its address.</summary>
    public static void play(string url) => AudioManager.Instance.PlayMp3(LessonUtil.SourceOf(url));

    /// <summary>A picture, found as a sound is. Its place stays empty until it has come.</summary>
    public static void show(SceneObject node, string url)
    {
        Image image = node.Get<Image>();
        (node.Active, image.Enabled) = (true, false);
        ImageLoader.Instance.LoadImage(LessonUtil.SourceOf(url), image, false, () => image.Enabled = true);
    }

    /// <summary>In place of the picture that is there, which stays if this one can't be had.</summary>
    public static void exchange(SceneObject node, string url)
    {
        Image image = node.Get<Image>();
        ImageLoader.Instance.LoadImage(LessonUtil.SourceOf(url), image, false, () => image.PreserveAspect = true);
    }

    public static void stop() => AudioManager.Instance.StopMp3();

    /// <summary>Is the chosen option the answer, or can't it be told from it? What an option lacks is "".</summary>
    public static bool isRight(int chosen, int answer, string[] texts, string[] pictures, string[] sounds) =>
        LookAlikes.IsRight(chosen - 1, answer - 1, texts, pictures, sounds);
}
