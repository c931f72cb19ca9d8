using System.Text.Json.Nodes;
using CSUtils;
using StgComm;

namespace CSAppScripts.ScriptApi;

/// <summary>Calls to the web service. The function gets whether the service agreed, its answer and its message.</summary>
public static class Web
{
    public static void get(string call, Dictionary<string, string> fields, LuaFunction answered) =>
        Send(APIRequest.kHttpMethodGET, call, fields, answered);
    public static void post(string call, Dictionary<string, string> fields, LuaFunction answered) =>
        Send(APIRequest.kHttpMethodPOST, call, fields, answered);

    static void Send(EHttpMethod method, string call, Dictionary<string, string> fields, LuaFunction answered) =>
        APIRequest.Create().SetTimeOut(10, 10).Send(method, call, fields, (_, isSuccess, text) =>
        {
            JsonNode answer = APIRequest.AnswerOf(isSuccess, text);
            answered?.Run(APIRequest.IsAgreed(answer), answer.At("data"), answer == null ? "网络错误！" : answer.Text("msg"));
        });
}
