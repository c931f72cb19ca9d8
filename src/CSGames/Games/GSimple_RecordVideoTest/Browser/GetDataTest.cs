/*
 * Sends one request at the first frame and judges the answer in OnAnswer, with log lines as the
 * outcome.
 */
namespace GamesTools;

/// <summary>Asks for the question that the scene's parameter names and logs what went wrong.</summary>
public sealed class GetDataTest : Component
{
    protected override void OnFirstFrame()
    {
        Dictionary<string, string> query = new() { ["question_id"] = CSceneManager.GetStrParams("question_id") };
        APIRequest.Create().SetTimeOut(5, 10).Send(EHttpMethod.Get, "new_question/detail/", query, OnAnswer);
    }

    static void OnAnswer(APIRequest request, bool isSuccess, string text)
    {
        // Parsed before success is checked, because a failed request has its code, data and error
        // members read from the same body.
        JsonNode answer = JsonReading.Parse(text);
        if (isSuccess && !string.IsNullOrEmpty(text) && PlatformUtil.isEditor()) DevLog.Log(text);
        if (!isSuccess)
            foreach (string member in (string[])["code", "data", "error"]) DevLog.Log(answer.Text(member));
        else if (!string.IsNullOrEmpty(text) && answer.At("data") == null) DevLog.Log("数据异常");
    }
}
