namespace CSGames;

/// <summary>Pictures that a material names.</summary>
public static class MaterialPicture
{
    /// <summary>The lesson's copy of a file, or its address when the lesson has none.</summary>
    public static string FileOf(string url)
    {
        string path = LessonUtil.URLtoLessonPath(url, false);
        return File.Exists(path) ? path : url;
    }

    /// <summary>The image stays hidden until its picture has come.</summary>
    public static void Show(string url, Image image, Action then = null)
    {
        image.Enabled = false;
        ImageLoader.Instance.LoadImage(FileOf(url), image, false, () =>
        {
            image.Enabled = true;
            then?.Invoke();
        });
    }
}
