/*
 * Shows the live picture of a camera in a RawImage and hands the texture to whoever asked for it.
 * Both ShowCamVideo methods start the routine IShowCamVideo, which asks for permission, waits a
 * frame and leaves the choice and start of a camera to Show. When no camera is found, AskAgain
 * puts a question to the user and the routine may run once more. The static currTex is shared
 * between callers, so a new request sees the picture of an earlier one.
 */
using System.Collections;

namespace CSGames;

/// <summary>Only shows the camera's picture, so that the child is in the film while the screen is recorded.</summary>
public sealed class StgCamRecordVideo : IRecordVideo
{
    const string _tag = nameof(StgCamRecordVideo);
    const int CameraPermission = 5, Rate = 24, SmallestWidth = 320;
    const float RetrySeconds = 5;
    static readonly CameraMode plainMode = new(320, 240, Rate);

    public static StgCamRecordVideo instance;
    /// <summary>The picture that was started last.</summary>
    public static WebCamTexture currTex;
    /// <summary>
    /// Kept apart from currTex, which a later request from elsewhere may have replaced, so that
    /// leaving stops only the picture this component was given.
    /// </summary>
    WebCamTexture tex;

    static StgCamRecordVideo() => FrameLoop.Beginning += () => (instance, currTex) = (null, null);

    public static StgCamRecordVideo GetObj(SceneObject owner) => instance = owner.GetOrAdd<StgCamRecordVideo>();

    protected override void OnFirstFrame() => ShowCamVideo(this, rawImage, texture =>
    {
        tex = texture;
        if (instance != null) instance.onShowCamraVideoAction?.Invoke(texture != null);
    });

    /// <summary>A lesson may hide the game and go on without it.</summary>
    protected override void OnLeft() => stopVideoProcess();

    public override void stopVideoProcess()
    {
        if (tex != null) tex.Stop();
    }

    public override void startRecord() => Refuse();
    public override void stopVideoCapture() => Refuse();
    public override void pauseVideoCapture() => Refuse();
    public override void resumeCapture() => Refuse();
    public override void Init() { }
    public override void VideoClear() { }
    public override void OnShareBtnClick() { }

    static void Refuse() => CLog.Ex(_tag, "The camera's picture is only shown here; it can't be recorded.");

    /// <summary>In the smallest useful size, in place of a picture that is playing. The callback gets null when there is none.</summary>
    public static void ShowCamVideo(Component owner, RawImage view, Action<WebCamTexture> callback) =>
        owner.StartRoutine(IShowCamVideo(owner, view, null, callback, 0));

    /// <summary>In this size. While a picture plays, nothing happens and nothing is called back.</summary>
    public static void ShowCamVideo(Component owner, RawImage view, int width, int height, Action<WebCamTexture> callback) =>
        owner.StartRoutine(IShowCamVideo(owner, view, new CameraMode(width, height, Rate), callback, 0));

    static IEnumerator IShowCamVideo(Component owner, RawImage view, CameraMode? wanted, Action<WebCamTexture> callback, int attempt)
    {
        string mark = wanted == null ? "" : "IShowCamVideoNew";
        if (currTex != null && currTex.IsPlaying)
        {
            if (wanted != null) yield break;
            currTex.Stop();
        }
        currTex = null;
        CLog.i(_tag, mark + "开始显示摄像");
        // The answer is read before the frame passes. A refusal ends with null and without the
        // question of AskAgain, which is only for a missing camera.
        bool isAllowed = NativeBridgeHelper.requestCameraPermission();
        yield return Wait.NextFrame;
        CLog.i(_tag, mark + "获取摄像头权限");
        if (!isAllowed)
        {
            CLog.E(_tag, mark + "没有摄像头.........");
            callback?.Invoke(null);
            yield break;
        }

        CameraTake.SayIfMissing(view);
        if (CameraTake.HasCamera)
        {
            try { Show(view, wanted, mark, callback); }
            catch (Exception e) { CLog.Ex(_tag, mark + "错误", e); }
        }
        else if (attempt > 0) callback?.Invoke(null);
        else AskAgain(mark, () => callback?.Invoke(null), () =>
        {
            // The owner may have gone during the wait; then there is neither a retry nor a
            // callback. With attempt at 1, a camera that is still missing gives null instead of a
            // second question.
            if (owner != null && owner.IsRunning) owner.StartRoutine(IShowCamVideo(owner, view, wanted, callback, attempt + 1));
        });
    }

    static void Show(RawImage view, CameraMode? wanted, string mark, Action<WebCamTexture> callback)
    {
        IReadOnlyList<CameraFacts> cameras = WebCamTexture.Cameras;
        for (int i = 0; i < cameras.Count; i++) CLog.i(_tag, $"{mark}摄像头......{i}/{cameras.Count}........{cameras[i].Name}");
        // The last front camera wins. A given size goes with its name, or with null if there is
        // none. Without a size its smallest mode is taken; if it is missing or lists no modes, the
        // last camera of all is used with plainMode.
        CameraFacts front = cameras.LastOrDefault(camera => camera.IsFrontFacing);
        (string name, CameraMode mode) = wanted is { } given ? (front?.Name, given)
            : front is { Modes.Count: > 0 } ? (front.Name, Smallest(front.Modes))
            : (cameras[^1].Name, plainMode);

        CLog.i(_tag, $"{mark}开始显示摄像....____________....{name}.....{mode.Width}X{mode.Height}");
        view.Texture = currTex = new WebCamTexture(name, mode.Width, mode.Height, mode.Rate);
        view.Region = Covering(view.Rect.Size, mode);
        currTex.Play();
        CLog.i(_tag, $"{mark}显示摄像...........callback==null:{callback == null}");
        callback?.Invoke(currTex);
    }

    static CameraMode Smallest(IReadOnlyList<CameraMode> modes)
    {
        CameraMode chosen = modes[0];
        foreach (CameraMode mode in modes)
        {
            CLog.i(_tag, $"镜头分辨率........{mode.Width}......{mode.Height}......{mode.Rate}");
            // Narrower modes than 320 are passed over: from 640x480, 160x120 and 320x240 the last
            // is chosen, as 76800 pixels are fewer than 307200. Equal areas keep the earlier mode.
            if (mode.Width >= SmallestWidth && mode.Width * mode.Height < chosen.Width * chosen.Height) chosen = mode;
        }
        return chosen;
    }

    /// <summary>The middle of the picture in the shape of its place: a face must not be squeezed.</summary>
    static Rect Covering(Vector2 place, CameraMode mode)
    {
        // The proportions of the place divided by those of the picture. A 200x200 place and a
        // 320x240 mode give 0.75, so the region is 0.75 wide, 1 high and starts at x 0.125. A
        // place without area gives 1, the whole picture, and avoids a division by zero.
        float wider = place.x <= 0 || place.y <= 0 ? 1 : place.x / place.y * mode.Height / mode.Width;
        (float width, float height) = (MathF.Min(1, wider), MathF.Min(1, 1 / wider));
        return new Rect((1 - width) / 2, (1 - height) / 2, width, height);
    }

    static void AskAgain(string mark, Action giveUp, Action retry)
    {
        CLog.E(_tag, mark + "获取摄像头....失败.....");
        SystemTipsUI.TipsView2(mark + "请求从新获取摄像头", "需要 摄像头权限", isConfirmed =>
        {
            if (!isConfirmed)
            {
                giveUp();
                return;
            }
            NativeBridgeHelper.requestPermission(CameraPermission);
            // Nothing waits for the answer to the request; the retry comes after the delay and
            // checks again for itself.
            CDelay.Wait(RetrySeconds).onDelayCallback = _ => retry();
        });
    }
}
