using CSUtils;
using StageEngine;
using StgUtils;

namespace StgComm;

/// <summary>
/// Puts pictures from addresses and files into the user interface and keeps them by their address. What no living object shows
/// goes when a scene is left.
/// </summary>
public sealed partial class ImageLoader : Singleton<ImageLoader>
{
    const string tag = "ImageLoader";
    const float FadeSeconds = 0.5f;

    static ImageLoader current;
    static ImageLoader() => FrameLoop.Beginning += () => current?._Release();

    readonly Dictionary<EngineObject, Action> imgLoadOverCallCacheDic = [];
    /// <summary>The request that each component shown a picture is waiting for.</summary>
    readonly Dictionary<EngineObject, int> latest = [];
    int requests;

    public override void _Init()
    {
        current = this;
        CSceneManager.FreeingMemory += ReferenceDic_Clear;
    }

    public override void _Release()
    {
        current = null;
        base._Release();
    }

    /// <summary>Shows a picture, at once when it is known, else with a short fade when it has come.</summary>
    /// <param name="callback">Called when the picture shows; a later one for the same image takes its place.</param>
    public void LoadImage(string url, Image image, bool forceNoUseCache = false, Action callback = null, bool addToCache = true)
    {
        if (image == null) return;
        image.IsAwaited = false;
        // A row used again must not get the picture that its earlier content asked for.
        latest.Remove(image);
        if (string.IsNullOrEmpty(url)) return;
        CLog.i(tag, "加载网络图片....." + url, false);
        if (callback != null) imgLoadOverCallCacheDic[image] = callback;

        if (!forceNoUseCache && imageMemoryCacheDic.TryGetValue(url, out Sprite known) && known != null)
        {
            image.Sprite = known;
            imageMemoryList.Remove(url);
            imageMemoryList.Add(url);
            ReferenceDic_Add(url, image);
            TellShown(image);
            return;
        }
        if (!PictureRequest.IsKnown(url)) return;
        int mine = latest[image] = ++requests;
        // A file comes in a few frames: what shows until then would only flash up. An address may take long.
        image.IsAwaited = !WebCall.IsWebAddress(url);
        PictureRequest.Send(url, texture =>
        {
            bool isWanted = IsLatest(image, mine);
            if (isWanted) image.IsAwaited = false;
            if (texture == null) return;
            Sprite sprite = Keep(url, texture);
            if (!isWanted) return;
            image.Sprite = sprite;
            FadeIn(image);
            ReferenceDic_Add(url, image);
            TellShown(image);
        });
    }

    /// <param name="isReverse">Turned by 180 degrees.</param>
    public void LoadRawImage(string url, RawImage image, bool isReverse = false, bool forceNoUseCache = false,
        Action callback = null, bool addToCache = true)
    {
        if (image == null) return;
        latest.Remove(image);
        if (!PictureRequest.IsKnown(url)) return;
        int mine = latest[image] = ++requests;
        PictureRequest.Send(url, texture =>
        {
            if (!IsLatest(image, mine) || texture == null) return;
            image.Texture = isReverse ? TextureReverse(texture) : texture;
            FadeIn(image);
        });
    }

    /// <summary>Loads a picture ahead of its use.</summary>
    public void FetchImage(string url, bool forceNoUseCache = false)
    {
        if (string.IsNullOrEmpty(url) || !forceNoUseCache && (imageMemoryCacheDic.ContainsKey(url) || !PictureRequest.IsKnown(url))) return;
        PictureRequest.Send(url, texture => { if (texture != null) Keep(url, texture); });
    }

    /// <summary>Hands out the kept sprite, or none when it can't be had.</summary>
    public void LoadImage(string url, Action<Sprite> callback)
    {
        if (!string.IsNullOrEmpty(url) && imageMemoryCacheDic.TryGetValue(url, out Sprite known) && known != null)
        {
            callback?.Invoke(known);
            return;
        }
        if (!PictureRequest.IsKnown(url)) return;
        PictureRequest.Send(url, texture =>
        {
            Sprite sprite = texture == null ? null : MakeSprite(texture);
            if (sprite != null) imageMemoryCacheDic.TryAdd(url, sprite);
            callback?.Invoke(sprite);
        });
    }

    /// <summary>Hands out a sprite of the caller's own; silent when it can't be had.</summary>
    public void _LoadImage(string url, Action<Sprite> callback)
    {
        if (!PictureRequest.IsKnown(url)) return;
        PictureRequest.Send(url, texture => { if (texture != null) callback?.Invoke(MakeSprite(texture)); });
    }

    /// <summary>One after the other, so that the sprites keep the order; what can't be had leaves an empty place.</summary>
    public void LoadImages(List<string> urls, List<Sprite> sprites, Action loadOver)
    {
        void Next(int at)
        {
            if (at == urls.Count)
            {
                loadOver?.Invoke();
                return;
            }
            if (string.IsNullOrEmpty(urls[at])) Take(null);
            else PictureRequest.Send(urls[at], Take);

            void Take(Texture texture)
            {
                sprites.Add(texture == null ? null : MakeSprite(texture));
                Next(at + 1);
            }
        }
        Next(0);
    }

    /// <summary>One fetch without any memory: success, address, texture, and the object that was handed in.</summary>
    public void DownloadImageFile(string url, EngineObject callbackObj, Action<bool, string, Texture, EngineObject> callback) =>
        PictureRequest.Send(url, texture => callback(texture != null, url, texture, callbackObj));

    static Sprite MakeSprite(Texture texture) => new(texture, new Rect(0, 0, texture.Width, texture.Height), Vector2.zero);

    bool IsLatest(EngineObject image, int request)
    {
        if (!latest.TryGetValue(image, out int wanted) || wanted != request) return false;
        latest.Remove(image);
        if (image != null) return true;
        imgLoadOverCallCacheDic.Remove(image);
        return false;
    }

    static void FadeIn(Graphic image)
    {
        Tween.Complete(image);
        Color color = image.Color;
        image.Color = new Color(color.r, color.g, color.b, 0);
        Tween.Fade(image, color.a > 0 ? color.a : 1, FadeSeconds);
    }

    void TellShown(Image image)
    {
        if (imgLoadOverCallCacheDic.Remove(image, out Action callback)) callback();
    }

    public static Texture TextureReverse(Texture texture)
    {
        Color32[] pixels = texture.GetPixels();
        Array.Reverse(pixels);
        var turned = new Texture(texture.Width, texture.Height) { Name = texture.Name };
        turned.SetPixels(pixels);
        return turned;
    }

    /// <summary>Writes a picture below "downloadImage", in a folder that names its size.</summary>
    public static void TexSaveToLocal(Texture texture, string url)
    {
        if (texture == null) return;
        int slash = url.Length > 10 ? url.IndexOf('/', 10) : -1;
        string name = $"{texture.Width}x{texture.Height}__{(slash < 0 ? url : url[(slash + 1)..])}",
            folder = Platform.DataFolder + "/downloadImage";
        string path = SafePath.TryIn(folder, name, out SafePath inside) ? inside : SafePath.In(folder, CString.GetMD5(name));
        CLog.i(tag, $"{path}....{url}", false);
        CFile.WriteAllByte(path, texture.ToPng());
    }
}
