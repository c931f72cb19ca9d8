/*
 * Drives the sample service over real HTTP and checks its answers, what it remembers and what it
 * refuses. Each test has a folder and a LocalService of its own; disposing the service and making
 * a new one on the same folder acts as a restart. SignIn puts the service key, uid and token into
 * the client's default headers, so later calls of Get and Post are made as that user. Most answers
 * carry their result in an error field, while refusals of foreign pages, of large bodies and of
 * hidden files show in the HTTP status.
 */
using System.Net;
using System.Net.Http.Headers;
using System.Text.Json.Nodes;
using SampleService;
using Xunit;

namespace Tests.Web;

public sealed class SampleServiceTests : IDisposable
{
    readonly string folder = Directory.CreateTempSubdirectory("service").FullName;
    // However busy the machine is, a refusal comes before the body is sent.
    readonly HttpClient http = new(new SocketsHttpHandler { Expect100ContinueTimeout = TimeSpan.FromMinutes(1) });
    /// <summary>
    /// Not readonly, because tests replace it to act as a restart. Whoever replaces it disposes the
    /// old one first.
    /// </summary>
    LocalService service;

    public SampleServiceTests() => service = new LocalService(folder);

    public void Dispose()
    {
        http.Dispose();
        // Closed before the folder is deleted, since its database and uploads lie there.
        service.Dispose();
        Directory.Delete(folder, true);
    }

    /// <summary>
    /// Each row is a list of calls parted by spaces, so a query in it must not contain one.
    /// </summary>
    [Theory]
    [InlineData("asset_boudle_info?platform=1 advertising/open_screen/get?isopen=1 user/update location")]
    [InlineData("students/play_score/44 students/complete_lesson/7 students/study_time students/update_class_data "
        + "students/practice_score students/practice_score_new")]
    [InlineData("new_question/submit/ new_question/sing_submit/ new_question/detail/ new_question/sing_detail "
        + "mini/upload_data/ courses/basic_literacy/ exam/user_score/")]
    [InlineData("currency/get_quillo_currency_info score/guide score/playresult score/play_result score/get_rank "
        + "score/score_button_official favor/click/ challenge/work")]
    [InlineData("play_score get_feedback set_feedback data_statistics question/get_material/?question_ids=1 "
        + "mock/get_mock/?mock_id=1 game_material/ materials/ lessons/lesson_file_size")]
    [InlineData("students/play_score_upload_token product/create product/index product/get product/save upload/token "
        + "upload/record uploads/log_tokens?key_list=[\"a\"] app/app_up_log app/point")]
    public async Task Every_call_of_the_program_has_an_answer(string calls)
    {
        await SignIn();
        foreach (string call in calls.Split(' '))
        {
            // The same call has to work by GET in edition v1 and by POST without fields in v9.
            JsonNode read = await Get("v1/" + call), posted = await Post("v9/" + call);
            Assert.True((int)read["error"] == 0 && (int)posted["error"] == 0, call + " " + read);
        }
    }

    [Fact]
    public async Task A_second_login_ends_the_first_and_coins_survive_a_restart()
    {
        Assert.Equal(1, (int)(await Post("v1/user/login", ("phone", "1"), ("code", "wrong")))["error"]);
        // The code is right this time, but the service_key header is missing until SignIn sets it.
        Assert.Equal(1, (int)(await Post("v1/user/login", ("phone", "1"), ("code", "1234")))["error"]);
        await SignIn();
        const string award = "v1/currency/add_quillo_currency?currency_count=2&material_id=5&scene_sign=1";
        // The answers are lost on the way; the second question of a game wins coins of its own.
        foreach (string id in (string[])["first", "second"])
        {
            // The key names one award. A repeat under the same key must give the stored answer and
            // no new coins.
            SetHeader("Idempotency-Key", id);
            service.Faults.Next("add_quillo_currency", Fault.Cut);
            // Get throws when the connection breaks, but the service has already counted the
            // coins.
            await Assert.ThrowsAnyAsync<HttpRequestException>(() => Get(award));
        }
        // Still sent under the key "second". Two awards of 2 make 4; without the stored answer
        // this repeat would make it 6.
        Assert.Equal(4, (int)(await Get(award))["data"]["total_currency_count"]);
        // Otherwise the later calls would carry the key too.
        http.DefaultRequestHeaders.Remove("Idempotency-Key");

        service.Dispose();
        // The disk is away for the first call.
        string database = folder + "/service.db";
        File.Move(database, database + ".away");
        // A folder under the name of the database keeps the service from opening or creating the
        // file.
        Directory.CreateDirectory(database);
        service = new LocalService(folder);
        // The body is not compared, but the call must still be answered with a success status and
        // JSON while the disk is away.
        await Get("v1/currency/get_quillo_currency_info");
        // Deletes an empty folder only, so it would also fail if something had been written into
        // it.
        Directory.Delete(database);
        File.Move(database + ".away", database);
        await Get("v1/currency/get_quillo_currency_info");
        // The 4 coins are back, so the failed first opening neither replaced the old data nor
        // stuck in memory.
        Assert.Equal(4, (int)(await Get("v1/currency/get_quillo_currency_info"))["data"]["total_currency_count"]);

        // Taken from the client's headers before the next SignIn overwrites it.
        string first = http.DefaultRequestHeaders.GetValues("token").Single();
        await SignIn();
        Assert.Equal(0, (int)(await Get("v1/user/check_login"))["error"]);
        SetHeader("token", first);
        // The newer login has made the first token worthless, although it survived the restart.
        Assert.Equal(40001, (int)(await Get("v1/user/check_login"))["error"]);
        // Tokens and login codes were sent in the calls above, so this proves that the journal
        // leaves them out.
        Assert.DoesNotContain(service.Journal.Entries, e => e.Headers.ContainsKey("token") || e.Fields.ContainsKey("code"));
    }

    /// <summary>
    /// One scenario for both editions: under v9 the 3 points sent are paid out as coins, under v1
    /// they are only echoed.
    /// </summary>
    [Theory, InlineData("v1/", 0), InlineData("v9/", 3)]
    public async Task In_an_institution_coins_come_with_the_result_and_a_lesson_ends_without_a_word(string edition, int coins)
    {
        await SignIn();
        JsonNode answer = (await Post(edition + "students/play_score/5", ("integral", "3")))["data"];
        Assert.Equal((3, coins), ((int)answer["integral"], (int)answer["total_integral_count"]));
        // Without points.
        Assert.Equal(0, (int)answer["ranking"]);
        // The first result had no score and so no place; this one has 80 and is first.
        answer = await Post(edition + "students/practice_score_new", ("material_id", "5"), ("score", "80"));
        Assert.Equal(1, (int)answer["data"]["ranking"]);
        // The second result carried no integral, so the total stays at what the first one brought.
        Assert.Equal(coins, (int)(await Get(edition + "currency/get_quillo_currency_info"))["data"]["total_currency_count"]);
        Assert.Equal(coins > 0, (bool)(await Post(edition + "students/complete_lesson/7"))["data"]["has_integral"]);
    }

    [Fact]
    public async Task A_run_has_its_place_in_the_ranking_which_keeps_the_best_one()
    {
        await SignIn();
        // A score of 0 gets no place, shown as 0. It comes last in the list, so it would spoil the
        // ranking if the latest run counted instead of the best.
        foreach ((string call, int score, string level, int place) in new[]
            { ("play_result", 900, "C+", 27), ("playresult", 1700, "B", 2), ("playresult", 0, "F", 0) })
        {
            JsonNode answer = await Post("v1/score/" + call, ("mid", "guitar"), ("score", $"{score}"), ("level", level));
            Assert.Equal(place, (int)answer["data"]["totrank"]);
        }
        // The ranking is read after a restart, so the best run must have been saved.
        service.Dispose();
        service = new LocalService(folder);
        // No run of ukulele was sent, which must give zeros and not an error.
        foreach ((string song, int best, int place) in new[] { ("guitar", 1700, 2), ("ukulele", 0, 0) })
        {
            JsonNode ranking = (await Get("v1/score/get_rank?score_id=" + song))["data"];
            Assert.Equal((best, place), ((int)ranking["my_score"], (int)ranking["my_rank"]));
            // Without a place there is no own row, and the index below would be -1.
            if (place == 0) continue;
            // Places count from 1 and the list from 0, so place 2 is at index 1. Its level is the
            // B of the best run, not the F of the last.
            JsonNode own = ranking["rank"][place - 1];
            Assert.Equal((best, "B"), ((int)own["score"], (string)own["plevel"]));
        }
    }

    [Theory]
    [InlineData("")]
    [InlineData("D9D505F920A163D70000000000000000000000000000020000001000")] // the program ended while it wrote the first pages
    public async Task What_an_earlier_version_remembered_is_taken_over(string journal)
    {
        // The service made by the constructor has to let go of the folder before files are laid
        // into it.
        service.Dispose();
        string database = folder + "/service.db", earlier = folder + "/service.json";
        // Each section is checked by one call below. Phone 1 is account 1001, which owns work 7;
        // the result of 90 belongs to another user, 1002.
        File.WriteAllText(earlier, """
            {
              "Accounts": { "1001": { "Uid": 1001, "Phone": "1", "Coins": 4 } },
              "Results": [{ "Uid": 1002, "Material": "5", "Time": "2026-09-01T10:00:00+08:00", "Fields": { "score": "90" } }],
              "UploadTokens": { "sheet": "token" },
              "Recordings": [{ "Uid": 1001, "Key": "film", "Name": "小星星" }],
              "Works": { "1001/7": { "creation_data": { "tune": "mine" } } },
              "Taken": { "first": { "error": 0, "data": { "total_currency_count": 4 } } }
            }
            """);
        if (journal != "")
        {
            File.WriteAllBytes(database, new byte[8192]);
            // The bytes are padded to 512. Together with the blank database they form the state
            // after a broken first write, and the take-over must still succeed.
            File.WriteAllBytes(database + "-journal", [.. Convert.FromHexString(journal), .. new byte[484]]);
        }
        service = new LocalService(folder);
        await SignIn();
        // The 90 that was taken over is better than 80, so this result comes second.
        Assert.Equal(2, (int)(await Post("v1/students/play_score/5", ("score", "80")))["data"]["ranking"]);
        Assert.Equal("mine", (string)(await Get("v1/product/get?creation_id=7"))["data"]["creation_data"]["tune"]);
        // Accepted because the key "sheet" was taken over together with its token.
        Assert.Equal(0, (int)(await Upload("sheet", "token"))["error"]);
        // The earlier data names the recording film, and its file has to lie in the upload folder
        // under that key.
        File.WriteAllBytes(folder + "/uploads/film", [0, 0, 0, 8, .. "ftyp"u8]);
        Assert.Equal("小星星", (string)(await Get("v1/product/index"))["data"][0]["source_name"]);
        SetHeader("Idempotency-Key", "first");
        // The call names no coins at all; the 4 comes from the answer stored under the key
        // "first".
        Assert.Equal(4, (int)(await Get("v1/currency/add_quillo_currency"))["data"]["total_currency_count"]);
        // Once taken over, the earlier file is gone and cannot be read in again at a later start.
        Assert.False(File.Exists(earlier));
    }

    [Fact]
    public async Task Strangers_and_foreign_pages_get_no_upload_and_no_work()
    {
        // No uid or token has been sent yet, so each call is turned away as not logged in.
        foreach (string call in (string[])["upload/token", "upload_material", "uploads/log_tokens", "product/get", "product/save"])
            Assert.Equal(40001, (int)(await Post("v1/" + call))["error"]);
        await SignIn();
        await Post("v1/product/save", ("creation_id", "7"), ("creation_data", """{"tune":"mine"}"""));
        Assert.Equal("mine", (string)(await Get("v1/product/get?creation_id=7"))["data"]["creation_data"]["tune"]);

        // The service_key header from SignIn is still set, so this login succeeds for a second
        // account.
        JsonNode other = (await Post("v1/user/login", ("phone", "another"), ("code", "1234")))["data"];
        SetHeader("uid", other["uid"].ToString());
        SetHeader("token", (string)other["token"]);
        // The other user gets an empty document for the same creation_id, not the first user's
        // work and not an error.
        Assert.Null((await Get("v1/product/get?creation_id=7"))["data"]["creation_data"]["tune"]);

        Directory.CreateDirectory(service.Store.UploadFolder + "/logs");
        // Both files are on disk, but only the one directly in the upload folder is handed out.
        foreach ((string name, HttpStatusCode status) in new[] { ("film", HttpStatusCode.OK), ("logs/page.html", HttpStatusCode.NotFound) })
        {
            File.WriteAllText(Path.Combine(service.Store.UploadFolder, name), "x");
            Assert.Equal(status, (await http.GetAsync($"{service.Address}/uploads/{name}")).StatusCode);
        }

        // Each header alone marks a request as coming from elsewhere. The login itself would be
        // valid, so the 403 must come from the header.
        foreach ((string header, string value) in new[] { ("Origin", "https://elsewhere.example"), ("Host", "elsewhere.example"),
            ("Sec-Fetch-Site", "cross-site") })
        {
            SetHeader(header, value);
            Assert.Equal(HttpStatusCode.Forbidden, (await http.GetAsync(service.Address + "/v1/user/login?phone=1&code=1234")).StatusCode);
            // Removed again, so that the next round tests its own header alone.
            http.DefaultRequestHeaders.Remove(header);
        }
    }

    /// <summary>
    /// The depths 60 and 61 lie on either side of the limit: up to it creation_data comes back as
    /// JSON, beyond it as plain text.
    /// </summary>
    [Theory]
    [InlineData(60, true)]
    [InlineData(61, false)] // deeper than a file of JSON may be
    [InlineData(5000, false)]
    public async Task A_deep_document_keeps_the_service_remembering(int depth, bool isDocument)
    {
        await SignIn();
        // Depth 2 would give {"a":{"a":1}}.
        string document = string.Concat(Enumerable.Repeat("{\"a\":", depth)) + "1" + new string('}', depth);
        await Post("v1/product/save", ("creation_id", "7"), ("creation_data", document));
        // The coins are awarded after the deep document was saved, so they would be lost if it
        // kept the service from saving.
        await Get("v1/currency/add_quillo_currency?currency_count=4&material_id=5&scene_sign=1");
        service.Dispose();
        service = new LocalService(folder);
        Assert.Equal(4, (int)(await Get("v1/currency/get_quillo_currency_info"))["data"]["total_currency_count"]);
        JsonNode kept = (await Get("v1/product/get?creation_id=7"))["data"]["creation_data"];
        // A document is compared by its JSON text. Otherwise the value is one JSON string that
        // holds the text unchanged.
        Assert.Equal(document, isDocument ? kept.ToJsonString() : (string)kept);
    }

    [Fact]
    public async Task An_upload_that_would_fill_the_disk_is_refused_before_it_is_sent()
    {
        // The body is empty and just claims 600 MiB, so nothing of that size is made or sent.
        var film = new ByteArrayContent([]) { Headers = { ContentLength = 600L << 20 } };
        using HttpRequestMessage upload =
            new(HttpMethod.Post, service.Address + "/storage") { Content = film, Headers = { ExpectContinue = true } };
        Assert.Equal(HttpStatusCode.RequestEntityTooLarge, (await http.SendAsync(upload)).StatusCode);
    }

    [Fact]
    public async Task Only_a_file_may_be_as_large_as_a_film()
    {
        // 17 MiB, as each letter takes one byte in both kinds of body.
        string text = new('a', 17 << 20);
        // The multipart field has no file name, so it counts as text and must be refused like the
        // plain form.
        HttpContent[] bodies = [new StringContent(text, null, "application/x-www-form-urlencoded"),
            new MultipartFormDataContent { { new StringContent(text), "name" } }];
        foreach (HttpContent body in bodies)
            Assert.Equal(HttpStatusCode.RequestEntityTooLarge,
                (await http.PostAsync(service.Address + "/v1/product/save", body)).StatusCode);
    }

    async Task SignIn()
    {
        // Goes first, as a login without the key is refused. The key is read from the current
        // service, which a test may have replaced.
        SetHeader("service_key", service.Key);
        JsonNode user = (await Post("v1/user/login", ("phone", "1"), ("code", "1234")))["data"];
        SetHeader("uid", user["uid"].ToString());
        SetHeader("token", (string)user["token"]);
    }

    /// <summary>
    /// Default headers go with every later request. Add alone would put a second value beside the
    /// old one, so the old one is removed first.
    /// </summary>
    void SetHeader(string name, string value)
    {
        http.DefaultRequestHeaders.Remove(name);
        http.DefaultRequestHeaders.Add(name, value);
    }

    /// <summary>
    /// Throws on a status that is no success, which the test with cut answers relies on.
    /// </summary>
    async Task<JsonNode> Get(string call) => JsonNode.Parse(await http.GetStringAsync($"{service.Address}/{call}"));

    /// <summary>
    /// Unlike Get it does not look at the status: the body is parsed whatever it is, so it must be
    /// JSON.
    /// </summary>
    async Task<JsonNode> Post(string call, params (string Name, string Value)[] fields)
    {
        var form = new FormUrlEncodedContent(fields.Select(f => KeyValuePair.Create(f.Name, f.Value)));
        return JsonNode.Parse(await (await http.PostAsync($"{service.Address}/{call}", form)).Content.ReadAsStringAsync());
    }

    async Task<JsonNode> Upload(string key, string token)
    {
        // The content holds a line break and two dashes, the way a multipart boundary begins, and
        // must not be taken for the end of the file.
        var file = new ByteArrayContent("abc\r\n--x"u8.ToArray()) { Headers = { ContentType = new MediaTypeHeaderValue("video/mp4") } };
        var form = new MultipartFormDataContent
        {
            { new StringContent(key), "key" },
            { new StringContent(token), "token" },
            { file, "file", "a.mp4" },
        };
        return JsonNode.Parse(await (await http.PostAsync(service.Address + "/storage", form)).Content.ReadAsStringAsync());
    }
}
