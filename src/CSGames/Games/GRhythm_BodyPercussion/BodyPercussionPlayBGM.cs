namespace CSGames;

/// <summary>Background music from an address, beside whatever the app's own player plays.</summary>
public sealed class BodyPercussionPlayBGM : com.quorble.common.Mp3Player<BodyPercussionPlayBGM>;
