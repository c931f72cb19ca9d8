/*
 * Gives DancerAnimation a type of its own and adds nothing to it.
 */
namespace CSGames;

public sealed class DancePeopleGameSpriteAnimation : DancerAnimation;
