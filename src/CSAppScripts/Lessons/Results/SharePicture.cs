using System.Collections;
using StageEngine;

namespace CSAppScripts;

/// <summary>The picture of the screen that is shared.</summary>
public static class SharePicture
{
    /// <param name="pose">Told true before the picture and false after it.</param>
    /// <param name="camera">The main one without.</param>
    /// <param name="rect">The whole screen without.</param>
    public static IEnumerator Take(Action<bool> pose, Action then = null, Camera camera = null, Rect? rect = null)
    {
        pose(true);
        yield return null;
        Rect area = rect ?? new Rect(0, 0, Platform.ScreenWidth, Platform.ScreenHeight);
        Texture picture = UtilTools.CaptureCamera(camera == null ? Camera.Main : camera, area);
        CTexture2D.SaveTexture(picture, CTexture2D.SharePath);
        EngineObject.Destroy(picture);
        Platform.Log(LogKind.Log, "分享截屏路径：" + CTexture2D.SharePath);
        yield return null;
        pose(false);
        then?.Invoke();
    }
}
