/*
 * Tests the web client against a local service that can be told to fail: plain calls, results that
 * are kept and sent again, logins, downloads and uploads. A test queues faults by a piece of the
 * address, makes its call, runs frames until the outcome is there, and then compares the service's
 * journal and store with what the caller was told. Restart plays a new start of the program on the
 * same data folder, and SignIn sets the account whose kept calls may go out. Where the moment of
 * each byte matters, SlowServer takes the place of the service and Frames that of world.Until.
 * Clocks put into WebCall.Clock let timeouts pass without real waiting.
 */
using CSAdapter;
using CSAppScripts;
using CSUtils;
using SampleService;
using StageEngine;
using StgComm;
using StgUtils;
using Tests.Media;
using Xunit;

namespace Tests.Web;

/// <summary>
/// Tests in one xUnit collection do not run side by side. These need that, as they change static
/// state such as WebCall.Clock, CommParameter and the signed-in user.
/// </summary>
[Collection("stage")]
public sealed class WebClientTests : IDisposable
{
    /// <summary>
    /// xUnit makes a new instance for each test and each row of a theory, so each gets its own
    /// world, and Dispose takes it down.
    /// </summary>
    readonly AppWorld world = new();
    LocalService Service => world.Service;

    public void Dispose() => world.Dispose();

    /// <summary>
    /// Each row holds a name, the fault, how many requests it meets, whether the call succeeds, its
    /// text and the number of requests the service sees. A count of -1 keeps the fault up, and
    /// three refusals make four requests. A null text is not compared. An answer that arrives
    /// counts as success even if it is empty, broken or reports an error.
    /// </summary>
    public static readonly TheoryData<string, Fault, int, bool, string, int> Endings = new()
    {
        { "fine", null, 0, true, "\"error\":0", 1 },
        { "refused for a while", Fault.Status(500, "no"), 3, true, "\"error\":0", 4 },
        { "broken for good", Fault.Status(500, "{\"error\":7}"), -1, false, "{\"error\":7}", 6 },
        { "missing", Fault.Status(404), -1, false, "", 6 },
        { "hung up", Fault.Drop, -1, false, null, 6 },
        { "cut off in the middle", Fault.Cut, -1, false, null, 6 },
        { "too slow", Fault.Hold, -1, false, "Timed Out!", 6 },
        { "empty", Fault.Body(""), 1, true, "", 1 },
        { "no JSON", Fault.Body("{\"error\":"), 1, true, "{\"error\":", 1 },
        { "escaped text", Fault.Body(@"\u4f60"), 1, true, "你", 1 },
        { "a list", Fault.Body("[\"\\u4f60\"]\n"), 1, true, "[\"\\u4f60\"]\n", 1 },
        { "a lost login", Fault.Body("{\"error\":40001,\"msg\":\"m\"}"), 1, true, "{\"error\":40001,\"msg\":\"m\"}", 1 },
        { "stopped", null, -2, false, null, 0 },
    };

    [Theory]
    [MemberData(nameof(Endings))]
    public void Whatever_the_service_does_a_call_ends_once_with_its_outcome(string name,
        Fault fault, int times, bool isSuccess, string text, int attempts)
    {
        if (fault != null) Service.Faults.Next("study_time", fault, times);
        // -2 is this test's own sign for a service that is gone before the call, which is why no
        // request is expected in the journal.
        if (times == -2) Service.Dispose();
        var ends = new List<(bool, string)>();
        if (fault == Fault.Hold) WebCall.Clock = new ClockOfTheService(Service.Journal);
        APIRequest request = APIRequest.Create().SetTimeOut(15, 10);
        request.Send(APIRequest.kHttpMethodPOST, "students/study_time", new() { ["a"] = "1", ["b"] = null },
            (_, ok, answer) => ends.Add((ok, answer)));
        world.Until(() => ends.Count > 0);
        // A second callback would come in these frames, so Single is asked only after them.
        world.Stage.Steps(5);

        (bool wasSuccess, string wasText) = Assert.Single(ends);
        Assert.Equal(isSuccess, wasSuccess);
        // These two rows get the service's real answer, which holds more than the piece looked
        // for.
        if (name is "fine" or "refused for a while") Assert.Contains(text, wasText);
        else if (text != null) Assert.Equal(text, wasText);
        Assert.Equal(attempts, Service.Journal.For("study_time").Length);
    }

    [Fact]
    public void A_line_that_is_gone_for_a_moment_fails_no_call()
    {
        Service.Faults.Next("lessons", Fault.Drop, -1);
        bool? isAnswered = null;
        APIRequest.Create().Send(APIRequest.kHttpMethodGET, "lessons/1", null, (_, ok, _) => isAnswered = ok);
        double began = Time.Now;
        // The line stays down for 0.4 seconds of running time, long enough for a first try to
        // fail, and the call must still succeed once the faults are cleared.
        world.Until(() => Time.Now > began + 0.4f);
        Service.Faults.Clear();
        world.Until(() => isAnswered != null);
        Assert.True(isAnswered);
    }

    [Fact]
    public void A_call_that_keeps_its_answer_keeps_the_service_s_alone()
    {
        // Only the first request meets this page. It is passed on to the caller but must not be
        // kept, so the second call has to ask again.
        Service.Faults.Next("get_feedback", Fault.Body("<html>Welcome</html>"));
        List<string> told = [];
        for (int call = 1; call <= 3; call++)
        {
            APIRequest request = APIRequest.Create();
            request.isOptimizeRepeatHttpReq = true;
            request.Send(APIRequest.kHttpMethodGET, "get_feedback", null, (_, _, text) => told.Add(text));
            world.Until(() => told.Count == call);
        }
        Assert.Contains("\"error\"", told[1]);
        // The third call gets the second one's text while the journal stays at two requests, so it
        // was answered from what had been kept.
        Assert.Equal((told[1], 2), (told[2], Service.Journal.For("get_feedback").Length));
    }

    [Fact]
    public void A_service_that_was_too_slow_is_given_longer_the_next_time()
    {
        Service.Faults.Next("lessons", Fault.Hold, -1);
        var clock = new ClockOfTheService(Service.Journal);
        WebCall.Clock = clock;
        bool isOver = false;
        APIRequest.Create().SetTimeOut(10, 10).SetFailRepeatReqCount(3)
            .Send(APIRequest.kHttpMethodGET, "lessons/1", null, (_, _, _) => isOver = true);
        world.Until(() => isOver);
        // The first try waits the 10 seconds that were set and the one after a timeout 15. A
        // further timeout does not lengthen the wait again.
        Assert.Equal([10, 15, 15], clock.Waits);
    }

    [Fact]
    public void A_result_that_found_no_service_arrives_in_a_later_run()
    {
        // Kept calls lie in a folder named after the phone number, so somebody has to be signed in
        // before a result can be kept for them.
        SignIn();
        Service.Faults.Next("play_score", Fault.Drop, -1);
        bool isOver = false;
        APIRequest.Create()
            .SetFailReUpload(true)
            .Send(
                APIRequest.kHttpMethodPOST,
                "students/play_score/5",
                new() { ["result_data"] = "a\nb〓c" },
                (_, ok, _) => isOver = !ok);
        // Waiting for exactly eight requests fixes the starting point: the ninth then belongs to
        // the next run and the tenth to the one after it.
        world.Until(() => isOver && Service.Journal.For("play_score").Length == 8);

        // Still refused, now by the service itself.
        Restart();
        Service.Faults.Clear();
        Service.Faults.Next("play_score", Fault.Body("{\"error\":3}"));
        // The service has now answered, but with an error, and that must not remove the kept
        // result. Otherwise the tenth request below would never come.
        world.Until(() => Service.Journal.For("play_score").Length == 9);
        world.Stage.Steps(3);

        Restart();
        world.Until(() => Service.Journal.For("play_score").Length == 10);
        JournalEntry sent = Service.Journal.For("play_score")[^1];
        // The result was posted but is sent again as a GET. Its value holds a line break and 〓,
        // both of which also divide the fields in the kept file, so it must come back unharmed.
        Assert.Equal(("GET", "a\nb〓c"), (sent.Method, sent["result_data"]));
        world.Until(() => Directory.GetFiles(world.Folder + "/data/_CourseFailReUpload/13800000000").Length == 0);
    }

    [Fact]
    public void A_result_made_without_a_network_arrives_in_a_later_run()
    {
        SignIn();
        CommParameter.baseURL = "http://host.example/v1/";
        // Nothing here sets the network or the address back. The restart has to do so, or the
        // service would never see the result.
        Platform.Network = NetworkKind.None;
        bool? wasSuccess = null;
        APIRequest.Create().SetFailReUpload(true).Send(
            APIRequest.kHttpMethodPOST, "students/play_score/5", new() { ["score"] = "7" }, (_, ok, _) => wasSuccess = ok);
        world.Until(() => wasSuccess == false);
        // The program ended while it wrote this one.
        File.WriteAllText(world.Folder + "/data/_CourseFailReUpload/13800000000/a_post.txt.1~", "students/play_score/5\nscore〓");

        Restart();
        // The half-written file, whose name ends in ~, must neither be sent nor keep the count
        // above zero.
        world.Until(() => Service.Journal.For("play_score").Length > 0 && Outbox.Count == 0);
        Assert.Equal("7", Assert.Single(Service.Journal.For("play_score"))["score"]);
    }

    [Fact]
    public void What_was_posted_with_a_picture_arrives_in_a_later_run_as_it_was_meant()
    {
        SignIn();
        string picture = world.Folder + "/cover.png";
        File.WriteAllText(picture, "the cover");
        Service.Faults.Next("upload_material", Fault.Drop, -1);
        // The disk takes the picture, and the call itself only later.
        string own = world.Folder + "/data/_CourseFailReUpload/13800000000", obstacle = own + "/cover_post.txt";
        // A folder with the name of the file meant for the call makes that write fail, while the
        // copy of the picture beside it succeeds.
        Directory.CreateDirectory(obstacle);
        Outbox.Send(APIRequest.kHttpMethodPOST, "upload_material", new() { ["type"] = "7" }, id: "cover", picture: picture);
        Directory.Delete(obstacle);
        // The next score is drawn into the same file.
        File.WriteAllText(picture, "another");
        // File.Exists is false for a folder, so this waits until the call itself has been written
        // on a later try.
        world.Until(() => File.Exists(obstacle));

        Restart();
        Service.Faults.Clear();
        // Requests of the first run are dropped from the journal, so that Single below speaks of
        // the later run alone.
        Service.Journal.Clear();
        world.Until(() => Outbox.Count == 0);
        JournalEntry sent = Assert.Single(Service.Journal.For("upload_material"));
        Assert.Equal(("POST", "7"), (sent.Method, sent["type"]));
        // The picture's file has held other text since the call, so the upload must come from a
        // copy made when the call was sent.
        Assert.Equal("the cover", File.ReadAllText(Assert.Single(Directory.GetFiles(Service.Store.UploadFolder))));
        Assert.Empty(Directory.GetFiles(own));
    }

    [Fact]
    public void A_claim_for_coins_outlives_the_program_and_the_login()
    {
        SignIn();
        // The sum runs over all accounts, so a coin that went to the wrong child or was paid twice
        // shows as well. Claims of 1, 2, 3, 4 and 5 must add up to 15, each counted once.
        int Coins() => Service.Store.Accounts.Sum(account => account.Coins);
        int before = Coins();
        void Claim(string coins) => IntegralDataHandle._CurrencyRequest(new() { ["currency_count"] = coins }, (_, _) => { });

        // The program ends while it still tries.
        Service.Faults.Next("add_quillo_currency", Fault.Drop, -1);
        Claim("1");
        world.Until(() => Service.Journal.For("add_quillo_currency").Length > 0);
        Restart();
        Service.Faults.Clear();
        world.Until(() => Coins() == before + 1 && Outbox.Count == 0);

        // The account was signed in elsewhere.
        Service.Faults.Next("add_quillo_currency", Fault.Body("{\"error\":40001}"));
        Claim("2");
        // The answer 40001 ends the login but not the claim: it waits in the outbox until the same
        // child signs in again.
        world.Until(() => Outbox.Count == 1);
        SignIn();
        world.Until(() => Coins() == before + 3 && Outbox.Count == 0);

        // While nobody is signed in, and under another child's login, it would count for nobody or that one.
        UserHelper.Instance.LoseLogin();
        Claim("3");
        world.Until(() => Outbox.Count == 1);
        SignIn();
        Service.Faults.Next("add_quillo_currency", Fault.Hold);
        Claim("4");
        SignIn("13900000000");
        // Taken while claim 4 is still held back by the service. Once the fault is cleared, the
        // sum must not move as long as the other child is signed in.
        int withOther = Coins();
        Service.Faults.Clear();
        world.Stage.Steps(20);
        Assert.Equal(withOther, Coins());
        SignIn();
        // Claim 3 was made with nobody signed in and claim 4 was cut short by another login. Both
        // arrive now: 1 + 2 + 3 + 4 = 10.
        world.Until(() => Coins() == before + 10 && Outbox.Count == 0);

        // Nor is homework handed in for the child who has signed in since, or for nobody.
        foreach (Action leave in (Action[])[() => SignIn("13900000000"), UserHelper.Instance.LogOut, UserHelper.Instance.LoseLogin])
        {
            Service.Journal.Clear();
            bool? isAccepted = null;
            Service.Faults.Next("job_submit", Fault.Hold);
            UploadChain.SubmitJob("film", "5", "1", (isTaken, _, _) => isAccepted = isTaken);
            // The login may change only after the request has reached the service, or there would
            // be nothing on its way to test.
            WaitForCall("job_submit");
            leave();
            Service.Faults.Clear();
            world.Until(() => isAccepted != null);
            // Whichever way the child left, the caller gets its end and homework is not sent a
            // second time.
            Assert.Single(Service.Journal.For("job_submit"));
            SignIn();
        }

        // The page of some network is no answer.
        Service.Faults.Next("add_quillo_currency", Fault.Body("<html>"));
        Claim("5");
        world.Until(() => Coins() == before + 15 && Outbox.Count == 0);

        // Nor is the word of a busy service one. Only one that tells the child's coins has looked at them.
        Service.Faults.Next("add_quillo_currency", Fault.Body("""{"error":1,"msg":"服务器忙"}"""));
        Claim("1");
        world.Until(() => Coins() == before + 16 && Outbox.Count == 0);
        // The total may stand at the top or under data. In both places it makes the refusal final:
        // the claim leaves the outbox and the coins stay at 16 above the start.
        foreach (string total in (string[])["\"total_currency_count\":16", "\"data\":{\"total_currency_count\":16}"])
        {
            Service.Faults.Next("add_quillo_currency", Fault.Body("{\"error\":1,\"msg\":\"已达上限\"," + total + "}"));
            Claim("1");
            world.Stage.Steps(20);
            Assert.Equal((before + 16, 0), (Coins(), Outbox.Count));
        }

        Claim("1");
        world.Until(() => Coins() == before + 17);
        world.Until(() => Directory.GetFiles(world.Folder + "/data/_CourseFailReUpload/13800000000").Length == 0);
    }

    /// <summary>Without a frame, which would wait for the answer too.</summary>
    void WaitForCall(string path) => Assert.True(SpinWait.SpinUntil(() => Service.Journal.For(path).Length > 0, 20_000));

    [Fact]
    public void A_result_whose_child_loses_its_login_meanwhile_waits_for_it()
    {
        SignIn();
        Service.Faults.Next("play_score", Fault.Hold);
        Outbox.Send(APIRequest.kHttpMethodPOST, "students/play_score/5", new() { ["score"] = "1" });
        WaitForCall("play_score");
        // The result is at the service, held back, when its login goes. It must not be stored
        // then, and must be once the child is back.
        UserHelper.Instance.LoseLogin();
        Service.Faults.Clear();
        world.Stage.Steps(20);
        Assert.Empty(Service.Store.Results);
        SignIn();
        world.Until(() => Outbox.Count == 0);
        Assert.Equal(UserHelper.Instance.uid, Assert.Single(Service.Store.Results).Uid);
    }

    /// <summary>
    /// Each row holds a name, a fault and how many requests it meets. The names steer the test: "no
    /// room on the disk" blocks the folder, and those starting with "refused" or "taken" change
    /// what is expected. Renaming a row can therefore change its meaning.
    /// </summary>
    public static readonly TheoryData<string, Fault, int> Troubles = new()
    {
        { "refused", Fault.Body("{\"error\":1,\"msg\":\"busy\"}"), 1 },
        { "refused in other words", Fault.Body("{\"errorcode\":1}"), 1 },
        { "refused as challenges are", Fault.Body("{\"result\":0,\"message\":\"busy\"}"), 1 },
        { "words that are not the service's", Fault.Body("{\"msg\":\"busy\"}"), 1 },
        { "an error in words", Fault.Body("{\"error\":\"Log in first\"}"), 1 },
        { "no error, but not in the service's way", Fault.Body("{\"error\":false,\"url\":\"http://login\"}"), 1 },
        { "no room on the disk", Fault.Status(500), 2 },
        { "a hotel's page", Fault.Body("<html>Welcome</html>"), 1 },
        { "taken, but the answer is lost", Fault.Cut, 3 },
        { "out of order", Fault.Status(500), 2 },
        { "gone", Fault.Drop, 5 },
    };

    [Theory]
    [MemberData(nameof(Troubles))]
    public void Whatever_comes_between_each_result_counts_once_and_for_its_own_child(string trouble, Fault fault, int times)
    {
        SignIn();
        string kept = world.Folder + "/data/_CourseFailReUpload";
        bool isDiskFull = trouble == "no room on the disk";
        // A file where the folder should be keeps anything from being written beneath it, until it
        // is deleted further down.
        if (isDiskFull) File.WriteAllText(kept, "");
        Service.Faults.Next("play_score", fault, times);
        var told = new List<string>();
        foreach (string score in (string[])["1", "2", "3"])
            Outbox.Send(
                APIRequest.kHttpMethodPOST, "students/play_score/5", new() { ["score"] = score },
                (_, isSuccess, _) => told.Add(score + isSuccess));
        world.Until(() => told.Count == 3);
        // Read before the logins change, because the count covers only the child who is signed in:
        // for the other child it is 0 below.
        bool isLeft = Outbox.Count > 0;
        // Whoever asked hears of an answer only when the service has given one.
        Assert.Equal(trouble.StartsWith("refused"), told.Contains("1True"));
        if (isDiskFull) File.Delete(kept);

        // Another child sits down, then the first comes back.
        SignIn("13900000000");
        Assert.Equal(0, Outbox.Count);
        SignIn();
        for (int call = 0; call < 5 && Outbox.Count > 0; call++)
        {
            // Each round lets a little over a minute pass, makes an unrelated call and settles the
            // work in the background, which gives waiting results time to go out. Five rounds must
            // be enough.
            world.Stage.Run(61);
            bool isAnswered = false;
            APIRequest.Create().Send(APIRequest.kHttpMethodGET, "user/check_login", null, (_, _, _) => isAnswered = true);
            world.Until(() => isAnswered);
            world.Stage.Steps(3);
            BackgroundWork.Settle();
            world.Stage.Steps(3);
        }
        // Something has to be waiting after the trouble, or the row would test nothing. The
        // exception is a lost answer, where the service may have stored the result already.
        Assert.Equal((true, 0), (isLeft || trouble.StartsWith("taken"), Outbox.Count));
        Result[] results = [.. Service.Store.Results];
        // Compared in sorted order, this proves that each score was stored exactly once, even if
        // it had to be sent several times.
        Assert.Equal(["1", "2", "3"], results.Select(result => result.Fields["score"]).Order());
        Assert.Single(results.Select(result => result.Uid).Distinct());
        // A refused result is sent again after those that followed it, so the order is checked
        // only for the other rows.
        if (!trouble.StartsWith("refused")) Assert.Equal(["1", "2", "3"], results.Select(result => result.Fields["score"]));
        Assert.Empty(Directory.GetFiles(kept + "/13800000000"));
    }

    void Play(string material, string score, APIRequest.APIResponseCallback answered = null) =>
        Outbox.Send(APIRequest.kHttpMethodPOST, "students/play_score/" + material, new() { ["score"] = score }, answered);

    [Fact]
    public void However_long_the_line_was_down_results_arrive_in_their_order()
    {
        SignIn();
        // The service's addresses all lie under v1/, so this one fault cuts off every call.
        Service.Faults.Next("v1/", Fault.Drop, -1);
        string[] scores = ["1", "2", "3", "4", "5"];
        foreach (string score in scores)
        {
            Play("5", score);
            // Half a minute between two results gives them different ages and numbers of failed
            // tries. A delay kept for each result alone could then let a later one overtake.
            for (int second = 0; second < 30; second++)
            {
                world.Stage.Run(1);
                BackgroundWork.Settle();
            }
        }
        Service.Faults.Clear();
        world.Until(() => Outbox.Count == 0);
        Assert.Equal(scores, Service.Store.Results.Select(result => result.Fields["score"]));
    }

    [Fact]
    public void A_login_that_was_lost_changes_nothing_in_the_order_of_the_results()
    {
        SignIn();
        Service.Faults.Next("play_score", Fault.Body("""{"error":40001}"""));
        Play("5", "1");
        // The first result has met the lost login before the second is made, so one waits for a
        // login and the other is sent without any.
        world.Until(() => UserHelper.Instance.LostLogin != null);
        Play("5", "2");
        Service.Faults.Next("play_score", Fault.Drop, -1);
        SignIn();
        // The line is down at first.
        for (int frame = 0; frame < 20; frame++)
        {
            // Twenty frames with the line still down let both results fail after the login. Their
            // order must outlast that too.
            BackgroundWork.Settle();
            world.Stage.Step();
        }
        Service.Faults.Clear();
        world.Until(() => Outbox.Count == 0);
        Assert.Equal(["1", "2"], Service.Store.Results.Select(result => result.Fields["score"]));
    }

    [Fact]
    public void Calls_that_alone_never_get_through_hold_up_no_other_for_long()
    {
        CommParameterAdapter.Init();
        ApplicationData.Instance.appType = Appersion.StandardEdition;
        SignIn();
        // The material is part of the address, so only results for material 6 fail, and they fail
        // forever. Those for material 5 have a free way.
        Service.Faults.Next("play_score/6", Fault.Status(500), -1);
        foreach (string score in (string[])["1", "2", "3"]) Play("6", score);
        Play("5", "4");
        // The wider limit leaves time for the three hopeless results to be tried before the fourth
        // gets past them.
        world.Until(() => Service.Store.Results.Count == 1, 60 * 240);
        bool? isTaken = null;
        Play("5", "5", (_, isSuccess, _) => isTaken = isSuccess);
        // The fifth result is sent while the hopeless ones still wait, and its caller must hear of
        // success itself and not merely that it comes later.
        world.Until(() => isTaken != null);
        Assert.True(isTaken);
        Assert.Equal(["4", "5"], Service.Store.Results.Select(result => result.Fields["score"]));

        // Only the standard edition asks whether a login still stands.
        ApplicationData.Instance.appType = Appersion.InstitutionEdition;
        Service.Journal.Clear();
        Play("6", "6");
        // Four failed tries are awaited first, so that a check of the login would have had its
        // occasion. None may be in the journal.
        world.Until(() => Service.Journal.For("play_score/6").Count(entry => entry["score"] == "6") == 4);
        world.Stage.Steps(5);
        BackgroundWork.Settle();
        Assert.Empty(Service.Journal.For("check_login"));
    }

    [Fact]
    public void What_the_service_refuses_for_good_is_sent_ever_more_rarely()
    {
        SignIn();
        Service.Faults.Next("play_score", Fault.Body("{\"error\":1}"), -1);
        Outbox.Send(APIRequest.kHttpMethodPOST, "students/play_score/5", []);
        for (int minute = 0; minute < 30; minute++)
        {
            world.Stage.Run(60);
            BackgroundWork.Settle();
        }
        // One try a minute would make thirty requests. At most eight means that the pauses grow,
        // and at least five that it is not given up.
        Assert.InRange(Service.Journal.For("play_score").Length, 5, 8);
        Assert.Equal(1, Outbox.Count);
    }

    [Fact]
    public void Whoever_waits_for_a_silent_service_soon_hears_that_the_result_comes_later()
    {
        SignIn();
        // This clock moves only when told to, and nobody moves it here, so no timeout of the call
        // itself can end the wait. Only the manager's own patience can.
        WebCall.Clock = new ClockByHand();
        using var server = new SlowServer();
        (string service, CommParameter.baseURL) = (CommParameter.baseURL, server.Address + "/v1/");
        List<bool> told = [];
        GameDataUnUploadManager.Post("students/play_score/5", new() { ["score"] = "7" }, (_, isSuccess, _) => told.Add(isSuccess));
        using (server.Accept())
        {
            // One second before the limit nobody has been told anything. The two seconds after it
            // cross the limit and bring the single false.
            world.Stage.Run(GameDataUnUploadManager.Patience - 1);
            Assert.Empty(told);
            world.Stage.Run(2);
            Assert.Equal([false], told);
            // The real address is back before the silent connection closes, so the next try goes
            // to the service.
            CommParameter.baseURL = service;
        }
        world.Until(() => Outbox.Count == 0);
        // The result has arrived in the meantime, but whoever was told false is not called a
        // second time.
        Assert.Equal([false], told);
        Assert.Equal("7", Assert.Single(Service.Store.Results).Fields["score"]);
    }

    [Fact]
    public void A_lost_login_logs_out_and_secrets_stay_in()
    {
        var events = new List<object>();
        // The name and its parameters go flat into one list, so an event with two parameters makes
        // three entries.
        CommParameter.onEventManager_Send = (name, parameters) => events.AddRange([name, .. parameters]);
        SignIn();
        string token = UserHelper.Instance.TOKEN;
        Assert.Equal("13800000000", UserHelper.Instance.TELPHONE);

        // The answer repeats the token on purpose: whatever writes answers to the log or the disk
        // would give it away below.
        Service.Faults.Next("check_login",
            Fault.Body("{\"error\":40001,\"msg\":\"elsewhere\",\"data\":{\"token\":\"" + token + "\"}}"), 2);
        bool? wasSuccess = null;
        void Ask() => APIRequest.Create().Send(APIRequest.kHttpMethodGET, "user/check_login", null, (_, ok, _) => wasSuccess = ok);
        // A guest has asked, and signs in before the answer.
        UserData login = UserHelper.Instance.myUserData;
        UserHelper.Instance.LogOut();
        Ask();
        // No frame has run since Ask, so the login is in place before the guest's answer is
        // handled. That answer must not end it.
        UserHelper.Instance.SetLoginData(login, false);
        world.Until(() => wasSuccess != null);
        Assert.True(UserHelper.Instance.isLogin);
        events.Clear();

        wasSuccess = null;
        Ask();
        world.Until(() => wasSuccess != null);
        Assert.True(wasSuccess);
        Assert.Equal(["RefreshLoginStatus", "elsewhere", 40001], events);
        // The uid and the phone number of the login are gone, while the saved number stays.
        Assert.Equal((0, "", "13800000000"), (UserHelper.Instance.uid, UserHelper.Instance.TELPHONE, UserHelper.Instance.getSavedPhone));

        // Writes the preferences out, so that the search below covers them as well.
        Preferences.Save();
        foreach (string file in Directory.GetFiles(world.Folder + "/data", "*", SearchOption.AllDirectories))
            Assert.DoesNotContain(token, File.ReadAllText(file));
        // The token may stand in no line at all, the phone number in none that also holds phone=,
        // since && binds before ||.
        Assert.DoesNotContain(world.Log, line => line.Contains(token) || line.Contains("13800000000") && line.Contains("phone="));
        CommParameter.onEventManager_Send = null;
    }

    [Fact]
    public void Only_the_service_learns_who_is_logged_in()
    {
        SignIn();
        using var other = new LocalService(world.Folder + "/other");
        // The service itself sends this call on to another host, so the headers meant for the
        // service must fall away on the redirect.
        Service.Faults.Next("away", new Fault(FaultKind.Reply, Reply.Redirect(other.Address + "/v1/students/study_time")));
        int ended = 0;
        foreach (string address in new[] { "students/study_time", "away", other.Address + "/v1/app/point" })
            APIRequest.Create().Send(APIRequest.kHttpMethodGET, address, null, (_, _, _) => ended++);
        world.Until(() => ended == 3);
        Assert.Contains(Service.Journal.For("study_time"), e => e.Headers.ContainsKey("uid") && e.Headers.ContainsKey("device-id"));
        // One request came by the redirect and one by its full address, so the check below looks
        // at both ways.
        Assert.Equal(2, other.Journal.Entries.Length);
        Assert.DoesNotContain(other.Journal.Entries, e => e.Headers.ContainsKey("uid") || e.Headers.ContainsKey("device-id"));
    }

    [Fact]
    public void A_download_is_there_whole_or_not_at_all()
    {
        Directory.CreateDirectory(world.Folder + "/files");
        File.WriteAllBytes(world.Folder + "/files/a.mp4", new byte[300_000]);
        Service.AddFolder("files", world.Folder + "/files");
        string target = world.Folder + "/data/x/a.mp4";

        // The failures come first and the good download last, all to the same target. A leftover
        // of a broken attempt would show in the next round.
        foreach (Fault fault in new[] { Fault.Status(404, "no page"), Fault.Cut, Fault.Drop, null })
        {
            if (fault != null) Service.Faults.Next("a.mp4", fault);
            bool? wasSuccess = null;
            float progress = 0;
            APIRequest.Create().DownloadFile(Service.Address + "/files/a.mp4", target,
                (_, p) => progress = p, (_, ok, _, _) => wasSuccess = ok);
            world.Until(() => wasSuccess != null);
            Assert.Equal(fault == null, wasSuccess);
            // The whole folder is compared, so a partial file under any other name fails the test
            // too. The folder need not exist after a failure.
            Assert.Equal(fault == null ? [target] : [],
                Directory.Exists(world.Folder + "/data/x") ? Directory.GetFiles(world.Folder + "/data/x") : []);
            if (fault == null) Assert.Equal(1, progress);
        }
        int size = 0;
        APIRequest.Create().ReqContentSize(Service.Address + "/files/a.mp4", (_, _, s) => size = s);
        world.Until(() => size != 0);
        Assert.Equal(300_000, size);
    }

    [Theory]
    [InlineData(10, true)]
    [InlineData(16, false)]
    public void A_slow_download_may_take_its_time_but_not_fall_silent(int pause, bool isWhole)
    {
        using var server = new SlowServer();
        var clock = new ClockByHand();
        WebCall.Clock = clock;
        int steps = 0;
        bool? wasSuccess = null;
        string target = world.Folder + "/data/a.mp4";
        APIRequest.Create().SetTimeOut(15, 30)
            .DownloadFile(server.Address + "/a.mp4", target, (_, _) => steps++, (_, ok, _, _) => wasSuccess = ok);

        using SlowServer.Peer peer = server.Accept();
        peer.Promise(4);
        // Four bytes with 10 seconds after each take 40 seconds in all, longer than either
        // timeout, and still succeed. A single silence of 16 seconds goes past the 15 allowed and
        // fails.
        for (int sent = 0; sent < (isWhole ? 4 : 1); sent++)
        {
            peer.Send([1]);
            // The clock may move only once the byte has been counted. Otherwise the pause would
            // fall before it and the silence would look longer than it was.
            Frames(() => steps > sent);
            clock.Pass(pause);
        }
        Frames(() => wasSuccess != null);
        Assert.Equal((isWhole, isWhole), (wasSuccess, File.Exists(target)));
    }

    /// <param name="silence">Seconds without a word, in place of a break that is heard of.</param>
    [Theory]
    [InlineData("206 Partial Content", 1, 0, true)]
    [InlineData("206 Partial Content", 1, 8, true)]
    [InlineData("206 Partial Content", 2, 0, false)]
    [InlineData("200 OK", 2, 0, false)]
    [InlineData("", 1, 15, false)]
    public void A_download_goes_on_where_its_line_broke_if_the_file_is_still_the_same(string status, int version, int silence, bool isWhole)
    {
        const int Size = 200_000, Came = 150_000;
        var clock = new ClockByHand();
        // With a silence the first connection stays open and the clock is moved by hand: after 8
        // seconds the client must ask for the rest on a new line, after 15 it must give up.
        WebCall.Clock = silence > 0 ? clock : new ClockWithoutPauses();
        using var server = new SlowServer();
        bool? wasSuccess = null;
        float came = 0;
        string target = world.Folder + "/data/a.mp4";
        APIRequest.Create().DownloadFile(server.Address + "/a.mp4", target, (_, share) => came = share, (_, ok, _, _) => wasSuccess = ok);
        using SlowServer.Peer first = server.Accept();
        first.Promise(Size, header: "Accept-Ranges: bytes\r\nETag: \"1\"");
        first.Send(new byte[Came]);
        // Waits until three quarters, 150,000 of 200,000 bytes, have been counted. The range asked
        // for later starts exactly there.
        Frames(() => came >= (float)Came / Size);
        clock.Pass(silence);
        if (silence == 0)
        {
            first.Dispose();
            // The line is still bad, then the server busy.
            server.Accept().Dispose();
            using SlowServer.Peer busy = server.Accept();
            busy.Promise(0, "503 Service Unavailable");
        }
        if (status != "")
        {
            using SlowServer.Peer second = server.Accept();
            Assert.Contains($"Range: bytes={Came}-", second.Request);
            Assert.Contains("If-Range: \"1\"", second.Request);
            // The second answer covers bytes 150000 to 199999 of 200000. A 200 status, or another
            // ETag than the first one's, means that the parts do not belong together, and the
            // download must fail.
            string range = status.StartsWith("206") ? $"\r\nContent-Range: bytes {Came}-{Size - 1}/{Size}" : "";
            second.Promise(Size - Came, status, $"ETag: \"{version}\"{range}");
            second.Send([.. Enumerable.Repeat((byte)1, Size - Came)]);
        }
        Frames(() => wasSuccess != null);
        Assert.Equal((isWhole, isWhole), (wasSuccess, File.Exists(target)));
        // The first part is zeros and the second ones, so 50,000 ones in 200,000 bytes show that
        // the file was joined and not fetched anew.
        if (isWhole) Assert.Equal((Size, Size - Came), (File.ReadAllBytes(target).Length, File.ReadAllBytes(target).Count(b => b == 1)));
    }

    [Fact]
    public void A_slow_upload_may_take_its_time_and_tells_only_what_has_left()
    {
        // The film has 12,582,912 bytes and is taken in six shares of 2,097,152. Up to 1,048,576
        // may have left the client without having been taken yet.
        const int Size = 12 << 20, Share = Size / 6, MostOnTheWay = 1 << 20;
        using var server = new SlowServer();
        var clock = new ClockByHand();
        WebCall.Clock = clock;
        string film = world.Folder + "/film.mp4";
        File.WriteAllBytes(film, new byte[Size]);
        float sent = 0;
        bool? wasSuccess = null;
        var call = new WebCall("POST", server.Address) { Timeout = 15 };
        call.Files.Add(new("file", "film.mp4", "video/mp4", null) { Path = film, Sent = share => sent = share });
        call.Send(done => wasSuccess = done.IsSuccess);

        using SlowServer.Peer peer = server.Accept();
        // Five rounds of 10 seconds make 50, well over the timeout of 15, so only the silence
        // between two steps may count.
        for (int taken = Share; taken < Size; taken += Share)
        {
            float before = sent;
            peer.Take(Share);
            Frames(() => sent > before);
            // Progress may run ahead of what was taken only by what fits on the way. More would
            // mean that bytes were reported before they had left.
            Assert.InRange(sent * Size, 0, taken + MostOnTheWay);
            clock.Pass(10);
        }
        // The end of the body has room on the way.
        peer.Take(Share - (1 << 14));
        peer.Promise(1);
        peer.Send([1]);
        Frames(() => wasSuccess != null);
        Assert.True(wasSuccess);
    }

    [Fact]
    public void An_answer_without_end_does_not_fill_the_memory()
    {
        using var server = new SlowServer();
        bool? wasSuccess = null;
        APIRequest.Create().Quiet().Send(APIRequest.kHttpMethodGET, server.Address + "/endless", null, (_, ok, _) => wasSuccess = ok);
        using SlowServer.Peer peer = server.Accept();
        peer.Promise(int.MaxValue);
        // Sends a megabyte at a time without end, so only a client that closes the connection can
        // stop it.
        Task sending = Task.Run(() => { while (true) peer.Send(new byte[1 << 20]); });
        Frames(() => wasSuccess != null);
        Assert.False(wasSuccess);
        // The failed write surfaces as an AggregateException from Wait. If the client had kept the
        // line open, Wait would merely run out of time and the assert would fail.
        Assert.Throws<AggregateException>(() => sending.Wait(20_000));
    }

    [Fact]
    public void A_sound_that_is_wanted_again_while_it_comes_is_fetched_once_and_heard()
    {
        using var server = new SlowServer();
        MediaFiles.WriteTone(world.Folder + "/song.mp3", 0.3);
        byte[] song = File.ReadAllBytes(world.Folder + "/song.mp3");
        int heard = 0;
        for (int tap = 0; tap < 3; tap++)
        {
            AudioManager.Instance.OnMp3PlayCall = _ => heard++;
            AudioManager.Instance.PlayMp3(server.Address + "/song.mp3");
            // Ten frames pass between the taps while the server has not answered, so the second
            // and third come during the first transfer.
            world.Stage.Steps(10);
        }
        using SlowServer.Peer peer = server.Accept();
        peer.Promise(song.Length);
        peer.Send(song);
        Frames(() => heard > 0);
        Assert.Equal((1, false), (heard, server.IsAskedAgain));
    }

    [Fact]
    public void A_place_is_filled_by_one_transfer_at_a_time()
    {
        using var server = new SlowServer();
        string path = world.Folder + "/data/x/a.txt", a = server.Address + "/a/a.txt", b = server.Address + "/b/a.txt";
        var ends = new List<string>();
        WebCall Fetch(string name, string url) => WebStore.Fetch(url, path, (isHere, _) =>
        {
            ends.Add(name + isHere);
            // A callback that throws must not keep the others from being called, nor the next
            // transfer from starting.
            if (name == "a ") throw new InvalidOperationException("This one's screen is gone.");
        });
        WebCall first = Fetch("given up ", a);
        using (server.Accept())
        {
            Fetch("a ", a);
            Fetch("b ", b);
            Fetch("a again ", a);
            // Given up while the other three wait for the same place. It must not appear in ends,
            // and the rest must go on without it.
            first.Abort();
        }
        foreach (string url in (string[])[a, b])
        {
            using SlowServer.Peer peer = server.Accept();
            Assert.Contains(url[server.Address.Length..], peer.Request);
            // While the transfer from a runs, the one from b must not have started, as both write
            // to the same path.
            Assert.False(server.IsAskedAgain);
            peer.Promise(1);
            // The seventh character from the end of /a/a.txt is the folder's letter, so each file
            // holds the letter of its own address.
            peer.Send([(byte)url[^7]]);
            int before = ends.Count;
            Frames(() => ends.Count > before);
        }
        // The second request for a was made after the one for b but ends before it, because it
        // shares the transfer of the first.
        Assert.Equal(["a True", "a again True", "b True"], ends);
        Assert.Equal("b", File.ReadAllText(path));
        // The place now holds what came from b, and the store knows that: the same path no longer
        // counts as the file from a.
        Assert.Equal((false, true), (WebStore.Has(a, path), WebStore.Has(b, path)));
        string old = world.Folder + "/data/old.mp3";
        File.WriteAllText(old, "from an installation");
        File.SetLastWriteTimeUtc(old, DateTime.UtcNow.AddMinutes(1));
        // The order matters: the first question ties the file of unknown origin to a, and from
        // then on b is turned away.
        Assert.Equal((true, false, true), (WebStore.Has(a, old), WebStore.Has(b, old), WebStore.Has(a, old)));
        Restart();
        // The same answers after a restart show that the tie is kept on the disk.
        Assert.Equal((false, true), (WebStore.Has(b, old), WebStore.Has(a, old)));
        // The program's own files may change with each version.
        File.SetLastWriteTimeUtc(old, DateTime.UnixEpoch);
        Assert.False(WebStore.Has(a, old));
        Assert.Equal([path], Directory.GetFiles(world.Folder + "/data/x"));
    }

    /// <summary>Networks that want a login, and services that refuse, answer with status 200 all the same.</summary>
    [Theory]
    [InlineData("song.mp3", "<html>Welcome</html>", false)]
    [InlineData("song.mp3", "{\"error\":1,\"msg\":\"服务器忙\"}", false)]
    [InlineData("song.mp3", "{\"portal\":\"login\"}", false)]
    [InlineData("piece.bgt", "{\"error\":0,\"data\":{", false)]
    [InlineData("piece.bgt", "{\"portal\":\"login\"}", false)]
    [InlineData("film.mp4", "\uFEFF<?xml version=\"1.0\"?>\n<!-- wifi -->\n<!DOCTYPE html PUBLIC \"x\">", false)]
    [InlineData("words.srt", "<html>Welcome</html>", false)]
    [InlineData("words.srt", "1\n00:00:01,000 --> 00:00:02,000\n<i>la</i>", true)]
    [InlineData("star.svg", "<?xml version=\"1.0\"?><!DOCTYPE svg PUBLIC \"x\"><svg><title>star</title></svg>", true)]
    [InlineData("piece.bgt", "{\"format\":\"score\",\"title\":\"error\"}", true)]
    [InlineData("piece.bgt", "{\"title\":\"error\",\"format\":\"score\"}", true)]
    [InlineData("long.bgt", "{\"title\":\"…\",\"format\":\"score\"}", true)]
    [InlineData("view.xml", "<?xml version=\"1.0\"?><scene><text value=\"<html>\" /></scene>", true)]
    [InlineData("menu.lua", "local page = '<html>'", true)]
    [InlineData("answer.json", "{\"error\":0}", true)]
    [InlineData("moves.data", "{\"error\":1}", true)]
    [InlineData("anim.json?v=2", "{\"steps\":[]}", true)]
    [InlineData("share?id=5", "<html>Welcome</html>", true)]
    [InlineData("song.mp3?id=5", "<html>Welcome</html>", false)]
    [InlineData("help.html", "<html>Welcome</html>", true)]
    // A lesson keeps whatever has no ending as a film.
    [InlineData("film", "<html>Welcome</html>", false, "film.mp4")]
    [InlineData("moves?v=2", "{\"error\":1}", true, "moves.mp4")]
    [InlineData("help.html", "<html>Welcome</html>", true, "help.mp4")]
    public void A_page_in_place_of_a_file_is_not_kept(string name, string content, bool isFile, string keptAs = null)
    {
        // Scores may have long titles.
        content = content.Replace("…", new string('a', 2000));
        // Faults go by the address without its query. The long title of 2,000 letters puts format
        // far behind the beginning of the text, where a look at the first few characters would
        // miss it.
        Service.Faults.Next(name.Split('?')[0], Fault.Body(content));
        string url = Service.Address + "/files/" + name, path = world.Folder + "/data/" + (keptAs ?? name);
        bool? hasCome = null;
        WebStore.Fetch(url, path, (isHere, _) => hasCome = isHere);
        world.Until(() => hasCome != null);
        Assert.Equal((isFile, isFile), (hasCome, File.Exists(path)));

        // As an earlier version left it.
        File.WriteAllText(path, content);
        // Has not only says no to a page but also removes it. The pair is worked out from left to
        // right, so File.Exists sees the state after that.
        Assert.Equal((isFile, isFile), (WebStore.Has(url, path), File.Exists(path)));
    }

    [Fact]
    public void A_file_from_another_host_stays_until_the_new_one_has_come()
    {
        string path = world.Folder + "/data/a.json";
        CFile.WriteAllText(path, "old");
        Assert.True(WebStore.Has("http://elsewhere.example/files/a.json", path));
        Service.Faults.Next("a.json", Fault.Status(500));
        bool? hasCome = null;
        APIRequest.Create().DownloadFile(Service.Address + "/files/a.json", path, null, (_, isSuccess, _, _) => hasCome = isSuccess);
        world.Until(() => hasCome != null);
        // The failed download must leave the old text as it was, so the new file may replace it
        // only once it is complete.
        Assert.Equal((false, "old"), (hasCome, File.ReadAllText(path)));
    }

    /// <summary>Without waiting for what is on its way.</summary>
    void Frames(Func<bool> until) => Assert.True(SpinWait.SpinUntil(() =>
    {
        // Each check runs one frame and leaves calls on their way alone. world.Until would wait
        // for an answer that the test itself has yet to send.
        world.Stage.Step();
        return until();
    }, 30_000), "It never happened.");

    [Fact]
    public void An_update_that_breaks_off_counts_each_byte_once()
    {
        Directory.CreateDirectory(world.Folder + "/files");
        File.WriteAllBytes(world.Folder + "/files/a.ab", new byte[300_000]);
        Service.AddFolder("files", world.Folder + "/files");
        Service.Faults.Next("a.ab", Fault.Cut, 2);
        long steps = 0, counted = 0;
        bool? wasSuccess = null;
        APIRequest.FileDownLoader(new DownFileData(Service.Address + "/files/a.ab", world.Folder + "/data/a.ab", 10, "a.ab")
        {
            onProgressEvent = (bytes, _, _) => (steps, counted) = (steps + 1, counted + bytes),
            onEndEvent = (ok, _) => wasSuccess = ok,
        });
        world.Until(() => wasSuccess != null);
        Assert.True(wasSuccess);
        Assert.True(steps > 1, "Nothing came of the broken attempts.");
        // The bytes of two cut attempts were counted as well, so they must have been taken back or
        // built upon. The sum is the size of the file, not more.
        Assert.Equal(300_000, counted);
    }

    [Theory]
    [InlineData("https://host.example/a/b.mp3", "lesson_data/a/b.mp3")]
    [InlineData("\"https://host.example/a/b.mp3\"", "lesson_data/a/b.mp3")]
    [InlineData("https://host.example/../../b.mp3", null)]
    [InlineData("https://host.example/a/..%2f..%2fb.mp3", null)]
    [InlineData("https://host.example/a\\..\\..\\..\\b.mp3", null)]
    [InlineData("https://host.example//etc/passwd", "lesson_data/etc/passwd")]
    [InlineData("https://host.example/c:/b?x=1", null)]
    public void Addresses_from_outside_stay_in_their_folder(string url, string expected)
    {
        // Both ways of turning an address into a path are tested. Only the first is given the
        // address with its quotes still on.
        string lessons = CLessonUtil.URLtoLessonPath(url), copies = StgHttp.UrlToLocalPath(url.Trim('"'));
        Assert.True(SafePath.IsInside(world.Folder + "/data/lesson_data", lessons), lessons);
        Assert.True(SafePath.IsInside(world.Folder + "/data/url", copies), copies);
        // Where no path is expected, it is enough that the result stays inside the folder.
        if (expected != null) Assert.Equal(world.Folder + "/data/" + expected, lessons);
    }

    void Restart()
    {
        // The headers are set again after the start, and the native ones are reset last, once the
        // new callback is in place.
        world.Start();
        SetHeaders();
        APIRequest.resetNativeHeaders();
    }

    static void SetHeaders() => CommParameter.onSetRequestHeaders = call =>
    {
        // Read anew for each call, so a request carries the login that holds when it is made.
        call.Headers["uid"] = UserHelper.Instance.UID;
        call.Headers["token"] = UserHelper.Instance.TOKEN;
    };

    void SignIn(string phone = "13800000000")
    {
        SetHeaders();
        bool isIn = false;
        // The callback ignores whether the call succeeded and reads the answer straight away, so
        // the login must not be hit by a queued fault.
        APIRequest.Create().Send(APIRequest.kHttpMethodPOST, "user/login", new() { ["phone"] = phone, ["code"] = "1234" }, (_, _, text) =>
        {
            var data = JsonReading.Parse(text).At("data");
            UserHelper.Instance.SetLoginData(
                new UserData
                {
                    uid = data.Int("uid"),
                    token = data.Text("token"),
                    telphone = phone,
                    userdatajson = data.ToJsonString()
                },
                true);
            isIn = true;
        });
        world.Until(() => isIn);
        // Comes after the new login is set, so that the native headers are not left with the
        // previous one.
        APIRequest.resetNativeHeaders();
    }
}
