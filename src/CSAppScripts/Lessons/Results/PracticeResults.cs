using System.Globalization;
using System.Text.Json.Nodes;
using StgComm;

namespace CSAppScripts;

/// <summary>The result of a practice goes to the service and stays on the device until it is there.</summary>
public static class PracticeResults
{
    public static string Text(int number) => number.ToString(CultureInfo.InvariantCulture);

    /// <param name="answered">With the answer, or null when there was none.</param>
    public static void Post(
        string materialId, Dictionary<string, string> fields, Action<JsonNode> answered,
        EHttpMethod? method = null, int seconds = 10)
    {
        void Answered(APIRequest request, bool isSuccess, string text) => answered(APIRequest.AnswerOf(isSuccess, text));
        GameDataUnUploadManager.Post("students/play_score/" + materialId, fields, Answered, method, seconds);
    }
}
