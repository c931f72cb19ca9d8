using CSAppScripts;
using StageEngine;
using Xunit;

namespace Games;

sealed class PlaceBarLines : IGamePlays
{
    // By question, the places between two notes where a bar ends.
    public static readonly int[][] desk = [[1, 2], [2, 4], [2, 3]], kitchen = [[1, 2], [1, 4], [2, 4]], road = [[0, 3], [1, 2], [0, 3]];

    public IEnumerable<GamePlay> Plays =>
    [
        new(16, "finds every bar", child => DivideAll(child, desk, () => child.Tap("Result/Next")), "completed=0 score=300 pass_cut=3"),
        new(16, "errs, mends it, and then thinks for too long", ErrAndRunOut, "completed=1 score=100 pass_cut=1"),
        new(35, "shares out the sausages", child => DivideAll(child, kitchen, child.GoOn), "completed=0 getStar=3"),
        new(35, "shares out the sausages at an institution", child => DivideAll(child, kitchen, () => child.Wait(5)),
            "completed=0 score=300 pass_cut=3", Edition: Appersion.InstitutionEdition),
        new(35, "runs out of time at the last sausages, twice", RunOut, "completed=0 getStar=1"),
        new(104, "loads the trucks", child => DivideAll(child, road, child.GoOn), "completed=0 getStar=3 pass_cut=3"),
        new(104, "loads a truck too full, and runs out of time at the last", LoadTooMuch, "completed=0 getStar=1 pass_cut=3"),
    ];

    public static void DivideAll(Child child, int[][] questions, Action goOn)
    {
        foreach (int[] bars in questions)
        {
            Divide(child, bars);
            child.Wait(1.5f);
            child.Pose("divided");
            if (bars != questions[^1]) goOn();
        }
        if (child.Sees("Result/Card")) child.Tap("Result/Next");
    }

    public static void Divide(Child child, int[] bars)
    {
        child.Find("Marks/hint0");
        for (int i = 0; i < bars.Length; i++) child.Drag($"line{i}/line", $"Marks/hint{bars[i]}");
        child.Tap("Sheet/Submit");
    }

    static bool TellsMistake() => SceneObject.FindComponents<Text>().Any(text => text.IsRunning && text.Value == "位置不正确。。");

    static void ErrAndRunOut(Child child)
    {
        Divide(child, [1, 3]);
        Assert.Equal("50", child.Read("Sheet/Score"));
        Assert.True(TellsMistake());
        child.Wait(2);
        Assert.Equal("0", child.Read("Sheet/Score"));
        Divide(child, desk[0]);
        Assert.False(child.Sees("Result/Next"), "The way on lies under the second click.");
        Color ColourOf(int place) => child.Find($"Marks/hint{place}").Get<Image>().Color;
        Assert.Equal((Color.Parse("#FBB03DAA"), Color.Parse("#51FF77AA")), (ColourOf(0), ColourOf(1)));
        Assert.Equal("继续", child.Read("Result/Next"));
        child.Wait(187);
    }

    static void RunOut(Child child)
    {
        DivideAll(child, kitchen[..^1], child.GoOn);
        RunOutTwice(child);
    }

    static void LoadTooMuch(Child child)
    {
        Divide(child, [0, 1]);
        Assert.Equal("0", child.Read("Sheet/Score"));
        child.Wait(0.7f);
        Assert.False(TellsMistake());
        Assert.Equal(new(0, 44), child.Find("line0/line").Rect.AnchoredPosition);
        DivideAll(child, road[..^1], child.GoOn);
        RunOutTwice(child);
    }

    static void RunOutTwice(Child child)
    {
        child.GoOn();
        var game = SceneObject.FindComponent<CSGames.BarLineGame>();
        List<int> stars = [];
        game.onResultCallback_2021 += result => stars.Add(result.getStar);
        child.WaitUntil(() => stars.Count == 1, "end of the time", 121);
        child.Wait(0.2f);
        Assert.Equal(game is CSGames.NewPlaceBarLines2, TellsMistake());
        child.GoOn();
        child.Wait(121);
        Assert.Equal([0, 1], stars);
    }
}
