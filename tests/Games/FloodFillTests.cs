/*
 * Checks the two flood fills of a texture on tiny pictures written as text, one letter per pixel
 * and "/" between rows. Draw turns such a text into a texture, a test fills from one point, and
 * Read turns the pixels back into text for comparison. Both helpers go through the same colour
 * table, so every colour that a fill may leave behind needs an entry there.
 */
using CSGames;
using StageEngine;
using Xunit;

namespace Games;

[Collection("stage")]
public sealed class FloodFillTests
{
    static readonly Dictionary<char, Color32> paints = new()
    {
        ['.'] = new(255, 255, 255),
        ['#'] = new(0, 0, 0),
        ['o'] = new(255, 0, 0),
        ['~'] = new(254, 255, 255)
    };

    /// <summary>Rows from the top, as one sees them.</summary>
    static Texture Draw(string rows)
    {
        string[] lines = rows.Split('/');
        Texture picture = new(lines[0].Length, lines.Length);
        // SetPixels takes the lowest row first, so the rows are turned round here and again in
        // Read.
        picture.SetPixels([.. lines.Reverse().SelectMany(line => line.Select(c => paints[c]))]);
        return picture;
    }

    static string Read(Texture picture) =>
        string.Join(
            '/',
            picture.GetPixels()
                .Select(pixel => paints.First(paint => paint.Value == pixel).Key)
                .Chunk(picture.Width)
                .Reverse()
                .Select(line => new string(line)));

    // The point counts from the lower left corner.
    [Theory]
    [InlineData("...#./.###./.#.../.#.#.", 0, 0, "ooo#./o###./o#.../o#.#.")]
    [InlineData("...#./.###./.#.../.#.#.", 4, 3, "...#o/.###o/.#ooo/.#o#o")]
    [InlineData("#.#/.#./#.#", 1, 2, "#o#/.#./#.#")]
    [InlineData("..~/~~~/...", 0, 0, "..~/~~~/ooo")]
    [InlineData("ooo/.../ooo", 1, 2, "ooo/.../ooo")]
    public void One_touch_fills_what_hangs_together(string before, int x, int y, string after)
    {
        using StageFixture stage = new();
        Texture picture = Draw(before);
        picture.FloodFillArea(x, y, Color.red);
        Assert.Equal(after, Read(picture));
    }

    [Fact]
    public void Up_to_a_border_all_colours_are_filled()
    {
        using StageFixture stage = new();
        // The start pixel (2, 2) is already red. A fill up to a border must spread from it all the
        // same.
        Texture picture = Draw(".~o#./~o.#./####.");
        picture.FloodFillBorder(2, 2, Color.red, Color.black);
        Assert.Equal("ooo#./ooo#./####.", Read(picture));
    }
}
