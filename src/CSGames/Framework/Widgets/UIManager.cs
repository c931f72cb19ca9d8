/*
 * Lays out objects in canvas units and captures panels as pictures. The four corner methods turn a
 * distance from a screen corner into a position measured from the centre, which is what
 * SetUIRectPosition takes once it has centred the anchors. The two capture methods are routines,
 * so they do their work only when run as such.
 */
namespace CSGames;

/// <summary>Places and captures objects on the whole screen.</summary>
public sealed class UIManager : Singleton<UIManager>
{
    /// <summary>In canvas units.</summary>
    static Vector2 Screen => ScreenResolution.m_currUIScreenSize;
    public float screenX => Screen.x;
    public float screenY => Screen.y;

    public SceneObject GetUIRoot()
    {
        // Without a canvas in or under some root of the active scene the names are not tried at
        // all.
        if (!Scenes.Active.Roots.Exists(root => root.GetInChildren<Canvas>(true) != null)) return null;
        foreach (string name in (string[])["Canvas", "UIRoot", "UIRoot(Clone)"])
            if (SceneObject.Find(name) is SceneObject found) return found;
        return null;
    }

    public void SetUIParent(SceneObject child, SceneObject parent)
    {
        child.setParent(parent);
        child.Transform.LocalScale = Vector3.one;
        child.Transform.LocalPosition = Vector3.zero;
        (child.Rect.AnchorMin, child.Rect.AnchorMax) = (parent.Rect.AnchorMin, parent.Rect.AnchorMax);
        // With zero offsets the rect is just what its anchors span: it fills a stretched parent's
        // share, but has no size if the parent's anchors meet in a point.
        child.Rect.OffsetMin = child.Rect.OffsetMax = Vector2.zero;
    }

    public void SetUIOffset(SceneObject o, float right_Top_x, float right_Top_y, float left_bottom_x, float left_bottom_y)
    {
        if (o.Rect == null) return;
        (o.Rect.AnchorMin, o.Rect.AnchorMax) = (Vector2.zero, Vector2.one);
        (o.Rect.OffsetMax, o.Rect.OffsetMin) = (new(right_Top_x, right_Top_y), new(left_bottom_x, left_bottom_y));
    }

    public SceneObject CreatLine(float size_x, float size_y, float r, float g, float b, float a, float rotateAngle)
    {
        var line = new SceneObject("line", typeof(UiRect), typeof(Image));
        line.Get<Image>().Color = new Color(r, g, b, a);
        line.Rect.SizeDelta = new Vector2(size_x, size_y);
        line.setRotation(rotateAngle);
        return line;
    }

    /// <summary>A routine: keeps what the screen shows of a panel as a picture, in the album and at the service.</summary>
    public System.Collections.IEnumerator SaveTexture(UiRect panel)
    {
        yield return Wait.EndOfFrame;
        string name = $"{TimeUtil.TimeUtil.getTimeStamp()}.png";
        // Album and upload both need the picture's path, so they start from the callback of the
        // capture.
        CTexture2D.CaptureScreen(panel, $"{Platform.DataFolder}/{UserHelper.Instance.UID}/{name}", (path, _) =>
        {
            NativeBridgeHelper.SavePNGToPhotoAlbum(path, name,
                answer => UploadChain.Toast(answer == "1" ? UploadChain.Saved : UploadChain.SaveFailed));
            ShareWorksToWeChat.Instance.GetUpLoadImageToken(name, path);
        });
    }

    /// <summary>A routine: the same picture as the one that is shared next.</summary>
    public System.Collections.IEnumerator ScreenShot(UiRect panel)
    {
        yield return Wait.EndOfFrame;
        CTexture2D.CaptureScreen(panel, CTexture2D.SharePath, (_, _) => { });
    }

    /// <summary>
    /// On a screen of 1920 by 1080, (100, 50) gives (-860, -490). The offsets are added at each
    /// edge, so from the top or right only negative ones lead inward.
    /// </summary>
    public Vector3 Left_Bottom_Position(float leftx, float bottomy) => new(leftx - screenX / 2, bottomy - screenY / 2, 0);
    public Vector3 Left_Top_Position(float leftx, float topy) => new(leftx - screenX / 2, screenY / 2 + topy, 0);
    public Vector3 Right_Top_Position(float rightx, float topy) => new(screenX / 2 + rightx, screenY / 2 + topy, 0);
    public Vector3 Right_Bottom_Position(float rightx, float bottomy) => new(screenX / 2 + rightx, bottomy - screenY / 2, 0);

    public void SetUIRectPosition(SceneObject o, float x, float y, float z)
    {
        if (o.Rect == null) return;
        // Pivot and anchors go to the middle first, so that the position counts from the parent's
        // centre.
        o.Rect.Pivot = o.Rect.AnchorMin = o.Rect.AnchorMax = new Vector2(0.5f, 0.5f);
        o.Transform.LocalScale = Vector3.one;
        o.Transform.LocalPosition = new Vector3(x, y, z);
    }
}
