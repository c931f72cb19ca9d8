/*
 * Checks the text helpers, the four-part ids, shuffling and the object serializer. Texts pairs a
 * computed string with the expected one, and GivesTheExpectedText compares them row by row. The
 * helper calls run while the table is built, so an exception in one row spoils the whole table and
 * not just its own case. The remaining tests need object identity, chance or exceptions, which
 * string pairs cannot express.
 */
using CSUtils;
using Xunit;

namespace Tests.Foundation;

public class TextTests
{
    /// <summary>
    /// Digits in base 62 run 0-9, a-z, A-Z, so a is 10 and Z is 61. NumberToStr cuts instead of
    /// rounding: 1999 gives 1.99K, and larger numbers keep three digits, as in 12.3K and 123K.
    /// SetColor leaves two lines as they are but colours the first two of three.
    /// </summary>
    public static TheoryData<string, string> Texts => new()
    {
        { CString.S_Hex10ToHex62(62), "10" },
        { CString.S_Hex10ToHex62(61), "Z" },
        { CString.S_Hex62ToHex10("aZ9").ToString(), (10 * 62 * 62 + 61 * 62 + 9).ToString() },
        { CString.GetFileSizeStr(1536), "1.50KB" },
        { CString.GetFileSizeStr(1073741824), "1024.00MB" },
        { CString.NumberToStr(1999), "1.99K" },
        { CString.NumberToStr(12345), "12.3K" },
        { CString.NumberToStr(123456), "123K" },
        { CString.NumberToStr(1234567), "1.23M" },
        { CString.NumberToStr(-1.5f), "-1.500" },
        { CString.TimeToHourStr(3725), "1h2m5s" },
        { CString.ClearChinese("abcdef.txt", 4), "a_.txt" },
        { CString.ClearChinese("dir/abcdef.png", 6), "dir/ef.png" },
        { CString.ClearChinese("中a"), "20013a" },
        { CString.S_EscapeURL("a.b?c", 100), "a-b4c" },
        { CString.StrFormat("/a/b/", 1, "/"), "a/b" },
        { CString.StrFormat("a", 4, "/"), "/a/" },
        { CString.DirFormat(@"a\b", 3), "a/b/" },
        { CString.STrim("  'x'  "), "x" },
        { CString.STrim("'"), "'" },
        { string.Join("|", CString.SplitModule("a{b{c}d}e", "{", "}")), "a|b{c}d|e" },
        { CString.DirNameLengthLimit("abcdefghij", 5), "ab-***-ij" },
        { CString.SetColor("a\nb", "ff0000"), "a\nb" },
        { CString.SetColor("a\nb\nc", "ff0000"), "<color=#ff0000> a\nb </color> \nc" },
        { CString.ToStr(new List<int>()), "null" },
        { CString.ToStr(new List<List<int>> { new() { 1, 2 }, new() { 3 } }), "1,_2+3" },
        { CString.ToStr(new Dictionary<string, string> { ["a"] = "x", ["b"] = "y" }), "a=obj,_b=obj" },
        { CString.Unicode_Unescape(CString.Unicode_Escape("音 a\n")), "音 a\n" },
        { CString.GetUTF8String([0xEF, 0xBB, 0xBF, (byte)'a']), "a" },
        { new DateTime(2021, 3, 5, 14, 7, 9).S_ToString(), "2021.3.5.14.7.9" },
        { "2021.3.5.14.7.9".S_DateTime().S_时间差值(new DateTime(2021, 3, 5, 15, 7, 9)).ToString(), "3600" },
        { CInt4.Get("3_8_11_5").strId, "3_08_011_005" },
        { CInt4.Get(300, 0, 0, 0).o_lenType.ToString(), "e10_short4" },
        { CInt4.Get(0, 70000, 0, 0).o_lenType.ToString(), "e12_int4" },
    };

    [Theory, MemberData(nameof(Texts))]
    public void GivesTheExpectedText(string actual, string expected) => Assert.Equal(expected, actual);

    [Fact]
    public void IdsOfTheSameNumbersAreOneObject()
    {
        CInt4 id = CInt4.Get(3, 8, 11, 5);
        // Leading zeros, wide commas, doubled separators and a trailing letter do not matter,
        // since ids are shared by their numbers.
        Assert.All(["3_8_11_5", "3_08_011_005", "3,8，11,5", "_3__8_11_5_x"], text => Assert.Same(id, CInt4.Get(text)));
        // Text without four numbers gives an id that reports isNull, whereas the array of three
        // below gives null itself.
        Assert.All(["3_8_11", "", "a_b_c_d", "0"], text => Assert.True(CInt4.Get(text).isNull()));
        Assert.Null(CInt4.Get([1, 2, 3]));
        Assert.Same(id, CInt4.Get(id.id));
    }

    [Fact]
    public void ShufflingKeepsEveryItem()
    {
        List<int> cards = [.. Enumerable.Range(0, 40)];
        List<int> drawn = cards.S_随机排序2(10);
        Assert.Equal(10, drawn.Distinct().Count());
        // Sorting the shuffled result restores the cards, so nothing is lost or doubled, and cards
        // itself must have stayed in order.
        Assert.Equal(cards, cards.S_随机排序().Order());
        // Could fail by pure chance, but with 40 cards that is 1 in 40 factorial.
        Assert.NotEqual(cards, cards.S_随机排序());
    }

    /// <summary>
    /// Contains a list of its own type, so the serializer has to handle nesting.
    /// </summary>
    public sealed class Shelf { public string Name; public List<Shelf> Parts; }

    [Fact]
    public void BytesBringBackTheObjectButNoForeignType()
    {
        byte[] bytes = CSerializer.S_BytesSerialize(new Shelf { Name = "乐器", Parts = [new() { Name = "鼓" }] });
        Assert.Equal("鼓", Assert.IsType<Shelf>(CSerializer.S_BytesDeserialize(bytes)).Parts[0].Name);
        Assert.Equal(["a", "b"],
            Assert.IsType<List<string>>(CSerializer.S_BytesDeserialize(CSerializer.S_BytesSerialize(new List<string> { "a", "b" }))));
        // Writing a Uri succeeds; the refusal comes on reading, when its type is looked up.
        byte[] foreign = CSerializer.S_BytesSerialize(new Uri("https://example.org"));
        Assert.Throws<TypeLoadException>(() => CSerializer.S_BytesDeserialize(foreign));
    }
}
