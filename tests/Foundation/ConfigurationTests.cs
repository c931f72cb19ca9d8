/*
 * Turns text into settings in three ways and checks each: configuration files, typed lookups and
 * command lines. The first two tests call the static readers directly on dictionaries. The third
 * registers a handler with Command and runs it by name, so the captured dictionary shows what
 * became of the arguments.
 */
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
        // Spaces split a line just as equals signs do, and the first two pieces become lower-case
        // key and value: "# e=5" gives # and e, "g=h=i" gives g and h.
        Assert.Equal(new Dictionary<string, string> { ["a"] = "1", ["b"] = "2", ["//d"] = "4", ["#"] = "e", ["f"] = "x", ["g"] = "h" },
            values);
        Assert.Equal(["A=1", "b = 2", "# e=5", "f=x y", "g=h=i"], lines.Values);
        Assert.Equal(1, FieldGet_Dictionary.GetInt(values, "A"));
        Assert.Equal(7, FieldGet_Dictionary.GetInt(values, "f", 7));
    }

    enum Wide : long { Three = 3 }

    /// <summary>
    /// The fallback is -1, or true for the flag. 3L answers GetLong while GetInt falls back, and
    /// unreadable text gives 0 instead of the fallback.
    /// </summary>
    [Theory]
    [InlineData(3, 3, 3f, -1, true)]
    [InlineData(DayOfWeek.Wednesday, 3, 3f, -1, true)]
    [InlineData(3L, -1, -1f, 3, true)]
    [InlineData(Wide.Three, -1, -1f, 3, true)]
    [InlineData(0L, -1, -1f, 0, false)]
    [InlineData(3f, -1, 3f, -1, true)]
    [InlineData(3.0, -1, -1f, -1, true)]
    [InlineData((ushort)3, -1, -1f, -1, true)]
    [InlineData(true, 1, 1f, 1, true)]
    [InlineData("3", 3, 3f, 3, false)]
    [InlineData("x", 0, 0f, 0, false)]
    [InlineData(null, -1, -1f, -1, true)]
    public void AParameterIsReadAsItsOwnTypeOnly(object value, int whole, float real, long wide, bool flag)
    {
        Dictionary<string, object> map = new() { ["v"] = value };
        Assert.Equal(
            (whole, real, wide, flag),
            (FieldGet_DictionarySO.GetInt(map, "V", -1), FieldGet_DictionarySO.GetFloat(map, "V", -1),
                FieldGet_DictionarySO.GetLong(map, "V", -1),
                FieldGet_DictionarySO.GetBool(map, "V", true)));
    }

    [Fact]
    public void CommandsTakeArgumentsAndFiles()
    {
        using var folder = new TempFolder();
        File.WriteAllText(folder["a.txt"], "port = 9000\nx=1");
        File.WriteAllText(folder["b.txt"], "x=2");
        Dictionary<string, object> got = null;
        Command.Register(arguments => got = arguments, "启动测试", "StartTest");

        // An argument without an equals sign is ignored, and single quotes around a value are
        // stripped.
        Command.Cmd("启动测试", "Port=9000", "dir='D E'", "a=b=c", "dropped");
        Assert.Equal(new Dictionary<string, object> { ["port"] = "9000", ["dir"] = "D E", ["a"] = "b" }, got);
        // After cfg the arguments are files, read in order, so x=2 from the second replaces x=1.
        Command.Cmd("starttest", "cfg", folder["a.txt"], folder["b.txt"]);
        Assert.Equal(new Dictionary<string, object> { ["port"] = "9000", ["x"] = "2" }, got);
        got = null;
        // An empty dictionary would fail here; a null one or no call passes.
        Command.Cmd("STARTTEST");
        Assert.Null(got);
    }
}
