/*
 * Follows log entries from CLog to the pages that CLogTxtSave writes, and checks their layout,
 * masking, stacks and the limit on files. Some tests write entries straight into a temporary
 * folder and read the HTML back; others subscribe to onLogEvent and look at what a sink receives.
 * Log writers, listeners and the view for questions are static, so a test has to put back what it
 * changes. The last test covers CTips when no view is set.
 */
using CSUtils;
using StageEngine;
using StgUtils;
using Xunit;

namespace Tests.Foundation;

[Collection("stage")]
public class LogTests : IDisposable
{
    readonly StageFixture stage = new();
    readonly TempFolder folder = new();

    public void Dispose()
    {
        // The writers are let go first, since Windows does not delete a folder whose files are
        // still open.
        CLogTxtSave.ClearAll();
        stage.Dispose();
        folder.Dispose();
    }

    /// <summary>
    /// Shorter paths come first so that page 2 stands before page 10, which sorting by text alone
    /// would reverse.
    /// </summary>
    string[] Pages() =>
        [.. Directory.GetFiles(folder.Path, "*.html", SearchOption.AllDirectories).OrderBy(path => path.Length).ThenBy(path => path)];

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void PagesHoldFourThousandEntries(bool realtime)
    {
        // The colon and question mark cannot stand in file names on Windows and are dropped, which
        // gives the folder abc.
        CLogTxtSave.Init(folder.Path, "a:b?c", realtime);
        CLogTxtSave.AddLog(2, "Tag", "0.1_1", "first\nmore", "at <Main>\nat x", "ff0000");
        // With the entry above this makes 4001, one more than a page holds, so the second page
        // starts with number 4001.
        for (int i = 2; i <= 4001; i++) CLogTxtSave.AddLog(3, "", "", "entry", "", null);
        // Without realtime writing the entries may still be in memory; this brings them to disk
        // before the pages are read.
        CLogTxtSave.SaveAllLogData();

        string[] pages = Pages();
        Assert.Equal(2, pages.Length);
        Assert.StartsWith(folder["abc/"], SafePath.Full(pages[0]));
        Assert.EndsWith("-1.html", pages[0]);
        Assert.EndsWith("-2.html", pages[1]);
        // A page starts with 100 lines of head, so index 100 is its first entry.
        string[] first = Lines(pages[0]), second = Lines(pages[1]);
        Assert.Equal("\t\t<font class='_war' size = '1' color = '#ff0000' style='background-color:#444400' > 1>--Tag...........first<br/></font>",
            first[100]);
        // The first line of the text stands in the entry, and the rest moves down here ahead of
        // the stack. An opening angle bracket becomes a round one so that <Main> is not read as a
        // tag.
        Assert.Equal("\t\t<font class='st'> 0.1_1===><br>more<br>at (Main><br>at x</font>", first[101]);
        Assert.Equal("\t\t<font class='log'> 4001>--entry<br/></font>", second[100]);
    }

    [Fact]
    public void WhatWasWrittenBeforeTheWritersWereForgottenStays()
    {
        CLogTxtSave.Init(folder.Path, "log");
        foreach (string text in (string[])["before", "after"])
        {
            CLogTxtSave.AddLog(3, "", "", text, "", null);
            // Forgets the writers between the two entries. The second must then open a new page
            // and not overwrite the first.
            CLogTxtSave.ClearAll();
        }
        Assert.Equal(["before", "after"], Pages().Select(page => Lines(page)[100].Split(["--", "<br/>"], StringSplitOptions.None)[1]));
    }

    [Fact]
    public void WhatIsToldWhileTheProgramQuitsStandsInThePages()
    {
        // Must be set before the log starts, so that its pages land in the temporary folder.
        Platform.DataFolder = folder.Path;
        CLogCat.__Init();
        // Registered after the log's own start, so the entry is made while quitting is already
        // under way and must still be written.
        CMonoMonitor.RegisterAppQuitEvent("test", () => CLog.E("test", "last words"));
        stage.Step();
        stage.Loop.Quit();
        Assert.Contains(Pages().SelectMany(Lines), line => line.Contains("last words"));
    }

    // A page that is being written is read with full sharing.
    static string[] Lines(string page)
    {
        using var reader = new StreamReader(new FileStream(page, FileMode.Open, FileAccess.Read, FileShare.ReadWrite));
        return reader.ReadToEnd().Split("\r\n");
    }

    /// <summary>
    /// The mask replaces a value together with its quotes, so a bare number gains quotes and an
    /// escaped string loses its backslashes. An escaped quote does not end the token, a code of 0
    /// stays readable, and percentage and zone are left alone.
    /// </summary>
    [Theory]
    [InlineData("https://host/login?phone=13800000000&code=1234&zone=86", "https://host/login?phone=***&code=***&zone=86")]
    [InlineData("""{"mode":0,"token":"ab\"c","phone":"13800000000","percentage":6}""", """{"mode":0,"token":"***","phone":"***","percentage":6}""")]
    [InlineData("""{"phone": 13800000000, "code": 0}""", """{"phone": "***", "code": 0}""")]
    [InlineData("""{"data":"{\"phone\":\"13800000000\",\"mode\":\"a\"}"}""", """{"data":"{\"phone\":"***",\"mode\":\"a\"}"}""")]
    public void NoSecretStandsInThePages(string text, string logged)
    {
        List<string> heard = [];
        void Listen(byte type, string tag, string time, string line, LogStack stack, string color) => heard.Add(line);
        CLog.onLogEvent += Listen;
        CLog.E("test", text);
        CLog.onLogEvent -= Listen;
        Assert.Equal([logged], heard);
    }

    [Fact]
    public void OnlyTheNewestFilesStay()
    {
        CLogTxtSave.Init(folder.Path, "log");
        // Writes 000 to 100, one file above the limit of 100, so only 000 has to go.
        for (int i = 0; i < 101; i++) File.WriteAllText(CFile.CreateDir(folder["log/day"]) + $"/{i:000}.html", "");
        CLogTxtSave.LimiteLogfileNumber();
        string[] left = Pages();
        Assert.Equal(100, left.Length);
        Assert.EndsWith("001.html", left[0]);
    }

    [Fact]
    public void StacksShowWhoLogged()
    {
        CSConfig.SetStage3d(true, false);
        string stack = Assert.Single(LogLines.During(() => CLog.i("t", "m"))).Stack;
        // The stack begins with the test itself, so the logger's own frames are cut off. CLog.W
        // below carries no stack under this setting.
        Assert.StartsWith("at Tests.Foundation.LogTests", stack.TrimStart());
        Assert.Equal("", Assert.Single(LogLines.During(() => CLog.W("t", "m"))).Stack);

        // Kept by a sink and read after the call, on another thread.
        LogStack kept = default;
        void Keep(byte kind, string tag, string time, string text, LogStack stack, string color) => kept = stack.Keep();
        CLog.onLogEvent += Keep;
        Fail("m");
        CLog.onLogEvent -= Keep;
        Assert.Contains(nameof(Fail), kept.Text);
    }

    static void Fail(string message)
    {
        // Thrown and not just created, because an exception gets its stack trace only when it is
        // thrown.
        try { throw new IOException(message); }
        catch (IOException e) { CLog.Ee("t", "reading", e); }
    }

    [Fact]
    public void QuestionsWithoutAViewAreAnsweredNo()
    {
        bool? answer = null;
        ITips view = CTips._tips;
        // Without a view nobody can answer, so the callback must come back with no during the
        // call. The old view is put back below because the field is static.
        CTips._tips = null;
        var lines = LogLines.During(() => CTips.TipsView2("title", "text", "ok", "no", yes => answer = yes));
        CTips._tips = view;
        // Fails on null as well, so a callback that is never called does not pass.
        Assert.False(answer);
        Assert.Equal((CLogType.ExceptionError, "TipsView2.....tips==null......title....text"), ((CLogType)lines[0].Kind, lines[0].Text));
    }
}
