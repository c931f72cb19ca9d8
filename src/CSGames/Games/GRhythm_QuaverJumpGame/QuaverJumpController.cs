namespace CSGames;

public enum QuaverJumpGameStatus { None = 0, Prepare = 1, Playing = 2, Pause = 3, End = 4 }
public enum QuaverJumpGameOverStatus { NotPassed = 0, Passed = 1 }
public enum QuaverJumpGameTweenStatus { Prepare = 0, Jumping = 1 }
public enum QuaverJumpGameMicrophoneSprite { Normal = 0, Speak = 1 }
public enum QuaverJumpGameJudegeArea { None = 0, InArea = 1 }

/// <summary>How far a run came, in percent of the score, and with how many jumps.</summary>
public record struct QuaverJumpGameOverData(int progressNum, int score);

/// <summary>Where the run along the ponds stands.</summary>
public sealed class QuaverJumpController
{
    public static QuaverJumpController Instance { get; private set; } = new();
    static QuaverJumpController() => FrameLoop.Beginning += () => Instance = new();

    public QuaverJumpGameStatus gameStatus = QuaverJumpGameStatus.Prepare;
}
