namespace MultiScore;

/// <summary>How one beat was played: 0 missed, 1 early, 4 late, 5 on time.</summary>
public readonly record struct PlayResult(int status, int offsetTime);
