/*
 * Runs small Lua chunks inside the started app and checks what its script classes let them do. The
 * constructor brings a new AppRun to the menu, Run hands a chunk to the shared Lua environment and
 * returns its first result, and the tests compare that result or look at the scene and the sample
 * service. Work that ends later, such as tweens, requests and films, writes its outcome to a Lua
 * global, which a second chunk reads after some frames. Other tests show which calls are refused,
 * how a missing panel is reported and how a failed upload is sent again.
 */
using CSAppScripts;
using StageEngine;
using StgComm;
using StgUtils;
using Xunit;

namespace Tests.App;

[Collection("stage")]
public sealed class ScriptClassTests : IDisposable
{
    /// <summary>
    /// xUnit makes a new instance of the class for each test, so each gets an app run of its own,
    /// which the constructor takes to the menu and Dispose closes.
    /// </summary>
    readonly AppRun app = new();

    public ScriptClassTests() => app.ToMenu();

    public void Dispose() => app.Dispose();

    /// <summary>
    /// A chunk without a return gives an empty result, which becomes null here. Globals that a
    /// chunk sets stay for the next call in the same test.
    /// </summary>
    static object Run(string chunk) => LuaManager.Instance.GetLuaEnv().DoString(chunk).FirstOrDefault();

    /// <summary>
    /// The order of the cases matters: box is a global made by the third chunk and used by later
    /// ones and by the tween below. Lua integers arrive as long and floats as double, hence 5L
    /// beside 4.0. In the event case 6 * 7 gives 42; had UnRegister left the listener in place, the
    /// second Send would make it 43.
    /// </summary>
    [Fact]
    public void Scripts_use_members_overloads_and_callbacks_of_the_listed_classes()
    {
        (string Chunk, object Expected)[] cases =
        [
            ("return NativeBridgeHelper.getChannelName()", "AppStore"),
            ("local data = ApplicationData.Instance; data.instrumentTypeInt = 5; return data.instrumentType", 5L),
            ("box = Node.create('Prefabs/Panels/ToolCard', Screen.canvas()); box.Name = 'mine'; return Node.name(box)", "mine"),
            ("box:setPosition(3, 4); box:setPosition(Vector2(box:getPosition().y, 9)); return PanelExtends.getPosition(box).x", 4.0),
            ("return box:Get(Button).Object == box", true),
            ("return CArt.GetArtName(CArt.art02)", "Art02"),
            ("return APIRequest('http://127.0.0.1/other/')._baseURL", "http://127.0.0.1/other/"),
            ("return CString.GetFileSizeStr(2048)", CSUtils.CString.GetFileSizeStr(2048)),
            ("return TimeUtil.secToMmSs(3599)", "59:59"),
            ("return UtilTools.lessonLastFilePath('12', 'http://a/v.mp4', '')", "/lessons/12/v.mp4"),
            ("return UtilTools.assetBundleFlagFilePath == UtilTools.DataPath .. '/done.flg'", true),
            ("return com.quorble.common.AudioManager.getLastPath('http://a/b.mp3?x=1')", "b.mp3"),
            ("return UtilsThirdParty.ToStr { 1, '二' }", """[1,"二"]"""),
            ("""
             local sum, events = 0, CEventManager.Instance
             local function add(a, b) sum = sum + a * b end
             events:Register('times', add)
             events:Send('times', 6, 7)
             events:UnRegister('times', add)
             events:Send('times', 1, 1)
             return sum
             """, 42L),
        ];
        foreach ((string chunk, object expected) in cases) Assert.Equal(expected, Run(chunk));

        // These three callbacks run after the chunk has returned, so they leave their values in
        // the globals grown, answered and scrolled.
        Run("""
            Tween.Scale(box.Transform, 2, 0.1):SetEase(Ease.OutBack):OnEnd(function() grown = box.Transform.LocalScale.x end)
            APIRequest.Create():Send(APIRequest.kHttpMethodGET, 'asset_boudle_info', { a = 1 }, function(request, ok) answered = ok end)
            local tools = SceneObject.Find('Tools').Transform.Parent.Object
            Behaviour.add(tools, {})
            Behaviour.listen(tools, tools, function(at) scrolled = at.x end, 'ScrollRect')
            tools:Get(ScrollView).NormalizedPosition = Vector2(1, 1)
            """);
        // Ten frames have to cover the tween of 0.1 seconds as well as the answer to the request.
        app.Frames(10);
        Assert.Equal("2.0 true 1.0", Run("return grown .. ' ' .. tostring(answered) .. ' ' .. tostring(scrolled)"));
    }

    [Fact]
    public void A_script_builds_a_panel_of_lists_and_a_calendar_and_asks_for_consent()
    {
        // The calendar opens on 31 March 2020 and day button 5 is clicked, so the year and month
        // stay and the date becomes 2020-3-5. The button gets the name ok so that Tap can find it.
        Run("""
            local panel = Node.create('Prefabs/CalendarPanel', Screen.canvas())
            local calendar = CalendarManager.Get(panel)
            calendar.clickDay = function(day) picked = day.Year .. '-' .. day.Month .. '-' .. day.Day end
            calendar:ShowCalendar(calendar:DateTimeToTimeStamp(DateTime(2020, 3, 31)))
            calendar:OnDayBtnClick(5)
            calendar.OkBtn.Name = 'ok'
            """);
        app.Tap("ok");
        Assert.Equal("2020-3-5", Run("return picked"));

        // The item's own index and its place in the pool are two things: GetItemByIndex(0) takes
        // the first item, whose index is the 7 given to AddItem.
        Run("""
            local content = SceneObject.Find('Tools').Transform
            local pool = RefreshPool(content)
            pool:AddPrefab('card', Node.create('Prefabs/Panels/ToolCard'))
            pool.onItemInit = function(card, key, index) filled = key .. index end
            pool:AddItem('card', 7, Vector2(100, 50))
            pool:Refresh(false, 1)
            found = pool:GetItemByIndex(0).index
            UtilTools.RecommendProductTip()
            """);
        Assert.Equal("card7 7", Run("return filled .. ' ' .. found"));
        app.WaitFor("是否同意官方使用您的视频?");
    }

    [Fact]
    public void Scripts_fill_the_records_that_are_kept_for_them()
    {
        // The chunk looks this row up by its name, so it must exist before the chunk runs.
        SceneObject row = new("Row");
        LuaManager.Instance.DoString("""
            LiveRoomData.Instance.room_name = '合唱'
            CoursePath.SetCoursePath(SceneObject.Find('Row'), DownloadItemData('小星星', 0, 0, '1MB'):GetItemPath())
            """);
        // The script wrote to the same instance that the program reads, not to a table of its own.
        Assert.Equal("合唱", LiveRoomData.Instance.room_name);
        Assert.Equal("Prefabs/UIBuild/DownloadItem", CoursePath.GetCoursePath(row));
    }

    [Fact]
    public void A_script_plays_a_film_with_subtitles()
    {
        // No film is behind the address; this makes the player treat it as two seconds long. The
        // subtitle from 0.5 to 1.5 seconds therefore falls inside it, and the 120 frames below run
        // past its end.
        VideoPlayer.BlankLength = _ => 2;
        Run("""
            local film = CSVideoPlayer.GetInstance(Screen.canvas())
            film:Play('http://127.0.0.1/film.mp4', '小星星', function(state) isOver = state == EVideoPlayerState.e10_playEnd end)
            film:LoadSubtitle('1\r\n00:00:00,500 --> 00:00:01,500\r\n一闪一闪')
            """);
        app.WaitFor("一闪一闪");
        app.Frames(120);
        Assert.Equal(true, Run("return isOver"));
    }

    [Fact]
    public void A_script_sets_a_players_options_and_drives_it_by_its_controls()
    {
        VideoPlayer.BlankLength = _ => 2;
        // The script fetches the player and the display from this object, so both components have
        // to be on it.
        _ = new SceneObject("Film", typeof(UiRect), typeof(VideoDisplay), typeof(MediaPlayer));
        Run("""
            CSVideoPlayer.GetInstance(Screen.canvas()).parameter.palyEnd = PalyEnd.e03_loopPlay
            local film = SceneObject.Find('Film')
            player = MVideoPlayer.LuaGetObj(film:Get(MediaPlayer), film:Get(VideoDisplay), false)
            player.Events:Add(function(_, what) hasStarted = hasStarted or what == MediaPlayerEvent.Started end)
            player.Control:OpenMedia('http://127.0.0.1/film.mp4')
            player.Control:Play()
            """);
        // The global is nil until the Started event comes, and nil arrives as null, so the pattern
        // waits for a real true.
        app.World.Until(() => Run("return hasStarted") is true);
        Assert.Equal(2.0, Run("return player.Info:GetDuration()"));
        // What the script sets through parameter is read here through para: both names lead to the
        // same options.
        Assert.Equal(CSVideoPlayer.PalyEnd.e03_loopPlay, SceneObject.FindComponent<CSVideoPlayer>().para.palyEnd);
        Assert.Contains("reach", Assert.Throws<ScriptException>(() => Run("player.Control:OpenMedia('/etc/passwd')")).Message);
    }

    [Fact]
    public void The_listed_classes_lead_to_no_files_and_no_reflection()
    {
        // Each chunk has to fail. Some name members or classes that scripts do not get; the others
        // use a listed class but hand it a local path, a file: address, a base address inside the
        // data folder or a target to write to.
        string[] attempts =
        [
            "Screen.canvas():GetType()",
            "Screen.canvas():Deliver('OnFrame')",
            "return LuaManager.Instance",
            "return NativeBridgeHelper.Host",
            "Platform.DataFolder = '/'",
            "AppConfig.RegisterData('cfgUrl', 'x')",
            "Bundle.Open('/etc/passwd')",
            "CTexture2D.SaveTexture(Texture.White, Platform.PackagedFolder .. '/x.png')",
            "NativeBridgeHelper.shareFile('/etc/passwd')",
            "NativeBridgeHelper.UploadToCDN('../../x', 'key', 'token')",
            "LogFileShare.ShareFile('/etc', 'all.zip')",
            "LogFileShare.onNativeBridgeHelper_shareFile('/etc/passwd')",
            "UtilTools.deleteFile('x')",
            "JSONUtil.LoadJsonFromFile('/etc/passwd', true)",
            "BackGroundMusicManager.Instance:Play('/etc/passwd', true)",
            "com.quorble.common.AudioManager.Instance:PlayLocalMp3('/etc/passwd', print, print)",
            "APIRequest.HttpGet('file:///etc/passwd', 1, print)",
            "APIRequest.Create('/etc/')",
            "APIRequest('/etc/')",
            "APIRequest.Create():Send(APIRequest.kHttpMethodGET, '/etc/passwd')",
            "APIRequest.Create():Send(APIRequest.kHttpMethodGET, 'file:///etc/passwd')",
            "APIRequest.Create(Platform.DataFolder .. '/userData/'):Send(APIRequest.kHttpMethodGET, 'KEY_TOKEN.secret')",
            "APIRequest.LuaDownloadFile('http://127.0.0.1:9/x', Platform.DataFolder .. '/AppConfig.txt')",
            "CSVideoPlayer.GetObj(Screen.canvas()):LoadSubtitle('/tmp/private.srt')",
            "CSVideoPlayer.GetObj(Screen.canvas()):Play('/etc/passwd', '', print)",
        ];
        // The last alternative is Lua's own error: LuaManager is not registered, so indexing it
        // fails on a nil global.
        Assert.All(attempts, attempt => Assert.Matches(
            "out of the scripts' reach|for scripts|may not set|global 'LuaManager'",
            Assert.Throws<ScriptException>(() => Run(attempt)).Message));
        // Unlike the attempts above, this call raises no error; the unusable address is passed
        // over and the base address still starts with http.
        Assert.StartsWith("http", (string)Run("APIRequest.SetTestUrl('x') return APIRequest.m_baseUrl"));
        // A text that scripts may set: the static title is taken over by the request created after
        // it.
        Assert.Equal("没有网络", Run("APIRequest._httpReqFailTips_title = '没有网络' return APIRequest.Create().reqFailTips_title"));
    }

    [Fact]
    public void A_panel_that_no_script_draws_is_an_error()
    {
        Assert.All(["PracticeMenuPanel", "MyCouponPanel"], name => Assert.NotNull(PanelManager.ShowPanel(name, null, "12")));
        Assert.NotNull(PanelManager.ShowPanel("GetHelpPanel", null, new UserData { nickname = "王老师" }));
        Assert.True(AppRun.Shows("王老师"));
        app.Frames(1);

        // Set after the good panels, so that they are shown without this allowance for errors.
        app.World.Stage.ExpectsErrors = true;
        // An unknown name gives null to the caller, while the exception goes to the error log
        // instead of being thrown.
        Assert.Null(PanelManager.ShowPanel("NoSuchPanel"));
        Assert.Contains(app.Errors, error => error.StartsWith("Exception") && error.Contains("NoSuchPanel"));
    }

    [Fact]
    public void A_marked_result_that_found_no_service_is_sent_once_after_a_restart()
    {
        SignIn.Send("13800000000", "1234", null);
        app.World.Until(() => StgComm.UserHelper.Instance.isLogin);
        // With -1 as its count the fault stays until Clear, so repeated attempts are dropped as
        // well.
        app.Service.Faults.Next("play_score", SampleService.Fault.Drop, -1);
        Run("APIRequest.Create():SetFailReUpload(true):Send(APIRequest.kHttpMethodPOST, 'students/play_score/5', { score = 9 })");
        app.Frames(30);

        app.Service.Faults.Clear();
        // Emptying the journal before the restart makes sure that the single entry found below was
        // sent by the new run.
        app.Service.Journal.Clear();
        app.Restart();
        app.ToMenu().Frames(10);
        Assert.Equal("9", Assert.Single(app.Service.Journal.For("play_score"))["score"]);
    }
}
