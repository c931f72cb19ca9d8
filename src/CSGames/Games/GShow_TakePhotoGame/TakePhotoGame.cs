namespace CSGames;

/// <summary>The ukulele photo fills the screen. For the guitar the camera's picture is smaller and the button stands below it.</summary>
public sealed class TakePhotoGame : FramedPhotoGame
{
    [TemplateField] RawImage cameraimg, cameraimg_guitar;
    [TemplateField] SceneObject takePlain, take_g;
    Vector2 plainPlace;

    protected override Rect Crop => new(0, 0, Platform.ScreenWidth, Platform.ScreenHeight);

    protected override void OnCreated()
    {
        base.OnCreated();
        WhilePlaying(take_g, TakePhoto);
        plainPlace = btns.Rect.AnchoredPosition;
    }

    protected override void _InitData(JsonNode node)
    {
        takePlain.Active = take_g.Active = false;
        (img, take) = isGuitar ? (cameraimg_guitar, take_g) : (cameraimg, takePlain);
        (cameraimg.Object.Active, cameraimg_guitar.Object.Active) = (!isGuitar, isGuitar);
        if (isGuitar) btns.Transform.LocalPosition = new Vector3(-15, -280, 0);
        else btns.Rect.AnchoredPosition = plainPlace;
        base._InitData(node);
        SetIsHidePauseButton(true);
    }

    protected override void _BranchPlay() => SetIsHidePauseButton(true);
    protected override void _BranchPause() => SetIsHidePauseButton(false);

    protected override void SetShutterOpen(bool isOpen)
    {
        SetBackObj(isOpen);
        // After a pause during the countdown that button would be in the photo, as would a lesson's arrow.
        SetIsHidePauseButton(isOpen || !IsPaused);
        if (isOpen) SetBitBackObj(true);
    }

    protected override void Report(string clickCounts) => EndWithStars(Stars, clickCounts);
}
