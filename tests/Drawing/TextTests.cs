/*
 * Checks how texts are broken into lines, turned into quads and measured, and that the font files
 * are there. Most tests give a TextLayout its text and settings through Set, then read its lines
 * or let Build write the quads into a MeshBuilder. No picture is taken; the positions in the mesh
 * are enough. The last test points the static Platform.PackagedFolder to a damaged copy and has to
 * put it back.
 */
using StageEngine;
using Xunit;

[Collection("stage")]
public class TextTests
{
    static TextSettings Plain(int size = 20, TextAlign align = TextAlign.UpperLeft, bool wrap = true, bool truncate = false) =>
        new(Font.Default, size, FontStyle.Normal, Color.white, align, 1, true, wrap, truncate);

    [Theory]
    [InlineData("一二三四五六", 60, "一二三|四五六")]
    [InlineData("一二三，四五", 60, "一二|三，四|五")] // a comma never begins a line
    [InlineData("一二（三四）", 60, "一二|（三|四）")] // nor does a bracket open at its end
    [InlineData("do re mi fa", 52, "do re |mi fa")]
    [InlineData("one\n\ntwo", 500, "one||two")]
    [InlineData("一<b>二</b>三<x>", 500, "一二三<x>")] // marks it does not know are text
    public void Lines_break_where_a_reader_expects_it(string text, float width, string expected)
    {
        var layout = new TextLayout();
        layout.Set(text, Plain(), new Vector2(width, 200));
        string[] lines = expected.Split('|');
        Assert.Equal(lines.Length, layout.LineCount);
        // The expected width comes from the advances of the font. Blanks at the end of a line are
        // left out: in "do re |mi fa" the first line keeps its blank but is not wider for it.
        float widest = lines.Max(l => l.TrimEnd().Sum(c => Font.Default.Advance(c, 20)));
        Assert.Equal(widest, layout.Size.x, 0.01f);
    }

    [Fact]
    public void Every_character_of_a_lesson_has_a_picture_in_every_font()
    {
        foreach (string name in new[] { "Font/PingFang", "Arial.ttf", "ZCOOL KuaiLe", "Font/Exclude/站酷快乐体2016修订版" })
        {
            var mesh = new MeshBuilder();
            var layout = new TextLayout();
            const string text = "音乐课堂ABCgj123♯♭♪★①→，。！：《》";
            layout.Set(text, Plain() with { Font = Font.Get(name) }, default);
            layout.Build(mesh, Vector2.zero, 1);
            // Four corners for each character, so none may be dropped; a quad at least 1 wide
            // shows that something is there to be seen.
            Assert.Equal(text.Length * 4, mesh.Vertices.Count);
            Assert.All(mesh.Vertices.Chunk(4), quad => Assert.True(quad[2].Position.x - quad[0].Position.x >= 1));
        }
    }

    /// <summary>Spelt syllables, signs of music and little pictures, as teachers write them.</summary>
    [Theory]
    [InlineData("Noto Sans SC", "āǎēěīǐōǒūǔǖǘǚǜ 𝄞𝄢𝄪𝄫𝄐𝄽 🎵👏🎻🥁🪗😀❤️👩‍🏫")]
    [InlineData("ZCOOL KuaiLe", "mǎ 𝄞 🎹 √龑")]
    public void What_a_teacher_writes_is_never_an_empty_box(string font, string text)
    {
        // The diagonal of the sign's first quad serves as its fingerprint. A sign that paints
        // nothing gives zero, which differs from the box and passes.
        Vector3 SizeOf(string sign)
        {
            var mesh = new MeshBuilder();
            var layout = new TextLayout();
            layout.Set(sign, Plain(100) with { Font = Font.Get(font) }, default);
            layout.Build(mesh, Vector2.zero, 1);
            return mesh.Vertices.Count == 0 ? default : mesh.Vertices[2].Position - mesh.Vertices[0].Position;
        }
        // A character from the private use area, taken as one that the fonts lack, so its size is
        // that of the empty box. The large size of 100 helps to tell real signs from it.
        Vector3 box = SizeOf("\uE999");
        Assert.DoesNotContain(text.EnumerateRunes(), rune => SizeOf(rune.ToString()) == box);
    }

    [Fact]
    public void Glyphs_keep_whole_pixels_between_them_at_any_window_size()
    {
        var mesh = new MeshBuilder();
        var layout = new TextLayout();
        layout.Set("节奏 rhythm", Plain(31, TextAlign.MiddleCenter), new Vector2(333, 77));
        // Pixels for one unit. Neither this nor the starting point is a round number, so the
        // corners fall on whole pixels only if the layout rounds them after scaling.
        const float sharp = 1.37f;
        layout.Build(mesh, new Vector2(-12.3f, 4.4f), sharp);
        foreach (Vertex v in mesh.Vertices)
        {
            Assert.Equal(MathF.Round(v.Position.x * sharp), v.Position.x * sharp, 0.01f);
            Assert.Equal(MathF.Round(v.Position.y * sharp), v.Position.y * sharp, 0.01f);
        }
    }

    [Fact]
    public void A_text_mark_is_found_where_it_was_put()
    {
        var layout = new TextLayout();
        layout.Set("一二三四\n五", Plain() with { RichText = false }, new Vector2(60, 100));
        // A width of 60 holds three characters of size 20, so index 3 starts a wrapped line, 5 the
        // line after the break, and 6 is the end of the text. The small shift moves the point from
        // the caret's edge into the character.
        foreach (int index in new[] { 0, 1, 3, 4, 5, 6 })
            Assert.Equal(index, layout.IndexAt(layout.CaretAt(index) + new Vector2(1, 2)));
    }

    [Theory]
    [InlineData("Noto Sans SC", false)]
    [InlineData("Nunito", false)]
    [InlineData("ZCOOL KuaiLe", true)]
    public void A_font_that_is_missing_or_damaged_is_named_at_the_start(string family, bool isThere)
    {
        // Must pass with the whole folder first, so that the later exception can only come from
        // the one file that was changed.
        Font.RequireFiles();
        string whole = Platform.PackagedFolder, folder = Directory.CreateTempSubdirectory("fonts").FullName;
        try
        {
            Directory.CreateDirectory(folder + "/Font");
            foreach (string file in Directory.GetFiles(whole + "/Font")) File.Copy(file, $"{folder}/Font/{Path.GetFileName(file)}");
            // A file that is there but holds no font has to be reported just like a missing one,
            // with the name of its family.
            if (isThere) File.WriteAllText($"{folder}/Font/{family}.ttf", "no font");
            else File.Delete($"{folder}/Font/{family}.ttf");
            Platform.PackagedFolder = folder;
            Assert.Contains($"\"{family}\"", Assert.Throws<FileNotFoundException>(Font.RequireFiles).Message);
        }
        finally
        {
            // The folder is static and used by other tests, so it is put back even when an
            // assertion fails, and before the copy is deleted.
            Platform.PackagedFolder = whole;
            Directory.Delete(folder, true);
        }
    }
}
