using System.Runtime.CompilerServices;

namespace CSGames;

/// <summary>Pictures that a material names.</summary>
public static class MaterialPicture
{
    static readonly ConditionalWeakTable<Image, Sprite> ownBackdrops = [];

    /// <summary>Where the material names none, or it cannot be had, the game's own stays, also after a material that had another.</summary>
    public static void ShowBackdrop(string url, Image backdrop)
    {
        ShowOwnBackdrop(backdrop);
        ImageLoader.Instance.LoadImage(LessonUtil.SourceOf(url), backdrop);
    }

    /// <summary>The picture that it had when a material first dressed it.</summary>
    public static void ShowOwnBackdrop(Image backdrop)
    {
        if (backdrop != null) backdrop.Sprite = ownBackdrops.GetValue(backdrop, image => image.Sprite);
    }

    /// <summary>In its own shape, within the image's place. The image stays hidden until its picture has come.</summary>
    public static void Show(string url, Image image, Action then = null)
    {
        (image.PreserveAspect, image.Type) = (true, ImageType.Simple);
        Fill(url, image, then);
    }

    /// <summary>The same for a ground, a frame or a cover, which fills its place whatever its own shape.</summary>
    public static void Fill(string url, Image image, Action then = null)
    {
        image.Enabled = false;
        ImageLoader.Instance.LoadImage(LessonUtil.SourceOf(url), image, false, () =>
        {
            image.Enabled = true;
            then?.Invoke();
        });
    }
}
