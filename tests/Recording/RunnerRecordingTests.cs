using Games;
using Xunit;

namespace Tests.Recording;

[Collection("stage")]
public sealed class RunnerRecordingTests(Classroom room) : RecordingRoom(room)
{
    [Fact]
    public void A_filmed_run_ends_in_the_preview_and_is_handed_in_before_its_result()
    {
        Open(11, "录下我的节拍");
        Press("RecordTipPanel/View/Right");
        WaitFor("btns/Btn_SubmitB");
        Assert.Empty(Room.Journal.For(ResultCall));
        Room.TakePicture("11 preview");
        Press("btns/Btn_SubmitB");
        WaitFor(ResultPanel);
        Child.WaitUntil(() => Room.Journal.For(ResultCall).Any(), "result");
        Assert.Single(Room.Journal.For("job_submit"));
        Assert.Equal(("2", "1"), (Classroom.Posted("completed"), Classroom.Posted("getStar")));
        Assert.Contains("\"game_id\":\"four-steps\"", Classroom.Posted("result_data"));
        Leave();
    }
}
