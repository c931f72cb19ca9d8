/*
 * These tests check the picture tools and the GIF player by pixel values. Grid writes each pixel's
 * column into its red and its row into its green, and Columns reads back the reds of the first
 * row, so an expected string names the source columns that a tool has taken.
 */
using CSAppScripts;
using MusicEngine.Recording;
using StageEngine;
using Xunit;

namespace Tests.Recording;

[Collection("stage")]
public sealed class PictureToolTests
{
    /// <summary>Red tells a pixel's column, green its row.</summary>
    static Texture Grid(int side)
    {
        var texture = new Texture(side, side);
        texture.SetPixels([.. Enumerable.Range(0, side * side).Select(i => new Color32((byte)(i % side), (byte)(i / side), 0))]);
        return texture;
    }

    static string Columns(Texture texture) => string.Join(' ', texture.GetPixels()[..texture.Width].Select(pixel => pixel.r));

    [Fact]
    public void Cuts_and_new_sizes_take_the_right_columns()
    {
        using StageFixture stage = new();
        Assert.Equal("7 8 9", Columns(CTexture2D.Tex2DSplit(Grid(10), 9, 0, 3, 1)));
        // A cut that reaches past the edge is narrowed to what is there: six columns asked of four
        // give four.
        Assert.Equal("0 1 2 3", Columns(CTexture2D.Tex2DSplit(Grid(4), 0, 0, 6, 1)));
        Assert.Equal("0 2", Columns(CTexture2D.SizeSmall(Grid(4), new Vector2Int(2, 2))));
        Assert.Equal("0 0 0 1", Columns(CTexture2D.Arr_ToTex(CTexture2D.SizeBig(CTexture2D.Tex2DSplit22(Grid(2), 0, 0, 2, 2), 4, 4))));
    }

    [Fact]
    public void A_gif_loops_at_the_given_rate_and_a_quick_restart_does_not_double_it()
    {
        string path = Path.Combine(Directory.CreateTempSubdirectory("gif").FullName, "three.gif");
        Task made = Ffmpeg.Run("-f", "lavfi", "-i", "color=black:s=8x8:r=1:d=3,format=rgb24,geq=r=N*110:g=0:b=0", path);
        SpinWait.SpinUntil(() => made.IsCompleted);
        using StageFixture stage = new();
        var image = new SceneObject("Gif", typeof(UiRect)).Add<RawImage>();
        var animation = new GifPlayback.GifTextureData(image, 10);
        GifPlayback.LoadGif(path, animation.Init);
        stage.Step();
        Directory.Delete(Path.GetDirectoryName(path), true);
        foreach (bool isPlaying in (bool[])[true, false, true, false, true]) animation.SetIsPlay(isPlaying);

        // Another screen covers it for the time of one round.
        image.Object.Suspend();
        stage.Run(0.3f);
        image.Object.Active = true;

        List<int> shown = [];
        // The three frames have reds of 0, 110 and 220, and adding 55 before dividing by 110
        // rounds to the frame number. The first 0.05 seconds move each look to the middle of a
        // 0.1-second frame, away from its change. A loop started twice would skip numbers.
        for (stage.Run(0.05f); shown.Count < 5; stage.Run(0.1f)) shown.Add((image.Texture.GetPixels()[0].r + 55) / 110);
        Assert.Equal([2, 0, 1, 2, 0], shown);
    }
}
