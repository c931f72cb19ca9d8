namespace CSGames;

/// <summary>One egg on its way down.</summary>
/// <param name="pitches">The first one answers it.</param>
public sealed class ChordEgg(SceneObject root, string typeTag, int id, int[] pitches)
{
    public readonly SceneObject root = root;
    public readonly string typeTag = typeTag;
    public readonly int id = id;
    public readonly int[] m_pitchArr = pitches;
    public bool isComplete;
    /// <summary>When it reached the line; 0 until then.</summary>
    public float endTime;
    public SceneObject effectObj;
}
