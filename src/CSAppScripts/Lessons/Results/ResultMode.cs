namespace CSAppScripts;

/// <summary>What a game asks of its host with a result: the values of <see cref="GameResultInfo.mode"/>.</summary>
public static class ResultMode
{
    /// <summary>Post it. The end that the game shows itself stays open.</summary>
    public const int StaysOpen = -1;
    /// <summary>Post it, then show the panel, or leave if the game has shown an end of its own.</summary>
    public const int Usual = 0;
    /// <summary>Post it and show the panel, whatever the game has shown.</summary>
    public const int WithPanel = 2;
    /// <summary>Show the panel without waiting for the service.</summary>
    public const int PanelAtOnce = 4;
    /// <summary>The game is over: leave it. A lesson goes on.</summary>
    public const int Leave = 5;
    public const int PostAndLeave = 6;
    /// <summary>Post it; more will follow.</summary>
    public const int PostOnly = 7;
    /// <summary>The same, but a challenge goes on.</summary>
    public const int PostOrGoOn = 8;
    /// <summary><see cref="WithPanel"/> in homework, elsewhere the usual.</summary>
    public const int HomeworkPanel = 9;
    /// <summary>A challenge goes on without a panel; elsewhere the usual.</summary>
    public const int ChallengeGoesOn = 10;
    /// <summary>The same, and a challenge does not post it.</summary>
    public const int ChallengeGoesOnUnposted = 11;
}
