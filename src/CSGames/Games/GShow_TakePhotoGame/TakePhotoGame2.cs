namespace CSGames;

/// <summary>The folk-instrument photo: a picture shows the pose first, and the photo is cut to its frame.</summary>
public sealed class TakePhotoGame2 : FramedPhotoGame
{
    const float BarLow = 90, BarHigh = 290, LookAfterChoice = 2, PoseSeconds = 0.6f, FadeSeconds = 0.5f;

    [TemplateField] Image signalImg;
    [TemplateField] SceneObject icon;

    protected override float FirstLook => 1;
    protected override bool ShowsEmptySlots => true;

    protected override Rect Crop
    {
        get
        {
            Rect game = Object.Rect.LocalRect, cover = coverImg.Rect.LocalRect;
            float pixels = Platform.ScreenWidth / game.width;
            int width = (int)MathF.Round(cover.width * pixels), height = (int)MathF.Round(cover.height * pixels);
            return new Rect((Platform.ScreenWidth - width) / 2, (Platform.ScreenHeight - height) / 2, width, height);
        }
    }

    protected override string SlotPicture(JsonNode frame) =>
        frame.Text("demonstration") is { Length: > 0 } pose ? pose : base.SlotPicture(frame);

    protected override void Select(SceneObject slot, JsonNode frame)
    {
        base.Select(slot, frame);
        slot.Get<Toggle>().IsOn = true;
        MoveList(false, LookAfterChoice);

        string pose = frame.Text("demonstration");
        Tween.Kill(signalImg);
        signalImg.Object.Active = pose != "";
        if (pose == "") return;
        ShowPicture(pose, signalImg);
        signalImg.Color = Color.white;
        Tween.Fade(signalImg, 0, FadeSeconds).SetDelay(PoseSeconds).OnEnd(() => signalImg.Object.Active = false);
    }

    protected override void _InitData(JsonNode node)
    {
        if (!PlatformUtil.isIpad()) btns.Rect.AnchoredPosition = btns.Rect.AnchoredPosition with { y = BarHigh };
        base._InitData(node);
    }

    protected override void MoveList(bool isShown, float delay)
    {
        base.MoveList(isShown, delay);
        if (PlatformUtil.isIpad()) return;
        Tween.Kill(btns.Rect);
        Tween.MoveAnchoredY(btns.Rect, isShown ? BarHigh : BarLow, ListSeconds).SetDelay(delay);
    }

    protected override void Show(View view)
    {
        base.Show(view);
        SetIsHidePauseButton(view == View.Capturing);
        // Nothing but the child belongs in the photo.
        SetBitBackObj(true);
    }

    protected override void TakePhoto()
    {
        if (!signalImg.Object.Active) base.TakePhoto();
    }

    protected override void SetShutterOpen(bool isOpen) => icon.Active = isOpen;

    protected override void GameOver()
    {
        if (!IsPaused) base.GameOver();
    }

    protected override void Report(string clickCounts) => _onResultCallback(0, 0, 0, 0, 0, 0, clickCounts, "", -1, Stars);
}
