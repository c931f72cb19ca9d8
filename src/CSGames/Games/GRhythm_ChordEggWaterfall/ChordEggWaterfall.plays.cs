/*
 * Plays the falling eggs as a child would and checks the points and whether the round is passed.
 * Catch waits for each egg by name and number and taps its key at a chosen height above the line;
 * the other plays change the score or add eggs first. Ten points go to each egg caught, and six
 * tenths of the eggs are needed: 9 of 15 pass, 8 don't.
 */
using System.Text.RegularExpressions;
using CSAppScripts;
using CSGames;
using StageEngine;
using Xunit;

namespace Games;

sealed class ChordEggWaterfall : IGamePlays
{
    /// <summary>
    /// In the order in which the eggs are laid, since the position becomes the number in the egg's
    /// name. A chord stands with its lowest key.
    /// </summary>
    static readonly (string Egg, string Key)[] song =
    [
        ("C", "48_do"), ("Ⅲ", "64_mi"), ("Am", "57_la"), ("Ⅵ", "69_la"), ("F", "53_fa"), ("Ⅳ", "65_fa"), ("G", "55_sol"), ("Ⅴ", "67_sol"),
        ("Em", "52_mi"), ("Ⅲ", "64_mi"), ("Dm", "50_re"), ("Ⅱ", "62_re"), ("G7", "55_sol"), ("Ⅶ", "59_ti"), ("C", "60_do"),
    ];

    public IEnumerable<GamePlay> Plays =>
    [
        new(112, "catches nine eggs of fifteen", child => Catch(child, 9), "completed=0 score=90"),
        new(112, "presses too early from the ninth egg on", child => Catch(child, 8), "completed=1 score=80"),
        new(112, "taps once for two eggs that fall close together", TapOnce, "completed=1 score=10"),
        new(112, "catches chords that are named where they change", CatchOthers, "completed=0 score=40"),
    ];

    static void CatchOthers(Child child)
    {
        LittleGameBase game = LittleGameBase.GetCurrGame(112);
        string score = OtherScore.Fetched("""
            @Stave{} @M{\time 4/4 \tempo 90}, `2 2 `,c,+e,+g, c,+e,+g,; `2 2 `,d,+f,+a,+c d,+f,+a,+c;
            @C "C - Dm7 -"
            """);
        // Replaces only the value after "bgt" in the material; the captured key and punctuation
        // stay.
        string material = Regex.Replace(game.jsonDataStr, @"(""bgt""\W+)[^""]+", "$1" + score);
        LittleGameBase.SetData(112, material, game.Object.Transform.Parent.Object, game.littleGameMode);
        game.BranchPlay();
        // The score names each chord once, yet both of its eggs must carry the name.
        Catch(child, 4, ("C", "48_do"), ("C", "48_do"), ("Dm7", "50_re"), ("Dm7", "50_re"));
    }

    static void TapOnce(Child child)
    {
        SceneObject first = child.Find("Eggs/C_0"), second = child.Find("Eggs/Ⅲ_1");
        Assert.True(first.Transform.LocalPosition.y < second.Transform.LocalPosition.y - 100, "The first two eggs fall side by side.");
        var game = SceneObject.FindComponent<CSGames.GRhythm_ChordEggWaterfall>();
        game.CreateChordEgg("Ⅱ", [62]);
        child.Wait(0.2f);
        // Laid 0.2 s after its twin, this egg hangs about 40 units higher at the usual fall of 200
        // a second, so both are within reach of one tap, which may catch only one.
        game.CreateChordEgg("Ⅱ", [62]);
        SceneObject later = child.Find("Eggs").getChildren()[^1];
        float line = later.Transform.Parent.ToLocalPoint((child.Look("line_phone") ?? child.Find("line_pad")).Transform.Position).y;
        child.WaitUntil(() => later.Transform.LocalPosition.y < line + 100, "both eggs");
        child.Tap("whiteKey_62_re", 0.5f, 0.15f);
        // The song's own eggs end with number 14; the two added ones move its last C to 16.
        child.WaitUntil(() => child.Look("Eggs/C_16") != null, "last egg", 60);
        child.Wait(4);
    }

    internal static void Catch(Child child, int inTime, params (string Egg, string Key)[] eggs)
    {
        foreach ((int i, (string name, string key)) in (eggs.Length > 0 ? eggs : song).Index())
        {
            var egg = child.Find($"Eggs/{name}_{i}");
            float line = egg.Transform.Parent.ToLocalPoint((child.Look("line_phone") ?? child.Find("line_pad")).Transform.Position).y;
            // The first inTime eggs are tapped at 70 units, within the usual limit of 150; the
            // later ones at 210, too high to count.
            child.WaitUntil(() => egg.Transform.LocalPosition.y < line + (i < inTime ? 70 : 210), "egg");
            child.Tap("whiteKey_" + key, 0.5f, 0.15f);
            if (i != 8) continue;
            // The effect appears only when the egg lands, so finding it makes sure that the
            // picture shows the landing.
            child.Find("Eggs/Em_特效_8");
            child.Wait(0.1f);
            child.Pose("landed");
        }
        child.Wait(4);
    }
}
