namespace CSGames;

/// <summary>What the two literacy games share: their material, and the document of their result.</summary>
public static class LiteracyMaterial
{
    public static string ConvertLessionUrl(string url) => url == "" ? "" : LessonUtil.URLtoLessonPath(url, false);

    public static void LoadFitted(string path, Image image) => ImageLoader.Instance.LoadImage(path, image, false, () =>
    {
        if (image != null) image.Get<AspectFitter>().Ratio = (float)image.Sprite.Texture.Width / image.Sprite.Texture.Height;
    });

    /// <summary>
    /// The request that carries it names the account by its token; here the place stays
    /// empty, for results wait in plain files until they are sent.
    /// </summary>
    public static JsonObject Result(float seconds, int gameType, string gameId, int mode, IEnumerable<int> results) => new()
    {
        ["total_time"] = seconds,
        ["game_type"] = gameType,
        ["game_id"] = gameId,
        ["mode"] = mode,
        ["uid"] = UserHelper.Instance.UID,
        ["token"] = "",
        ["phone"] = UserHelper.Instance.TELPHONE,
        ["resultArr"] = ToArray(results),
    };

    public static JsonArray ToArray(IEnumerable<int> numbers) => new([.. numbers.Select(number => (JsonNode)number)]);
}
