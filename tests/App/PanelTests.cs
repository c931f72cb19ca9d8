/*
 * Opens the app's panels through PanelManager, as its games and lessons do, and answers them by
 * tapping captions. A test starts an AppRun, goes to the menu and taps 先玩一玩 to get past the first
 * question before it shows a panel. The checks then read what the callbacks heard, what is left on
 * the panel stack, and whether a closed panel still keeps its game in memory. The "stage"
 * collection keeps these tests from running beside the other classes in it, which use the same
 * static managers.
 */
using CSAppScripts;
using StageEngine;
using StgUtils;
using Xunit;

namespace Tests.App;

/// <summary>The panels that games and lessons open, answered by taps.</summary>
[Collection("stage")]
public class PanelTests
{
    /// <summary>
    /// A row holds the panel, the caption to tap and the word its callback must add. Numbers are
    /// the argument of the Action&lt;int&gt; and do not follow the caption: 继续学习 gives 1 on
    /// LessonCompleteNewPanel2 but 2 on CourseNotCompleteTipPanel. A null caption means that
    /// nothing is tapped.
    /// </summary>
    public static TheoryData<string, string, string> Answers => new()
    {
        { "DialogPanel", "确定", "1" }, { "DialogPanel", "取消", "2" },
        { "LessonCompleteNewPanel2", "继续学习", "1" }, { "LessonCompleteNewPanel2", "再来一次", "2" },
        { "CourseNotCompleteTipPanel", "继续学习", "2" }, { "CourseNotCompleteTipPanel", "离开", "1" },
        { "MedalDialogPanel", "收下", "back" }, { "RecordTipPanel", "开始拍", "begin" }, { "RecordTipPanel", "先不拍", "think" },
        { "ShareWXPanel", "复制链接", "closed" }, { "PlayVideoPanel", null, "back" },
    };

    [Theory]
    [MemberData(nameof(Answers))]
    public void Each_panel_tells_once_what_was_chosen_and_goes(string panel, string button, string expected)
    {
        using AppRun app = new();
        app.ToMenu();
        app.Tap("先玩一玩");
        List<string> heard = [];
        Action Tell(string word) => () => heard.Add(word);
        Action<int> choice = i => heard.Add(i.ToString());
        Dictionary<object, object> data = panel switch
        {
            "DialogPanel" => new() { [1] = "标题", [2] = "内容", [3] = "确定", [4] = "取消", [5] = choice },
            "LessonCompleteNewPanel2" =>
                new()
                {
                    [1] = 2,
                    [3] = "继续学习",
                    [4] = "再来一次",
                    [5] = choice,
                    [10] = 7,
                    [11] = 2,
                    [14] = (Action<Text>)(t => t.Value = "9")
                },
            "CourseNotCompleteTipPanel" => new() { [1] = choice },
            "MedalDialogPanel" => new() { [2] = Tell("back"), [3] = "medal.png" },
            "RecordTipPanel" => new() { ["onThinkAgainCall"] = Tell("think"), ["onRecordBeginCall"] = Tell("begin") },
            "ShareWXPanel" => new() { ["title"] = "", ["content"] = "听听看", ["link"] = "https://example.org", ["cancle"] = Tell("closed") },
            _ => new() { ["video_url"] = "/no/such/film.mp4", ["onBackCall"] = Tell("back") },
        };
        SceneObject opened = PanelManager.ShowPanel(panel, null, data);
        Assert.Equal(panel, opened.Name);
        // The film's path leads nowhere, so its panel has to call onBackCall unaided within these
        // ten frames.
        if (button != null) app.Tap(button);
        else app.Frames(10);
        app.Frames(2);
        Assert.DoesNotContain(app.Errors, e => e.StartsWith("Exception"));
        // Comparing the whole list also catches a callback that runs twice.
        Assert.Equal([expected], heard);
        // The variable still holds its reference; the engine's own == reports a destroyed object
        // as null, which Assert.Null would not see.
        Assert.True(opened == null);
        Assert.False(PanelManager.PopPanel());
    }

    /// <summary>On the way to its next question a game reports that it is not yet passed.</summary>
    [Fact]
    public void A_right_answer_that_leads_to_the_next_question_is_praised_on_every_screen()
    {
        using AppRun app = new();
        app.ToMenu();
        app.Tap("先玩一玩");
        GameResultInfo answer = new() { status = 1, getStar = 3, isCanNextQuestion = true };
        foreach (string screen in (string[])["HomeWorkScene", "BITPlayer", "ChordParctice", "AISingMusicScene", "MoreVideoHomeWorkScene"])
        {
            SceneObject panel = (ResultPanel.Of(answer, null, null, default) with { Screen = screen }).Show();
            string Read(string path) => panel.Transform.Find("View/" + path).Object.GetInChildren<Text>().Value;
            Assert.Equal(("太棒了！", "下一题"), (Read("Title"), Read("Next")));
        }
    }

    [Fact]
    public void A_panel_opened_by_an_answer_stays()
    {
        using AppRun app = new();
        app.ToMenu();
        app.Tap("先玩一玩");
        // The callback pops its own panel and opens another before it returns. A panel that popped
        // the top of the stack after its callback would take away 第二个 instead of itself.
        PanelManager.ShowDialogPanel(_ =>
        {
            PanelManager.PopPanel();
            PanelManager.ShowDialogPanel(_ => { }, "第二个", "", "好", null);
        }, "第一个", "", "去", null);
        app.Tap("去");
        app.Frames(3);
        Assert.True(AppRun.Shows("第二个"));
    }

    [Theory]
    [InlineData("SettingsPanel")]
    [InlineData("LessonCompleteNewPanel2")]
    public void A_closed_panel_leaves_the_memory_with_the_game_that_heard_it(string panel)
    {
        using AppRun app = new();
        app.ToMenu();
        app.Tap("先玩一玩");

        // In methods of their own, so that no local keeps what they made.
        WeakReference Open()
        {
            SceneObject game = StgUI_NewUtils.GetNewUI(SceneObject.Find("Canvas").Transform, "Game").Object;
            // This closure ties the game to the panel's data, so whatever keeps the callback after
            // closing keeps the game alive too.
            Action<int> chosen = _ => game.Active = false;
            PanelManager.ShowPanel(panel, game.Transform, new Dictionary<object, object> { [1] = 2, [3] = "继续学习", [5] = chosen });
            return new(game);
        }
        WeakReference OpenAndClose()
        {
            WeakReference opened = Open();
            app.Frames(30);
            Assert.True(PanelManager.PopPanel());
            // The game goes after its panel, and the caller gets nothing but the weak reference,
            // so a game that survives is held by something outside these methods.
            EngineObject.Destroy((SceneObject)opened.Target);
            app.Frames(30);
            return opened;
        }

        List<WeakReference> games = [.. Enumerable.Range(0, 5).Select(_ => OpenAndClose())];
        // The scripts' collector and our own let go in turns.
        for (int i = 0; i < 5; i++)
        {
            GC.Collect();
            GC.WaitForPendingFinalizers();
            app.Frames(60);
        }
        GC.Collect();
        // The last one may still be known to somebody; they must not add up.
        Assert.InRange(games.Count(game => game.IsAlive), 0, 1);
    }
}
