namespace CSGames;

/// <summary>Draws the ledger lines of one place in a group of birds. They stay when the bird flies.</summary>
public sealed class BGAddStringNode : CCNode
{
    public float spaceHeight, posX, birdSpace, lineWidth;
    public int i, minPositionIndex, maxPositionIndex;

    public void initBeatNode()
    {
        gameObject = BGSpriteSet.Holder(NameOf(i), posX + birdSpace * i);
        BirdNotation.DrawLedgerLines(gameObject, minPositionIndex, maxPositionIndex, lineWidth, spaceHeight);
    }
}
