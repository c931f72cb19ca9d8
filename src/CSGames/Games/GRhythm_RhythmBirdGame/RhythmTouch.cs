namespace CSGames;

/// <summary>The whole screen of a rhythm game as one place to tap. It takes taps only while it is enabled.</summary>
public sealed class RhythmTouch : Component, IPointerDown
{
    [TemplateField] TouchEffect touchEffect;

    [NotCopied] public Action onClickAction;

    public void OnPointerDown(PointerEvent e)
    {
        if (!Enabled) return;
        onClickAction?.Invoke();
        touchEffect.Show(e);
    }
}
