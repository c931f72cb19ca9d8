namespace CSGames;

/// <summary>How much of the screen a fish practice takes, and what it shows beside its strip.</summary>
public enum NSShowStyle { BranchTimeLine = 0, MasterTimeLine = 1, MusicScore = 2, MusicScoreVideo = 3, Editor = 4 }
