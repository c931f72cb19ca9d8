namespace CSGames;

/// <summary>A panel with a text that is shown at once and then fades away.</summary>
static class FadingMessage
{
    public static void Show(SceneObject panel, string text, float seconds)
    {
        CanvasGroup group = panel.Get<CanvasGroup>();
        Tween.Kill(group);
        panel.Active = true;
        panel.GetInChildren<Text>().Value = text;
        group.Alpha = 1;
        Tween.Fade(group, 0, seconds).OnEnd(() => (panel.Active, group.Alpha) = (false, 1));
    }
}
