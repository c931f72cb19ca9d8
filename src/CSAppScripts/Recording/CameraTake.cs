using CSUtils;
using StageEngine;
using StgUtils;

namespace CSAppScripts;

/// <summary>
/// The camera as every screen uses it: open it into a picture, film with pauses, learn whether the file is there, close it.
/// A call that does not fit the state does nothing.
/// </summary>
public sealed class CameraTake
{
    public const string NoCamera = "没有找到摄像头";
    const string NoticeName = "NoCamera";

    RawImage[] views = [];
    float lastSeconds;

    /// <summary>One that was opened and shows nothing counts as missing, until it is closed.</summary>
    public static bool HasCamera => !WebCamTexture.IsBlind && WebCamTexture.Cameras.Count > 0;

    public bool IsOpen { get; private set; }
    /// <summary>Also during a pause.</summary>
    public bool IsCapturing { get; private set; }
    public bool IsPaused { get; private set; }
    /// <summary>1280 x 720.</summary>
    public Texture Texture { get; private set; }
    /// <summary>The one being filmed, or the last one.</summary>
    public Take Take { get; private set; } = new("");
    /// <summary>Filmed so far, without the pauses.</summary>
    public float Seconds => IsCapturing ? NativeBridgeHelper.videoProcessGetCurrentTime() / 1000f : lastSeconds;

    /// <summary>Without a camera the first view says so, and every capture fails.</summary>
    /// <param name="isFront">1 for the front camera, 0 for the back one.</param>
    public void Open(int isFront, params RawImage[] shownIn)
    {
        if (IsOpen) return;
        int id = VideoProcess.create(isFront);
        if (id is 0 or VideoProcess.Refused) return;
        (IsOpen, Texture, views) = (true, ExternalTexture.Of(id), [.. shownIn.Where(view => view != null)]);
        new OnFrameAvailableCallback().setOnFrameAvaliableCallback(null);
        VideoProcess.start();
        foreach (RawImage view in views) view.Texture = Texture;
        if (views.Length > 0) SayIfMissing(views[0]);
    }

    /// <summary>
    /// For who follows movements in it: the front camera's picture is shown as in a mirror. Its films are not, or guitars would be
    /// left-handed in them.
    /// </summary>
    /// <param name="isFront">As in <see cref="Open"/> and <see cref="Turn"/>, after which it is called.</param>
    public static void MirrorFront(RawImage view, int isFront)
    {
        // A computer's only camera stays the same one when it is turned.
        bool isMirrored = WebCamTexture.NameFacing(isFront == 1) == WebCamTexture.NameFacing(isFront: true);
        view.Region = isMirrored ? new Rect(1, 0, -1, 1) : new Rect(0, 0, 1, 1);
    }

    public void TakePushed(nint id)
    {
        if (IsOpen) Texture = ShowPushed(id, Texture, views);
    }

    /// <summary>For hosts that hand over each picture by its id. A fault here must not reach them.</summary>
    /// <returns>What the views show now.</returns>
    public static Texture ShowPushed(nint id, Texture shown, params RawImage[] views)
    {
        try
        {
            Texture pushed = ExternalTexture.Of(id);
            if (pushed == null || pushed == shown) return shown;
            CLog.E(nameof(CameraTake), "TextureId Update Create is " + id);
            foreach (RawImage view in views.Where(view => view != null)) view.Texture = pushed;
            return pushed;
        }
        catch (Exception e)
        {
            CLog.Ex("错误", e);
            return shown;
        }
    }

    /// <summary>Writes over the place of the camera's picture that there is none, also when none comes.</summary>
    public static void SayIfMissing(RawImage view)
    {
        ShowNotice(view);
        CDelay.Delay(WebCamTexture.Patience + 0.1f).onDelayCallback = _ => Follow(view);
    }

    /// <summary>The user may take a while to allow it.</summary>
    static void Follow(RawImage view)
    {
        if (view == null) return;
        ShowNotice(view);
        if (WebCamTexture.IsBlind) CDelay.Delay(1).onDelayCallback = _ => Follow(view);
    }

    static void ShowNotice(RawImage view)
    {
        if (view.Transform.Find(NoticeName) is { } old) EngineObject.DestroyNow(old.Object);
        if (HasCamera) return;
        var ground = StgUI_NewUtils.GetNewUI<Image>(view.Transform, NoticeName);
        var text = StgUI_NewUtils.GetNewUI<Text>(ground.Transform, "Text");
        foreach (Graphic part in (Graphic[])[ground, text])
        {
            (part.Rect.AnchorMin, part.Rect.AnchorMax, part.CatchesPointer) = (Vector2.zero, Vector2.one, false);
            part.Rect.OffsetMin = part.Rect.OffsetMax = Vector2.zero;
        }
        // Some screens have their back arrow over the upper part, others their keys over the lower one.
        text.Rect.AnchorMax = new Vector2(1, 0.74f);
        (text.Rect.OffsetMin, text.Rect.OffsetMax) = (new Vector2(8, 0), new Vector2(-8, 0));
        // A picture may be turned as in a mirror.
        ground.Transform.LocalScale = new Vector3(MathF.Sign(view.Transform.LocalScale.x), 1, 1);
        ground.Color = Color.Parse("2B3A67");
        (text.Value, text.Align, text.Color) = (NoCamera, TextAlign.MiddleCenter, Color.white);
        (text.Wrap, text.BestFit, text.MaxSize) = (false, true, 24);
    }

    /// <summary>Freezes the picture and lets the camera rest.</summary>
    public void StopPicture()
    {
        if (IsOpen) VideoProcess.stop();
    }

    public void ResumePicture()
    {
        if (IsOpen) VideoProcess.resume();
    }

    /// <summary>To the other camera, also in the middle of a take.</summary>
    public void Turn(int isFront)
    {
        if (!IsOpen) return;
        VideoProcess.stop();
        VideoProcess.changeCamera(isFront);
        VideoProcess.resume();
    }

    /// <summary>A new take in a new file; one that still runs is dropped.</summary>
    public void Start()
    {
        if (!IsOpen) return;
        Take = new Take(Take.NewPath());
        (IsCapturing, IsPaused) = (true, false);
        VideoProcess.startCaptureWithPath(Take.Path);
    }

    /// <summary>For screens with one button for both. True when a new take began.</summary>
    public bool StartOrResume()
    {
        bool isNew = !IsCapturing;
        if (isNew) Start();
        else Resume();
        return isNew;
    }

    public void Pause()
    {
        if (!IsCapturing || IsPaused) return;
        IsPaused = true;
        VideoProcess.pauseCapture();
    }

    public void Resume()
    {
        if (!IsPaused) return;
        IsPaused = false;
        VideoProcess.resumeCapture();
    }

    /// <param name="finished">Once, in a later frame: whether the file is there.</param>
    public void End(Action<bool> finished = null)
    {
        if (!IsCapturing) return;
        (lastSeconds, IsCapturing, IsPaused) = (Seconds, false, false);
        // The film before may still be being written, and the answers do not say which film they are about.
        new OnFrameAvailableCallback { Finished = finished }.setOnFrameAvaliableCallback(null);
        VideoProcess.endCapture();
    }

    /// <summary>Ends a running take and deletes its file when that has been made.</summary>
    public void Drop()
    {
        Take dropped = Take;
        End(_ => dropped.Delete());
    }

    /// <summary>Takes the host's word on a finished film: ends the waiting toast and tells the child of a failure.</summary>
    public static bool HearFinish(string logTag, string answer)
    {
        CLog.E(logTag, "onAndroidRecordFinish  :" + answer);
        PanelManager.HideToast();
        if (answer == "0") UploadChain.Toast(UploadChain.FilmFailed);
        return answer != "0";
    }

    /// <summary>Ends a running take, whose file is kept, and frees the camera.</summary>
    public void Close()
    {
        if (!IsOpen) return;
        End();
        if (VideoProcess.isNoNull())
        {
            VideoProcess.stop();
            VideoProcess.clear();
        }
        foreach (RawImage view in views.Where(view => view != null)) view.Texture = null;
        EngineObject.Destroy(Texture);
        (IsOpen, Texture, views) = (false, null, []);
    }
}
