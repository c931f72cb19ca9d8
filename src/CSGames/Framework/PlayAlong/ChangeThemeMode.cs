namespace CSGames;

/// <summary>
/// One look of a play-along: the colours of its bar, buttons, line and paper,
/// and the picture that covers the keys before the start.
/// </summary>
[TemplateField]
public sealed class ChangeThemeMode
{
    public Color sliderBg, slider, button, buttonInk, line, score, paper;
    public Sprite maskbgSprite;
}
