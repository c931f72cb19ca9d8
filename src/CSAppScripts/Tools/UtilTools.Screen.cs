using com.quorble.BGT.structs;
using StageEngine;
using StgUtils;

namespace CSAppScripts;

// Pictures of the screen and helpers for widgets.
public static partial class UtilTools
{
    /// <summary>What this camera alone draws, cut to the rectangle (from the lower left). A given target stays on the camera.</summary>
    public static Texture CaptureCamera(Camera camera, Rect rect, RenderTarget rt = null)
    {
        RenderTarget target = rt != null ? rt : new RenderTarget(camera.PixelWidth, camera.PixelHeight);
        camera.Target = target;
        camera.RenderNow();
        Texture picture = Cut(target, rect);
        if (rt == null)
        {
            camera.Target = null;
            EngineObject.DestroyNow(target, true);
        }
        return picture;
    }

    internal static Texture Cut(Texture source, Rect rect)
    {
        Color32[] pixels = source.GetPixels();
        int width = (int)rect.width, height = (int)rect.height;
        var part = new Color32[width * height];
        for (int y = 0; y < height; y++)
            for (int x = 0; x < width; x++)
            {
                int sx = (int)rect.x + x, sy = (int)rect.y + y;
                if (sx < 0 || sy < 0 || sx >= source.Width || sy >= source.Height) continue;
                Color32 pixel = pixels[sy * source.Width + sx];
                part[y * width + x] = new Color32(pixel.r, pixel.g, pixel.b);
            }
        var picture = new Texture(width, height);
        picture.SetPixels(part);
        return picture;
    }

    public static void SavePNG(Texture screenShot, string savePath) => File.WriteAllBytes(savePath, screenShot.ToPng());

    public static void Base64ToImg(Image imgComponent, string base64)
    {
        Texture picture = imgComponent == null ? null : DecodeBase64(base64);
        if (picture != null)
            imgComponent.Sprite = new Sprite(picture, new Rect(0, 0, picture.Width, picture.Height), new Vector2(0.5f, 0.5f));
    }

    public static void Base64ToImg(RawImage imgComponent, string base64)
    {
        Texture picture = imgComponent == null ? null : DecodeBase64(base64);
        if (picture != null) imgComponent.Texture = picture;
    }

    static readonly string[] PicturePrefixes =
        ["data:image/png;base64,", "data:image/jgp;base64,", "data:image/jpg;base64,", "data:image/jpeg;base64,"];

    static Texture DecodeBase64(string base64)
    {
        if (string.IsNullOrEmpty(base64)) return null;
        foreach (string prefix in PicturePrefixes) base64 = base64.Replace(prefix, "", StringComparison.Ordinal);
        try
        {
            return Texture.Decode(Convert.FromBase64String(base64));
        }
        catch (Exception e)
        {
            Platform.Log(LogKind.Error, e.Message, e);
            return null;
        }
    }

    /// <summary>Draws the object in the layer of alerts, above whatever its screen shows.</summary>
    /// <param name="isAppGraphicRaycaster">Graphics that show their backs are not tapped, unless the object knew about taps before.</param>
    public static void ShowOnAlertCanvas(SceneObject gameObject, int orderInLayer, bool isAppGraphicRaycaster = true)
    {
        Canvas canvas = gameObject.GetOrAdd<Canvas>();
        canvas.OverrideSorting = true;
        canvas.SortingLayer = SortingLayers.Get("Alert");
        canvas.Order = orderInLayer;
        if (gameObject.Get<PointerCaster>() == null) gameObject.Add<PointerCaster>().IgnoresBacks = isAppGraphicRaycaster;
    }

    /// <summary>Fills a parent with one child per data item, reusing those it has and hiding the rest.</summary>
    public static void InitChildByTransform(SceneObject childPrefab, Transform parentTransform,
        int dataCount, Action<SceneObject, int> updateAction)
    {
        for (int i = 0; i < Math.Max(dataCount, parentTransform.ChildCount); i++)
        {
            SceneObject item = i < parentTransform.ChildCount ? parentTransform.Child(i).Object : NewChild(childPrefab, parentTransform);
            item.Active = i < dataCount;
            if (i < dataCount) updateAction?.Invoke(item, i);
        }
    }

    static SceneObject NewChild(SceneObject prefab, Transform parent)
    {
        SceneObject item = EngineObject.Copy(prefab, parent);
        item.Transform.LocalScale = Vector3.one;
        item.Transform.LocalPosition = Vector3.zero;
        return item;
    }

    public static float GetTextLength(string str, Text text) => CText.GetTextStringLength(text.Font, text.Size, FontStyle.Normal, str);

    /// <summary>
    /// Whether the beat only holds on what the one before it began: the last tied note that finds one on its string decides.
    /// </summary>
    public static bool isTieBeatRender(BeatRender beatRender, BeatRender preBeatRender)
    {
        if (beatRender.noteRenderArr is not { Length: > 0 } notes || beatRender.isEmpty == 1) return false;

        bool held = false;
        foreach (NoteRender note in notes)
        {
            if (note.isTied != 1) return false;
            foreach (NoteRender before in preBeatRender.noteRenderArr ?? [])
            {
                if (before.index != note.index) continue;
                held = before.fret == note.fret;
                if (!held) break;
            }
        }
        return held;
    }

    /// <summary>Plays one animation of a figure; its first end is told once.</summary>
    public static void PlayAnimation(Figure figure, string aniName, Action aniCompleteCallBack, bool isLoop, float timeScale = 1) =>
        PlayAnimation(figure, 0, aniName, aniCompleteCallBack, isLoop, timeScale);

    /// <summary>The callback hears the first end of a pass on any track.</summary>
    public static void PlayAnimation(Figure figure, int trackIndex, string aniName,
        Action aniCompleteCallBack, bool isLoop, float timeScale = 1)
    {
        if (figure.Player != null) figure.Player.PlayOnLayer(trackIndex, aniName, isLoop);
        figure.TimeScale = timeScale;
        figure.Completed += Ended;

        void Ended(string name)
        {
            figure.Completed -= Ended;
            aniCompleteCallBack?.Invoke();
        }
    }

    /// <summary>The size that the object asks for, once its layout has been settled now.</summary>
    public static Vector2 GetPreferredSize(SceneObject obj)
    {
        Layout.RebuildNow(obj.Rect);
        return new Vector2(HandleSelfFittingAlongAxis(0, obj), HandleSelfFittingAlongAxis(1, obj));
    }

    /// <summary>What a fitter would make of its width (0) or its height (1).</summary>
    public static float HandleSelfFittingAlongAxis(int axis, SceneObject obj)
    {
        Vector2 size = obj.Get<SizeFitter>().Wanted;
        return axis == 0 ? size.x : size.y;
    }
}
