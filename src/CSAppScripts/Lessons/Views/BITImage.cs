/*
 * Shows a picture resource either as a 480 by 420 panel or stretched over the screen on a dark
 * ground. Show picks the layout from the url and the mode: it restores the anchors saved in
 * OnCreated, starts the load and lets fullScreenSwitch set size and position. The url "tvshow"
 * loads nothing and turns on tvShowObj instead of the picture. Taps reach onClick, which either
 * hands them to OnClickCallback or switches the layout, depending on isNeedFull, the app type and
 * the mode.
 */
using StageEngine;
using StgComm;
using StgUtils;

namespace CSAppScripts;

/// <summary>
/// A picture, in the upper right corner or over the whole screen; a tap changes between the two unless the lesson says which.
/// </summary>
public sealed class BITImage : ResourceView
{
    const float PanelWidth = 480, PanelHeight = 420;
    /// <summary>
    /// Grounds for the two layouts: fully transparent behind the panel, and black at 204 of 255, or
    /// 80 percent, behind the full picture.
    /// </summary>
    static readonly Color32 cTrans = new(0, 0, 0, 0), cBg = new(0, 0, 0, 204);

    public SceneObject imgObj, closeObj, tvShowObj;
    public Image _image;
    public Action<SceneObject, PointerEvent> OnClickCallback;
    Vector2 anchorMin, anchorMax, pivot;
    /// <summary>
    /// isNeedFull means the lesson fixes the layout, so a tap goes to OnClickCallback; isFull is
    /// the layout at present, which a tap inverts.
    /// </summary>
    bool isNeedFull, isFull;
    ClickGuard clicks;

    static bool IsPreschool => ApplicationData.Instance.appType == Appersion.Plumvey;
    protected override ResourceType BarKind => ResourceType.ResourceType_Image;

    public static BITImage Create() => Make<BITImage>(MainAssetsManager.LittleGame.Load<SceneObject>("Common/BITPlayer/BITImage"));

    protected override void OnCreated()
    {
        (anchorMin, anchorMax, pivot) = (Rect.AnchorMin, Rect.AnchorMax, Rect.Pivot);
        if (IsPreschool) closeObj.Active = false;
        ClickListener.Get(Object).onClick = onClick;
        ClickListener.Get(closeObj).onClick = _ => onClose();
    }

    public override void Show(SceneObject parent, BITResource bitResource, BITShowMode mode)
    {
        base.Show(parent, bitResource, mode);
        string url = UrlOf(bitResource);
        bool isPlaceholder = url == "tvshow";
        tvShowObj.Active = isPlaceholder;
        imgObj.Active = !isPlaceholder;
        if (isPlaceholder)
        {
            // Sends taps on the placeholder to OnClickCallback, since there is no picture to
            // enlarge.
            isNeedFull = true;
            Stand(Vector2.zero, Vector2.zero, Vector2.zero, Vector2.zero);
            return;
        }
        // A placeholder shown earlier has set the anchors and pivot to zero, so the saved ones
        // must be back before fullScreenSwitch positions the view by them.
        Stand(anchorMin, anchorMax, pivot, Rect.AnchoredPosition);
        string file = FileOf(url);
        // The lesson's copy on the device is preferred; without it the address itself is loaded.
        if (!string.IsNullOrEmpty(url)) loadImage(File.Exists(file) ? file : url);
        // Both reserved modes hold the picture at full screen, but only Reserve1 also offers the
        // close button, and not in the preschool app.
        isNeedFull = mode is BITShowMode.BITShowMode_Reserve0 or BITShowMode.BITShowMode_Reserve1;
        closeObj.Active = mode == BITShowMode.BITShowMode_Reserve1 && !IsPreschool;
        fullScreenSwitch(isNeedFull);
    }

    void Stand(Vector2 min, Vector2 max, Vector2 pivot, Vector2 position)
    {
        (Rect.AnchorMin, Rect.AnchorMax, Rect.Pivot) = (min, max, pivot);
        Rect.SizeDelta = new(PanelWidth, PanelHeight);
        Rect.AnchoredPosition = position;
    }

    /// <summary>Unseen until it is there: the picture before must not stand in for one that fails.</summary>
    public void loadImage(string path)
    {
        _image.Enabled = false;
        ImageLoader.Instance.LoadImage(path, _image, false, () => _image.Enabled = true, true);
    }

    public void fullScreenSwitch(bool full)
    {
        isFull = full;
        Object.setColor(full ? cBg : cTrans);
        UiRect picture = imgObj.Rect;
        if (full)
        {
            Rect.SizeDelta = new(ScreenResolution.width, ScreenResolution.height);
            Rect.AnchoredPosition = Vector2.zero;
            (picture.AnchorMin, picture.AnchorMax, picture.Pivot) = (Vector2.zero, Vector2.one, new(0.5f, 0.5f));
            // With anchors from zero to one, zero offsets make the picture fill its parent
            // exactly.
            picture.OffsetMin = picture.OffsetMax = Vector2.zero;
            return;
        }
        Rect.SizeDelta = new(PanelWidth, PanelHeight);
        Rect.AnchoredPosition = new(-10, -10);
        // Anchors and pivot at (1, 1) pin the picture's upper right corner to that of the view.
        picture.AnchorMin = picture.AnchorMax = picture.Pivot = Vector2.one;
        picture.SizeDelta = new(PanelWidth, PanelHeight);
        picture.AnchoredPosition = Vector2.zero;
    }

    void onClick(SceneObject obj)
    {
        // The modes Record and Editor ignore the tap. IsSecondClick is asked last, so taps that
        // switch nothing do not reach the guard.
        if (IsPreschool || isNeedFull) OnClickCallback?.Invoke(null, null);
        else if (showMode is not (BITShowMode.BITShowMode_Record or BITShowMode.BITShowMode_Editor) && !clicks.IsSecondClick())
            fullScreenSwitch(!isFull);
    }
}
