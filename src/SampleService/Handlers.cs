/*
 * Picks the handler for a call and runs it inside store.Remember, after checking the login and
 * whether the same request was answered before. Find looks for the whole call first, then for a
 * prefix followed by an id. Handlers take the user from the "uid" header, change the account or
 * the store, and return a JSON answer. Login gives out the token that LoginIsLost compares on
 * later requests. The profile and position calls at the end share one set of profile fields in the
 * account.
 */
using System.Text.Json.Nodes;

namespace SampleService;

/// <summary>The calls that remember something: accounts, coins, results, progress, uploads and works.</summary>
sealed partial class Handlers
{
    const int LoginLost = 40001;

    /// <summary>They store files or deal with a user's works. "storage" itself takes only a token that one of these gave.</summary>
    static readonly string[] needLogin =
    [
        "user/check_login", "play_score", "students/play_score_upload_token", "students/job_submit", "challenge/work", "upload/token",
        "upload/record", "uploads/log_tokens", "upload_material", "product/create", "product/index", "product/get", "product/save",
    ];

    readonly Store store;
    readonly Answers answers;
    readonly string address, key;
    /// <summary>
    /// Read once and shared by all requests, so a part of it must be cloned before it is changed or
    /// put into an answer.
    /// </summary>
    readonly JsonNode settings;
    readonly Dictionary<string, Func<Request, JsonNode>> exact;
    /// <summary>
    /// The id is what follows the prefix and is handed to the handler as its second argument.
    /// </summary>
    readonly (string Prefix, Func<Request, string, JsonNode> Answer)[] withId;

    public Handlers(Store store, Answers answers, string address, string key)
    {
        this.store = store;
        this.answers = answers;
        (this.address, this.key) = (address, key);
        settings = answers.Read("settings");
        exact = new()
        {
            ["user/login"] = Login,
            ["user/check_login"] = _ => Answers.Success(),
            ["user/update"] = UpdateProfile,
            ["location"] = Location,
            ["geocoder/v2"] = Geocode,
            ["advertising/open_screen/get"] = r => answers.Read("advertising/" + (r["isopen"] == "1" ? "image" : "video")),
            ["currency/get_quillo_currency_info"] = r => Answers.Success(CoinCounts(Caller(r))),
            ["currency/add_quillo_currency"] = AddCoins,
            ["lessons/get_video_material"] = r => Lesson(r, r["lesson_id"]),
            ["lessons/lesson_info"] = r => Lesson(r, r["lesson_id"]),
            ["students/practice_score"] = NextPractice,
            ["students/practice_score_new"] = NextPractice,
            ["play_score"] = RecordedScore,
            ["score/guide"] = Guide,
            ["favor/click"] = ClickFavourite,
            ["score/get_rank"] = RankingPage,
            ["score/play_result"] = RankScore,
            ["score/playresult"] = RankScore,
            ["students/play_score_upload_token"] = UploadToken,
            ["product/create"] = UploadToken,
            ["challenge/work"] = ChallengeToken,
            ["upload/token"] = UploadToken,
            ["upload/record"] = ForgetSong,
            ["uploads/log_tokens"] = LogTokens,
            ["logstores/zentari/track"] = _ => Answers.Success(),
            ["students/job_submit"] = SubmitJob,
            ["upload_material"] = StorePicture,
            ["storage"] = StoreFile,
            ["product/index"] = ListWorks,
            ["product/get"] = GetWork,
            ["product/save"] = SaveWork,
        };
        withId =
        [
            ("lessons/origin/", Lesson),
            ("lessons/", Lesson),
            ("students/play_score/", TakeResult),
            ("students/complete_lesson/", CompleteLesson),
        ];
    }

    /// <summary>Null when the call is none of these.</summary>
    public JsonNode Answer(Request request)
    {
        // Looked up before the store is involved, so a call without a handler returns null and
        // leaves the store alone.
        Func<Request, JsonNode> handler = Find(request.Call);
        return handler == null ? null : store.Remember(() => Answer(request, handler));
    }

    JsonNode Answer(Request request, Func<Request, JsonNode> handler)
    {
        // Login itself is exempt, since a user whose token has become invalid needs it to get a
        // new one.
        if (request.Call != "user/login" && LoginIsLost(request)) return Answers.Refusal(LoginLost, "该账号已在其他手机登录");
        string id = request.Headers.GetValueOrDefault("Idempotency-Key");
        // A request repeated under the same id gets the kept answer and the handler does not run
        // again; otherwise a retry after a broken connection could, for example, add coins twice.
        if (id != null && store.Taken[id] is { } before) return before;
        // An answer without an "error" field counts as a success below, just like one with 0.
        JsonNode answer = handler(request);
        // What was refused may be agreed to another time.
        if (id != null && answer is JsonObject given && (int?)given["error"] is null or 0) store.Taken[id] = given;
        return answer;
    }

    Func<Request, JsonNode> Find(string call)
    {
        // Comes before the prefixes, because "lessons/lesson_info" would otherwise be taken for a
        // lesson with the id "lesson_info".
        if (exact.TryGetValue(call, out Func<Request, JsonNode> handler)) return handler;
        // "students/play_score/12" gives the id "12". A further slash in the rest rules the prefix
        // out, so "students/play_score/12/x" finds nothing.
        foreach ((string prefix, Func<Request, string, JsonNode> answer) in withId)
            if (call.StartsWith(prefix, StringComparison.Ordinal) && !call[prefix.Length..].Contains('/'))
                return r => answer(r, call[prefix.Length..]);
        return null;
    }

    /// <summary>
    /// A missing or unreadable header gives 0, the number that all guests share.
    /// </summary>
    static int Uid(Request request) => int.TryParse(request.Headers.GetValueOrDefault("uid"), out int uid) ? uid : 0;

    Account Caller(Request request) => store.Account(Uid(request));

    /// <summary>The newest login of an account ends the others.</summary>
    bool LoginIsLost(Request request)
    {
        // Without a stored token, a guest may make any call not in needLogin, while a user with a
        // number counts as logged out. With one, the header has to match: if a second phone logs
        // in and gets token B, the first is refused as long as it sends A.
        string token = store.Accounts[Uid(request)]?.Token;
        return token == null ? Uid(request) != 0 || needLogin.Contains(request.Call) : token != request.Headers.GetValueOrDefault("token");
    }

    JsonNode Login(Request request)
    {
        if (request.Headers.GetValueOrDefault("service_key") != key) return Answers.Refusal(1, "请在音乐教室里登录");
        string phone = request["phone"];
        if (phone == "") return Answers.Refusal(1, "请输入手机号");
        if (request["code"] != (string)settings["login_code"]) return Answers.Refusal(1, "验证码不对");

        // A known phone number returns to its account. A new one gets the number after the
        // largest, but at least 1001: after 1007 comes 1008.
        Account account = store.AccountOf(phone) ?? store.Account(Math.Max(1000, store.LargestUid) + 1);
        account.Phone = phone;
        // Replacing the token is what ends the login on other devices.
        account.Token = Guid.NewGuid().ToString("N");

        JsonObject data = ProfileOf(account);
        data["uid"] = account.Uid;
        data["token"] = account.Token;
        return Answers.Success(data);
    }

    /// <summary>What the user has not told stands as in a new account.</summary>
    JsonObject ProfileOf(Account account)
    {
        // Cloned because the defaults in settings serve every account, and because a node that
        // already has a parent cannot be put into another tree.
        var profile = (JsonObject)settings["new_account"].DeepClone();
        foreach ((string name, string value) in account.Profile) profile[name] = value;
        return profile;
    }

    JsonNode UpdateProfile(Request request)
    {
        // Only these names are taken over. A field that was not sent keeps its value, while one
        // sent empty overwrites it.
        Account account = Caller(request);
        foreach (string name in new[] { "nickname", "avatar_url", "birthday", "sex", "age", "address" })
            if (request.Fields.TryGetValue(name, out string value)) account.Profile[name] = value;
        return Answers.Success();
    }

    /// <summary>Every position lies in the same street.</summary>
    JsonNode Geocode(Request request)
    {
        // Anything but two parts gives status 2. This call answers in a form of its own, without
        // the usual envelope, and expects the latitude first.
        if (request["location"].Split(',') is not [string lat, string lng]) return new JsonObject { ["status"] = 2 };
        JsonNode answer = answers.Read("geocoder");
        answer["result"]["location"] = new JsonObject { ["lat"] = lat, ["lng"] = lng };
        return answer;
    }

    JsonNode Location(Request request)
    {
        // Stored with "place_" in front, so that the address of a position does not overwrite the
        // one the user entered through UpdateProfile.
        string[] names = ["lng", "lat", "address", "country", "province", "city", "district"];
        Account account = Caller(request);
        foreach (string name in names)
            if (request.Fields.TryGetValue(name, out string value)) account.Profile["place_" + name] = value;
        // Answers with all seven names: those not sent now come from an earlier request, or are
        // empty if there was none.
        return Answers.Success(new JsonObject(
            names.Select(n => KeyValuePair.Create(n, (JsonNode)account.Profile.GetValueOrDefault("place_" + n, "")))));
    }
}
