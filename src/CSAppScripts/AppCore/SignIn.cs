using System.Text.Json.Nodes;
using CSUtils;
using StgComm;

namespace CSAppScripts;

/// <summary>Signs a phone number in at the service.</summary>
public static class SignIn
{
    public const string NoNetwork = "网络错误！";
    const string HomeZone = "86";
    /// <summary>Seconds; a sign-in that is asked for anew ends the one before at the service.</summary>
    const double Patience = 30;

    static APIRequest sending;

    static SignIn() => StageEngine.FrameLoop.Beginning += () => sending = null;

    /// <summary>Somebody's sign-in has not been answered yet.</summary>
    public static bool IsOnItsWay => sending != null;

    /// <summary>Whether it worked, and the service's words when it did not. It takes the place of one that is still on its way.</summary>
    public static void Send(string phone, string code, Action<bool, string> answered, string zone = null)
    {
        if (string.IsNullOrEmpty(zone)) zone = HomeZone;
        Dictionary<string, string> fields = new() { ["zone"] = zone, ["phone"] = phone, ["code"] = code };
        Cancel();
        sending = APIRequest.Create().Quiet().TakenOnce().SetTimeOut(Patience, 10);
        sending.Send(APIRequest.kHttpMethodPOST, "user/login", fields, (_, isSuccess, text) =>
        {
            sending = null;
            JsonNode answer = APIRequest.AnswerOf(isSuccess, text);
            bool isSignedIn = APIRequest.IsAgreed(answer) && answer.At("data").Has("token");
            if (isSignedIn)
            {
                UserHelper.Instance.SetLoginData(Read(answer.At("data"), phone, zone), true);
                CEventManager.Instance.Send("RefreshLoginStatus");
                WaitingRecordings.Resume();
            }
            // A wrong code, error 1, is an everyday thing.
            if (answer.Int("error") is int error and not (0 or 1))
                LogTracker.Log($"{phone} - {error} - {answer.Text("msg")}", LogTrackerType.LoginError);
            answered?.Invoke(isSignedIn, isSignedIn ? "" : answer == null ? NoNetwork : APIRequest.RefusalOf(answer));
        });
    }

    /// <summary>Whoever waited does so no longer, and hears nothing.</summary>
    public static void Cancel()
    {
        sending?.Cancel();
        sending = null;
    }

    /// <summary>
    /// The sample service's account for whoever wants to play at once; it takes any number with the code that it publishes.
    /// </summary>
    public static void SendTrial(Action<bool, string> answered) => Send("13800000000", "1234", answered);

    public static UserData Read(JsonNode data, string phone, string zone) => new()
    {
        uid = data.Int("uid"),
        userdatajson = data.AsText(),
        token = data.Text("token"),
        avatar_url = data.Text("avatar_url"),
        nickname = data.Text("nickname"),
        birthday = data.Text("birthday"),
        sex = data.Text("sex"),
        age = data.Text("age"),
        grade = data.Int("grade"),
        location = data.Text("address"),
        identity = data.Int("identity"),
        aid_pc = data.Int("agora_id_pc"),
        aid = data.Int("agora_id"),
        needsetinfo = data.Flag("is_not_info"),
        zone = zone,
        telphone = phone,
    };
}
