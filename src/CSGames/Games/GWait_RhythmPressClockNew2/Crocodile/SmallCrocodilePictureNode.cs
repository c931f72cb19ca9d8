namespace CSGames;

/// <summary>The card of a note: it slides into the middle with a digit or a picture of the material, and out to the left.</summary>
public sealed class SmallCrocodilePictureNode : Component
{
    const float Gone = 1000, SlideTime = 1, PulseTime = 0.2f;
    /// <summary>Materials bring their pictures in five thirds of the size that they are shown in.</summary>
    const float PictureScale = 0.6f, PicturePulse = 0.32f / 0.3f, DigitPulse = 1.1f;

    [TemplateField] NumberedMgr digits;
    [TemplateField] Image imageNodeImg;
    [TemplateField] SceneObject star;

    /// <summary>0 for a picture of the material.</summary>
    int digit;

    /// <summary>The card has arrived.</summary>
    [NotCopied] public bool isKeyDown { get; private set; }

    float Scale => digit == 0 ? PictureScale : 1;

    public void DrawDigit(int numbered)
    {
        digit = numbered;
        imageNodeImg.Enabled = true;
        Settle();
        imageNodeImg.SetNativeSize();
    }

    public void DrawPicture(string url)
    {
        digit = 0;
        imageNodeImg.Enabled = false;
        Settle();
        if (url != "") MaterialPicture.Show(url, imageNodeImg, imageNodeImg.SetNativeSize);
    }

    public void initBeatNode()
    {
        Object.Active = true;
        Rect.AnchoredPosition = Rect.AnchoredPosition with { x = Gone };
        Tween.MoveAnchoredX(Rect, 0, SlideTime).SetEase(Ease.InQuad).OnEnd(() => isKeyDown = true);
    }

    public void ShowWrong()
    {
        Settle();
        if (digit != 0) imageNodeImg.Sprite = digits.GetSprite(digit, isNormal: false);
        Tween.Scale(imageNodeImg.Transform, Scale * (digit == 0 ? PicturePulse : DigitPulse), PulseTime).Loops(2, LoopKind.ThereAndBack).OnEnd(Settle);
    }

    void Settle()
    {
        Tween.Kill(imageNodeImg.Transform);
        imageNodeImg.Transform.LocalScale = Vector3.one * Scale;
        if (digit != 0) imageNodeImg.Sprite = digits.GetSprite(digit, isNormal: true);
    }

    public void ShowStar()
    {
        star.Active = true;
        Tween.Kill(star.Transform);
        star.Transform.LocalScale = Vector3.one;
        Tween.Scale(star.Transform, 1.3f, PulseTime).Loops(2, LoopKind.ThereAndBack);
    }

    public void MoveOut(float delay, Action gone) => Tween.MoveAnchoredX(Rect, -Gone, SlideTime).SetDelay(delay).OnEnd(gone);

    public void Remove()
    {
        Tween.Kill(Rect);
        Object.Active = star.Active = isKeyDown = false;
    }
}
