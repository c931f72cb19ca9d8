using System.Collections;

namespace CSGames;

/// <summary>
/// The child takes a photo in a frame of its choice and shares it. Nothing is judged; the shares of each frame are counted.
/// </summary>
public abstract partial class FramedPhotoGame : LittleGameBase
{
    protected enum View { Live, Capturing, Photo }

    protected const int Stars = 3;
    const int pictureSizeX = 1334, pictureSizeY = 750, Rate = 24, ShutterClip = 1;

    [TemplateField] protected RawImage img;
    [TemplateField] protected Image coverImg, photo;
    [TemplateField] protected SceneObject btns, take;
    [TemplateField] SceneObject re, goon, share, shareBlock;
    [TemplateField] Image code;
    [TemplateField] Text inviteText;
    [TemplateField] AudioClip[] _audioClips;

    WebCamTexture texture;
    CountDownPanel countDownPanel;
    ClickGuard clicks;
    Texture taken;
    /// <summary>The camera may be used.</summary>
    bool req;
    /// <summary>The album has this photo, or is getting it.</summary>
    bool isKept;
    /// <summary>The host has the result of this photo.</summary>
    bool isTold;

    /// <summary>What the photo shows, in pixels of the screen.</summary>
    protected abstract Rect Crop { get; }
    protected abstract void Report(string clickCounts);

    protected override void OnCreated()
    {
        coverImg.Object.Active = false;
        WhilePlaying(take, TakePhoto);
        WhilePlaying(re, () => Show(View.Live));
        WhilePlaying(share, ShareTexture);
        goon.Get<Button>().Clicked.Add(GameOver);
        ClickListener.Get(Object).onClick = _ =>
        {
            if (!IsPaused && list.Active && !clicks.IsSecondClick()) MoveList(!isShowSV, 0);
        };
    }

    protected void WhilePlaying(SceneObject button, Action action) => button.Get<Button>().Clicked.Add(() =>
    {
        if (!IsPaused) action();
    });

    protected override void _InitData(JsonNode node)
    {
        JsonNode data = GameMaterial.EntryOf(node);
        StopAllRoutines();
        if (countDownPanel != null) countDownPanel.Stop();
        Show(View.Live);
        InitScrollView([.. data.At("bgList").Items()]);
        inviteText.Value = data.Text("inviteText");
        ShowPicture(data.Text("qrImg"), code);
        StartRoutine(AskForCamera());
    }

    protected override void _BranchBack() => _BranchPause();

    protected override void _OnApplicationPause(bool paused)
    {
        if (!paused) OnBranchPlayStatesChange(true);
    }

    protected static void ShowPicture(string url, Image image)
    {
        if (url == "") image.Enabled = false;
        else MaterialPicture.Fill(url, image);
    }

    protected virtual void Show(View view)
    {
        take.Active = list.Active = view == View.Live;
        re.Active = goon.Active = share.Active = photo.Object.Active = view == View.Photo;
        shareBlock.Active = view == View.Capturing && (inviteText.Value != "" || code.Enabled);
        img.Enabled = view != View.Photo;
        if (view != View.Live) return;
        isTold = isKept = false;
        DropPhoto();
    }

    // The camera

    IEnumerator AskForCamera()
    {
        StopVideo();
        req = NativeBridgeHelper.requestCameraPermission();
        if (!req)
        {
            yield return Wait.Seconds(1);
            req = NativeBridgeHelper.requestCameraPermission();
        }
        if (req) StartVideo();
        else PanelManager.ShowToast(1, "您没有摄像头权限");
    }

    void StartVideo()
    {
        StopVideo();
        CameraTake.SayIfMissing(img);
        // As in a mirror; the notice of a missing camera must stay readable.
        img.Transform.LocalScale = new Vector3(CameraTake.HasCamera ? -1 : 1, 1, 1);
        if (!CameraTake.HasCamera)
        {
            logError("没有摄像头.无法拍照....直接返回");
            return;
        }
        img.Texture = texture = new WebCamTexture(WebCamTexture.NameFacing(isFront: true), pictureSizeX, pictureSizeY, Rate);
        texture.Play();
    }

    /// <summary>
    /// A <see cref="VideoProcessUpdateCallback"/>: while the camera runs, a host's picture may take the place of its own.
    /// </summary>
    public static void updateCallBack(nint texPtr, int flag)
    {
        FramedPhotoGame live = SceneObject.FindComponent<FramedPhotoGame>();
        if (live != null && live.texture != null) CameraTake.ShowPushed(texPtr, live.img.Texture, live.img);
    }

    void StopVideo()
    {
        if (texture == null) return;
        texture.Stop();
        Destroy(texture);
        img.Texture = texture = null;
    }

    protected override void OnEnabled()
    {
        if (req) StartVideo();
    }

    protected override void OnDisabled() => StopVideo();

    protected override void OnDestroyed()
    {
        DropPhoto();
        base.OnDestroyed();
    }

    // The photo

    protected virtual void TakePhoto()
    {
        if (!CheckCamera()) return;
        Show(View.Capturing);
        if (countDownPanel == null) countDownPanel = CountDownPanel.Create(Object, new(3, 1, () => StartRoutine(Capture())));
        countDownPanel.Play(0);
    }

    /// <summary>False when there is none, and the child has been told so.</summary>
    bool CheckCamera()
    {
        if (texture != null && CameraTake.HasCamera) return true;
        UploadChain.Toast(CameraTake.HasCamera ? "您没有摄像头权限" : CameraTake.NoCamera);
        // Its bars lead elsewhere in a lesson, the arrow only out of it.
        SetIsHidePauseButton(false);
        PassOver();
        return false;
    }

    IEnumerator Capture()
    {
        // It is known only now when the child was quick.
        if (IsPaused && isInCourse || !CheckCamera())
        {
            Show(View.Live);
            yield break;
        }
        AudioManager.Instance.Play(_audioClips[ShutterClip]);
        SetShutterOpen(true);
        yield return Wait.EndOfFrame;
        taken = CTexture2D.RectScreenshot(Crop);
        photo.Sprite = new Sprite(taken);
        Show(View.Photo);
        SetShutterOpen(false);
    }

    /// <summary>For the one frame that becomes the photo.</summary>
    protected abstract void SetShutterOpen(bool isOpen);

    void DropPhoto()
    {
        if (taken == null) return;
        Destroy(photo.Sprite);
        Destroy(taken);
        (photo.Sprite, taken) = (null, null);
    }

    /// <summary>Into the album.</summary>
    /// <param name="isShared">The photo's own file is needed for longer, and the child hears how the sharing went.</param>
    /// <returns>That file; null when it could not be written, and the child has been told so.</returns>
    string Keep(bool isShared)
    {
        string name = $"Screenshot_{TimeUtil.TimeUtil.getTimeStamp()}.png", path = Platform.DataFolder + "/" + name;
        if (!UploadChain.SavePicture(taken, path)) return null;
        if (isKept) return path;
        isKept = true;
        NativeBridgeHelper.SavePNGToPhotoAlbum(path, name, answer =>
        {
            if (isShared) return;
            bool isSaved = answer == "1";
            UploadChain.Toast(isSaved ? UploadChain.Saved : UploadChain.SaveFailed);
            if (isSaved) CFile.DeleteFile(path, null);
        });
        return path;
    }

    void ShareTexture()
    {
        if (Keep(isShared: true) is not { } path) return;
        NativeBridgeHelper.share(path, "", "");
        if (imgShareNumDic.ContainsKey(currentIndex)) imgShareNumDic[currentIndex]++;
    }

    protected virtual void GameOver()
    {
        if (isTold) return;
        isTold = true;
        if (!isKept) Keep(isShared: false);
        static string Quoted(string text) => JsonValue.Create(text).ToJsonString();
        IEnumerable<string> members = imgShareNumDic.Select(entry => $"{Quoted(entry.Key)}:{Quoted(UploadChain.Text(entry.Value))}");
        string clickCounts = "{\"click_count\":{" + string.Join(", ", members) + "}}";
        foreach (string id in imgShareNumDic.Keys.ToArray()) imgShareNumDic[id] = 0;
        Report(clickCounts);
    }
}
