namespace CSGames;

/// <summary>The end panel of <see cref="NewKeyboardPianoGameMusicPlay"/>.</summary>
public sealed class NewKeyboardPianoGameEnd : PlayAlongEnd;
