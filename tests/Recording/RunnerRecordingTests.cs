/*
 * These tests film a run of one game and follow the film through its preview, the hand-in and a
 * later visit. FilmOneRun ends with the preview open, one film on the disk and nothing posted, and
 * the tests go on from there.
 */
using Games;
using Xunit;

namespace Tests.Recording;

[Collection("stage")]
public sealed class RunnerRecordingTests(Classroom room) : RecordingRoom(room)
{
    const string Card = "录下我的节拍", Main = "btns/Btn_SubmitB";

    void FilmOneRun()
    {
        Open(11, Card);
        Press("RecordTipPanel/View/Right");
        WaitFor(Main);
        Assert.Single(Films);
        Assert.Empty(Room.Journal.For(ResultCall));
    }

    [Fact]
    public void A_filmed_run_that_was_left_is_offered_again_until_its_film_is_damaged()
    {
        FilmOneRun();
        Leave();
        Open(11, Card);
        WaitFor(Main);
        Assert.False(Child.Sees("RecordTipPanel"));
        Child.Wait(5);
        Room.TakePicture("11 offered again");
        Leave();

        // Half a file is no playable film. FilmOneRun then passes only if the game asks about
        // filming again instead of offering the old film, and if the new take has replaced the
        // damaged file.
        using (FileStream film = File.OpenWrite(Assert.Single(Films))) film.SetLength(film.Length / 2);
        FilmOneRun();
        Leave();
        Open(11, Card);
        Press(Main);
        WaitFor(ResultPanel);
        Assert.Single(Room.Journal.For("job_submit"));
        Assert.Equal("3", Classroom.Posted("getStar"));
        Assert.Empty(Films);
        Leave();
    }

    [Fact]
    public void A_filmed_run_ends_in_the_preview_and_is_handed_in_before_its_result()
    {
        FilmOneRun();
        Room.TakePicture("11 preview");
        Press(Main);
        WaitFor(ResultPanel);
        Child.WaitUntil(() => Room.Journal.For(ResultCall).Any(), "result");
        Assert.Single(Room.Journal.For("job_submit"));
        // Handing in at once posts these values, whereas the film offered again above is posted
        // with three stars.
        Assert.Equal(("2", "1"), (Classroom.Posted("completed"), Classroom.Posted("getStar")));
        Assert.Contains("\"game_id\":\"four-steps\"", Classroom.Posted("result_data"));
        Leave();
    }
}
