namespace CSGames;

/// <summary>What is heard, and the pictures to choose from.</summary>
public sealed class ChoiceQuestionData
{
    public string pageUrl = "";
    public List<InstrumentData> instrumentList = [];

    public static ChoiceQuestionData Read(JsonNode group) => new()
    {
        pageUrl = PathOf(group.Text("pageAudio")),
        instrumentList =
        [
            .. group.At("instrumentList")
                .Items()
                .Select(option => new InstrumentData
                {
                    imgPath = PathOf(option.Text("img")),
                    audioUrl = PathOf(option.Text("audio")),
                    isCorrect = option.Int("isTrue") == 1
                })
        ],
    };

    static string PathOf(string url) => url == "" ? "" : LessonUtil.URLtoLessonPath(url, false);
}

public sealed class InstrumentData
{
    /// <summary>Empty when the picture makes no sound.</summary>
    public string audioUrl = "";
    public string imgPath = "";
    public bool isCorrect;
}
