/*
 * Follows the app from its launch to the menu, against a sample service that can be told to fail.
 * Faults.Next decides how the service answers a given request before the app is launched or a
 * button is tapped; the test then waits for the text on the screen, taps the way out and checks
 * that the menu comes. Restart begins a new run on the same data folder, which shows what is
 * remembered: the account, the guest's choice and the downloaded content. The last tests leave the
 * menu for a game or lesson and compare it after the return.
 */
using CSAppScripts;
using CSUtils;
using SampleService;
using StageEngine;
using StgComm;
using StgUtils;
using Xunit;

namespace Tests.App;

[Collection("stage")]
public class StartTests
{
    [Fact]
    public void From_an_empty_folder_a_child_gets_to_the_menu_and_signs_in()
    {
        using AppRun app = new();
        app.ToMenu();
        Assert.Equal("MainUIScene", CSceneManager.GetCurrentScene().Name);
        Assert.True(AppRun.Shows("先玩一玩"));

        app.Tap("登录");
        Assert.True(AppRun.Shows("请输入手机号"));
        // The first round has a wrong code; the phone number stays in its field, so further down
        // the code is the only thing replaced.
        foreach ((string field, string text) in new[] { ("Phone", "13900000001"), ("Code", "9999") })
            SceneObject.Find(field).Get<InputField>().Value = text;
        Assert.False(AppRun.Shows("请输入手机号"));
        app.Tap("登录");
        app.WaitFor("验证码不对");
        // This answer has an error but no message to show, so the screen falls back on the general
        // TryLater text.
        app.Service.Faults.Next("user/login", Fault.Body("""{"error":1}"""));
        app.Tap("登录");
        app.WaitFor(APIRequest.TryLater);
        SceneObject.Find("Code").Get<InputField>().Value = "1234";
        app.Tap("登录");
        app.World.Until(() => UserHelper.Instance.isLogin);
        app.Frames(5);
        Assert.False(AppRun.Shows("先玩一玩"));

        // The next start knows who is there, and reads no content again.
        app.Restart();
        app.ToMenu();
        Assert.True(UserHelper.Instance.isLogin);
        Assert.False(AppRun.Shows("先玩一玩"));
        Assert.DoesNotContain(app.Errors, e => e.StartsWith("Exception"));
    }

    [Fact]
    public void The_first_screen_may_come_again_without_doubling_what_it_switched_on()
    {
        using AppRun app = new();
        app.ToMenu();
        app.Launch();
        app.Frames(60);
        // Single asks for exactly one matching line, so a second launch that switched the features
        // on again would fail here.
        Assert.Single(app.World.Log, line => line.Contains("添加手势触摸事件") && line.Contains("上传log文件"));
    }

    [Fact]
    public void A_guest_is_asked_once_and_gets_the_trial_account_also_when_the_service_answers_late()
    {
        using AppRun app = new();
        app.ToMenu();
        // The trial account's sign-in fails until Clear. The guest still gets in, and after the
        // restart is neither asked again nor signed in.
        app.Service.Faults.Next("user/login", Fault.Status(500), -1);
        app.Tap("先玩一玩");
        app.Frames(30);
        Assert.False(AppRun.Shows("先玩一玩") || UserHelper.Instance.isLogin);
        app.Restart();
        app.ToMenu().Frames(30);
        Assert.False(AppRun.Shows("先玩一玩") || UserHelper.Instance.isLogin);

        app.Service.Faults.Clear();
        // Opening a scene makes the app try the trial sign-in again, now that the service answers.
        CSceneManager.Open("MetronomeScene");
        app.World.Until(() => CSceneManager.GetCurrentScene().Name == "MetronomeScene" && UserHelper.Instance.isLogin);
        app.Frames(5);
        CSceneManager.BackScene();
        app.Frames(5);

        // Who leaves that account is asked again.
        app.Tap("Account");
        app.Tap("退出");
        app.Frames(30);
        Assert.True(AppRun.Shows("先玩一玩") && !UserHelper.Instance.isLogin);

        // It takes nobody's place who signs in meanwhile.
        app.Service.Faults.Next("user/login", Fault.Status(500), -1);
        app.Tap("先玩一玩");
        // The failed trial attempt has to be over first, or it would mix with the sign-in that
        // follows.
        app.World.Until(() => !SignIn.IsOnItsWay);
        app.Tap("Account");
        foreach ((string field, string text) in new[] { ("Phone", "13900000001"), ("Code", "1234") })
            SceneObject.Find(field).Get<InputField>().Value = text;
        app.Service.Faults.Clear();
        // Hold leaves the user's own sign-in unanswered while the event below gives the trial
        // sign-in a chance to step in. Clear then lets the held answer go, and the phone number
        // shows whose account won.
        app.Service.Faults.Next("user/login", Fault.Hold);
        app.Tap("登录");
        CEventManager.Instance.Send("RefreshLoginStatus");
        app.Service.Faults.Clear();
        app.World.Until(() => UserHelper.Instance.isLogin);
        Assert.Equal("13900000001", UserHelper.Instance.TELPHONE);
    }

    /// <summary>
    /// A row holds the answer to the first request, the text the screen must show and the button
    /// that leads on. "drop" cuts the connection, while the other rows are sent as the body. An
    /// answer with error 0 but no data counts as a fault too, and the last row offers a newer
    /// version that may be closed.
    /// </summary>
    public static TheoryData<string, string, string> Faults => new()
    {
        // A new installation may still be asking for the network.
        { "drop", "正在加载中", "确定" },
        { "drop", "正在加载中", "取消" },
        { "<html>", "请点击重新下载", "再试一次" },
        { """{"error":0}""", "请点击重新下载", "再试一次" },
        { """{"error":"Log in first","data":{"has_new_version":true}}""", "请点击重新下载", "再试一次" },
        { """{"error":0,"data":{"has_new_version":true,"new_version_code":"9.9"}}""", "最新版本9.9", "m_closeButton" },
    };

    /// <summary>Whatever the first answer is, the screen says so and one tap goes on.</summary>
    [Theory]
    [MemberData(nameof(Faults))]
    public void Every_fault_of_the_start_has_a_way_on(string answer, string says, string button)
    {
        using AppRun app = new();
        app.Service.Faults.Next("asset_boudle_info",
            answer switch { "drop" => Fault.Drop, "500" => Fault.Status(500), _ => Fault.Body(answer) });
        app.Launch();
        app.WaitFor(says);
        app.Tap(button);
        // The slider shows that the start has moved on, so the retry button must be gone by then.
        app.World.Until(() => SceneObject.Find("Slider") != null);
        Assert.False(AppRun.Shows("再试一次"));
        app.WaitFor("小游戏");
    }

    [Fact]
    public void An_empty_answer_is_told_and_can_be_asked_for_again()
    {
        using AppRun app = new();
        // An empty body needs two taps: one closes the error message, the other asks again.
        app.Service.Faults.Next("asset_boudle_info", Fault.Body(""));
        app.Launch();
        app.WaitFor("错误");
        app.Tap("确定");
        app.Tap("再试一次");
        app.WaitFor("小游戏");
    }

    [Fact]
    public void A_compulsory_version_can_only_be_fetched()
    {
        using AppRun app = new();
        string opened = null;
        Platform.AddressOpener = url => opened = url;
        // The button's call goes through the host: PageHost passes the address of openAppMarket to
        // Platform.OpenAddress, and that reaches the AddressOpener set above.
        NativeBridgeHelper.Host = new PageHost();
        app.Service.Faults.Next(
            "asset_boudle_info",
            Fault.Body(
                """{"error":0,"data":{"force_update":true,"new_version_code":"9.9","android_download_url":"https://example.org/new"}}"""));
        app.Launch();
        app.WaitFor("最新版本9.9");
        // Without a close button the download is the one way on, unlike the optional version in
        // Faults.
        Assert.Null(SceneObject.Find("m_closeButton"));
        app.Tap("去更新");
        Assert.Equal("https://example.org/new", opened);
    }

    /// <summary>
    /// A host that knows a single method and answers others with null.
    /// </summary>
    sealed class PageHost : IHost
    {
        public object Call(string method, object[] arguments)
        {
            if (method == "openAppMarket") Platform.OpenAddress((string)arguments[0]);
            return null;
        }
    }

    [Fact]
    public void Without_any_service_one_can_still_go_in()
    {
        using AppRun app = new();
        app.Service.Faults.Next("asset_boudle_info", Fault.Drop, -1);
        app.Launch();
        app.WaitFor("正在加载中");
        app.Tap("确定");
        app.WaitFor("直接进入");
        app.Tap("m_closeBtn");
        // Somebody who was asked once more, and goes in before the answer.
        SceneObject.FindComponent<AppScripts.AppLaunchScene>().UpdateABAssets(false);
        SceneObject.FindComponent<AppScripts.AppLaunchScene>().repair();
        app.WaitFor("小游戏");
        // Gives late answers of the two requests time to arrive; none of their messages may appear
        // over the menu.
        app.Frames(30);
        Assert.False(AppRun.Shows("请检查网络") || AppRun.Shows("正在加载中"));
    }

    /// <summary>
    /// The first run fills the data folder, then one bundle is deleted. Reaching the menu again is
    /// the whole check, as ToMenu must get there with the file gone.
    /// </summary>
    [Theory]
    [InlineData("lua.ab")]
    [InlineData("main.ab")]
    public void A_missing_bundle_is_brought_again(string bundle)
    {
        using AppRun app = new();
        app.ToMenu();
        app.Restart();
        File.Delete(Platform.DataFolder + "/AssetBundles/" + bundle);
        app.ToMenu();
    }

    [Fact]
    public void Broken_scripts_offer_to_renew_the_content()
    {
        using AppRun app = new();
        app.ToMenu();
        app.Restart();
        string scripts = Platform.DataFolder + "/AssetBundles/lua.ab";
        // Of the right size, or the start would mend it unasked.
        File.WriteAllBytes(scripts, new byte[new FileInfo(scripts).Length]);
        app.Launch();
        app.WaitFor("lua.ab");
        app.Tap("确定");
        app.WaitFor("菜单打不开了");
        app.Tap("好的");
        app.WaitFor("小游戏");
    }

    [Fact]
    public void A_game_gives_the_menu_back_as_it_was()
    {
        using AppRun app = new();
        app.ToMenu();
        app.Tap("先玩一玩");
        Assert.True(ScreenResolution.isPortrait);
        app.Tap(GameCatalog.All[0].Name);
        app.World.Until(() => CSceneManager.GetCurrentScene().Name == "HomeWorkScene");
        Assert.False(ScreenResolution.isPortrait);
        app.Frames(30);
        CSceneManager.BackScene();
        app.Frames(5);
        // Compares scene and orientation together: the game turned the screen to landscape, and
        // going back must undo that.
        Assert.Equal(("MainUIScene", true), (CSceneManager.GetCurrentScene().Name, ScreenResolution.isPortrait));
        app.Tap("全部");
        Assert.True(AppRun.Shows("课程"));
        // Who cannot read yet finds a card by its picture.
        (Sprite Picture, string Name)[] cards = [.. SceneObject.FindComponents<Image>()
            .Where(image => image.Object.Name == "Picture" && image.Transform.Parent.Object.Name is "GameCard(Clone)" or "ToolCard(Clone)")
            .Select(image => (image.Sprite, image.Transform.Parent.Object.getChildByName("Name").Get<Text>().Value))
            .Distinct()];
        Assert.True(cards.Length > 100);
        // Equal pairs were merged before, so a card that is listed twice counts once. Two names
        // left under one picture mean that two different cards look the same.
        Assert.All(cards.GroupBy(card => card.Picture), same => Assert.Single(same));
        Assert.DoesNotContain(app.Errors, e => e.StartsWith("Exception"));
    }

    [Fact]
    public void The_open_list_shows_a_lesson_that_was_just_learned_as_done()
    {
        using AppRun app = new();
        app.ToMenu();
        app.Tap("先玩一玩");
        app.Tap("全部");
        LessonEntry lesson = LessonCatalog.All[1];
        Assert.False(IsDone(lesson));
        app.Tap(lesson.Name);
        app.World.Until(() => CSceneManager.GetCurrentScene().Name != "MainUIScene");
        // The lesson is marked while its scene is open, so the list has to notice the change on
        // return.
        LessonCatalog.MarkLearned(lesson.Id);
        app.Frames(30);
        CSceneManager.BackScene();
        app.Frames(5);
        Assert.True(IsDone(lesson));
        // Turning the screen lays the list out anew, and the mark must survive that as well.
        ScreenResolution.setOrientation(!ScreenResolution.isPortrait);
        app.Frames(5);
        Assert.True(IsDone(lesson));
    }

    /// <summary>
    /// Finds the card by the name it shows. Single throws if no card or more than one has that
    /// name, so the list must be open when this is called.
    /// </summary>
    static bool IsDone(LessonEntry lesson) => SceneObject.FindComponents<Transform>()
        .Single(card => card.Object.Name == "GameCard(Clone)" && card.Object.getChildByName("Name").Get<Text>().Value == lesson.Name)
        .Object.getChildByName("Done").Active;
}
