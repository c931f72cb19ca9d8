/*
 * Checks how pictures are loaded, shared and released by the one ImageLoader, using
 * single-coloured files read from disk or through the test world's service. Loading takes frames,
 * so tests call world.Until to run until a callback or sprite arrives. Whether a texture or sprite
 * was released is seen by comparing it with null, which an engine object equals once destroyed.
 */
using StageEngine;
using StgComm;
using Tests.Web;
using Xunit;

namespace Tests.Media;

[Collection("stage")]
public sealed class ImageLoaderTests : IDisposable
{
    readonly AppWorld world = new();
    readonly string files;
    static ImageLoader Loader => ImageLoader.Instance;

    public ImageLoaderTests()
    {
        files = world.Folder + "/files";
        MediaFiles.WritePicture(files + "/red.png", Color.red);
        MediaFiles.WritePicture(files + "/blue.png", Color.blue);
        world.Service.AddFolder("files", files);
    }

    public void Dispose() => world.Dispose();

    string Url(string name) => $"{world.Service.Address}/files/{name}.png";
    static Image NewImage() => new SceneObject("image").Add<Image>();
    /// <summary>
    /// One pixel is enough, as each picture has one colour.
    /// </summary>
    static Color32 Shown(Image image) => image.Sprite.Texture.GetPixels()[0];

    [Fact]
    public void A_picture_comes_with_a_fade_and_is_there_at_once_the_next_time()
    {
        Image first = NewImage(), second = NewImage();
        int calls = 0;
        Loader.LoadImage(Url("red"), first, callback: () => calls++);
        world.Until(() => calls == 1);
        Assert.Equal((Color32)Color.red, Shown(first));
        // The callback comes at the start of the fade, while the image is still nearly clear.
        Assert.True(first.Color.a < 0.2f);
        world.Stage.Run(0.6f);
        Assert.Equal(1, first.Color.a);

        Loader.LoadImage(Url("red"), second, callback: () => calls++);
        // No frame has run since the call, so a picture already held is set, and its callback
        // called, before LoadImage returns.
        Assert.Equal(2, calls);
        Assert.Same(first.Sprite, second.Sprite);
    }

    [Fact]
    public void A_row_used_again_shows_what_it_asked_for_last()
    {
        Image row = NewImage();
        List<string> told = [];
        Loader.LoadImage(Url("red"), row, callback: () => told.Add("red"));
        // This request fails, and its late failure must not disturb the blue one that follows.
        Loader.LoadImage(Url("missing"), row);
        Loader.LoadImage(Url("blue"), row, callback: () => told.Add("blue"));
        world.Until(() => told.Count > 0);
        // Answers that come late get time to overwrite the row or to call back; "red" must do
        // neither.
        world.Stage.Run(0.5f);
        Assert.Equal(["blue"], told);
        Assert.Equal((Color32)Color.blue, Shown(row));
    }

    [Fact]
    public void Pictures_go_when_nobody_alive_shows_them()
    {
        Image gone = NewImage(), stays = NewImage();
        int calls = 0;
        Loader.LoadImage(Url("red"), gone, callback: () => calls++);
        Loader.LoadImage(files + "/blue.png", stays, callback: () => calls++);
        world.Until(() => calls == 2);
        Texture red = gone.Sprite.Texture, blue = stays.Sprite.Texture;
        EngineObject.DestroyNow(gone.Object);
        // Releases only what has no living image, so blue stays. The full clearing below takes
        // blue as well, though an image still shows it.
        Loader.ReferenceDic_Clear();
        Assert.True(red == null && blue != null);
        Loader.clearMemoryCache();
        Assert.True(blue == null);
    }

    [Fact]
    public void A_level_goes_as_a_whole_and_the_one_below_is_as_it_was()
    {
        List<Sprite> got = [];
        void Load(params string[] names)
        {
            foreach (string name in names)
            {
                Image image = NewImage();
                Loader.LoadImage(files + "/" + name + ".png", image, callback: () => got.Add(image.Sprite));
                // Waiting for each one keeps got in the order of the names, which the checks by
                // position need.
                world.Until(() => image.Sprite != null);
            }
        }
        for (int i = 0; i < 5; i++) MediaFiles.WritePicture($"{files}/{i}.png", Color.green);
        Load("red");
        Loader.CreateSPCacheStack();
        // Asking for "0" again makes it the latest used, though it was loaded first. Keeping two
        // therefore leaves "4" and "0", and "1" to "3" go.
        Load("0", "1", "2", "3", "4", "0");
        Loader.clearMemoryStackCache(2);
        Assert.Equal([true, false, false, false, true], got.Skip(1).Take(5).Select(s => s != null));
        Loader.RemoveSPCacheStack();
        // No level is left to remove by now. The second call must leave the lowest one alone, so
        // "red", the first of the seven entries, survives.
        Loader.RemoveSPCacheStack();
        Assert.Equal([true, false, false, false, false, false, false], got.Select(s => s != null));
    }

    [Fact]
    public void A_list_of_pictures_keeps_its_order_and_ends_in_any_case()
    {
        List<Sprite> sprites = [];
        bool isOver = false;
        // The missing file and the empty name each leave a null in their place, so positions still
        // match the request, and the final callback comes all the same.
        Loader.LoadImages([Url("blue"), Url("missing"), files + "/red.png", ""], sprites, () => isOver = true);
        world.Until(() => isOver);
        Assert.Equal([(Color32)Color.blue, null, (Color32)Color.red, null], sprites.Select(s => s?.Texture.GetPixels()[0]));
    }
}
