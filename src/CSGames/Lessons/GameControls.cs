namespace CSGames;

/// <summary>
/// The large buttons over a game that runs as a practice: one pauses it, the other lets it
/// go on. They change into each other on the way between their places.
/// </summary>
sealed class GameControls
{
    const float Seconds = 0.6f;

    readonly Image background, playSign, pauseSign;
    readonly Vector2 pausePlace;
    Vector2 playPlace;
    /// <summary>The bar's own play button, in editions whose large one lies over it.</summary>
    SceneObject covered;
    bool isPauseShown;

    public GameControls(SceneObject root, SceneObject back)
    {
        (Root, Back) = (root, back);
        Play = root.getChildByName("GamePlay");
        Pause = root.getChildByName("GamePause");
        background = Play.getChildByName("ImgaeBG").Get<Image>();
        playSign = Play.getChildByName("PlayImgae").Get<Image>();
        pauseSign = Play.getChildByName("PauseImgae").Get<Image>();
        (playPlace, pausePlace) = (Play.Rect.AnchoredPosition, Pause.Rect.AnchoredPosition);
    }

    public SceneObject Root { get; }
    public SceneObject Back { get; }
    public SceneObject Play { get; }
    public SceneObject Pause { get; }

    /// <summary>An edition's own play sign, as large as the play button of the bar and at its place.</summary>
    public void UseSign(Sprite sign, SceneObject barButton)
    {
        (playSign.Sprite, covered) = (sign, barButton);
        playSign.Object.setContentSize(barButton.Rect.Size.x, barButton.Rect.Size.y);
    }

    public void Hide()
    {
        Tween.Complete(this);
        Play.Active = Pause.Active = false;
        if (Back != null) Back.Active = false;
    }

    public void ShowPause()
    {
        Tween.Complete(this);
        Play.Active = false;
        Pause.Active = isPauseShown = true;
    }

    /// <summary>The pause button becomes the play button, or the other way round.</summary>
    public void ChangeTo(bool isPause, Action then = null)
    {
        if (isPauseShown == isPause && (isPause ? Pause : Play).Active)
        {
            then?.Invoke();
            return;
        }
        Tween.Complete(this);
        isPauseShown = isPause;
        Pause.Active = false;
        Play.Active = true;
        if (covered != null) playPlace = MiddleOf(covered);
        (Vector2 from, Vector2 to) = isPause ? (playPlace, pausePlace) : (pausePlace, playPlace);
        Play.setPosition(from);
        Fade(background, isPause);
        Fade(pauseSign, isPause);
        Fade(playSign, !isPause);
        Tween.MoveAnchored(Play.Rect, to, Seconds).SetId(this).OnEnd(() =>
        {
            Pause.Active = isPause;
            Play.Active = !isPause;
            then?.Invoke();
        });
    }

    Vector2 MiddleOf(SceneObject button)
    {
        Rect box = button.Rect.LocalRect;
        return (Vector2)Root.Transform.ToLocalPoint(button.Transform.ToWorldPoint(new(box.x + box.width / 2, box.y + box.height / 2, 0)));
    }

    void Fade(Image image, bool isComing)
    {
        image.Color = image.Color.WithAlpha(isComing ? 0 : 1);
        Tween.Fade(image, isComing ? 1 : 0, Seconds).SetId(this);
    }
}
