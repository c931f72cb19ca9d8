using System.Net.Sockets;
using System.Text;
using CSUtils;
using Xunit;

namespace Tests.Net;

[Collection("stage")]
public sealed class FileServerTests : IDisposable
{
    const string Code = "X-Access-Code: knock-knock\r\n";

    readonly Wire wire = new();
    readonly string outside, root;

    public FileServerTests()
    {
        outside = wire.World.Folder + "/served";
        root = outside + "/root";
        CFile.WriteAllText(outside + "/secret.txt", "TOP SECRET", null);
        CFile.WriteAllText(root + "/a&b c.txt", "<b>text", null);
        CFile.WriteAllText(root + "/sub/film.mp4", "0123456789", null);
        if (!OperatingSystem.IsWindows()) Directory.CreateSymbolicLink(root + "/link", outside);
        RegisterCmd_CSUtils.Register();
        Command.Cmd("启动web服务", $"port={wire.Port}", "webRootDir=" + root, "accessCode=knock-knock", "isTest=1");
    }

    public void Dispose()
    {
        Command.Cmd("关闭web服务");
        wire.Dispose();
    }

    string Get(string target, string headers = "") => wire.Ask($"GET {target} HTTP/1.1\r\n{headers}\r\n");

    string Post(string target, string body, string headers = Code) =>
        wire.Ask($"POST {target} HTTP/1.1\r\nContent-Length: {body.Length}\r\n{headers}\r\n{body}");

    [Theory]
    [InlineData("/", "", "<a href=\"a%26b%20c.txt\">a&amp;b c.txt</a>")]
    [InlineData("/sub/../", "", "当前是根目录")]
    [InlineData("/sub/", "", "返回父目录")]
    [InlineData("/../", "", "404 文件不存在")]
    [InlineData("/a%26b%20c.txt", "Accept: text/html\r\n", "&lt;b&gt;text</pre>")]
    [InlineData("/sub/film.mp4", "Accept: text/html\r\n", "/sub/film.mp4' type='video/mp4'")]
    [InlineData("/sub/film.mp4", "accept: */*\r\nRange: bytes=7-\r\n", "Content-Range: bytes 7-9/10")]
    [InlineData("/File.ReadAllTxt?filePath=a%26b+c.txt", "", "\r\n\r\n<b>text\n")]
    [InlineData("/File.ReadAllTxt?filePath=", "", "\r\n\r\n0\n")]
    [InlineData("/File.ReadAllTxt", "", "File Not Found..")]
    [InlineData("/Directory.GetFiles?isGetFileSystemType=2", "", "\r\n\r\n0█sub\nfilm.mp4\n")]
    [InlineData("/a b", "", "hello word")]
    [InlineData("/", "Host: evil.example\r\n", "401 Unauthorized")]
    [InlineData("/", "Host: localhost\r\nOrigin: http://evil.example\r\n", "401 Unauthorized")]
    [InlineData("/", "Host: localhost\r\nSec-Fetch-Site: cross-site\r\n", "401 Unauthorized")]
    [InlineData("/", "Host: localhost\r\nOrigin: http://localhost\r\n", "200 OK")]
    [InlineData("/", "Host: evil.example\r\nAuthorization: Basic Omtub2NrLWtub2Nr\r\n", "200 OK")]
    [InlineData("/FileUpload?uploadType=1&filePath=sub/film.mp4", "Authorization: Basic Omtub2NrLWtub2Nr\r\n", "403 Forbidden")]
    public void It_answers(string target, string headers, string part)
    {
        string answer = Get(target, headers);
        Assert.Contains(part, answer);
        Assert.DoesNotContain("Access-Control-Allow-Origin", answer);
    }

    [Fact]
    public void No_call_reaches_outside_the_root_and_the_code_is_never_logged()
    {
        string[] folders = ["../", "sub/../../", "..%2F", "..%5C", "link/", outside + "/", root + "/../"];
        foreach (string folder in folders)
        {
            string file = folder + "secret.txt";
            string[] answers =
            [
                Get("/" + file, "Accept: text/html\r\n"),
                Get("/" + folder),
                Post("/" + file, ""),
                Get("/File.ReadAllTxt?accessCode=knock-knock&filePath=" + file),
                Post("/File.ReadAllBytes?postDataType=json", $"{{\"filePath\":\"{file}\"}}"),
                Get("/File.folderBrowser?isTop=1&isGetFileSystemType=3&dir=" + folder),
                Post("/File.WriteAllBytes?postDataType=blob&filePath=" + file, "x"),
                Post("/FileUpload?postDataType=blob&uploadType=1&filePath=" + file, ""),
                Post("/FileUpload?postDataType=blob&uploadType=2&fileLength=9&filePath=" + folder + "new", "x"),
            ];
            Assert.All(answers, answer => Assert.StartsWith("HTTP/1.1 404", answer));
        }
        Assert.Equal("TOP SECRET", File.ReadAllText(Assert.Single(Directory.GetFiles(outside))));
        Assert.Equal(0, wire.Logged("knock-knock"));
    }

    [Fact]
    public void A_long_body_is_saved_whole_and_the_connection_ends_two_seconds_later()
    {
        string body = string.Concat(Enumerable.Range(0, 40_000));
        using Socket socket = wire.Connect();
        string head = $"POST /File.WriteAllBytes?postDataType=txt&filePath=new/f HTTP/1.1\r\ncontent-length: {body.Length}\r\n{Code}\r\n";
        socket.Send(Encoding.UTF8.GetBytes(head + body));
        wire.Pass(2);

        Assert.EndsWith("数据保存完成了\n", new StreamReader(new NetworkStream(socket)).ReadToEnd());
        Assert.Equal(body, File.ReadAllText(root + "/new/f"));
    }

    [Fact]
    public void A_chunk_out_of_place_is_not_written_and_told_where_to_go_on()
    {
        string Chunk(int start, string bytes) =>
            Post($"/FileUpload?postDataType=blob&uploadType=2&filePath=f&fileLength=6&fileStartPos={start}&fileEndPos={start + 2}",
                bytes)[^2..^1];

        Assert.Equal(["2", "2", "4", "6"], [Chunk(0, "ab"), Chunk(4, "ef"), Chunk(2, "cd"), Chunk(4, "ef")]);
        Assert.Equal("abcdef", File.ReadAllText(root + "/f"));
    }
}
