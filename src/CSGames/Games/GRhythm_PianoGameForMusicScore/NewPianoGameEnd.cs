namespace CSGames;

/// <summary>The end panel of <see cref="NewPianoGameMusicPlay"/>.</summary>
public sealed class NewPianoGameEnd : PlayAlongEnd;
