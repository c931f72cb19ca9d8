using CSUtils;
using StageEngine;
using StgUtils;

namespace CSAppScripts;

/// <summary>Loads pictures by address and keeps them for the run. Those who ask for one at the same time share a request.</summary>
public static class CLoadImage
{
    public sealed class ImageReqData(string url)
    {
        public readonly string url = url;
        public Sprite sprite;
        public readonly List<Action<Sprite>> callbackList = [];
    }

    static readonly Dictionary<string, ImageReqData> imageMemoryDic = [];

    static CLoadImage() => FrameLoop.Beginning += Clear;

    public static void Clear() => imageMemoryDic.Clear();

    /// <param name="callback">Gets null when there is no picture; the next call then asks again.</param>
    public static void Load(string _url, Action<Sprite> callback)
    {
        if (string.IsNullOrEmpty(_url)) Tell(callback, null);
        else if (!imageMemoryDic.TryGetValue(_url, out ImageReqData known)) Request(_url, callback);
        else if (known.sprite != null) Tell(callback, known.sprite);
        else known.callbackList.Add(callback);
    }

    static void Request(string url, Action<Sprite> callback)
    {
        ImageReqData data = imageMemoryDic[url] = new ImageReqData(url) { callbackList = { callback } };
        StgHttp.Send(url, (bool isSuccess, int _, byte[] bytes) =>
        {
            Texture picture = isSuccess ? CTexture2D.Decode(bytes) : null;
            // A page that came in its place would otherwise be read again and again. The copy is only written after this.
            if (picture == null) FrameLoop.Post(() => CFile.DeleteFile(StgHttp.UrlToLocalPath(url), null));
            InvokeSprite(data, picture);
        }, true);
    }

    static void InvokeSprite(ImageReqData data, Texture picture)
    {
        if (picture == null) imageMemoryDic.Remove(data.url);
        else data.sprite = new Sprite(picture, new Rect(0, 0, picture.Width, picture.Height), Vector2.zero);
        foreach (Action<Sprite> callback in data.callbackList) Tell(callback, data.sprite);
        data.callbackList.Clear();
    }

    static void Tell(Action<Sprite> callback, Sprite sprite)
    {
        try { callback?.Invoke(sprite); }
        catch (Exception e) { CLog.Ex("LoadImage", $"加载图片出错..{e}"); }
    }

    public static void LoadImage(string url, Image image, Action<Sprite> callback = null) => Load(url, sprite =>
    {
        if (image != null && sprite != null) image.Sprite = sprite;
        callback?.Invoke(sprite);
    });

    public static void LoadRawImage(string url, RawImage image, Action<Sprite> callback = null) => Load(url, sprite =>
    {
        if (image != null && sprite != null) image.Texture = sprite.Texture;
        callback?.Invoke(sprite);
    });
}

public static class CLoadImage_Extend
{
    public static void LoadImg(this Image image, string url, Action<Sprite> callback = null) => CLoadImage.LoadImage(url, image, callback);
    public static void LoadImg(this RawImage image, string url, Action<Sprite> callback = null) =>
        CLoadImage.LoadRawImage(url, image, callback);
}
