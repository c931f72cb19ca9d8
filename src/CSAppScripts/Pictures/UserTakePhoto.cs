/*
 * Freezes the camera's picture on a panel, lets fingers move and zoom it, and saves the part under
 * a centred frame as a PNG. Create copies the panel and Init wires it, starts the camera and turns
 * the screen. From then on ShowFrozen switches between the live state and the frozen one, and
 * takeOk tells OnFrame whether fingers count. Taking and cropping are routines that read the
 * screen at the end of a frame, so whatever is visible then ends up in the picture. OnDestroyed
 * stops the camera and undoes the turn of the screen.
 */
using System.Collections;
using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;

namespace CSAppScripts;

/// <summary>
/// A photo of the child: the live picture is frozen, moved and zoomed under a frame, and what lies in the frame is saved.
/// </summary>
public sealed class UserTakePhoto : Component
{
    const int pictureSizeX = 1334, pictureSizeY = 750, Rate = 24, Upright = 1;
    const float SmallestZoom = 0.5f, LargestZoom = 2;

    [TemplateField] GuideMask gd;
    [TemplateField] UiRect target;

    public int isFront = 1;
    public Action<string> onTakePhotoOK;

    RawImage img;
    WebCamTexture webCameraTexture;
    SceneObject takeBtn, reBtn, okBtn, cancelBtn;
    Image overImg;
    CanvasScaling scaling;
    Routine starting;
    Vector3 startScale;
    /// <summary>
    /// A negative startDis means that no pinch is under way. lastScreenDir keeps the Match of the
    /// canvas scaling, to be put back at the end.
    /// </summary>
    float startDis = -1, lastScreenDir;
    int screenOrientation;
    bool takeOk;

    public bool isRun => webCameraTexture != null;

    /// <param name="onTakePhotoOK">Gets the path of the PNG.</param>
    public static UserTakePhoto Create(Transform parent, Action<string> onTakePhotoOK)
    {
        var panel = Copy(MainAssetsManager.Load<SceneObject>("TakePhoto"), parent).Get<UserTakePhoto>();
        (panel.Name, panel.onTakePhotoOK) = ("TakePhoto", onTakePhotoOK);
        panel.Init();
        return panel;
    }

    /// <summary>
    /// The objects are looked up first because ShowTakePhoto already switches them on and off.
    /// </summary>
    public void Init()
    {
        gd.Init();
        img = Transform.Find("RawImage2").Get<RawImage>();
        overImg = Transform.Find("overImage").Get<Image>();
        takeBtn = Bind("btns/take", TakePhoto);
        reBtn = Bind("btns/re", ShowTakePhoto);
        okBtn = Bind("btns/ok", () => StartRoutine(Crop()));
        cancelBtn = Bind("cancel", () => Destroy(Object));
        ShowTakePhoto();
        StartCamera();
        TurnUpright();
    }

    SceneObject Bind(string path, Action action)
    {
        var button = Transform.Find(path).Get<Button>();
        // Clearing first leaves one action on the button, even if it is bound again.
        button.Clicked.RemoveAll();
        button.Clicked.Add(action);
        return button.Object;
    }

    void TurnUpright()
    {
        bool isTablet = PlatformUtil.isIpad();
        screenOrientation = Platform.Orientation;
        scaling = Object.GetInParents<CanvasScaling>();
        if (scaling != null) lastScreenDir = scaling.Match;
        if (!isTablet)
        {
            ScreenResolution.setOrientation(Upright);
            ScreenResolution.SetRealAppropriateResolution();
        }
        // A phone swaps the reference size to 750 x 1334 for the upright screen, while a tablet is
        // not turned and keeps 1334 x 750.
        if (scaling == null) return;
        (scaling.ReferenceSize, scaling.Match) =
            (isTablet ? new Vector2(pictureSizeX, pictureSizeY) : new Vector2(pictureSizeY, pictureSizeX), 0);
    }

    protected override void OnDestroyed()
    {
        StopVideo();
        // Zero is the field's value until TurnUpright has stored an orientation, so there is
        // nothing to put back.
        if (screenOrientation == 0) return;
        if (scaling != null) (scaling.ReferenceSize, scaling.Match) = (new Vector2(pictureSizeX, pictureSizeY), lastScreenDir);
        ScreenResolution.setOrientation(screenOrientation);
        ScreenResolution.SetRealAppropriateResolution();
    }

    // The camera

    void StartCamera()
    {
        // An earlier request may still be in one of its waits; stopped here, it can't start the
        // camera a second time.
        if (starting != null) StopRoutine(starting);
        starting = StartRoutine(AskForCamera());
    }

    IEnumerator AskForCamera()
    {
        StopVideo();
        bool isAllowed = NativeBridgeHelper.requestCameraPermission();
        yield return Wait.Seconds(1);
        // A refusal is followed by one more request a second later, and only a second refusal ends
        // in the toast, with no camera started.
        if (!isAllowed)
        {
            if (!NativeBridgeHelper.requestCameraPermission())
            {
                PanelManager.ShowToast(1, "您没有摄像头权限");
                yield break;
            }
            yield return Wait.Seconds(1);
        }
        StartVideo();
    }

    /// <summary>
    /// A <see cref="VideoProcessUpdateCallback"/>: while the camera runs, a host's picture may take the place of its own.
    /// </summary>
    public static void updateCallBack(nint texPtr, int flag)
    {
        // The callback is static and isn't told which panel it serves, so it looks for one in the
        // scene and ignores pictures while no camera runs.
        UserTakePhoto live = SceneObject.FindComponent<UserTakePhoto>();
        if (live != null && live.isRun) CameraTake.ShowPushed(texPtr, live.img.Texture, live.img);
    }

    public void StartVideo()
    {
        // The old camera must be stopped before its only reference is overwritten below.
        StopVideo();
        CameraTake.SayIfMissing(img);
        takeBtn.Get<Button>().Interactable = CameraTake.HasCamera;
        img.Texture = webCameraTexture = new WebCamTexture(WebCamTexture.NameFacing(isFront == 1), pictureSizeX, pictureSizeY, Rate);
        img.Color = Color.white;
        webCameraTexture.Play();
    }

    public void StopVideo()
    {
        if (isRun) webCameraTexture.Stop();
        webCameraTexture = null;
    }

    // The photo

    public void ShowTakePhoto() => ShowFrozen(false);
    public void ShowTakePhotoOk() => ShowFrozen(true);

    void ShowFrozen(bool isFrozen)
    {
        if (isFrozen) gd.Play(target);
        else gd.Close();
        // The live picture and the frozen one are never shown together. Cancel comes back in both
        // states because Freeze hides it.
        takeOk = reBtn.Active = okBtn.Active = overImg.Object.Active = isFrozen;
        takeBtn.Active = img.Object.Active = !isFrozen;
        cancelBtn.Active = true;
    }

    public void TakePhoto()
    {
        CLog.i(nameof(UserTakePhoto), "______TakePhotoGame_____拍照");
        if (!CameraTake.HasCamera)
        {
            PanelManager.ShowToast(1, CameraTake.NoCamera);
            return;
        }
        StartRoutine(Freeze());
    }

    IEnumerator Freeze()
    {
        // Guide and buttons are hidden before the wait, so that the frame being captured is drawn
        // without them.
        gd.Close();
        takeBtn.Active = reBtn.Active = okBtn.Active = cancelBtn.Active = false;
        yield return Wait.EndOfFrame;
        overImg.Sprite = new Sprite(CaptureScreenshot2(new Rect(0, 0, Platform.ScreenWidth, Platform.ScreenHeight)));
        (overImg.Rect.AnchoredPosition, overImg.Rect.LocalScale) = (Vector2.zero, Vector3.one);
        // The capture covers the whole screen, so it is stretched over the whole panel, with the
        // last photo's shift and zoom undone.
        overImg.Rect.SetSize(Rect.Size);
        ShowTakePhotoOk();
    }

    IEnumerator Crop()
    {
        okBtn.Active = reBtn.Active = false;
        // Screen pixels for each canvas unit. With a panel 750 wide on a screen of 1500 this is 2,
        // so a target 500 wide begins at unit 125 and gives a cut from pixel 250, 1000 wide.
        float pixels = Platform.ScreenWidth / Rect.Size.x;
        int width = (int)target.Size.x, height = (int)target.Size.y;
        int left = (int)(Rect.Size.x - width) / 2, bottom = (int)(Rect.Size.y - height) / 2;
        var frame = new Rect(pixels * left, pixels * bottom, pixels * width, pixels * height);
        CLog.i(nameof(UserTakePhoto), frame.ToString());
        yield return Wait.EndOfFrame;
        string path = SaveTexture(CaptureScreenshot2(frame));
        if (onTakePhotoOK == null) yield break;
        onTakePhotoOK(path);
        Destroy(Object);
    }

    public Texture CaptureScreenshot2(Rect rect) => CTexture2D.RectScreenshot(rect);

    public string SaveTexture(Texture texture)
    {
        string path = $"{Platform.DataFolder}/Screenshot_{TimeUtil.TimeUtil.getTimeStamp()}.png";
        CTexture2D.SaveTexture(texture, path);
        return path;
    }

    // Fingers on the frozen photo

    protected override void OnFrame()
    {
        if (AppConfig.isDebug && Keys.WentDown("A")) StartCamera();
        // Reset whenever there aren't exactly two fingers, even on the live picture, so that the
        // next pinch measures from its own start.
        if (Touches.Count != 2) startDis = -1;
        if (!takeOk || Touches.Count == 0) return;
        if (Touches.Count == 2) Pinch(Vector2.Distance(Touches.At(0).Position, Touches.At(1).Position));
        else Pan(Touches.At(0).Delta);
    }

    void Pinch(float distance)
    {
        // The first frame of a pinch stores distance and scale; later frames compute from these
        // and don't add up.
        if (startDis < 0) (startDis, startScale) = (distance, overImg.Rect.LocalScale);
        float change = (distance - startDis) / pictureSizeX;
        // Spreading the fingers by 667 adds 667 / 1334 = 0.5 to the scale. A step outside 0.5 to 2
        // is dropped, not clamped, so the last allowed scale stays.
        if (startScale.x + change is >= SmallestZoom and <= LargestZoom) overImg.Rect.LocalScale = startScale + Vector3.one * change;
    }

    void Pan(Vector2 way)
    {
        Vector2 place = overImg.Rect.AnchoredPosition + way;
        // The centre stays less than 667 across and 375 up or down from the middle. If either axis
        // would go beyond, the whole step is dropped: from x = 660, a step of 10 moves nothing,
        // not even vertically.
        if (MathF.Abs(place.x) < pictureSizeX / 2 && MathF.Abs(place.y) < pictureSizeY / 2) overImg.Rect.AnchoredPosition = place;
    }
}
