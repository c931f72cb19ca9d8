namespace CSGames;

/// <summary>Whatever shows games. It stands on their parent or above.</summary>
public interface IMaterialHost
{
    /// <summary>The game is gone and the child was told why; the host moves on without a result.</summary>
    void OnBadMaterial();
}
