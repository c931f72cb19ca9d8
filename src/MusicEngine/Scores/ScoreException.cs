namespace MusicEngine.Scores;

/// <summary>A score that can't be read. It is an I/O error, like a missing file, because callers know only that one.</summary>
public sealed class ScoreException(string message, Exception inner = null) : IOException(message, inner);
