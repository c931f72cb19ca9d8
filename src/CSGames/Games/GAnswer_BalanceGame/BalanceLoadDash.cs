namespace CSGames;

/// <summary>The first scales, the only ones that know the list of mini-games.</summary>
public sealed class BalanceLoadDash : BalanceGame
{
    public static BalanceLoadDash Create() => CreateHidden<BalanceLoadDash>(4);

    protected override void _InitData(JsonNode node)
    {
        if (baseData.inMiniGame) setMiniGameData(node);
        else setData(node);
    }

    public void setData(JsonNode node) => LoadAllmusical(node);
    public void setMiniGameData(JsonNode node) => LoadMiniGameData(node);
    protected override string GuideVideo(JsonNode node) => guide_video_url;
}
