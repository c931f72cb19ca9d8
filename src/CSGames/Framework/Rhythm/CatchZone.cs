namespace CSGames;

/// <summary>Where a pad catches: it knows the notes that touch it, and how they look when they come and go.</summary>
public abstract class CatchZone : Component
{
    const float EffectTime = 0.5f;

    readonly List<SceneObject> inside = [];

    public bool isInArea => inside.Count > 0;
    /// <summary>Of several notes that touch the pad, the one that came last.</summary>
    public SceneObject _curNote => isInArea ? inside[^1] : null;

    protected virtual float Growth => 1.2f;
    protected abstract void ShowMissed(SceneObject note);

    public void Clear() => inside.Clear();

    public void Enter(SceneObject note)
    {
        inside.Add(note);
        Tween.Scale(note.Transform, Growth, 0.1f).SetEase(Ease.Linear);
    }

    public void Leave(SceneObject note)
    {
        inside.Remove(note);
        Tween.Scale(note.Transform, 1, 0.1f).SetEase(Ease.Linear);
        ShowMissed(note);
    }

    /// <summary>The current note, if there is one, is caught: the effect takes its place for a moment.</summary>
    public void SetBeatPrbObjPosition(SceneObject effect)
    {
        if (!isInArea) return;
        effect.Transform.Position = _curNote.Transform.Position;
        inside.Remove(_curNote);
        Tween.Delay(EffectTime, effect.Recycle, effect);
    }
}
