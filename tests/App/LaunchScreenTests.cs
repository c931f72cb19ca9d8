/*
 * Plays what can stand between starting the app and using it: adverts, changed terms, the first
 * consent, a login made elsewhere and a signed code module. A test mostly queues a made-up answer
 * with Service.Faults.Next, launches or restarts the app, and then taps and waits through AppRun.
 * The answer has to be queued before the call that asks for it. Restart keeps the files, so
 * sign-in, agreed terms and module files carry over from one start to the next within a test.
 */
using System.Security.Cryptography;
using CSAppScripts;
using CSUtils;
using SampleService;
using StageEngine;
using StgComm;
using StgUtils;
using Xunit;

namespace Tests.App;

[Collection("stage")]
public class LaunchScreenTests
{
    /// <summary>
    /// Ends in a comma, so whatever is joined to it must bring at least one more field to stay
    /// valid JSON.
    /// </summary>
    const string Notice = """ "update_notification_txt":"我们更新了<color=#FF8030>《用户协议》</color>。", """;

    /// <summary>
    /// Takes bare JSON fields without braces around them, and must run before the launch that asks
    /// for this answer.
    /// </summary>
    static void StartWith(AppRun app, string fields) =>
        app.Service.Faults.Next("asset_boudle_info", Fault.Body("""{"error":0,"data":{""" + Notice + fields + "}}"));

    /// <summary>
    /// Replaces the answer to the next advert call only; a later call gets the service's own
    /// advert, which is a film. In this raw string doubled braces insert a value and single ones
    /// are plain JSON.
    /// </summary>
    static void BringAdvert(AppRun app) => app.Service.Faults.Next("open_screen/get", Fault.Body($$"""
        {
          "error": 0,
          "data": {
            "_id": "welcome", "second": 3, "advertising_type": "image", "small_img_url": "{{app.Service.Address}}/adverts/band.png",
            "jump_type": 0, "jump_url": "{{app.Service.Address}}/pages/normal.html"
          }
        }
        """));

    /// <summary>
    /// On the first launch nobody is signed in yet, and no view is reported. The restart keeps the
    /// sign-in, so the second launch shows the advert and counts from 3.
    /// </summary>
    [Fact]
    public void The_advert_counts_down_for_a_signed_in_child_only()
    {
        using AppRun app = new();
        app.SignedIn();
        Assert.Single(app.Service.Journal.For("open_screen/get"));
        Assert.Empty(app.Service.Journal.For("app/point"));

        app.Restart();
        MadeHost host = new();
        BringAdvert(app);
        app.Launch();
        app.WaitFor("跳过 3");
        app.WaitFor("跳过 2");
        Assert.NotNull(SceneObject.Find("bg").Get<Image>().Sprite);
        // A tap runs frames of its own, so the countdown goes on behind the opened page, and 1 is
        // still to come afterwards.
        app.Tap("bg");
        Assert.Contains("/pages/normal.html", host.OpenedPage);
        app.WaitFor("跳过 1");
        // Long enough for the last count to run out, so the panel closes without a tap.
        app.Frames(65);
        Assert.False(StartAdvertPanel.instance.show);
        // Each report carries the advert's "_id" as ext, and the view comes before the click.
        Assert.Equal(["view welcome", "click welcome"], app.Service.Journal.For("v3/app/point").Select(e => $"{e["action"]} {e["ext"]}"));

        // Back from the page, one check asks nothing; the next brings the film.
        StartAdvertPanel.lastTime = 0;
        StartAdvertPanel.CheckStartAdver(false);
        app.Frames(5);
        Assert.False(StartAdvertPanel.instance.show);
        StartAdvertPanel.CheckStartAdver(false);
        app.WaitFor("跳过 3");
        Assert.True(SceneObject.Find("VideoItem").Get<MediaPlayer>().IsPlaying);
        app.Tap("跳过");
        Assert.False(StartAdvertPanel.instance.show);

        // A lost picture leaves its advert bare.
        StartAdvertPanel.lastTime = 0;
        app.Service.Faults.Next("open_screen/get", Fault.Body(
            """{"error":0,"data":{"second":9,"advertising_type":"image","small_img_url":"/lost.png"}}"""));
        StartAdvertPanel.CheckStartAdver(false);
        app.WaitFor("跳过 9");
        // An empty sprite shows that the picture of an earlier advert is not left standing either,
        // while the countdown from 9 runs all the same.
        Assert.Null(SceneObject.Find("bg").Get<Image>().Sprite);
    }

    [Fact]
    public void An_advert_turns_the_menu_back_and_never_lies_over_a_game()
    {
        using AppRun app = new();
        app.SignedIn();
        // Starts from a screen that is not portrait. The advert turns it to portrait, and skipping
        // has to turn it back.
        ScreenResolution.setOrientation(false);
        StartAdvertPanel.lastTime = 0;
        BringAdvert(app);
        StartAdvertPanel.CheckStartAdver(true);
        app.WaitFor("跳过 3");
        Assert.True(ScreenResolution.isPortrait);
        app.Tap("跳过");
        Assert.False(ScreenResolution.isPortrait);

        // A slow service answers when the child's game is already on its way.
        StartAdvertPanel.lastTime = 0;
        BringAdvert(app);
        StartAdvertPanel.CheckStartAdver(true);
        // Opened in the same frame as the check, before any step could bring the advert to the
        // screen.
        GameCatalog.Open(44);
        app.World.Until(() => CSceneManager.GetCurrentScene().Name == "HomeWorkScene");
        // Gives a late answer time to arrive; it may neither show the panel nor turn the game's
        // screen.
        app.Frames(30);
        Assert.False(StartAdvertPanel.instance.show || ScreenResolution.isPortrait);
    }

    /// <summary>
    /// In both rows one version is "2", and that is enough to bring the notice, even beside "soon",
    /// which is no number. Refusing closes it for this start only, whereas agreeing keeps it away
    /// on the next start with the same versions.
    /// </summary>
    [Theory]
    [InlineData(""" "privacy_policy":"2","service_agreement":"1" """, false)]
    [InlineData(""" "privacy_policy":"soon","service_agreement":"2" """, true)]
    public void Changed_terms_are_shown_until_they_are_agreed_to(string versions, bool isOnlyHidden)
    {
        const string Title = "更新通知";
        using AppRun app = new();
        void StartAgain()
        {
            app.Restart();
            StartAdvertPanel.CloseOpenState(false);
            // Queued after the restart and before ToMenu, whose launch fetches it.
            StartWith(app, versions);
            app.ToMenu().Frames(3);
        }
        app.ToMenu().Tap("先玩一玩");
        Assert.False(AppRun.Shows(Title));

        StartAgain();
        app.Tap("暂不同意");
        Assert.False(AppRun.Shows(Title));

        StartAgain();
        MadeHost host = new();
        app.Tap("privaceText");
        Assert.Contains("/pages/privacy_url.html", host.OpenedPage);
        // Without the tick, agreeing only brings the hint "请先勾选" (tick first), and the notice
        // stays open for the taps that follow.
        app.Tap("Agree");
        app.WaitFor("请先勾选");
        app.Tap("Consent");
        app.Tap("Agree");
        Assert.False(AppRun.Shows(Title));
        // The notice is out of sight in both rows, but PopPanel then answers false in the first
        // and true in the second.
        Assert.Equal(isOnlyHidden, PanelManager.PopPanel());

        StartAgain();
        Assert.False(AppRun.Shows(Title));
    }

    [Fact]
    public void Where_no_host_has_asked_the_start_waits_for_consent()
    {
        using AppRun app = new();
        // Set before the launch, which then asks for consent itself. ToMenu would not do here, as
        // it waits for a menu that must not come yet.
        Platform.Code = PlatformCode.Phone;
        app.Launch();
        app.WaitFor("不同意并退出");
        app.Frames(60);
        Assert.False(AppRun.Shows("小游戏"));
        app.Tap("Consent");
        app.Tap("Agree");
        app.WaitFor("小游戏");
    }

    /// <summary>
    /// The notice can be left in two ways: signing in again returns the child to the lesson as it
    /// was, and "我知道了" leads to the menu, signed out. Cancelling the sign-in form only returns to
    /// the notice.
    /// </summary>
    [Fact]
    public void A_login_elsewhere_stops_the_lesson_until_the_child_is_back()
    {
        using AppRun app = new();
        app.SignedIn("852");
        SafeEyeUtil.Instance.turnOn();
        app.Service.AddAnswers(AppRun.Content);
        app.Service.AddFolder("lessons-files", AppRun.Content + "/lessons");
        LessonCatalog.Open("1");
        // A missing display counts as not playing, so this can be asked before the lesson's scene
        // is there.
        static bool IsPlaying() => SceneObject.Find("VideoDisplayUI")?.Get<VideoDisplay>().Player.IsPlaying == true;
        app.World.Until(IsPlaying);
        Assert.Single(SceneObject.FindComponents<SafeEyeCanvas>());
        // A dialog already open in the lesson, used below to see that signing in again uncovers it
        // unchanged.
        PanelManager.ShowDialogPanel(null, "完成啦！", "亲爱的同学", "下一关", "再玩一次");

        app.Service.Faults.Next("check_login", Fault.Body("""{"error":40001}"""));
        CheckSignInStatus.Instance.CheckSignInStatusCallBack();
        app.WaitFor("账号提示");
        Assert.False(IsPlaying());
        app.Tap("重新登录");
        app.Tap("取消");
        app.Frames(30);
        Assert.True(AppRun.Shows("账号提示"));

        void SignInAgain()
        {
            app.Tap("重新登录");
            SceneObject.Find("m_inputField").Get<InputField>().Value = "1234";
            app.Tap("m_confirmButton");
        }
        // The child sees that a slow service is being asked, and need not wait for it.
        app.Service.Faults.Next("user/login", Fault.Hold);
        SignInAgain();
        // A frame would wait for the answer too.
        while (!SpinWait.SpinUntil(() => SignIn.IsOnItsWay, 20)) app.World.Stage.Step();
        Assert.True(SystemTipsUI.tipsWaitIsOpen);
        // Raised directly, because Tap first runs frames that settle background work and so would
        // wait for the held answer.
        SystemTipsUI.GetInstance().root.Find("tipsWait/Stop").Get<Button>().Clicked.Raise();
        Assert.False(SystemTipsUI.tipsWaitIsOpen || SignIn.IsOnItsWay);
        app.Service.Faults.Clear();

        SignInAgain();
        app.WaitFor("登录成功!");
        app.Frames(2);
        Assert.True(!AppRun.Shows("账号提示") && AppRun.Shows("下一关"));
        // The child typed only the code; the zone of the first sign-in has to be sent again by
        // itself.
        Assert.Equal("852", app.Service.Journal.For("user/login")[^1]["zone"]);
        Assert.Equal("BITPlayer", CSceneManager.GetCurrentScene().Name);

        app.Service.Faults.Next("check_login", Fault.Body("""{"error":40001}"""));
        CheckSignInStatus.Instance.CheckSignInStatusCallBack();
        app.WaitFor("我知道了");
        app.Tap("我知道了");
        app.WaitFor("小游戏");
        app.Frames(30);
        Assert.True(AppRun.Shows("先玩一玩"));

        // The loading screen gives up without the lesson, and the child is told in the menu.
        bool isIn = false;
        SignIn.Send("13900000001", "1234", (isSuccess, _) => isIn = isSuccess);
        app.World.Until(() => isIn);
        // Here the lesson's own request is refused, not the login check, so the loading screen has
        // to return to the menu and show the notice there.
        app.Service.Faults.Next("lessons/1", Fault.Body("""{"error":40001}"""));
        LessonCatalog.Open("1");
        app.WaitFor("账号提示");
        Assert.Equal("MainUIScene", CSceneManager.GetCurrentScene().Name);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_module_runs_only_as_it_was_signed(bool isIntact)
    {
        using AppRun app = new();
        app.ToMenu();
        // Before a module is loaded, the call gives null instead of throwing; the last check makes
        // the same call from Lua and gets the greeting.
        Assert.Null(StgHotFixManage.Instance.Invoke("StgHotFixMain", "Greet", null, "ZAZE"));

        byte[] code = File.ReadAllBytes(AppContext.BaseDirectory + "HotFixModule.dll");
        // The signature covers the code followed by the symbols, so a change to either file, or
        // another order, no longer matches it.
        byte[] symbols = File.ReadAllBytes(AppContext.BaseDirectory + "HotFixModule.pdb"), both = [.. code, .. symbols];
        using ECDsa key = ECDsa.Create(ECCurve.NamedCurves.nistP256);
        string folder = Directory.CreateDirectory(Platform.DataFolder + "/AssetBundles/ui_cfg").FullName;
        File.WriteAllBytes(folder + "/Patch.sig", key.SignData(both, HashAlgorithmName.SHA256, DSASignatureFormat.Rfc3279DerSequence));
        // A byte of the message for very old systems: the module would load all the same.
        if (!isIntact) code[80] ^= 1;
        File.WriteAllBytes(folder + "/Patch.ui", code);
        File.WriteAllBytes(folder + "/Patch.ad", symbols);
        // Three names are listed and only Patch has files here. The two before it must not keep it
        // from loading.
        File.AppendAllText(folder + "/../ABLoadCfg.txt", "█hoxfix_dllNameArr〓\n../../Outside\nMissing\nPatch\n");

        app.Restart();
        StartWith(app, """ "isUseCSHotFix":true """);
        // The key pair is made for this run, so its public half has to be laid in the packaged
        // folder as hotfix.pem for the signature to be checked against.
        StgHotFixManage.onRegister = _ =>
        {
            Platform.PackagedFolder = Directory.CreateDirectory(app.World.Folder + "/keys").FullName;
            File.WriteAllText(Platform.PackagedFolder + "/hotfix.pem", key.ExportSubjectPublicKeyInfoPem());
        };
        List<string> entries = [];
        void Keep(byte type, string tag, string time, string text, LogStack stack, string color)
        {
            // The last part tells whether the stack names the module's source file, which needs
            // the symbols loaded along with the code.
            if (tag is "Patch" or "hoxfix") entries.Add($"{type} {tag} {color} {stack.Text.Contains("StgHotFixMain.cs")}");
        }
        CLog.onLogEvent += Keep;
        // The event is static, so the handler is taken off even when the start fails; otherwise it
        // would hear later tests.
        try { app.ToMenu().Frames(3); }
        finally { CLog.onLogEvent -= Keep; }

        Assert.Contains(app.World.Log, line => line.Contains("Missing was not loaded"));
        // With the changed byte the module's object must be missing although the app still reaches
        // its menu.
        Assert.Equal(isIntact, SceneObject.Find("Patch") != null);
        if (!isIntact) return;
        Assert.Equal(["3 Patch 008877 True", "0 hoxfix 993400 True"], entries);
        Assert.Contains(app.World.Log, line => line.Contains("AddComponent()..instance == null") && line.Contains("StgHotFixMain.cs"));
        Assert.Equal(["你好，ZAZE"],
            LuaManager.Instance.DoString("return StgHotFixManage.Instance:Invoke('StgHotFixMain', 'Greet', nil, 'ZAZE')"));
    }
}
