using System.Text.Json.Nodes;
using CSUtils;
using StageEngine;
using StgUtils;

namespace StgComm;

/// <summary>
/// What must reach the service, such as a child's results. A call lies on the disk, in the folder of its account, before it is sent, and
/// stays there until the service has taken it. They go one at a time, the oldest first; what did not get through goes silently with the
/// next call that succeeds. The service takes each id once, so a repeat does no harm.
/// </summary>
public static class Outbox
{
    const int MostAttempts = 2;
    /// <summary>How often a call may fail although the service answers others.</summary>
    const int MostMisses = 3;
    /// <summary>Seconds until the next round.</summary>
    const float Rest = 20;
    /// <summary>The most that a refused call waits; it waits twice as long after each refusal.</summary>
    const float LongestRest = 3600;

    /// <summary>Those of the account that is signed in.</summary>
    static readonly List<KeptCall> waiting = [];
    /// <summary>Those that a screen sends itself, by id.</summary>
    static readonly Dictionary<string, KeptCall> secured = [];
    static KeptCall sending;
    static string folder = "";
    static bool isTimeSet;
    /// <summary>How often the service has answered anybody.</summary>
    static int answers;

    static Outbox() => FrameLoop.Beginning += () =>
    {
        waiting.Clear();
        secured.Clear();
        (sending, folder, isTimeSet, owner, answers) = (null, "", false, null, 0);
    };

    /// <summary>Set while somebody hands over what another account has earned.</summary>
    static string owner;

    /// <summary>Where the calls of the account that is signed in lie; empty for a guest.</summary>
    public static string OwnFolder
    {
        get
        {
            UserHelper user = UserHelper.Instance;
            UserData owner = user.isLogin ? user.myUserData : user.LostLogin;
            string account = !string.IsNullOrEmpty(owner?.telphone) ? owner.telphone : owner is { uid: not 0 } ? $"uid-{owner.uid}" : "";
            return account == "" || Platform.DataFolder == null ? "" : SafePath.In(Platform.DataFolder + "/_CourseFailReUpload", account);
        }
    }

    /// <summary>How many the service has not taken yet.</summary>
    public static int Count => waiting.Count;

    public static string NewId() => Guid.NewGuid().ToString("N");

    /// <summary>The call will reach the service by itself, however long that takes. A guest's is not kept.</summary>
    public static bool IsOnItsWay(string id) => UserHelper.Instance.isLogin && waiting.Exists(call => call.IsKept && call.Id == id);

    /// <param name="answered">Once: with the service's answer, or with a failure when the call is left for later.</param>
    /// <param name="isKept">Off for what is only worth sending now.</param>
    /// <param name="seconds">How long an answer may take.</param>
    /// <param name="id">Of a call that may have been handed over before; without one it is new.</param>
    /// <param name="picture">A file that goes with it. A kept call has a copy of its own.</param>
    /// <returns>The call's id.</returns>
    public static string Send(EHttpMethod method, string url, Dictionary<string, string> fields,
        APIRequest.APIResponseCallback answered = null, bool isKept = true, int seconds = 10, string id = null, string picture = null)
    {
        var call = new KeptCall(method, url, fields) { Answered = answered, Seconds = seconds, Id = id ?? NewId(), Picture = picture };
        if (owner != null)
        {
            if (isKept) call.Folder = owner;
            call.Write();
            FrameLoop.Post(() => call.Tell(null, false, ""));
            return call.Id;
        }
        Keep(call, isKept);
        SendNext();
        return call.Id;
    }

    /// <summary>What is handed over meanwhile belongs to this account, and waits on the disk for it if somebody else is signed in.</summary>
    /// <param name="folder">Its <see cref="OwnFolder"/>.</param>
    public static void SendFor(string folder, Action send)
    {
        owner = folder == OwnFolder ? null : folder;
        try { send(); }
        finally { owner = null; }
    }

    /// <summary>A marked call on its own way to the service lies here as well, for the program may end before its answer.</summary>
    internal static KeptCall KeepCopy(APIRequest request)
    {
        Open();
        // The service knows the repeat of such a call as a GET, however it was first made.
        var call = new KeptCall(APIRequest.kHttpMethodGET, request.originUrl, request.paramsDict)
        {
            Id = request.id ?? NewId(),
            Folder = owner ?? folder,
        };
        call.Write();
        return call;
    }

    /// <summary>Whether the account that made the call is still signed in.</summary>
    internal static bool CountsNow(KeptCall call) => IsSignedIn(call.Folder);

    static bool IsSignedIn(string account) => account == OwnFolder && UserHelper.Instance.LostLogin == null;

    /// <summary>Takes over a marked call that has finally failed.</summary>
    public static void Add(APIRequest request)
    {
        if (request == null) return;
        Add(request.KeptCopy ?? KeepCopy(request));
    }

    static void Add(KeptCall call)
    {
        // That of another account waits on the disk until its owner is back.
        if (!call.IsKept || call.Folder != OwnFolder) return;
        Keep(call, isKept: true);
        SendNext();
    }

    /// <summary>
    /// For a call that a screen sends itself and may repeat. Should the program end before the answer, the next start sends it from here.
    /// </summary>
    /// <param name="id">Also names a file.</param>
    /// <param name="follow">Hands over what may only go when the service has taken the call.</param>
    public static void Secure(string id, EHttpMethod method, string url, Dictionary<string, string> fields, Action follow)
    {
        var call = new KeptCall(method, url, fields) { Id = id, Folder = OwnFolder };
        if (!call.IsKept || !secured.TryAdd(id, call)) return;
        if (follow != null) SendFor(call.Followers, follow);
        call.Write();
    }

    /// <summary>The service has answered the screen, or the child has given up what the call was about.</summary>
    public static void Forget(string id)
    {
        if (!secured.Remove(id, out KeptCall call)) return;
        waiting.RemoveAll(other => other.Id == id);
        call.Delete();
    }

    /// <summary>Nobody is left on the screen to repeat the call.</summary>
    public static void TakeOver(string id)
    {
        if (secured.Remove(id, out KeptCall call)) Add(call);
    }

    static void Keep(KeptCall call, bool isKept)
    {
        Open();
        if (waiting.Exists(other => other.Id == call.Id)) return;
        waiting.Add(call);
        if (!isKept) return;
        call.Folder = folder;
        call.Write();
    }

    /// <summary>After the start and each change of the login: everything is due again.</summary>
    public static void SendAll()
    {
        Open();
        foreach (KeptCall call in waiting) call.RestsUntil = 0;
        SendNext();
    }

    /// <summary>The service has just answered somebody, so what is left may get through.</summary>
    internal static void ServiceAnswers()
    {
        answers++;
        if (waiting.Count > 0) SendNext();
    }

    static void TryAgainLater()
    {
        if (isTimeSet || waiting.Count == 0) return;
        isTimeSet = true;
        CDelay.Delay(Rest).onDelayCallback = _ =>
        {
            isTimeSet = false;
            SendNext();
            // Any other call tells a line that is down from one that alone does not get through.
            if (sending is { Misses: > 0 and < MostMisses }) CommParameter.checkLogin?.Invoke();
            TryAgainLater();
        };
    }

    /// <summary>Another account has calls of its own; those of this one stay on the disk until it is back.</summary>
    static void Open()
    {
        if (folder == OwnFolder) return;
        KeptCall[] left = [.. waiting];
        foreach (KeptCall call in left) call.Write();
        waiting.Clear();
        folder = OwnFolder;
        if (Directory.Exists(folder))
            foreach (string path in Directory.GetFiles(folder, "*.txt")
                .OrderBy(File.GetLastWriteTimeUtc)
                .ThenBy(path => path, StringComparer.Ordinal))
                if (KeptCall.TryRead(path, out KeptCall call)) waiting.Add(call);
        foreach (KeptCall call in left) call.Tell(null, false, "");
    }

    static void SendNext()
    {
        if (sending != null) return;
        Open();
        if (UserHelper.Instance.LostLogin != null)
        {
            LeaveAll();
            return;
        }
        sending = waiting.Find(call => call.RestsUntil <= Time.RealNow);
        if (sending != null) Try(sending, folder, 1);
    }

    /// <summary>Sent now, they would count for nobody. They go when the account is signed in again.</summary>
    static void LeaveAll()
    {
        KeptCall[] left = [.. waiting];
        waiting.RemoveAll(call => !call.IsKept);
        // Nobody is answered before the call that sends has returned.
        FrameLoop.Post(() => Array.ForEach(left, call => call.Tell(null, false, "")));
    }

    static void Try(KeptCall call, string account, int attempt)
    {
        var request = new APIRequest(APIRequest.m_baseUrl) { id = call.Id };
        request.Quiet()
            .SetTimeOut(call.Seconds, 10)
            .SetFailRepeatReqCount(1)
            .Send(call.Method, call.Url, call.Fields, (_, isSuccess, text) =>
            {
                call.Seconds = request.requestTimeOut;
                // Under another login it would count for another child, and without one for nobody.
                if (!isSuccess && attempt < MostAttempts && IsSignedIn(account))
                    Try(call, account, attempt + 1);
                else
                    End(call, request, isSuccess, text);
            }, call.Picture);
    }

    /// <summary>
    /// Nothing is left to send. A service that is only busy will agree another time; one that tells the child's coins with its refusal
    /// has looked at them, and the day's limit is reached.
    /// </summary>
    internal static bool IsSettled(JsonNode answer) =>
        APIRequest.IsAgreed(answer) || (answer.At("total_currency_count") ?? answer.At("data").At("total_currency_count")) != null;

    static void End(KeptCall call, APIRequest request, bool isSuccess, string text)
    {
        sending = null;
        JsonNode answer = APIRequest.AnswerOf(isSuccess, text);
        // What some network says is no refusal: the service has heard nothing yet, and the order holds.
        isSuccess = answer != null;
        List<KeptCall> followers = [];
        bool isTaken = IsSettled(answer) && call.TryFreeFollowers(followers);
        // Those of another account wait for it on the disk.
        if (call.Folder == folder) waiting.AddRange(followers);
        if (isTaken) CommParameter.onResultTaken?.Invoke(call.Id, answer);
        if (isTaken || !call.IsKept) waiting.Remove(call);
        if (isTaken) call.Delete();
        // That a login has ended says nothing about the call.
        else if (answer.Int("error") != APIRequest.LoginLost)
        {
            // While the service answers nobody, the line is to blame, and the order holds.
            if (isSuccess || call.AnswersBefore != answers && ++call.Misses >= MostMisses) call.Refusals++;
            call.AnswersBefore = answers;
            if (call.Refusals > 0) call.RestsUntil = Time.RealNow + Math.Min(Rest * MathF.Pow(2, call.Refusals - 1), LongestRest);
        }
        if (!isTaken) call.Write();

        // One that the service refuses, or never gets through with, does not hold up the others.
        bool isLineDown = !isSuccess && call.Refusals == 0;
        KeptCall[] told = isLineDown ? [.. waiting.Append(call)] : [call];
        if (isLineDown) waiting.RemoveAll(left => !left.IsKept);
        else SendNext();
        TryAgainLater();
        foreach (KeptCall one in told) one.Tell(request, isSuccess, text);
    }
}
