namespace CSGames;

/// <summary>A hand bell that is carried.</summary>
public sealed class MusicSynthesisAnimDrag_PressClock : MusicSynthesisAnimDrag;
