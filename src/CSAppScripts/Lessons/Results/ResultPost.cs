using System.Text.Json.Nodes;

namespace CSAppScripts;

/// <summary>A result on its way to the service, and what follows it.</summary>
public sealed record ResultPost
{
    // The fields in the order in which the service gets them

    public static readonly string[] HomeworkFields =
    [
        "score", "getStar", "score_level", "lesson_id", "completed", "score_type", "game_type", "home_work", "result_data",
        "integral", "show_integral_time", "pass_cut", "game_model", "isCanNextQuestion",
    ];
    public static readonly string[] LessonFields =
    [
        "score", "getStar", "score_level", "lesson_id", "completed", "score_type", "game_type", "result_data",
        "show_integral_time", "integral", "game_model", "pass_cut", "not_save", "isCanNextQuestion", "isShowButton",
    ];
    /// <summary>Of a result that earns no coins.</summary>
    public static readonly string[] PlainFields =
        [.. HomeworkFields.Except(["getStar", "show_integral_time", "isCanNextQuestion"])];

    public int status, score, level, passCut, integral, showIntegralTime, isShowButton, getStar = -1;
    public string jsonData = "";
    /// <summary>The material it belongs to, when it isn't the host's.</summary>
    public string id;
    public bool isCanNextQuestion;
    /// <summary>When the coins are settled: with the service's answer where the edition waits for it, else with nothing.</summary>
    public Action<JsonNode, string> answer;

    public static ResultPost Of(GameResultInfo info) => new()
    {
        status = info.status,
        score = info.score,
        level = info.level,
        passCut = info.passCut,
        jsonData = info.jsonData ?? "",
        integral = info.integral,
        showIntegralTime = info.showIntegralTime,
    };

    /// <summary>With its stars, and whether a question follows.</summary>
    public static ResultPost OfQuestion(GameResultInfo info) => Of(info) with
    {
        getStar = info.getStar,
        isCanNextQuestion = info.isCanNextQuestion,
        isShowButton = info.isShowButton,
    };

    /// <summary>What the service hears of a result, whichever host tells it.</summary>
    /// <param name="told">One of the lists above; what neither the result nor its host knows is left out.</param>
    /// <param name="own">What only the host knows.</param>
    public Dictionary<string, string> Fields(string[] told, Dictionary<string, string> own)
    {
        Dictionary<string, string> known = new(own)
        {
            ["score"] = PracticeResults.Text(score),
            ["getStar"] = PracticeResults.Text(getStar),
            ["score_level"] = PracticeResults.Text(level),
            ["completed"] = PracticeResults.Text(status),
            ["result_data"] = jsonData,
            ["integral"] = PracticeResults.Text(integral),
            ["show_integral_time"] = PracticeResults.Text(showIntegralTime),
            ["pass_cut"] = PracticeResults.Text(passCut),
            ["isCanNextQuestion"] = isCanNextQuestion.ToString(),
        };
        return told.Where(known.ContainsKey).ToDictionary(field => field, field => known[field]);
    }
}
