using CSUtils;
using Xunit;

namespace Tests.Foundation;

public class ConfigurationTests
{
    [Fact]
    public void ReadsConfigurationText()
    {
        Dictionary<string, string> values = null, lines = null;
        FieldGet_Dictionary.LoadData("A=1\r\nb = 2\r\nc\n//d=4\n# e=5\nf=x y\ng=h=i", ref values, ref lines);
        Assert.Equal(new Dictionary<string, string> { ["a"] = "1", ["b"] = "2", ["//d"] = "4", ["#"] = "e", ["f"] = "x", ["g"] = "h" }, values);
        Assert.Equal(["A=1", "b = 2", "# e=5", "f=x y", "g=h=i"], lines.Values);
        Assert.Equal(1, FieldGet_Dictionary.GetInt(values, "A"));
        Assert.Equal(7, FieldGet_Dictionary.GetInt(values, "f", 7));
    }

    [Fact]
    public void ScriptNumbersConvertWhenNothingIsLost()
    {
        Dictionary<string, object> map = new()
        {
            ["l"] = 3L,
            ["d"] = 3.0,
            ["half"] = 3.5,
            ["huge"] = 1L << 40,
            ["text"] = "12",
            ["yes"] = 1.0,
            ["none"] = null
        };
        Assert.Equal([3, 3, -1, -1, 12, -1], new[] { "l", "d", "half", "huge", "text", "none" }.Select(key => FieldGet_DictionarySO.GetInt(map, key, -1)));
        Assert.Equal(3.5f, FieldGet_DictionarySO.GetFloat(map, "half"));
        Assert.True(FieldGet_DictionarySO.GetBool(map, "YES"));
    }

    [Fact]
    public void CommandsTakeArgumentsAndFiles()
    {
        using var folder = new TempFolder();
        File.WriteAllText(folder["a.txt"], "port = 9000\nx=1");
        File.WriteAllText(folder["b.txt"], "x=2");
        Dictionary<string, object> got = null;
        Command.Register(arguments => got = arguments, "启动测试", "StartTest");

        Command.Cmd("启动测试", "Port=9000", "dir='D E'", "a=b=c", "dropped");
        Assert.Equal(new Dictionary<string, object> { ["port"] = "9000", ["dir"] = "D E", ["a"] = "b" }, got);
        Command.Cmd("starttest", "cfg", folder["a.txt"], folder["b.txt"]);
        Assert.Equal(new Dictionary<string, object> { ["port"] = "9000", ["x"] = "2" }, got);
        got = null;
        Command.Cmd("STARTTEST");
        Assert.Null(got);
    }
}
