/*
 * Keeps the children's coins, results and progress through lessons. Give is the one place here
 * that credits coins, and it keeps to the day's limit; AddCoins reaches it directly, TakeResult
 * and CompleteLesson through GiveWithResult. CompleteLesson and NextPractice write down what an
 * account has reached, and Lesson later puts that into the lesson read from its file. The state
 * lives in the caller's Account and in the store's results.
 */
using System.Text.Json.Nodes;

namespace SampleService;

sealed partial class Handlers
{
    int CoinLimit => (int)settings["limit_count_day"];
    int LargestAward => (int)settings["max_currency_count"];

    JsonObject CoinCounts(Account account)
    {
        // Must come before the counts are read, or the first call of a day would show yesterday's
        // coins as today's.
        StartDay(account);
        return new JsonObject
        {
            ["currency_count_day"] = account.CoinsToday,
            ["limit_count_day"] = CoinLimit,
            ["max_currency_count"] = LargestAward,
            ["next_max_currency_count"] = LargestAward,
            ["total_currency_count"] = account.Coins,
        };
    }

    /// <summary>
    /// No timer resets the count. Whatever reads or changes CoinsToday calls this first, and the
    /// first such call on a new date sets it to zero.
    /// </summary>
    void StartDay(Account account)
    {
        DateTime today = store.Clock().Date;
        // Where summer time begins at midnight, the day that was kept begins at one.
        if (account.CoinDay.Date == today) return;
        account.CoinDay = today;
        account.CoinsToday = 0;
    }

    JsonNode AddCoins(Request request)
    {
        Account account = Caller(request);
        if (account.Uid == 0) return CoinsRefused("请登录。。", account);

        // A request that names no number asks for the largest award.
        int asked = request.Fields.ContainsKey("currency_count") ? request.Number("currency_count") : LargestAward;
        int given = Give(account, asked);
        // Asking for zero or less is no refusal: it succeeds with 0 given. Only a real wish that
        // the limit reduces to nothing is refused.
        if (asked > 0 && given == 0) return CoinsRefused("该课程当日Quillo币获取已达上限", account);

        JsonObject counts = CoinCounts(account);
        counts["lesson_finally_practice_currency_count"] = given;
        return Answers.Success(counts);
    }

    /// <returns>How many of them the day's limit allows.</returns>
    int Give(Account account, int asked)
    {
        StartDay(account);
        // With a limit of 50, 45 coins won today and a largest award of 10, asking for 8 gives 5.
        // Clamp throws when its upper bound is below 0, so CoinsToday must not exceed CoinLimit.
        int given = Math.Clamp(asked, 0, Math.Min(LargestAward, CoinLimit - account.CoinsToday));
        account.Coins += given;
        account.CoinsToday += given;
        return given;
    }

    static bool IsInstitution(Request request) =>
        request.Path.StartsWith("v8/", StringComparison.Ordinal) || request.Path.StartsWith("v9/", StringComparison.Ordinal);

    /// <summary>Institutions' children win their coins with a result; the others ask for them.</summary>
    int GiveWithResult(Request request, int asked) => IsInstitution(request) ? Give(Caller(request), asked) : Math.Max(0, asked);

    static JsonNode CoinsRefused(string message, Account account)
    {
        JsonObject answer = Answers.Refusal(1, message);
        answer["total_currency_count"] = account.Coins;
        return answer;
    }

    /// <summary>
    /// The total is read after the coins are given, so it includes them. Outside institutions the
    /// integral is only echoed and the total stays as it was.
    /// </summary>
    JsonNode TakeResult(Request request, string material)
    {
        Account account = Caller(request);
        int place = KeepResult(request, material);
        int integral = GiveWithResult(request, request.Number("integral"));
        return Answers.Success(new JsonObject
        {
            ["integral"] = integral,
            ["total_integral_count"] = account.Coins,
            ["has_integral"] = integral > 0,
            ["instrument_type"] = 0,
            ["medal_url"] = "",
            ["medal_stat"] = false,
            ["ranking"] = place,
            ["has_coupon"] = false,
            ["result_tip_video"] = "",
            ["result_tip_content"] = "",
        });
    }

    /// <returns>Its place among those of the others; 0, which is none, without points.</returns>
    int KeepResult(Request request, string material)
    {
        // A result is kept even without points; only its place is then 0. With two better ones by
        // others, the place is 3.
        int uid = Caller(request).Uid, score = request.Number("score");
        store.Results.Add(new(uid, material, store.Clock(), request.Fields));
        return score <= 0 ? 0 : 1 + store.CountBetter(material, uid, score);
    }

    JsonNode CompleteLesson(Request request, string lesson)
    {
        Account account = Caller(request);
        // An institution's child who is in no class reports the end without a word.
        bool isEnd = request["is_last"] == "1" || request["class_id"] != "" || IsInstitution(request) && request["intercection_id"] == "";
        // An item of a combined lesson names the whole.
        if (request["intercection_id"] is { Length: > 0 } whole && whole != lesson) account.CompletedLessons.Add(lesson);
        // Only an end is looked at, and Add returns false for a lesson completed before, so a
        // repeat wins nothing. An item of a combined lesson was added just above and wins nothing
        // either; the award comes when the whole is reported.
        bool isFirst = isEnd && account.CompletedLessons.Add(lesson);
        int integral = GiveWithResult(request, isFirst ? LargestAward : 0);
        return Answers.Success(new JsonObject
        {
            ["lesson_id"] = int.TryParse(lesson, out int id) ? id : 0,
            ["has_integral"] = integral > 0,
            ["integral"] = integral,
            ["total_integral_count"] = account.Coins,
            ["result_tip_video"] = "",
            ["result_tip_content"] = "",
        });
    }

    /// <summary>The lesson as its file gives it, with what this account has reached in it.</summary>
    JsonNode Lesson(Request request, string id)
    {
        // This is a fresh tree, so the marks set below stay in this one answer. Without a lesson
        // file, a general answer to the call is tried before the refusal.
        JsonNode answer = answers.Read("lessons/" + id);
        if (answer == null) return answers.Find(request.Call) ?? Answers.Refusal(404, "没有这个课程");
        if (answer["data"] is not JsonObject lesson) return answer;
        Account account = Caller(request);
        var completed = account.CompletedLessons;
        if (completed.Contains(id)) lesson["study_status"] = "completed";
        foreach (JsonNode item in ItemsOf(answer))
        {
            if (completed.Contains(id) || completed.Contains($"{item["id"]}")) item["study_status"] = "completed";
            // Without a stored practice, or when the file no longer has it, nothing matches and
            // the item keeps the practice its file names.
            string next = account.NextPractices.GetValueOrDefault($"{item["id"]}");
            if (PracticesOf(item).FirstOrDefault(practice => $"{practice["id"]}" == next) is { } reached)
                item["practice_material_id"] = reached["id"].DeepClone();
        }
        return answer;
    }

    /// <summary>
    /// A missing or differently shaped part counts as an empty list, so callers can loop without
    /// checks.
    /// </summary>
    static JsonArray ItemsOf(JsonNode answer) => answer?["data"]?["knowledge_set"] as JsonArray ?? [];
    static JsonArray PracticesOf(JsonNode item) => item?["practice_materials"] as JsonArray ?? [];

    /// <summary>
    /// After a practice at the end of a combined lesson's item comes the next one of that item, also when the child leaves in between.
    /// </summary>
    JsonNode NextPractice(Request request)
    {
        JsonNode answer = answers.Read(request.Call), data = answer["data"];
        data["ranking"] = KeepResult(request, request["material_id"]);
        List<JsonNode> items = [.. ItemsOf(answers.Read("lessons/" + request["intersection_id"]))];
        // An unknown lesson gives index -1, for which ElementAtOrDefault yields null and
        // PracticesOf an empty list, so there is no next practice.
        int index = items.FindIndex(item => $"{item["id"]}" == request["lesson_id"]);
        // Of practices 11, 12 and 13, the one after 12 is 13; after 13, or after an id not in the
        // list, there is none.
        JsonNode next = PracticesOf(items.ElementAtOrDefault(index))
            .SkipWhile(practice => $"{practice["id"]}" != request["material_id"]).Skip(1).FirstOrDefault();
        var nextPractices = Caller(request).NextPractices;
        // Removed first, so that finishing the last practice leaves no old entry behind and Lesson
        // shows the item's own start again.
        nextPractices.Remove(request["lesson_id"]);
        if (next == null) return answer;
        nextPractices[request["lesson_id"]] = $"{next["id"]}";
        (data["has_next"], data["next_index"]) = (true, index);
        (data["next_practice"], data["next_practice_id"]) = (next.DeepClone(), next["id"].DeepClone());
        return answer;
    }
}
