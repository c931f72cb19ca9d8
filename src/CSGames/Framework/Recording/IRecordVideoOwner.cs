namespace CSGames;

/// <summary>A game that carries a <see cref="RecordVideo"/> on its own object and wants to hear what became of its film.</summary>
public interface IRecordVideoOwner
{
    bool IsGameOver { get; }

    void showGameEndActive();
    /// <summary>No film came; the game posts a failed result.</summary>
    void OnRecordFailed();
}
