/*
 * Paints the five child images afresh on each call, highlighting those numbered up to the level,
 * so 0 clears the row and 7 fills it.
 */
namespace CSGames;

/// <summary>A row of five stars, "star1" to "star5".</summary>
public sealed class StarComponent : Component
{
    const int Stars = 5;
    static readonly Color nomarlColor = Color.Parse("#C5C5C5"), hightlitColor = Color.Parse("#FFF328");

    public void setStarLevel(int level)
    {
        for (int star = 1; star <= Stars; star++)
            Object.getChildByName("star" + star).Get<Image>().Color = star <= level ? hightlitColor : nomarlColor;
    }

    public void resetColors() => setStarLevel(0);
}
