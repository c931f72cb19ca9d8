using System.Text.Json.Nodes;

namespace CSAppScripts;

/// <summary>A result on its way to the service, and what follows it.</summary>
public sealed record ResultPost
{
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
    /// <param name="earnsCoins">For these it also hears of the stars, and whether a question follows.</param>
    public Dictionary<string, string> Fields(string lessonId, bool earnsCoins = true)
    {
        Dictionary<string, string> fields = new() { ["score"] = PracticeResults.Text(score) };
        if (earnsCoins) fields["getStar"] = PracticeResults.Text(getStar);
        fields["score_level"] = PracticeResults.Text(level);
        fields["lesson_id"] = lessonId;
        fields["completed"] = PracticeResults.Text(status);
        fields["result_data"] = jsonData;
        fields["integral"] = PracticeResults.Text(integral);
        fields["pass_cut"] = PracticeResults.Text(passCut);
        if (!earnsCoins) return fields;
        fields["show_integral_time"] = PracticeResults.Text(showIntegralTime);
        fields["isCanNextQuestion"] = isCanNextQuestion.ToString();
        return fields;
    }
}
