namespace CSGames;

/// <summary>How notes look that a pad can catch, and those that it missed.</summary>
public abstract class CatchZone : Component
{
    protected virtual float Growth => 1.2f;
    protected abstract void ShowMissed(SceneObject note);

    public void Enter(SceneObject note) => Tween.Scale(note.Transform, Growth, 0.1f).SetEase(Ease.Linear);

    public void Leave(SceneObject note)
    {
        Tween.Scale(note.Transform, 1, 0.1f).SetEase(Ease.Linear);
        ShowMissed(note);
    }
}
