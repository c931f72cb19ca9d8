namespace CSGames;

/// <summary>Background music from an address, beside whatever the app's own player plays.</summary>
public sealed class HandCatchMonsterPlayBGM : com.quorble.common.Mp3Player<HandCatchMonsterPlayBGM>;
