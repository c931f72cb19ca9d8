/*
 * Pins down the exact JSON text that BITCommand.ToJson gives for a drawing command.
 */
using CSAppScripts;
using Xunit;

namespace Tests.Lessons;

public sealed class CommandTests
{
    [Fact]
    public void A_command_is_written_with_its_header_first()
    {
        var stroke = new DrawData { vFrom = new(0.5f, 0.5f), vTo = new(0.55f, 0.55f) };
        var command = new BITCommandDrawingBoard
        {
            type = BITCommandType.CmdType_Draw,
            src = 7,
            data = new() { color = "00FF00FF", draw_data = [stroke] },
        };
        // Whole strings are compared, so a changed member order fails too, as does leaving out
        // unset members such as role or the empty target.
        Assert.Equal(
            """{"type":23,"sub_type":0,"src":7,"role":0,"timestamp":0,"target":[],"data":{"type":0,"mode":0,"size":0,"color":"00FF00FF","draw_data":"""
            + """[{"vFrom":{"x":0.5,"y":0.5},"vTo":{"x":0.55,"y":0.55}}]}}""",
            BITCommand.ToJson(command));
    }
}
