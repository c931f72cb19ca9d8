/*
 * These tests cover the film of a game that has no recording of its own, here mostly the puzzle. A
 * dialog asks for leave before the round, the preview comes after it, and the result has to wait
 * until the child has dealt with the film. Play answers the dialog and ends the round through the
 * game's own result callback, so no puzzle needs to be solved. OpenFilmed writes the wish for a
 * film into the sample of any other game. PlayCounter, added as the last part of a game, shows how
 * often the round has really begun.
 */
using System.Text.Json.Nodes;
using CSAppScripts;
using CSGames;
using Games;
using MusicEngine.Recording;
using SampleService;
using StageEngine;
using Xunit;

namespace Tests.Recording;

/// <summary>A game that knows nothing of recording, with a material that asks for it.</summary>
[Collection("stage")]
public sealed class RecordingPartTests(Classroom room) : RecordingRoom(room)
{
    const int Puzzle = 44;
    const string Clock = "Top/Time/Text";

    /// <param name="isCovered">The game ends, and its film is there, while another screen lies over them.</param>
    void Play(string answer, bool isCovered = false)
    {
        // The dialog has to be the question about filming. Answer would tap its button in any
        // other dialog just as well.
        Assert.Equal("是否开启录屏", TipTitle());
        Answer(answer);
        Child.Wait(1);
        Room.TakePicture("part " + answer);
        LittleGameBase game = LittleGameBase.GetCurrGame(Puzzle);
        void End() => game._onResultCallback(0, 1, 0, 1, 1, 0, "", "", -1, 0);
        if (isCovered) Child.Cover(game, seconds: 2, meanwhile: End);
        else End();
    }

    [Fact]
    public void A_child_who_only_practises_is_not_recorded_and_not_kept_waiting()
    {
        Open(Puzzle, "录下拼图");
        Play("m_cancelButton");
        // The short limit is the point: without a film nothing may delay the result.
        Child.WaitUntil(() => Child.Sees(ResultPanel), "result", 1);
        Assert.Empty(Films);
        Leave();
    }

    [Fact]
    public void The_result_waits_for_the_preview_and_a_film_that_was_not_sent_is_offered_again()
    {
        Open(Puzzle, "录下拼图");
        Play("m_confirmButton");
        Child.Wait(7);
        Room.TakePicture("part preview");
        // The preview has been open for seconds, and still nothing is posted before the child
        // presses the button.
        Assert.Empty(Room.Journal.For(ResultCall));
        Press("m_completeBtn");
        Child.Wait(7);
        Assert.Single(Room.Journal.For(ResultCall));
        Leave();

        // It is no other child's, who records and deletes one, too, while this one is still being written.
        string film = Assert.Single(Films), coming = film + ".part";
        // The ending marks the film as unfinished. Moving it back later throws if the file has
        // gone, so that move also proves that the other child's deletion has spared it.
        File.Move(film, coming);
        Room.SignIn("13900000001");
        Open(Puzzle, "录下拼图");
        Play("m_confirmButton");
        Child.Find("m_replayBtn");
        Press("m_replayBtn");
        Play("m_cancelButton");
        Child.Find(ResultPanel);
        Leave();
        File.Move(coming, film);
        Room.SignIn();
        Room.Journal.Clear();

        Open(Puzzle, "录下拼图");
        // One upload fails. The film must then stay, with no dialog for a new round, and the next
        // press tries again. Once that has worked, the question of a new round comes.
        Room.Service.Faults.Next("storage", Fault.Status(500));
        Press("m_submitBtn");
        Child.Wait(2);
        Assert.Single(Films);
        Assert.False(IsTipOpen);
        Press("m_submitBtn");
        Play("m_confirmButton");
        Child.Find("m_replayBtn");
        // One film here means that the sent one was removed and only the new take is left. Sending
        // the old film has posted no result either.
        Assert.Single(Films);
        Assert.Empty(Room.Journal.For(ResultCall));

        // Recording again deletes the film at once and asks anew, which the following Play
        // answers.
        Press("m_replayBtn");
        Assert.Empty(Films);
        Play("m_cancelButton");
        Child.Find(ResultPanel);
        Assert.False(ScreenRecorder.IsRecording);
        Leave();
    }

    /// <summary>The first result is only to be posted.</summary>
    [Fact]
    public void The_panel_of_a_game_that_reports_twice_waits_for_the_preview_too()
    {
        Open(Puzzle, "录下拼图");
        Answer("m_confirmButton");
        Child.Wait(1);
        LittleGameBase game = LittleGameBase.GetCurrGame(Puzzle);
        // The game reports first with a result that is only posted and then with the one that
        // opens the panel. Both reach the service, hence the two calls at the end, but the panel
        // stays away until the preview is answered.
        game._onResultCallback(0, 0, 0, 0, 0, ResultMode.PostOnly, "", "", -1, 0);
        game.GameEnd(new() { getStar = 3 });
        Child.Find("m_completeBtn");
        Child.Wait(5);
        Assert.False(Child.Sees(ResultPanel));
        Press("m_completeBtn");
        Child.Find(ResultPanel);
        Assert.Equal(2, Room.Journal.For(ResultCall).Length);
        Leave();
    }

    [Fact]
    public void A_film_that_could_not_be_sent_is_told_of_before_the_result()
    {
        Open(Puzzle, "录下拼图");
        Play("m_confirmButton", isCovered: true);
        Child.Find("m_submitBtn");
        Room.Service.Faults.Next("storage", Fault.Status(500));
        Press("m_submitBtn");
        Child.Find(ResultPanel);
        Room.TakePicture("part not sent");
        Assert.Contains(SceneObject.FindComponents<Text>(), text => text.Value == "视频上传失败了。。。");
        // A failed upload costs the child no result, and the film stays on the disk.
        Assert.Single(Films);
        Leave();
    }

    [Fact]
    public void Homework_begins_once_when_a_child_who_was_away_wants_a_film()
    {
        Open(Puzzle, "录下拼图");
        TipTitle();
        Room.SwitchWindow();
        // The counter is added before the answer, so it sees the very first start. Coming back to
        // the window and answering could each begin the round, but only one may.
        PlayCounter counter = PlayCounter.On(LittleGameBase.GetCurrGame(Puzzle));
        Answer("m_confirmButton");
        Child.Wait(1);
        Assert.True(ScreenRecorder.IsRecording);
        Assert.Equal(1, counter.Count);
        Leave();
    }

    [Theory, InlineData(false), InlineData(true)]
    public void The_clock_rests_while_the_child_reads_that_there_is_no_film(bool looksAway)
    {
        Open(Puzzle, "录下拼图");
        TipTitle();
        // No program has this name, so the recording cannot start. Dispose puts the usual one
        // back.
        Ffmpeg.Program = "no-such-program";
        Answer("m_confirmButton");
        Assert.Equal("系统提示", TipTitle());
        PlayCounter counter = PlayCounter.On(LittleGameBase.GetCurrGame(Puzzle));
        string time = Child.Read(Clock);
        if (looksAway) Room.SwitchWindow();
        Child.Wait(2);
        Answer("m_confirm2Button");
        Assert.Equal("录屏授权失败", TipTitle());
        Child.Wait(2);
        // The clock and the counter have to stand still through both dialogs, the message and the
        // question that follows it. Only the refusal below begins the round.
        Assert.Equal((time, 0), (Child.Read(Clock), counter.Count));
        Answer("m_cancelButton");
        Child.Wait(2);
        Assert.NotEqual(time, Child.Read(Clock));
        Assert.Equal(1, counter.Count);
        Leave();
    }

    /// <summary>They begin with their material.</summary>
    [Theory, InlineData(13), InlineData(16), InlineData(35)]
    public void Bar_lines_wait_for_the_answer_too(int type)
    {
        OpenFilmed(type);
        Assert.Equal("是否开启录屏", TipTitle());
        LittleGameBase game = LittleGameBase.GetCurrGame(type);
        // These games would begin with their material, so the pause has to be there while the
        // question is open.
        Assert.True(game.IsPaused);
        Answer("m_cancelButton");
        Child.WaitUntil(() => !game.IsPaused, "round");
        Leave();
    }

    /// <summary>It takes no more touches itself.</summary>
    [Fact]
    public void The_preview_answers_over_a_game_whose_time_is_up()
    {
        // The round ends by its own three seconds. Nothing in the test ends it.
        OpenFilmed(28, material => material["countdown"] = 3);
        Answer("m_confirmButton");
        Press("m_completeBtn");
        Child.Find(ResultPanel);
        Leave();
    }

    /// <summary>Any game, with a material that asks for a film of the screen.</summary>
    void OpenFilmed(int type, Action<JsonNode> change = null)
    {
        Enter();
        JsonNode sample = JsonNode.Parse(File.ReadAllText(GameCatalog.Find(type).File));
        JsonNode group = sample["data"]["materials"][0]["game_group"];
        group["vadioRecord"] = new JsonObject { ["isRecordingScreen"] = true };
        // Only the first material of the first game is changed, which is the one the tests play.
        change?.Invoke(group["game_data"][0]["material_data"][0]);
        GameCatalog.OpenSample(sample.ToJsonString());
    }
}
