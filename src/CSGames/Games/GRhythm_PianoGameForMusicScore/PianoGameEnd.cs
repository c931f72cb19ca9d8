namespace CSGames;

/// <summary>The end panel of <see cref="PianoGameMusicPlay"/>.</summary>
public sealed class PianoGameEnd : PlayAlongEnd;
