using System.Text.Json.Nodes;
using CSAppScripts;
using SkiaSharp;
using StageEngine;
using Xunit;

namespace Games;

sealed class FillColorGame : IGamePlays
{
    public IEnumerable<GamePlay> Plays =>
    [
        new(40, "colours a picture", Colour, "completed=0 getStar=-1"),
        new(40, "changes its mind and leaves it white", ChangeMind, "completed=0 getStar=-1"),
        new(40, "colours a page from the web", child => ColourPage(child, isScanned: false), "completed=0 getStar=-1"),
        new(40, "colours a page from a scanner", child => ColourPage(child, isScanned: true), "completed=0 getStar=-1"),
        new(40, "colours a page of lines without paper", child => ColourPage(child, isScanned: false, isClear: true), "completed=0 getStar=-1"),
    ];

    /// <summary>Colours and places, in parts of the picture from its lower left corner.</summary>
    static readonly (string Color, float X, float Y)[] strokes =
    [
        ("#BFE6FF", 0.5f, 0.95f),
        ("#FF6B6B", 0.3f, 0.745f),
        ("#FFC93C", 0.3f, 0.66f),
        ("#3DC98A", 0.3f, 0.57f),
        ("#4DA3FF", 0.5f, 0.6f),
        ("#FFC93C", 0.12f, 0.88f),
        ("#BFE58A", 0.05f, 0.2f),
        ("#FF6B6B", 0.21f, 0.15f),
    ];

    static void Colour(Child child)
    {
        foreach ((string color, float x, float y) in strokes)
        {
            child.Tap("ColorGroups/" + color);
            child.Tap("PaintArea/ChooseImg", x, y);
            child.Wait(0.3f);
        }
        Assert.Equal(Color.Parse("#BFE6FF"), ColourAt(child, 0.5f, 0.95f));
        Assert.Equal(Color.Parse("#BFE58A"), ColourAt(child, 0.05f, 0.2f));
        Finish(child);
    }

    static void ChangeMind(Child child)
    {
        child.Tap("PaintArea/ChooseImg", 0.5f, 0.95f);
        Assert.NotEqual(Color.white, ColourAt(child, 0.5f, 0.95f));
        float line = LineIn(child, 0.5f);
        Color ink = ColourAt(child, line, 0.5f);
        // A finger on a line means the field beside it, also where the flower's stem and leaves meet.
        child.Tap("PaintArea/ChooseImg", 0.8f, 0.05f);
        child.Tap("PaintArea/ChooseImg", line - 0.002f, 0.5f);
        Assert.Equal(ink, ColourAt(child, line, 0.5f));
        Assert.Equal(ColourAt(child, 0.5f, 0.95f), ColourAt(child, line - 0.02f, 0.5f));
        child.Tap("AgainBtn");
        Assert.Equal(Color.white, ColourAt(child, 0.5f, 0.95f));
        Assert.Equal(ink, ColourAt(child, line, 0.5f));
        // A pause keeps nobody from finishing.
        child.Tap("Canvas/PlayCtrl");
        Finish(child);
    }

    /// <summary>In a JPEG the paper around a line is full of specks, and in a scan all of it. They are painted too.</summary>
    static void ColourPage(Child child, bool isScanned, bool isClear = false)
    {
        const string Address = "http://localhost/page.jpg";
        const float Pixel = 1 / 1200f;
        using SKBitmap page = SKBitmap.Decode(child.Find("PaintArea/ChooseImg").Get<Image>().Sprite.Texture.ToPng());
        var grain = new Random(1);
        byte Scan(byte light) => (byte)(light < 128 ? 0 : light - grain.Next(16));
        if (isScanned) page.Pixels = [.. page.Pixels.Select(dot => new SKColor(Scan(dot.Red), Scan(dot.Green), Scan(dot.Blue)))];
        if (isClear) page.Pixels = [.. page.Pixels.Select(dot => dot.WithAlpha((byte)(255 - dot.Red)))];
        SKEncodedImageFormat format = isClear ? SKEncodedImageFormat.Png : SKEncodedImageFormat.Jpeg;
        File.WriteAllBytes(LessonUtil.URLtoLessonPath(Address, false), page.Encode(format, isScanned ? 100 : 75).ToArray());
        var game = SceneObject.FindComponent<CSGames.FillColorGameMain>();
        JsonNode material = JsonNode.Parse(game.jsonDataStr)["game_group"];
        material["game_data"][0]["material_data"][0]["mainImg"] = Address;
        game.InitData(material);
        game.BranchPlay();
        child.Wait(0.5f);

        child.Tap("ColorGroups/#BFE58A");
        child.Tap("PaintArea/ChooseImg", 0.5f, 0.1f);
        Color paint = Color.Parse("#BFE58A");
        float edge = 0.1f;
        while (ColourAt(child, 0.5f, edge) == paint) edge += Pixel;
        Assert.InRange(edge, 0.101f, 0.3f);
        Assert.InRange(ColourAt(child, 0.5f, edge).r, 0, 0.92f);
        Finish(child);
    }

    /// <summary>The middle of the first outline in a row of the picture.</summary>
    static float LineIn(Child child, float y)
    {
        bool IsInk(int x) => ColourAt(child, x / 1000f, y).r < 0.4f;
        int from = Enumerable.Range(0, 1000).First(IsInk), to = Enumerable.Range(from, 1000 - from).First(x => !IsInk(x));
        return (from + to) / 2000f;
    }

    static Color ColourAt(Child child, float x, float y)
    {
        Texture picture = child.Find("PaintArea/ChooseImg").Get<Image>().Sprite.Texture;
        return picture.GetPixels()[(int)(x * picture.Width) + (int)(y * picture.Height) * picture.Width];
    }

    static void Finish(Child child)
    {
        child.Tap("EndBtn");
        child.Wait(1);
        child.Tap("ResultPanel/ContinueBtn");
    }
}
