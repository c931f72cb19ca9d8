/*
 * Works the LessonEditorBench scene with taps and drags, and reads the outcome from its Report
 * text or from the nodes that can be seen. One Classroom serves the whole class, while the
 * constructor enters it and opens the bench anew for each test and Dispose goes back a scene. The
 * alignment test opens another scene on top and has to leave it itself, and the lights test calls
 * its view directly.
 */
using CSAppScripts;
using CSUtils;
using Games;
using StageEngine;
using StgComm;
using StgUtils;
using Xunit;

namespace Lessons;

/// <summary>The timeline, the setting dialogs and the result cards on their workbench.</summary>
[Collection("stage")]
public sealed class EditingTests : IClassFixture<Classroom>, IDisposable
{
    readonly Classroom room;

    Child Child => room.Child;

    /// <summary>
    /// Runs before each test. The lookup of the mark at 80000 comes last, so a test begins with the
    /// timeline already filled.
    /// </summary>
    public EditingTests(Classroom room)
    {
        this.room = room;
        room.Enter();
        CSceneManager.Open("LessonEditorBench", []);
        Child.Find("Handle Slide Area/80000");
    }

    public void Dispose() => CSceneManager.BackScene();

    [Fact]
    public void Deleting_the_middle_mark_renumbers_the_rest_and_a_lock_holds_the_slider()
    {
        Child.Tap("Timeline", 0.5f, 0.85f);
        Assert.Equal("和弦练习", Child.Read("Timeline/EventDetail/Head/NameText"));
        room.TakePicture("editor-timeline");
        Child.Tap("Timeline/EventDetail/Head/DeleteImg");
        // With the mark at 50000 gone, the one at 80000 moves up to number 2.
        Assert.Equal(("删除 50000", "2"), (Child.Read("Report"), Child.Read("Handle Slide Area/80000/NumText")));

        Child.Tap("Tools/Lock");
        Child.Tap("Timeline", 0.1f, 0.5f);
        Child.Tap("AdjustTime/IncreaseBtn");
        Assert.Equal("00:30:050", Child.Read("AdjustTime/InputField/Text"));
        Child.Tap("Tools/Lock");
        Child.Tap("Timeline", 0.9f, 0.5f);
        // The last tap was at 0.9 of the timeline, yet the slider must still stand near 0.3.
        Assert.Equal(0.3f, Child.Find("Timeline").Get<Slider>().Value, 0.01f);
        Child.Wait(4);
        Assert.False(Child.Sees("AdjustTime"));
    }

    [Fact]
    public void A_group_goes_with_the_marks_of_its_events()
    {
        // Tap takes a fraction of the node's size, so the 530 units from the left are divided by
        // the width.
        Child.Tap("Timeline", 530 / Child.Find("Timeline").Rect.Size.x, 0.5f);
        Assert.Equal("删除组 65000", Child.Read("Report"));
        Assert.Equal((true, false), (Child.Sees("Handle Slide Area/50000"), Child.Sees("Handle Slide Area/80000")));
    }

    [Theory]
    [InlineData("Stave", "CheckBoxLock Stepper0/IncreaseBtn Stepper1/IncreaseBtn ConfirmImg", "7 1 2 6 0")]
    [InlineData("Chord", "Stepper0/DecreaseBtn CheckBoxVoff ConfirmImg", "7 0 1 1")]
    [InlineData("Tuner", "CheckBoxSpecific CheckBox3 ConfirmImg", "7 0 110111 0")]
    [InlineData("Recognize", "ItemTeacher ItemNone", "4 2 1")]
    [InlineData("Lights", "1-2 3-5 1-2 4-12 ConfirmImg", "7 3,5,4,12")]
    [InlineData("Caption", "Done", "7 请输入内容 0 0")]
    [InlineData("Result", "Buttons/Left", "下一课")]
    [InlineData("Sharing", "Buttons/Home", "返回")]
    public void A_dialog_reports_what_was_chosen(string tool, string taps, string report)
    {
        // The last entry of taps closes the dialog or makes the choice, so the picture is taken
        // before it. With a single entry the loop does nothing. In the Lights row 1-2 is tapped
        // twice and so is off again, which leaves 3-5 and 4-12 and the report 3,5,4,12.
        Child.Tap("Tools/" + tool);
        string[] buttons = taps.Split(' ');
        foreach (string button in buttons[..^1]) Child.Tap(button);
        room.TakePicture("editor-" + tool);
        Child.Tap(buttons[^1]);
        Assert.Equal(report, Child.Read("Report"));
    }

    [Theory]
    [InlineData("Film", "播放 1 0", "暂停 [1-9][0-9]?")]
    [InlineData("Sound", "播放 1 0", "暂停 [1-9][0-9]?")]
    [InlineData("Beat", "播放 1 0", "暂停 0")]
    public void The_buttons_of_the_editor_play_pause_and_remove_a_view(string tool, string played, string paused)
    {
        // Gives films a length of 20 and must be set before the tool opens its view. The hook is
        // static, so it is set back to null further down.
        VideoPlayer.BlankLength = _ => 20;
        Child.Tap("Tools/" + tool);
        Child.Wait(0.5f);
        Child.Tap("ItemOperate(Clone)/PlayImg");
        Assert.Equal(played, Child.Read("Report"));
        Child.Wait(1);
        room.TakePicture("editor-bar-" + tool);
        Assert.True(Child.Sees("ItemOperate(Clone)/PlayImg/Image1"));
        Child.Tap("ItemOperate(Clone)/PlayImg");
        // The expected text is a pattern: film and sound must have moved on to a position above 0
        // during the wait, while the beat stays at 0.
        Assert.Matches($"^{paused}$", Child.Read("Report"));
        if (tool == "Beat")
        {
            Child.Tap("Metronome/Play");
            Assert.True(Child.Sees("Metronome/Play/PauseImg"));
        }
        Child.Tap("ItemOperate(Clone)/CloseImg");
        VideoPlayer.BlankLength = null;
        Assert.Equal("移除", Child.Read("Report"));
    }

    [Fact]
    public void A_caption_is_dragged_to_its_place()
    {
        Child.Tap("Tools/Caption");
        Child.Drag(Child.Find("Preview"), new Vector2(600, 400));
        Child.Tap("Done");
        // The last two numbers are the place after the drag, with some room for rounding; without
        // a drag the Caption row above reports 0 0.
        Assert.Matches("^7 请输入内容 [34][0-9] [23][0-9]$", Child.Read("Report"));
    }

    [Fact]
    public void The_alignment_tool_shows_the_time_of_its_slider_and_logs_that_of_a_beat()
    {
        VideoPlayer.BlankLength = _ => 20;
        CSceneManager.Open("BITDemoEditor", []);
        Child.Wait(1);
        Child.Find("Position").Get<Slider>().Value = 0.25f;
        room.TakePicture("editor-alignment");
        // All logged texts are joined into one string, so other messages around the expected one
        // do no harm.
        string time = Child.Read("Time"), logged = "";
        void Listen(byte type, string tag, string at, string text, LogStack stack, string color) => logged += text;
        CLog.onLogEvent += Listen;
        // The second of the score's first beats, at 84 a minute.
        foreach (TouchPhase phase in (TouchPhase[])[TouchPhase.Began, TouchPhase.Ended])
        {
            // Press and release are fed apart, with a wait after each, so that the scene gets to
            // see both.
            Touches.Feed(0, new(632, 130), phase);
            Child.Wait(0.1f);
        }
        CLog.onLogEvent -= Listen;
        VideoPlayer.BlankLength = null;
        CSceneManager.BackScene();
        // A quarter of the 20 seconds is 5 seconds.
        Assert.Equal("00:05:000", time);
        // One beat at 84 a minute lasts 60 / 84 = 0.714 seconds, and the index counts from 0.
        Assert.Contains("onSetIndex = 1  ,beatOffsetTime = 0.714", logged);
    }

    [Fact]
    public void The_lights_of_an_event_go_before_those_of_its_resource()
    {
        BLEInfo view = BLEInfo.Create();
        var lights = new BITResource { data = new BLEData { ins_type = 1, ble_arr = [2, 2] } };
        view.ShowEvent(null, lights, BITShowMode.BITShowMode_Master, new() { obj = new BITEvent_Show { ledData = [1, 3, 4, 2] } });
        Assert.Equal([1, 3, 4, 2], BLEHelper.instance.GetCurrentTurnOnLight());
        // Without ledData in the event, the ble_arr of the resource is used.
        view.ShowEvent(null, lights, BITShowMode.BITShowMode_Master, new() { obj = new BITEvent_Show() });
        Assert.Equal([2, 2], BLEHelper.instance.GetCurrentTurnOnLight());
        EngineObject.Destroy(view.Object);
    }

    [Fact]
    public void The_result_cards_show_score_and_progress_and_share_a_picture()
    {
        Child.Tap("Tools/Practice");
        Child.Wait(2.5f);
        room.TakePicture("editor-score");
        Assert.Equal(("9", "A"), (Child.Read("Digits/Digit"), Child.Read("Level/Grade")));
        SceneObject.FindComponent<ResultPanle>().ShowPlayNextCountdown();
        Child.Wait(3.5f);
        Assert.Equal("往下学 (10)", Child.Read("ResultPanle/Next/Text"));
        Child.WaitUntil(() => !Child.Sees("ResultPanle"), "end of the countdown", 12);

        // A picture left by an earlier run would let the check for the file pass without any
        // sharing.
        File.Delete(CTexture2D.SharePath);
        Child.Tap("Tools/Sharing");
        Assert.Equal("已经完成进度: 50%", Child.Read("Percent"));
        Child.Tap("Buttons/Right");
        Child.Find("SharePanel");
        Assert.True(File.Exists(CTexture2D.SharePath));
        PanelManager.ClosePanel("SharePanel");
    }
}
