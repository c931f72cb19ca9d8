namespace CSGames;

/// <summary>A judging line: it remembers the last note that crossed it.</summary>
public sealed class RhythmHorLine : Component, IOverlap
{
    public delegate void TapCallback(string noteName);

    SceneObject _curNote;

    public void OnOverlapBegin(OverlapShape other)
    {
        if (other.Name.StartsWith("AIGameNote", StringComparison.Ordinal)) _curNote = other.Object;
    }

    /// <summary>A note stays the current one after it has left.</summary>
    public void OnOverlapEnd(OverlapShape other) { }

    public void RecycleCurrentObj(TapCallback callback)
    {
        if (_curNote == null) return;
        callback?.Invoke(_curNote.Name);
        _curNote.Active = false;
    }
}
