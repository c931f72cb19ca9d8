namespace CSGames;

public sealed class BodyPercussionSpriteAnimation : DancerAnimation;
