namespace CSGames;

/// <summary>
/// The large buttons over a game that runs as a practice: one pauses it, the other lets it go on. They change into each other on the
/// way between their places, and take no tap there: it was meant for the button before.
/// </summary>
sealed class GameControls
{
    const float Seconds = 0.6f;

    readonly SceneObject play, pause;
    readonly Image background, playSign, pauseSign;
    Vector2 playPlace;
    /// <summary>The bar's own play button, in editions whose large one lies over it.</summary>
    SceneObject covered;
    /// <summary>Null without a game.</summary>
    bool? isRunning;

    public GameControls(SceneObject root, SceneObject back, Action tapped)
    {
        (Root, Back) = (root, back);
        play = root.getChildByName("GamePlay");
        pause = root.getChildByName("GamePause");
        background = play.getChildByName("ImgaeBG").Get<Image>();
        playSign = play.getChildByName("PlayImgae").Get<Image>();
        pauseSign = play.getChildByName("PauseImgae").Get<Image>();
        playPlace = play.Rect.AnchoredPosition;
        foreach (SceneObject button in (SceneObject[])[play, pause])
            ClickListener.Get(button).onClick = _ =>
            {
                if (!IsMoving) tapped();
            };
        Settle();
    }

    public SceneObject Root { get; }
    /// <summary>Leads out of games that hide the large buttons.</summary>
    public SceneObject Back { get; }
    /// <summary>Where the pause button stands. Every game leaves this place free, unless it hides the large buttons.</summary>
    public Vector2 Corner => pause.getPosition();
    public bool IsMoving { get; private set; }

    /// <summary>An edition's own play sign, as large as the play button of the bar and at its place.</summary>
    public void UseSign(Sprite sign, SceneObject barButton)
    {
        (playSign.Sprite, covered) = (sign, barButton);
        playSign.Object.setContentSize(barButton.Rect.Size.x, barButton.Rect.Size.y);
    }

    /// <param name="isGameRunning">Null without a game.</param>
    public void Show(bool? isGameRunning)
    {
        if (isGameRunning == isRunning) return;
        Tween.Complete(this);
        bool isChanging = isRunning != null && isGameRunning != null;
        isRunning = isGameRunning;
        if (covered != null) playPlace = MiddleOf(covered);
        if (isChanging) Move(isGameRunning.Value);
        else Settle();
    }

    void Settle()
    {
        IsMoving = false;
        pause.Active = isRunning == true;
        play.Active = isRunning == false;
        play.setPosition(playPlace);
        (background.Color, pauseSign.Color, playSign.Color) =
            (background.Color.WithAlpha(0), pauseSign.Color.WithAlpha(0), playSign.Color.WithAlpha(1));
    }

    void Move(bool toPause)
    {
        Vector2 pausePlace = MiddleOf(pause);
        IsMoving = play.Active = true;
        pause.Active = false;
        play.setPosition(toPause ? playPlace : pausePlace);
        Fade(background, toPause);
        Fade(pauseSign, toPause);
        Fade(playSign, !toPause);
        Tween.MoveAnchored(play.Rect, toPause ? pausePlace : playPlace, Seconds).SetId(this).OnEnd(Settle);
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
