namespace CSGames;

/// <summary>What a material says about a game of chord fishing; the numbers are texts there.</summary>
public sealed record FishingGameMainJsonData(
    string bgtUrl, string countdown, string maxRound, string notePlayNum, string fishDistance, string bgMusic)
{
    public static FishingGameMainJsonData Of(JsonNode entry) => new(
        Local(entry.Text("bgt")), entry.Text("countdown"), entry.Text("maxRound"), entry.Text("notePlayNum"),
        entry.Text("fishDistance"), Local(entry.Text("bgMusic")));

    static string Local(string url) => url == "" ? "" : LessonUtil.URLtoLessonPath(url, LessonData.Instance.getCurrentLessonId(), false);
}
