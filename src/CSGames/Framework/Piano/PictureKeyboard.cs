namespace CSGames;

/// <summary>Thirteen white keys from G3 with the material's pictures on them, in a frame that is fitted to the screen.</summary>
public sealed class PictureKeyboard : Component
{
    const float UsualHeight = 255, UsualWidth = 1334, Tall = 1000;
    /// <summary>Lower keys could not be played.</summary>
    const float LeastHeight = 200;

    [TemplateField] FollowingKeys keys;
    /// <summary>Stands behind the frame and rises with it.</summary>
    [TemplateField] Companion companion;
    /// <summary>Height that a unit of further width adds; from this width on, a tall screen takes none away.</summary>
    [TemplateField] float growth, widest;
    [TemplateField] bool hasBlackKeys;
    bool needsBlackKeys;

    public float boardHeight { get; private set; } = UsualHeight;

    protected override void OnFirstFrame() => Fit(((UiRect)Transform.Parent).Size);

    public void ReloadKeyBoard() => Fit(new Vector2(Platform.ScreenWidth, Platform.ScreenHeight));

    public static float Fitted(float height, Vector2 screen, float growth, float widest)
    {
        if (screen.x > UsualWidth && screen.y <= Tall) height += growth * (screen.x - UsualWidth);
        else if (screen.x < UsualWidth) height -= 0.15f * (UsualWidth - screen.x);
        float shrinking = screen.x switch { < UsualWidth => 0.95f, UsualWidth => 0.875f, < 2000 => 0.19f, _ => 0.092f };
        if (screen.x < widest && screen.y > Tall) height -= shrinking * (screen.y - Tall);
        return MathF.Max(height, LeastHeight);
    }

    void Fit(Vector2 screen)
    {
        float before = boardHeight;
        boardHeight = Fitted(boardHeight, screen, growth, widest);
        companion.Rect.AnchoredPosition += new Vector2(0, boardHeight - before);
        Object.setContentSizeY(boardHeight);
        keys.InitkeyBorad();
        keys.ShowBlackKeys(hasBlackKeys || needsBlackKeys);
    }

    /// <summary>A board of white keys gets black ones for a tune that needs them.</summary>
    public void ServeTune(IEnumerable<int> pitches)
    {
        needsBlackKeys = PianoKeys.HasBlack(pitches);
        keys.ShowBlackKeys(hasBlackKeys || needsBlackKeys);
    }

    /// <param name="hasMasks">The material may bar keys.</param>
    public void Dress(JsonNode material, bool hasMasks)
    {
        KeyboardManager piano = keys.keyboardManager;
        piano.ClearKeySprites();
        foreach ((int index, JsonNode key) in material.At("whitekeyImgArr").Items().Index())
            piano.SetKeySprite(keys.startKeyIndex + index, key.Text("whitekeyImg"),
                key.Flag("iscolour"), hasMasks && key.Flag("isshowmask"));
        keys.ShowNames(material.Flag("isShowSongName"));
        piano.ShowCentralC();
    }
}
