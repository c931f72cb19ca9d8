using CSGames;
using StageEngine;
using Xunit;

namespace Games;

sealed class GuitarVerbGame : IGamePlays
{
    public IEnumerable<GamePlay> Plays =>
    [
        new(117, "strums the guitar in time", child => Strum(child, GuitarMusicGame.SeaWind), "completed=0"),
        new(117, "changes to the ukulele", ChangeInstrument, "completed=0"),
        new(117, "strums Am all through", child => Strum(child, string.Join(' ', Enumerable.Repeat("01220x", 30))), "completed=1"),
        new(117, "practises, then stays silent", Practise, "completed=1"),
    ];

    static void Strum(Child child, string piece)
    {
        var game = SceneObject.FindComponent<GRhythm_GuitarVerbGame>();
        // With the accompaniment, which is a little ahead of the strip.
        GuitarMusicGame.StrumAlong(child, piece, () => game.PlayTime + 0.1f);
        GuitarMusicGame.AwaitResult(child);
    }

    static void ChangeInstrument(Child child)
    {
        child.Tap("PlayCtrl");
        child.Tap("LineSpectrum");
        Assert.Equal("四线谱", child.Read("LineSpectrum"));
        child.Tap("Restart");
        Strum(child, CursorFishGame.LittleFish);
    }

    static void Practise(Child child)
    {
        child.Tap("PlayCtrl");
        child.Tap("ScoringMode");
        child.Tap("MetronomeOpen");
        child.Tap("PlayCtrl");
        Assert.False(child.Sees("Mark"));
        child.WaitUntil(() => child.Sees("PauseList"), "menu at the end", 40);
        Assert.False(child.Sees("View/Continue"));
        child.Tap("ScoringMode");
        child.Tap("PlayCtrl");
        GuitarMusicGame.AwaitResult(child);
    }
}
