/*
 * Checks pure text conversions for times, colours and lesson file paths as tables of input and
 * expected output; no engine is needed.
 */
using CSAppScripts;
using Xunit;
using Clock = TimeUtil.TimeUtil;

public class ConversionTests
{
    [Fact]
    public void Time_texts()
    {
        (string Expected, string Text)[] cases =
        [
            ("01:01", Clock.millisSecToStr(61500)), ("01:01:500", Clock.millisSecToStr(61500, 1)), ("00:00", Clock.millisSecToStr(999, 1)),
            ("01 : 02 : 03 : 004", Clock.millisSecToStr(3723004, 0, true)),
            ("59:59", Clock.secToMmSs(3599)), ("01:00:00", Clock.secToMmSs(3600)),
            ("99:59:59", Clock.secToMmSs(360000)), ("1天1小时", Clock.GetRestTime(90061)),
            ("24小时0分钟", Clock.GetRestTime(86400)), ("0秒", Clock.GetRestTime(-5)),
            ("62003", Clock.timerStrToMilliSecond("1:02:003").ToString()), ("-1", Clock.timerStrToMilliSecond("1:02").ToString()),
        ];
        Assert.All(cases, c => Assert.Equal(c.Expected, c.Text));
    }

    /// <summary>
    /// Without alpha digits a colour is opaque, and unreadable digits give opaque red.
    /// </summary>
    [Theory]
    [InlineData("#FF8000", "FF8000FF")]
    [InlineData("0x00FF0080", "00FF0080")]
    [InlineData("", "FFFFFF00")]
    [InlineData("#12", "FF0000FF")]
    [InlineData("#ZZZZZZ", "FF0000FF")]
    public void Colours_from_text(string text, string expected) => Assert.Equal(expected, UtilTools.ColorToHex(UtilTools.hexToColor(text)));

    /// <summary>
    /// The query is cut off and the text after the last slash kept. Backslashes become underscores,
    /// and a name that is only ".." becomes "__".
    /// </summary>
    [Theory]
    [InlineData("http://a/b/song.mp3?x=1", "song.mp3")]
    [InlineData("song.mp3", "song.mp3")]
    [InlineData("http://a/..", "__")]
    [InlineData("http://a/b\\..\\..\\c.mp4", "b_.._.._c.mp4")]
    public void An_address_never_leaves_its_lesson_folder(string url, string file)
    {
        Assert.Equal($"/lessons/12/{file}", UtilTools.lessonLastFilePath("12", url, ""));
        Assert.Equal("/lessons/.._12/a", UtilTools.lessonLastFilePath("../12", "a", ""));
    }
}
