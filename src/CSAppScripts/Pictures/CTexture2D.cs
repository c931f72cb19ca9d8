using System.Collections;
using CSUtils;
using StageEngine;
using StgUtils;

namespace CSAppScripts;

/// <summary>
/// Pictures of the screen, and small work on textures. (0, 0) is the lower left; every new texture belongs to the caller.
/// </summary>
public static partial class CTexture2D
{
    const string tag = "CTexture2D";

    public enum EImageFixedType
    {
        e01_fixedImageSize = 1,
        e04_fixedImageWidth = 4,
        e05_fixedImageHith = 5,
        e22_fixedSpriteWidth = 22,
        e23_fixedSpriteHith = 23,
    }

    /// <summary>Where pictures wait to be shared.</summary>
    public static string SharePath => Platform.DataFolder + "/share.png";

    // The screen

    public static Texture CaptureCamera(Camera camera, int width, int height, bool isSaveLocal)
    {
        var target = new RenderTarget(width, height);
        camera.Target = target;
        camera.RenderNow();
        Texture picture = GetTexture(target);
        camera.Target = null;
        EngineObject.DestroyNow(target);
        if (!isSaveLocal) return picture;
        string path = Platform.DataFolder + "/Screenshot.png";
        SaveTexture(picture, path);
        CLog.i(tag, "截屏了一张照片: " + path);
        return picture;
    }

    /// <summary>Without the veil of the eye protection, which would lie over it twice when it is shown.</summary>
    public static Texture TakePicture()
    {
        Texture picture = Drawing.TakePicture();
        Color32[] pixels = picture.GetPixels();
        SafeEyeCanvas.TakeOff(pixels);
        picture.SetPixels(pixels);
        return picture;
    }

    /// <param name="rect">In pixels of the device.</param>
    public static Texture RectScreenshot(Rect rect) => UtilTools.Cut(TakePicture(), rect);

    public static void ScreenScreenshot()
    {
        Vector2Int size = ScreenResolution.m_currUIScreenSizeInt;
        SaveTexture(RectScreenshot(new Rect(0, 0, size.x, size.y)), SharePath);
    }

    /// <summary>What the screen shows of a rectangle at the end of this frame, cut at its edges. An empty path saves nothing.</summary>
    public static void CaptureScreen(UiRect rect, string savePath, Action<string, Texture> done) =>
        CMono.mono.StartRoutine(Capture(rect, savePath, done));

    static IEnumerator Capture(UiRect rect, string savePath, Action<string, Texture> done)
    {
        yield return Wait.EndOfFrame;
        Transform canvas = rect.Object.GetInParents<Canvas>().Transform;
        Vector2 units = ScreenResolution.m_currUIScreenSize;
        Vector3 middle = canvas.ToLocalPoint(rect.Position);
        Rect own = rect.LocalRect;
        float kx = Platform.ScreenWidth / units.x, ky = Platform.ScreenHeight / units.y;
        float x = MathF.Max(0, MathF.Round(kx * (own.x + units.x / 2 + middle.x), 2)),
            y = MathF.Max(0, MathF.Round(ky * (own.y + units.y / 2 + middle.y), 2));
        float width = MathF.Min(kx * own.width, Platform.ScreenWidth - x), height = MathF.Min(ky * own.height, Platform.ScreenHeight - y);
        Texture picture = RectScreenshot(new Rect(x, y, width, height));
        if (!string.IsNullOrEmpty(savePath)) SaveTexture(picture, savePath);
        done?.Invoke(savePath, picture);
    }

    // Files

    public static void SaveTexture(Texture texture, string fullPath) => CFile.WriteAllByte(fullPath, texture.ToPng());

    /// <summary>In the picture's own size; bytes that are no picture give a clear texture of the given one.</summary>
    public static Texture GetTexture2D(byte[] bytes, int width, int height) =>
        Decode(bytes) is { } picture ? picture : new Texture(width, height);

    internal static Texture Decode(byte[] bytes)
    {
        try { return Texture.Decode(bytes); }
        catch (InvalidDataException) { return null; }
    }

    /// <summary>A file or an address; the caller waits. Null when it can't be loaded.</summary>
    public static Texture LoadTexture2DWWW(string path)
    {
        var call = new WebCall("GET", CString.SetWWWPath(path));
        call.SendAndWait();
        Texture picture = call.IsSuccess ? Decode(call.Bytes) : null;
        if (picture == null) CLog.E(tag, $"加载错误.......{call.Error?.Message ?? call.StatusMessage}.........{call.Url}");
        return picture;
    }

    /// <summary>The callback gets null for a file that is no picture, and nothing once its owner is gone.</summary>
    public static void LoadTex2D(Component owner, string path, Action<Texture> done) =>
        BackgroundWork.Fetch(() => File.ReadAllBytes(path), (bytes, _) =>
    {
        if (owner != null) done?.Invoke(Decode(bytes));
    });

    // Sprites

    public static Sprite Texture2DToSprite(Texture texture) =>
        new(texture, new Rect(0, 0, texture.Width, texture.Height), new Vector2(1f / texture.Width, 1f / texture.Height));

    public static Texture GetSubSprite(Sprite sprite) =>
        Tex2DSplit(sprite.Texture, (int)sprite.Pixels.x, (int)sprite.Pixels.y, (int)sprite.Pixels.width, (int)sprite.Pixels.height);

    public static Texture SpriteToTexture2D(Sprite sprite) => GetSubSprite(sprite);
    public static Sprite SetGrey(Sprite sprite) => Texture2DToSprite(SetGrey(sprite.Texture));

    public static void SetImageSize(Image image, EImageFixedType type, float adjustRatio) =>
        SetImageSize(image, image.Sprite, type, adjustRatio);

    /// <summary>Gives the image the sprite's proportions.</summary>
    /// <param name="adjustRatio">How much smaller a long and thin picture is made; 0 not at all.</param>
    public static void SetImageSize(Image image, Sprite sprite, EImageFixedType type, float adjustRatio)
    {
        Vector2 own = image.Rect.Size, shape = sprite.Pixels.Size;
        float Shrink(float side) => MathF.Pow(Math.Clamp(1.5f - side / (shape.x + shape.y), 0.1f, 1), adjustRatio);
        Vector2 ByWidth(float width) => new(width, width * shape.y / shape.x);
        Vector2 ByHeight(float height) => new(height * shape.x / shape.y, height);
        image.Rect.SetSize(type switch
        {
            EImageFixedType.e01_fixedImageSize => shape.x > shape.y ? ByWidth(own.x) : ByHeight(own.y),
            EImageFixedType.e04_fixedImageWidth => ByWidth(Shrink(shape.y) * own.x),
            EImageFixedType.e05_fixedImageHith => ByHeight(Shrink(shape.x) * own.y),
            _ => own,
        });
    }
}
