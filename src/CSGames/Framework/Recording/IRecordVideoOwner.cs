namespace CSGames;

/// <summary>A game that carries a <see cref="RecordVideo"/> on its own object and wants to hear what became of its film.</summary>
public interface IRecordVideoOwner
{
    /// <summary>Films that nobody wants any more.</summary>
    List<string> List_DelVideoPath { get; }
    bool IsGameOver { get; }

    void DelUnUsedVideoFile();
    void showGameEndActive();
    /// <summary>No film came; the game posts a failed result.</summary>
    void OnRecordFailed();
}
