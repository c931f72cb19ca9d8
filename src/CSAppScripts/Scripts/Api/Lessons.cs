namespace CSAppScripts.ScriptApi;

/// <summary>Sounds of the open lesson.</summary>
public static class Lessons
{
    /// <summary>From the lesson's folder when it was fetched, else from its address.</summary>
    public static void play(string url)
    {
        string file = LessonUtil.URLtoLessonPath(url, false);
        AudioManager.Instance.PlayMp3(File.Exists(file) ? file : url);
    }
}
