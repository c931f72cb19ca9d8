namespace CSGames;

/// <summary>The end panel of <see cref="MouthOrganGameScorePlay"/>.</summary>
public sealed class MouthOrganGameEnd : PlayAlongEnd;
