namespace CSGames;

/// <summary>A place for a hand bell.</summary>
public sealed class MusicSynthesisStageBtn_PressClock : MusicSynthesisStageBtn;
