namespace CSGames;

public enum BounceOffMasterGameStatus { Prepare, Playing, Pause, End }
public enum BounceOffMasterGameOver { Passed, Failed }
public enum BounceOffMasterAudioCalType { Tune, Chord }
public enum BounceOffMasterGameMicrophoneSprite { Normal, Speak }

/// <param name="percentage">The share of the beats that were answered.</param>
/// <param name="status">0 has passed, 2 failed.</param>
public sealed record BounceOffMasterGameData(float percentage, float time_consumed, int replayNum, int status);

/// <summary>The one state of all defence games that are alive.</summary>
public sealed class BounceOffMasterContoller
{
    public static BounceOffMasterContoller Instance { get; } = new();

    static BounceOffMasterContoller() => FrameLoop.Beginning += () => Instance.gameSatus = BounceOffMasterGameStatus.Prepare;

    public BounceOffMasterGameStatus gameSatus;
}
