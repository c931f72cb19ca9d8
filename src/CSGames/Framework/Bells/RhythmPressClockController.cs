namespace CSGames;

public enum RhythmClockGameStatus { Prepare = 0, Playing = 1, Stop = 2, End = 3 }

/// <summary>The bells on the screen carry these names.</summary>
public enum RhythmClockType { None = 0, Clock_Do, Clock_Re, Clock_Mi, Clock_Fa, Clock_Sol, Clock_La, Clock_Ti, Clock_Do_H }

public enum RhythmClockJudgeStatus { None = 0, Start = 1, Right = 2, Wrong = 3, Miss = 4 }

public enum RhythmGameMode { GameAndVideo = 0, GameAndPressClock = 1, FullScreen = 2 }

public enum RhythmResultStatus { Passed = 0, NotPassed = 1 }

/// <summary>The state of the bell game that is on the strip.</summary>
public sealed class RhythmPressClockController : CSUtils.Singleton<RhythmPressClockController>
{
    public RhythmClockGameStatus gameStatus;
}
