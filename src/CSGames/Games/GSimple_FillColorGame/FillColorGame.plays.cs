using StageEngine;
using Xunit;

namespace Games;

sealed class FillColorGame : IGamePlays
{
    public IEnumerable<GamePlay> Plays =>
    [
        new(40, "colours a picture", Colour, "completed=0 getStar=-1"),
        new(40, "changes its mind and leaves it white", ChangeMind, "completed=0 getStar=-1"),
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
        ("#FF6B6B", 0.12f, 0.14f),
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
        child.Tap("AgainBtn");
        Assert.Equal(Color.white, ColourAt(child, 0.5f, 0.95f));
        Finish(child);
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
