namespace CSGames;

/// <summary>Thrown by a game that has words of its own for a material it cannot play. The child sees the message.</summary>
public sealed class BadMaterialException(string words) : Exception(words);
