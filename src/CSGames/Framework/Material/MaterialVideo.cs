namespace CSGames;

/// <summary>Videos that a material names.</summary>
public static class MaterialVideo
{
    /// <summary>The lesson's copy, else the web address; "" for anything else, so that a material can't open files of the device.</summary>
    public static string AddressOf(string url)
    {
        string path = LessonUtil.URLtoLessonPath(url, true);
        if (File.Exists(path)) return path;
        return WebCall.IsWebAddress(url ?? "") ? url : "";
    }
}
