using System.Net.Sockets;
using CLogCatTools;
using CServer;
using CSUtils;
using StageEngine;
using StgUtils;
using Tests.App;
using Xunit;

namespace Tests.Net;

[Collection("stage")]
public class LogToolTests
{
    static string Pages(string folder)
    {
        CLogTxtSave.SaveAllLogData();
        static string Read(string page)
        {
            using var reader = new StreamReader(new FileStream(page, FileMode.Open,
                FileAccess.Read, FileShare.ReadWrite | FileShare.Delete));
            return reader.ReadToEnd();
        }
        return Directory.Exists(folder)
            ? string.Concat(Directory.GetFiles(folder, "*.html", SearchOption.AllDirectories).Select(Read))
            : "";
    }

    [Fact]
    public void Each_device_gets_pages_of_its_own_below_the_root_and_no_markup()
    {
        using Wire wire = new();
        string root = wire.World.Folder + "/received";
        CS_LogCatServer.CLogCatServer.__Main(new() { ["port"] = (int)wire.Port, ["logRootDir"] = root });
        using Socket first = wire.Connect(), second = wire.Connect();

        first.Send([.. CBytes.MessageSerialize(2, 2, "../up"), .. LogFrames.Of(0, "", "<i>", "<script>a▅b", "", "' onclick='x")]);
        second.Send([.. CBytes.MessageSerialize(2, 2, "pad"), .. CBytes.MessageSerialize(6, 3, "short"),
            .. CBytes.MessageSerialize(5, 3, "old▅▅9▅")]);
        wire.Until(() => Pages(root + "/pad/log").Contains("stage...........old") && Pages(root + "/／up/log").Contains("&lt;script>a▅b"));

        Assert.DoesNotContain("a▅b", Pages(root + "/pad"));
        Assert.All(["<i>", "onclick='x"], markup => Assert.DoesNotContain(markup, Pages(root)));
        CTcpServerL3.CloseListener();
    }

    [Fact]
    public void The_app_pushes_its_hello_and_its_newest_lines_and_gives_up_after_four_more_attempts()
    {
        using Wire wire = new();
        AppConfig.RegisterCfg($"isSendLog=1\nsendLogPort={wire.Port}", null);
        CLogCat.__Init();
        wire.Until(() => wire.Logged("tcp链接失败了") == 1);
        for (int i = 0; i < 500; i++) CLog.i("test", $"line {i}", false);
        using var server = new TcpListener(System.Net.IPAddress.Loopback, wire.Port);
        server.Start();
        wire.Until(server.Pending);

        List<string> got = [];
        using (Socket peer = server.AcceptSocket())
        {
            server.Stop();
            byte[] old = null;
            wire.Until(() =>
            {
                byte[] bytes = Wire.Take(peer, peer.Available);
                CBytes.RecvCuttingBytes(bytes, bytes.Length, ref old, payload => got.Add(System.Text.Encoding.UTF8.GetString(payload)));
                return got.Exists(line => line.Contains("▅line 499▅▅"));
            });
        }
        Assert.Equal("\x02\x02" + CLogCat.GetInstance().deviceInfo, got[0]);
        Assert.InRange(got.Count(line => line.StartsWith("\x06\x03test▅")), 390, 400);

        wire.Until(() => wire.Logged("tcp链接失败了") == 4);
        wire.World.Stage.Run(5);
        Assert.Equal(5, wire.Logged("tcp开始链接"));
    }

    [Fact]
    public void The_statistics_group_equal_exceptions_and_delete_only_inside_a_given_window()
    {
        using Web.AppWorld world = new(withService: false);
        string root = world.Folder + "/pages", opened = null;
        for (int i = 0; i < 12; i++)
        {
            CLogTxtSave writer = CLogTxtSave.OpenSeries($"{root}/device{i}");
            writer.AddForeign(4, "", "1_1", $"No file {i} at /storage/user{(char)('a' + i)}/x.mp3",
                "at Load\nat Main", i % 2 == 0 ? "ff0000" : "");
            writer.AddForeign(4, "", "1_1", "Another thing", "at Load\nat Main", "");
            writer.Clear();
        }
        foreach (int year in new[] { 2022, 2023 }) CFile.WriteAllText($"{root}/{year}年01月02号/old.html", "");
        CSOutputData.OpenPage = path => opened = path;

        CLogCatTools_CSMain.__Main(new() { ["logListDir"] = root, ["urlReplaceLocal"] = root, ["urlReplaceRemote"] = "https://logs" });
        string report = File.ReadAllText(opened);
        string[] parts = ["统计的文件数量=14", "报错数量=12__涉及文件数量=12____No file", "12____Another", "还有2文件", "at Load<br>at Main", "log编号=2"];
        Assert.All(parts, part => Assert.Contains(part, report));
        Assert.Equal(20, report.Split("href=\"https://logs/device").Length - 1);

        Assert.Equal(13, CLogCatTools_CSMain.AnalyData(root, "", "2022年01月01号-2023年12月31号"));
        Assert.Equal((false, true), (Directory.Exists(root + "/2022年01月02号"), Directory.Exists(root + "/2023年01月02号")));
    }

    [Theory]
    [InlineData("developer_password=Sesame\n", "sESAME", true)]
    [InlineData("developer_password=Sesame\n", "barley", false)]
    [InlineData("", "", false)]
    public void The_gesture_and_the_password_open_the_panel_whose_editor_keeps_secrets(string settings, string typed, bool opens)
    {
        using AppRun app = new();
        string file = Platform.DataFolder + "/AppConfig.txt";
        CFile.WriteAllText(file, settings + "volume=1\n", null);
        app.ToMenu();

        (float X, float Y)[] corners = [(0.9f, 0.9f), (0.1f, 0.9f), (0.9f, 0.9f), (0.1f, 0.1f), (0.1f, 0.1f)];
        // Only who rests in the first corner means it.
        foreach (int rest in (int[])[2, 130])
        {
            Assert.False(AppRun.Shows("请输入内部开发者密码"));
            foreach ((int i, (float x, float y)) in corners.Index())
            {
                TouchPhase phase = i == 0 ? TouchPhase.Began : i == 4 ? TouchPhase.Ended : TouchPhase.Moved;
                Touches.Feed(0, new Vector2(x * Platform.ScreenWidth, y * Platform.ScreenHeight), phase);
                app.Frames(i == 0 ? rest : 2);
            }
        }
        app.WaitFor("请输入内部开发者密码");
        SystemTipsUI.GetInstance().root.Object.GetInChildren<InputField>().Value = typed;
        app.Tap("打开");
        app.WaitFor(opens ? "编辑" : "密码错误");
        if (!opens) return;

        app.Tap("编辑");
        app.Tap("AppConfig.txt");
        InputField editor = SceneObject.FindComponents<InputField>().Single(field => field.Multiline);
        Assert.Equal("developer_password=***\nvolume=1\n", editor.Value);
        editor.Value = editor.Value.Replace("volume=1", "volume=2");
        app.Tap("保存");
        Assert.Equal("developer_password=Sesame\nvolume=2\n", File.ReadAllText(file));
    }
}
