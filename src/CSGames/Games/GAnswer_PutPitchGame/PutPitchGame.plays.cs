using CSAdapter;
using CSAppScripts;
using CSGames;
using CSUtils;
using StageEngine;
using Xunit;

namespace Games;

sealed class PutPitchGame : IGamePlays
{
    const int Questions = 3;

    public IEnumerable<GamePlay> Plays =>
    [
        new(6, "seats the notes from low to high", child => Seat(child, false), "completed=0 score=18 getStar=3"),
        new(6, "mixes up three notes", child => Seat(child, true), "completed=0 score=18 getStar=2"),
        new(6, "seats the notes at an institution, where no panel comes between the questions",
            child => Seat(child, false, hasPanels: false), "completed=0 score=18 pass_cut=3", Edition: Appersion.InstitutionEdition),
        new(31, "brings the birds home", child => Seat(child, false), "completed=0 score=24 getStar=3"),
        new(31, "mixes up three birds", child => Seat(child, true), "completed=0 score=24 getStar=2"),
        new(31, "brings the birds home at an institution", child => Seat(child, false, hasPanels: false), "completed=0 pass_cut=0",
            Edition: Appersion.InstitutionEdition),
        new(31, "errs in a challenge", ErrInChallenge, "completed=0 score=0 getStar=2 pass_cut=1"),
        new(31, "has another attempt in a mini-game too", child => Seat(child, true),
            "completed=0 score=24 getStar=2", Mode: LittleGameMode.MiniGame),
        new(6, "has one attempt in a mini-game", OneAttempt, "completed=0 score=14 pass_cut=2", Mode: LittleGameMode.MiniGame),
        new(6, "meets larger singers", Larger, "completed=0 score=4 getStar=3"),
        new(31, "gets the first notes by download", Download, "completed=0 score=22 getStar=3"),
        new(31, "can't pass what stands in for missing notes", StandIn, "completed=0 score=24 getStar=3"),
        new(107, "lines up the penguins", child => Seat(child, false), "completed=0 score=22 getStar=3"),
        new(107, "mixes up three penguins", child => Seat(child, true), "completed=0 score=22 getStar=2"),
    ];

    /// <summary>Erring, the child mixes up the three lowest notes in the last question.</summary>
    static void Seat(Child child, bool errs, bool hasPanels = true)
    {
        for (int i = 0; i < Questions; i++)
        {
            if (errs && i == Questions - 1)
            {
                SeatAll(child, note => note < 3 ? (note + 1) % 3 : note);
                child.Wait(2);
                child.Pose("led home");
            }
            SeatAll(child, note => note);
            if (!hasPanels) child.Wait(4);
            else if (i < Questions - 1) child.GoOn();
        }
    }

    static void Download(Child child)
    {
        string folder = CommParameterAdapter.LocalService + "/samples/GAnswer_PutPitchGame/";
        string Note(int pitch) => $$"""{"data":"{{folder}}penguin{{pitch}}.mp3"}""";
        NewPutPitchGameCtrl.Instance.LoadDate(new() { Json = $$"""{"data":[{"material_data":[{{Note(48)}},{{Note(60)}}]}]}""" });
        Seat(child, false);
    }

    static void StandIn(Child child)
    {
        NewPutPitchGameCtrl.Instance.LoadDate(new() { Json = "{\"data\":[]}" });
        SeatAll(child, note => note);
        Assert.Single(SceneObject.FindComponents<PutPitchSuitScance>(), pillar => pillar.pillar.Sprite == pillar.Bgcolor[2]);
        Seat(child, false);
    }

    /// <summary>Materials for the larger singers keep their notes one level deeper.</summary>
    static void Larger(Child child)
    {
        PutPitchGameCtrl game = PutPitchGameCtrl.Instance;
        string Note(int pitch) => $$"""{"data":"{{CommParameterAdapter.LocalService}}/samples/GAnswer_PutPitchGame/note{{pitch}}.mp3"}""";
        game.isNewUIGame = true;
        game.setData(JsonReading.Parse($$"""{"passRate":"100","game_data":[{"material_data":[[{{Note(48)}},{{Note(72)}}]]}]}"""), 0);
        game.PushGame(false);
        SeatAll(child, note => note);
        game.isNewUIGame = false;
    }

    /// <summary>There the first mistake ends the game.</summary>
    static void ErrInChallenge(Child child)
    {
        LoadNextGameData.isChallenge = true;
        SeatAll(child, note => note < 2 ? 1 - note : note);
        LoadNextGameData.isChallenge = false;
    }

    static void OneAttempt(Child child)
    {
        SeatAll(child, note => 1 - note);
        SeatAll(child, note => note);
        child.GoOn();
        SeatAll(child, note => note);
    }

    public static void SeatAll(Child child, Func<int, int> pillarOf)
    {
        child.WaitUntil(() => SceneObject.FindComponent<CSGames.PutPitchGame>().IsOpen, "turn for the child");
        foreach (PutPitchPlayerCtrl singer in SceneObject.FindComponents<PutPitchPlayerCtrl>())
        {
            child.Drag(singer.Object, Child.PlaceOf(child.Find($"Pillar{pillarOf(singer.weight)}/Seat")));
            child.Wait(0.4f);
        }
        child.Find("GamePant/arrow");
        child.Wait(0.4f);
        child.Tap("GamePant/arrow");
        child.Wait(0.5f);
        child.Pose(pillarOf(0) == 0 ? "right" : "wrong");
    }
}
