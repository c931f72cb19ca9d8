namespace CSGames;

/// <summary>The bar along the staff's upper edge: it shows how far the score has come, and tells when it is touched.</summary>
public sealed class ScoreBar : Component, IPointerDown, IPointerUp
{
    [TemplateField] UiRect handle;

    [NotCopied] public Action onDown, onUp;

    public void Show(float part) => handle.AnchorMax = new(part, 1);
    public void OnPointerDown(PointerEvent e) => onDown();
    public void OnPointerUp(PointerEvent e) => onUp();
}
