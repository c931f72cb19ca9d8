namespace CSGames;

/// <summary>A practice of the lesson and its dot on the slider.</summary>
public sealed class PracticeMark
{
    /// <summary>In the whole lesson.</summary>
    public int EventIndex;
    /// <summary>From 1, among those that count for the progress.</summary>
    public int Ordinal;
    /// <summary>It must be passed before the lesson goes on.</summary>
    public bool IsGate;
    public bool IsPassed;
    /// <summary>The service has heard of the pass with the result, and does not hear of it again at the practice's end.</summary>
    public bool IsReported;
    /// <summary>It could not be opened, so it holds nobody on this visit.</summary>
    public bool IsWaived;
    public SceneObject Dot;
}
