namespace CSGames;

/// <summary>A note of a rhythm with the object that shows it, and the place where that belongs.</summary>
public sealed record ListeningReductionNoteItem(SceneObject obj, VandrelNoteData noteData, Vector3 pos)
{
    public void SetPos() => (obj.Transform.LocalPosition, obj.Transform.LocalScale) = (pos, Vector3.one);
}
